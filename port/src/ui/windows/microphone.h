// The microphone's sign during voice chat.
#pragma once

bool VoiceIndicator_IsDue();
void voice_indicator_draw();
