/*
 * Runs a search on its own thread and shares what it finds through one board under one lock.
 * Match_Begin resets the board and starts the thread, which first finds this machine's addresses
 * and then turns to the service or, without one, to the rooms. The search writes through publish,
 * which refuses once its loan of the socket has ended, so an old search can't overwrite the board
 * of a newer one. The game thread's functions take the lock themselves, to copy results or to
 * leave wishes.
 */
#include "net/matchmaking/search.h"

#include "net/matchmaking/service.h"
#include "peer/voice.h"
#include "platform/thread.h"
#include "text/cut.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <mutex>

namespace {

constexpr u64 kBusyNotice = 80; // milliseconds, until the game thread has seen it

// Never destroyed, since a search may outlive main.
std::mutex &boardLock()
{
    static std::mutex &lock = *new std::mutex;
    return lock;
}

// Callers hold boardLock for as long as they use the reference.
MatchBoard &board()
{
    static MatchBoard &one = *new MatchBoard;
    return one;
}

// Names go into texts for the service as they are.
std::string plainName(const char *name)
{
    constexpr std::size_t kLongest = 19;
    std::string plain;
    for (const char *letter = name ? name : ""; *letter && plain.size() < kLongest; letter++) {
        // Other letters are left out, not replaced. A quote or a backslash would otherwise end or
        // bend the JSON text that the name goes into. The cast matters, since isalnum isn't
        // defined for negative values.
        if (std::isalnum(static_cast<u8>(*letter)) || std::strchr(" -._", *letter))
            plain += *letter;
    }
    return plain.empty() ? "Player" : plain;
}

// Typed codes may hold spaces or dashes: "ab-12 cd" becomes "AB12CD". Null gives an empty code.
std::string plainCode(const char *code)
{
    constexpr std::size_t kLongest = 6;
    std::string plain;
    for (const char *letter = code ? code : ""; *letter && plain.size() < kLongest; letter++) {
        if (std::isalnum(static_cast<u8>(*letter)))
            plain += static_cast<char>(std::toupper(static_cast<u8>(*letter)));
    }
    return plain;
}

void run(Search &search)
{
    search.own = OwnAddresses_Find(search.socket, search.port);
    const std::string seen = search.own.seen ? search.own.seen->text() : "";
    // Finding the addresses can take seconds, so the search may have been cancelled meanwhile.
    const bool isWanted = search.publish(
        [&](MatchBoard &board) { Text_Copy(board.state.publicAddress, sizeof(board.state.publicAddress), seen); });
    if (!isWanted)
        return;
    if (search.own.list().empty())
        search.fail("This computer's address could not be found (no network?).");
    else
        Match_ServiceAddress() ? Search_InService(search) : Search_InRooms(search);
}

} // namespace

// The change runs with the lock held. It must not publish or call a Match function that takes the
// lock, or the thread would wait for itself.
bool Search::publish(const std::function<void(MatchBoard &board)> &change) const
{
    const std::lock_guard guard(boardLock());
    if (isStale())
        return false;
    change(board());
    return true;
}

void Search::fail(const std::string &message) const
{
    publish([&](MatchBoard &board) {
        board.state.state = MatchState::kFailed;
        Text_Copy(board.state.message, sizeof(board.state.message), message);
    });
}

void Search::showWatchers(const std::vector<MatchWatcher> &watchers) const
{
    const auto text = [](const MatchWatcher &watcher) { return std::string_view(watcher.text); };
    publish([&](MatchBoard &board) {
        // An unchanged list leaves the counter alone, so the counter tells a reader whether there
        // is anything new.
        if (std::ranges::equal(board.watchers, watchers, {}, text, text))
            return;
        board.watchers = watchers;
        board.watcherChanges++;
    });
}

// Looks about every 10 ms, so an ended loan or new work is noticed within about that time. A stale
// search gets false even when the time is up or there is work.
bool Search::pause(u64 milliseconds, const std::function<bool()> &hasWork) const
{
    const Stopwatch waited;
    while (!isStale() && !waited.reached(milliseconds) && !hasWork())
        Clock_Sleep(10);
    return !isStale();
}

Search::BusySocket::BusySocket(const Search &search) : search_(search)
{
    // The flag goes up first and the wait follows, so that the game thread is off the socket
    // before the search talks through it.
    search.publish([](MatchBoard &board) { board.isSocketBusy = true; });
    search.pause(kBusyNotice);
}

Search::BusySocket::~BusySocket()
{
    // For a stale search this does nothing, but Match_Begin and Match_Cancel lower the flag
    // themselves.
    search_.publish([](MatchBoard &board) { board.isSocketBusy = false; });
}

void Match_Begin(MatchMode mode, const UdpSocket &socket, u16 port, const char *code, const char *name, u32 version)
{
    // The thread goes on after this function has returned, so it holds a share of the search.
    const auto search = std::make_shared<Search>(Search{.mode = mode,
                                                        .port = port,
                                                        .version = version,
                                                        .code = plainCode(code),
                                                        .queue = mode == kMatchQuick ? code : "",
                                                        .name = plainName(name),
                                                        .socket = SocketLoan(socket),
                                                        .age = {},
                                                        .own = {}});
    // The watcher counter goes on rather than back to 0, so that a reader notices the emptied
    // list. Area and the wish for watchers outlast the search.
    search->publish([](MatchBoard &board) {
        board.state = {};
        board.state.state = MatchState::kSearching;
        board.isSocketBusy = false;
        board.watchers.clear();
        board.watcherChanges++;
        board.relayWish = MatchBoard::kNone;
    });
    if (!Thread_Start("klw-match", [search] { run(*search); }))
        search->fail("The matchmaking could not be started.");
}

void Match_Poll(MatchState *out)
{
    const std::lock_guard guard(boardLock());
    *out = board().state;
}

void Match_Cancel()
{
    // The loan must end before the board is set to idle. A change under way finishes before the
    // lock is free, and later ones are refused, so none can replace the idle state.
    SocketLoan::end();
    PortVoice_Leave(kDuelVoice,
                    VoiceEnd::kOfRoom); // at once: the search may be waiting for somebody, and leaves its room later
    const std::lock_guard guard(boardLock());
    board().state.state = MatchState::kIdle;
    board().isSocketBusy = false;
}

i32 Match_SocketBusy()
{
    const std::lock_guard guard(boardLock());
    return board().isSocketBusy;
}

void Match_Watch(i32 areWanted)
{
    const std::lock_guard guard(boardLock());
    board().wantsWatchers = areWanted;
}

// With room for 10 and 12 on the list, the first 10 are copied and 10 is returned.
i32 Match_Watchers(MatchWatcher *out, i32 room, i32 *change)
{
    const std::lock_guard guard(boardLock());
    const i32 count = std::min(room, static_cast<i32>(board().watchers.size()));
    std::copy_n(board().watchers.begin(), count, out);
    *change = board().watcherChanges;
    return count;
}

void Match_Area(const char *area)
{
    constexpr std::size_t kLongest = 7;
    const std::lock_guard guard(boardLock());
    board().area = std::string(area && *area ? area : "auto").substr(0, kLongest);
}

void Match_RelayAsk()
{
    const std::lock_guard guard(boardLock());
    // Asking again while a wish is open or taken adds nothing.
    if (Match_ServiceAddress() && board().relayWish == MatchBoard::kNone)
        board().relayWish = MatchBoard::kWished;
}

i32 Match_RelayGen()
{
    const std::lock_guard guard(boardLock());
    return board().relaysForWish;
}
