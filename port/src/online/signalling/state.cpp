/*
 * Holds what callers and the client's thread share, and moves messages and jobs between them.
 * Answers and events become JSON texts in an inbox for each consumer, while jobs wait in one
 * queue. Epochs tell whether a job's consumer is still the one that gave it, and the generation
 * names the room that the player is in. These functions take the lock themselves, apart from
 * dropQueueing(), so a caller that already holds it must not call the others that do.
 */
#include "online/signalling/state.h"

#include <algorithm>
#include <chrono>

namespace signalling {

namespace {

constexpr std::size_t kMostTexts = 128;

void emitToAll(const json &message)
{
    for (const i32 consumer : {kSignalRooms, kSignalTagTeam, kSignalVoice})
        emit(consumer, message);
}

} // namespace

// Never destroyed, so a thread that is still running when the process exits can go on using it.
SignalState &state = *new SignalState;

// Wakes add up in the semaphore: one that comes while nobody rests makes the next rest() return at
// once.
void wake(void *)
{
    state.wakeSemaphore.release();
}

void rest(i32 milliseconds)
{
    (void)state.wakeSemaphore.try_acquire_for(std::chrono::milliseconds(milliseconds));
}

u64 backOff(u64 first, u64 longest, i32 &count)
{
    // With 500 and 8000, the waits are 500, 1000, 2000, 4000 and then 8000 each time; the count
    // stops at 4. The caller sets it to 0 after a success.
    return count < 4 ? first << count++ : longest;
}

void emit(i32 consumer, const json &message)
{
    std::string text = online::compact(message);
    if (text.size() >= kSignalMessageSize)
        return;
    const std::lock_guard guard(state.lock);
    if (!(state.listening & 1u << consumer))
        return;
    // With 128 texts unread, the next one is dropped and the status becomes -1.
    SignalInbox &inbox = state.inboxes[consumer];
    if (inbox.size() < kMostTexts)
        inbox.push_back(std::move(text));
    else
        state.status = -1;
}

void emitReply(const Job &job, const std::string &project, const json &body)
{
    emit(job.consumer, {{"event", "reply"}, {"serial", job.serial}, {"project", project}, {"body", body}});
}

void emitEvent(const std::string &event, const json &body)
{
    const json message = {{"event", event}, {"body", body}};
    if (event == "klx.ready" || event == "klx.room" || event == "klx.closed") {
        emitToAll(message);
        return;
    }
    // The place in this list is the consumer's number, so "tag" goes to consumer 1. The order must
    // match the kSignal constants.
    constexpr const char *kChannels[] = {"duel", "tag", "voice"};
    const auto *const channel = std::ranges::find(kChannels, online::text(body, "channel"));
    if (event == "klx.signal" && channel != std::end(kChannels))
        emit(static_cast<i32>(channel - kChannels), message);
}

bool isQueueing(const std::string &command)
{
    return command == "queue" || command == "ranked_queue";
}

void dropQueueing(i32 consumer)
{
    std::erase_if(state.jobs, [=](const Job &job) { return job.consumer == consumer && isQueueing(job.command); });
}

std::string heldGeneration()
{
    const std::lock_guard guard(state.lock);
    return state.generation;
}

void holdGeneration(const std::string &generation)
{
    const std::lock_guard guard(state.lock);
    // Has to come before the assignment: holding the same room again keeps the flag, any other
    // generation clears it.
    state.isMoving &= generation == state.generation;
    state.generation = generation;
}

void dropReleased()
{
    const std::lock_guard guard(state.lock);
    if (std::ranges::find(state.released, state.generation) != state.released.end())
        state.generation.clear();
    // Also forgets generations that didn't match, so they can't end a room held later.
    state.released.clear();
}

bool outlivesConsumer(const std::string &command)
{
    return command == "leave" || command == "cancel" || command == "ranked_report" || command == "match_report";
}

bool isStale(const Job &job)
{
    const std::lock_guard guard(state.lock);
    return job.epoch != state.epochs[job.consumer];
}

bool undo(const Job &job, const json &answer, u32 serial)
{
    const std::string generation = online::text(answer, "generation");
    if (generation.empty() && online::text(answer, "state") != "waiting")
        return false;
    Job undoing = {.consumer = job.consumer, .serial = serial, .command = "cancel", .payload = json::object()};
    if (!generation.empty()) {
        // A generation means a room, which is left by name; a mere "waiting" is cancelled.
        undoing.command = "leave";
        undoing.payload["generation"] = undoing.generation = generation;
    }
    undoing.project = state.publishedProject;
    const std::lock_guard guard(state.lock);
    // The consumer's present epoch, so that the undoing isn't stale itself. It goes to the front,
    // ahead of whatever the consumer has asked for since.
    undoing.epoch = state.epochs[job.consumer];
    state.jobs.push_front(std::move(undoing));
    return true;
}

} // namespace signalling
