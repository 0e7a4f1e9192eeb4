// How a frame's record is made of buttons and a stick.
#pragma once

#include "battle/fighter/input_ids.h"
#include "battle/fighter/input_state.h"

struct BtlChar;

// Their bits.
constexpr u32 button(BtlButton button)
{
    return 1u << button;
}
constexpr u32 command(BtlCommand command)
{
    return 1u << command;
}

constexpr u32 kUp = button(kButtonUp), kDown = button(kButtonDown), kLeft = button(kButtonLeft),
              kRight = button(kButtonRight);
constexpr u32 kDirections = kUp | kDown | kLeft | kRight;
constexpr u32 kFaceButtons = button(kButtonAnyFace);
constexpr u8 kStickCentre = 127;

struct BtlInputFrame {
    u32 buttons;
    u32 commands;
    u8 stick[2];
};

// The stick and the direction buttons mean the same: each sets the other.
void BtlInput_MergeStick(BtlInputFrame *frame);
void BtlInput_AddDoubleTaps(const BtlChar *fighter, BtlInputFrame *frame);
void BtlInput_BuildCommands(const BtlChar *fighter, BtlInputFrame *frame);

void BtlInput_TickCounters(BtlInputCounters *counters, u32 held, u32 previous);
