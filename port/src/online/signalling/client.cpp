/*
 * Takes commands from the features and hands them to one background thread, which talks to the
 * service. KlxSignal_Command checks a command, starts that thread if it isn't running, and puts a
 * job into the shared state; answers come back through an inbox per consumer, which KlxSignal_Read
 * empties from the front. The state's lock guards jobs, inboxes and masks, while the lifecycle
 * lock orders starting, closing and the end of the program. Whoever needs both takes the lifecycle
 * lock first.
 */
#include "online/signalling/client.h"

#include "core/environment.h"
#include "core/start/exit.h"
#include "core/timing.h"
#include "online/route_policy.h"
#include "online/services.h"
#include "online/signalling/identity.h"
#include "online/signalling/state.h"
#include "platform/thread.h"

#include <algorithm>
#include <cstring>

using namespace signalling;

namespace {

constexpr std::size_t kLongestPayload = 18'000, kMostReleased = 8, kGenerationLength = 36;

constexpr u32 bit(i32 consumer)
{
    return 1u << consumer;
}

// By the order of the consumers kLive is 1 | 2 | 4 = 7, so presence (8), profile (16) and match
// (32) lie outside it and can't enter liveMask.
constexpr u32 kRooms = bit(kSignalRooms), kTagTeam = bit(kSignalTagTeam), kLive = kRooms | kTagTeam | bit(kSignalVoice),
              kPresence = bit(kSignalPresence), kProfile = bit(kSignalProfile), kMatch = bit(kSignalMatch);

// A command without a row is refused, and so is one from a consumer whose bit the row lacks:
// "ranked_queue" from kSignalVoice gives 1 & 4 = 0.
constexpr struct {
    std::string_view command;
    u32 consumers;
} allowed[] = {
    {"create", kLive},
    {"join", kLive},
    {"get", kLive},
    {"get_signals", kLive},
    {"turn_credentials", kRooms | kTagTeam},
    {"lease", kLive},
    {"leave", kLive},
    {"list", kLive},
    {"public_rooms", kProfile},
    {"queue", kLive},
    {"cancel", kLive},
    {"signal", kLive},
    {"counts", kLive},
    {"voice", kLive},
    {"presence", kPresence},
    {"ranked_status", kProfile},
    {"ranked_top", kProfile},
    {"ranked_queue", kRooms},
    {"ranked_report", kRooms},
    {"ranked_heartbeat", kMatch},
    {"ranked_forfeit", kMatch},
    {"ranked_rock", kMatch},
    {"quick_rock", kMatch},
    {"match_report", kMatch},
    {"nickname_get", kProfile},
    {"nickname_set", kProfile},
};

// Not deleted, so that it still exists when endWithProgram runs during the exit.
std::mutex &lifecycle = *new std::mutex; // taken before the state's lock
bool isOver;                             // this copy of the program ends, and the next one may have its accounts

bool isConsumer(i32 consumer)
{
    return consumer >= 0 && consumer < kSignalConsumers;
}

bool isAllowed(i32 consumer, std::string_view command)
{
    return std::ranges::any_of(
        allowed, [&](const auto &row) { return row.command == command && row.consumers & bit(consumer); });
}

bool usesDatabase()
{
    const char *const backEnd = Port_GetEnv("KLX_ONLINE_BACKEND");
    return backEnd && !std::strcmp(backEnd, "supabase");
}

// Anything that belongs to the room or the project in use, rather than looks for a new one.
bool isBound(const Job &job)
{
    return !klxroute::admission(job.command) && job.command != "counts" && job.command != "presence" &&
           job.consumer != kSignalProfile;
}

// Needs the state's lock. The job keeps the project and generation of the moment it was sent,
// since both may change before its turn comes; hasExpired compares them then.
void bind(Job &job)
{
    job.project = state.publishedProject;
    job.generation = state.generation;
    // On the way to another room he wants to be in neither.
    if (job.command == "leave" && !state.isMoving && !job.generation.empty() &&
        online::text(job.payload, "generation").empty())
        job.payload["generation"] = job.generation;
}

void listen(i32 consumer, bool needsEvents)
{
    state.listening |= bit(consumer);
    if (needsEvents)
        state.liveMask |= bit(consumer) & kLive;
}

void stop()
{
    state.stoppedAt = Clock_Ms();
    state.stopping = true;
    wake();
}

// Needs the lifecycle lock but not the state's, which the thread may want in order to finish its
// pass. The flag goes back to false only after the thread has ended, or the thread could miss it
// and run on.
void close()
{
    stop();
    state.isRunning.wait(true);
    state.stopping = false;
    const std::lock_guard guard(state.lock);
    state.jobs.clear();
    state.listening = state.liveMask = 0;
    state.released.clear();
    state.generation.clear();
    for (SignalInbox &inbox : state.inboxes)
        inbox.clear();
}

void endWithProgram()
{
    constexpr u64 kPatience = 5000; // it ends by itself before, unless the computer is in trouble
    const Stopwatch waited;
    {
        const std::lock_guard guard(lifecycle);
        isOver = true;
    }
    stop();
    // Polls instead of waiting as close does, because that wait has no time limit and would hang
    // the exit.
    while (state.isRunning && !waited.reached(kPatience))
        Clock_Sleep(1);
}

} // namespace

i32 KlxSignal_Open()
{
    const std::lock_guard guard(lifecycle);
    if (isOver)
        return 0;
    if (state.isRunning)
        return 1;
    state.status = 0;
    // Set before the thread starts: one that ended at once would otherwise have its false
    // overwritten by this true.
    state.isRunning = true;
    const bool isStarted = Thread_Start("KLX signaling", [backEnd = usesDatabase() ? entry : cloudEntry] {
        backEnd();
        state.isRunning = false;
        state.isRunning.notify_all();
    });
    if (!isStarted)
        state.isRunning = false;
    // A static is initialised once, so a start after a close doesn't register the handler again.
    [[maybe_unused]] static const bool isRegistered = (Port_AtExit(endWithProgram), true);
    return isStarted;
}

void KlxSignal_Close()
{
    const std::lock_guard guard(lifecycle);
    close();
}

// start runs with the lifecycle lock held, so it must not open or close the client, which would
// wait for itself. If it returns false, isOver is false too and the client can be opened again.
bool unlockIdentities(const std::function<bool()> &start)
{
    const std::lock_guard guard(lifecycle);
    close();
    for (Identity &identity : identities) {
        dropAccess(identity);
        identity = {};
    }
    return isOver = start();
}

i32 KlxSignal_Status()
{
    return state.status;
}

const char *KlxSignal_Project()
{
    return usesDatabase() ? klxroute::endpoints(state.publishedProject).base : Service_Address(Service::kOnlineWorker);
}

i32 KlxSignal_Command(i32 consumer, u32 serial, const char *command, const char *payload)
{
    if (!isConsumer(consumer) || !command || !payload || !isAllowed(consumer, command) ||
        std::strlen(payload) > kLongestPayload)
        return 0;
    Job job = {.consumer = consumer, .serial = serial, .command = command, .payload = online::parse(payload)};
    // Opened before the state's lock is taken, to keep the order of the two locks.
    if (!job.payload.is_object() || !KlxSignal_Open())
        return 0;
    const std::lock_guard guard(state.lock);
    if (state.jobs.size() >= kMostJobs)
        return 0;
    listen(consumer, job.command != "counts" && job.command != "list");
    if (job.command == "cancel" || job.command == "leave")
        dropQueueing(consumer);
    // KlxSignal_Listen raises the epoch when the consumer stops, so a job sent before can be told
    // from a later one, as 4 from 5.
    job.epoch = state.epochs[consumer];
    if (isBound(job))
        bind(job);
    // From here on bind adds no generation to a "leave", which then isn't tied to the old room.
    state.isMoving |= klxroute::admission(job.command) && job.command != "list";
    state.jobs.push_back(std::move(job));
    wake();
    return 1;
}

void KlxSignal_Listen(i32 consumer, i32 on)
{
    if (!isConsumer(consumer))
        return;
    const std::lock_guard guard(state.lock);
    if (on) {
        listen(consumer, true);
        return;
    }
    state.listening &= ~bit(consumer);
    state.liveMask &= ~bit(consumer);
    state.inboxes[consumer].clear();
    state.epochs[consumer]++;
    std::erase_if(state.jobs,
                  [=](const Job &job) { return job.consumer == consumer && !outlivesConsumer(job.command); });
}

i32 KlxSignal_Read(i32 consumer, char *buffer, u64 capacity)
{
    if (!isConsumer(consumer) || !buffer || !capacity)
        return 0;
    const std::lock_guard guard(state.lock);
    SignalInbox &inbox = state.inboxes[consumer];
    if (inbox.empty())
        return 0;
    const std::string &oldest = inbox.front();
    // The final 0 needs a byte too: a message of 100 bytes fits into a capacity of 101, not of
    // 100.
    if (oldest.size() >= capacity)
        return -1;
    std::memcpy(buffer, oldest.c_str(), oldest.size() + 1);
    inbox.pop_front();
    return 1;
}

std::optional<online::json> online::nextMessage(i32 consumer)
{
    // Not on the stack: that of the game thread is part of saved states, and this may hold a relay's password.
    const auto buffer = std::make_unique_for_overwrite<char[]>(kSignalMessageSize);
    if (KlxSignal_Read(consumer, buffer.get(), kSignalMessageSize) != 1)
        return {};
    return parse(buffer.get());
}

// Only notes the generation; the client's thread deals with it in a later pass. While eight wait,
// a further one isn't kept.
void KlxSignal_ReleaseRoom(const char *generation)
{
    if (!generation || std::strlen(generation) != kGenerationLength)
        return;
    const std::lock_guard guard(state.lock);
    if (state.released.size() < kMostReleased)
        state.released.push_back(generation);
    wake();
}
