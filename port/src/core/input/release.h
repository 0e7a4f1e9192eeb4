// What was held while the overlay took the input is kept from the game until it is released.
#pragma once

#include "platform/types.h"

// What is held now waits for its release: gamepad buttons, keys, or only the buttons that have opened the overlay.
void PortInput_Swallow();
void PortInput_SwallowKeys();
void Release_AwaitOverlayButtons();

// 1 while gamepad buttons, or keys, still wait for their release. Asked once a pad read.
bool Release_GamepadsHeld();
bool Release_KeysHeld();

// The answer of the last read.
bool Release_GamepadsWait();
bool Release_KeysWait();
