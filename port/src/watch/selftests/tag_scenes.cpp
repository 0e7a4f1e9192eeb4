/*
 * Finds the scene whose environment variable is set and runs it from three hooks in the battle's
 * loop. Each hook asks getScene first, so nothing happens outside the fighting part of a local tag
 * battle. The tick advances only in TagScenes_SetUp, so a frame's check gets the same number as
 * its set-up.
 */
#include "watch/selftests/tag_scenes.h"

#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "core/environment.h"
#include "watch/selftests/scene_tools.h"

#include <cstdlib>
#include <initializer_list>

static i32 sTick;

static const TagScene *findScene()
{
    for (const TagScene *scene : {&kFusionScene, &kJointScene, &kDamageScene, &kRelayScene, &kReviveScene, &kSplitScene,
                                  &kHealthScene, &kRulesScene, &kSpectatorScene, &kCoopScene, &kNetRulesScene})
        if (Port_GetTestEnv(scene->variable))
            return scene;
    return nullptr;
}

// Null unless one runs in this frame.
static const TagScene *getScene()
{
    // Looked up once per process; if several variables are set, the first in findScene's list
    // wins.
    static const TagScene *const scene = findScene();
    return scene && TagBattle_Active() && TagBattle_Local() && BtlSeq_IsFighting() ? scene : nullptr;
}

static i32 getCase(const TagScene *scene)
{
    return std::atoi(Port_GetTestEnv(scene->variable));
}

void TagScenes_SetUp()
{
    if (const TagScene *scene = getScene()) {
        Scene_ClearPads();
        scene->setUp(getCase(scene), ++sTick);
    }
}

void TagScenes_HoldComputers()
{
    const TagScene *scene = getScene();
    if (!scene || !scene->holdsComputers)
        return;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        if (!BattleSide_IsCpu(actor))
            continue;
        BtlCharApi_SetInjectedInput(BtlChar_Get(actor)->objectId, 0, 0.0_r, 0.0_r);
        // Refilled each frame, so it can't run out, except in the case named by freeEnemies.
        if (!TagBattle_Allied(0, actor) && getCase(scene) != scene->freeEnemies)
            sTagAssist[actor].cooldown = TagAssistRecord::kCooldown;
    }
}

void TagScenes_Check()
{
    if (const TagScene *scene = getScene(); scene && sTick)
        scene->check(getCase(scene), sTick);
}
