/*
 * Checks what a battle loads, how it changes stages and which voice bank it picks. The first
 * fixture runs the initial load to its end without playing a frame, so its tests see the bare
 * result. The stage change needs a running battle, because its fade is followed from frame to
 * frame.
 */
#include "battle/load.h"

#include "battle/tag.h"
#include "battle/work.h"
#include "main/game_main.h"
#include "modes/save/save_data.h"
#include "objects/resources.h"
#include "objects/table.h"
#include "sound/sound.h"
#include "stages/file/info.h"
#include "stages/stage.h"
#include "sys/files/common.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "sys/screen/fade.h"
#include "sys/screen/loading.h"
#include "tests/battle/battle_setup.h"
#include "tests/battle/played_battle.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace {

class BattleLoad : public testing::Test {
protected:
    BattleLoad()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
        Battle_ClearWork();
        BattleSetup_SetRule(0, kModeFree, 0, 0, 4, kMole, 0);
        setUpTeam(0, BattleSide::kCpu, {kSailor, kCook});
        setUpTeam(1, BattleSide::kCpu, {kCook, kSailor});
        BattleSetup_Finish();
        // Measured after the setup and before objects and files, so that freeing those two has to
        // lead back to exactly this size.
        used = Heap_GetUsedSize();
        BtlObj_Init(1);
        BtlLoad_PushInitialJob();
        Load_RunBlocking();
    }

    i32 used;
};

TEST_F(BattleLoad, BringsFightersFacesAndSounds)
{
    for (i32 side = 0; side < 2; side++) {
        const BtlResSlot *slot = BtlRes_GetSlot(BattleSide_GetModelSlot(side));
        ASSERT_TRUE(slot);
        EXPECT_TRUE(slot->model.data && slot->motion.data && slot->extra.data);
        for (i32 i = 0; i < 2; i++) {
            const BattleSetupMember *member = BattleSide_GetMember(side, i);
            const auto *face = reinterpret_cast<const TexSet *>(member->facePicture.get());
            EXPECT_EQ(face->count, 1u);
            EXPECT_TRUE(face->records->image);
        }
    }
    for (const i32 bank : {4, 8, 16, 32})
        EXPECT_TRUE(Snd_IsBankLoaded(bank));
}

// The current stage and a negative one are refused without starting a fade. The accepted stage is
// the current one at once, though it has yet to load. The last request names a third stage, so it
// is refused for the change under way and not for being the same.
TEST_F(BattleLoad, GoesToOneStageAtATime)
{
    EXPECT_FALSE(BtlLoad_RequestStageChange(kMole));
    EXPECT_FALSE(BtlLoad_RequestStageChange(-1));
    EXPECT_TRUE(Fade_IsDone(kFadeStage));
    EXPECT_TRUE(BtlLoad_RequestStageChange(kMole + 1));
    EXPECT_FALSE(Fade_IsDone(kFadeStage));
    EXPECT_EQ(Battle_GetStage(), kMole + 1);
    EXPECT_FALSE(BtlLoad_RequestStageChange(kMole + 4));
}

TEST_F(BattleLoad, LeavesNothingBehind)
{
    BtlObj_Term();
    BtlLoad_FreeAll();
    EXPECT_EQ(Heap_GetUsedSize(), used);
    for (const i32 bank : {4, 8, 16, 32})
        EXPECT_FALSE(Snd_IsBankLoaded(bank));
}

constexpr i8 kBurst = 0, kMissing = 1, kMenuArchive = 6; // what the first stage names

class StageChange : public PlayedBattle, public testing::WithParamInterface<i8> {
protected:
    static float darkness()
    {
        constexpr i32 kSlot = 2;
        // A colour left over in a fade that isn't running doesn't count as darkness.
        return gFade[kSlot].state ? static_cast<float>(gFade[kSlot].color.w) : 0;
    }
};

// It goes dark when the change is asked for, clears for what is shown, and goes dark and clears once more. With nothing
// to show it stays dark.
TEST_P(StageChange, FadesWithoutAJump)
{
    constexpr float kMostInAFrame = 10; // of 128 in a second

    // The comparison starts from 0, so the battle's opening has to have cleared first.
    run(150);
    // Written into the info of the stage being left, and before the request.
    StgInfo_Get<StgIdentity>(kInfoIdentity)->transition = GetParam();
    ASSERT_TRUE(BtlLoad_RequestStageChange(kMole + 1));
    float before = darkness(), darkest = 0;
    bool isBurstSeen = false;
    for (i32 frame = 0; frame < 600; frame++) {
        run(1);
        ASSERT_NEAR(darkness(), before, kMostInAFrame) << frame;
        before = darkness();
        darkest = std::max(darkest, before);
        // Seen means a wholly clear screen while the stages are being swapped. The other two
        // values must never show that.
        isBurstSeen |= before == 0 && gBattleWork.flags & BattleWork::kSwapsStage;
    }
    // Without this, a change that never went dark would pass as a smooth one.
    EXPECT_GT(darkest, 100);
    EXPECT_EQ(before, 0);
    EXPECT_EQ(isBurstSeen, GetParam() == kBurst);
    EXPECT_TRUE(BtlStage_IsReady());
}

INSTANTIATE_TEST_SUITE_P(Battle, StageChange, testing::Values(kBurst, kMissing, kMenuArchive));

TEST(BattleVoices, SpeakTheChosenLanguage)
{
    Heap_Init();
    gSaveData = Heap_New<SaveData>();
    // The same argument gives a bank 250 higher once the second voices are chosen. Save data on a
    // fresh heap is all this needs.
    EXPECT_EQ(TagBattle_VoiceBank(12), 118814);
    gSaveData->optFlags = SaveData::kSecondVoices;
    EXPECT_EQ(TagBattle_VoiceBank(12), 119064);
}

} // namespace
