// Installs the game from the player's disc.
#include "setup/install/game_folder.h"
#include "setup/install/worker.h"
#include "setup/window/window.h"

#include <cstdio>
#include <cstring>
#include <iterator>
#include <optional>
#include <thread>

namespace {

// The exit codes: kRefused when no installation was started, kFailed when one ended without
// "@done".
constexpr i32 kFailed = 1, kRefused = 2;

std::optional<i32> readLanguages(i32 count, char **arguments)
{
    constexpr const char *kNames[] = {"es", "en", "both"}; // in the order of the language sets
    i32 languages = kInstallDiscLanguage;
    // Other arguments are passed over. If --language is given twice, the later one counts.
    for (i32 i = 0; i + 1 < count; i++) {
        if (std::strcmp(arguments[i], "--language"))
            continue;
        const auto name = std::find_if(std::begin(kNames), std::end(kNames),
                                       [&](const char *known) { return !std::strcmp(known, arguments[i + 1]); });
        if (name == std::end(kNames))
            return std::nullopt;
        // "both" is at index 2, so 1 + 2 gives kInstallBoth. A new name needs its language set at
        // the matching number.
        languages = kInstallSpanish + static_cast<i32>(name - kNames);
        i++;
    }
    return languages;
}

// Returns whether the installation came to its end.
bool printLines()
{
    bool isDone = false;
    for (bool isRunning = true; isRunning;) {
        // Asked before the lines are taken. The other way round, a run that ends between the two
        // would have its "@done" left in the queue and count as failed.
        isRunning = Native_Running();
        for (std::string line; Native_Poll(&line);) {
            std::puts(line.c_str());
            // Output into a pipe is buffered, and a program reading along would get the progress
            // late.
            std::fflush(stdout);
            isDone |= line.starts_with("@done");
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    return isDone;
}

i32 installWithoutWindow(const char *image, i32 count, char **options)
{
    const GameFolder folder = find_root();
    if (!folder.isRelease) {
        std::fputs("Klexane-setup --install works in a release folder (Klexane and Klexane.dat next to it).\n"
                   "In a source checkout: python3 install.py --iso <file>\n",
                   stderr);
        return kRefused;
    }
    const std::optional<i32> languages = readLanguages(count, options);
    if (!languages) {
        std::fputs("--language must be es, en or both.\n", stderr);
        return kRefused;
    }
    // Without --language the set is the disc's own, and keepsLanguage makes writeState leave the
    // player's earlier choice alone.
    Native_Start({.root = folder.root,
                  .image = image,
                  .languages = *languages,
                  .keepsLanguage = *languages == kInstallDiscLanguage});
    const bool isDone = printLines();
    // The run is over by now, but its thread still has to be joined: destroying a joinable
    // std::thread at exit would end the program abnormally.
    Native_Join();
    return isDone ? 0 : kFailed;
}

} // namespace

int main(int argc, char **argv)
{
    // The options start after the image, at argv[3]. An --install with no image after it goes to
    // the window instead.
    if (argc > 2 && !std::strcmp(argv[1], "--install"))
        return installWithoutWindow(argv[2], argc - 3, argv + 3);
    return Window_Run(argc, argv);
}
