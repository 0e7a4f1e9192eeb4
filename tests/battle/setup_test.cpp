/*
 * Fills in a battle's setup as the menus do, finishes it and checks the rules that were applied.
 * Values go in through the BattleSetup functions or straight into the structs. BattleSetup_Finish
 * then settles what depends on the mode, on who controls a side and on the save, and begins a new
 * recording. Items are dealt with earlier, when a member is set, so whatever restricts them has to
 * be in place before that call.
 */
#include "battle/replay.h"
#include "modes/save/save_data.h"
#include "net/match/match.h"
#include "net/match/rules.h"
#include "tests/battle/battle_setup.h"

#include <algorithm>
#include <cstring>
#include <set>

namespace {

using BattleRules = BattleSetupTest;

TEST_F(BattleRules, BeginsWithItsMark)
{
    setUp(kModeFree);
    Battle_ClearWork();
    // Four letters and then the version, 7, as a 32-bit number with its lowest byte first. A
    // replay whose version is 6 is refused.
    EXPECT_EQ(std::memcmp(Battle_GetSetup(), "btls\7\0\0\0", 8), 0);
    EXPECT_EQ(Battle_GetScript(), -1);
}

TEST_F(BattleRules, DrawsRandomMusicFromTheDisc)
{
    // One more than the last song's number. As the music of a rule it asks for a random draw from
    // 0 to 23.
    constexpr i32 kRandom = 24;
    std::set<i32> songs;
    // Enough draws that an even choice among 24 leaves one out about once in a hundred million
    // runs.
    for (i32 i = 0; i < 500; i++) {
        BattleSetup_SetRule(0, kModeFree, kRandom, 0, 0, 0, 0);
        songs.insert(Battle_GetBgm());
    }
    EXPECT_EQ(songs.size(), kRandom);
    EXPECT_TRUE(*songs.begin() == 0 && *songs.rbegin() == kRandom - 1);
}

struct ModeCase {
    i32 mode;
    // What holds after finishing, where the mode itself may have changed: a watched mission goes
    // on as training.
    i32 finishedMode, split, timeLimit;
    i32 controls[2], cpuLevels[2];
};

TEST_F(BattleRules, FollowsTheRulesOfItsMode)
{
    constexpr i32 kHuman = BattleSide::kHuman, kCpu = BattleSide::kCpu;
    constexpr ModeCase kCases[] = {
        {kModeFree, kModeFree, 1, 2, {kHuman, kHuman}, {13, 13}},
        {kModeRanking, kModeRanking, 0, 2, {kHuman, kHuman}, {13, 13}},
        {kModePool, kModePool, 0, 2, {kHuman, kCpu}, {13, 0}},
        {kModeTournament, kModeTournament, 1, 2, {kHuman, kHuman}, {13, 13}},
        {kModeTraining, kModeTraining, 0, 2, {kHuman, kCpu}, {13, -1}},
        {kModeDemo, kModeDemo, 0, 5, {kCpu, kCpu}, {13, 13}},
        {kModeMissionWatched, kModeTraining, 0, 0, {kCpu, kCpu}, {29, 29}},
    };
    for (const ModeCase &c : kCases) {
        SCOPED_TRACE(c.mode);
        // The cases share one setup, so nothing of the mode before may remain.
        Battle_ClearWork();
        setUp(c.mode, 1);
        BattleSetup_Finish();
        EXPECT_EQ(Battle_GetMode(), c.finishedMode);
        EXPECT_EQ(Battle_IsSplitScreen(), c.split);
        EXPECT_EQ(Battle_GetSetup()->timeLimit, c.timeLimit);
        for (i32 side = 0; side < 2; side++) {
            EXPECT_EQ(BattleSide_GetControl(side), c.controls[side]);
            EXPECT_EQ(member(side).cpuLevel, c.cpuLevels[side]);
        }
    }
}

TEST_F(BattleRules, LimitsBonuses)
{
    const auto finish = [this](i32 mode, i32 control, i32 wide) {
        setUp(mode);
        Battle_GetSetup()->sides[0].control = control;
        member(0).statBonuses[1] = 45;
        member(0).statBonuses[2] = -30;
        BattleSetup_FinishEx(wide);
        EXPECT_EQ(member(0).statBonuses[2], -20);
        return member(0).statBonuses[1];
    };
    // A human's 45 is cut to 20 unless the wide limits are asked for. They don't help the
    // computer, while ranking keeps 45 even without them. The -30 becomes -20 in all four cases.
    EXPECT_EQ(finish(kModeFree, BattleSide::kHuman, 0), 20);
    EXPECT_EQ(finish(kModeFree, BattleSide::kHuman, 1), 45);
    EXPECT_EQ(finish(kModeFree, BattleSide::kCpu, 1), 20);
    EXPECT_EQ(finish(kModeRanking, BattleSide::kCpu, 0), 45);
}

TEST_F(BattleRules, SendsInTheFirstOfThePool)
{
    setUp(kModePool);
    BattleSetup_SetPoolMember(3, 0, 42, 1, 0, 21, 80.0_r, nullptr);
    Battle_GetPool()->members[0].statBonuses[3] = 70;
    BattleSetup_Finish();
    EXPECT_EQ(BattleSide_GetChara(1), 42);
    // The pool has a wider limit: 70 is cut to 60, not to 20.
    EXPECT_EQ(member(1).statBonuses[3], 60);
}

TEST_F(BattleRules, HidesTheFirstBallThatThePlayerLacks)
{
    constexpr i32 kStoryGuide = 0x180; // further flags of the word
    const auto hidden = [](i32 mode, i32 found) {
        gSaveData->ballFlags = found;
        setUp(mode);
        BattleSetup_Finish();
        return Battle_GetSetup()->hiddenBall;
    };
    // Balls count from 1 and their flags from bit 0. In 0b1011 the lowest clear bit is bit 2, so
    // ball 3 is hidden. With all seven found it is 0, whatever the further flags say.
    EXPECT_EQ(hidden(kModeStory, 0b1011), 3);
    EXPECT_EQ(hidden(kModeStory, 0x7F | kStoryGuide), 0);
    EXPECT_EQ(hidden(kModeFree, 0), 0);
}

TEST_F(BattleRules, TakesOptionsFromTheSaveUnlessAMenuChose)
{
    gSaveData->screenType = 2;
    setUp(kModeFree);
    BattleSetup_Finish();
    EXPECT_EQ(BattleSide_GetCameraType(0), 2);
    BattleSetup_SetOptions(0, 1, 1, 0);
    // Finishing again must not bring back the 2 from the save once options were set.
    BattleSetup_Finish();
    EXPECT_EQ(BattleSide_GetCameraType(0), 0);
    EXPECT_EQ(BattleSide_GetCameraType(1), 1);
    EXPECT_EQ(BattleSide_IsShakeOff(0), 1);
}

TEST_F(BattleRules, KnowsWhoMayBeUsed)
{
    // Bit 1 of the second entry stands for character 64 + 1 = 65, so 64 remains locked.
    gSaveData->charUnlock[1] = 2;
    setUp(kModeRanking);
    EXPECT_TRUE(BattleSide_IsCharaUsable(0, 65));
    EXPECT_FALSE(BattleSide_IsCharaUsable(0, 64));
    EXPECT_TRUE(BattleSide_IsCharaUsable(0, 165));
    Battle_GetSetup()->sides[1].control = BattleSide::kCpu;
    BattleSetup_Finish();
    // Control by the computer lifts the lock for its own side, not for the player's.
    EXPECT_FALSE(BattleSide_IsCharaUsable(0, 64));
    EXPECT_TRUE(BattleSide_IsCharaUsable(1, 64));
}

TEST_F(BattleRules, BeginsANewRecording)
{
    constexpr i32 kSize = sizeof(BattleReplayData);
    // Filled with ones, so that each byte the new recording fails to reset would show.
    std::memset(static_cast<void *>(&gBattleReplay), 0xFF, kSize);
    setUp(kModeFree);
    BattleSetup_Finish();
    const auto *image = reinterpret_cast<const u8 *>(&gBattleReplay);
    EXPECT_EQ(std::memcmp(image, Battle_GetSetup(), sizeof(BattleSetup)), 0);
    // The setup lies at the front of the recording, and everything behind it must be zero.
    EXPECT_TRUE(std::all_of(image + sizeof(BattleSetup), image + kSize, [](u8 byte) { return byte == 0; }));
}

TEST_F(BattleRules, CountsItems)
{
    item(5)->stats[0] = 3;
    item(5)->stats[2] = 7;
    item(9)->stats[3] = 2;
    item(9)->abilities[1] = 0x10;
    // These count from 0 and the setup from 1, so 4 and 8 become 5 and 9. The -1 and 350, which is
    // out of range, become 0, and the others keep their places.
    const i32 ids[8] = {4, 350, -1, 8, -1, -1, -1, -1};
    BattleSetup_SetMemberByItemIds(0, 0, 10, 0, 0, 0, 100.0_r, ids);

    const BattleSetupMember &m = member(0);
    const u16 kept[8] = {5, 0, 0, 9};
    EXPECT_TRUE(std::ranges::equal(m.items.items, kept));
    // One stat can feed several bonuses: the 3 goes to entry 2, the 7 to entries 1 and 4, and the
    // 2 to entries 5, 6 and 7.
    const i32 bonuses[8] = {0, 7, 3, 0, 7, 2, 2, 2};
    EXPECT_TRUE(std::ranges::equal(m.statBonuses, bonuses));
    EXPECT_EQ(m.abilities[1], 0x10u);
}

TEST_F(BattleRules, AnItemForcesTheAlternateForm)
{
    item(114)->abilities[3] = 0x08000000;
    const ItemSet items = {{114}};
    BattleSetup_SetMember(0, 0, 10, 0, 0, 0, 100.0_r, &items);
    // The call itself asked for form 0. The item's ability bit overrules it.
    EXPECT_EQ(member(0).alternateForm, 1);
}

TEST_F(BattleRules, SessionsMayRestrictItems)
{
    // Set before the member is, as the items are sifted in that call.
    sMode = kHost;
    sSession = true;
    sRules = kRulesFewItems;
    item(114)->stats[0] = 9;
    item(114)->abilities[0] = item(114)->abilities[2] = item(114)->abilities[3] = 0xFFFFFFFF;
    const ItemSet items = {{10, 114, 134, 125}};
    BattleSetup_SetMember(0, 0, 10, 0, 0, 0, 100.0_r, &items);

    const BattleSetupMember &m = member(0);
    // Items 10 and 125 are taken out and leave gaps, while the two that remain don't move up.
    const u16 kept[8] = {0, 114, 134, 0};
    EXPECT_TRUE(std::ranges::equal(m.items.items, kept));
    // Without the restriction the 9 would arrive here, as stat 0 feeds this bonus.
    EXPECT_EQ(m.statBonuses[2], 0);
    // An item that is let in doesn't bring everything: of the words filled with ones, the first is
    // cleared and the last two keep a few bits.
    const u32 abilities[4] = {0, 0, 0x007FE000, 0x0C100000};
    EXPECT_TRUE(std::ranges::equal(m.abilities, abilities));
}

} // namespace
