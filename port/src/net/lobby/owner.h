// The lobby's owner: who is in it, where they sit, and what they are told.
#pragma once

#include "net/lobby/record.h"
#include "net/lobby/send.h"

#include <span>

inline std::span<LobbyMember> Owner_AllMembers()
{
    return sLobby.owner.members;
}

inline i32 Owner_IndexOf(const LobbyMember &member)
{
    return static_cast<i32>(&member - sLobby.owner.members);
}

LobbyMember *Owner_MemberAt(NetAddress address); // null for strangers
i32 Owner_SeatOf(i32 member);
bool Owner_IsSilent(const LobbyMember &member); // his game only loads, or something has happened to it
bool Owner_IsGone(const LobbyMember &member);   // something has
void Owner_SwapSeats(i32 one, i32 other);

i32 Owner_Entrants();   // the most that everybody's game knows a bracket for
i32 owner_slots();      // the places that this lobby offers now
bool long_beam_clash(); // possible in the next match
void table_make();      // after each change: what all see

void state_send(LobbyMember *to);
void state_all();

// To everybody but the owner himself, and surely.
template <class Record>
void Owner_TellAll(const Record &record, u32 length = sizeof(Record))
{
    for (const LobbyMember &member : Owner_AllMembers())
        Lobby_Send(record, member.address, member.id ? kSurely : 0, length);
}

enum class Hold { kNo, kPlace }; // in a tournament, for who may come back
void member_drop(LobbyMember *member, const char *note, Hold hold = Hold::kNo);
void owner_say(const LobbyMember &member, const std::string &text);

void owner_packet(const Datagram &datagram, u32 type);
void Owner_Tick();
