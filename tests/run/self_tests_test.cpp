// The game's own checks of a running battle: which fighter may do what to whom.
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using Variables = std::map<std::string, std::string>;

struct SelfTest {
    const char *name;
    Variables variables;
    const char *result; // a piece of its last line
};

void PrintTo(const SelfTest &test, std::ostream *out)
{
    *out << test.name;
}

const Variables kDuel = {{"KLW_DEMO", "1"}, {"KLW_CHARA", "0"}, {"KLX_RENDER_TEST", "1"}};
const Variables kTeams = {{"KLW_DEMO", "1"}, {"KLX_RENDER_TEST", "1"}, {"KLX_TAG_ACTOR_TEST", "10"}};

Variables with(Variables variables, const Variables &more)
{
    variables.insert(more.begin(), more.end());
    return variables;
}

Variables audit(const char *which)
{
    return with(kTeams, {{"KLX_TAG_COMBAT_AUDIT", "1"}, {which, "1"}});
}

// A room's battle: fighters of both teams and the room's settings, as KLW_TAG has them.
Variables scene(const char *room, const char *variable, const char *test, const char *fighters = "")
{
    Variables variables = {{"KLW_TAG", room}, {"KLX_RENDER_TEST", "1"}, {variable, test}};
    if (*fighters)
        variables["KLX_TAG_FIGHTERS"] = fighters;
    return variables;
}

constexpr char kPair[] = "5,114"; // the cook and the baker can fuse

const SelfTest kSelfTests[] = {
    {"Rules", with(kDuel, {{"KLX_TEST_RULES", "1"}}), "failures=0"},
    {"ClashAnswers", with(kDuel, {{"KLX_CLASH_ANSWER_TEST", "1"}}), "tie cases PASS"},
    {"Combat", with(kTeams, {{"KLX_TAG_COMBAT_AUDIT", "1"}}), "tag combat audit: checks=45 failures=0"},
    {"Sounds", audit("KLX_TAG_AUDIO_AUDIT"), "tag audio audit: checks=36 failures=0"},
    {"Warps", audit("KLX_TAG_WARP_AUDIT"), "tag warp audit: checks=4 failures=0"},
    {"Cameras", audit("KLX_TAG_CAMERA_AUDIT"), "tag camera audit: checks=313 failures=0"},
    {"Rushes", audit("KLX_TAG_RUSH_AUDIT"), "tag rush audit: checks=69 failures=0"},
    {"TechniqueStarts", audit("KLX_TAG_DEFAULT_AUDIT"), "tag combat audit: checks=35 failures=0"},
    {"Targets", with(kTeams, {{"KLX_TAG_STICK_AUDIT", "1"}}), "pair lock PASS"},
    {"Clashes", with(kTeams, {{"KLX_TAG_CLASH_REGRESSION", "1"}}), "interrupted admission PASS"},
    {"ClashScene", with(kTeams, {{"KLX_TAG_CLASH_SCENE_TEST", "0"}}), "tag aerial scene: PASS"},
    {"InterruptedClashScene", with(kTeams, {{"KLX_TAG_CLASH_SCENE_TEST", "1"}}), "tag aerial scene: PASS"},
    {"OnlineCamera", with(kDuel, {{"KLX_ONLINE_CAMERA_REGRESSION", "1"}}), "short-angle wrap PASS"},
    {"HudMenu", with(kDuel, {{"KLX_NATIVE_DUEL_TEST", "1"}, {"KLX_HUD_MENU_TEST", "1"}}), "HUD fixture: complete"},
    {"CutGeometry", with(kTeams, {{"KLX_TEST_CAMERA_GEOMETRY", "1"}}), "grab_checks=1 failures=0"},
    {"JointAttack", scene("2241", "KLX_TAG_ASSIST_TEST", "1"), "tag joint result: case=1 PASS"},
    {"JointAttackRestart", scene("2241", "KLX_TAG_ASSIST_TEST", "11"), "tag joint result: case=11 PASS"},
    {"BeamThroughAnAlly", scene("2241", "KLX_TAG_ASSIST_TEST", "16"), "tag joint result: case=16 PASS"},
    {"BlowAfterATechnique", scene("2241", "KLX_TAG_DAMAGE_TEST", "1"), "tag damage result: case=1 PASS"},
    {"RelayRules", scene("2241", "KLX_TAG_RELAY_TEST", "6"), "tag relay result: case=6 PASS"},
    {"Revival", scene("2241", "KLX_TAG_REVIVE_TEST", "1"), "tag revive result: case=1 PASS"},
    {"RevivalByComputer", scene("2241", "KLX_TAG_REVIVE_TEST", "7"), "tag revive result: case=7 PASS"},
    {"Bosses", scene("2241", "KLX_TAG_REVIVE_TEST", "13"), "tag revive result: case=13 PASS"},
    {"BattleRules", scene("2241", "KLX_TAG_BATTLE_RULE_TEST", "1"), "tag rules result: PASS"},
    {"SplitSpectators", scene("5542", "KLX_TAG_SPLIT_SPECTATOR_TEST", "2"), "tag spectator result: PASS"},
    {"Fusion", scene("2244", "KLX_TAG_FUSION_TEST", "6", kPair), "tag fusion result: PASS"},
    {"FusionHelp", scene("2244", "KLX_TAG_FUSION_TEST", "28", kPair), "tag fusion result: PASS"},
    {"FusionRematch", scene("2244", "KLX_TAG_FUSION_TEST", "12", kPair), "tag fusion result: PASS"},
    {"FusionByComputer", scene("2241", "KLX_TAG_FUSION_TEST", "30", "5,10,114,23"), "tag fusion result: PASS"},
};

class SelfTests : public testing::TestWithParam<SelfTest> {};

TEST_P(SelfTests, Pass)
{
    const TestFolder folder;
    const std::string settings =
        folder.write("settings", "tag_fusion_seconds=10\ntag_revive_team1=1\ntag_revive_team2=1\ntag_revive_seconds=5\n"
                                 "tag_off_destroy_stage=1\ntag_off_cpu_forms_2=0\n");
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = with(GetParam().variables, {{"KLW_DATA", kSampleData},
                                                                                  {"KLW_SAVES", folder / "saves"},
                                                                                  {"KLW_SETTINGS", settings},
                                                                                  {"KLW_GS", "none"},
                                                                                  {"KLW_NOSOUND", "1"}}),
                                       .folder = folder.path()});
    EXPECT_EQ(run.exitCode, 0) << run.output << run.errors;
    EXPECT_THAT(run.output + run.errors, testing::HasSubstr(GetParam().result));
}

INSTANTIATE_TEST_SUITE_P(Battle, SelfTests, testing::ValuesIn(kSelfTests),
                         [](const auto &test) { return std::string(test.param.name); });

} // namespace
