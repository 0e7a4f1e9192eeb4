/*
 * Tells the others that this game leaves or closes the lobby. Farewell_Update copies the own id
 * and the addresses into sFarewell, and Farewell_Say sends from that copy: an owner to all
 * members, a guest to the owner. sLock guards the copy, so the call at the program's end needs
 * nothing of the lobby's lists.
 */
#include "net/lobby/farewell.h"

#include "core/start/exit.h"
#include "net/lobby/notes.h"
#include "net/lobby/owner.h"
#include "net/lobby/send.h"

#include <mutex>

namespace {

struct Farewell {
    u32 ownId = 0; // as a member
    std::vector<NetAddress> others;
};
Farewell sFarewell;
std::mutex sLock;

template <class Record>
void tell(const Record &record, const std::vector<NetAddress> &others)
{
    for (const NetAddress to : others)
        for (i32 i = 0; i < kSurely; i++)
            net_send(&record, sizeof(record), to);
}

void lobby_goodbye()
{
    if (sLobbyRole == LobbyRole::kNone)
        return;
    Farewell_Say();
    Notes_Log("the program ends: %s",
              Lobby_IsOwner() ? "the lobby is closed for everyone" : "this game leaves the lobby");
}

} // namespace

void Farewell_Begin()
{
    Farewell_Update();
    // A static is initialised once, so further lobbies don't register the call again.
    [[maybe_unused]] static const bool isRegistered = (Port_AtExit(lobby_goodbye), true);
}

void Farewell_Update()
{
    Farewell now = {.ownId = sLobby.guest.id, .others = {}};
    if (Lobby_IsGuest() && now.ownId)
        now.others = {sLobby.guest.owner};
    for (const LobbyMember &member : Owner_AllMembers())
        if (Lobby_IsOwner() && member.id && member.address)
            now.others.push_back(member.address);
    // The new list is complete by now, so the lock is held only for the move.
    std::lock_guard lock(sLock);
    sFarewell = std::move(now);
}

void Farewell_Say()
{
    std::lock_guard lock(sLock);
    if (Lobby_IsOwner()) {
        auto packet = Packet_New<ClosedPacket>();
        packet.reason = ClosedPacket::kByOwner;
        tell(packet, sFarewell.others);
    } else {
        auto packet = Packet_New<GoodbyePacket>();
        packet.member = sFarewell.ownId;
        tell(packet, sFarewell.others);
    }
}
