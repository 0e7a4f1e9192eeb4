#include "battle/replay.h"

#include "battle/work.h"
#include "main/game_main.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <memory>

namespace {

class Replay : public testing::Test {
protected:
    Replay() : image(std::make_unique<BattleReplayData>())
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
        Battle_ClearWork();
        BattleSetup_SetRule(0, kModeFree, 7, 2, 4, 1, 0);
        for (i32 side = 0; side < 2; side++) {
            BattleSetup_SetSide(side, BattleSide::kHuman, side, 1, 1, 1, 0, nullptr);
            BattleSetup_SetMember(side, 0, kFighters[side], 0, 0, 13, 100.0_r, nullptr);
        }
        BattleSetup_Finish();
        std::memcpy(static_cast<void *>(image.get()), BattleReplay_GetBuffer(nullptr), sizeof *image);
        image->sides[0].frameCount = 2;
        image->sides[0].buttons[1] = 0x800;
    }

    static constexpr i32 kFighters[] = {5, 37};

    i32 load() const { return BattleReplay_Load(image.get(), sizeof *image); }

    std::unique_ptr<BattleReplayData> image;
};

TEST_F(Replay, TakesOverSetupAndInput)
{
    Battle_ClearWork();
    ASSERT_EQ(load(), 1);
    EXPECT_EQ(BattleSide_GetMemberChara(1, 0), kFighters[1]);
    EXPECT_EQ(BattleReplay_GetData()->buttons[1], 0x800u);
    EXPECT_TRUE(BattleReplay_IsActive() && BattleReplay_IsLoaded());

    BattleReplay_GetBuffer(nullptr);
    EXPECT_FALSE(BattleReplay_IsLoaded());
    EXPECT_TRUE(BattleReplay_IsActive());
}

TEST_F(Replay, RefusesWhatCannotBePlayed)
{
    constexpr void (*kDamages[])(BattleReplayData &) = {
        [](auto &data) { data.setup.version = 6; },
        [](auto &data) { data.setup.timeLimit = 8; },
        [](auto &data) { data.setup.startStage = -1; },
        [](auto &data) { data.setup.startStage = 1000; },
        [](auto &data) { data.setup.storyScript = 1; },
        [](auto &data) { data.setup.sides[1].memberCount = 6; },
        [](auto &data) { data.setup.sides[1].activeMember = 1; },
        [](auto &data) { data.setup.sides[1].pad = 2; },
        [](auto &data) { data.setup.sides[1].startCharacter = -1; },
        [](auto &data) { data.setup.sides[0].startCostume = 100; },
        [](auto &data) { data.setup.sides[0].members[0].character = 250; },
        [](auto &data) { data.setup.sides[0].members[0].costume = -100; },
        [](auto &data) { data.sides[1].frameCount = 9001; },
    };
    const BattleReplayData intact = *image;
    for (std::size_t i = 0; i < std::size(kDamages); i++) {
        kDamages[i](*image);
        Battle_GetSetup()->music = 99;
        EXPECT_EQ(load(), 0) << i;
        EXPECT_EQ(Battle_GetBgm(), 99) << i;
        *image = intact;
    }
    EXPECT_EQ(BattleReplay_Load(image.get(), sizeof *image - 1), 0);
    EXPECT_EQ(BattleReplay_Load(nullptr, sizeof *image), 0);
    EXPECT_EQ(load(), 1);
}

TEST_F(Replay, ARecordingNeverRunsOut)
{
    EXPECT_TRUE(BattleReplay_TestDataFlag());
    BattleReplay_SetActive(1);
    EXPECT_FALSE(BattleReplay_TestDataFlag());
    gBattleReplay.dataFlags |= BattleReplayData::kInputEnded;
    EXPECT_TRUE(BattleReplay_TestDataFlag());
    BattleReplay_ClearDataFlag();
    EXPECT_FALSE(BattleReplay_TestDataFlag());
}

} // namespace
