// A tournament's bracket, as everybody in the lobby sees it. Whoever loses is out: with n places in the first round
// there are n - 1 matches, numbered round by round, and the last one is the final.
#pragma once

#include "net/lobby/packets.h"

#include <optional>

struct Bracket {
    enum Result : i32 { kUndecided, kBye, kWalkover, kPlayed, kOwnersChoice };
    static constexpr i32 kNone = -1, kNobody = -2; // not yet known; none, so the other side goes on

    struct Entrant {
        u32 member; // id
        PlayerName name;
        bool isOut;      // he has left
        i32 secondsLeft; // that his place is held for him, 0 when it needn't be
    };
    struct Match {
        i32 winner = kNone;
        Result result = kUndecided;
    };

    LobbyView::Tournament state = LobbyView::kNone;
    u32 number = 0; // of those drawn in this lobby
    u32 seed = 0;
    i32 size = 0; // places in the first round: 2, 4, 8, 16 or 32
    i32 entrantCount = 0;
    Entrant entrants[kLobbyEntrants] = {};
    i32 slots[kLobbyEntrants] = {}; // the first round's entrants in their order, kNone for a bye
    Match matches[kLobbyEntrants - 1] = {};
    i32 next = kNone, current = kNone, undecided = kNone; // matches; the last one waits for the owner's choice
    i32 champion = kNone;

    i32 side(i32 match, i32 side) const; // the entrant there, kNone or kNobody
    bool hasLost(i32 entrant) const;
    bool isSmall() const { return size <= SmallBracketField::kEntrants; }
};

// Begins a tournament of the entrants. The same seed always gives the same bracket.
void Bracket_Draw(Bracket *bracket, u32 seed);

// Wrong numbers from outside become none; what can't be a bracket is refused.
void Bracket_Write(const Bracket &bracket, SmallBracketField *out);
std::optional<Bracket> Bracket_Read(const SmallBracketField &field);

// The large ones travel apart from the state.
struct BracketNews {
    u32 state; // the number of the state that it belongs to
    i32 capacity;
    Bracket bracket;
};
Datagram Bracket_Write(const BracketNews &news, bool knowsLarge);
std::optional<BracketNews> Bracket_Read(const Datagram &datagram);
