#include "battle/replay.h"

#include "tests/battle/battle_setup.h"

#include <cstring>
#include <memory>

namespace {

class Replay : public BattleSetupTest {
protected:
    Replay() : image(std::make_unique<BattleReplayData>())
    {
        setUp(kModeFree);
        BattleSetup_Finish();
        std::memcpy(static_cast<void *>(image.get()), BattleReplay_GetBuffer(nullptr), sizeof *image);
        image->sides[0].frameCount = 2;
        image->sides[0].buttons[1] = 0x800;
    }

    i32 load() const { return BattleReplay_Load(image.get(), sizeof *image); }

    std::unique_ptr<BattleReplayData> image;
};

TEST_F(Replay, TakesOverSetupAndInput)
{
    Battle_ClearWork();
    ASSERT_EQ(load(), 1);
    EXPECT_EQ(BattleSide_GetMemberChara(1, 0), 11);
    EXPECT_EQ(BattleReplay_GetData()->buttons[1], 0x800u);
    EXPECT_TRUE(BattleReplay_IsActive() && BattleReplay_IsLoaded());

    BattleReplay_GetBuffer(nullptr);
    EXPECT_FALSE(BattleReplay_IsLoaded());
    EXPECT_TRUE(BattleReplay_IsActive());
}

TEST_F(Replay, RefusesWhatCannotBePlayed)
{
    const auto isRefused = [this](auto &&damage) {
        const BattleReplayData intact = *image;
        damage(*image);
        Battle_GetSetup()->music = 99;
        const i32 result = load();
        *image = intact;
        return !result && Battle_GetBgm() == 99;
    };
    EXPECT_TRUE(isRefused([](BattleReplayData &data) { data.setup.version = 6; }));
    EXPECT_TRUE(isRefused([](BattleReplayData &data) { data.setup.timeLimit = 8; }));
    EXPECT_TRUE(isRefused([](BattleReplayData &data) { data.setup.sides[1].memberCount = 6; }));
    EXPECT_TRUE(isRefused([](BattleReplayData &data) { data.setup.sides[1].activeMember = 1; }));
    EXPECT_TRUE(isRefused([](BattleReplayData &data) { data.setup.sides[0].members[0].character = 250; }));
    EXPECT_TRUE(isRefused([](BattleReplayData &data) { data.sides[1].frameCount = 9001; }));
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
