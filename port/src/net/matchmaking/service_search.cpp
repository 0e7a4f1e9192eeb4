// A search with the matchmaking service: it gives a room with a code, in which one waits for the other.
#include "core/environment.h"
#include "core/version.h"
#include "net/matchmaking/search.h"
#include "net/matchmaking/service.h"
#include "net/relay/allocation.h"
#include "net/relay/log.h"
#include "text/cut.h"
#include "text/format.h"

#include <cstring>
#include <random>

namespace {

constexpr u64 kSecond = 1000;
// Added to the polls of serveMatch and keepLobby, where the room is to go on after a peer was
// found or without waiting for a single one. waitForPeer uses pollBody instead.
constexpr const char *kKeep = ",\"watch\":true,\"keep\":true";

// Which searches come from one and the same program.
const std::string &searcherId()
{
    // Drawn once per run of the program. The string is never destroyed, so a search that is still
    // running at exit can go on using it.
    static const std::string &id = *new std::string([] {
        std::string letters(16, 0);
        std::random_device random;
        for (char &letter : letters)
            letter = static_cast<char>('a' + random() % 26);
        return letters;
    }());
    return id;
}

// Compares the count and the whole array, unused places included, so both states have to start out
// zeroed. The name doesn't count: a new name alone is no news.
bool isSamePeer(const MatchState &one, const MatchState &other)
{
    return one.peerAddressCount == other.peerAddressCount &&
           !std::memcmp(one.peerAddresses, other.peerAddresses, sizeof(one.peerAddresses));
}

// Touches only the peer's fields. Role, code and counters on the board stay as they are.
void copyPeer(const MatchState &from, MatchState *to)
{
    std::memcpy(to->peerName, from.peerName, sizeof(to->peerName));
    std::memcpy(to->peerAddresses, from.peerAddresses, sizeof(to->peerAddresses));
    to->peerAddressCount = from.peerAddressCount;
}

class ServiceSearch {
public:
    explicit ServiceSearch(const Search &search) : search_(search) {}

    void run();

private:
    // kStale: the search no longer counts. kNobody: the time is over or the room is gone.
    // kMatched: somebody came into this room. kJoined: this side went into somebody else's, and
    // followPeer has already run.
    enum class Wait { kStale, kNobody, kMatched, kJoined };

    bool quick();
    void host();
    void join();
    void refuse(MatchQuestion question, const std::string &answer) { search_.fail(Match_Refusal(question, answer)); }

    std::string quickBody(const std::string &more) const;
    std::string roomBody(const std::string &more = "") const;
    std::string pollBody() const;
    std::string poll(const std::string &body) const;

    bool takeRoom(const std::string &answer);
    bool openRoom(const std::string &answer);
    Wait waitForPeer();
    std::optional<Wait> askQuicklyAgain();
    void noteWidening(const std::string &answer) const;
    void serveMatch();
    void keepLobby();
    void takeWish();
    // One relay per search is enough, so this turns false once takeRelay has succeeded.
    bool needsRelay() const { return relay_.empty() && !Port_GetEnv("KLW_NO_RELAY"); }
    bool takeRelay(const std::string &answer, const char *occasion);
    void tellRelay() const;

    bool meet(const std::string &answer, i32 role);
    void followPeer();

    // Only a reference: the Search has to outlive this object.
    const Search &search_;
    std::string code_, key_; // of the room
    // Outlasts the room: a later round of quick() announces the same address to its new room.
    std::string relay_;      // this side's address there
    i32 quickRequests_ = 0;
    i64 again_ = 0; // seconds after which a quick search asks once more
    Stopwatch asked_;
    // As meet() last read it. followPeer compares later answers with it.
    MatchState peer_ = {};
};

void ServiceSearch::run()
{
    if (search_.mode == kMatchQuick) {
        // Each round asks anew and may open another room, while relay_ and quickRequests_ carry
        // over.
        while (quick()) {
        }
    } else if (search_.mode == kMatchHost || search_.mode == kMatchLobby) {
        host();
    } else {
        join();
    }
}

// Returns true when nobody came for so long that the search begins anew.
bool ServiceSearch::quick()
{
    const std::string answer = http_post("quick", quickBody(relay_.empty() ? "" : ",\"relay\":false"));
    quickRequests_++;
    asked_.restart();
    // An answer that says "join" but has no usable peer falls through to the refusal below, since
    // it doesn't say "host" either.
    if (Json_Has(answer, "\"role\":\"join\"") && meet(answer, MatchState::kJoins)) {
        followPeer();
        return false;
    }
    if (!Json_Has(answer, "\"role\":\"host\"") || !takeRoom(answer)) {
        refuse(kAskQuick, answer);
        return false;
    }
    // Without the field it is 0, and waitForPeer never asks again.
    again_ = Json_Number(answer, "again").value_or(0);
    noteWidening(answer);
    if (!openRoom(answer))
        return false;
    // serveMatch leaves the room itself. After kJoined nothing may be left here, because code_ and
    // key_ are by then those of the other's room.
    const Wait outcome = waitForPeer();
    if (outcome == Wait::kMatched)
        serveMatch();
    else if (outcome != Wait::kJoined)
        http_post("leave", roomBody());
    return outcome == Wait::kNobody;
}

void ServiceSearch::host()
{
    const bool isLobby = search_.mode == kMatchLobby;
    const std::string answer = http_post(
        "host", Text_Format("{\"v\":%u,\"rel\":%d,\"name\":\"%s\",\"addrs\":[%s]%s}", search_.version, kRelease,
                            search_.name.c_str(), search_.own.list().c_str(), isLobby ? ",\"lobby\":true" : ""));
    if (!takeRoom(answer))
        return refuse(kAskHost, answer);
    if (!openRoom(answer))
        return;
    if (isLobby)
        return keepLobby();
    // Only kStale gets to the default: again_ stays 0 for a host, so the wait can't end with
    // kJoined.
    switch (waitForPeer()) {
    case Wait::kMatched:
        return serveMatch();
    case Wait::kNobody:
        return search_.fail("Nobody joined: the room code has run out. Host again for a new one.");
    default:
        http_post("leave", roomBody());
    }
}

void ServiceSearch::join()
{
    const bool watches = search_.mode == kMatchWatch;
    const std::string answer = http_post(
        watches ? "watch" : "join",
        Text_Format("{\"v\":%u,\"rel\":%d,\"lobby\":1,\"code\":\"%s\",\"name\":\"%s\",\"addrs\":[%s]}", search_.version,
                    kRelease, search_.code.c_str(), search_.name.c_str(), search_.own.list().c_str()));
    // Set here because meet() takes a code from the answer only for kJoins. followPeer needs it
    // for its polls.
    code_ = search_.code;
    // The role 0 keeps the one on the board, while the key is still taken from the answer.
    if (!meet(answer, 0))
        refuse(watches ? kAskWatch : kAskJoin, answer);
    else if (!watches || Json_Has(answer, "\"lobby\":true"))
        followPeer();
}

// What is in "more" goes in front of the closing brace, so it must be empty or start with a comma.
// "waited" is in whole seconds: 7900 ms are sent as 7.
std::string ServiceSearch::quickBody(const std::string &more) const
{
    return Text_Format("{\"v\":%u,\"rel\":%d,\"name\":\"%s\",\"addrs\":[%s],\"queue\":\"%s\",\"who\":\"%s\","
                       "\"waited\":%d,\"area\":\"%s\"%s}",
                       search_.version, kRelease, search_.name.c_str(), search_.own.list().c_str(),
                       search_.queue.c_str(), searcherId().c_str(), static_cast<i32>(search_.age.ms() / kSecond),
                       search_.read(&MatchBoard::area).c_str(), more.c_str());
}

std::string ServiceSearch::roomBody(const std::string &more) const
{
    return Text_Format("{\"code\":\"%s\",\"key\":\"%s\"%s}", code_.c_str(), key_.c_str(), more.c_str());
}

// Reads the wish each time, so a change during the wait shows in the next poll.
std::string ServiceSearch::pollBody() const
{
    return roomBody(search_.read(&MatchBoard::wantsWatchers) ? ",\"watch\":true" : "");
}

// Also shows the watchers that the answer lists. An answer without a list leaves those shown
// before.
std::string ServiceSearch::poll(const std::string &body) const
{
    const std::string answer = http_post("poll", body);
    if (const auto watchers = json_watchers(answer))
        search_.showWatchers(*watchers);
    return answer;
}

bool ServiceSearch::takeRoom(const std::string &answer)
{
    // One less than the field, for the closing zero. A longer code comes back empty and so counts
    // as no room at all, rather than being cut to a wrong one.
    code_ = json_str(answer, "code", sizeof(MatchState::code) - 1);
    key_ = json_str(answer, "key", 127);
    return !code_.empty() && !key_.empty();
}

// Others may come in from now on. Returns false when the search is stale.
bool ServiceSearch::openRoom(const std::string &answer)
{
    // A relay from an earlier round is unknown to the new room and has to be announced there. A
    // new one is announced by takeRelay itself.
    if (relay_.empty())
        takeRelay(answer, "");
    else
        tellRelay();
    const bool isOpen = search_.publish([this](MatchBoard &board) {
        Text_Copy(board.state.code, sizeof(board.state.code), code_);
        board.state.role = MatchState::kHosts;
        board.state.state = MatchState::kWaiting;
        board.state.quickRequests = quickRequests_;
    });
    // Otherwise others could still come into a room where nobody waits any more.
    if (!isOpen)
        http_post("leave", roomBody());
    return isOpen;
}

ServiceSearch::Wait ServiceSearch::waitForPeer()
{
    // 30 rounds of 2 seconds make 60, the other 135 of 4 seconds make 540: 600 in all, not
    // counting the time that the requests take.
    constexpr i32 kRounds = 165, kShortRounds = 30; // together ten minutes
    for (i32 round = 0; round < kRounds; round++) {
        if (!search_.pause((round < kShortRounds ? 2 : 4) * kSecond))
            return Wait::kStale;
        // Only looked at between pauses, so with 20 the question goes out up to a round after the
        // 20 seconds.
        if (again_ > 0 && asked_.reached(again_ * kSecond)) {
            if (const std::optional<Wait> outcome = askQuicklyAgain())
                return *outcome;
        }
        const std::string answer = poll(pollBody());
        // Checked before "no room", so an answer with a peer always wins.
        if (meet(answer, MatchState::kHosts))
            return Wait::kMatched;
        if (Json_Has(answer, "no room"))
            return Wait::kNobody;
    }
    return Wait::kNobody;
}

// Somebody else may have opened a room in the meantime. Nothing when the wait goes on.
std::optional<ServiceSearch::Wait> ServiceSearch::askQuicklyAgain()
{
    asked_.restart();
    // Names the room in which this side already waits. It stays open unless the answer leads
    // elsewhere.
    const std::string answer =
        http_post("quick", quickBody(Text_Format(",\"code\":\"%s\",\"key\":\"%s\"", code_.c_str(), key_.c_str())));
    noteWidening(answer);
    // From here on code_ and key_ are those of the other's room.
    if (Json_Has(answer, "\"role\":\"join\"") && meet(answer, MatchState::kJoins)) {
        followPeer();
        return Wait::kJoined;
    }
    // Only this error ends the wait. An empty answer, as after a failed request, lets it go on.
    return Json_Has(answer, "\"error\":\"no room\"") ? std::optional(Wait::kNobody) : std::nullopt;
}

void ServiceSearch::noteWidening(const std::string &answer) const
{
    // Without the field the board keeps its last value.
    if (const std::optional<i64> widen = Json_Number(answer, "widen"))
        search_.publish([&](MatchBoard &board) { board.state.widen = static_cast<i32>(*widen); });
}

// The other has the addresses. A relay is only asked for when they don't seem to be enough, and the room stays until he
// has had time to learn of it.
void ServiceSearch::serveMatch()
{
    // The direct ways get 4 seconds first, or 200 ms when only relays are wanted. If the search
    // goes stale meanwhile, no relay is asked for.
    if (needsRelay() && search_.pause(Port_GetEnv("KLW_RELAY_ONLY") ? 200 : 4 * kSecond)) {
        if (takeRelay(http_post("relay", pollBody()), "asked for when the direct ways stayed silent: "))
            search_.publish([](MatchBoard &board) { board.state.relaysAdded++; });
        // Covers the joiner's polls in followPeer, which take about 23 seconds. It may end early
        // when watchers are wanted, since the loop below then keeps the room.
        search_.pause(25 * kSecond, [this] { return search_.read(&MatchBoard::wantsWatchers); });
    }
    while (search_.read(&MatchBoard::wantsWatchers) && search_.pause(5 * kSecond)) {
        // The room is already gone, so there is nothing to leave.
        if (Json_Has(poll(roomBody(kKeep)), "no room"))
            return;
    }
    http_post("leave", pollBody());
}

void ServiceSearch::keepLobby()
{
    const auto isWished = [this] { return search_.read(&MatchBoard::relayWish) == MatchBoard::kWished; };
    // The first pause is short so that the first poll comes soon; all later ones are 4 seconds
    // unless a wish cuts them short. A stale search ends the loop, and the room is left.
    for (u64 wait = 100; search_.pause(wait, isWished); wait = 4 * kSecond) {
        if (isWished())
            takeWish();
        else if (Json_Has(poll(roomBody(kKeep)), "no room"))
            return search_.fail("The lobby's room code has run out (the matchmaking service no longer knows it). "
                                "Members by address can still come.");
    }
    http_post("leave", roomBody());
}

void ServiceSearch::takeWish()
{
    // Taken before the slow request: a wish left standing would cut each following pause short,
    // and one made in the meantime would be lost if this came afterwards.
    search_.publish([](MatchBoard &board) { board.relayWish = MatchBoard::kTaken; });
    if (needsRelay() && takeRelay(http_post("relay", roomBody()), "the lobby asked for one: "))
        search_.publish([](MatchBoard &board) { board.relaysForWish++; });
}

// With what the service has given for it. True when this side has an address there now.
bool ServiceSearch::takeRelay(const std::string &answer, const char *occasion)
{
    const bool isGiven = Json_Has(answer, "\"turn\"");
    // Gives, for example, "relay: the lobby asked for one: the service gave access". An answer
    // that mentions neither isn't logged.
    if (isGiven || Json_Has(answer, "noRelay"))
        Relay_Log("relay: %sthe service %s%s\n", occasion, isGiven ? "gave access" : "gave no access: ",
                  isGiven ? "" : json_str(answer, "noRelay", 127).c_str());
    const RelayAccess access = {json_str(answer, "server", 127), json_str(answer, "username", 159),
                                json_str(answer, "credential", 159)};
    if (!needsRelay() || access.server.empty() || access.user.empty() || access.password.empty())
        return false;
    // Lives until the return, so it spans the allocation as well as the request in tellRelay.
    const Search::BusySocket busy(search_);
    const std::shared_ptr<Relay> room = Relay_Allocate(search_.socket, access);
    // The board isn't changed. publish() serves as the gate here: the room is finished only if the
    // search isn't stale.
    if (!room || !search_.publish([&](MatchBoard &) { Relay_FinishRoom(room); }))
        return false;
    relay_ = Relay_Address(*room).text();
    tellRelay();
    return true;
}

void ServiceSearch::tellRelay() const
{
    // Sends the direct addresses again along with the relay's. The "relay=" in front is what
    // followPeer looks for on the other side.
    http_post("addrs",
              roomBody(Text_Format(",\"addrs\":[%s,\"relay=%s\"]", search_.own.list().c_str(), relay_.c_str())));
}

// False when the answer has nobody. A role of 0 leaves it as it is.
bool ServiceSearch::meet(const std::string &answer, i32 role)
{
    // True means that the answer had a peer, not that the search still counts. A stale one is
    // noticed at the next pause.
    if (!json_peer(answer, &peer_))
        return false;
    if (role == MatchState::kJoins)
        code_ = json_str(answer, "code", sizeof(MatchState::code) - 1);
    // A host keeps the key of his own room. For the others a missing key becomes empty, and
    // followPeer then returns at once.
    key_ = role == MatchState::kHosts ? key_ : json_str(answer, "key", 127);
    search_.publish([&](MatchBoard &board) {
        copyPeer(peer_, &board.state);
        board.state.role = role ? role : board.state.role;
        board.state.isLobby = Json_Has(answer, "\"lobby\":true");
        Text_Copy(board.state.region, sizeof(board.state.region),
                  json_str(answer, "region", sizeof(board.state.region) - 1));
        board.state.state = MatchState::kFound;
    });
    return true;
}

// Whoever joins learns for a while whether the other has got a relay.
void ServiceSearch::followPeer()
{
    // One pause of 3 seconds and ten of 2: 23 seconds at most, plus the requests.
    constexpr i32 kPolls = 11;
    if (key_.empty() || code_.empty())
        return;
    for (i32 i = 0; i < kPolls && search_.pause((i ? 2 : 3) * kSecond); i++) {
        const std::string answer = poll(roomBody());
        MatchState news = {};
        if (Json_Has(answer, "no room"))
            return;
        // Goes on polling until the answer has a relay and differs from what meet() published.
        if (!json_peer(answer, &news) || !Json_Has(answer, "relay=") || isSamePeer(news, peer_))
            continue;
        // One change is all that is followed. The counter tells the board's readers that the
        // addresses are new.
        search_.publish([&](MatchBoard &board) {
            copyPeer(news, &board.state);
            board.state.peerChanges++;
        });
        return;
    }
}

} // namespace

void Search_InService(const Search &search)
{
    // Runs on the caller's thread and returns only when the search is over.
    ServiceSearch(search).run();
}
