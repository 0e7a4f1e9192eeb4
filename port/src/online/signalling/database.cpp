/*
 * Carries out the consumers' commands as requests to the database service, on the client's thread.
 * entry repeats pass, which does the upkeep of identities, route and realtime channel, and then
 * takes at most one job. handle has it refused on the spot or sent, notes in Database what the
 * result says about queues and rooms, and delivers the answer. Two timers steer this: calling
 * holds back requests after a failure, and avoidUntil holds back searches while a project may
 * still list the player. When the client stops, entry tells the service that the player leaves.
 */
#include "online/signalling/database.h"

#include "online/signalling/identity.h"
#include "online/signalling/requests.h"
#include "online/update.h"
#include "online/version.h"
#include "platform/http.h"

#include <algorithm>
#include <cstdio>
#include <ctime>

namespace signalling {

namespace {

constexpr const char *kExpired = "ROOM_ROUTE_EXPIRED", *kUnavailable = "SIGNALING_UNAVAILABLE",
                     *kRateLimited = "RATE_LIMITED";

// Also guards the index into Database::queued, which has room for consumers 0 and 1 only.
bool inQueues(i32 consumer)
{
    return consumer == kSignalRooms || consumer == kSignalTagTeam;
}

// Some commands only make sense for somebody who hears what the service then says by itself.
bool jobDispatchable(const Job &job, bool isJoined)
{
    constexpr const char *kAtAnyTime[] = {"presence",         "counts",       "list", "leave",
                                          "cancel",           "lease",        "get",  "get_signals",
                                          "turn_credentials", "ranked_report"};
    if (isJoined || job.consumer == kSignalProfile || job.consumer == kSignalMatch ||
        std::ranges::find(kAtAnyTime, job.command) != std::end(kAtAnyTime))
        return true;
    // Without the channel, a "signal" goes out only for a duel over UDP.
    if (job.command == "signal")
        return job.consumer == kSignalRooms && online::text(job.payload, "channel") == "duel" &&
               online::text(job.payload, "kind") == "udp";
    // A "create" from kSignalRooms may thus go before the channel is joined, while the same from
    // kSignalTagTeam stays in the list until it is.
    return job.consumer != kSignalTagTeam && klxroute::admission(job.command);
}

// Holds a search back as long as a project may still list the player for another one.
bool postpone(const Database &database, const Job &job)
{
    // The later of both projects counts, since a search in one could otherwise meet a queue entry
    // left behind in the other.
    const u64 until = std::max(database.avoidUntil[0], database.avoidUntil[1]);
    if (!isQueueing(job.command) || !heldGeneration().empty() || Clock_Ms() >= until)
        return false;
    // The consumer hears nothing yet; the job goes back into the list and is answered when its
    // time has come.
    searchAgain(job, until);
    return true;
}

// The first character of a room code names the project: "012345" gives 1, "ABC234" gives 0.
i32 projectOfCode(const std::string &code)
{
    return code.size() == 6 && code.starts_with('0');
}

// Whether it belongs to another room or project than those in use.
bool hasExpired(const Job &job)
{
    // These may speak of a room that the player has already left, so another generation doesn't
    // stop them. Another project still does.
    const bool isLate = job.consumer == kSignalMatch || job.command == "leave" || job.command == "ranked_report";
    return (job.project >= 0 && job.project != activeProject) ||
           (!job.generation.empty() && job.generation != heldGeneration() && !isLate);
}

// Why the job isn't even sent, or null.
const char *refusal(const Database &database, const Job &job)
{
    const klxroute::Policy &policy = database.policy;
    const bool isAdmission = klxroute::admission(job.command);
    if (hasExpired(job))
        return kExpired;
    if (isAdmission && Update_OnlineRequired())
        return "UPDATE_REQUIRED";
    // The policy's end is in seconds of the calendar, unlike the other times here, which are
    // milliseconds of Clock_Ms. The second of expiresAt itself already counts as too late.
    if (isAdmission && policy.isValid && static_cast<u64>(std::time(nullptr)) >= policy.expiresAt)
        return "ROUTE_REFRESH_REQUIRED";
    if (job.command == "join" && projectOfCode(online::text(job.payload, "code")) != activeProject)
        return kExpired;
    // 1 - activeProject is the other project: 0 for 1, and 1 for 0. It may still hold the player
    // from before the route changed. Who already holds a room isn't stopped by this.
    if (isAdmission && heldGeneration().empty() && Clock_Ms() < database.avoidUntil[1 - activeProject])
        return "ROUTE_RECOVERING";
    // During the back-off the consumer gets an error at once, and no request is made.
    return Clock_Ms() < database.calling.until ? kUnavailable : nullptr;
}

// Ranked commands go to a function of their own without their prefix: "ranked_queue" becomes the
// operation "queue" there, while a plain "queue" goes to klx_api unchanged.
ServiceRequest requestFor(const Job &job)
{
    constexpr std::string_view kRanked = "ranked_";
    if (job.command == "turn_credentials")
        return {.path = "/rest/v1/rpc/klx_turn_credentials",
                .body = {{"p_generation", online::text(job.payload, "generation")}},
                .authorize = true,
                .quick = true};
    const bool isRanked = job.command.starts_with(kRanked);
    return {.path = isRanked ? "/rest/v1/rpc/klx_ranked_api" : "/rest/v1/rpc/klx_api",
            .body = {{"p_op", job.command.substr(isRanked ? kRanked.size() : 0)}, {"p_args", job.payload}},
            .authorize = true};
}

bool call(const ServiceRequest &request, json &answer)
{
    // Must be 0 beforehand: noteFailure takes a 0 to mean that no HTTP answer came, and a status
    // left from an earlier call would hide that.
    lastHttpStatus = 0;
    if (authenticate() && http(request, answer))
        return true;
    if (lastHttpStatus != kHttpUnauthorized)
        return false;
    // The token was refused before its time, so it is dropped and the request made once more with
    // a new one. Quick requests fail instead of trying a second time.
    dropAccess(identities[activeProject]);
    return !request.quick && authenticate() && http(request, answer);
}

// After one success, nobody else has to leave, and searches needn't wait any more.
void noteLeft(Database &database, const Job &job)
{
    const std::string generation = online::text(job.payload, "generation");
    // A late "leave" for an earlier room says nothing about the one held now, so its success
    // changes nothing here.
    if (!generation.empty() && generation != heldGeneration())
        return;
    holdGeneration("");
    if (inQueues(job.consumer))
        database.queued[job.consumer].reset();
    database.avoidUntil[activeProject] = 0;
    const std::lock_guard guard(state.lock);
    std::erase_if(state.jobs, [](const Job &other) { return other.command == "leave" && other.notBefore; });
    for (Job &other : state.jobs)
        other.notBefore = 0;
}

void noteSuccess(Database &database, const Job &job, const json &answer)
{
    // Failures of profile commands don't start the back-off, so their successes don't end it
    // either.
    if (job.consumer != kSignalProfile)
        database.calling = {};
    if (job.command == "presence")
        database.isPresent = online::jsonFlag(job.payload, "active");
    // The whole command is kept, as it shows that this consumer waits; findRooms asks only for
    // such consumers. This comes before noteRoom, which ends the wait again if the answer names a
    // room.
    if (inQueues(job.consumer) && isQueueing(job.command) && online::text(answer, "state") == "waiting")
        database.queued[job.consumer] = job;
    if (inQueues(job.consumer) && job.command == "cancel")
        database.queued[job.consumer].reset();
    noteRoom(database, job.consumer, answer);
    // The request can succeed and still carry an error from the service, and then the player
    // hasn't left.
    if (job.command == "leave" && !answer.contains("error"))
        noteLeft(database, job);
}

void noteFailure(Database &database, const Job &job)
{
    std::fprintf(stderr, "klx: signaling: RPC %s failed (HTTP %d)\n", job.command.c_str(), lastHttpStatus);
    if (job.consumer == kSignalProfile || job.command == "turn_credentials")
        return;
    database.calling.fail();
    checkRouteSoon(database);
    // Without a status, but with a valid token, the request may have been carried out and just its
    // answer lost. The player could then stand in a queue or room unknown to the client, so
    // searches wait for kForgottenAfter, an hour and 5 seconds, or until a "leave" succeeds.
    const bool mayHaveArrived = !lastHttpStatus && Clock_Ms() < identities[activeProject].expiresAt;
    if (mayHaveArrived && klxroute::admission(job.command) && job.command != "list")
        database.avoidUntil[activeProject] = Clock_Ms() + kForgottenAfter;
}

bool isPassing(const std::string &error)
{
    return error == kUnavailable || error == kRateLimited || error == "AUTH_REQUIRED";
}

// Consumers see one of three errors after a failed request. Too many requests gives RATE_LIMITED,
// a passing error goes through as it is, and anything else, such as an HTTP 500 without a known
// error, becomes SIGNALING_UNAVAILABLE.
json failureAnswer(const json &answer)
{
    if (lastHttpStatus == kHttpTooManyRequests)
        return {{"error", kRateLimited}};
    return isPassing(online::text(answer, "error")) ? answer : json{{"error", kUnavailable}};
}

json send(Database &database, Job &job)
{
    if (klxroute::admission(job.command))
        job.payload["_client"] = {{"version", kOwnVersion}, {"capability", 1}, {"epoch", database.policy.epoch}};
    json answer;
    bool isAnswered = call(requestFor(job), answer);
    // A project without this function offers no relay. That is an answer and not a failure.
    if (!isAnswered && job.command == "turn_credentials" && lastHttpStatus == kHttpNotFound) {
        answer = {{"state", "disabled"}};
        isAnswered = true;
    }
    if (isAnswered) {
        noteSuccess(database, job, answer);
        return answer;
    }
    noteFailure(database, job);
    return failureAnswer(answer);
}

json answerTo(Database &database, Job &job)
{
    const char *const reason = refusal(database, job);
    if (!reason)
        return send(database, job);
    json answer = {{"error", reason}};
    if (answer["error"] == "UPDATE_REQUIRED")
        answer["minimum"] = database.policy.minimum;
    return answer;
}

// Until the service has let the player go, all his searches wait.
bool tryLeavingAgain(Database &database, Job &job, const std::string &error)
{
    if (job.command != "leave" || !isPassing(error) || Clock_Ms() >= database.avoidUntil[activeProject])
        return false;
    // If the "leave" was refused because of a running back-off, the time stands and no further
    // failure is counted.
    if (Clock_Ms() >= database.calling.until)
        database.calling.fail(); // or a "create" that comes first would be undone by this "leave"
    job.notBefore = database.calling.until;
    const std::lock_guard guard(state.lock);
    // One waiting "leave" is enough, so this one replaces those put back earlier.
    std::erase_if(state.jobs, [](const Job &other) { return other.command == "leave" && other.notBefore; });
    // The job is moved away here, so the caller must not use it after a true.
    state.jobs.push_front(std::move(job));
    return true;
}

// Settles where an answer goes. If the consumer has stopped since, an admission is undone and any
// other answer dropped. A search without a serial was begun by the client itself, so nobody waits
// for its reply, and a room it found is told as an event.
void deliver(const Job &job, const json &answer)
{
    // The consumer has had his answer to a search that was only begun again.
    const bool isNews = isQueueing(job.command) && !job.serial && !online::text(answer, "generation").empty();
    if (isStale(job)) {
        if (klxroute::admission(job.command))
            undo(job, answer, 0);
    } else if (isNews) {
        emit(job.consumer, {{"event", "klx.room"}, {"body", answer}});
    } else {
        emitReply(job, klxroute::endpoints(activeProject).base, answer);
    }
}

void handle(Database &database, Job &job)
{
    const json answer = answerTo(database, job);
    const std::string error = online::text(answer, "error");
    if (error == "UPDATE_REQUIRED")
        Update_SetOnlineRequired(1);
    if (error == "ROUTE_CHANGED" || error == "ROUTE_REFRESH_REQUIRED")
        database.nextRouteCheck = 0;
    if (!tryLeavingAgain(database, job, error))
        deliver(job, answer);
}

bool needsEvents()
{
    const std::lock_guard guard(state.lock);
    return state.liveMask;
}

bool hasJobs()
{
    const std::lock_guard guard(state.lock);
    return !state.jobs.empty();
}

// Returns whether there may be more to do at once.
bool pass(Database &database)
{
    dropReleased();
    saveIdentities();
    // A consumer who has stopped no longer waits, so findRooms must not ask for him.
    for (std::optional<Job> &queued : database.queued) {
        if (queued && isStale(*queued))
            queued.reset();
    }
    routeStep(database, needsEvents() || hasJobs() || database.isPresent);
    realtimeStep(database, needsEvents());
    if (!database.realtime.isJoined && Clock_Ms() >= std::max(database.nextRoomCheck, database.calling.until))
        findRooms(database); // nobody else tells of them
    std::optional<Job> job =
        takeJob([&database](const Job &next) { return jobDispatchable(next, database.realtime.isJoined); });
    // False makes entry rest before the next pass, also when a search was only put back; otherwise
    // the loop would spin on it.
    if (!job || (isStale(*job) && !outlivesConsumer(job->command)) || postpone(database, *job))
        return false;
    handle(database, *job);
    return true;
}

} // namespace

void BackOff::fail()
{
    until = Clock_Ms() + backOff(2000, 32'000, failures);
}

// Goes past call on purpose of its kind: a refused token isn't renewed and retried here, and a
// failure starts no back-off. An answer with an error counts as failure. entry uses it when the
// client is already stopping, hence outlivesClient.
bool askProject(const char *operation, json &answer)
{
    const ServiceRequest request = {.path = "/rest/v1/rpc/klx_api",
                                    .body = {{"p_op", operation}, {"p_args", json::object()}},
                                    .authorize = true,
                                    .outlivesClient = outlivesConsumer(operation)};
    return authenticate() && http(request, answer) && !answer.contains("error");
}

void findRooms(Database &database)
{
    constexpr u64 kInterval = 2000;
    // Set before asking, so that failures keep the interval too.
    database.nextRoomCheck = Clock_Ms() + kInterval;
    for (const i32 consumer : {kSignalRooms, kSignalTagTeam}) {
        json room;
        if (!database.queued[consumer] || !askProject("get", room) || online::text(room, "generation").empty())
            continue;
        noteRoom(database, consumer, room);
        emit(consumer, {{"event", "klx.room"}, {"body", room}});
    }
}

// A waiting command without notBefore was sent by the consumer meanwhile and wins over this
// search. Otherwise the search replaces any other of that consumer and goes to the front.
// dropQueueing is called with the state's lock held, so it must not take it.
void searchAgain(Job job, u64 notBefore)
{
    const std::lock_guard guard(state.lock);
    const auto isNewer = [&job](const Job &other) {
        return other.consumer == job.consumer && !other.notBefore &&
               (isQueueing(other.command) || other.command == "leave" || other.command == "cancel");
    };
    if (std::ranges::any_of(state.jobs, isNewer))
        return;
    dropQueueing(job.consumer);
    job.notBefore = notBefore;
    state.jobs.push_front(std::move(job));
}

// Both fields have to be there. A generation already held stays, while the consumer's wait in the
// queue ends in either case.
void noteRoom(Database &database, i32 consumer, const json &body)
{
    const std::string generation = online::text(body, "generation");
    if (generation.empty() || online::text(body, "room").empty())
        return;
    if (heldGeneration().empty())
        holdGeneration(generation);
    if (inQueues(consumer))
        database.queued[consumer].reset();
}

void entry()
{
    constexpr i32 kPatience = 20;
    Database database;
    loadPolicy(database);
    while (!state.stopping)
        rest(pass(database) ? 0 : kPatience);
    disconnect(database.realtime);
    // Read before the last request, which is made when a queue, a held room or a lost answer
    // suggests that the service still lists the player.
    const bool mayBeListed = Clock_Ms() < database.avoidUntil[activeProject];
    json answer;
    if (mayBeListed || database.queued[kSignalRooms] || database.queued[kSignalTagTeam] || !heldGeneration().empty())
        askProject("leave", answer); // or it would go on to bring others together with a player who has gone
}

} // namespace signalling
