// Online tag-team battles in lockstep: a frame runs once the input of every seat is there.
#pragma once

#include "peer/tag_room.h"
#include "platform/types.h"
#include "sys/pads/pad.h"

enum class TagOnlineStep {
    kGo,   // the frame's input is there
    kWait, // nothing may run or be drawn yet
    kLost, // the room is gone: the battle ends
};

constexpr i32 kTagSeats = 10;

// The frame's input as every seat sees it.
extern TagInputRecord sTagOnlinePads[kTagSeats];
extern PadState sTagCommandPads[kTagSeats]; // made from the records' command bits
extern u32 sTagSourcePressed[kTagSeats];
extern u32 sTagConsumed[kTagSeats]; // what the tag layer has answered already

extern u8 sTagOnlineEnding; // the room was left; the battle runs out without it

void TagOnline_Reset();
void TagOnline_RestartStage(); // once the battle's first stage is there again
TagOnlineStep TagOnline_Step();
u32 TagOnline_GetFrame(); // how many have begun

// The fighter of the seat must not act on these buttons any more.
void TagOnline_Consume(i32 seat, u32 buttons);

// Now and then, so that the room notices when two machines part.
void TagOnline_SendHash();
