// What takes the player's input away from the game. The overlay and the online hub set these, everybody reads them.
#pragma once

#include "platform/types.h"

#include <atomic>

extern std::atomic<i32> gPortOverlayOpen;
extern std::atomic<i32> gPortInputCapture; // the overlay takes the gamepads, open or not
extern std::atomic<i32> gPortChatTyping;
extern std::atomic<i32> gPortQvoTyping; // the online hub's text box takes what is typed

// Letters, digits, punctuation and the keypad: what a text box takes. Tab is none, since it changes the field.
bool Key_IsText(i32 scancode);
