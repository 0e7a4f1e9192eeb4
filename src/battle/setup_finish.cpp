// The rules of the modes, and what follows from a setup that is complete.
#include "battle/setup.h"

#include "battle/replay.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "modes/save/save_data.h"

#include <algorithm>
#include <bit>
#include <iterator>

namespace {

constexpr i32 kAsSet = -1;

struct SideRule {
    i32 mode;
    i32 side;
    i32 memberCount;
    i32 control;
};

constexpr SideRule kSideRules[] = {
    {kModePool, 0, 1, BattleSide::kHuman},
    {kModePool, 1, kAsSet, BattleSide::kCpu},
    {kModeTournament, 0, 1, kAsSet},
    {kModeTournament, 1, 1, kAsSet},
    {kModeTraining, 0, 1, BattleSide::kHuman},
    {kModeTraining, 1, 1, BattleSide::kCpu},
    {kModeDemo, 0, kAsSet, BattleSide::kCpu},
    {kModeDemo, 1, kAsSet, BattleSide::kCpu},
    {kModeMissionWatched, 0, kAsSet, BattleSide::kCpu},
    {kModeMissionWatched, 1, kAsSet, BattleSide::kCpu},
};

void watchMission(BattleSetup *setup)
{
    constexpr i32 kStrongest = 29;

    setup->timeLimit = 0;
    for (BattleSide &side : setup->sides) {
        for (BattleSetupMember &member : side.members) {
            member.cpuLevel = kStrongest;
            member.aiType = 0;
        }
    }
    setup->mode = kModeTraining;
}

void startPool(BattleWork *work)
{
    work->pool.index = 0;
    for (BattleSetupMember &member : work->pool.members)
        BtlMember_ClampBonus(&member, 1);
    work->setup.sides[1].members[0] = work->pool.members[0];
}

i32 usesEveryone(i32 mode, const BattleSide *side)
{
    if (mode == kModeStory)
        return 1;
    return side->control == BattleSide::kCpu &&
           (mode == kModeRanking || mode == kModePool || mode == kModeTournament || mode == kModeDemo);
}

i32 hasWideBonus(i32 mode, const BattleSide *side, i32 wideForHumans)
{
    if (side->control == BattleSide::kCpu)
        return mode >= kModeStory && mode <= kModeTournament;
    return wideForHumans;
}

void finishSide(BattleSide *side, i32 mode, i32 wideForHumans)
{
    const BattleSetupMember &active = side->members[side->activeMember];
    side->startCharacter = side->character = active.character;
    side->startCostume = side->costume = active.costume;
    side->startAlternateForm = side->alternateForm = active.alternateForm;

    if (usesEveryone(mode, side))
        std::fill_n(side->usableCharacters, std::size(gSaveData->charUnlock), ~u64{0});
    for (BattleSetupMember &member : side->members)
        BtlMember_ClampBonus(&member, hasWideBonus(mode, side, wideForHumans));
}

// The first of the seven that the player lacks.
i32 ballToHide()
{
    constexpr i32 kBalls = 7;
    const i32 found = std::countr_one(gSaveData->ballFlags);
    return found < kBalls ? found + 1 : 0;
}

} // namespace

void BattleSetup_FixForMode()
{
    BattleSetup *setup = Battle_GetSetup();
    if (setup->splitScreen == 1 && setup->mode != kModeFree && setup->mode != kModeTournament)
        setup->splitScreen = 0;
    if (setup->mode == kModeDemo)
        setup->timeLimit = 5;

    for (const SideRule &rule : kSideRules) {
        if (rule.mode != setup->mode)
            continue;
        BattleSide &side = setup->sides[rule.side];
        if (rule.memberCount != kAsSet)
            side.memberCount = rule.memberCount;
        if (rule.control != kAsSet)
            side.control = rule.control;
    }
    if (setup->mode == kModeTraining)
        setup->sides[1].members[0].cpuLevel = -1;
    if (setup->mode == kModeMissionWatched)
        watchMission(setup);
}

void BattleSetup_FinishEx(i32 wideBonus)
{
    BattleSetup *setup = Battle_GetSetup();
    BattleSetup_FixForMode();
    if (setup->mode == kModePool)
        startPool(Battle_GetWork());
    for (i32 side = 0; side < TagBattle_Count(); side++)
        finishSide(BattleSide_Get(side), setup->mode, wideBonus);
    setup->hiddenBall = setup->mode == kModeStory ? ballToHide() : 0;
    BattleSetup_DefaultOptions();
    setup->finished = 1;
    BattleReplay_Begin(setup);
}

void BattleSetup_Finish()
{
    BattleSetup_FinishEx(0);
}
