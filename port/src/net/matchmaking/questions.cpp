// What the menus want to know of the matchmaking service: its releases, and who waits in its queues.
#include "core/files/build_identity.h"
#include "core/timing.h"
#include "core/version.h"
#include "net/matchmaking/service.h"
#include "net/matchmaking/signing.h"
#include "net/session.h"
#include "online/discovery.h"
#include "platform/thread.h"
#include "text/format.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <cstring>

namespace {

constexpr i32 kQueueCount = std::size(kMatchQueues);

std::atomic<i32> sMinimum, sLatest;
std::atomic<bool> sAsksHello, sAsksQueues;
std::atomic<i32> sWaiting[kQueueCount]; // one more than there are, so that 0 says it isn't known
std::atomic<u32> sVersion;

// One question of a kind at a time.
void inBackground(const char *name, std::atomic<bool> *isAsking, void (*ask)())
{
    // The captures are copies, because this function has returned by the time the thread may run.
    const auto work = [isAsking, ask] {
        ask();
        *isAsking = false;
    };
    // The exchange tests and raises the flag in one step, so of two callers only one starts a
    // thread. If the thread can't start, the flag must be lowered here, or no question of this
    // kind could ever be asked again.
    if (!isAsking->exchange(true) && !Thread_Start(name, work))
        *isAsking = false;
}

void askHello()
{
    const std::string answer = http_post("hello", Text_Format("{\"rel\":%d}", kRelease));
    // An answer without "min" leaves the earlier numbers as they are.
    if (const auto minimum = Json_Number(answer, "min")) {
        sMinimum = static_cast<i32>(*minimum);
        sLatest = static_cast<i32>(Json_Number(answer, "latest").value_or(0));
        clock_learn(answer);
    }
}

void askService()
{
    const std::string answer = http_post("queues", Text_Format("{\"v\":%u}", sVersion.load()));
    // Without "waiting" in the answer the old counts stay. A queue that such an answer leaves out
    // gets -1 + 1 = 0 and is unknown again.
    for (i32 i = 0; i < kQueueCount && Json_Has(answer, "\"waiting\""); i++)
        sWaiting[i] = static_cast<i32>(Json_Number(answer, kMatchQueues[i]).value_or(-1)) + 1;
}

// The answer comes a moment after the question.
void askDiscovery()
{
    constexpr u64 kPatience = 3'000, kPause = 100;
    u64 content = 0;
    i32 counts[kQueueCount];
    Port_BuildIdentity(&content);
    // The loop runs its full three seconds even after counts have come, so later ones replace
    // earlier ones.
    for (const Stopwatch asked; !asked.reached(kPatience); Clock_Sleep(kPause)) {
        // A count of 3 is stored as 4, and Match_QueueWaiting takes the one off again.
        if (KlxDiscovery_Counts(static_cast<i32>(sVersion.load()), content, counts))
            std::ranges::transform(counts, sWaiting, [](i32 count) { return count + 1; });
    }
}

// A self-test sends nothing to anybody else.
bool isServiceHere()
{
    const std::string address = Match_ServiceAddress() ? Match_ServiceAddress() : "";
    return std::ranges::any_of(std::array{"http://127.0.0.1", "http://localhost"}, [&address](std::string_view here) {
        return address.starts_with(here) && (address.size() == here.size() || std::strchr(":/", address[here.size()]));
    });
}

} // namespace

void Match_HelloAsk()
{
    if (Match_ServiceAddress())
        inBackground("klw-hello", &sAsksHello, askHello);
}

// Both numbers are 0 until a hello has been answered.
i32 Match_Release(i32 *minimum, i32 *latest)
{
    *minimum = sMinimum;
    *latest = sLatest;
    return kRelease;
}

void Match_QueuesAsk(u32 version)
{
    // A running question keeps its version, since its thread still reads it. A call in that time
    // asks nothing, whatever version it brings.
    if (!sAsksQueues)
        sVersion = version;
    inBackground("klw-queues", &sAsksQueues, Match_ServiceAddress() ? askService : askDiscovery);
}

i32 Match_QueueWaiting(i32 queue)
{
    return queue < 0 || queue >= kQueueCount ? -1 : sWaiting[queue] - 1;
}

i32 Match_KeepSession()
{
    return !Match_ServiceAddress();
}

// Gives 1 only when a post was wanted and the service isn't on this computer.
i32 Match_SignTest()
{
    Sign_SelfTest();
    if (const char *const test = std::getenv("KLW_SIGN_TEST"); test && !std::strcmp(test, "post")) {
        if (!isServiceHere()) {
            std::puts("sign: post: KLW_MATCH_URL does not name this computer, nothing sent");
            return 1;
        }
        const std::string answer = http_post("hello", Text_Format("{\"rel\":%d}", kRelease));
        std::printf("sign: post %s\n", answer.empty() ? "no answer" : answer.c_str());
    }
    std::fflush(stdout);
    return 0;
}
