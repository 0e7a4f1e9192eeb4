#include "core/input/focus.h"

#include "core/host_state.h"

std::atomic<i32> gPortOverlayOpen;
std::atomic<i32> gPortInputCapture;
std::atomic<i32> gPortChatTyping;
PORT_GAME_STATE std::atomic<i32> gPortQvoTyping; // a match that begins in the middle of a word has no text box
