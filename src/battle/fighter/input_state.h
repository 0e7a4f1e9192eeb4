// What a fighter's player or the computer holds, as buttons of the game and as commands.
#pragma once

#include "core/real.h"
#include "platform/types.h"

// What is recorded, replayed and exchanged of a frame's input.
struct BtlInputRecord {
    char magic[4]; // "OPRT"
    u8 fighter;
    u8 unused5;
    u8 stickX, stickY;
    u32 buttons;
    u32 commands;
};
static_assert(sizeof(BtlInputRecord) == 16);

// For each of 32 bits: frames, which stop at 100.
struct BtlInputCounters {
    i8 held[32];
    i8 notHeld[32];
    i8 sincePress[32];
    i8 sinceRelease[32];
    i8 previousSincePress[32];
};

struct BtlInputState {
    static constexpr i32 kRing = 8;

    u32 padHeld;
    u8 padStickX, padStickY; // 0 to 254
    u8 unused6[2];
    u32 remap[31]; // the pad's buttons for each button of the game
    i32 padKind, previousPadKind;

    // Of the records that are built, and of those that the fighter acts on.
    BtlInputCounters recordButtons, recordCommands;

    u32 held, previousHeld, pressed, released;
    u32 commandHeld, previousCommandHeld, commandPressed, commandReleased;
    Real smoothX, smoothY, previousSmoothX, previousSmoothY;
    Real stickX, stickY, previousStickX, previousStickY;
    Real stickRotation;
    BtlInputCounters buttons, commands;

    u32 ringButtons[kRing];
    u32 ringCommands[kRing];
    u8 ringSticks[kRing][2];
    i32 ringWrite, ringRead;

    u8 asked[30]; // two bits for each question that was asked in this frame
    u8 unused[2];
    BtlInputRecord record;
};
