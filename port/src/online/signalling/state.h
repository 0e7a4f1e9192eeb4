// What the client's callers share with its thread, and what both back ends do alike.
//
// A back end is a function that runs on that thread until `stopping` is set: it takes jobs, asks the service and emits
// what comes back.
#pragma once

#include "online/json.h"
#include "online/signalling/client.h"
#include "platform/clock.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <optional>
#include <semaphore>
#include <string>
#include <vector>

namespace signalling {

using online::json;

struct Job {
    i32 consumer = 0;
    u32 serial = 0; // the caller's, for the answer
    std::string command = {};
    json payload = {}; // an object
    i32 epoch = 0;

    // What the job only makes sense in. The worker service finds out by itself.
    i32 project = -1;
    std::string generation = {};

    u64 notBefore = 0;       // of Clock_Ms
    bool isRepeated = false; // its first answer never came
};

using SignalInbox = std::deque<std::string>;

struct SignalState {
    std::counting_semaphore<> wakeSemaphore{0};
    std::atomic<bool> isRunning = false, stopping = false;
    std::atomic<u64> stoppedAt = 0; // of Clock_Ms
    std::atomic<i32> status = 0;    // what KlxSignal_Status says
    std::atomic<i32> publishedProject = 0;

    std::mutex lock;                   // guards what follows; nobody waits for the network with it
    u32 listening = 0, liveMask = 0;   // a bit for each consumer; live ones need what the service sends by itself
    std::vector<std::string> released; // generations of rooms that are over
    i32 epochs[kSignalConsumers] = {}; // a consumer that stops listening begins a new one
    std::string generation;            // of the room that the player is in
    bool isMoving = false;             // he has asked for another one since
    std::deque<Job> jobs;
    SignalInbox inboxes[kSignalConsumers];
};
extern SignalState &state;

inline constexpr std::size_t kMostJobs = 64;
inline constexpr i32 kMessagesInAPass = 128; // a service that never stops talking must not hold up the commands

void cloudEntry(); // the worker service's back end
void entry();      // the database service's

void wake(void * = nullptr); // the client's thread; fits connections, too
void rest(i32 milliseconds); // until then or the next wake

// How long to wait after another failure: twice as long as the last time, up to four times, then the longest.
u64 backOff(u64 first, u64 longest, i32 &failures);

void emit(i32 consumer, const json &message);

// {"event":"reply", ...} for the job's consumer.
void emitReply(const Job &job, const std::string &project, const json &body);

// What the service sends by itself, for whom it concerns: "klx.ready", "klx.room", "klx.closed" and "klx.signal".
void emitEvent(const std::string &event, const json &body);

// The first one that may be sent, taken out of the queue.
template <typename Condition>
std::optional<Job> takeJob(Condition isSendable)
{
    const std::lock_guard guard(state.lock);
    for (auto job = state.jobs.begin(); job != state.jobs.end(); ++job) {
        if (Clock_Ms() < job->notBefore || !isSendable(*job))
            continue;
        std::optional<Job> taken = std::move(*job);
        state.jobs.erase(job);
        return taken;
    }
    return std::nullopt;
}

// Looks for a match, which takes until there is a rival.
bool isQueueing(const std::string &command);
void dropQueueing(i32 consumer); // what he still waits with; the caller holds the lock

// The room that the player is in; empty: none.
std::string heldGeneration();
void holdGeneration(const std::string &generation);
void dropReleased(); // if its callers have said that it's over

// Whether the job's consumer has stopped listening since. Some jobs are sent nevertheless.
bool isStale(const Job &job);
bool outlivesConsumer(const std::string &command);

// Nobody waits for this answer any more: leaves the room or the queue that it brought. Returns whether there was one.
bool undo(const Job &job, const json &answer, u32 serial);

} // namespace signalling
