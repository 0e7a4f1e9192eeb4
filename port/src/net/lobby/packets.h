// What the copies in a lobby send each other. The owner's packets go to every member, the members' only to the owner.
#pragma once

#include "net/lobby.h"
#include "net/packets.h"

#include <array>

enum LobbyPacketType : u32 {
    kPacketGreeting = kPacketFirstOfLobby, // by whoever wants to come in
    kPacketRefusal,
    kPacketState, // to members, and the first answer to a greeting
    kPacketAlive,
    kPacketGo,
    kPacketMatchOver,
    kPacketGoodbye,
    kPacketClosed,
    kPacketMemberChat,
    kPacketOwnerChat,
    kPacketLobbyHere, // to strangers who expected a match
    kPacketToken,
    kPacketBracket,                 // from the owner, outside matches
    kPacketRouted = kPacketBracket, // between players who don't reach each other, through the owner
};
static_assert(kPacketRouted == static_cast<u32>(kPacketLastOfLobby));

inline constexpr u32 kLobbyVersion = 4;

constexpr u32 fourLetters(const char (&letters)[5])
{
    u32 word = 0;
    for (i32 i = 0; i < 4; i++)
        word |= static_cast<u32>(letters[i]) << 8 * i;
    return word;
}

#pragma pack(push, 1)

// Both numbers in the order of the network.
struct AddressField {
    u8 ip[4];
    u8 port[2];
    u8 unused[2];

    operator NetAddress() const
    {
        return {static_cast<u32>(ip[0]) << 24 | static_cast<u32>(ip[1]) << 16 | static_cast<u32>(ip[2]) << 8 | ip[3],
                static_cast<u16>(port[0] << 8 | port[1])};
    }
};

inline AddressField Address_Field(NetAddress address)
{
    const auto byte = [](u32 value, i32 shift) { return static_cast<u8>(value >> shift); };
    return {{byte(address.ip, 24), byte(address.ip, 16), byte(address.ip, 8), byte(address.ip, 0)},
            {byte(address.port, 8), byte(address.port, 0)},
            {}};
}

// Lets the entrant of a tournament back into his place.
struct RejoinToken {
    u32 tournament; // 0: none
    std::array<u8, 16> bytes;
    bool operator==(const RejoinToken &) const = default;
};

struct GreetingPacket {
    static constexpr LobbyPacketType kType = kPacketGreeting;
    static constexpr u32 kDataMark = fourLetters("FPR1");
    static constexpr u32 kLongClashes = fourLetters("CLS1"), kTournaments = fourLetters("TUR1"),
                         kLargeTournaments = fourLetters("TUR2");
    PacketHeader header;
    u32 lobbyVersion;
    u32 version;
    u32 dataMark; // 0 when the fingerprint isn't known
    u64 fingerprint;
    u32 nonce;
    AddressField publicAddress; // as the matchmaking service sees the sender, if it does
    NameField name;
    RejoinToken token; // older releases end before this field, or between the next ones
    u32 longClashes, tournaments, largeTournaments;
};
static_assert(sizeof(GreetingPacket) == 92);

enum class LobbyRefusal : u32 { kNone, kOtherVersion, kOtherData, kFull };

struct RefusalPacket {
    static constexpr LobbyPacketType kType = kPacketRefusal;
    PacketHeader header;
    LobbyRefusal reason;
    u32 nonce; // the greeting's
};
static_assert(sizeof(RefusalPacket) == 16);

inline constexpr i32 kLobbyNoteRoom = 96, kLobbyCodeRoom = 8, kLobbyChatRoom = 160;

// A bracket of up to eight entrants. Numbers of entrants and matches are -1 for none.
struct SmallBracketField {
    static constexpr i32 kEntrants = 8;
    u8 isTournament, state, size, entrants;
    u32 number, seed;
    i8 next, champion, current;
    u8 capacity;
    u32 members[kEntrants];
    NameField names[kEntrants];
    i8 slots[kEntrants];
    i8 winners[kEntrants - 1];
    u8 results[kEntrants - 1];
    u8 whoIsOut; // a bit for each entrant
    u8 unused[5];
    u8 secondsLeft[kEntrants];
    i8 undecided;
    u8 unusedToo[3];
};

struct StatePacket {
    static constexpr LobbyPacketType kType = kPacketState;
    static constexpr i32 kFirstSeats = 8;
    enum Flag : u8 { kLongClashes = 1, kAutomaticRollback = 2 };
    PacketHeader header;
    u32 number;
    u32 member; // the receiver's id
    u32 owner;
    u32 isMatchOn;
    u32 match;
    u8 mode, time;
    u16 speed;
    u8 rollback, delay, flags, unused;
    u32 noteNumber;
    struct {
        u32 member, isReady;
    } seats[kFirstSeats];
    NameField names[kFirstSeats];
    char note[kLobbyNoteRoom];
    char code[kLobbyCodeRoom];
    u32 nonce; // from the receiver's greeting
    SmallBracketField bracket;
    u32 places; // from here on only in tournaments
    struct {
        u32 member, isReady;
        NameField name;
    } moreSeats[kLobbySeats - kFirstSeats];

    static constexpr u32 length(i32 seats)
    {
        constexpr u32 kShort = offsetof(StatePacket, places), kLong = offsetof(StatePacket, moreSeats);
        const auto more = static_cast<u32>(seats - kFirstSeats);
        return more ? kLong + more * static_cast<u32>(sizeof(moreSeats[0])) : kShort;
    }
};
static_assert(StatePacket::length(8) == 620 && StatePacket::length(22) == 1016 && sizeof(StatePacket) == 1352);

struct AlivePacket {
    static constexpr LobbyPacketType kType = kPacketAlive;
    PacketHeader header;
    u32 member;
    u32 state; // the last one's number
    u32 isReady;
    u32 lastGo, match; // the last match that he was sent to, and the one that he is in; 0 none
    u32 isConnected;
    u32 resultMatch; // older releases end before this field
    u32 result;      // LobbyResult
};
static_assert(sizeof(AlivePacket) == 40);

struct GoPacket {
    static constexpr LobbyPacketType kType = kPacketGo;
    PacketHeader header;
    u32 match;
    u32 role; // NetMode
    u32 rules;
    i32 window, delay;         // as Port_NetOptions takes them
    AddressField addresses[4]; // player 1's and player 2's, each as the owner sees him and as he says himself
    u32 rival;                 // his id, when both players are members
};
static_assert(sizeof(GoPacket) == 64);

struct MatchOverPacket {
    static constexpr LobbyPacketType kType = kPacketMatchOver;
    PacketHeader header;
    u32 match;
    char note[kLobbyNoteRoom];
};

struct GoodbyePacket {
    static constexpr LobbyPacketType kType = kPacketGoodbye;
    PacketHeader header;
    u32 member;
};

struct ClosedPacket {
    static constexpr LobbyPacketType kType = kPacketClosed;
    enum Reason : u32 { kByOwner = 1, kRemoved, kLost }; // older releases take the last one for the first
    PacketHeader header;
    Reason reason;
    char text[kLobbyNoteRoom];
};
static_assert(sizeof(ClosedPacket) == 108);

struct MemberChatPacket {
    static constexpr LobbyPacketType kType = kPacketMemberChat;
    PacketHeader header;
    u32 member;
    u32 number; // from 1 on
    u32 length;
    char text[kLobbyChatRoom]; // only as much as there is
};
static_assert(offsetof(MemberChatPacket, text) == 20);

struct OwnerChatPacket {
    static constexpr LobbyPacketType kType = kPacketOwnerChat;
    PacketHeader header;
    u32 number;
    u32 length;
    NameField name;
    char text[kLobbyChatRoom];
};
static_assert(offsetof(OwnerChatPacket, text) == 36);

struct LobbyHerePacket {
    static constexpr LobbyPacketType kType = kPacketLobbyHere;
    PacketHeader header;
    u32 lobbyVersion;
};

struct TokenPacket {
    static constexpr LobbyPacketType kType = kPacketToken;
    enum Kind : u32 { kKeep = 1, kForget };
    PacketHeader header;
    u32 tournament;
    Kind kind;
    u32 entrant;
    std::array<u8, 16> token;
    char code[kLobbyCodeRoom];
};
static_assert(sizeof(TokenPacket) == 44);

template <i32 entrants>
struct BracketPacket {
    static constexpr LobbyPacketType kType = kPacketBracket;
    PacketHeader header;
    u32 state; // the number of the state that it belongs to
    u32 number, seed;
    u8 tournamentState, size, entrantCount, unused;
    i8 next, champion, current, undecided;
    u32 capacity;
    struct {
        u32 member;
        NameField name;
        u8 isOut, secondsLeft;
    } rows[entrants];
    i8 slots[kLobbyEntrants];
    struct {
        i8 winner;
        u8 result;
    } matches[kLobbyEntrants - 1];
};
static_assert(sizeof(BracketPacket<22>) == 698 && sizeof(BracketPacket<32>) == 958);

struct RoutedPacket {
    static constexpr LobbyPacketType kType = kPacketRouted;
    static constexpr u32 kRoom = 2048;
    PacketHeader header;
    u32 match;
    u32 from, to; // ids
    u8 packet[kRoom];
};
static_assert(offsetof(RoutedPacket, packet) == 20);

#pragma pack(pop)
