/*
 * Runs the game's start with sound, damaged, renamed and missing files, and compares its exit code
 * and messages with what a player should get. Most of the work follows one path: a test makes an
 * Installation, changes files in it, starts the program there and looks at the run. Exit code 2
 * means that the program gave up with a message, while kStarted means that it got through the
 * checks of its files. Where a message would open a window, a LineServer stands in for the X
 * server and notices the attempt. The last tests let the program crash on purpose and read the
 * report and the logs that it leaves in its folder.
 */
#include "core/settings.h"
#include "core/start/exit.h"
#include "core/start/game_programs.h"
#include "core/version.h"
#include "tests/platform/line_server.h"
#include "tests/run/installation.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <functional>

namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

constexpr i32 kStarted = Installation::kStarted;

// It starts with a line break because it follows directly on the message. With EndsWith it also
// proves that nothing is printed after the advice.
constexpr char kAdvice[] =
    "\n     The game's data comes from your own disc image; run the setup (Klexane-setup) to unpack it.\n";

// Lays the head and the first row over the bytes of the file, lets the caller change them in place
// and writes the file back. Both pointers lead into a local string, so a change must not keep
// them, and it cannot make the table longer or shorter.
void changeTable(const Installation &installation, void (*change)(DataTableHead *, PortDataTableRow *))
{
    std::string content = installation.folder.read("Klexane.dat");
    auto *head = reinterpret_cast<DataTableHead *>(content.data());
    change(head, reinterpret_cast<PortDataTableRow *>(head + 1));
    installation.folder.write("Klexane.dat", content);
}

// Checks the end of the messages as a whole: the reason, the full path of the file at fault and
// the advice.
TEST(Start, EachMissingOrDamagedFileIsNamed)
{
    struct Case {
        const char *name;
        std::function<void(const Installation &)> damage;
        std::string reason;
        const char *file;
    };
    // Gives back a function that runs later, on the installation of its case. It has to capture by
    // value, as the parameters here are gone by then.
    const auto remove = [](const char *file) {
        return [=](const Installation &i) { std::filesystem::remove(i.folder / file); };
    };
    const auto write = [](const char *file, std::string content) {
        return [=](const Installation &i) { i.folder.write(file, content); };
    };
    // The length 8 is needed because of the zeros: without it the string would end at the first of
    // them. The bytes after it contain no zero and need no length. Together they are 16 bytes, so
    // the 15 of the short table are one too few.
    const std::string emptyTable = std::string("KLWD\0\0\0\0", 8) + "\x25\x23\x22\x84\xE4\x9C\xF2\xCB";
    // The short program has 4 + 47 = 51 bytes, one less than the header of a 32-bit ELF file. Its
    // first letters are written as two literals because the E would otherwise be read as another
    // digit of the \x7F.
    const Case cases[] = {
        {"no table", remove("Klexane.dat"), "this program needs the file that came with it", "Klexane.dat"},
        {"short table", write("Klexane.dat", emptyTable.substr(0, 15)), "damaged file", "Klexane.dat"},
        {"wrong magic", write("Klexane.dat", "KLWd" + emptyTable.substr(4)), "damaged file", "Klexane.dat"},
        {"missing rows", write("Klexane.dat", std::string("KLWD\1\0\0\0", 8) + std::string(23, 0)), "damaged file",
         "Klexane.dat"},
        // Without a usable edition in the folder itself, the other one's is looked for.
        {"no program", remove("gamedata/disc/SLUS_582.13"), "the game's program was not found",
         "gamedata/languages/es/disc/SLUS_582.13"},
        {"short program",
         write("gamedata/disc/SLUS_582.13", "\x7F"
                                            "ELF" +
                                                std::string(47, 0)),
         "the game's program was not found", "gamedata/disc/SLUS_582.13"},
        {"no ELF", write("gamedata/disc/SLUS_582.13", std::string(100, 'x')), "the game's program was not found",
         "gamedata/disc/SLUS_582.13"},
        {"no menu program",
         [](const Installation &i) {
             // A rename does not create folders, so the parent has to be there first. Moving the
             // whole disc folder leaves a usable game program only in the other edition, and the
             // search gets as far as that edition's menu program.
             std::filesystem::create_directories(i.folder / "gamedata/languages/es");
             std::filesystem::rename(i.folder / "gamedata/disc", i.folder / "gamedata/languages/es/disc");
             std::filesystem::remove(i.folder / "gamedata/languages/es/disc/BIN/QXRP.BIN");
         },
         "the game's menu program was not found", "gamedata/languages/es/disc/BIN/QXRP.BIN"},
    };
    for (const Case &c : cases) {
        // A new installation for each case, so that the damage of one does not hide that of the
        // next.
        const Installation installation;
        c.damage(installation);
        // With the data folder given as a full path, the message has a full path too, which the
        // comparison below relies on.
        const ProgramRun run = installation.start({{"KLW_DATA", installation.folder / "gamedata"}});
        EXPECT_EQ(run.exitCode, 2) << c.name;
        EXPECT_THAT(run.errors, EndsWith("klw: " + c.reason + ": " + (installation.folder / c.file) + kAdvice))
            << c.name;
    }
}

constexpr i32 kFirstScreen = 6000; // the port of an X server's

TEST(Start, FailuresAreShownWhereNobodyReadsTheProgramsMessages)
{
    std::atomic<i32> shown = 0;
    // It need not behave like an X server: that the program sends something to it is enough to
    // show that a window was wanted. The counter is atomic, as the server may call this while the
    // test goes on.
    const LineServer screen([&](Line &) { shown++; }, nullptr, 0);
    const Installation installation;
    std::filesystem::remove(installation.folder / "gamedata/disc/SLUS_582.13");
    // The missing game program makes each start fail with code 2, whether or not the failure is
    // also shown in a window.
    const auto start = [&](const char *settings, const char *graphics) {
        const ProgramRun run =
            installation.start({{"DISPLAY", "127.0.0.1:" + std::to_string(screen.port() - kFirstScreen)},
                                {"SDL_VIDEO_DRIVER", "x11"},
                                {"KLW_SETTINGS", settings},
                                {"KLW_GS", graphics}});
        EXPECT_EQ(run.exitCode, 2);
    };
    start("", "gpu");          // in tests nobody would close it
    start("settings", "soft"); // nor without a window
    EXPECT_EQ(shown, 0);
    // Only this start has both a settings file named and the gpu chosen, so only now may the count
    // leave zero. It comes last because the count is never reset.
    start("settings", "gpu");
    EXPECT_GT(shown, 0);
}

// The program gives up in a child process, and its attempt to open a window reaches the server in
// this one. At that moment the exit handler must already have written its file. The server then
// plays another copy of the game that saves scale=4, which must not be overwritten by the scale=3
// of the copy that is ending.
TEST(Start, FailuresAreToldToOthersBeforeThePlayerReadsOfThem)
{
    // Static, because the exit handler below is a lambda without captures and can still use it
    // that way.
    static const TestFolder folder;
    std::atomic<bool> isTold = false;
    const auto playOtherCopy = [&](Line &) {
        isTold = folder.has("told");
        folder.write("settings", "scale=4\n");
    };
    const LineServer screen(playOtherCopy, nullptr, 0);
    // The statement of EXPECT_EXIT runs in a child of this process, which inherits its
    // environment, so the variables have to be set before it.
    setenv("DISPLAY", ("127.0.0.1:" + std::to_string(screen.port() - kFirstScreen)).c_str(), 1);
    setenv("SDL_VIDEO_DRIVER", "x11", 1);
    setenv("KLW_SETTINGS", (folder / "settings").c_str(), 1);
    EXPECT_EXIT(
        {
            Port_SettingSave("scale", 3);
            Port_AtExit([] { folder.write("told", ""); });
            Port_GiveUp(nullptr, "a file is damaged");
        },
        testing::ExitedWithCode(2), "klw: a file is damaged");
    EXPECT_TRUE(isTold);
    // Had the settings been saved only after the message, this would be scale=3.
    EXPECT_EQ(folder.read("settings"), "scale=4\n");
}

TEST(Start, ARowCanOnlyFillTheGamesTables)
{
    // Each change breaks one bound of the first row. In the second, offset and length add up to
    // one more than kImageSize, so the row ends one byte behind the image. With 0xFFFFFFF0 a sum
    // in 32 bits would wrap: adding 0x20 gives 0x10, which looks like a small and valid end.
    const struct {
        const char *name;
        void (*change)(DataTableHead *, PortDataTableRow *);
    } cases[] = {
        {"unknown source", [](auto *, auto *row) { row->source = 2; }},
        {"source too short", [](auto *, auto *row) { row->offset = GamePrograms::kImageSize - row->length + 1; }},
        {"offset and length pass 4 GB", [](auto *, auto *row) { row->offset = 0xFFFFFFF0; }},
        {"another global", [](auto *, auto *row) { row->destination -= 0x10000; }},
        {"beyond the end", [](auto *, auto *row) { row->length = 0x100000; }},
        {"destination passes 4 GB", [](auto *, auto *row) { row->destination = 0xFFFFFFF0; }},
    };
    for (const auto &c : cases) {
        const Installation installation;
        changeTable(installation, c.change);
        const ProgramRun run = installation.start();
        EXPECT_EQ(run.exitCode, 2) << c.name;
        EXPECT_THAT(run.errors, HasSubstr(std::string("klw: damaged file (list of the game's data)") + kAdvice))
            << c.name;
    }
}

TEST(Start, AnotherEditionsTableServesOnlyVerifiedPrograms)
{
    const Installation installation;
    // Changes the hash alone. The rows stay valid, so only the checksum can make a difference.
    changeTable(installation, [](DataTableHead *head, PortDataTableRow *) { head->hash++; });
    ProgramRun run = installation.start();
    EXPECT_EQ(run.exitCode, kStarted);
    EXPECT_THAT(run.errors, HasSubstr("klx: release table checksum differs; verified KLX W93 Rev2 base programs, "
                                      "reusing installed data\n"));

    // The table from before stays in place. As the first run started with it, the refusal now must
    // come from the changed program.
    installation.folder.write("gamedata/disc/BIN/QXR4.BIN", "changed");
    run = installation.start();
    EXPECT_EQ(run.exitCode, 2);
    EXPECT_THAT(run.errors,
                HasSubstr("klw: Unsupported or damaged KLX base file: disc/BIN/QXR4.BIN" + std::string(kAdvice)));
}

TEST(Start, LeadsToTheFrontEnd)
{
    const TestFolder folder;
    // The run is over as soon as this text appears, so there is no exit code of the game's own to
    // check.
    const ProgramRun run = runProgram({
        .program = kGame,
        .environment = {{"KLW_DATA", kSampleData}, {"KLW_GS", "none"}, {"KLW_NOSOUND", "1"}},
        .folder = folder.path(),
        .until = "klx build identity: ",
    });
    EXPECT_THAT(run.errors, HasSubstr("klx build identity: compatible base data"));
    EXPECT_THAT(run.errors, testing::Not(HasSubstr("file not found")));
}

TEST(Start, FindsItsDataBesideItselfFromAnyFolder)
{
    const Installation installation;
    // Neither the working folder nor a variable leads to the data, so it can only be found by the
    // program's own place. The crash on purpose comes before the program's main and keeps the run
    // short.
    const ProgramRun run = runProgram(
        {.program = installation.folder / "Klexane", .environment = {{"KLW_CRASH_TEST", "1"}}, .folder = "/"});
    EXPECT_EQ(run.exitCode, kStarted);
    EXPECT_THAT(run.errors, StartsWith("klx: game profile=English data=gamedata\n"));
}

TEST(Start, TheTableIsNamedAfterTheProgram)
{
    // An ending .exe or .EXE is replaced by .dat. One in mixed case is kept, and .dat is added
    // behind it.
    const struct {
        const char *program, *table;
    } cases[] = {{"game.exe", "game.dat"}, {"GAME.EXE", "GAME.dat"}, {"Game.Exe", "Game.Exe.dat"}};
    for (const auto &c : cases) {
        const Installation installation;
        installation.folder.link(kGame, c.program);
        // The table is not there yet, so the message shows under which name it was looked for.
        // Once it is linked to that name, the same program starts.
        EXPECT_THAT(installation.start({}, c.program).errors, HasSubstr(installation.folder / c.table));
        installation.folder.link(kGame + ".dat", c.table);
        EXPECT_EQ(installation.start({}, c.program).exitCode, kStarted) << c.program;
    }
}

TEST(Start, APathThatIsTooLongFailsLikeAMissingTable)
{
    const Installation installation;
    std::string folder;
    // Five folders of 250 letters and a slash make 1255 characters. Each name stays below the 255
    // that common file systems allow, so the program can still be linked and started there.
    for (i32 i = 0; i < 5; i++)
        folder += std::string(250, 'x') + "/";
    installation.folder.link(kGame, folder + "Klexane");
    const ProgramRun run = installation.start({}, folder + "Klexane");
    EXPECT_EQ(run.exitCode, 2);
    // The advice follows the reason directly: unlike a table that is merely missing, this one is
    // reported without a path.
    EXPECT_THAT(run.errors, HasSubstr(std::string("klw: this program needs the file that came with it") + kAdvice));
}

TEST(Crash, TheReportTellsWhereAndWhen)
{
    const Installation installation;
    const ProgramRun run = runProgram({.program = installation.folder / "Klexane",
                                       .environment = {{"KLW_CRASH_TEST", "1"}},
                                       .folder = installation.folder.path()});
    // A negative code is the signal that ended the program. It must still die of the fault after
    // writing its report, and not exit as if it had dealt with it.
    EXPECT_EQ(run.exitCode, -SIGSEGV);
    const std::string report = installation.folder.read("klw_crash.txt");
    EXPECT_THAT(run.errors, EndsWith(report));
    EXPECT_THAT(report, StartsWith("klw: crashed: exception 0x00000000C0000005 at 0x00000000"));
    // The pieces stop where addresses and numbers begin that differ from run to run.
    for (const std::string &part : {
             "(" + (installation.folder / "Klexane") + " + 0x",
             std::string("\r\nbuild: KLX-v" KLEXANE_VERSION "|KLX-W93-Rev2|54540009\r\nthread: 0x"),
             std::string(
                 "\r\nwriting address 0x0000000000000008\r\nlast step reached: memory ready, before the program's "
                 "main\r\nrsp 0x"),
             std::string("\r\nfault-stack executable return candidates (not an unwound backtrace):\r\n  stack 0x"),
             std::string("\r\nexception-handler backtrace (not the original fault stack):\r\n0x"),
         })
        EXPECT_THAT(report, HasSubstr(part));
    EXPECT_THAT(report, EndsWith("klw: the same report is in klw_crash.txt\r\n"));
}

// Without streams the messages go to klw_log.txt. The second run keeps the log of the first as
// klw_log_prev.txt, so the crash has to come second to be found in the newer one.
TEST(Crash, AProgramWithoutStreamsKeepsTwoLogs)
{
    const Installation installation;
    const auto run = [&](const char *test) {
        runProgram({.program = installation.folder / "Klexane",
                    .environment = {{test, "1"}},
                    .folder = installation.folder.path(),
                    .withStreams = false});
    };
    run("KLW_SIGN_TEST");
    run("KLW_CRASH_TEST");
    EXPECT_THAT(installation.folder.read("klw_log_prev.txt"), StartsWith("klx: game profile="));
    EXPECT_THAT(installation.folder.read("klw_log.txt"), HasSubstr("klw: crashed: exception"));
}

} // namespace
