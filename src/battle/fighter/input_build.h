// How a frame's record is made of buttons and a stick.
#pragma once

#include "battle/fighter/input_state.h"

struct BtlChar;

// The game's buttons that several steps ask for.
constexpr u32 button(i32 number)
{
    return 1u << number;
}

constexpr u32 kUp = button(4), kDown = button(5), kLeft = button(6), kRight = button(7);
constexpr u32 kDirections = kUp | kDown | kLeft | kRight;
constexpr u32 kFaceButtons = button(20); // any of the four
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
