// What copies of the game send each other: datagrams that each hold one packed record, integers in the order of x86.
//
// A datagram is bytes from anybody. Packet_Read makes a record of it, and nothing else looks into it.
#pragma once

#include "core/input/pad_record.h"
#include "core/version.h"
#include "platform/udp_socket.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

enum PacketType : u32 {
    kPacketHello = 1, // joiner to host, until an answer comes
    kPacketAnswer,
    kPacketInputs,
    kPacketBye,
    kPacketProbe, // the host measures the round trip
    kPacketProbeReply,
    kPacketConfig, // the host's last word on delay and rollback
    kPacketConfigTaken,
    kPacketPunch, // opens a way through the sender's router
    kPacketChat,
    kPacketArrival, // at the character select
    kPacketFingerprint,
    kPacketVoiceKey,

    kPacketWatch = 20, // a spectator's hello
    kPacketWatchWait,
    kPacketWatchRefusal,
    kPacketWatchSetup,
    kPacketWatchData,
    kPacketWatchTaken,
    kPacketWatchLeaving,
    kPacketWatchers, // their names
    kPacketWatchSeat,

    kPacketFirstOfLobby = 30,
    kPacketLastOfLobby = 42,
};

inline constexpr u32 kPacketMagic = 0x4E574C4B; // "KLWN"

inline bool Text_IsControl(char c)
{
    return static_cast<u8>(c) < ' ' || c == 127;
}

// Texts of others may hold anything, and the player's screen and log show them.
inline std::string Packet_Text(const char *text, size_t room)
{
    std::string clean(text, strnlen(text, room));
    std::ranges::replace_if(clean, Text_IsControl, '?');
    return clean;
}

// A player's name: at most 19 characters.
struct PlayerName {
    char text[20] = {};

    PlayerName() = default;
    explicit PlayerName(std::string_view name) { name.copy(text, sizeof(text) - 1); }
    bool isEmpty() const { return !text[0]; }
    bool operator==(const PlayerName &) const = default;
};

// The same as it travels. Who sends it may have left out its end.
struct NameField {
    char bytes[20];

    operator PlayerName() const { return PlayerName(Packet_Text(bytes, sizeof(bytes))); }
};

inline NameField Name_Field(const PlayerName &name)
{
    NameField field;
    std::memcpy(field.bytes, name.text, sizeof(field.bytes));
    return field;
}

// Words whose upper half says that they are there.
template <u32 tag>
struct TaggedWord {
    u32 word;

    static TaggedWord of(u32 low) { return {tag << 16 | low}; }
    bool isThere() const { return word >> 16 == tag; }
    u32 low() const { return isThere() ? word & 0xFFFF : 0; }
};
using OptionsWord = TaggedWord<0x4F50>;   // bits 0-7 the camera type, 8-15 the screen shake
using AbilitiesWord = TaggedWord<0x4341>; // NetAbility

enum NetAbility : u32 {
    kKnows120Percent = 1,
    kKnowsSpeed = 2,
    kAdaptsTiming = 4,
    kRequeuesRanked = 8,
};

// Why somebody leaves, as four letters.
enum class ByeReason : u32 {
    kNone = 0,
    kLost = 0x54534F4C, // contact with the other
    kLeft = 0x5446454C,
    kQuit = 0x54495551, // the program was closed
    kApart = 0x41504152,
};

#pragma pack(push, 1)

struct PacketHeader {
    u32 magic;
    u32 type;
};

struct HelloPacket {
    static constexpr PacketType kType = kPacketHello;
    PacketHeader header;
    u32 version;
    NameField name;
    OptionsWord options;
    AbilitiesWord abilities;
};
static_assert(sizeof(HelloPacket) == 40);

// Asks only whether a game with the right version is there. It never begins a match.
struct ShortHelloPacket {
    static constexpr PacketType kType = kPacketHello;
    static constexpr u32 kMark = 0x4C4F4231;
    PacketHeader header;
    u32 version;
    u32 mark;
};
static_assert(sizeof(ShortHelloPacket) == 16);

// What the host has decided.
struct MatchTerms {
    u32 delay;
    u32 window;
    u32 version;
    u32 rules;
    NameField name;
    OptionsWord options;
    u32 seed;
};

struct AnswerPacket {
    static constexpr PacketType kType = kPacketAnswer;
    PacketHeader header;
    MatchTerms terms;
    AbilitiesWord abilities; // left out when nothing was agreed
};
static_assert(sizeof(AnswerPacket) == 56);

struct ShortAnswerPacket {
    static constexpr PacketType kType = kPacketAnswer;
    PacketHeader header;
    u32 version;
};
static_assert(sizeof(ShortAnswerPacket) == 12);

struct ConfigPacket {
    static constexpr PacketType kType = kPacketConfig;
    PacketHeader header;
    MatchTerms terms;
    i32 medianPing, highPing; // from here on only with adaptive timing
    u32 probes;               // the missed ones from bit 8 on, below them those sent
};
static_assert(sizeof(ConfigPacket) == 64);

inline constexpr u32 kRecordsPerPacket = 16;

struct InputsPacket {
    static constexpr PacketType kType = kPacketInputs;
    PacketHeader header;
    u32 first; // the blank of the first record
    u32 count;
    i32 lead; // the sender's blank less the receiver's blanks that he holds
    u32 clock;
    u32 echo; // the receiver's last clock, and how long ago it came; 0 before that
    u32 echoAge;
    u32 checkBlank; // 0 none
    u64 checkValue;
    PadRecord records[kRecordsPerPacket]; // only as many as there are
};
static_assert(offsetof(InputsPacket, records) == 44);

struct ByePacket {
    static constexpr PacketType kType = kPacketBye;
    PacketHeader header;
    ByeReason reason;
};
static_assert(sizeof(ByePacket) == 12);

struct ProbePacket {
    static constexpr PacketType kType = kPacketProbe;
    PacketHeader header;
    u32 stamp;
};

struct ProbeReplyPacket {
    static constexpr PacketType kType = kPacketProbeReply;
    PacketHeader header;
    u32 stamp;
};

struct ConfigTakenPacket {
    static constexpr PacketType kType = kPacketConfigTaken;
    PacketHeader header;
};

struct PunchPacket {
    static constexpr PacketType kType = kPacketPunch;
    PacketHeader header;
};

struct ChatPacket {
    static constexpr PacketType kType = kPacketChat;
    static constexpr u32 kRoom = 160;
    PacketHeader header;
    u32 number; // from 1 on
    u32 length;
    char text[kRoom]; // only as much as there is
};
static_assert(offsetof(ChatPacket, text) == 16);

struct ArrivalPacket {
    static constexpr PacketType kType = kPacketArrival;
    PacketHeader header;
    u32 blank;
    u32 isReply;
};
static_assert(sizeof(ArrivalPacket) == 16);

struct FingerprintPacket {
    static constexpr PacketType kType = kPacketFingerprint;
    static constexpr u32 kMark = 0x46505231;
    PacketHeader header;
    u32 mark;
    u64 fingerprint;
};
static_assert(sizeof(FingerprintPacket) == 20);

struct VoiceKeyPacket {
    static constexpr PacketType kType = kPacketVoiceKey;
    PacketHeader header;
    u8 key[32];
};
static_assert(sizeof(VoiceKeyPacket) == 40);

#pragma pack(pop)

inline constexpr u32 kShortestPacket = sizeof(PacketHeader);

// 0 for what isn't one of this game's packets.
inline u32 Packet_Type(const Datagram &datagram)
{
    PacketHeader header;
    if (datagram.length < sizeof(header))
        return 0;
    std::memcpy(&header, datagram.bytes, sizeof(header));
    return header.magic == kPacketMagic ? header.type : 0;
}

// Older releases leave out a packet's last fields: what didn't come is 0.
template <class Record>
Record Packet_Read(const Datagram &datagram)
{
    Record record = {};
    std::memcpy(static_cast<void *>(&record), datagram.bytes, std::min<size_t>(datagram.length, sizeof(record)));
    return record;
}

// The row of a table for packets of this type, unless the datagram is shorter than the row's least length.
template <class Handler, std::size_t count>
const Handler *Packet_FindHandler(const Handler (&handlers)[count], const Datagram &datagram, u32 type)
{
    const auto takes = [&](const Handler &handler) { return handler.type == type && datagram.length >= handler.least; };
    const auto *handler = std::ranges::find_if(handlers, takes);
    return handler == std::end(handlers) ? nullptr : handler;
}

// A packet whose other fields are still 0.
template <class Record>
Record Packet_New()
{
    Record record = {};
    record.header = {kPacketMagic, Record::kType};
    return record;
}
