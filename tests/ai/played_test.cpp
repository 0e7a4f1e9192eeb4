// Two computers against each other.
#include "actions/ids.h"
#include "ai/commands/sequence.h"
#include "ai/manager.h"
#include "battle/frame.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "sys/math/vector.h"
#include "tests/battle/played_battle.h"
#include "watch/selftests/scene_tools.h"

#include <algorithm>

namespace {

class ComputerFight : public PlayedBattle {
protected:
    ComputerFight() : PlayedBattle(kModeFree) {}

    // One more frame of a fight that never ends.
    static void fightOn()
    {
        // Health is refilled after the frame, so nobody is worn down over thousands of them. The
        // other gauges stay as the fight leaves them.
        run(1);
        for (i32 side = 0; side < 2; side++)
            gauge(side).health = gauge(side).maxHealth;
    }

    static BtlGauge &gauge(i32 side) { return fighter(side)->members[0].gauge; }
};

TEST_F(ComputerFight, HasBlowsKiBlastsAndTechniques)
{
    // Both ends of a range count, so the kinds rely on the order of the action ids. Ranges may
    // overlap: kActionDownChargedKiBlast ticks off two kinds at once.
    struct Kind {
        const char *name;
        i32 first, last;
        bool isSeen;
    } kinds[] = {
        {"rush", kActionRush, kActionRushRapid, false},
        {"ki blast", kActionKiBlast, kActionDownChargedKiBlast, false},
        {"technique", kActionUltimateStart, kActionLastTechnique, false},
        {"vanishing step", kActionVanishBack, kActionVanishIn, false},
        {"step in, and back again", kActionStepCounterStance, kActionStepCounterStance, false},
        {"smash ahead or late", kActionSmashAhead, kActionSmashLate, false},
        {"full smash", kActionFullSmash, kActionFullSmashLate, false},
        {"charged ki blast on the way", kActionDashChargedKiBlast, kActionDownChargedKiBlast, false},
        {"standing throw", kActionStandingGrab, kActionStandingGrab, false},
        {"way out of a flight", kActionBlowRecover, kActionBlowRecover, false},
    };
    constexpr i32 kMost = 30000; // a few thousand are enough
    const auto isSeen = [](const Kind &kind) { return kind.isSeen; };
    // Stops as soon as each kind has been seen, so the limit is reached when one is missing.
    for (i32 frame = 0; frame < kMost && !std::ranges::all_of(kinds, isSeen); frame++) {
        fightOn();
        for (i32 side = 0; side < 2; side++) {
            for (Kind &kind : kinds)
                kind.isSeen |= kind.first <= fighter(side)->action && fighter(side)->action <= kind.last;
        }
    }
    for (const Kind &kind : kinds)
        EXPECT_TRUE(kind.isSeen) << kind.name;
}

// He follows the stage's ways to his target, and goes straight where there are none.
TEST_F(ComputerFight, EndsHisMoves)
{
    constexpr i32 kOnlyAnswers = -1, kMost = 200;
    constexpr float kNear = 120;
    const struct {
        i32 stage;
        float distance;
    } cases[] = {{kMole, 600}, {4, 180}};
    for (const auto &[stage, distance] : cases) {
        SCOPED_TRACE(stage);
        // The stage is read when a battle begins, so the running one has to end before another can
        // be chosen.
        Battle_Term();
        Battle_GetSetup()->startStage = stage;
        Battle_Init();
        while (!BtlSeq_IsFighting())
            run(1);
        // The target's side starts nothing by itself, so the distance is closed by the mover.
        BtlAiMgr_SetLevel(1, kOnlyAnswers);
        const Real ground = Scene_StartPlace(0).y;
        // The two stand evenly around the middle: a distance of 600 puts them at -300 and 300, at
        // the height of the stage's start place.
        for (i32 side = 0; side < 2; side++)
            Scene_Place(side, {-20.0_r, ground, Real(side ? distance / 2 : -distance / 2), 1.0_r});
        run(1);
        // Fetched anew for each stage, because the battle around it has been ended and begun
        // again.
        BtlAiSide *mover = &gBtlAi->sides[0];
        BtlAiSeq_Replace(mover, kCommandMove);
        // Written after the replacement, since entry 0 is the command just put there.
        mover->seq.entries[0].argument = BtlAiMoveWork::kNear;
        i32 frames = 0;
        // The command has to leave the top by itself. Standing near the target isn't enough, so
        // the frames and the distance are checked apart.
        for (; frames < kMost && mover->seq.top() == kCommandMove; frames++)
            run(1);
        EXPECT_LT(frames, kMost);
        const Vec4 own = Scene_Position(0), target = Scene_Position(1);
        EXPECT_LT(float(Vec3_Dist(&own, &target)), kNear);
    }
}

// Who never rests needs them for max power, too.
TEST_F(ComputerFight, GivesMastersBlastStocks)
{
    constexpr i32 kMaster = 29, kFrames = 3000;
    while (!BtlSeq_IsFighting())
        run(1);
    for (i32 side = 0; side < 2; side++)
        BtlAiMgr_SetLevel(side, kMaster);
    // The highest value of each side is kept, because a stock may be spent again before the last
    // frame.
    i32 most[2] = {};
    for (i32 frame = 0; frame < kFrames; frame++) {
        fightOn();
        for (i32 side = 0; side < 2; side++)
            most[side] = std::max(most[side], gauge(side).blast);
    }
    for (const i32 blast : most)
        EXPECT_GE(blast, BtlGauge::kBlastStock);
}

} // namespace
