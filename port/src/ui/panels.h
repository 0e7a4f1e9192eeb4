// The fighter side panels and their snapshot of the battle.
//
// The game's thread publishes two snapshots in every tick; any thread may read them. Mods read them by position, so the
// layouts are fixed.
#pragma once

#include "platform/types.h"

constexpr i32 kPanelMembers = 5, kPanelSkills = 5, kPanelActors = 10, kPanelAllies = 4, kPanelPath = 260;

struct PortPanelsMember {
    i32 present;
    i32 character;
    i32 costume;
    i32 health, maxHealth;
    char portrait[kPanelPath]; // a file on this machine; empty for none
};
static_assert(sizeof(PortPanelsMember) == 280);

struct PortPanelsSkill {
    char name[64]; // UTF-8
    i32 cost;
};

struct PortPanelsGauges {
    i32 ki, maxKi;
    i32 blast, maxBlast;
    i32 maxPower;
    i32 isPowered; // he is at max power
};

// What the battle's display showed last. Counters tell the same value shown again from one that stays.
struct PortPanelsShown {
    i32 statIcons, betterStats; // four bits each
    i32 hits, damage, hitChanges;
    i32 message, messageChanges;
};

struct PortPanelsSide {
    i32 present;
    i32 member, memberCount;
    i32 switchTarget; // -1 for none
    PortPanelsGauges gauges;
    i32 comboHits, comboDamage, comboFrames;
    i32 action;
    i32 holdsCharge;
    i32 isCpu;
    i32 switchGauge;
    i32 hasPrompt;
    PortPanelsSkill skills[kPanelSkills];
    PortPanelsShown shown;
    PortPanelsMember members[kPanelMembers];
};
static_assert(sizeof(PortPanelsSide) == 1840);

struct PortPanelsTimer {
    i32 value;
    i32 isTime; // or a count
    i32 isSet;
};

struct PortPanelsState {
    i32 valid;
    i32 showsGauges;
    PortPanelsTimer timer;
    PortPanelsSide sides[2];
};
static_assert(sizeof(PortPanelsState) == 3700);

struct PortPanelsActor {
    PortPanelsMember member;
    i32 isFilled;
    i32 isEnemy; // of the viewed actor
    i32 isCpu;
    PortPanelsGauges gauges;
};
static_assert(sizeof(PortPanelsActor) == 316);

struct PortPanelsAlly {
    i32 actor;
    i32 x, y; // in hundred-thousandths of the view
};

struct PortPanelsTagState {
    i32 valid;
    i32 actorCount;
    i32 viewActor, target;
    i32 isSplit;
    PortPanelsActor actors[kPanelActors];
    i32 viewActors[2];
    i32 spectates[2];
    i32 allyCounts[2];
    PortPanelsAlly allies[2][kPanelAllies];
};
static_assert(sizeof(PortPanelsTagState) == 3300);

void PortPanels_GameTick();

void PortPanels_SetBattleActive(i32 isActive);
i32 PortPanels_BattleActive();

// Return 0 when there is nothing, or nothing consistent, to read.
i32 PortPanels_Read(PortPanelsState *state);
i32 PortPanels_TagRead(PortPanelsTagState *state); // also outside tag-team battles

// What the battle's display shows.
enum HudFeed : u32 { kFeedTimer = 1, kFeedStatIcons, kFeedHits, kFeedDamage, kFeedMessage };
void Port_HudFeed(u32 kind, u32 side, i32 a, i32 b);

// Where the halves of a tag-team battle's picture show allies, in hundred-thousandths of it.
void Port_TagAllyHudReset();
void Port_TagAllyHudFeed(u32 half, i32 viewer, u32 ally, u32 x, u32 y);
i32 Port_TagActorName(i32 actor, char *name, i32 size); // 0 when there is none

// Draws the panels beside the game's picture, whose edges these are: from `outer` to `inner` away from it. 0 when there
// is nothing to show.
struct ImDrawList;
i32 FightPanels_Draw(ImDrawList *list, float left, float right, float top, float bottom, float outer, float inner);

// A fighter's portrait as a texture of the overlay: the portrait in colour, below that in grey, and his outline in
// white. Places are pixels of the first.
enum ArtBand : i32 { kArtColour, kArtGrey, kArtOutline, kArtBands };
struct FightPanelsArt {
    u64 texture;
    float headX, headY, headSize; // a square
    float faceX, faceY;
};
i32 FightPanels_Art(const char *path, i32 character, i32 costume, FightPanelsArt *art); // 0 when there is none
