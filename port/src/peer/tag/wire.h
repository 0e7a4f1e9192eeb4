// What the members of a tag-team room and its coordinator send each other: records of 512 bytes, integers in the order
// of x86.
//
// What has come is bytes from anybody. Ttw_Receive makes a TagCommandRecord of them, and std::bit_cast turns that into
// the record that its number names, and back. Their fields are still what the sender likes.
#pragma once

#include "core/version.h"
#include "peer/tag/room.h"

#include <bit>
#include <optional>
#include <string_view>

// Commands from members, besides those that the game gives itself (TagRoomCommand).
enum TagMemberCommand : i32 {
    kTagOpen = 1,
    kTagJoin,
    kTagBeginLoad = 5,
    kTagKeepAlive = 10,
    kTagInput,
    kTagSetTeams = 13,
    kTagSetSlot,
    kTagSetArena,
    kTagChat,
    kTagSyncReport,
    kTagMovePlayer = 19,
    kTagAskVoiceTicket,
    kTagAbilities = 22,
    kTagAskDirectTicket,
    kTagSetBattleRules = 25,
    kTagSetOptions,
};

// From the coordinator.
enum TagFrameNumber : i32 {
    kTagSnapshot = 100,
    kTagInputs,
    kTagVoiceTicket,
    kTagMismatch,
    kTagTransport,
    kTagDirectTicket,
    kTagSharedOptions = 112, // before the snapshot that names them
};

inline constexpr u32 kTagPaced = 0x32534C4B; // "KLS2", also in reports that tell of each fighter

// Most commands need no more than these fields.
struct TagCommandRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    i32 a, b, c = -1;
    u64 value;
    char name[20];
    u8 unused[456];
    u32 serial; // the sender counts his commands; the answer has the same
};

struct TagOpenRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    i32 teamSize;
    i32 time;
    i32 inputDelay;
    u64 fingerprint;
    char name[20];
    u32 fillsSeats;
    u32 difficulty;
    u32 isFreeForAll;
    u32 isQuickMatch;
    u32 battleRules;
    TtOptions options;
    u8 unused[132];
    u32 isListed;
    u8 unused2[4];
    u32 serial;
};
static_assert(offsetof(TagOpenRecord, options) == 72 && offsetof(TagOpenRecord, isListed) == 500);

struct TagJoinRecord {
    static constexpr u32 kLevel = 3; // 1: knows battle rules; 2 and 3: shared options of version 1 and 2

    u32 magic;
    i32 number;
    u32 epoch;
    char code[6];
    u8 unused[6];
    u64 fingerprint;
    char name[20];
    u8 unused2[16];
    u32 level;
    u8 unused3[436];
    u32 serial;
};
static_assert(offsetof(TagJoinRecord, level) == 68);

struct TagChooseRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    i32 character; // -1 withdraws
    i32 costume;
    i32 seat = -1; // the sender's own
    u16 items[kTtItems];
    u8 unused[468];
    u32 serial;
};

struct TagInputCommand {
    u32 magic;
    i32 number;
    u32 epoch;
    u32 frame;
    TagInputRecord input;
    u8 unused[474];
    u32 serial;
};

struct TagChatRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    u32 member; // the coordinator enters who says it
    char text[160];
    u8 unused[332];
    u32 serial;
};

struct TagSyncRecord {
    static constexpr i32 kWords = 10; // for each fighter

    u32 magic;
    i32 number;
    u32 epoch;
    i32 frame;
    u32 hash;
    i32 actors = -1;
    u32 detail; // kTagPaced when `words` are there
    u8 unused[20];
    u32 words[kTtSeats][kWords];
    u8 unused2[60];
    u32 serial;
};
static_assert(offsetof(TagSyncRecord, words) == 48);

struct TagSetOptionsRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    i32 a, b, c = -1;
    TtOptions options;
    u8 unused[188];
    u32 serial;
};

struct TagSeatField {
    u32 member;
    char name[20];
    i32 character;
    i32 costume;
    u32 flags;
    u32 difficulty;
};

struct TagSnapshotRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    u32 recipient; // who learns his own number from it
    i32 result;    // of the command that this answers
    u32 revision;
    u32 host;
    i32 phase;
    i32 teamSize;
    i32 time;
    i32 inputDelay;
    u32 reserved;
    u64 fingerprint;
    u64 loadDigest;
    char code[6];
    u8 unused[2];
    TagSeatField seats[kTtSeats];
    i32 seatCount;
    u32 stage;
    u32 music;
    u32 isArenaChosen;
    u32 seed;
    i32 resultChoice;
    u32 isFreeForAll;
    u32 battleRules;
    u32 optionsHash;
    u32 serial; // 0: nobody asked
};
static_assert(offsetof(TagSnapshotRecord, seats) == 72);

struct TagInputsRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    u32 frame;
    TagInputRecord inputs[kTtSeats];
    u8 unused[296];
    u32 pace;      // kTagPaced when the coordinator doesn't wait for late inputs
    u32 lateSeats; // bit for each that got another input than its own
    u8 unused2[8];
    u32 serial;
};
static_assert(offsetof(TagInputsRecord, pace) == 492);

struct TagTicketRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    i32 a;
    char ticket[64]; // hexadecimal
    u8 unused[428];
    u32 serial;
};

struct TagMismatchRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    i32 frame;
    i32 kind; // TagSyncKind
    i32 streak;
    i32 actor;
    i32 field;
    i32 seatA, seatB;
    u32 valueA, valueB;
    u8 unused[460];
    u32 serial;
};

struct TagTransportRecord {
    static constexpr u32 kPacesInput = 1, kPacedSpeed = 114, kKnowsDirectLinks = 4;

    u32 magic;
    i32 number;
    u32 epoch;
    u32 offers; // kPacesInput
    u32 speed;  // percent
    u8 unused[4];
    u32 isDirect;
    u8 unused2[12];
    u32 directEpoch;
    u32 abilities; // kKnowsDirectLinks
    u8 unused3[460];
    u32 serial;
};
static_assert(offsetof(TagTransportRecord, abilities) == 44);

struct TagSharedOptionsRecord {
    u32 magic;
    i32 number;
    u32 epoch;
    u32 hash;
    u32 revision;
    i32 c = -1;
    u8 rules[484]; // the options, as many words as their version has, and behind them all seats' items
    u32 serial;
};
static_assert(offsetof(TagSharedOptionsRecord, rules) == 24);

// Nothing for what hasn't a record's length. A member takes other magics, too, as an answer that he can't decode.
std::optional<TagCommandRecord> Ttw_Receive(std::string_view bytes);
std::string_view Ttw_Bytes(const TagCommandRecord &record);

// A record whose other fields are still 0, or -1 where that means none.
template <class Record>
Record Ttw_New(i32 number, u32 epoch)
{
    Record record = {};
    record.magic = kTagMagic;
    record.number = number;
    record.epoch = epoch;
    return record;
}
inline TagCommandRecord Ttw_Request(i32 number, u32 epoch)
{
    return Ttw_New<TagCommandRecord>(number, epoch);
}

// Options as they came, once they are checked.
std::optional<TtOptions> Ttw_GetOptions(const TtOptions &sent);

TagCommandRecord Ttw_OptionsSnapshot(const TtRoom &room);
TagCommandRecord Ttw_Snapshot(const TtRoom &room, u32 recipient, TtResult result, std::string_view code);

// What a member learns from a snapshot. Shared options and items come in a record of their own.
struct TagNews {
    TtRoom room;
    u32 recipient;
    i32 result; // 0 or why the command was refused; newer coordinators may know more reasons than TtResult
    char code[7];
    u32 serial;
};
std::optional<TagNews> Ttw_Decode(const TagCommandRecord &record);

// Whether the options were meant for this state of the room, which has them then.
bool Ttw_ApplyOptions(const TagCommandRecord &record, TtRoom *room);
