// All the versions by which copies of this program and its services know each other.
#pragma once

#include "platform/types.h"

// Every release raises these three together. The second is what this program is called in reports, by services and by
// the updater; the matchmaking service compares the last one and tells older copies to update.
#define KLEXANE_MAIN_VERSION "0.1.39"
#define KLEXANE_VERSION KLEXANE_MAIN_VERSION ".6-R3"
inline constexpr i32 kRelease = 139;

// Raise it with every change after which the same input makes another fight: from the first release on, copies that
// compute differently must not play together, neither in matches nor in rooms. Raise kNetVersion with it: their players
// would read that their discs differ.
inline constexpr u64 kBattleVersion = 0x4B4C58'57393302;

// Raise them when what travels between copies changes its form: in matches and lobbies, and in rooms for teams. Parts
// of it have versions of their own: kLobbyVersion in net/lobby/packets.h, and kVersion in peer/tag/direct/control.cpp
// and in peer/tag/p2p/host.cpp.
inline constexpr u32 kNetVersion = 0x4B4C5814;
inline constexpr u32 kTagMagic = 0x54540009; // kBuildName ends with it

inline constexpr char kOwnVersion[] = KLEXANE_VERSION;
inline constexpr char kBuildName[] = "KLX-v" KLEXANE_VERSION "|KLX-W93-Rev2|54540009";
