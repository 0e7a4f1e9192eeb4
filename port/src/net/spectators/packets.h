// What those who watch a match and those who send it say to each other.
#pragma once

#include "net/packets.h"

inline constexpr u32 kMostSpectators = 6;

// Why somebody may not watch.
enum class WatchRefusal : u32 {
    kNone = 0,
    kOtherVersion, // and whatever isn't known here
    kOtherData,
    kFull,
    kNotAllowed,
    kNotFromMenus,
    kNotTheHost,
    kOfLobby,
};

#pragma pack(push, 1)

struct WatchPacket {
    static constexpr PacketType kType = kPacketWatch;
    static constexpr u32 kLeast = 48; // without the flags
    static constexpr u32 kOnlyAsks = 1;
    PacketHeader header;
    u32 one;
    u32 version;
    u32 fingerprintMark; // 0 when it isn't known
    u64 fingerprint;
    NameField name;
    u32 flags;
};
static_assert(sizeof(WatchPacket) == 52);

// Three answers with one number: to wait, to come in, or why not.
template <PacketType type>
struct WatchAnswerPacket {
    static constexpr PacketType kType = type;
    PacketHeader header;
    u32 value;
};
using WatchWaitPacket = WatchAnswerPacket<kPacketWatchWait>;
using WatchSeatPacket = WatchAnswerPacket<kPacketWatchSeat>;
using WatchRefusalPacket = WatchAnswerPacket<kPacketWatchRefusal>;

struct WatchSetupPacket {
    static constexpr PacketType kType = kPacketWatchSetup;
    PacketHeader header;
    u32 one;
    u32 version;
    u32 delay;
    u32 rules;
    u32 seed;
    OptionsWord options[2];
    u32 unused36;
    u32 blanks; // that the host has
    NameField names[2];
};
static_assert(sizeof(WatchSetupPacket) == 84);

struct WatchNote {
    u32 blank;
    u64 check;
};

struct WatchDataPacket {
    static constexpr PacketType kType = kPacketWatchData;
    static constexpr u32 kMostStream = 1150, kMostNotes = 16;
    PacketHeader header;
    u32 first; // blank
    u32 count;
    u32 blanks; // that the host has
    u32 noteCount;
    u32 streamLength;
    u32 unused28;
    u8 content[kMostStream + kMostNotes * sizeof(WatchNote)]; // the stream and behind it the notes
};
static_assert(offsetof(WatchDataPacket, content) == 32);

struct WatchTakenPacket {
    static constexpr PacketType kType = kPacketWatchTaken;
    PacketHeader header;
    u32 blanks; // that the spectator has
    u32 hasGap; // he needs what comes after them again
};

struct WatchLeavingPacket {
    static constexpr PacketType kType = kPacketWatchLeaving;
    PacketHeader header;
};

struct WatchersPacket {
    static constexpr PacketType kType = kPacketWatchers;
    PacketHeader header;
    u32 count;
    NameField names[kMostSpectators]; // only as many as there are
};

#pragma pack(pop)
