// The inputs of a battle's next frames, as they come in from each seat.
#pragma once

#include "peer/tag/room.h"

struct TtInputRing {
    static constexpr u32 kFrames = 512;

    struct Frame {
        u32 number;
        u32 seats; // bit for each whose input is here
        TagInputRecord inputs[kTtSeats];
    };

    u32 epoch;
    u32 next; // the frame that is taken next
    i32 seatCount;
    Frame frames[kFrames]; // by their number's remainder
};

void Tt_InputsReset(TtInputRing *ring, u32 epoch, i32 seatCount);
TtResult Tt_InputPut(TtInputRing *ring, u32 epoch, i32 seat, u32 frame, const TagInputRecord &input);

bool Tt_HasInput(const TtInputRing *ring, i32 seat); // for the next frame

// kTtWaiting until every seat's input for the next frame is there. `inputs` gets all ten.
TtResult Tt_InputTake(TtInputRing *ring, TagInputRecord *inputs);
