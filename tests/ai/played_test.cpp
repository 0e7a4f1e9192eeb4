// Two computers against each other.
#include "actions/ids.h"
#include "tests/battle/played_battle.h"

#include <algorithm>

namespace {

class ComputerFight : public PlayedBattle {
protected:
    ComputerFight() : PlayedBattle(kModeFree) {}
};

TEST_F(ComputerFight, HasBlowsKiBlastsAndTechniques)
{
    struct Kind {
        const char *name;
        i32 first, last;
        bool isSeen;
    } kinds[] = {
        {"rush", kActionRush, kActionRushRapid, false},
        {"ki blast", kActionKiBlast, kActionDownChargedKiBlast, false},
        {"technique", kActionUltimateStart, kActionLastTechnique, false},
        {"vanishing step", kActionVanishBack, kActionVanishIn, false},
        {"step in, and back again", kActionChainC, kActionChainC, false},
        {"smash ahead, late or full", kActionSmashAhead, kActionFullSmash + 5, false},
        {"charged ki blast on the way", kActionDashChargedKiBlast, kActionDownChargedKiBlast, false},
        {"standing throw", kActionStandingGrab, kActionStandingGrab, false},
        {"way out of a flight", kActionBlowRecover, kActionBlowRecover, false},
    };
    constexpr i32 kMost = 30000; // a few thousand are enough
    const auto isSeen = [](const Kind &kind) { return kind.isSeen; };
    for (i32 frame = 0; frame < kMost && !std::ranges::all_of(kinds, isSeen); frame++) {
        run(1);
        for (i32 side = 0; side < 2; side++) {
            BtlGauge &gauge = fighter(side)->members[0].gauge;
            gauge.health = gauge.maxHealth;
            for (Kind &kind : kinds)
                kind.isSeen |= kind.first <= fighter(side)->action && fighter(side)->action <= kind.last;
        }
    }
    for (const Kind &kind : kinds)
        EXPECT_TRUE(kind.isSeen) << kind.name;
}

} // namespace
