// The authority of a tag-team room: what a coordinator does with its members' commands.
//
// It never sends anything. Its owner gives it what members send, answers with Ttw_Snapshot, tells everybody of changes,
// and decides when late inputs are replaced. Each kernel is used by one thread.
#pragma once

#include "peer/tag/input_ring.h"
#include "peer/tag/wire.h"

enum TagSyncKind : i32 { kSyncEqual, kSyncDrift, kSyncMismatch };

// How the members' reports on the battle compared. Seats and values are those of a mismatch.
struct TagComparison {
    u32 serial = 0; // counts them
    TagSyncKind kind = kSyncEqual;
    i32 frame = 0;
    i32 streak = 0;             // of mismatches
    i32 actor = -1, field = -1; // -1 when only the hashes are known to differ
    i32 seatA = -1, seatB = -1;
    u32 valueA = 0, valueB = 0;
};

struct TagKernel {
    struct LastInput {
        TagInputRecord input;
        u32 frame;
        bool isValid;
    };
    struct Report {
        i32 frame;
        u32 seats; // bit for each that has reported
        u32 detailed;
        u32 hashes[kTtSeats];
        u32 words[kTtSeats][kTtSeats][TagSyncRecord::kWords];
    };
    static constexpr i32 kReports = 16;

    TtRoom room;
    TtInputRing frames; // `next` is the frame that is pending
    bool pacesInput;    // late inputs are replaced, and members know it
    u32 inactive;       // bit for each seat whose player has left the battle
    u32 late;           // bit for each seat whose input was replaced last time
    LastInput lastInputs[kTtSeats];

    Report reports[kReports];
    bool hasCompared;
    TagComparison comparison;
};

// A new kernel is `TagKernel{}`; kTagOpen opens its room.
TtResult Kernel_Command(TagKernel *kernel, u32 member, const TagCommandRecord &record);
void Kernel_Leave(TagKernel *kernel, u32 member); // his connection is gone
void Kernel_Abort(TagKernel *kernel);

// Replaces what is missing of the pending frame. Returns a bit for each seat that was late.
u32 Kernel_DeadlineFrame(TagKernel *kernel);

// The pending frame for all members, once it is complete.
std::optional<TagCommandRecord> Kernel_TakeFrame(TagKernel *kernel);

TagCommandRecord Kernel_Mismatch(const TagKernel *kernel); // what members learn of the last comparison

bool Kernel_HasPlayer(const TagKernel *kernel, i32 seat); // who is still there
bool Kernel_RoundOver(const TagKernel *kernel);           // everybody has seen the end of the battle

// Goes on with a battle that another coordinator has armed.
bool Kernel_ImportArmed(TagKernel *kernel, const TagCommandRecord &snapshot);
