/*
 * Polls two controller ports and keeps what they report in gPad. Pad_Init opens the sockets; each
 * Pad_Update then moves a port through its phases and sends the vibration gathered since the last
 * call. A port that is ready first has its profiles read, and after that its record is turned into
 * sticks, held buttons, new presses and repeats, then mapped to the game word. The query functions
 * only look at the result of the latest update.
 */
#include "sys/pads/pad.h"

#include "console/pads.h"
#include "core/math/library.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

PadState gPad[2];

namespace {

constexpr i32 kReady = 1;
constexpr u32 kDigitalOnly = 0xFFF9;
// Halfway between 0 and 255, so no byte value is exactly central.
constexpr Real kStickCentre = 127.5_r;
constexpr Real kStickDeadBand = 50.0_r;
constexpr i32 kLastKnownStatus = 3;

enum PadPhase : i32 {
    kReadVibrationProfile,
    kReadButtonProfile,
    kReading,
};

// What sets each bit of the game word.
constexpr u32 kGameBits[] = {
    kPadLeft,
    kPadRight,
    kPadDown,
    kPadUp,
    kPadRightStickLeft,
    kPadRightStickRight,
    kPadRightStickDown,
    kPadRightStickUp,
    kPadCircle,
    kPadCross,
    kPadTriangle,
    kPadSquare,
    kPadStart,
    kPadSelect,
    kPadL1,
    kPadL2,
    kPadR1,
    kPadR2,
    kPadL3,
    kPadR3,
    0,
    kPadLeft,
    kPadRight,
    kPadDown,
    kPadUp,
};
// An entry's position is its bit number, so inserting one moves all that follow. The first four
// masks return at bits 21 to 24, and the 0 at bit 20 never matches.
static_assert(1 << (std::size(kGameBits) - 1) == kGameDpadUp);

PadStick readStick(u8 x, u8 y)
{
    PadStick stick = {Pad_StickToFloat(x, kStickDeadBand), Pad_StickToFloat(y, kStickDeadBand)};
    const Real squared = stick.x * stick.x + stick.y * stick.y;
    // A corner such as (1, 1) lies outside the unit circle and is pulled back to about (0.71,
    // 0.71). Shorter deflections stay as they are.
    if (squared > 1.0_r) {
        const Real length = Port_sqrtf(squared);
        stick.x /= length;
        stick.y /= length;
    }
    return stick;
}

// The held bit for the direction of a stick. Its four lie side by side, from `left` on.
u32 getDirection(PadStick stick, u32 left)
{
    constexpr i32 kRight = 1;
    constexpr i32 kDown = 2;
    constexpr i32 kUp = 3;
    // The longer axis alone decides, so there is one direction at most. A tie goes to y: (0.7,
    // 0.7) counts as down.
    if (Port_fabsf(stick.x) > Port_fabsf(stick.y)) {
        if (stick.x > 0.5_r)
            return left << kRight;
        return stick.x < -0.5_r ? left : 0;
    }
    if (stick.y > 0.5_r)
        return left << kDown;
    return stick.y < -0.5_r ? left << kUp : 0;
}

void updateGameButtons(PadState *pad)
{
    // Saved before the word is rebuilt, since new presses are the bits that were clear last time.
    const u32 before = pad->gameHeld;
    pad->gameHeld = 0;
    for (u32 bit = 0; bit < std::size(kGameBits); bit++) {
        if (pad->held & kGameBits[bit])
            pad->gameHeld |= 1 << bit;
    }
    pad->gamePressed = pad->gameHeld & ~before;
    pad->gameRepeat = Pad_CalcRepeat(pad->gameHeld, pad->gamePressed, &pad->gameRepeatCounter, &pad->gameRepeatWord,
                                     pad->repeatDelay, pad->repeatInterval);
    pad->gameLeft = pad->left;
    pad->gameRight = pad->right;
    // Pad_Reset leaves lastStatus alone, so it outlasts a disconnect, when this function is not
    // reached.
    if (pad->status <= kLastKnownStatus)
        pad->lastStatus = pad->status;
}

void readPad(PadState *pad)
{
    pad->readResult = scePad2Read(pad->socket, &pad->record);
    const PadRecord &record = pad->record;
    pad->right = readStick(record.rightX, record.rightY);
    pad->left = readStick(record.leftX, record.leftY);
    // The record has a 0 bit for a button that is down, so 0xFFFE becomes 1.
    pad->held = (record.buttons ^ 0xFFFF) | getDirection(pad->left, kPadLeftStickLeft) |
                getDirection(pad->right, kPadRightStickLeft);
    // A claim ends once its button is released. This must come before the claimed bits leave held,
    // or every claim would vanish at once. The next press of that button then counts as new.
    pad->claimed &= pad->held;
    pad->held &= ~pad->claimed;
    pad->pressed = pad->held & ~pad->previousHeld;
    pad->previousHeld = pad->held;
    pad->repeat = Pad_CalcRepeat(pad->held, pad->pressed, &pad->repeatCounter, &pad->repeatWord, pad->repeatDelay,
                                 pad->repeatInterval);
}

void updatePort(i32 port)
{
    PadState *pad = &gPad[port];
    pad->state = scePad2GetState(pad->socket);
    if (pad->state != kReady) {
        // A port that comes back has both profiles read again before its buttons count.
        pad->phase = kReadVibrationProfile;
        Pad_Reset(port);
        return;
    }

    pad->status = PadState::kConnected;
    if (pad->phase == kReading) {
        readPad(pad);
        // Resetting before the game word is built leaves such a pad with no game buttons either.
        if (Pad_IsDigitalOnly(port))
            Pad_Reset(port);
        updateGameButtons(pad);
        return;
    }
    if (pad->phase == kReadVibrationProfile) {
        Pad_GetVibProfile(port);
        pad->phase = kReadButtonProfile;
    }
    // Tried in the same update as the vibration profile. A negative size keeps the phase, so only
    // this step is repeated next time; reading starts with a later update.
    pad->profileSize = scePad2GetButtonProfile(pad->socket, &pad->buttonProfile);
    if (pad->profileSize >= 0)
        pad->phase = kReading;
}

} // namespace

void Pad_Init()
{
    sceDbcInit();
    scePad2Init(0);
    // Must come before the sockets and repeat times are stored, as it clears them too.
    std::memset(static_cast<void *>(gPad), 0, sizeof gPad);
    for (i32 port = 0; port < 2; port++) {
        const i32 parameters[] = {2, port};
        gPad[port].socket = scePad2CreateSocket(parameters, gPad[port].library);
    }
    Pad_SetRepeat(20, 1);
}

void Pad_Update()
{
    for (i32 port = 0; port < 2; port++) {
        updatePort(port);
        // Also runs for a port that is not ready, so vibration asked for meanwhile does not pile
        // up.
        Pad_SendActuator(port);
    }
}

// Puts input back to neutral but keeps the socket, phase, claims, profiles and repeat times.
void Pad_Reset(i32 port)
{
    PadState *pad = &gPad[port];
    pad->status = PadState::kMissing;
    pad->record = kNeutralPad;
    pad->left = pad->right = {0.0_r, 0.0_r};
    pad->held = pad->previousHeld = pad->pressed = pad->repeat = 0;
    pad->repeatCounter = 0;
    pad->repeatWord = 0;
    pad->gameHeld = pad->gamePressed = pad->gameRepeat = 0;
    pad->gameRepeatCounter = 0;
    pad->gameRepeatWord = 0;
}

void Pad_HelpOut(i32 port)
{
    if (Port_CanPress(port))
        return;
    PadState *pad = &gPad[port], *other = &gPad[!port];
    // Taken from the other port, not copied, so one press is not acted on twice. Held buttons stay
    // where they are, and the next update computes these words anew.
    pad->gamePressed |= std::exchange(other->gamePressed, 0);
    pad->gameRepeat |= std::exchange(other->gameRepeat, 0);
}

// The present words stay; the buttons disappear from the next read on.
void Pad_ClaimHeld(i32 port)
{
    gPad[port].claimed |= gPad[port].held;
}

void Pad_SetRepeat(i32 delay, i32 interval)
{
    for (PadState &pad : gPad) {
        pad.repeatDelay = delay;
        pad.repeatInterval = interval;
    }
}

u32 Pad_CalcRepeat(u32 word, u32 pressed, i32 *counter, u32 *last, i32 delay, i32 interval)
{
    u32 repeat = 0;
    // Any change of the word, even letting go of one of two buttons, restarts the delay.
    if (word == 0 || word != *last) {
        *last = word;
        *counter = delay;
    } else if (*counter > 0) {
        *counter -= 1;
    } else {
        *counter = interval;
        // With delay 20 and interval 1, an unchanged word repeats on the 21st call after the press
        // and then on every second call, since the call that finds the counter at 0 also counts.
        repeat = word;
    }
    // New presses come through at once and alone; a repeat returns the whole held word.
    return pressed ? pressed : repeat;
}

i32 Pad_IsHeld(i32 port, u32 mask)
{
    return Pad_TestMask(port, gPad[port].held, mask);
}

i32 Pad_IsPressed(i32 port, u32 mask)
{
    return Pad_TestMask(port, gPad[port].pressed, mask);
}

i32 Pad_IsRepeat(i32 port, u32 mask)
{
    return Pad_TestMask(port, gPad[port].repeat, mask);
}

i32 Pad_TestMask(i32, u32 a, u32 b)
{
    // One common bit is enough; the port plays no part.
    return (a & b) != 0;
}

void Pad_GetSticks(i32 port, PadStick *left, PadStick *right)
{
    *left = gPad[port].left;
    *right = gPad[port].right;
}

Real Pad_StickToFloat(u8 value, Real deadBand)
{
    Real v = Real(i32{value}) - kStickCentre;
    if (v > 0.0_r) {
        v -= deadBand;
        if (v < 0.0_r)
            v = 0.0_r;
    } else {
        v += deadBand;
        if (v > 0.0_r)
            v = 0.0_r;
    }
    // Dividing by the remaining range makes full deflection reach 1 in spite of the dead band.
    // With a band of 50, 255 gives 77.5 / 77.5 = 1 and 128 gives 0. The band must be smaller than
    // 127.5.
    return v / (kStickCentre - deadBand);
}

i32 Pad_IsDigitalOnly(i32 port)
{
    return gPad[port].buttonProfile == kDigitalOnly;
}

i32 Pad_GetStatus(i32 port)
{
    return gPad[port].status;
}

i32 Pad_GetLastStatus(i32 port)
{
    return gPad[port].lastStatus;
}

void Pad_AddVibration(i32 port, i32 small, Real amount)
{
    PadState &pad = gPad[port];
    // Requests between two updates add up: 0.5 and 0.75 are capped at 1.
    pad.vibrationLevel += amount;
    if (pad.vibrationLevel > 1.0_r)
        pad.vibrationLevel = 1.0_r;
    pad.smallMotor |= small != 0;
}

void Pad_SendActuator(i32 port)
{
    PadState &pad = gPad[port];
    const i32 level = std::clamp(static_cast<i32>(pad.vibrationLevel * 127.0_r), 0, 127);
    // The level fills bits 1 to 7 and the small motor bit 0. A level of 0.5 is cut to 63, which
    // with the small motor makes 127.
    pad.vibration = static_cast<u16>(level * 2 | pad.smallMotor);
    sceVibSetActParam(pad.socket, 1, pad.vibrationProfile, 2, &pad.vibration);
    // Cleared after sending, so vibration lasts only while it is asked for anew before each
    // update.
    pad.vibrationLevel = 0.0_r;
    pad.smallMotor = 0;
}

void Pad_GetVibProfile(i32 port)
{
    sceVibGetProfile(gPad[port].socket, gPad[port].vibrationProfile);
}
