// The two controllers, as the game sees them: read once a frame, with auto-repeat and vibration.
#pragma once

#include "core/input/pad_record.h"
#include "core/real.h"
#include "platform/types.h"

// Bits 16 to 23 of the held word: directions of the sticks. Below them lie the buttons of PadRecord.
enum PadStickBit : u32 {
    kPadLeftStickLeft = 0x10000,
    kPadLeftStickRight = 0x20000,
    kPadLeftStickDown = 0x40000,
    kPadLeftStickUp = 0x80000,
    kPadRightStickLeft = 0x100000,
    kPadRightStickRight = 0x200000,
    kPadRightStickDown = 0x400000,
    kPadRightStickUp = 0x800000,
};

// The game's own order, in the words whose names begin with `game`.
enum GameButton : u32 {
    kGameLeft = 1 << 0,
    kGameRight = 1 << 1,
    kGameDown = 1 << 2,
    kGameUp = 1 << 3,
    kGameRightStickLeft = 1 << 4,
    kGameRightStickRight = 1 << 5,
    kGameRightStickDown = 1 << 6,
    kGameRightStickUp = 1 << 7,
    kGameCircle = 1 << 8,
    kGameCross = 1 << 9,
    kGameTriangle = 1 << 10,
    kGameSquare = 1 << 11,
    kGameStart = 1 << 12,
    kGameSelect = 1 << 13,
    kGameL1 = 1 << 14,
    kGameL2 = 1 << 15,
    kGameR1 = 1 << 16,
    kGameR2 = 1 << 17,
    kGameL3 = 1 << 18,
    kGameR3 = 1 << 19,
    kGameDpadLeft = 1 << 21,
    kGameDpadRight = 1 << 22,
    kGameDpadDown = 1 << 23,
    kGameDpadUp = 1 << 24,
};

struct PadStick {
    Real x, y; // -1 to 1: left to right, up to down
};

struct PadState {
    static constexpr i32 kConnected = 0;
    static constexpr i32 kMissing = 255;

    u8 library[256];
    i32 socket;
    i32 state;
    i32 phase;
    u32 buttonProfile;
    i32 profileSize;
    PadRecord record;
    i32 readResult;
    u16 vibration;
    u8 vibrationProfile[2];
    PadStick left;
    PadStick right;
    u32 held;
    u32 previousHeld;
    u32 pressed;
    u32 repeat;
    i32 repeatCounter;
    u32 repeatWord;
    Real vibrationLevel;
    i32 smallMotor;
    i32 status;
    i32 lastStatus;
    u32 gameHeld;
    u32 gamePressed;
    u32 gameRepeat;
    i32 gameRepeatCounter;
    u32 gameRepeatWord;
    i32 repeatDelay;
    i32 repeatInterval;
    PadStick gameLeft;
    PadStick gameRight;
    u32 claimed; // buttons that count as let go until they are
    u32 unused[10];
};
static_assert(sizeof(PadState) == 448);

extern PadState gPad[2];

void Pad_Init();
void Pad_Update();
void Pad_Reset(i32 port);

// In frames: menus use 40 and 3, battles 20 and 1.
void Pad_SetRepeat(i32 delay, i32 interval);
u32 Pad_CalcRepeat(u32 word, u32 pressed, i32 *counter, u32 *last, i32 delay, i32 interval);

// For a menu that waits for this player: while he has no controller, what the other one presses counts as his.
void Pad_HelpOut(i32 port);

// For a menu that closes at once: what its player still holds means nothing to the fight behind it.
void Pad_ClaimHeld(i32 port);

i32 Pad_IsHeld(i32 port, u32 mask);
i32 Pad_IsPressed(i32 port, u32 mask);
i32 Pad_IsRepeat(i32 port, u32 mask);
i32 Pad_TestMask(i32, u32 a, u32 b);
void Pad_GetSticks(i32 port, PadStick *left, PadStick *right);
Real Pad_StickToFloat(u8 value, Real deadBand);
i32 Pad_IsDigitalOnly(i32 port);
i32 Pad_GetStatus(i32 port);
i32 Pad_GetLastStatus(i32 port);

// The requests of one frame add up and are sent by the next update, or at once by Pad_SendActuator.
void Pad_AddVibration(i32 port, i32 small, Real amount);
void Pad_SendActuator(i32 port);
void Pad_GetVibProfile(i32 port);

// Landmarks of the console's pad library.
