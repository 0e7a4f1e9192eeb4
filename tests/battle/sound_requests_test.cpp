/*
 * Checks that a looping sound started on a fighter's request gets a single stop command once
 * nobody asks for it, though the queue was full at first.
 */
#include "battle/sound_requests.h"

#include "sound/commands.h"
#include "sound/sound.h"
#include "tests/battle/played_fight.h"

#include <algorithm>

namespace {

class FighterSounds : public PlayedFight {};

TEST_F(FighterSounds, ALoopThatNobodyWantsEndsEvenWhenOthersHaveTakenAllCommands)
{
    constexpr i32 kLoop = 200;

    begin();
    // Every loop bit of the bank is set, so kLoop counts as a loop whatever the bank's data says.
    std::ranges::fill(gSndMgr->banks[Snd_BankIndex(kSndBattle)].loopBits, 0xFF);
    BtlCharSnd_ClearRequests();
    BtlCharSnd_PlayCommon(fighter(0), kLoop);
    BtlCharSnd_PlayRequests();
    const i32 handle = gSndRpc->queue.commands[gSndRpc->queue.count - 1].handle;
    Snd_Update();

    BtlCharSnd_ClearRequests();
    for (u32 i = 0; i < SndCmdQueue::kCapacity; i++)
        Snd_StopSe(kSndBattle, 0);
    // The first pass meets a full queue, the second finds room after Snd_Update(), and the third
    // must not stop it again.
    for (const i32 stops : {0, 1, 0}) {
        BtlCharSnd_PlayRequests();
        EXPECT_EQ(std::ranges::count_if(gSndRpc->queue.commands,
                                        [=](const SndCmd &command) {
                                            return command.kind == SndCmd::kStopHandle && command.handle == handle;
                                        }),
                  stops);
        Snd_Update();
    }
}

} // namespace
