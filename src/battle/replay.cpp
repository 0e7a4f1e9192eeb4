/*
 * Keeps one global record that serves recording, saving and playback. A new recording empties it
 * and stores the setup; saving hands out its address, and loading checks a whole image before it
 * overwrites both this record and the battle setup. The playback flag is separate from the loaded
 * flag, so playback can be switched while the recorded data stays.
 */
#include "battle/replay.h"

#include "battle/load.h"
#include "battle/work.h"
#include "menus/roster.h"
#include "sys/files/file.h"

#include <algorithm>
#include <iterator>

BattleReplayData gBattleReplay;

namespace {

bool isPlayable(const BattleSide &side)
{
    constexpr i32 kNoPad = -1, kPads = 2, kMembers = std::size(BattleSide{}.members);
    // The count is checked first because it bounds activeMember here and the scan of the members
    // below.
    if (side.memberCount < 1 || side.memberCount > kMembers || side.activeMember < 0 ||
        side.activeMember >= side.memberCount || side.pad < kNoPad || side.pad >= kPads)
        return false;
    return ChrTbl_IsOnDisc(side.startCharacter, side.startCostume, side.startAlternateForm) &&
           ChrTbl_IsOnDisc(side.character, side.costume, side.alternateForm) &&
           std::all_of(side.members, side.members + side.memberCount, [](const BattleSetupMember &member) {
               return ChrTbl_IsOnDisc(member.character, member.costume, member.alternateForm);
           });
}

bool isStage(i32 stage)
{
    // A negative number is refused before it can reach the file lookup.
    return stage >= 0 && File_IsOnDisc(BtlLoad_GetStageFile(stage));
}

bool isPlayable(const BattleSetup &setup)
{
    const bool hasScript = setup.storyScript; // it would set up a battle of its own
    return BattleSetup_IsValid(&setup) && setup.timeLimit >= 0 && setup.timeLimit < kBattleTimeLimits && !hasScript &&
           isStage(setup.startStage) && isStage(setup.stage) && isPlayable(setup.sides[0]) &&
           isPlayable(setup.sides[1]);
}

// The file comes from outside, and its numbers are used as indices later.
bool isPlayable(const BattleReplayData &data)
{
    const auto isWhole = [](const BattleReplaySide &side) {
        return side.frameCount >= 0 && side.frameCount <= BattleReplaySide::kFrames;
    };
    return isPlayable(data.setup) && isWhole(data.sides[0]) && isWhole(data.sides[1]);
}

} // namespace

BattleReplaySide *BattleReplay_GetData()
{
    return gBattleReplay.sides;
}

void BattleReplay_Begin(const BattleSetup *setup)
{
    // This also sets playback and loaded to 0, so playback has to be switched on again afterwards
    // if it is wanted.
    gBattleReplay = {};
    gBattleReplay.setup = *setup;
}

const void *BattleReplay_GetBuffer(i32 *size)
{
    if (size)
        *size = sizeof gBattleReplay;
    // The flag is cleared in the live record, so BattleReplay_IsLoaded gives 0 from here on;
    // playback is left as it is.
    gBattleReplay.loaded = 0;
    gBattleReplay.reserved = 0;
    return &gBattleReplay;
}

i32 BattleReplay_Load(const void *image, i32 size)
{
    const auto *data = static_cast<const BattleReplayData *>(image);
    // The size is compared before a field is read, so a short image is not read past its end.
    if (!data || size != sizeof *data || !isPlayable(*data))
        return 0;
    *Battle_GetSetup() = data->setup;
    gBattleReplay = *data;
    // These fields came along with the copied image and are replaced, as they belong to the
    // running program.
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
    // Without playback this is true whatever the flags hold; during playback only kInputEnded
    // counts.
    return !gBattleReplay.playback || gBattleReplay.dataFlags & BattleReplayData::kInputEnded;
}

void BattleReplay_ClearDataFlag()
{
    gBattleReplay.dataFlags &= ~BattleReplayData::kInputEnded;
}
