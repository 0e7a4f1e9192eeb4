// Tests check that the others go on fighting while a technique's scene is shown.
#pragma once

void TagCutTrace_Begin(); // after it is known whose scene it is
void TagCutTrace_End();
