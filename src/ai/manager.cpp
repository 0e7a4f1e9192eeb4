/*
 * Owns the state of the computer's players and runs them once per update. Actors 0 and 1 live in
 * the block on the heap, further ones in sTagAI, and BtlAi_ActorWork hides the difference. A reset
 * binds the data and then fills the sides from their fighters; a side without data or parameters
 * stays blank. BtlAiMgr_Update plays those whose input is injected: senses come first, then
 * thinking, then the command on top of the stack, and last the pad goes to the fighter.
 */
#include "ai/manager.h"

#include "actions/skills.h"
#include "actions/super/records.h"
#include "ai/commands/attacks.h"
#include "ai/commands/movement.h"
#include "ai/commands/sequence.h"
#include "ai/data.h"
#include "ai/pad.h"
#include "ai/rules/columns.h"
#include "ai/rules/rates.h"
#include "ai/rules/thinking.h"
#include "ai/senses.h"
#include "ai/targets.h"
#include "battle/fighter.h"
#include "battle/queries/blasts.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "core/environment.h"
#include "objects/object.h"
#include "objects/table.h"
#include "stages/stage.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstdio>

Ref<BtlAiMgrBlock> gBtlAi;
static BtlAiSide sTagAI[kTagActors - 2];

void BtlAiMgr_Init()
{
    if (!gBtlAi)
        gBtlAi = Heap_New<BtlAiMgrBlock>();
    BtlAiMgr_Reset();
}

void BtlAiMgr_Reset()
{
    std::ranges::fill(sTagTargetSince, 0);
    // The data comes before the sides, because AiThink_ResetSide leaves a side blank while there
    // is none.
    AiThink_BindData(0);
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        AiThink_ResetSide(actor, 0);
}

static constexpr i32 kOpponent = 1;

// Whoever trains keeps the opponent that he has chosen.
static void keepOpponent(i32 chosenLevel)
{
    if (Battle_GetMode() == kModeTraining && BtlAiMgr_GetLevel(kOpponent) != chosenLevel)
        BtlAiMgr_SetLevel(kOpponent, chosenLevel);
}

void BtlAiMgr_Restart()
{
    // Read before the reset, which takes the level from the fighter again.
    const i32 chosenLevel = BtlAiMgr_GetLevel(kOpponent);
    BtlAiMgr_Reset();
    keepOpponent(chosenLevel);
}

void BtlAiMgr_Term()
{
    Heap_Free(gBtlAi);
    // With null here, later updates and resets of a side return at once.
    gBtlAi = nullptr;
}

BtlAiSide *BtlAi_ActorWork(i32 actor)
{
    return isBetween(actor, 2, kTagActors - 1) ? &sTagAI[actor - 2] : &gBtlAi->sides[actor];
}

void BtlAiMgr_ResetSide(i32 actor)
{
    if (!gBtlAi)
        return;
    const i32 chosenLevel = BtlAiMgr_GetLevel(kOpponent);
    AiThink_ResetSide(actor, 0);
    keepOpponent(chosenLevel);
}

// radiusSum is shared and holds the pair measured last, while the ranges belong to the side. With
// a close range of 50 and a radius of 10, near is 40, and the longer ranges are 200 and 400.
static void measureRanges(BtlAiSide *side)
{
    const Real radius = BtlCharApi_GetRadius(side->objId);
    gBtlAi->radiusSum = radius + BtlCharApi_GetRadius(TagBattle_Target(side->objId));
    const Real near = BtlCharApi_GetCloseRange(side->objId) - radius;
    side->ranges[0] = gBtlAi->radiusSum;
    side->ranges[1] = near;
    side->ranges[2] = near * 5.0_r;
    side->ranges[3] = side->ranges[4] = near * 10.0_r;
}

// The side is wiped first, so the early return leaves param null, and that keeps BtlAiMgr_Update
// from playing it.
void AiThink_ResetSide(i32 actor, i32 clear)
{
    BtlAiSide *side = BtlAi_ActorWork(actor);
    *side = {};
    const BtlObj *object = clear || !gBtlAi->data ? nullptr : BtlObj_Get(actor);
    if (!object || !object->files.computer)
        return;
    side->param = reinterpret_cast<const BtlAiFighterParam *>(object->files.computer.get());
    side->objId = actor;
    // This first rebuild still sees type 0 from the wipe; setting the type builds the rates again
    // with both values in place. objId has to be set by now, since the ranges and the kit are read
    // through it.
    BtlAiMgr_SetLevel(actor, BtlCharApi_GetCpuLevel(actor));
    BtlAiMgr_SetType(actor, BtlCharApi_GetAiType(actor));
    BtlAiSeq_Reset(&side->seq);
    measureRanges(side);
    AiThink_ReadKit(side);
}

void AiThink_ReadKit(BtlAiSide *side)
{
    constexpr i32 kThousand = 1000;

    side->kitFlags = 0;
    if (AiThink_HasMoveKind(side, 6))
        side->kitFlags |= BtlAiSide::kHasKind6;
    else if (AiThink_HasMoveKind(side, 7))
        side->kitFlags |= BtlAiSide::kHasKind7;
    if (BtlCharApi_IsArtificial(side->objId))
        side->kitFlags |= BtlAiSide::kIsArtificial;
    const i32 *costs = BtlCharApi_GetSkillTable(side->objId)->kiCost;
    // Whole thousands of the first two costs, rounded down: 34900 becomes 34.
    side->kiLow = std::min(costs[0], costs[1]) / kThousand;
    side->kiHigh = std::max(costs[0], costs[1]) / kThousand;
}

i32 BtlAiMgr_GetLevel(i32 actor)
{
    return BtlAi_ActorWork(actor)->level;
}

void BtlAiMgr_BuildRates(BtlAiSide *side)
{
    constexpr i32 kValue = 3;

    for (i32 group = 0; group < BtlAiThinkState::kGroups; group++) {
        const i32 column = AiThink_FindBasicColumn(group, kValue);
        // A group without such a column gets 0.
        side->think.basicRate[group] =
            column < 0 ? i8{0} : static_cast<i8>(BtlAi_GetPairRate(side, group, column, BtlAiTypeParam::kBasic, false));
    }
}

// The rates depend on level and type, so a change of either builds them anew and resets the
// sequence. Without type data, both the rates and the sequence stay as they were.
static void rebuild(BtlAiSide *side)
{
    if (!BtlAi_GetTypeParam(side))
        return;
    BtlAiMgr_BuildRates(side);
    AiThink_BuildTotals(side);
    BtlAiSeq_Reset(&side->seq);
}

void BtlAiMgr_SetType(i32 actor, i32 type)
{
    BtlAiSide *side = BtlAi_ActorWork(actor);
    side->type = type;
    rebuild(side);
}

void BtlAiMgr_SetLevel(i32 actor, i32 level)
{
    BtlAiSide *side = BtlAi_ActorWork(actor);
    side->level = level;
    rebuild(side);
}

i32 BtlAiMgr_GetFrame()
{
    return gBtlAi->frame;
}

i32 BtlAiMgr_IsIdleState()
{
    const i32 state = BtlSeq_GetState();
    return state != BtlSeqWork::kReady && state != BtlSeqWork::kFighting;
}

// Reads the entry on top, so the depth must be above 0 and the entry not yet dropped. Arguments
// other than these three do nothing.
void BtlAi_RunInstant(BtlAiSide *side)
{
    switch (side->seq.entries[side->seq.depth - 1].argument) {
    case 0:
        return BtlCharApi_MarkIncomingBlast(side->objId);
    case 1:
        side->seq.flags |= BtlAiSeqState::kMarked;
        return;
    case 2:
        return BtlAi_NoteOpponent(side, kAnsweredMarked);
    }
}

void BtlAi_RunSeq(BtlAiSide *side)
{
    // Cleared even when no command is left, so the buttons of the last one don't stay down.
    BtlAiPad_Clear(&side->pad, 1);
    if (side->seq.depth <= 0)
        return;
    switch (side->seq.top()) {
    case kCommandInstant:
        BtlAi_RunInstant(side);
        // Dropped in the call that ran it; the command below gets its turn in the next one.
        side->seq.depth--;
        break;
    case kCommandMove:
        BtlAiMove_Dispatch(side);
        break;
    case kCommandCombo:
        BtlAiCombo_Dispatch(side);
        break;
    case kCommandFollowUp:
        BtlAiFollow_Dispatch(side);
        break;
    case kCommandBlasts:
        BtlAiBlast_Dispatch(side);
        break;
    default:
        gBtlAiStateFuncs[side->seq.phase](side);
    }
    BtlAiPad_EndFrame(&side->pad);
}

void BtlAi_SendInput(const BtlAiSide *side)
{
    const BtlAiPadState &pad = side->pad;
    BtlCharApi_SetInjectedInput(side->objId, pad.buttons, pad.stickX, pad.stickY);
}

static void play(BtlAiSide *side)
{
    // While he waits for a fusion he gets an empty input, and his sequence is left as it is.
    if (TagFusion_CPUWaiting(side->objId)) {
        BtlCharApi_SetInjectedInput(side->objId, 0, 0.0_r, 0.0_r);
        return;
    }
    if (TagBattle_Active()) {
        // The target is picked before sight is updated, so that both are about the same opponent.
        TagAi_PickTarget(side->objId);
        TagAi_UpdateSight(side->objId);
    }
    BtlAiSense_Update(side);
    AiThink_Think(side);
    BtlAi_RunSeq(side);
    BtlAi_SendInput(side);
}

static void trace(i32 actor, const BtlAiSide *side)
{
    constexpr i32 kInterval = 120;

    if (!TagBattle_Active() || gBtlAi->frame % kInterval || !Port_GetTestEnv("KLX_TAG_TARGET_TRACE") ||
        TagFusion_CPUWaiting(actor))
        return;
    std::fprintf(stderr,
                 "tag ai frame=%d slot=%d obj=%d param=%p type=%d level=%d depth=%d flags=%llx buttons=%x "
                 "stick=%.2f,%.2f\n",
                 gBtlAi->frame, actor, side->objId, static_cast<const void *>(side->param.get()), side->type,
                 side->level, side->seq.depth, static_cast<unsigned long long>(side->situation), side->pad.buttons,
                 static_cast<double>(side->pad.stickX), static_cast<double>(side->pad.stickY));
}

static bool isHeld()
{
    const u64 flags = gBattleWork.flags;
    // Loading an object holds the players up outside tag battles, but not in them.
    return flags & BattleWork::kPaused || (flags & BattleWork::kLoadsObject && !TagBattle_Active()) ||
           !BtlStage_IsReady() || BtlAiMgr_IsIdleState();
}

void BtlAiMgr_Update()
{
    if (!gBtlAi || isHeld())
        return;
    TagAi_UpdateSight(0);
    // Counted after the check above, so the frame number stands still while play is held.
    gBtlAi->frame++;
    const i32 count = std::min(TagBattle_Count(), BtlChar_GetCount());
    for (i32 actor = 0; actor < count; actor++) {
        if (TagBattle_Active() && BtlChar_IsFrozen(BtlChar_Get(actor)))
            continue;
        BtlAiSide *side = BtlAi_ActorWork(actor);
        // play() rests on these conditions: the motion classes, for one, are read from the data
        // with no null check of their own.
        if (BtlCharApi_IsInputInjected(actor) && side->param && BtlAi_GetTypeParam(side))
            play(side);
        trace(actor, side);
    }
}
