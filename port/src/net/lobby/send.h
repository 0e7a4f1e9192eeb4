// Sending in the lobby: only while it has the socket, and only to somebody.
#pragma once

#include "net/link/link.h"

inline constexpr i32 kSurely = 3; // for what is said once and isn't answered

template <class Record>
void Lobby_Send(const Record &record, NetAddress to, i32 times = 1, u32 length = sizeof(Record))
{
    for (i32 i = 0; i < times && to && sSock.isOpen(); i++)
        NetIo_Send(&record, length, to);
}
