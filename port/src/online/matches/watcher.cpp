/*
 * Runs the thread that passes the service's answers to the reports, rocks and watches and then
 * sends what is due. It starts with the first thing to tell and ends after Port_RankedShutdown.
 */
#include "online/matches/watcher.h"

#include "core/start/exit.h"
#include "online/matches/ranked_watches.h"
#include "online/matches/reports.h"
#include "online/matches/rocks.h"
#include "online/signalling/client.h"
#include "platform/thread.h"

namespace online {

namespace {

std::atomic<bool> watchQuit;

void watch()
{
    while (!watchQuit) {
        Clock_Sleep(250);
        const std::lock_guard guard(lock);
        // The shutdown may have come during the sleep or the wait for the lock.
        if (!watchQuit)
            watchStep();
    }
}

void take(const json &message)
{
    const u32 serial = number(message, "serial");
    const auto body = message.find("body");
    const json &answer = body == message.end() ? json() : *body;
    if (!characterReply(serial, answer) && !rockReply(serial, answer))
        beatReply(serial, answer);
}

} // namespace

void ensureMatchWatcher()
{
    static bool isRunning;
    if (isRunning || watchQuit)
        return;
    // If the thread can't be started this stays false, and the next call tries again.
    isRunning = Thread_Start("klx-reports", watch);
    if (isRunning)
        Port_AtExit(Port_RankedShutdown);
}

void watchStep()
{
    // Answers come first, so that nothing already answered is told again.
    while (const auto message = nextMessage(kSignalMatch))
        take(*message);
    sendBeats();
    sendRockProofs();
    characterStep();
}

} // namespace online

void Port_RankedShutdown()
{
    online::watchQuit = true;
}
