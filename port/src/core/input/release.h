// What was held while the overlay took the input is kept from the game until it is released.
#pragma once

#include "platform/types.h"

// 1 while gamepad buttons, or keys, still wait for their release. Asked once a pad read.
bool Release_GamepadsHeld();
bool Release_KeysHeld();

// The answer of the last read.
bool Release_GamepadsWait();
bool Release_KeysWait();

// Letters, digits, punctuation and the keypad: what a text box takes. Tab is none, since it changes the field.
bool Key_IsText(i32 scancode);
