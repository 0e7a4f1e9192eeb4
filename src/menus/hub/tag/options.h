// What the tag-team screens' lists of options share.
#pragma once

#include "battle/tag.h"
#include "menus/hub/hub.h"
#include "peer/tag_rules.h"
#include "platform/types.h"

constexpr i32 kTeamPlaces = 5;
constexpr i32 kHighestHealth = 9999999;
constexpr TagHealthRule kUsualHealth = {1, 0, 0, 100, 0};

// A row as it is drawn.
struct HubOption {
    const char *label = ""; // English
    char value[48] = "";    // in the player's language
};

// One whose value is a number of the hub's record; without a field it only has its label.
struct HubChoice {
    const char *label;
    i32 QvHub::*field = nullptr;
    i32 low = 0, high = 0;
    const char *const *names = nullptr; // else the number, in a format
};
void HubChoice_Change(const HubChoice &choice, i32 step);
HubOption HubChoice_Describe(const HubChoice &choice, const char *format);

extern const HubChoice kNewLobbyRows[8];

// One whose value is a number of the settings, or of the open room's rules.
struct StoredOption {
    const char *label;
    const char *key = nullptr;
    i32 fallback = 0;
    i32 low = 0, high = 0, step = 1;
    const char *format = nullptr; // of its value
    const char *const *names = nullptr;
};
extern const char *const kSwitchNames[2];

// An option that is on or off.
constexpr StoredOption makeSwitch(const char *label, const char *key, i32 fallback)
{
    return {label, key, fallback, 0, 1, 1, nullptr, kSwitchNames};
}

// A rule that rooms share, too.
constexpr StoredOption makeRule(const char *label, TagRuleId id, i32 step, const char *format,
                                const char *const *names = nullptr)
{
    const TagRule &rule = kTagRules[id];
    return {label, rule.key, rule.usual, rule.least, rule.most, step, format, names};
}
constexpr StoredOption makeRule(const char *label, TagRuleId id) // on or off
{
    return makeRule(label, id, 1, nullptr, kSwitchNames);
}

i32 StoredOption_Get(const StoredOption &option);
void StoredOption_Change(const StoredOption &option, i32 step); // only for who may; stores it at once
HubOption StoredOption_Describe(const StoredOption &option, i32 value);

void HubOption_Say(const HubOption &option, char *out, i32 size); // for the narration

// A screen that is a list of options and nothing else.
struct HubList {
    i32 screen;
    i32 *row;
    i32 count;
    HubOption (*getOption)(i32 row);
};
HubList HubList_Get(); // the current screen's

// Follows the room whose rules are edited. True when it doesn't wait any more: then the player is back in it.
bool TagOptions_RoomHasGoneOn();
bool TagOptions_MayChange(); // members only see the host's rules

// The prompts of a list, and its cursor. Returns the step of the value under the cursor: left or right, or Cross for
// one to the right.
void TagOptions_Prompt();
i32 TagOptions_GetStep();
void TagOptions_Back(i32 screen); // stores the settings

HubOption HubTag_GetOption(i32 row);
HubOption HubTagCamera_GetOption(i32 row);
HubOption HubFighterRules_GetOption(i32 row);
HubOption HubRecovery_GetOption(i32 row);
HubOption HubFusion_GetOption(i32 row);
HubOption HubBattleRules_GetOption(i32 row);
HubOption HubTagSettings_GetOption(i32 row);

u32 HubBattleRules_GetWord(); // the player's own for online battles, as a room keeps them

// The rows of an online room's options, in their order on the screen.
struct RoomRows {
    i32 rows[10];
    i32 count;
};
RoomRows HubTag_GetRoomRows();

extern const char *const kDifficultyNames[5];
extern const char *const kTimeNames[5];
