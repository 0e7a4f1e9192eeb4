// The microphone's sign during voice chat.
#pragma once

bool voice_indicator_due();
void voice_indicator_draw();
