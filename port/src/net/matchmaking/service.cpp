/*
 * Posts JSON questions to the matchmaking service and reads its answers. A question goes out
 * signed with the corrected time where a signature can be made; if the service refuses that time
 * and tells its own, the clock is learned and the question asked once more. The readers parse the
 * answer anew at each call and find a field at any depth, and a missing field or one of the wrong
 * type counts as no value. What was refused becomes a text for the player by way of the table. The
 * clock's offset is shared by the threads that post, hence atomic.
 */
#include "net/matchmaking/service.h"

#include "core/environment.h"
#include "core/version.h"
#include "net/matchmaking/signing.h"
#include "online/json.h"
#include "online/services.h"
#include "platform/http.h"
#include "platform/process.h"
#include "text/cut.h"

#include <atomic>
#include <ctime>

using online::json;

namespace {

constexpr i64 kLongestAnswer = 32'767;
constexpr const char *kClockIsWrong = "This computer's clock is wrong: set its date and time, then try again.";

std::atomic<i64> sClockOffset; // the service's time less this machine's, in seconds

// A field wherever it stands, the outermost first. Null: there is none.
const json *find(const json &answer, const char *field)
{
    if (const auto own = answer.find(field); own != answer.end())
        return &*own;
    // Below the top it goes depth first: in {"a":{"b":{"min":1}},"c":{"min":2}} it finds 1. The
    // pointer leads into the parsed answer, so the caller must keep that alive.
    for (const json &inner : answer)
        if (const json *const found = inner.is_structured() ? find(inner, field) : nullptr)
            return found;
    return nullptr;
}

// For a machine on which the library doesn't get through.
std::string postWithProgram(const std::string &url, const std::string &body, const std::vector<std::string> &headers)
{
    ProcessSetup curl = {.arguments = {"curl", "-s", "-m", "12", "-X", "POST", url, "-d", body}};
    // curl wants an -H of its own before each header.
    for (const std::string &header : headers)
        curl.arguments.insert(curl.arguments.end(), {"-H", header});
    // The process gets 15 seconds against curl's own 12, so curl normally gives up by itself
    // first.
    return Process_Run(curl, 15'000, kLongestAnswer).output;
}

std::string postOnce(const char *operation, const std::string &body)
{
    // A service address must be set, since null can't be joined to the path. The signature covers
    // the path without the host.
    const std::string path = std::string("/v1/") + operation, url = Match_ServiceAddress() + path;
    // Taken once, because the signature and the time header must agree.
    const i64 time = std::time(nullptr) + sClockOffset;
    std::vector<std::string> headers;
    if (const auto signature = Sign_Request("POST", path, kRelease, time, body))
        headers = {"X-KLW-Release: " + std::to_string(kRelease), "X-KLW-Time: " + std::to_string(time),
                   "X-KLW-Sign: " + *signature};
    if (!Port_GetEnv("KLW_MATCH_CURL")) {
        HttpRequest request = {.url = url,
                               .headers = headers,
                               .body = body,
                               .connectLimit = 8000,
                               .silenceLimit = 12'000,
                               .totalLimit = 30'000,
                               .sizeLimit = kLongestAnswer};
        request.headers.insert(request.headers.begin(), "Content-Type: application/json");
        // Any body counts as the answer, refusals included, as they are read later. Only an empty
        // one leads on to the program, which then posts the question again.
        if (const HttpAnswer answer = Http_Ask(request); !answer.body.empty())
            return answer.body;
    }
    return Url_IsHttp(url) ? postWithProgram(url, body, headers) : "";
}

bool refusesTheClock(const std::string &answer)
{
    // Without a key the request wasn't signed, so a corrected clock couldn't help. The texts are
    // compared raw and match only without a space after the colon.
    return Sign_HasKey() && Json_Has(answer, "\"build key\"") && Json_Has(answer, "\"why\":\"time\"");
}

// The first row that an answer holds and that has a text for the question.
constexpr struct {
    // Looked for anywhere in the raw answer, so a narrow sign must stand before a broad one. The
    // empty sign of the last row is found in every answer, so that row must stay last.
    const char *sign;
    // Indexed by MatchQuestion. Null passes the question on to later rows: {"error":"full"} has no
    // text for the second column under "full" and gets the one under "error".
    const char *texts[4];
} kRefusals[] = {
    {"no lobbies",
     {"The matchmaking service does not take lobbies yet. A lobby by address (a port) still works.", nullptr, nullptr,
      nullptr}},
    {"\"old\"",
     {"Update available. Online servers are unreachable until you update.",
      "Update available. Online servers are unreachable until you update.",
      "Update available. Online servers are unreachable until you update.",
      "Update available. Online servers are unreachable until you update."}},
    {"\"build key\"",
     {"Room codes need an official release of the game. Playing by address still works.",
      "Quick match needs an official release of the game.",
      "Room codes need an official release of the game. Playing by address still works.",
      "Room codes need an official release of the game. Watching by address still works."}},
    {"version",
     {nullptr, nullptr, "The host's game is a different version: both players need the same release.",
      "The host's game is a different version: watching needs the same release as the host's."}},
    {"full",
     {nullptr, nullptr, "Someone has already joined that room.",
      "Too many have asked to watch that room in the last two minutes; try again soon."}},
    {"no room",
     {nullptr, nullptr, "No room with that code (codes last ten minutes).",
      "No room with that code, or the matchmaking service does not take spectators yet. (Codes last ten minutes; a "
      "host on 0.1.38.7 or older gives its room up when the match begins.)"}},
    {"busy",
     {"Too many rooms from this address; try again in a few minutes.",
      "Too many searches from this address; try again in a few minutes.",
      "Too many wrong codes from this address, or too many joining that lobby at once; try again soon.",
      "Too many wrong codes from this address; try again in an hour."}},
    {"bad request", {nullptr, "The matchmaking service does not know quick match yet.", nullptr, nullptr}},
    {"error",
     {nullptr, "The matchmaking service does not know quick match yet.", nullptr,
      "The matchmaking service does not take spectators yet. Watching by address still works."}},
    {"",
     {"The matchmaking service gave no room.", "The matchmaking service gave no answer.",
      "The matchmaking service gave no answer.", "The matchmaking service gave no answer."}},
};

} // namespace

// Null, not an empty text, says that there is no service; callers choose the rooms by it.
const char *Match_ServiceAddress()
{
    const char *const address = Service_Address(Service::kMatchmaking);
    return *address ? address : nullptr;
}

void clock_learn(const std::string &answer)
{
    constexpr i64 kPlausible = 1'000'000'000;
    // A missing or implausibly small time leaves the offset alone. A machine 60 seconds behind
    // gets 60, which postOnce adds to its own time.
    if (const i64 now = Json_Number(answer, "now").value_or(0); now > kPlausible)
        sClockOffset = now - std::time(nullptr);
}

std::string http_post(const char *operation, const std::string &body)
{
    const std::string answer = postOnce(operation, body);
    if (!refusesTheClock(answer) || !Json_Number(answer, "now"))
        return answer;
    clock_learn(answer);
    // There is no third try. If the time is refused again, that answer goes back, and
    // Match_Refusal blames the clock.
    return postOnce(operation, body);
}

// A plain search in the text, without parsing: quotes and spaces must match exactly.
bool Json_Has(const std::string &answer, const char *text)
{
    return answer.find(text) != answer.npos;
}

std::string json_str(const std::string &answer, const char *field, std::size_t longest)
{
    const json whole = online::parse(answer);
    const json *const found = find(whole, field);
    const std::string text = found && found->is_string() ? found->get<std::string>() : "";
    // A text that is too long is dropped whole rather than cut, and looks to the caller like a
    // missing one.
    return text.size() <= longest ? text : "";
}

std::optional<i64> Json_Number(const std::string &answer, const char *field)
{
    const json whole = online::parse(answer);
    const json *const found = find(whole, field);
    // Only whole numbers count; 12.0 or "12" gives nothing.
    return found && found->is_number_integer() ? std::optional(found->get<i64>()) : std::nullopt;
}

bool json_peer(const std::string &answer, MatchState *out)
{
    const json whole = online::parse(answer);
    const json *const peer = find(whole, "peer");
    // Without a peer the state stays untouched. With one, name and count are overwritten even if
    // no address is usable and the result is false.
    if (!peer)
        return false;
    const std::string name = online::text(*peer, "name");
    Text_Copy(out->peerName, sizeof(out->peerName), name.size() < sizeof(out->peerName) ? name : "");
    out->peerAddressCount = 0;
    for (const json &address : online::list(*peer, "addrs")) {
        const std::string text = address.is_string() ? address.get<std::string>() : "";
        // The first unusable address ends the list instead of being skipped, and those before it
        // stay. 63 letters still fit beside the closing zero, 64 don't.
        if (text.empty() || text.size() >= sizeof(out->peerAddresses[0]) ||
            out->peerAddressCount == MatchState::kMostAddresses)
            break;
        Text_Copy(out->peerAddresses[out->peerAddressCount++], sizeof(out->peerAddresses[0]), text);
    }
    return out->peerAddressCount > 0;
}

// Nothing means that the answer held no usable list, while an empty list means that nobody is
// there.
std::optional<std::vector<MatchWatcher>> json_watchers(const std::string &answer)
{
    const json whole = online::parse(answer);
    const json *const list = find(whole, "watchers");
    if (!list || !list->is_array())
        return std::nullopt;
    std::vector<MatchWatcher> watchers;
    for (const json &addresses : *list) {
        // Each entry is itself a list of addresses, and all of them go into one flat list.
        for (const json &address : addresses) {
            MatchWatcher watcher;
            const std::string text = address.is_string() ? address.get<std::string>() : "";
            // One address that is too long voids the whole list, even when it stands behind the
            // last one that would be kept.
            if (text.size() >= sizeof(watcher.text))
                return std::nullopt;
            Text_Copy(watcher.text, sizeof(watcher.text), text);
            if (watchers.size() < kMostMatchWatchers)
                watchers.push_back(watcher);
        }
    }
    return watchers;
}

std::string Match_Refusal(MatchQuestion question, const std::string &answer)
{
    if (answer.empty())
        return "The matchmaking service could not be reached (is the network up?).";
    if (refusesTheClock(answer))
        return kClockIsWrong;
    // Rows without a text for this question are passed over even when their sign is there.
    for (const auto &refusal : kRefusals) {
        if (refusal.texts[question] && Json_Has(answer, refusal.sign))
            return refusal.texts[question];
    }
    return "";
}
