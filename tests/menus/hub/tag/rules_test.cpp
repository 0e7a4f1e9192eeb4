#include "menus/hub/tag/options.h"
#include "tests/menus/hub/tag/tag_hub.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

constexpr i32 kStandard = 51300, kBoss = 287894;

struct RuleCase {
    const char *setting;
    HubInput *input;
    i32 *row;
    i32 at;
    i32 stored;
    u32 button;
    i32 value;
};

TEST_F(TagHub, StoredRulesGoRoundWithinTheirRange)
{
    const RuleCase cases[] = {
        {"tag_revive_seconds", HubRecovery_Input, &sTagRecoveryRow, 2, 20, kGameRight, 5},
        {"tag_revive_opacity", HubRecovery_Input, &sTagRecoveryRow, 6, 10, kGameLeft, 80},
        {"tag_revive_cpu", HubRecovery_Input, &sTagRecoveryRow, 7, 1, kGameCross, 0},
        {"tag_revive_health", HubRecovery_Input, &sTagRecoveryRow, 4, 300, kGameRight, 26}, // from the usual 25
        {"tag_fusion_seconds", HubFusion_Input, &sTagFusionRow, 1, 600, kGameRight, 10},
        {"tag_off_referee", HubBattleRules_Input, &sTagBattleRuleRow, 0, 0, kGameLeft, 6},
        {"tag_off_joint", HubTagSettings_Input, &sTagSharedCur, 4, 1, kGameLeft, 0},
    };
    for (const RuleCase &rule : cases) {
        Port_SettingSave(rule.setting, rule.stored);
        *rule.row = rule.at;
        press(rule.input, rule.button);
        EXPECT_EQ(Port_Setting(rule.setting, -1), rule.value) << rule.setting;
    }
}

TEST_F(TagHub, ChangedRulesOutliveTheGame)
{
    const TestFolder folder;
    setenv("KLW_SETTINGS", (folder / "settings").c_str(), 1);
    const struct {
        HubInput *input;
        i32 *row;
        i32 at;
        const char *line;
        u32 leave;
    } cases[] = {
        {HubTagSettings_Input, &sTagSharedCur, 4, "tag_off_joint=0\n", kGameTriangle},
        {HubFusion_Input, &sTagFusionRow, 1, "tag_fusion_seconds=160\n", 0},
        {HubRecovery_Input, &sTagRecoveryRow, 4, "tag_revive_health=26\n", kGameTriangle},
    };
    for (const auto &rule : cases) {
        *rule.row = rule.at;
        press(rule.input, kGameRight);
        press(rule.input, rule.leave);
        EXPECT_THAT(folder.read("settings"), HasSubstr(rule.line));
    }
}

TEST_F(TagHub, OnlineBattlesHaveTheirOwnReferee)
{
    sQv->section = kSectionOnline;
    Port_SettingSave("tag_off_referee", 1);
    Port_SettingSave("tag_net_referee", 2);
    sTagBattleRuleRow = 0;
    press(HubBattleRules_Input, kGameRight);
    EXPECT_EQ(Port_Setting("tag_net_referee", -1), 3);
    EXPECT_EQ(Port_Setting("tag_off_referee", -1), 1);
}

TEST_F(TagHub, ARoomKeepsItsBattleRulesInOneWord)
{
    Port_TagConnect("");
    Port_TagOpenWithRules(2, 0, "Host", 0, 0);
    sTagConfigRoom = 1;
    const u32 buttons[] = {kGameRight, kGameCross, kGameRight, kGameLeft};
    for (sTagBattleRuleRow = 0; sTagBattleRuleRow < 4; sTagBattleRuleRow++)
        press(HubBattleRules_Input, buttons[sTagBattleRuleRow]);
    // Referee 5 counts from 1; the stage breaks; nobody transforms.
    EXPECT_EQ(Port_TagBattleRules(), 6u | 1 << 3 | 1 << 4 | 1 << 5);
    sTagBattleRuleRow = 0;
    sTagConfigRoom = 0;
}

TEST_F(TagHub, ARoomHasItsOwnTeams)
{
    Port_TagConnect("");
    Port_TagOpen(5, 0, "Host", 0);
    sTagConfigRoom = 1;
    sTagHealthRow = sTagHealthSlot = 0;
    press(HubFighterRules_Input, kGameLeft);
    EXPECT_EQ(sTagHealthSlot, 9);
    sTagConfigRoom = sTagHealthSlot = 0;
}

TEST_F(TagHub, HealthBelongsToTeamAndPlace)
{
    enum Row { kSlot, kMultiplier, kMaximum, kPercent };
    sTagHealthRow = kSlot;
    sTagHealthSlot = sTagFighterPage = 0;
    press(HubFighterRules_Input, kGameLeft); // the last of five: place 3 of the second team
    sTagHealthRow = kMultiplier;
    press(HubFighterRules_Input, kGameCross, 2);
    sTagHealthRow = kPercent;
    press(HubFighterRules_Input, kGameCross, 2);
    sTagHealthRow = kMaximum;
    sTagHealthStep = 6;
    press(HubFighterRules_Input, kGameRight, 12);
    press(HubFighterRules_Input, kGameTriangle);
    EXPECT_EQ(Port_Setting("tag_hp23_scale", -1), 40);
    EXPECT_EQ(Port_Setting("tag_hp23_percent", -1), 10);
    EXPECT_EQ(Port_Setting("tag_hp23_max", -1), kHighestHealth);
    EXPECT_EQ(Port_Setting("tag_hp13_scale", -1), -1) << "what is as usual isn't stored";

    Port_SettingSave("tag_hp23_percent", 101);
    Qv_TagHealthSettings(0);
    EXPECT_EQ(sTagHealth[1][2].startPercent, 100);
}

TEST_F(TagHub, ARoomsHealthRulesDontBecomeThePlayersOwn)
{
    Port_SettingSave("tag_hp11_scale", 40);
    sTagConfigRoom = 1;
    Qv_TagHealthSettings(0);
    EXPECT_EQ(sTagHealth[0][0].multiplier, 1);
    Qv_TagSection(kSectionLocal);
    EXPECT_EQ(sTagHealth[0][0].multiplier, 40);
}

TEST_F(TagHub, BossesAreMadeFromStandardFightersOnly)
{
    enum Row { kPreset = 1, kBossMode, kDealt, kTaken, kApply };
    const auto word = [](i32 place) { return Qv_TagFighterCombat(0, place, 0, 0); };
    sTagHealthSlot = 0;
    sTagFighterPage = 1;
    sTagHealthRow = kBossMode;
    press(HubFighterRules_Input, kGameCross);
    EXPECT_EQ(word(0), kBoss);
    sTagHealthRow = kApply;
    press(HubFighterRules_Input, kGameCross);
    EXPECT_EQ(word(4), kBoss);

    sTagHealthRow = kPreset;
    press(HubFighterRules_Input, kGameRight);
    EXPECT_EQ(word(0), kStandard);
    sTagHealthRow = kDealt;
    press(HubFighterRules_Input, kGameLeft);
    sTagHealthRow = kBossMode;
    press(HubFighterRules_Input, kGameLeft);
    EXPECT_EQ(word(0), (95 | 100 << 9 | 1 << 18));

    Port_SettingSave("tag_combat11", 7);
    EXPECT_EQ(word(0), kStandard);
}

} // namespace
