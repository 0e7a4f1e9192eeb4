/*
 * Sends JSON requests to the services over HTTPS and keeps the player signed in to them. Each
 * request passes through http(), which leaves its outcome in lastHttpStatus and sMayBeDone; both
 * describe the latest request alone, so they must be read before another is sent. The two sign-in
 * functions use the access token while it lasts, then spend the refresh token, and turn to a new
 * account last. The worker's sign-in first tries to bring over an account from the database
 * projects, which switches activeProject for a while.
 */
#include "online/signalling/requests.h"

#include "online/route_policy.h"
#include "online/services.h"
#include "online/signalling/identity.h"
#include "online/signalling/state.h"
#include "platform/http.h"

#include <algorithm>
#include <utility>

namespace signalling {

namespace {

constexpr std::size_t kLongestRequest = 20'000;
constexpr i64 kLongestAnswer = 65'536;

constexpr const char *kWorkerSlot = "cloudflare-v5";

bool sMayBeDone; // the last request reached the service, which hasn't refused it

// When the client closes, requests end at once, but for few that get a moment. A renewal does: with its answer cut off,
// the old token would be used up and the new one lost, and with them the account.
bool goesOn(bool getsAMoment)
{
    // Milliseconds after stoppedAt: with a stop at 10,000, a renewal under way may go on while the
    // clock is below 13,000.
    constexpr u64 kPatience = 3000;
    return !state.stopping || (getsAMoment && Clock_Ms() < state.stoppedAt + kPatience);
}

HttpRequest prepared(const ServiceRequest &request)
{
    const klxroute::Endpoint project = klxroute::endpoints(activeProject);
    // A renewal is known by the token in its body, so renew() sets no flag for it.
    const bool getsAMoment = request.outlivesClient || request.body.contains("refresh_token");
    HttpRequest http = {.url = (request.host ? request.host : project.base) + request.path,
                        .headers = {"Content-Type: application/json"},
                        .body = online::compact(request.body),
                        .agent = "Klexane signaling",
                        .connectLimit = request.quick ? 700 : 10'000,
                        .silenceLimit = request.quick ? 900 : 20'000,
                        .sizeLimit = kLongestAnswer,
                        .goesOn = [getsAMoment](i64) { return goesOn(getsAMoment); }};
    if (!request.host)
        http.headers.push_back(std::string("apikey: ") + project.key);
    // Has to stay the last header, since http() wipes the last one when the request is over.
    if (request.authorize)
        http.headers.push_back("Authorization: Bearer " +
                               (request.bearer.empty() ? identities[activeProject].accessToken : request.bearer));
    return http;
}

bool askWorker(const char *path, const json &body, json &answer)
{
    return http({.path = path, .body = body, .host = Service_Address(Service::kOnlineWorker)}, answer);
}

void markRenewal(Identity &identity, bool isLost)
{
    if (std::exchange(identity.isRenewalLost, isLost) != isLost)
        saveIdentityFor(identity);
}

// With its refresh token. It counts as lost before it is sent, since the game may end before the answer comes. Whoever
// stores the new token ends that.
bool renew(Identity &identity, const char *path, const char *host, json &answer)
{
    // An earlier doubt survives a refusal: if a previous renewal's answer got lost, a 4xx now
    // doesn't settle what became of that one.
    const bool wasLost = identity.isRenewalLost;
    markRenewal(identity, true);
    if (http({.path = path, .body = {{"refresh_token", identity.refreshToken}}, .host = host}, answer))
        return true;
    // Without earlier doubt, a 4xx or a request that never left clears the mark; a 500 or an
    // answer cut off after sending keeps it.
    markRenewal(identity, wasLost || sMayBeDone);
    return false;
}

// A null host means the active project's address, so the identity must be that of activeProject.
bool refresh(Identity &identity, json &answer)
{
    return renew(identity, "/auth/v1/token?grant_type=refresh_token", nullptr, answer);
}

bool signUp(json &answer)
{
    return http({.path = "/auth/v1/signup", .body = {{"data", {{"client", "Klexane"}}}}}, answer);
}

bool isUnknownToken(const json &answer)
{
    const std::string error = online::text(answer, "error_code");
    return error == "refresh_token_not_found" || error == "refresh_token_already_used";
}

bool hasAccess(const Identity &identity)
{
    return !identity.accessToken.empty() && Clock_Ms() < identity.expiresAt;
}

// In milliseconds. Ends a minute before the service says, which it does in seconds.
u64 lifetimeOf(const json &answer)
{
    constexpr u64 kUnknown = 240, kLeast = 60, kMost = 3540, kEarly = 60;
    const auto seconds = answer.find("expires_in");
    // A negative, fractional or missing value counts as unknown and gives 240 seconds.
    if (seconds == answer.end() || !seconds->is_number_unsigned())
        return kUnknown * 1000;
    // Raising the value to 60 before subtracting keeps the unsigned result from wrapping. 3600
    // gives 3540 seconds; 30 gives 0, which is then raised to 60.
    return std::clamp(std::max(seconds->get<u64>(), kEarly) - kEarly, kLeast, kMost) * 1000;
}

// kNoAccount leaves the way open for a new account, kRefused counts as an account that can't be
// used, and kFailed ends the attempt so that a later one can try again.
enum class CarryOver { kNoAccount, kRefused, kFailed, kSignedIn };

// A player who has an account with the database service keeps it with the worker service. Changes the active project.
CarryOver carryOver(i32 project)
{
    activeProject = project;
    Identity &old = identities[project];
    const Identity &worker = identities[kWorkerIdentity];
    if (!identitySlot() || old.refreshToken.empty())
        return CarryOver::kNoAccount;
    json answer;
    if (!refresh(old, answer)) {
        const bool isGone = isUnknownToken(answer) || online::text(answer, "error_code") == "session_not_found";
        // The renewal whose answer got lost used up this token, so the account is out of reach and
        // must not stand in the way of a new one.
        if (isGone && old.isRenewalLost)
            return CarryOver::kNoAccount;
        return isGone ? CarryOver::kRefused : CarryOver::kFailed;
    }
    const std::string access = online::text(answer, "access_token"), next = online::text(answer, "refresh_token");
    if (access.empty() || next.empty())
        return CarryOver::kFailed;
    // Saved before the exchange: the token just sent is used up, and if the exchange fails, the
    // next attempt needs this one.
    old.accessToken = access;
    old.refreshToken = next;
    old.isRenewalLost = false;
    saveIdentityFor(old);

    // A worker account that is already known must stay the same. Another user is turned away
    // before the exchange, and checked again in its answer before that is stored.
    const bool hadAccount = !worker.refreshToken.empty() && !worker.userId.empty();
    if (hadAccount && userOf(answer) != worker.userId)
        return CarryOver::kRefused;
    const json exchange = {{"access_token", access}, {"source", klxroute::endpoints(project).name}};
    if (!askWorker("/v5/auth/exchange", exchange, answer) || (hadAccount && userOf(answer) != worker.userId))
        return CarryOver::kFailed;
    return cloudStoreSession(answer) ? CarryOver::kSignedIn : CarryOver::kFailed;
}

// Only who has never had an account gets a new one, and who can't get into his own any more.
bool signInAnew()
{
    const Identity &worker = identities[kWorkerIdentity];
    bool hadAccount = !worker.refreshToken.empty();
    const i32 project = activeProject;
    // A failure in either project ends the search, or a passing network error could lead to a
    // second account. activeProject is put back after each try.
    for (const i32 each : {1, 0}) {
        const CarryOver result = carryOver(each);
        activeProject = project;
        if (result == CarryOver::kFailed || result == CarryOver::kSignedIn)
            return result == CarryOver::kSignedIn;
        hadAccount |= result == CarryOver::kRefused;
    }
    json answer;
    return (!hadAccount || worker.isRenewalLost) && askWorker("/v5/auth/start", json::object(), answer) &&
           cloudStoreSession(answer);
}

} // namespace

i32 lastHttpStatus;

bool http(const ServiceRequest &request, json &answer)
{
    lastHttpStatus = 0;
    sMayBeDone = false;
    answer = {};
    HttpRequest sent = prepared(request);
    // Nothing is sent then, and lastHttpStatus stays 0. A renewal can't begin either once the
    // client is closing; goesOn() gives its moment to one under way.
    if ((state.stopping && !request.outlivesClient) || sent.body->size() > kLongestRequest ||
        !sent.url.starts_with("https://"))
        return false;
    HttpAnswer got = Http_Ask(sent);
    if (got.outcome == HttpAnswer::kComplete) {
        lastHttpStatus = got.status;
        answer = online::parse(got.body);
    }
    // Only a 4xx proves that the service didn't act. After a 503 or no answer at all, a request
    // that was sent may still have taken effect.
    const bool isRefused = lastHttpStatus >= 400 && lastHttpStatus <= 499;
    sMayBeDone = got.wasSent && !isRefused;
    wipe(*sent.body);
    wipe(sent.headers.back());
    wipe(got.body);
    return lastHttpStatus >= 200 && lastHttpStatus <= 299 && !answer.is_discarded();
}

bool authenticate()
{
    Identity &identity = identities[activeProject];
    if (hasAccess(identity))
        return true;
    if (!identitySlot())
        return false;
    json answer;
    const bool isKnown = !identity.refreshToken.empty();
    bool isSignedIn = isKnown ? refresh(identity, answer) : signUp(answer);
    // Only a token that the service no longer knows is given up for a new account. After other
    // failures it stays for the next attempt.
    if (!isSignedIn && isKnown && isUnknownToken(answer)) {
        wipe(identity.refreshToken);
        isSignedIn = signUp(answer);
    }
    return isSignedIn && storeSession(identity, answer, lifetimeOf(answer));
}

bool cloudAuthenticate()
{
    Identity &identity = identities[kWorkerIdentity];
    if (hasAccess(identity))
        return true;
    if (identity.path.empty() && !identitySlotFor(identity, kWorkerSlot))
        return false;
    if (identity.refreshToken.empty())
        return signInAnew();
    json answer;
    if (renew(identity, "/v5/auth/refresh", Service_Address(Service::kOnlineWorker), answer))
        return cloudStoreSession(answer);
    // Other failures, such as no network, keep the account and are left to the caller to retry.
    if (lastHttpStatus != 401 || online::text(answer, "error") != "AUTH_REQUIRED")
        return false;
    dropAccess(identity);
    return signInAnew();
}

} // namespace signalling
