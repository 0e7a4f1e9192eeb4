// The worker service: one connection carries commands, answers and what the service has to say. While it isn't there,
// commands go as single requests.
#include "online/route_policy.h"
#include "online/services.h"
#include "online/signalling/identity.h"
#include "online/signalling/requests.h"
#include "online/signalling/state.h"
#include "online/update.h"
#include "online/version.h"
#include "platform/http.h"
#include "platform/voice_ws.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace signalling {

namespace {

// Milliseconds that run() rests after a pass without work; a wake ends the rest sooner.
constexpr i32 kPatience = 20;
// With this many commands unanswered, further ones stay in the shared queue until a reply makes
// room.
constexpr std::size_t kMostPending = 24;
constexpr u32 kFirstOwnSerial = 0xF000'0001;
constexpr i32 kCapability = 2; // of this back end, for the service

// In milliseconds.
constexpr u64 kAnswerLimit = 12'000, kPingInterval = 20'000, kPollInterval = 2000;
constexpr u64 kWithoutSocket = 60'000; // after one that never got ready
constexpr u64 kSocketHeadStart = 3000, kRetryDelay = 1000;
constexpr u64 kRateLimitDelay = 60'000;

json refusal(const char *code)
{
    return {{"error", code}};
}

// He wants no room any more that his old queue finds, though the service has yet to hear of it.
bool isLeaving(i32 consumer)
{
    // A job that was already taken out of the queue no longer counts here.
    const std::lock_guard guard(state.lock);
    return std::ranges::any_of(state.jobs, [consumer](const Job &job) {
        return job.consumer == consumer && (job.command == "cancel" || job.command == "leave");
    });
}

// Works in passes on the client's thread, so its members need no lock; only what it shares through
// `state` does. Each pass connects if needed, reads the socket and then sends at most one job. A
// socket goes from opening through authentication to ready. Commands sent over it stay in pending_
// until their reply comes, and when the connection is lost they go back to the queue to be sent
// once more.
class Worker {
public:
    void run();

private:
    // kUnknown until the first sign-in and after reconnect() has dropped a token. With kRefused,
    // jobs are answered with an error instead of being sent.
    enum class Access { kUnknown, kGranted, kRefused };

    struct Request {
        Job job;
        u64 sentAt;
    };

    bool pass();
    void leave();
    bool isWanted();

    bool signIn();
    void connect();
    void reconnect();
    void repeatPending();
    bool keepSocket();
    bool read();
    void sendAuthentication();
    void hear(const std::string &text);
    void hearReply(const json &message);
    bool keepAlive();
    bool isAnswerMissing();

    bool sendNext();
    bool usesHttps() const;
    bool outlastsRefusal(const Job &job) const;
    bool isHeldBack(Job &job);
    bool sendOverSocket(Job &job);
    void sendOverHttps(const Job &job);
    bool call(const std::string &command, const json &payload, json &answer);
    void findRooms();

    void cloudReply(const Job &job, const json &answer);
    bool isReplaced(const Job &job, const json &answer) const;
    void keepWaiting(const Job &job, const json &answer);
    void keepRoom(const Job &job, const json &answer);
    void log(const char *format, ...) const __attribute__((format(printf, 2, 3)));

    const bool hasDiagnostics_ = std::getenv("KLX_SIGNAL_DIAGNOSTICS");
    const bool isHttpsOnly_ = std::getenv("KLX_SIGNAL_HTTPS_ONLY");
    const char *const service_ = Service_Address(Service::kOnlineWorker);
    Identity &identity_ = identities[kWorkerIdentity];

    std::unique_ptr<VoiceWs> socket_;
    bool isReady_ = false, isAuthenticated_ = false; // the service has said so; it was told who connects
    std::vector<Request> pending_;                   // in the order in which they were sent

    Access access_ = Access::kUnknown;
    bool isPresent_ = false;
    // Indexed by consumer, so one above kSignalTagTeam must not get here; keepWaiting() checks
    // that.
    bool isWaiting_[2] = {}; // in a queue
    i32 socketFailures_ = 0, signInFailures_ = 0;
    u32 nextSerial_ = kFirstOwnSerial; // of commands that nobody else gave

    // Times of Clock_Ms.
    u64 nextConnection_ = 0, pausedUntil_ = 0, startedAt_ = 0, nextPing_ = 0, nextPoll_ = 0, resumesAt_ = 0;
};

void Worker::log(const char *format, ...) const
{
    if (!hasDiagnostics_)
        return;
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
}

void Worker::run()
{
    while (!state.stopping) {
        if (!pass())
            rest(kPatience);
    }
    socket_.reset();
    leave();
    // Comes last because a successful call() in leave() sets the status to 1.
    state.status = 0;
}

// Or the service would go on to bring others together with a player who has gone.
void Worker::leave()
{
    // A search or a room may have been granted though its answer never came, so unanswered
    // commands count as well. sendOverHttps() adds its own to them when the client stops.
    const bool isAsking =
        std::ranges::any_of(pending_, [](const Request &request) { return klxroute::admission(request.job.command); });
    json answer;
    // "leave" is among the commands that outlive their consumer, so http() sends it even though
    // the client is stopping.
    if (isAsking || isWaiting_[kSignalRooms] || isWaiting_[kSignalTagTeam] || !heldGeneration().empty())
        call("leave", json::object(), answer);
}

// Returns whether there may be more to do at once.
bool Worker::pass()
{
    saveIdentities();
    // Only connecting depends on being wanted: a socket that is already open is kept when there is
    // nothing left to do.
    if (isWanted() && !socket_ && Clock_Ms() >= nextConnection_)
        connect();
    if (socket_ && !keepSocket()) {
        reconnect();
        // Skips the rest, so that messages left after a full read or jobs put back are seen to at
        // once.
        return true;
    }
    return sendNext();
}

bool Worker::isWanted()
{
    // Takes the lock itself, so it must come before the guard: a std::mutex can't be locked twice
    // by one thread.
    dropReleased();
    const std::lock_guard guard(state.lock);
    return isPresent_ || state.liveMask || !state.jobs.empty() || !pending_.empty();
}

bool Worker::signIn()
{
    if (cloudAuthenticate()) {
        access_ = Access::kGranted;
        signInFailures_ = 0;
        return true;
    }
    if (state.stopping)
        return false;
    std::fprintf(stderr, "klx: Cloudflare identity unavailable HTTP=%d; retrying without replacing the account\n",
                 lastHttpStatus);
    access_ = Access::kRefused;
    state.status = -1;
    // After a 429 the wait is a minute and the count of failures stays as it is. Otherwise the
    // waits are 2, 4, 8, 16 and then 30 seconds.
    nextConnection_ = Clock_Ms() + (lastHttpStatus == kHttpTooManyRequests ? kRateLimitDelay
                                                                           : backOff(2000, 30'000, signInFailures_));
    return false;
}

void Worker::connect()
{
    if (!signIn())
        return;
    // Commands go over HTTPS meanwhile, so the status is 1 even without a socket, and the question
    // comes up again in a minute.
    if (isHttpsOnly_ || Clock_Ms() < pausedUntil_) {
        nextConnection_ = Clock_Ms() + kWithoutSocket;
        state.status = 1;
        return;
    }
    log("klx: Cloudflare opening websocket\n");
    socket_ = std::make_unique<VoiceWs>(std::string(service_) + "/v5/socket", "", 0, "", false, wake);
    // Counts the opening at first; keepSocket() sets it anew when the token goes out, which starts
    // the time limit for getting ready.
    startedAt_ = Clock_Ms();
    nextPing_ = startedAt_ + kPingInterval;
}

void Worker::reconnect()
{
    log("klx: Cloudflare reconnect ready=%d pending=%zu\n", isReady_, pending_.size());
    // A socket that never got ready is not tried again for a minute. One that was ready before it
    // broke may be replaced after half a second.
    if (!isReady_)
        pausedUntil_ = Clock_Ms() + kWithoutSocket;
    if (!isReady_ && isAuthenticated_) { // the service may not like the token
        dropAccess(identity_);
        access_ = Access::kUnknown;
    }
    socket_.reset();
    isReady_ = isAuthenticated_ = false;
    state.status = 0;
    // The maximum keeps a later time that signIn() has set: if renewing the token in keepAlive()
    // met a 429, the minute's wait stands.
    nextConnection_ = std::max(nextConnection_, Clock_Ms() + backOff(500, 8000, socketFailures_));

    // No job is taken for a second, which gives the repeated ones a chance to go out over a new
    // connection.
    resumesAt_ = Clock_Ms() + kRetryDelay;
    repeatPending();
}

// In their old order and before all others: a "leave" must not come after the "create" that followed it.
void Worker::repeatPending()
{
    // Emptied first, since cloudReply() looks into pending_ for later searches and must not find
    // these.
    std::vector<Request> unanswered = std::exchange(pending_, {});
    // Each job goes to the front, so going backwards restores the order: of A and B, B is put back
    // first and then A before it.
    for (auto &[job, sentAt] : unanswered | std::views::reverse) {
        if (job.isRepeated) {
            cloudReply(job, refusal("SIGNALING_UNAVAILABLE"));
            continue;
        }
        job.isRepeated = true;
        // Taken only here, because cloudReply() above takes the same lock.
        const std::lock_guard guard(state.lock);
        state.jobs.push_front(std::move(job));
    }
}

// Returns false when the connection is of no use any more.
bool Worker::keepSocket()
{
    // Asked before reading: if the connection fails in between, the next pass still reads what had
    // arrived. Asked afterwards, those messages would be lost.
    const i32 connection = socket_->state();
    if (connection == WebSocket::kOpen && !isAuthenticated_) {
        sendAuthentication();
        startedAt_ = Clock_Ms();
        log("klx: Cloudflare socket authentication queued\n");
    }
    const bool hasMore = read();
    if (connection == WebSocket::kFailed) // what came before that counts
        return hasMore;
    // Until the token is sent there is no limit here. From then on the service has 12 seconds to
    // say "klx.ready".
    if (!isReady_)
        return !isAuthenticated_ || Clock_Ms() - startedAt_ <= kAnswerLimit;
    return keepAlive() && !isAnswerMissing();
}

// Returns whether there may be more.
bool Worker::read()
{
    for (i32 i = 0; i < kMessagesInAPass; i++) {
        const std::optional<WebSocketMessage> message = socket_->receive();
        if (!message)
            return false;
        if (!message->isBinary)
            hear(message->bytes);
    }
    // Reached only after a full pass of 128 messages, binary ones included, though they are
    // skipped.
    return true;
}

void Worker::sendAuthentication()
{
    std::string message = online::compact({{"op", "authenticate"}, {"access_token", identity_.accessToken}});
    socket_->send(message, false);
    wipe(message);
    isAuthenticated_ = true;
}

void Worker::hear(const std::string &text)
{
    if (isReady_)
        state.status = 1; // also after an inbox was full
    const json message = online::parse(text);
    const auto body = message.find("body");
    if (body == message.end() || !body->is_object())
        return;
    const std::string event = online::text(message, "event");
    log("klx: Cloudflare event=%s consumer=%d serial=%u error=%s\n", event.c_str(),
        message.contains("consumer") ? static_cast<i32>(online::number(message, "consumer")) : -1,
        online::number(message, "serial"), online::text(*body, "error").c_str());
    if (event == "reply") {
        hearReply(message);
        return;
    }
    if (event == "klx.ready") {
        // Set before findRooms() and the next sendNext(), so commands go over the socket from here
        // on.
        isReady_ = true;
        state.status = 1;
        socketFailures_ = 0;
    }
    emitEvent(event, *body);
    if (event == "klx.ready")
        findRooms(); // what was said before doesn't come again
}

void Worker::hearReply(const json &message)
{
    const auto consumer = message.find("consumer"), serial = message.find("serial");
    if (consumer == message.end() || !consumer->is_number_integer() || serial == message.end() ||
        !serial->is_number_unsigned())
        return;
    const auto request = std::ranges::find_if(
        pending_, [&](const Request &sent) { return *consumer == sent.job.consumer && *serial == sent.job.serial; });
    // No match means that the command was already answered here as missing, or that it was put
    // back for another try.
    if (request == pending_.end())
        return;
    const Job job = std::move(request->job);
    // Removed before the reply is handled, or isReplaced() would take this very search for a later
    // one.
    pending_.erase(request);
    // hear() has checked that there is a body; reading a missing key of a const json would be
    // undefined.
    cloudReply(job, message["body"]);
}

bool Worker::keepAlive()
{
    if (Clock_Ms() >= nextPing_) {
        socket_->send("ping", false);
        nextPing_ = Clock_Ms() + kPingInterval;
    }
    // An expired token is renewed on the open socket, which then authenticates again and keeps its
    // pending commands. If that fails, the connection is given up.
    if (Clock_Ms() < identity_.expiresAt)
        return true;
    if (!signIn())
        return false;
    sendAuthentication();
    nextPing_ = Clock_Ms() + kPingInterval;
    return true;
}

// Once, that may be the connection's fault. A command that stays without an answer on the next one, too, gets one here.
bool Worker::isAnswerMissing()
{
    const auto isLate = [](const Request &request) { return Clock_Ms() - request.sentAt > kAnswerLimit; };
    for (;;) {
        const auto late = std::ranges::find_if(pending_, isLate);
        if (late == pending_.end())
            return false;
        // Returning true leads to reconnect(), which puts back all unanswered commands and not
        // just this one.
        if (!late->job.isRepeated)
            return true;
        const Job job = std::move(late->job);
        pending_.erase(late);
        // The search then starts over, since the erasure has invalidated the iterators and others
        // may be late too.
        cloudReply(job, refusal("SIGNALING_UNAVAILABLE"));
    }
}

bool Worker::usesHttps() const
{
    // A new socket gets three seconds before commands go round it. If it opened at 10,000, HTTPS
    // starts at 13,000 unless sockets are off or paused.
    return access_ == Access::kGranted && !identity_.accessToken.empty() &&
           (isHttpsOnly_ || Clock_Ms() < pausedUntil_ || Clock_Ms() - startedAt_ >= kSocketHeadStart);
}

// A departure or a result: nobody else tells the service. Of those that say the same, the newest is enough. The caller
// holds the lock.
bool Worker::outlastsRefusal(const Job &job) const
{
    const auto isSame = [&job](const Job &other) {
        return other.consumer == job.consumer && other.command == job.command && other.payload == job.payload;
    };
    // takeJob() asks while the job is still in the queue, so 1 means itself alone. Of two equal
    // "leave" jobs, the first counts 2 and is answered with an error; the second then counts 1 and
    // waits. With more than 32 jobs queued, none of them waits.
    return outlivesConsumer(job.command) && state.jobs.size() <= kMostJobs / 2 &&
           std::ranges::count_if(state.jobs, isSame) == 1;
}

// Returns whether there was a command. While nobody can sign in, few wait: whoever gave another can tell the player.
bool Worker::sendNext()
{
    // With access refused, jobs are taken too, so that they get their error at once instead of
    // staying unanswered.
    const bool canSend = isReady_ ? pending_.size() < kMostPending : usesHttps() || access_ == Access::kRefused;
    std::optional<Job> job;
    if (canSend && Clock_Ms() >= resumesAt_)
        job = takeJob([this](const Job &next) { return access_ != Access::kRefused || !outlastsRefusal(next); });
    if (job && !isHeldBack(*job)) {
        if (access_ == Access::kRefused)
            cloudReply(*job, refusal("SIGNALING_UNAVAILABLE"));
        else if (!isReady_ || !sendOverSocket(*job))
            sendOverHttps(*job);
    }
    if (!isReady_ && usesHttps() && Clock_Ms() >= nextPoll_)
        findRooms();
    // Also true for a job that was held back, so the next one is looked at without a rest.
    return job.has_value();
}

bool Worker::isHeldBack(Job &job)
{
    // Dropped without a reply, as the consumer that gave it has stopped listening. Departures and
    // results are still sent.
    if (isStale(job) && !outlivesConsumer(job.command))
        return true;
    if (!klxroute::admission(job.command))
        return false;
    if (Update_OnlineRequired()) {
        cloudReply(job, refusal("UPDATE_REQUIRED"));
        return true;
    }
    // Added only to commands that ask for admission, and late, so a repeated job simply gets the
    // same entry again.
    job.payload["_client"] = {{"version", kOwnVersion}, {"capability", kCapability}};
    return false;
}

// Returns false when it is too long for that.
bool Worker::sendOverSocket(Job &job)
{
    const std::string message = online::compact(
        {{"op", job.command}, {"args", job.payload}, {"serial", job.serial}, {"consumer", job.consumer}});
    // The job is still whole here, so the caller can send it over HTTPS instead.
    if (message.size() > WebSocket::kLongestMessage)
        return false;
    socket_->send(message, false);
    log("klx: Cloudflare command=%s consumer=%d serial=%u\n", job.command.c_str(), job.consumer, job.serial);
    // One entry for each consumer and serial, so that hearReply() can't match an older one.
    std::erase_if(pending_,
                  [&](const Request &old) { return old.job.consumer == job.consumer && old.job.serial == job.serial; });
    pending_.push_back({std::move(job), Clock_Ms()});
    return true;
}

void Worker::sendOverHttps(const Job &job)
{
    json answer;
    bool isAnswered = call(job.command, job.payload, answer);
    // Tried once more after dropping the token, since signIn() inside call() then has to get a new
    // one.
    if (!isAnswered && lastHttpStatus == kHttpUnauthorized && online::text(answer, "error") == "AUTH_REQUIRED") {
        dropAccess(identity_);
        isAnswered = call(job.command, job.payload, answer);
    }
    if (!isAnswered)
        state.status = -1;
    if (!isAnswered && state.stopping)
        pending_.push_back({job, Clock_Ms()}); // it may have arrived
    // The sign-in failed during the call. A departure or result goes back to the front without an
    // answer, where outlastsRefusal() decides whether it waits.
    if (!isAnswered && access_ == Access::kRefused && outlivesConsumer(job.command)) {
        const std::lock_guard guard(state.lock);
        state.jobs.push_front(job);
        return;
    }
    // An error object from the service is passed on as it is; without one, the caller gets
    // SIGNALING_UNAVAILABLE.
    cloudReply(job, isAnswered || answer.is_object() ? answer : refusal("SIGNALING_UNAVAILABLE"));
}

bool Worker::call(const std::string &command, const json &payload, json &answer)
{
    // signIn() may fail before http() resets the answer, and an older error in it must not be
    // taken for this call's.
    answer = {};
    if (!signIn() || !http({.path = "/v5/api",
                            .body = {{"op", command}, {"args", payload}},
                            .authorize = true,
                            .host = service_,
                            .bearer = identity_.accessToken,
                            .outlivesClient = outlivesConsumer(command)},
                           answer))
        return false;
    state.status = 1;
    return true;
}

// Without a connection the service can't tell who waits that his room is there.
void Worker::findRooms()
{
    // Set before asking, so that failed polls keep the two-second interval as well.
    nextPoll_ = Clock_Ms() + kPollInterval;
    for (const i32 consumer : {kSignalRooms, kSignalTagTeam}) {
        json room;
        if (!isWaiting_[consumer] || isLeaving(consumer) || !call("get", json::object(), room))
            continue;
        const std::string generation = online::text(room, "generation");
        if (generation.empty())
            continue;
        // Ends the polling for this consumer, so the room is announced once. It is held before the
        // event goes out, so whoever acts on the event finds it held.
        isWaiting_[consumer] = false;
        holdGeneration(generation);
        emit(consumer, {{"event", "klx.room"}, {"body", room}});
    }
}

void Worker::cloudReply(const Job &job, const json &answer)
{
    if (online::text(answer, "error") == "UPDATE_REQUIRED")
        Update_SetOnlineRequired(1);
    if (isStale(job)) {
        // Nobody is left to use the room or the place in the queue that this brought. A serial is
        // used up only if undo() has queued a command with it.
        if (klxroute::admission(job.command) && !isReplaced(job, answer) && undo(job, answer, nextSerial_))
            nextSerial_++;
        return;
    }
    const bool isDone = !answer.contains("error");
    // Runs for errors too: a search that was refused is no longer waiting. keepRoom() doesn't, so
    // a failed "leave" keeps the room.
    keepWaiting(job, answer);
    if (isDone)
        keepRoom(job, answer);
    if (isDone && job.command == "presence")
        isPresent_ = online::jsonFlag(answer, "active");
    emitReply(job, service_, answer);
}

// A search that was sent since has taken this one's place in the queue, and a "cancel" now would end it.
bool Worker::isReplaced(const Job &job, const json &answer) const
{
    // An answer with a generation is never replaced: that room exists and has to be left, whatever
    // was asked since.
    return online::text(answer, "generation").empty() && std::ranges::any_of(pending_, [&](const Request &sent) {
               return sent.job.consumer == job.consumer && isQueueing(sent.job.command);
           });
}

void Worker::keepWaiting(const Job &job, const json &answer)
{
    const bool isQueue = isQueueing(job.command);
    // A room ends the waiting whichever command brought it. Commands that neither search nor end
    // one leave the flag alone.
    const bool isEnd = job.command == "cancel" || job.command == "leave" || !online::text(answer, "generation").empty();
    if (job.consumer <= kSignalTagTeam && (isQueue || isEnd))
        isWaiting_[job.consumer] = !isEnd && online::text(answer, "state") == "waiting";
}

void Worker::keepRoom(const Job &job, const json &answer)
{
    const std::string generation = online::text(answer, "generation"), left = online::text(job.payload, "generation");
    if (!generation.empty())
        holdGeneration(generation);
    // A "leave" without a generation means whatever room is held. With one, a late answer about
    // room A doesn't drop room B, which was entered since.
    if (job.command == "leave" && (left.empty() || left == heldGeneration()))
        holdGeneration("");
}

} // namespace

void cloudEntry()
{
    // The worker lives as long as this call, so each start begins without pending commands or old
    // waiting times.
    Worker().run();
}

} // namespace signalling
