// The real program, from its start into the front end's loop.
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <csignal>

namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

// The demo battle must end by itself: no text is given to wait for, so exit code 0 means that the
// program came back from both the front end and the battle.
TEST(Boot, ABattleFollowsTheFrontEndAndTheFrontEndTheBattle)
{
    const ProgramRun run = runProgram(
        {.program = kGame, .environment = {{"KLW_DATA", kSampleData}, {"KLW_GS", "none"}, {"KLW_DEMO", "1"}}});
    EXPECT_EQ(run.exitCode, 0) << run.errors;
    // Both lines stand in one string, so the battle's end has to be the very next line of output.
    // Two separate checks would also pass in the wrong order.
    EXPECT_THAT(run.output, HasSubstr("klw: attract-demo battle\nklw: battle finished\n"));
}

// Runs to a clean exit as well. The searched text joins the injected loss to the battle's end, so
// a battle that finished for another reason, without the loss right before it, fails.
TEST(Boot, AStoryBattleBeginsAndEndsByItsScript)
{
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = {{"KLW_DATA", kSampleData},
                                                       {"KLW_GS", "none"},
                                                       {"KLW_DEMO", "1"},
                                                       {"KLX_RENDER_TEST", "1"},
                                                       {"KLX_STORY_BATTLE_TEST", "0"},
                                                       {"KLX_STORY_CONTINUE_TEST", "1"},
                                                       {"KLX_STORY_LOSS_TEST", "1"}}});
    EXPECT_EQ(run.exitCode, 0) << run.errors;
    EXPECT_THAT(run.output, HasSubstr("story-loss damage injected with KO events\nklw: battle finished\n"));
}

TEST(Boot, ATagTeamBattleIsWonAndFoughtAgain)
{
    // A confirmed choice and, directly after it, a newly opened result: the second line can only
    // follow the first if another battle was fought and won in between. The same text stops the
    // run and is checked afterwards.
    constexpr char kSecondEnd[] = "tag result: choice=0 confirmed\ntag result: winner=1 opened native=1 options=3\n";
    const TestFolder folder;
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = {{"KLW_DATA", kSampleData},
                                                       {"KLW_GS", "none"},
                                                       {"KLW_TAG", "22"},
                                                       {"KLX_RENDER_TEST", "1"},
                                                       {"KLX_TAG_TEST_FINISH", "1"},
                                                       {"KLX_TAG_RESULT_TEST", "0"},
                                                       {"KLW_A11Y_LANG", "es"},
                                                       {"KLW_A11Y_LOG", folder / "said"}},
                                       .until = kSecondEnd});
    // With a text to wait for, the program is killed rather than left to finish, and a death by
    // signal is given as the negative signal number. Any other code means that it ended too early
    // by itself.
    EXPECT_EQ(run.exitCode, -SIGKILL) << run.errors;
    EXPECT_THAT(run.output, HasSubstr(kSecondEnd));
    const std::string said = folder.read("said");
    // The log has a number and a space before each text. The two lines must be neighbours, the
    // winner first and then the chosen entry; "[+]" is a plain plus sign.
    EXPECT_THAT(said, ContainsRegex("\n[0-9]+ Gana el equipo 1\n[0-9]+ [+] Revancha, 1 de 3\n"));
    // A team has won here, so the wording for a single player would be wrong even if the right
    // line is there too.
    EXPECT_THAT(said, Not(HasSubstr("Gana el jugador")));
}

TEST(Boot, TheFrontEndRunsUntilItIsEnded)
{
    constexpr char kLastWords[] = "klw: nothing runs at progress step 3: back to the main menu\n";
    constexpr i32 kPadTableEntry = 36; // one for each vertical blank
    const TestFolder folder;
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = {{"KLW_DATA", kSampleData},
                                                       {"KLW_GS", "none"},
                                                       {"KLX_TEST_MODE", "3"},
                                                       {"KLW_PAD_TABLE", folder / "pads"}},
                                       .until = kLastWords});
    EXPECT_EQ(run.exitCode, -SIGKILL) << run.errors;
    EXPECT_THAT(run.errors, HasSubstr("klx: test menu mode 3\n"));
    // Here the awaited text comes with the errors, while in the tag team test it comes with the
    // output.
    EXPECT_THAT(run.errors, HasSubstr(kLastWords));
    // More than 360 bytes, so over ten entries: the front end kept reading the pad instead of
    // stopping at its first frames.
    EXPECT_GT(folder.read("pads").size(), 10 * kPadTableEntry);
}

} // namespace
