/*
 * Has a disc written from a seed, plays on it in other processes and turns what they report into a
 * fault, which is empty when all went well. The constructor runs the writer and keeps its output,
 * from which themes() reads names and counts later. play() sends "Menus" to the game itself, with
 * presses that react to what it says; any other name goes to this test program, started anew for
 * that one test. Settings travel through the environment, and a crash over there ends only that
 * process.
 */
#include "tests/random/random_disc.h"

#include "tests/disc/draw.h"
#include "tests/run/live_pad.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <future>
#include <map>
#include <sstream>

namespace {

// What a program has to say when data don't fit. Online play asks for the sample's own files, which is no matter here.
bool complains(const ProgramRun &run)
{
    std::istringstream lines(run.errors);
    for (std::string line; std::getline(lines, line);) {
        // Passes over this line alone; a complaint on another line still counts.
        if (line.starts_with("klx online compatibility"))
            continue;
        for (const char *complaint : {"file not found", "damaged", "tag pool", "runtime error", "ends differently"}) {
            if (line.find(complaint) != line.npos)
                return true;
        }
    }
    return false;
}

// Does what he has done least where he is, so that he comes to every screen.
class CuriousPlayer {
public:
    // Counts presses for each place on its own, so a place not seen before starts with every
    // button fresh.
    PadButton choose(const std::string &place, Draw &draw)
    {
        struct Wish {
            PadButton button;
            float strength;
        };
        constexpr Wish kWishes[] = {{kPadCross, 6},    {kPadDown, 4},  {kPadRight, 3},    {kPadUp, 2},
                                    {kPadLeft, 2},     {kPadStart, 2}, {kPadSquare, 1.5}, {kPadCircle, 1.5},
                                    {kPadTriangle, 1}, {kPadL1, 0.7f}, {kPadR1, 0.7f}};
        // The least weary button wins. Cross, pressed 6 times with strength 6, gives 1 to 1.17,
        // while down, not yet pressed, gives at most 0.25 and goes first. In the long run cross is
        // pressed about six times as often as triangle. The drawn part varies the order among
        // equals.
        const auto weary = [&](const Wish &wish) {
            return (static_cast<float>(pressed_[{place, wish.button}]) + draw.between(0.f, 1.f)) / wish.strength;
        };
        const PadButton button = std::ranges::min_element(kWishes, {}, weary)->button;
        pressed_[{place, button}]++;
        return button;
    }

private:
    std::map<std::pair<std::string, PadButton>, i32> pressed_;
};

// With sounds that nobody hears. They last as long as the game runs, however fast that is.
ProgramRun runWithSound(ProgramStart start)
{
    start.environment.insert({{"KLW_SOUND", "1"}, {"KLW_SOUND_TICKS", "1"}, {"SDL_AUDIO_DRIVER", "dummy"}});
    return runProgram(start);
}

// Which save, and play any song: they never come out the same.
bool isInMenus(const std::string &play)
{
    return play == "OfPrizes";
}

// Where hardly anything is said.
bool isFighting(const std::string &said)
{
    // True while the last mark that begins with "# fight" ends right there. If a later mark has
    // more text after the word, the two positions differ and the fight is over.
    const std::size_t fight = said.rfind("# fight\n");
    return fight != said.npos && fight == said.rfind("# fight");
}

std::string describe(const ProgramRun &run)
{
    return "exit code " + std::to_string(run.exitCode) + "\n" + run.output + run.errors;
}

} // namespace

RandomDisc::RandomDisc(u32 seed, const std::string &themes) : seed_(seed)
{
    std::vector<std::string> arguments = {path_, kSampleData, std::to_string(seed)};
    std::istringstream names(themes);
    for (std::string name; names >> name;)
        arguments.push_back(name);
    const ProgramRun run = runProgram({.program = kDiscWriter, .arguments = arguments});
    EXPECT_EQ(run.exitCode, 0) << run.errors;
    description_ = run.output;
}

std::vector<RandomDisc::Theme> RandomDisc::themes() const
{
    std::vector<Theme> themes;
    std::istringstream lines(description_);
    for (std::string line; std::getline(lines, line);) {
        // A line such as "stages: 12 changes" gives the theme "stages" with 12 changes. Lines
        // without a colon and a number after it are passed over.
        const std::size_t colon = line.find(':');
        i32 changes;
        if (colon != line.npos && std::sscanf(line.c_str() + colon, ": %d changes", &changes) == 1)
            themes.push_back({line.substr(0, colon), changes});
    }
    return themes;
}

ProgramRun RandomDisc::fight(const std::string &name, u32 luck, const Environment &own) const
{
    // /proc/self/exe is this very program. The filter has no star at its end, so OfTen doesn't
    // start OfTenInTwoViews as well, and disabled tests must be allowed explicitly.
    ProgramStart start = {.program = "/proc/self/exe",
                          .environment = {{"KLX_TEST_DATA", path_},
                                          {"KLX_RANDOM_SEED", std::to_string(seed_)},
                                          {"KLX_RANDOM_LUCK", std::to_string(luck)},
                                          {"KLX_RENDER_TEST", "1"},
                                          {"KLX_TEST_EFFECT_CAPACITY", "1"}},
                          .arguments = {"--gtest_also_run_disabled_tests", "--gtest_filter=*.DISABLED_" + name},
                          .folder = folder_.path(),
                          .limit = kPatience};
    if (std::getenv("KLX_RANDOM_ROLLBACKS") && !isInMenus(name))
        start.environment.insert({{"KLW_SYNCTEST", "1"}, {"KLW_SYNCTEST_ROLL", "1"}, {"KLW_SYNCTEST_DEPTH", "8"}});
    start.environment.insert(own.begin(), own.end());
    return runWithSound(start);
}

std::string RandomDisc::playMenus(u32 luck) const
{
    constexpr i32 kSteps[] = {1, 4, 6, 13, 14, 18, 20, 23, 24, 33, 38, 39, 44, 48, 53, 60, 62, 70, 80};
    constexpr char kEnd[] = "the recorded input has ended";
    constexpr i32 kPresses = 400, kLongestSilence = 200;

    Draw draw(seed_ + luck);
    const TestFolder folder;
    const ProgramStart start = {.program = kGame,
                                .environment = {{"KLW_DATA", path_},
                                                {"KLW_SAVES", folder / "saves"},
                                                {"KLW_SETTINGS", folder.write("settings", "skip_logos=1\nskip_intro=1\n"
                                                                                          "skip_copyright=1\n")},
                                                {"KLW_PAD_PLAY", folder / "pads"},
                                                {"KLW_A11Y_LOG", folder / "said"},
                                                {"KLX_TEST_MODE", std::to_string(draw.any(kSteps))},
                                                {"KLW_GS", "none"}},
                                .folder = folder.path(),
                                .until = kEnd,
                                .limit = kPatience};
    // Lives outside the block below, because pad has to be gone before ending.get() waits: the
    // input ends with it, and the game then says kEnd.
    std::future<ProgramRun> ending;
    i32 silence = 0; // for how many presses nothing has been said
    {
        LivePad pad(folder / "pads", folder / "said");
        ending = std::async(std::launch::async, runWithSound, start);
        CuriousPlayer player;
        std::size_t heard = 0;
        for (i32 i = 0; i < kPresses && silence < kLongestSilence; i++) {
            pad.press(player.choose(pad.placeHeard(), draw));
            const std::string said = folder.read("said");
            // Starts again at 0 whenever the log has grown or a fight is on. Only 200 silent
            // presses in a row count as a screen that doesn't answer.
            silence = said.size() == heard && !isFighting(said) ? silence + 1 : 0;
            heard = said.size();
        }
    }
    const ProgramRun run = ending.get();
    // Being killed is the good end here: runProgram stops the game once kEnd appears. The same
    // signal without that text means that time ran out, and a game that leaves by itself before is
    // a fault, too.
    const bool hasEnded = run.exitCode == -SIGKILL && run.errors.find(kEnd) != run.errors.npos;
    if (silence == kLongestSilence)
        return "a screen answers to no button, after:\n" + folder.read("said") + describe(run);
    return !hasEnded || complains(run) ? describe(run) : "";
}

// Blank by blank. Nothing is really drawn, which would take too long, but all that leads there is done.
bool RandomDisc::isTheSameWithPictures(const std::string &what, u32 luck) const
{
    // Plays the same fight twice with the same luck; each run writes its hashes to a file named
    // after its renderer.
    for (const char *renderer : {"none", "soft"})
        fight(what, luck, {{"KLW_GS", renderer}, {"KLW_GS_FROM", "100000000"}, {"KLW_HASH", folder_ / renderer}});
    const std::string without = folder_.read("none");
    // Two empty files would be equal, so a run that wrote nothing counts as a difference.
    return !without.empty() && without == folder_.read("soft");
}

std::string RandomDisc::play(const std::string &what, u32 luck) const
{
    if (what == "Menus")
        return playMenus(luck);
    const ProgramRun run = fight(what, luck);
    // Comes before the comparison, which costs two more runs and says little about a play that
    // already fails.
    if (run.exitCode || complains(run))
        return describe(run);
    const bool compares = std::getenv("KLX_RANDOM_PICTURES") && !isInMenus(what);
    return compares && !isTheSameWithPictures(what, luck) ? "pictures change it" : "";
}
