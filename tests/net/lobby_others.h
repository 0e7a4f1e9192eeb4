// A lobby with the test as its other members.
#pragma once

#include "net/link/link.h"
#include "net/lobby/opening.h"
#include "net/lobby/packets.h"
#include "net/lobby/pump.h"
#include "net/lobby_match.h"
#include "net/match/fingerprint.h"
#include "net/match/match.h"
#include "net/match/receive.h"

#include <gtest/gtest.h>

#include <list>

// Plays the other side of a lobby over real UDP sockets on the loopback address, in the same
// process as the game under test. What an Other sends goes to the port of sSock and waits there
// until work() or play() lets the game read it; the game's answers then wait in the Other's own
// socket until a test takes them. Both helpers move the clock forward before they read, so that
// each call also costs time. enterMatch() needs a match that has just been started, because it
// takes the socket left in sNext, and endMatch() leads back to the lobby.
inline constexpr u32 kHere = 0x7F000001;

// Somebody else's game.
class Other {
public:
    // Port 0 lets the system pick a free port, so that many of these can be open at once.
    Other() { socket_.open(0); }

    NetAddress address() const { return {kHere, socket_.port()}; }
    void send(const void *data, u32 length) const { socket_.send(data, length, {kHere, sSock.port()}); }

    template <class Record>
    void send(const Record &record) const
    {
        send(&record, sizeof(record));
    }

    std::optional<Datagram> takeNext() const
    {
        Datagram datagram;
        const bool isThere = socket_.receive(&datagram) == UdpSocket::Arrival::kTaken;
        return isThere ? std::optional(datagram) : std::nullopt;
    }

    // The newest of its kind that has come; what came before it is gone.
    std::optional<Datagram> take(u32 type) const
    {
        // Reads the queue to its end and drops packets of other types too, so whoever wants two
        // types from one queue has to take them in separate steps.
        std::optional<Datagram> last;
        while (const auto datagram = takeNext())
            if (Packet_Type(*datagram) == type)
                last = datagram;
        return last;
    }

    template <class Record>
    std::optional<Record> take() const
    {
        const auto datagram = take(Record::kType);
        return datagram ? std::optional(Packet_Read<Record>(*datagram)) : std::nullopt;
    }

private:
    UdpSocket socket_;
};

// Has this game's own versions and fingerprint, so that it is good unless a test spoils it. The
// nonce comes back in the answer; a different one stands for a game started anew.
inline GreetingPacket greeting(const char *name, u32 nonce = 5)
{
    auto packet = Packet_New<GreetingPacket>();
    packet.lobbyVersion = kLobbyVersion;
    packet.version = kNetVersion;
    packet.dataMark = GreetingPacket::kDataMark;
    u64 mine = 0;
    fprint_mine(&mine);
    packet.fingerprint = mine;
    packet.nonce = nonce;
    packet.name = Name_Field(PlayerName(name));
    packet.longClashes = GreetingPacket::kLongClashes;
    packet.tournaments = GreetingPacket::kTournaments;
    packet.largeTournaments = GreetingPacket::kLargeTournaments;
    return packet;
}

inline void work()
{
    Clock_Forward(60 * kNsPerMs);
    Lobby_Pump();
}

inline LobbyView look()
{
    LobbyView view;
    Port_LobbyView(&view);
    return view;
}

// The match that the owner has just started, as if his session had begun.
inline void enterMatch()
{
    sSock = std::move(sNext.socket);
    sNext.hasBeenHandedOver = false;
    sMode = kSpectator;
    sNet.end = kGoesOn;
}

// During a match receive() reads the socket, not the lobby's pump. With 0 it reads what has come
// and no time passes.
inline void play(u64 milliseconds)
{
    Clock_Forward(milliseconds * kNsPerMs);
    receive();
}

inline void endMatch()
{
    sMode = kOffline;
    Lobby_SessionEnded(false);
    work();
}

class LobbyOwnerTest : public testing::Test {
protected:
    LobbyOwnerTest() { Opening_Make({}); }

    Other &join(const char *name)
    {
        Other &other = others_.emplace_back();
        other.send(greeting(name));
        work();
        return other;
    }

    // Counts the owner too, and pumps first, which takes 60 ms.
    static i32 countSeats()
    {
        work();
        const LobbyView view = look();
        return static_cast<i32>(std::ranges::count(view.isTaken, 1));
    }

    // A list, because the references that join() returns must outlive later additions.
    std::list<Other> others_;
};
