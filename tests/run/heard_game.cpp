/*
 * Runs the game in a folder of links while a test plays it through a LivePad. The game runs on a
 * second thread, the player on the test's own; they meet in two files, the pipe "pads" for input
 * and the log "said" for what was spoken. When the player is done the pipe closes, and the run
 * ends with its input.
 */
#include "tests/run/heard_game.h"

#include "tests/net/bad_network.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>

#include <future>

HeardGame::HeardGame(const char *step) : step_(step)
{
    folder_.link(kSampleData, "gamedata");
    for (const char *file : {"", ".dat", ".mem"})
        folder_.link(kGame + file, std::string("Klexane") + file);
}

void HeardGame::play(const std::function<void(LivePad &)> &player)
{
    // A free port for each run, so that games running at the same time don't collide.
    const std::string nobody = "127.0.0.1:9", port = std::to_string(freePort());
    const ProgramStart start = {
        .program = folder_ / "Klexane",
        .environment = {{"KLW_DATA", folder_ / "gamedata"},
                        {"KLW_SAVES", folder_ / "saves"},
                        {"KLW_SETTINGS",
                         folder_.write("settings",
                                       "skip_logos=1\nskip_intro=1\nskip_copyright=1\nnet_port=" + port + "\n")},
                        {"KLX_TEST_MODE", step_},
                        {"KLW_PAD_PLAY", folder_ / "pads"},
                        {"KLW_A11Y_LOG", folder_ / "said"},
                        {"KLW_A11Y_LANG", "en"},
                        {"KLW_STUN_FIRST", nobody},
                        {"KLW_STUN_SECOND", nobody},
                        {"KLW_STUN_OTHER", nobody},
                        {"KLW_GS", "none"},
                        {"KLW_NOSOUND", "1"}},
        .folder = folder_.path(),
        .until = "the recorded input has ended",
    };
    // Declared outside the block, so that the pad is gone before the result is awaited. If the
    // player throws, the pad is also closed first; the future's destructor then waits for a game
    // whose input has ended.
    std::future<ProgramRun> run;
    {
        // Made before the game starts, because it creates the pipe that the game opens.
        LivePad pad(folder_ / "pads", folder_ / "said");
        run = std::async(std::launch::async, runProgram, start);
        player(pad);
    }
    EXPECT_THAT(run.get().errors, testing::Not(testing::HasSubstr("file not found")));
}
