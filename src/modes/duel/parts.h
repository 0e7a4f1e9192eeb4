// What the files of the duel menu share among themselves.
#pragma once

#include "menus/clips.h"
#include "platform/types.h"

// The six rules of the save, in its order.
i32 *DuelMenu_GetRules();

struct DuelRule {
    i32 place;  // in the save's rules
    i32 values; // that can be chosen
    i32 width;  // of their words
    bool isYesNo;
};
constexpr DuelRule kDuelRules[] = {
    {0, 5, 256, false}, {1, 5, 256, false}, {2, 7, 256, false}, {3, 2, 128, true}, {5, 2, 256, true}};

// The clips of values: of a setting's current one, and of one in the list. Transformation has one for each side.
ClipName DuelMenu_NameValue(i32 setting, i32 side);
ClipName DuelMenu_NameListed(i32 setting, i32 side, i32 value);

constexpr i32 kDuelSettingLines = 5; // the messages of the settings begin there
constexpr i32 kDuelKindLines = 5;    // and so do the voice lines of the kinds

void DuelMenu_Speak(i32 speaker, i32 line);
void DuelMenu_DescribeKind();

// Goes through the menu for tests of tag-team battles, chosen by environment variables.
void DuelMenu_PlayTest();
