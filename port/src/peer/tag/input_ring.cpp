/*
 * Collects inputs by seat and frame number in a ring of 512 slots and hands out a frame once every
 * seat has one. Frames leave strictly in order, and next moves only when one is taken.
 */
#include "peer/tag/input_ring.h"

#include <algorithm>
#include <cstring>

void Tt_InputsReset(TtInputRing *ring, u32 epoch, i32 seatCount)
{
    *ring = {};
    ring->epoch = epoch;
    // With a count of 0, every put is refused and every take waits.
    ring->seatCount = seatCount >= 2 && seatCount <= kTtSeats ? seatCount : 0;
}

TtResult Tt_InputPut(TtInputRing *ring, u32 epoch, i32 seat, u32 number, const TagInputRecord &input)
{
    // The unsigned difference refuses both ends: with next at 10, frame 9 wraps to a huge number
    // and frame 522 gives 512.
    if (epoch != ring->epoch || number - ring->next >= TtInputRing::kFrames)
        return kTtStale;
    if (seat < 0 || seat >= ring->seatCount)
        return kTtNotFound;
    TtInputRing::Frame *frame = &ring->frames[number % TtInputRing::kFrames];
    if (frame->number != number)
        *frame = {.number = number, .seats = 0, .inputs = {}};
    // The first input of a seat stands; the same one again is harmless.
    if (frame->seats & 1u << seat)
        return std::memcmp(&frame->inputs[seat], &input, sizeof input) ? kTtMismatch : kTtAccepted;
    frame->inputs[seat] = input;
    frame->seats |= 1u << seat;
    return kTtAccepted;
}

bool Tt_HasInput(const TtInputRing *ring, i32 seat)
{
    const TtInputRing::Frame &frame = ring->frames[ring->next % TtInputRing::kFrames];
    return frame.number == ring->next && frame.seats >> seat & 1;
}

TtResult Tt_InputTake(TtInputRing *ring, TagInputRecord *inputs)
{
    for (i32 seat = 0; seat < ring->seatCount; seat++)
        if (!Tt_HasInput(ring, seat))
            return kTtWaiting;
    if (!ring->seatCount)
        return kTtWaiting;
    TtInputRing::Frame *frame = &ring->frames[ring->next % TtInputRing::kFrames];
    std::ranges::copy(frame->inputs, inputs);
    // Kernel_Leave relies on this to pass over slots already taken.
    frame->seats = 0;
    ring->next++;
    return kTtAccepted;
}
