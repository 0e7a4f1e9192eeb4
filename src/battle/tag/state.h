// What the parts of the tag-team layer share of the running battle.
#pragma once

#include "battle/setup.h"
#include "battle/tag.h"

constexpr i32 kTagActors = 10;

extern i32 sTagActors;
extern i32 sTagTeams[kTagActors];
extern i32 sTagFreeForAll;
extern i32 sTagLocal;
extern i32 sTagLocalActor;
extern i32 sTagWinningActor;
extern i32 sTagTestView; // a test's view, or -1
extern i32 sTagTargets[kTagActors];
extern BattleSide sTagSides[kTagActors - 2];

// Rules.
extern u32 sTagCombat[kTagActors]; // TagCombat
extern TagHealthRule sTagHealthByActor[kTagActors];
extern TagHealthRule sTagHealthByTeam[2][5];
extern i32 sTagCpuFormsDisabled; // a bit for each team
extern i32 sTagStage, sTagBgm;

void TagBattle_SetCombat(i32 actor, u32 word); // the usual one for a word that makes no sense
