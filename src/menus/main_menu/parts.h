// What the files of the main menu share among themselves.
#pragma once

#include "platform/types.h"
#include "sys/gfx/port_kit.h"

struct FlashDrawState;
struct TextTable;

i32 MainMenu_GetHighlighted();

// The table, or a copy of it in which the online mode's descriptions have taken the place of others.
const TextTable *MainMenu_BuildMessages(const TextTable *table);

// How the message begins that describes the online mode; each guide has one.
constexpr i32 kOnlineMessages = 32;

// The tag-team mode's description, in the player's language and in lines that fit.
const char16_t *MainMenu_GetTagText();

// Which part of a plate a label callback draws.
enum MainMenuLabel : u32 {
    kLabelOff = 0,
    kLabelIcons = 1,
    kLabelOn = 2,
};

// Clip callbacks that draw the labels of the port's own modes, with a MainMenuLabel for an argument.
void PortMainMenu_OnlineLabel(void *label, FlashDrawState *clip);
void PortMainMenu_TagSprite(void *label, FlashDrawState *clip);
u32 PortMainMenu_LabelTint(const FlashDrawState *clip);

// For such callbacks, also those of other menus: a picture in the clip's place, which is the box's origin.
void PortMainMenu_DrawLabel(i32 picture, const FlashDrawState *clip, const PsBox &box);

// Tests that go through the menu on their own, chosen by environment variables.
void MainMenu_PrepareTest();
void MainMenu_ReportEntries();
void MainMenu_PlayTest();
