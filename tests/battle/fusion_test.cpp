/*
 * Checks how a fusion of two fighters is ended by buttons or by separation, and what becomes of
 * the hidden half when the fight is over. The constructor writes the fused state straight into
 * sFusion, and the tests run single steps of the fusion code on it. readPress() stands for one
 * frame of input: it presses the buttons, lets TagFusion_ReadPads() look at them and returns what
 * was recorded for the first fighter.
 */
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/sequence.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "modes/save/save_data.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "tests/battle/two_fighters.h"

namespace {

// The first fighter has become one with the second, whose player won the draw and steers the body with his pad.
class Fusion : public TwoFighters {
protected:
    Fusion()
    {
        gBtlSeq = Heap_New<BtlSeqWork>();
        gBtlSeq->state = BtlSeqWork::kFighting;
        sTagLocal = 1;
        TagFusion_Reset();
        for (BtlChar *one : {fighter, other}) {
            one->action = kActionNeutral;
            one->requestedAction = one->actionQueue[0] = kNoAction;
            // The pads are crossed: the body of fighter 0 listens to pad 1, his partner's.
            one->pad = !one->actor;
        }
        sFusion[0].state = TagFusionRecord::kFused;
        sFusion[0].partner = sFusion[0].controller = 1;
        sFusion[0].length = sFusion[0].ticks = 900;
        sFusion[1].state = TagFusionRecord::kAbsent;
    }

    static i32 readPress(i32 pad)
    {
        // L3 is already down and R3 joins it in this frame, which completes the pair.
        gPad[pad].held = kPadL3 | kPadR3;
        gPad[pad].pressed = kPadR3;
        TagFusion_ReadPads();
        return sFusion[0].press;
    }
};

TEST_F(Fusion, EndsWhenItsPlayerWantsIt)
{
    EXPECT_EQ(readPress(0), TagFusionRecord::kNoPress);
    EXPECT_EQ(readPress(1), TagFusionRecord::kParts);
    EXPECT_EQ(gPad[1].held, 0u); // the fighter doesn't see the buttons
}

TEST_F(Fusion, OfAComputerEndsWhenItsPlayerWantsIt)
{
    // The side's own control must not matter, because the controller in sFusion is the partner.
    Battle_GetSetup()->sides[0].control = BattleSide::kCpu;
    EXPECT_EQ(readPress(1), TagFusionRecord::kParts);
}

TEST_F(Fusion, EndsWhateverTheFighterDoes)
{
    fighter->reactCode = kReactNone;
    TagFusion_Separate(0);
    // The request for a fall comes later and still loses to the separation once
    // BtlAct_CheckForced() runs.
    BtlAct_Request(fighter, kActionFall);
    BtlAct_CheckForced(fighter);
    EXPECT_EQ(fighter->requestedAction, kActionChangeBody);
}

// When the fight is over he is neither seen nor heard to fall.
TEST_F(Fusion, HidesItsOtherHalfToTheEnd)
{
    constexpr i32 kFrames = 3;

    BtlChar_SetStage(other, kPhaseInput);
    gBtlSeq->state = BtlSeqWork::kFinish;
    TagFusion_Update();
    EXPECT_TRUE(BtlChar_IsFrozen(other));
    // Going through three whole frames shows that the flags don't lapse with a phase or a frame.
    for (i32 i = 0; i < kFrames; i++)
        for (i32 phase = kPhaseInput; phase <= kPhaseDone; phase++)
            BtlChar_SetStage(other, phase);
    for (const i32 flag : {kFlagVanished, kFlagNoInput, kFlagIgnoresFighters, kFlagIgnoresRushes})
        EXPECT_TRUE(BtlChar_TestFlag(other, flag)) << flag;
    gSaveData = Heap_New<SaveData>(); // the keys
    TagFusion_Restore(1, other);
    EXPECT_FALSE(BtlChar_TestFlag(other, kFlagVanished) || BtlChar_TestFlag(other, kFlagIgnoresFighters));
}

TEST_F(Fusion, ForGoodHasNoEndByButtons)
{
    // A length of 0 means without end, so the buttons are left for the fighter to see.
    sFusion[0].length = 0;
    EXPECT_EQ(readPress(1), TagFusionRecord::kNoPress);
    EXPECT_NE(gPad[1].held, 0u);
}

} // namespace
