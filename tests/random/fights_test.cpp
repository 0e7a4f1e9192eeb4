/*
 * Plays fights between drawn teams on the RandomFight fixture, which differ in control, team size
 * and length; their DISABLED_ names keep them out of ordinary runs until RandomDisc::fight starts
 * one by name in a process of its own.
 */
#include "tests/random/random_fight.h"

namespace {

constexpr i32 kFramesOfTen = 1200;

TEST_F(RandomFight, DISABLED_OfComputers)
{
    begin({.stage = drawStage(), .first = drawTeam(1), .second = drawTeam(1), .control = BattleSide::kCpu});
    watch(false);
}

TEST_F(RandomFight, DISABLED_OfPlayers)
{
    begin({.stage = drawStage(), .first = drawTeam(5), .second = drawTeam(5)});
    watch(true);
}

// All at once.
TEST_F(RandomFight, DISABLED_OfTeams)
{
    const auto left = static_cast<i32>(drawTeam(5).size()), right = static_cast<i32>(drawTeam(5).size());
    beginTeams(kPlayComputers, left, right);
    watch(false);
}

TEST_F(RandomFight, DISABLED_OfTen)
{
    beginTeams(kPlayComputers, 5, 5);
    watch(false, kFramesOfTen);
}

TEST_F(RandomFight, DISABLED_OfTenInTwoViews)
{
    beginTeams(kPlayTwo, 5, 5);
    watch(true, kFramesOfTen);
}

} // namespace
