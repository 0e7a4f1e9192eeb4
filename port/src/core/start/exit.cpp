#include "core/start/exit.h"

#include "core/game_thread.h"
#include "core/host_state.h"
#include "core/settings.h"
#include "core/start/start.h"
#include "core/timing.h"
#include "platform/message_box.h"
#include "platform/thread.h"

#include <atomic>
#include <cctype>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <thread>
#include <unistd.h>

namespace {

constexpr u32 kMaxFunctions = 16;

PORT_HOST_STATE std::atomic<void (*)()> sFunctions[kMaxFunctions];
PORT_HOST_STATE std::atomic<u32> sCount;
PORT_HOST_STATE std::atomic_flag sEnding;

void runFunctions()
{
    for (u32 i = kMaxFunctions; i-- > 0;) {
        if (void (*function)() = sFunctions[i].exchange(nullptr))
            function();
    }
}

// Nobody would close a message of a test, or of a game without a window.
bool hasPlayer()
{
    const char *graphics = std::getenv("KLW_GS");
    const bool hasWindow = !graphics || !std::strcmp(graphics, "gpu");
    return Port_SettingsAreKept() && hasWindow && !std::getenv("KLX_RENDER_TEST");
}

} // namespace

void Port_AtExit(void (*function)())
{
    // Also for a process that ends by returning from main.
    [[maybe_unused]] static const i32 registered = std::atexit(runFunctions);
    const u32 place = sCount++;
    if (place < kMaxFunctions)
        sFunctions[place] = function;
}

void Port_Exit(i32 code)
{
    // Whoever comes second, be it another thread or one of the functions, leaves the end to the first.
    if (!sEnding.test_and_set()) {
        Port_SettingsWrite(); // of menus that write when one leaves them
        runFunctions();
        std::fflush(nullptr);
        _exit(code);
    }
    for (;;)
        pause();
}

void Port_GiveUp(const char *remedy, const char *format, ...)
{
    char reason[4096];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(reason, sizeof(reason), format, arguments);
    va_end(arguments);

    std::fprintf(stderr, "klw: %s\n", reason);
    if (remedy)
        std::fprintf(stderr, "     %s\n", remedy);
    *reason = static_cast<char>(std::toupper(*reason));
    if (!isatty(STDERR_FILENO) && hasPlayer()) {
        // Until he has read it nobody online has to wait, and the setup or another copy may change the settings.
        Port_SettingsWrite();
        runFunctions();
        MessageBox_Show("Klexane", (reason + std::string(remedy ? "\n\n" : "") + (remedy ? remedy : "")).c_str());
    }
    Port_Exit(kExitNoData);
}

void Port_AskExit(i32 code)
{
    constexpr u64 kPatience = 2'000;
    GameThread_Do([code] { Port_Exit(code); });
    const auto endHungGame = [code] {
        for (const Stopwatch waited; !waited.reached(kPatience);)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Port_Exit(code);
    };
    if (!Thread_Start("klw-exit", endHungGame))
        Port_Exit(code);
}
