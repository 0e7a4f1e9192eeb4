// The overlay above the game: settings, information, notices.
#pragma once

#include "sys/types.h"

#include <atomic>

// Set by the overlay, read by everybody.
extern std::atomic<i32> gPortOverlayOpen;
extern std::atomic<i32> gPortInputCapture;
extern std::atomic<i32> gPortChatTyping;

// Requests of the overlay that the game thread serves.
extern std::atomic<i32> gPortUnlockAll;
extern std::atomic<i32> gPortUnlockDone;
extern std::atomic<i32> gPortNetMenuRequest;

// Shows a short notice of up to 255 characters.
void Port_UiNotice(const char *text);

// For the small card that shows while the game saves without a page: 1 begins, 0 done, -1 failed.
void Port_UiSaving(i32 state);

i32 PortHud_Hidden();
