// The thread that does all of voice chat. It is started by VoiceThread_Need.
#pragma once

void VoiceThread_Stop(); // for good. The others hear that the player has gone
