// What the Sim knows of its fighter: attack, defence, health, score, level and the items that he carries.
//
// Events never write the numbers. They queue changes, and the board shows each one while it is applied.
#pragma once

#include "platform/types.h"

enum SimStat : i32 {
    kSimAttack,
    kSimDefence,
    kSimHealth,
    kSimScore,
    kSimStats,
};

struct SimChanges {
    static constexpr u32 kLevelUp = 1 << 4; // among the pending kinds: its display holds the counting's end

    u32 pending;
    i32 counting;
    i32 amounts[kSimStats]; // the score's in hundreds
    i32 kind;               // on display
    i32 amount;             // of attack and defence the step + 2
    i32 mark;               // the place where such a step shows
    i32 levelUpAtStart;     // found when the board came up, not by an event
};

struct SimLevelRow {
    i32 cap;   // of attack and defence
    i32 score; // the level is reached above it
};
static_assert(sizeof(SimLevelRow) == 8);

struct SimTraining {
    static constexpr i32 kOutcomes = 6;

    i32 chances[3][kOutcomes]; // in percent, by how often it was picked in a row; the last outcome gets the rest
    i32 health[kOutcomes];
    i32 attack[2][kOutcomes]; // lowest and highest
    i32 defence[2][kOutcomes];
};
static_assert(sizeof(SimTraining) == 192);

constexpr i32 kSimLastLevel = 6;
constexpr i32 kSimLeastHealth = 20; // that a change leaves, and at which he has to rest
constexpr i32 kSimEventItems = 42;
extern const i32 gSimEventItems[14][3];

i32 SimDay_GetStat(i32 stat, i32); // the score in points
i32 SimDay_GetCap();
i32 SimDay_GetTrainRank(i32 kind);

// Replaces what was queued for the same number.
void SimDay_AddChange(i32 stat, i32 amount);
i32 SimDay_NextChange(); // -1 for none
void SimDay_ShowChange();
void SimDay_UpdateChanges();
bool SimDay_ReachesNextLevel();
void SimDay_RaiseLevel();
void SimDay_DrawChanges();

void SimDay_ListItems();
i32 SimDay_IsEventItem(i32 item);
void SimDay_GiveItem();
void SimDay_TakeItem();
i32 SimDay_CountItems();
i32 SimDay_GetCarriedItem(i32 number); // the oldest slot first; -1 when it is empty
