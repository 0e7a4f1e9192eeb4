// The overlay above the game: settings, information, notices.
#pragma once

#include "core/input/focus.h"

// Requests of the overlay that the game thread serves.
extern std::atomic<i32> gPortUnlockAll;
extern std::atomic<i32> gPortUnlockDone;
extern std::atomic<i32> gPortNetMenuRequest;

// Shows a short notice of up to 255 characters.
void Port_UiNotice(const char *text);

// For the small card that shows while the game saves without a page: 1 begins, 0 done, -1 failed.
void Port_UiSaving(i32 state);

i32 PortHud_Hidden();
void PortHud_Toggle();

// Whether the menu of an online tag-team battle is open, and whether its second entry is lit.
void Port_TagMenuSet(i32 isOpen, i32 entry);
