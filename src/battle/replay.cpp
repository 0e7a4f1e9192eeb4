#include "battle/replay.h"

#include "battle/work.h"

#include <algorithm>
#include <iterator>

BattleReplayData gBattleReplay;

namespace {

i32 isPlayable(const BattleSide &side)
{
    constexpr i32 kCharacters = 250;
    const i32 members = std::size(side.members);
    if (side.memberCount < 1 || side.memberCount > members || side.activeMember < 0 ||
        side.activeMember >= side.memberCount)
        return 0;
    return std::all_of(side.members, side.members + side.memberCount, [](const BattleSetupMember &member) {
        return member.character >= 0 && member.character < kCharacters;
    });
}

// The file comes from outside, and its numbers are used as indices later.
i32 isPlayable(const BattleReplayData &data)
{
    constexpr i32 kTimeLimits = 8;
    const i32 timeLimit = data.setup.timeLimit;
    const auto isWhole = [](const BattleReplaySide &side) {
        return side.frameCount >= 0 && side.frameCount <= BattleReplaySide::kFrames;
    };
    return BattleSetup_IsValid(&data.setup) && timeLimit >= 0 && timeLimit < kTimeLimits &&
           isPlayable(data.setup.sides[0]) && isPlayable(data.setup.sides[1]) && isWhole(data.sides[0]) &&
           isWhole(data.sides[1]);
}

} // namespace

BattleReplaySide *BattleReplay_GetData()
{
    return gBattleReplay.sides;
}

void BattleReplay_Begin(const BattleSetup *setup)
{
    gBattleReplay = {};
    gBattleReplay.setup = *setup;
}

const void *BattleReplay_GetBuffer(i32 *size)
{
    if (size)
        *size = sizeof gBattleReplay;
    gBattleReplay.loaded = 0;
    gBattleReplay.reserved = 0;
    return &gBattleReplay;
}

i32 BattleReplay_Load(const void *image, i32 size)
{
    const auto *data = static_cast<const BattleReplayData *>(image);
    if (!data || size != sizeof *data || !isPlayable(*data))
        return 0;
    *Battle_GetSetup() = data->setup;
    gBattleReplay = *data;
    gBattleReplay.playback = 1;
    gBattleReplay.loaded = 1;
    gBattleReplay.reserved = 0;
    return 1;
}

void BattleReplay_SetActive(i32 on)
{
    gBattleReplay.playback = on;
}

i32 BattleReplay_IsActive()
{
    return gBattleReplay.playback;
}

i32 BattleReplay_IsLoaded()
{
    return gBattleReplay.loaded;
}

i32 BattleReplay_TestDataFlag()
{
    return !gBattleReplay.playback || gBattleReplay.dataFlags & BattleReplayData::kInputEnded;
}

void BattleReplay_ClearDataFlag()
{
    gBattleReplay.dataFlags &= ~BattleReplayData::kInputEnded;
}
