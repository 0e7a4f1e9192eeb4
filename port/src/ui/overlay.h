// The overlay above the game: settings, information, notices.
#pragma once

#include "core/input/focus.h"

// Requests of the overlay that the game thread serves.
extern std::atomic<i32> gPortUnlockAll;
extern std::atomic<i32> gPortUnlockDone;
extern std::atomic<i32> gPortNetMenuRequest;
extern std::atomic<i32> gPortSpecMenuAsk;     // the other way: a spectator wants his menu
extern std::atomic<i32> gPortSettingsRequest; // the game thread wants the settings window

// Shows a short notice of up to 255 characters.
void Port_UiNotice(const char *text);

// The overlay's text in the player's language.
const char *Port_F1Text(const char *english);

// For the small card that shows while the game saves without a page: 1 begins, 0 done, -1 failed.
void Port_UiSaving(i32 state);

// A text in the middle of the screen. Without milliseconds it stays until the next call; without a text these are for
// the one that shows.
void Port_UiBanner(const char *text, i32 milliseconds);

void Port_UiRankedSettlement(i32 total, i32 change);
void Port_UiZephraBallFound(const char *name, i32 stars);

i32 PortHud_Hidden();
void PortHud_SetHidden(i32 isHidden);
void PortHud_Toggle();

// Whether the menu of an online tag-team battle is open, and whether its second entry is lit.
void Port_TagMenuSet(i32 isOpen, i32 entry);
