// What a session takes from the player's own save, and the empty memory card that it plays on.
#pragma once

#include "net/packets.h"

OptionsWord own_options(); // the camera type and the screen shake of the options menu
bool own_voice_alt();      // plays with the voices of the other language

std::string SessionCard_Folder();
void session_card_reset();
void SessionCard_Remove(const std::string &folder); // unless somebody has named it
