// Scenes that tests play in tag-team battles, with the pads and gauges of their fighters. Each begins with the fight,
// checks what the battle makes of it, and ends the process. Without a scene's variable, nothing here does anything.
#pragma once

#include "platform/types.h"

// Called by the battle's loop, in this order.
void TagScenes_SetUp();         // before the tag-team layer reads the pads
void TagScenes_HoldComputers(); // before the fighters read their input
void TagScenes_Check();         // after the update

struct TagScene {
    const char *variable; // its value is the case
    bool holdsComputers;
    void (*setUp)(i32 test, i32 tick);
    void (*check)(i32 test, i32 tick);
    i32 freeEnemies = -1; // the case in which they may fire together
};

// KLX_TAG_FUSION_TEST, KLX_TAG_ASSIST_TEST, ...
extern const TagScene kFusionScene, kJointScene, kDamageScene, kRelayScene, kReviveScene, kSplitScene, kHealthScene,
    kRulesScene, kNetRulesScene, kSpectatorScene, kCoopScene;
