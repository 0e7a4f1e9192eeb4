// Tests check that nobody moves while a technique's scene fills everybody's screen.
#pragma once

void TagCutTrace_Begin(); // after it is known who stands still in this frame
void TagCutTrace_End();
