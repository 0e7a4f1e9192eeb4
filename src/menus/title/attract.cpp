// The battles that the title shows when nobody plays.
#include "battle/battle.h"
#include "core/environment.h"
#include "main/progress.h"
#include "menus/title/title.h"
#include "sys/random.h"

#include <cstdlib>
#include <iterator>

namespace {

// Lets a test choose the stage. Numbers from 0 to 98 replace the given one, others leave it. Text
// that isn't a number reads as 0 and so chooses stage 0.
i32 testStage(i32 stage)
{
    const char *wish = Port_GetTestEnv("KLX_TEST_STAGE");
    const i32 number = wish ? std::atoi(wish) : -1;
    return 0 <= number && number <= 98 ? number : stage;
}

} // namespace

void Demo_SetupBattle()
{
    struct Pairing {
        i32 fighters[2];
        i32 stage;
    };
    constexpr Pairing kPairings[] = {{{10, 147}, 29}, {{42, 108}, 6}, {{25, 92}, 2},  {{39, 96}, 1}, {{23, 111}, 1},
                                     {{73, 91}, 16},  {{0, 30}, 25},  {{50, 114}, 5}, {{5, 37}, 1}};
    constexpr i32 kFirstMusic = 8;
    constexpr i32 kMusics = 9;
    constexpr i32 kCpuLevel = 13;

    i32 row;
    // Draws again until the row differs from the last one, so that no battle comes twice in a row.
    // This needs at least two rows in the table, or the loop wouldn't end.
    do {
        row = static_cast<i32>(Rand_Range(std::size(kPairings)));
    } while (row == gProgress->lastAttract);
    gProgress->lastAttract = row;
    const Pairing &pairing = kPairings[row];
    // Gives one of the nine numbers from 8 to 16.
    const i32 music = kFirstMusic + static_cast<i32>(Rand_Range(kMusics));

    Battle_ClearWork();
    BattleSetup_SetRule(0, kModeDemo, music, 5, 4, testStage(pairing.stage), 0);
    for (i32 side = 0; side < 2; side++) {
        BattleSetup_SetSide(side, BattleSide::kCpu, side, 1, 1, 1, 0, nullptr);
        BattleSetup_SetMember(side, 0, pairing.fighters[side], 0, 0, kCpuLevel, 100.0_r, nullptr);
    }
    BattleSetup_Finish();
}
