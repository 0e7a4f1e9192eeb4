// What was held while the overlay took the input is kept from the game until it is released, and key presses between
// two pad reads are kept for the next one.
#pragma once

#include "platform/types.h"

// 1 while gamepad buttons, or keys, still wait for their release. Asked once a pad read.
bool Release_GamepadsHeld();
bool Release_KeysHeld();

// The answer of the last read.
bool Release_GamepadsWait();
bool Release_KeysWait();

// The button bits of keys pressed since the last read; taking them clears them.
u32 QuickPress_Take(i32 port);

// Letters, digits, punctuation and the keypad: what a text box takes. Tab is none, since it changes the field.
bool Key_IsText(i32 scancode);
