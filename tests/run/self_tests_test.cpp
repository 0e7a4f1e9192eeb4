// The game's own checks of a running battle: which fighter may do what to whom.
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using Variables = std::map<std::string, std::string>;

// One run of the game. The name ends up in the test's own name, and the variables take precedence
// over the ones that the test adds for each run.
struct SelfTest {
    std::string name;
    Variables variables;
    const char *result;        // a piece of its last line
    const char *settings = ""; // besides the usual ones
};

// GoogleTest finds this by the type of its argument, so it has to stay in the namespace of
// SelfTest. Without it a failing test would show the parameter as raw bytes.
void PrintTo(const SelfTest &test, std::ostream *out)
{
    *out << test.name;
}

const Variables kDuel = {{"KLW_DEMO", "1"}, {"KLW_CHARA", "0"}, {"KLX_RENDER_TEST", "1"}};
const Variables kTeams = {{"KLW_DEMO", "1"}, {"KLX_RENDER_TEST", "1"}, {"KLX_TAG_ACTOR_TEST", "10"}};

// On a name that both have, the first argument wins, because insert leaves existing entries alone.
// The first one comes as a copy, so shared sets such as kDuel stay as they are.
Variables with(Variables variables, const Variables &more)
{
    variables.insert(more.begin(), more.end());
    return variables;
}

// Takes the name of a variable, not its value. The audit it names is switched on together with the
// one for combat, in a battle of teams.
Variables audit(const char *which)
{
    return with(kTeams, {{"KLX_TAG_COMBAT_AUDIT", "1"}, {which, "1"}});
}

// The results with a number of checks pin that number too: a run that skips a check and reports
// checks=44 fails just like one with failures=1. Whoever adds a check to the game has to raise the
// number here. kDuel and kTeams must stay above this table, as they are copied while it is built.
const SelfTest kAudits[] = {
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
};

// Scenes that are played in a room's battle. The numbers of their cases become part of the tests' names.
struct Scenes {
    // Rows may share a name as long as no case number comes twice under it, since name and number
    // together have to be unique among the tests.
    const char *name, *variable;
    // Each number is the value that the variable gets and also the end of the test's name.
    std::vector<i32> cases;
    const char *room; // as KLW_TAG has it
    const char *result;
    // Goes into KLX_TAG_FIGHTERS. When it is empty, the variable is not set at all.
    const char *fighters = "";
    const char *settings = "";
};

constexpr char kPair[] = "5,114"; // the cook and the baker can fuse
// kMixed has the numbers of kPair as well, but as the first and the third, with another fighter
// between them.
constexpr char kTwoPairs[] = "5,114,5,114", kMixed[] = "5,10,114,23";
constexpr char kFusion[] = "tag fusion result: PASS", kSpectator[] = "tag spectator result: PASS";

// More than a character has, half of it at first; and an enemy whose health never changes.
constexpr char kHealthRules[] = "tag_hp11_max=60000\ntag_hp11_percent=50\n"
                                "tag_hp21_scale=2\ntag_hp21_start=20000\ntag_hp21_freeze=1\n";
// All seven lines are one piece of text, so they have to appear together and in this order. The
// numbers follow from kHealthRules: actor 0 has 50 percent of 60000, which is 30000; actor 1 has
// twice the 40000 of the others, which is 80000, and starts with 20000. Being frozen, actor 1
// shows healed=0 and damage=0.
constexpr char kHealth[] =
    "tag health: actor=0 hp=30000 max=60000 retained=1 healed=100 damage=100 healing-base=40000\n"
    "tag health: actor=1 hp=20000 max=80000 retained=1 healed=0 damage=0 healing-base=40000\n"
    "tag health: actor=2 hp=40000 max=40000 retained=1 healed=0 damage=100 healing-base=40000\n"
    "tag health: actor=3 hp=40000 max=40000 retained=1 healed=0 damage=100 healing-base=40000\n"
    "tag spectator: from=0 viewing=2 alive=1\n"
    "tag spectator: from=2 viewing=0 alive=0\n"
    "tag health: spectator=1 downed=0 teammate=2 back=0 live=1\n";

// A case gets a row of its own when it needs another room, other fighters or another setting than
// the rest of its name. Joint 12, for example, is played in room 5541 and the cases around it in
// 2241.
const Scenes kScenes[] = {
    {"Joint", "KLX_TAG_ASSIST_TEST", {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 13, 15, 17}, "2241", "PASS"},
    {"Joint", "KLX_TAG_ASSIST_TEST", {12}, "5541", "PASS"},
    {"Joint", "KLX_TAG_ASSIST_TEST", {14}, "2243", "PASS"},
    {"Joint", "KLX_TAG_ASSIST_TEST", {18}, "2244", "PASS"},
    {"Joint", "KLX_TAG_ASSIST_TEST", {16, 19}, "2241", "PASS", "39"}, // the gardener's beams go on, one as a wide wave
    {"Damage", "KLX_TAG_DAMAGE_TEST", {1, 2, 3, 4, 5}, "2241", "PASS"},
    {"Relay", "KLX_TAG_RELAY_TEST", {1, 2, 3, 4, 5, 6, 7}, "2241", "PASS"}, // the eighth is meant to fail
    {"Revival", "KLX_TAG_REVIVE_TEST", {1, 2, 3, 4, 6, 7, 9, 10, 12, 13, 14}, "2241", "PASS"},
    {"Revival", "KLX_TAG_REVIVE_TEST", {5}, "3341", "PASS"},
    {"Revival", "KLX_TAG_REVIVE_TEST", {8}, "2241", "PASS", "", "tag_revive_team2=0\n"},
    {"Revival", "KLX_TAG_REVIVE_TEST", {11}, "2241", "PASS", "", "tag_revive_charge=1\n"},
    {"Health", "KLX_TAG_HEALTH_TEST", {1}, "2241", kHealth, "", kHealthRules},
    {"BattleRules", "KLX_TAG_BATTLE_RULE_TEST", {1}, "2241", "tag rules result: PASS"},
    {"Split", "KLX_TAG_SPLIT_SPECTATOR_TEST", {1}, "2242", kSpectator},
    {"Split", "KLX_TAG_SPLIT_SPECTATOR_TEST", {2}, "5542", kSpectator},
    {"Fusion",
     "KLX_TAG_FUSION_TEST",
     {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 18, 28},
     "2244",
     kFusion,
     kPair},
    {"Fusion", "KLX_TAG_FUSION_TEST", {16}, "2244", kFusion, kTwoPairs},
    {"Fusion", "KLX_TAG_FUSION_TEST", {17}, "3344", kFusion, kPair},
    {"Fusion", "KLX_TAG_FUSION_TEST", {30, 31}, "2241", kFusion, kMixed},
    {"Fusion", "KLX_TAG_FUSION_TEST", {32}, "2243", kFusion, kMixed},
};

// Puts the audits first and then makes one test of each case of each scene. The tests keep bare
// pointers to results and settings, which is fine because those are literals or constants that
// last as long as the program.
std::vector<SelfTest> allTests()
{
    std::vector<SelfTest> tests(std::begin(kAudits), std::end(kAudits));
    for (const Scenes &scenes : kScenes) {
        for (const i32 test : scenes.cases) {
            const std::string number = std::to_string(test);
            // Case 12 of Joint becomes KLW_TAG=5541 and KLX_TAG_ASSIST_TEST=12, in a test called
            // Joint12.
            Variables variables = {{"KLW_TAG", scenes.room}, {"KLX_RENDER_TEST", "1"}, {scenes.variable, number}};
            if (*scenes.fighters)
                variables["KLX_TAG_FIGHTERS"] = scenes.fighters;
            tests.push_back({scenes.name + number, variables, scenes.result, scenes.settings});
        }
    }
    return tests;
}

class SelfTests : public testing::TestWithParam<SelfTest> {};

// Runs the game once with the variables of the test and lets it end by itself. There is no text to
// wait for, so the exit code counts as well as the result.
TEST_P(SelfTests, Pass)
{
    const TestFolder folder;
    // The test's own settings come behind the usual ones. Where both have a key, as with
    // tag_revive_team2 in Revival8, the file holds it twice, with the test's value last.
    const std::string settings =
        folder.write("settings", "tag_fusion_seconds=10\ntag_revive_team1=1\ntag_revive_team2=1\ntag_revive_seconds=5\n"
                                 "tag_off_destroy_stage=1\ntag_off_cpu_forms_2=0\n" +
                                     std::string(GetParam().settings));
    // The test's variables are the first argument of with, so these only fill in what a test
    // leaves open.
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = with(GetParam().variables, {{"KLW_DATA", kSampleData},
                                                                                  {"KLW_SAVES", folder / "saves"},
                                                                                  {"KLW_SETTINGS", settings},
                                                                                  {"KLW_GS", "none"},
                                                                                  {"KLW_NOSOUND", "1"}}),
                                       .folder = folder.path()});
    EXPECT_EQ(run.exitCode, 0) << run.output << run.errors;
    // Both streams are searched, so it does not matter to which of them a check writes its result.
    EXPECT_THAT(run.output + run.errors, testing::HasSubstr(GetParam().result));
}

// GoogleTest accepts only letters, digits and underscores in these names, and no name twice. The
// full name is then like Battle/SelfTests.Pass/Joint12.
INSTANTIATE_TEST_SUITE_P(Battle, SelfTests, testing::ValuesIn(allTests()),
                         [](const auto &test) { return test.param.name; });

} // namespace
