// This machine's member of a tag-team room, for the sources of this folder.
//
// A local room has no transport: its member is the host and changes the room himself. Other rooms belong to their
// coordinator: commands go to him, and his snapshots say what has become of the room.
#pragma once

#include "core/timing.h"
#include "peer/tag/input_ring.h"
#include "peer/tag/ping.h"
#include "peer/tag/transport.h"

#include <deque>
#include <memory>
#include <string>

// The newest commands, to know what an answer belongs to.
struct TagSentCommand {
    u32 serial;
    i32 number;
    u32 epoch;
    u64 milliseconds;
};
constexpr u32 kTagCommandsKept = 128;

// What this member has sent of a battle in which late inputs are replaced.
struct TagSentInputs {
    bool hasBegun;
    u32 epoch;
    u32 first, latest; // frames
    TagInputRecord last;
    TagInputRecord presses; // that came too late for their frame and go with the next one
};

// How many frames earlier than the line seems to need inputs go out. It grows when they are late.
struct TagMargin {
    static constexpr i32 kMost = 8;

    i32 frames = 1;
    i32 inTime;    // frames in a row
    u32 judged;    // of the frames before this one, the coordinator has said whether they were late
    u32 growsFrom; // this frame on
};

// The battle of which the online service has heard.
struct TagObserved {
    u32 epoch, seed;
    bool hasEnded;
};

struct TagClient {
    TtRoom room; // as this member knows it
    u32 member;
    bool isLocal;
    char code[7];
    char error[128]; // empty for none

    // Local rooms that the offline menus open.
    i32 offlineMode; // of TagPlay
    bool isTraining;
    bool allowsItems;
    i32 beans;

    // Rooms with other machines.
    bool isNetwork;
    std::unique_ptr<TagTransport> transport; // null once the connection has failed
    std::string address;
    Stopwatch heard, polled, keptAlive;
    Repeat voiceAsked, directAsked; // for their tickets
    bool hasToldAbilities, hasVoiceTicket;
    TagObserved observed;

    u32 serial; // of the last command
    TagSentCommand sent[kTagCommandsKept];
    TagPing ping;

    TagCommandRecord sharedOptions; // the newest, for the snapshot behind it
    bool awaitsOptions;             // changes of them, as the next one
    bool awaitsCancel;              // of the choice of fighters
    bool isLoadRefused;             // the battle that the host wanted to begin
    i32 newTeams[2];                // the sizes that the host wants as soon as his room is open
    enum { kNoTeams, kTeamsToSend, kTeamsSent } teamsState;
    std::deque<std::string> chat;
    i32 chatTotal; // lines that have come

    TtInputRing inputs; // of all seats
    bool isPaced;       // the coordinator doesn't wait for late ones
    bool hasFrames;
    u32 latestFrame;
    TagSentInputs sentInputs;
    TagMargin margin;
    TagSyncRecord report; // on the battle; the next or the last one that went out
};
extern TagClient sTagClient;

// What the online menu has chosen for the next room. Closing a room keeps it.
struct TagPlans {
    bool isFreeForAll;
    bool isQuickMatch;
    bool fillsSeats; // with the computer's fighters
    u32 difficulty;
};
extern TagPlans sTagPlans;

bool TagClient_IsHost();
bool TagClient_PlaysAlone();               // the only player of a running battle that others coordinate
const TtSeat *TagClient_GetSeat(i32 seat); // null outside the ten

// Notes what became of an action. 1 when it was accepted.
i32 TagClient_Report(TtResult result);

void TagClient_SendRecord(TagCommandRecord record);
template <class Record>
void TagClient_Send(const Record &record)
{
    TagClient_SendRecord(std::bit_cast<TagCommandRecord>(record));
}

void TagClient_Show(); // what other threads may ask for

// Ends the connection. Until the room is closed, it shows why.
void TagClient_Fail(const std::string &reason);
