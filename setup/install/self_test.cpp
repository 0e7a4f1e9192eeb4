/*
 * Runs the installed game's demo fight on the given data and judges it by a phrase in the output,
 * not by the exit code. Finish_Data takes the mark off the data, tests, and then sets the mark
 * again, so a Stop from the test leaves the data unmarked. The log goes to install.log before the
 * verdict, since the message of a failed test sends the player there.
 */
#include "setup/install/self_test.h"

#include "platform/file.h"
#include "platform/process.h"
#include "setup/install/game_folder.h"
#include "setup/install/installed.h"
#include "setup/install/progress.h"

#include <csignal>
#include <cstring>
#include <filesystem>

namespace {

// What players and helpers know an ending by, for what this system reports.
struct Ending {
    i32 exitCode;
    u32 code;
    const char *note;
};
// Looked up by exitCode; code is what gets printed in its place. An exit code that isn't listed is
// printed as it is, without a note.
constexpr Ending kEndings[] = {
    {-SIGSEGV, 0xC0000005, " (crashed: bad memory access)"},
    {127, 0xC0000135, " (a DLL the program needs was not found)"},
};

ProcessResult playDemo(const std::string &root, const std::string &dataFolder)
{
    // In milliseconds: 300,000 are the 5 minutes that exitLine speaks of when the run was late.
    // Change both together.
    constexpr i32 kLongest = 5 * 60 * 1000;
    constexpr std::size_t kMostOutput = 4 << 20;
    const ProcessResult result = Process_Run({.arguments = {GameFolder_Program(root)},
                                              .folder = root,
                                              .variables = {{"KLW_DEMO", "1"},
                                                            {"KLW_SETTINGS", ""},
                                                            {"KLW_SAVES", root + "gamedata/.selftest"},
                                                            {"KLW_GS", "none"},
                                                            {"KLW_NOSOUND", "1"},
                                                            {"KLX_MUSIC_NO_CACHE", "1"},
                                                            {"KLW_DATA", dataFolder},
                                                            {"KLW_REPLAY", {}},
                                                            {"KLW_PAD_PLAY", {}},
                                                            {"KLW_PAD_REC", {}},
                                                            {"KLW_A11Y_LOG", {}}}},
                                             kLongest, kMostOutput);
    if (result.error)
        throw Stop{std::string("The game could not be started: ") + std::strerror(result.error)};
    return result;
}

std::string exitLine(const ProcessResult &result)
{
    Ending ending = {result.exitCode, static_cast<u32>(result.exitCode), ""};
    for (const Ending &known : kEndings) {
        if (known.exitCode == result.exitCode)
            ending = known;
    }
    char line[160];
    // The code is printed signed and in hex: exit code 127 becomes -1073741515 (0xC0000135). A
    // late run gets the note about the time, whatever the table says.
    std::snprintf(line, sizeof(line), "\n[setup] the game exited with code %d (0x%08X)%s\n",
                  static_cast<i32>(ending.code), ending.code,
                  result.wasLate ? " (it went on for more than 5 minutes)" : ending.note);
    return line;
}

std::string lastLine(const std::string &log)
{
    // For "a\nb\n" end is 3, the search back from index 2 finds the newline at 1, and "b" is left.
    // Without a newline, npos + 1 wraps to 0 and the whole text is the line. The log is never
    // blank here, because exitLine has been added to it.
    const std::size_t end = log.find_last_not_of("\r\n") + 1;
    return log.substr(0, end).substr(log.rfind('\n', end - 1) + 1);
}

} // namespace

void step_test(const std::string &root, const std::string &dataFolder)
{
    const std::string crashPath = root + "klw_crash.txt";
    // Read before the game runs, so that a crash file from an earlier run isn't taken for a new
    // one: below, it goes into the log only if its content has changed.
    const auto crashBefore = File_ReadWhole(crashPath.c_str());
    Progress_BeginStep("Self-test");
    Progress_Say("@note the game's demo fight, no window");

    const ProcessResult result = playDemo(root, dataFolder);
    std::string log = result.output + exitLine(result);
    const auto crash = File_ReadWhole(crashPath.c_str());
    if (crash && crash != crashBefore)
        log += "[setup] klw_crash.txt:\n" + *crash;
    std::error_code error;
    std::filesystem::create_directories(root + "net_session/setup", error);
    File_Replace((root + "net_session/setup/install.log").c_str(), log);

    if (log.find("battle finished") == log.npos)
        throw Stop{"The game's demo fight did not finish. Its last line was:\n" + lastLine(log) +
                   "\nThe full output is in net_session/setup/install.log."};
    Progress_Say("@ok the demo fight ran to its end");
}

void Finish_Data(const std::string &root, const std::string &dataFolder, const Edition &edition, const char *notMarked)
{
    Unmark_Installed(dataFolder);
    step_test(root, dataFolder);
    if (!Installed_Mark(dataFolder, edition))
        throw Stop{notMarked};
}
