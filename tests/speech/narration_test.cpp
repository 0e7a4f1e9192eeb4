// What a player hears who doesn't see the screen.
#include "tests/run/live_pad.h"
#include "tests/run/pad_tape.h"
#include "tests/speech/bridge.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <future>

namespace {

using testing::ContainsRegex;
using testing::HasSubstr;

// Runs the whole program in a folder of its own, where it finds links to the sample data and to
// itself. What was said is then read from a log in the same folder.
class SpokenGame : public testing::Test {
protected:
    SpokenGame()
    {
        folder.link(kSampleData, "gamedata");
        for (const char *file : {"", ".dat", ".mem"})
            folder.link(kGame + file, std::string("Klexane") + file);
    }

    ProgramRun play(const PadTape &pads, std::map<std::string, std::string> environment) const
    {
        pads.write(folder / "pads");
        return start(std::move(environment));
    }

    ProgramRun start(std::map<std::string, std::string> environment) const
    {
        // insert keeps what is already there, so a test's own value wins over the one here.
        environment.insert({{"KLW_DATA", folder / "gamedata"},
                            {"KLW_SAVES", folder / "saves"},
                            {"KLW_PAD_PLAY", folder / "pads"},
                            {"KLW_GS", "none"},
                            {"KLW_NOSOUND", "1"}});
        return runProgram({.program = folder / "Klexane",
                           .environment = environment,
                           .folder = folder.path(),
                           .until = "the recorded input has ended"});
    }

    TestFolder folder;
};

TEST_F(SpokenGame, SpeaksThroughTheBridgeInThePlayersLanguage)
{
    buildBridge(folder);
    // ES_mx has to lead to a11y_es.txt: neither its capitals nor its region count. Texts such as
    // the welcome stay English in the log.
    folder.link(std::filesystem::path(kGame).parent_path() / "a11y_es.txt", "a11y_es.txt");
    // Outlives the block, so that the pad is gone before game.get() waits for the run, which lasts
    // as long as there is input.
    std::future<ProgramRun> game;
    {
        LivePad pad(folder / "pads", folder / "said"); // what is said too soon cuts off what came before
        // The game needs a thread of its own: a deferred call would start only at game.get(), and
        // the pad would wait for words that can't come.
        game = std::async(std::launch::async, [&] {
            return start({{"KLX_TEST_MODE", "38"}, {"KLW_A11Y_LANG", "ES_mx"}, {"BRIDGE", folder / "said"}});
        });
        pad.hear("weaker.\n").press(kPadDown).hear("plays with what.\n").press(kPadUp).hear("weaker.\n");
        pad.press(kPadCross).hear("each side.\n");
    }
    const ProgramRun run = game.get();

    // The bridge hands out version 7 and starts with no other. Its first reader, mute, can't be
    // created, so the program has to go on to the second.
    EXPECT_THAT(run.errors, HasSubstr("a11y: prism config version 7"));
    EXPECT_THAT(run.errors, HasSubstr("a11y: speaking through the second one"));
    // Each move starts with an interrupting line, marked 1, and its details follow with 0. Coming
    // back to the first duel repeats its hint but not the welcome.
    EXPECT_EQ(folder.read("said"), "1 Duelo\n"
                                   "0 Jugador 1 contra la CPU, 1 de 4\n"
                                   "0 Welcome to the duels!\n"
                                   "0 Fight against the computer. The settings make it weaker.\n"
                                   "1 Jugador 1 contra jugador 2, 2 de 4\n"
                                   "0 Two players fight each other. F1, Controls: who plays with what.\n"
                                   "1 Jugador 1 contra la CPU, 1 de 4\n"
                                   "0 Fight against the computer. The settings make it weaker.\n"
                                   "1 Combate individual, 1 de 4\n"
                                   "0 One fighter on each side.\n");
}

TEST_F(SpokenGame, TellsOfFightersAndTheirGauges)
{
    PadTape pads;
    pads.wait(2200).press(kPadCross).wait(200).press(kPadCross).wait(900).press(kPadRight).wait(60);
    for (i32 choice = 0; choice < 6; choice++) // both fighters with their items and costumes
        pads.press(kPadCross).wait(130);
    // Starts the fight, pauses it, and opens the second entry of the pause menu, the Skill List.
    pads.wait(200).press(kPadCross).wait(1100).press(kPadStart).wait(120);
    pads.press(kPadDown).wait(60).press(kPadCross).wait(60);
    play(
        pads,
        {{"KLX_TEST_MODE", "38"}, {"KLW_A11Y_LANG", "en"}, {"KLW_A11Y_ASK", "200"}, {"KLW_A11Y_LOG", folder / "said"}});

    const std::string said = folder.read("said");
    // Each line starts with a number that depends on timing, so the patterns leave it open. A plus
    // after it marks a line that follows on the one before; it stands in brackets because a bare
    // one would mean repetition.
    EXPECT_THAT(said, ContainsRegex("Character select\n[0-9]+ [+] Player 1: Sailor, Anchor Throw, row 1 of [0-9]+\n"));
    EXPECT_THAT(said, ContainsRegex(" Cook, Hot Soup\n"));
    EXPECT_THAT(said, ContainsRegex(" Stage and music\n[0-9]+ [+] [A-Z][a-zA-Z0-9 ]+, row 1 of [0-9]+\n"));
    EXPECT_THAT(said,
                ContainsRegex(" Player 1: health [0-9.]+ of [0-9.]+ bars, ki [0-9.]+ of 5, blast [0-9] of [0-9]"));
    EXPECT_THAT(said, ContainsRegex(" Player 2: health "));
    EXPECT_THAT(said, ContainsRegex(" Pause\n[0-9]+ [+] [^\n]+, 1 of [0-9]+\n"));
    // A skill's name, then the page that it stands on.
    EXPECT_THAT(said, ContainsRegex(" Skill List, 2 of [0-9]\n[0-9]+ [A-Z][^\n]+\n[0-9]+ [+] "));
}

// The screens whose words are pictures.
struct SpokenScreen {
    // name becomes part of the test's name, so it takes only letters, digits and underscores, and
    // no two may be alike. step goes to KLX_TEST_MODE as text.
    const char *name, *step;
    std::vector<PadButton> presses;
    // Regular expressions, each looked for in the whole log by itself: their order isn't checked,
    // and a bare dot stands for any character.
    std::vector<const char *> said;
};

class SpokenScreens : public SpokenGame, public testing::WithParamInterface<SpokenScreen> {};

TEST_P(SpokenScreens, TellWhereTheCursorIs)
{
    PadTape pads;
    pads.wait(2200);
    // The wait after the last press lets the program speak before the tape ends. Six presses make
    // 2200 + 6 * 300 = 4000 of waiting.
    for (const PadButton button : GetParam().presses)
        pads.press(button).wait(300);
    play(pads, {{"KLX_TEST_MODE", GetParam().step}, {"KLW_A11Y_LANG", "en"}, {"KLW_A11Y_LOG", folder / "said"}});
    const std::string said = folder.read("said");
    for (const char *line : GetParam().said)
        EXPECT_THAT(said, ContainsRegex(line));
}

// The prefix is left empty, so a test is called SpokenScreens.TellWhereTheCursorIs/Equipment. The
// saga ending may say other things between its two lines, which a repeated group allows for;
// groups need the POSIX expressions that googletest uses on Linux, as its own simple ones have
// none.
INSTANTIATE_TEST_SUITE_P(
    , SpokenScreens,
    testing::Values(
        SpokenScreen{"Equipment",
                     "48",
                     {kPadCross, kPadCross, kPadCross, kPadCross, kPadCross, kPadCross},
                     {"Equipment, 1 of 3\n", "Sailor, Anchor Throw. Level 2\n",
                      "Equip, 1 of 3. Item set 1, 0 of 2 points used\n", "empty, 1 of 8. Choose an item\n",
                      "Woollen Gloves, cost 1, 1 of 15. Tab 1 of 4, all. \n", "Blows land a little harder.\n"}},
        SpokenScreen{"Passwords",
                     "53",
                     {kPadCross, kPadRight, kPadCross, kPadStart},
                     {"Enter a password, 1 of 3\n", "Place 1 of 34: empty. capital A\n", "capital B\n",
                      "Place 2 of 34: empty. capital B\n", "OK\n"}},
        SpokenScreen{"Buttons",
                     "62",
                     {kPadDown, kPadDown, kPadDown, kPadCross, kPadCross, kPadDown, kPadRight, kPadCross, kPadDown},
                     {"Left and right choose the player, down goes on, triangle goes back\n", "Player 1, 1 of 2\n",
                      "Player 1: default buttons\n", "Hold X and press left or right", "triangle: shoot\n",
                      "square: attack\n"}},
        SpokenScreen{
            "Story",
            "6",
            {kPadCross, kPadCross, kPadCross, kPadCross, kPadCross, kPadCross, kPadCross, kPadCross, kPadCross},
            {"Oh, a visitor! Sit down, the stones are dry.\n", "Saga 1, new, 0 of 3 episodes cleared\n",
             "[+] A sailor without a hat meets a cook with a very nice one.\n"}},
        SpokenScreen{"SagaEnding",
                     "9",
                     {kPadUp, kPadUp, kPadUp, kPadUp, kPadUp, kPadUp},
                     {"ask it politely whose it is.\n(.*\n)*[0-9]+ [+] Saga ending. X goes on\n"}},
        SpokenScreen{"Courses", "28", {kPadDown, kPadCross}, {"Up the Hill, 2 of 5\n", "Up the Hill: X to start"}},
        SpokenScreen{"Ladder", "26", {kPadUp}, {"Ranking\n[0-9]+ . Rank 100: Sailor, you\n", "Rank 99: Acrobat\n"}}),
    [](const auto &test) { return std::string(test.param.name); });

} // namespace
