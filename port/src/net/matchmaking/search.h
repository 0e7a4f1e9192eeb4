// One search, on its thread, and the board on which it leaves what the game thread copies.
#pragma once

#include "core/timing.h"
#include "net/matchmaking.h"
#include "net/matchmaking/own_addresses.h"

#include <functional>

struct MatchBoard {
    enum RelayWish : i32 { kNone, kWished, kTaken };

    MatchState state = {};
    bool isSocketBusy = false;
    std::vector<MatchWatcher> watchers;
    i32 watcherChanges = 0;

    // What the game thread wants.
    bool wantsWatchers = false;
    std::string area = "auto";
    RelayWish relayWish = kNone;
    i32 relaysForWish = 0;
};

// It becomes stale once its loan of the socket has ended. Then it may still say goodbye to the service, but changes
// nothing here any more.
struct Search {
    MatchMode mode;
    u16 port;
    u32 version;
    std::string code, queue, name;
    SocketLoan socket;
    Stopwatch age;
    OwnAddresses own;

    bool isStale() const { return socket.hasEnded(); }

    // Returns false, without having done it, when the search is stale.
    bool publish(const std::function<void(MatchBoard &board)> &change) const;
    void fail(const std::string &message) const;
    void showWatchers(const std::vector<MatchWatcher> &watchers) const;

    template <typename Value>
    Value read(Value MatchBoard::*field) const
    {
        Value value = {};
        publish([&](const MatchBoard &board) { value = board.*field; });
        return value;
    }

    // Returns false when the search is stale. It ends early when there is something to do.
    bool pause(
        u64 milliseconds, const std::function<bool()> &hasWork = [] { return false; }) const;

    // While this lives, the game thread leaves the socket alone.
    class BusySocket {
    public:
        explicit BusySocket(const Search &search);
        ~BusySocket();

    private:
        const Search &search_;
    };
};

// The two ways to find others: by the matchmaking service, and in the rooms of the online service.
void Search_InService(const Search &search);
void Search_InRooms(const Search &search);
