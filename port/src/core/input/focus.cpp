#include "core/input/focus.h"

std::atomic<i32> gPortOverlayOpen;
std::atomic<i32> gPortInputCapture;
std::atomic<i32> gPortChatTyping;
std::atomic<i32> gPortQvoTyping;
