// The pads of both sides, blank by blank, and their way to the other side.
#pragma once

#include "net/packets.h"

inline constexpr u32 kBlanksKept = 4096;

void Inputs_Begin(); // with each session, when its delay is known: the first blanks are idle
void sample_local(u32 blank);
void send_inputs();        // the newest ones
void Match_ResendInputs(); // while this side waits
void Match_TakeInputs(const Datagram &datagram);

u32 Inputs_Have(i32 seat); // the first blank that is still missing
const PadRecord &Inputs_Get(i32 seat, u32 blank);
void Inputs_FillIdle(u32 until); // both sides, up to this blank

struct InputsHeard {
    i32 theirLead; // in blanks, as they see it
    i32 ping = -1; // milliseconds, the least lately; -1 until it is known
    u64 lastNs;    // when a packet last came
    u64 longestGapNs;
    u32 packets;
};
extern InputsHeard sHeard;

i32 Inputs_MyLead();
