/*
 * Does the tag-team layer's work for one tick: it updates the pairs, moves the spectators' views,
 * lets fighters eat beans, and reads the pads for fusions, relay rushes and joint attacks. At the
 * end, whoever still faces a beaten enemy gets another target. Network battles leave out the
 * spectators' part.
 */
#include "battle/tag/frame.h"

#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/beans.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion.h"
#include "battle/tag/relay.h"
#include "sys/pads/pad.h"
#include "watch/selftests/tag_scenes.h"

i32 TagFrame_SpectatorDirection(const PadState *pad)
{
    if (gBattleWork.flags & BattleWork::kMenuShown)
        return 0; // the menu's pages turn
    // Right is looked at first and wins when both sides are pressed in the same tick.
    if (pad->gamePressed & (kGameRight | kGameR1))
        return 1;
    return pad->gamePressed & (kGameLeft | kGameL1) ? -1 : 0;
}

static Real orbitSpeed(Real stick)
{
    // A stick at 0.15 or less counts as at rest; beyond that its value is passed on unchanged, so
    // 0.2 stays 0.2.
    return stick > 0.15_r || stick < -0.15_r ? stick : 0.0_r;
}

static void updateSplitSpectators()
{
    if (!Battle_IsSplitScreen() || TagBattle_Network())
        return;
    const bool canMove = TagCheck_IsFighting();
    for (i32 row = 0; row < 2; row++) {
        const PadState *pad = &gPad[row];
        if (canMove)
            TagBattle_UpdateSplitSpectator(row, TagFrame_SpectatorDirection(pad), orbitSpeed(pad->right.x),
                                           orbitSpeed(pad->right.y));
        else
            TagBattle_UpdateSplitSpectator(row, 0, 0.0_r, 0.0_r);
    }
}

// Nobody keeps fighting against one who is out.
static void leaveBeatenTargets()
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        if (BtlCharApi_GetHp(TagBattle_Target(actor)) <= 0)
            TagBattle_CycleTarget(actor);
}

void TagFrame_Update()
{
    TagScenes_SetUp();
    TagBattle_UpdatePairs();
    if (!TagBattle_Network())
        TagBattle_UpdateSpectator(TagFrame_SpectatorDirection(&gPad[0]));
    TagBeans_Update();
    updateSplitSpectators();
    TagFusion_ReadPads();
    TagRelay_ReadPads();
    TagAssist_ReadPads();
    leaveBeatenTargets();
}
