/*
 * Finds the connected gamepads, keeps each in a place, and works out which one a player plays
 * with. Gamepads_Update drives this: it starts SDL's gamepads on its first call, and later rescans
 * at intervals and hands a spare gamepad to a player who lacks one. Gamepads_NotePress leaves the
 * place of the last press in sPressedPlace, which Gamepads_Update and Gamepads_PlaceOf then use.
 * SDL's joystick lock guards sPlaces where it changes or where another thread may look, while the
 * small flags are atomic.
 */
#include "core/input/gamepads.h"

#include "core/environment.h"
#include "core/input/mapping.h"
#include "platform/clock.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <span>
#include <utility>

namespace {

// Reads between two looks at what is connected.
constexpr i32 kRescanInterval = 120;

// The test controller's sticks are set again this long, until every start has taken them in.
constexpr i32 kTestSticksUntil = 399;

// Players choose a place here, not in the system's list: there, others move up when one goes, and it comes back as the
// last. One that has gone stays open, so that SDL still tells which one it was.
SDL_Gamepad *sPlaces[kGamepadPlaces];
// Null unless a test variable asked for the test controller. While it is there, rescan takes in
// virtual gamepads only.
SDL_Joystick *sTestPad;
bool sInit;
std::atomic<bool> sIsAlone;
std::atomic<i32> sPressedPlace = kNoGamepad; // of the last press; a match of two forgets it at once
// By player, as of the last Gamepads_Of, so that Gamepads_IsXbox needs no gamepad and no lock.
std::atomic<i32> sXboxGlyphs[2];

// Many plain USB pads of two sticks and twelve buttons come without a mapping; they share this layout.
constexpr const char *kPlainPadMapping =
    "none,Generic USB Dual Stick,a:b2,b:b1,x:b3,y:b0,back:b8,start:b9,leftstick:b10,rightstick:b11,leftshoulder:b4,"
    "rightshoulder:b5,lefttrigger:b6,righttrigger:b7,leftx:a0,lefty:a1,rightx:a2,righty:a3,dpup:h0.1,dpright:h0.2,"
    "dpdown:h0.4,dpleft:h0.8,";

bool testMotors(void *, Uint16 low, Uint16 high)
{
    std::fprintf(stderr, "rumble: the test controller's motors: low %u, high %u\n", low, high);
    // Holds the caller up for this many milliseconds, as slow motors would. Negative values count
    // as 0.
    if (const char *slow = Port_GetEnv("KLW_RUMBLE_SLOW"))
        SDL_Delay(std::max(std::atoi(slow), 0));
    return true;
}

void attachTestPad()
{
    SDL_VirtualJoystickDesc description;
    SDL_INIT_INTERFACE(&description);
    description.type = SDL_JOYSTICK_TYPE_GAMEPAD;
    description.naxes = SDL_GAMEPAD_AXIS_COUNT;
    description.nbuttons = SDL_GAMEPAD_BUTTON_COUNT;
    description.name = "Test controller";
    description.Rumble = testMotors;
    // An id of 0 means failure. The joystick is opened here because moveTestSticks needs it to set
    // the axes.
    if (const SDL_JoystickID id = SDL_AttachVirtualJoystick(&description))
        sTestPad = SDL_OpenJoystick(id);
    if (!sTestPad)
        std::fprintf(stderr, "klw: no test controller: %s\n", SDL_GetError());
}

void moveTestSticks()
{
    const char *wanted = Port_GetEnv("KLW_STICK_TEST");
    // Numbers missing from the variable stay 0: sticks centred, triggers released.
    i32 axes[6] = {};
    if (!wanted ||
        std::sscanf(wanted, "%d,%d,%d,%d,%d,%d", &axes[0], &axes[1], &axes[2], &axes[3], &axes[4], &axes[5]) < 1)
        return;
    // The last two are triggers, given as 0 to 32767 and stretched over the whole axis: 0 becomes
    // -32768, and 32767 becomes 32766.
    for (i32 &trigger : std::span(axes).last(2))
        trigger = std::clamp(trigger, 0, 32767) * 2 - 32768;
    // A value that does not change makes no event, so each axis is moved by one step first.
    for (const i32 flip : {1, 0}) {
        // The flip changes the lowest bit, so the value stays in range: 32767 is first sent as
        // 32766. The second pass leaves the wanted value.
        for (i32 i = 0; i < 6; i++)
            SDL_SetJoystickVirtualAxis(sTestPad, i, static_cast<Sint16>(std::clamp(axes[i], -32768, 32767) ^ flip));
        // Once in each pass, so that SDL sees both values and not just the last.
        SDL_UpdateJoysticks();
    }
}

bool isPlainPad(SDL_JoystickID id)
{
    const SDL_JoystickType type = SDL_GetJoystickTypeForID(id);
    // What SDL already knows as a gamepad is left alone. That includes pads mapped by an earlier
    // scan, so their message isn't repeated.
    if (SDL_IsGamepad(id) || (type != SDL_JOYSTICK_TYPE_UNKNOWN && type != SDL_JOYSTICK_TYPE_GAMEPAD))
        return false;
    SDL_Joystick *joystick = SDL_OpenJoystick(id);
    if (!joystick)
        return false;
    // The counts can be read only from an open joystick. They have to cover kPlainPadMapping,
    // which uses buttons 0 to 11, axes 0 to 3 and one hat.
    const i32 buttons = SDL_GetNumJoystickButtons(joystick);
    const bool plain = SDL_GetNumJoystickAxes(joystick) == 4 && buttons >= 12 && buttons <= 16 &&
                       SDL_GetNumJoystickHats(joystick) == 1;
    SDL_CloseJoystick(joystick);
    return plain;
}

void mapPlainPads()
{
    int count = 0;
    SDL_JoystickID *joysticks = SDL_GetJoysticks(&count);
    for (const SDL_JoystickID id : std::span(joysticks, joysticks ? count : 0)) {
        if (isPlainPad(id) && SDL_SetGamepadMapping(id, kPlainPadMapping))
            std::fputs("klw: input: standard USB pad enabled; bindings available in F1\n", stderr);
    }
    SDL_free(joysticks);
}

// Null for kNoGamepad, for an empty place and for a gamepad that has gone. Other values must be
// below kGamepadPlaces, since they index sPlaces unchecked.
SDL_Gamepad *findConnected(i32 place)
{
    SDL_Gamepad *pad = place == kNoGamepad ? nullptr : sPlaces[place];
    return pad && SDL_GamepadConnected(pad) ? pad : nullptr;
}

bool isSame(SDL_Gamepad *one, SDL_Gamepad *other)
{
    const char *serial = SDL_GetGamepadSerial(one), *otherSerial = SDL_GetGamepadSerial(other);
    // Serial numbers decide if both have one. Otherwise two gamepads of the same model count as
    // the same.
    if (serial && otherSerial)
        return !std::strcmp(serial, otherSerial);
    return SDL_GetGamepadVendor(one) == SDL_GetGamepadVendor(other) &&
           SDL_GetGamepadProduct(one) == SDL_GetGamepadProduct(other);
}

// Where it was before, else where none was yet, else where another one has gone.
void takeIn(SDL_Gamepad *pad)
{
    // From worst to best, since max_element compares these values.
    enum Suits { kTaken, kOthers, kFree, kItsOwn };
    const auto suits = [pad](SDL_Gamepad *former) {
        if (!former)
            return kFree;
        if (SDL_GamepadConnected(former))
            return kTaken;
        return isSame(former, pad) ? kItsOwn : kOthers;
    };
    // The first of the best places. With place 0 connected, the gamepad of place 1 gone and the
    // others empty, that gamepad returns to 1, while a different one goes to 2.
    SDL_Gamepad **place = std::ranges::max_element(sPlaces, {}, suits);
    // If even the best place is taken, all are, and the new gamepad is closed again. Otherwise it
    // moves in and the former one is closed; closing null does nothing.
    SDL_CloseGamepad(suits(*place) == kTaken ? pad : std::exchange(*place, pad));
}

void rescan()
{
    SDL_LockJoysticks();
    // Before the gamepads are listed, so that pads mapped now are among them.
    mapPlainPads();
    int count = 0;
    SDL_JoystickID *gamepads = SDL_GetGamepads(&count);
    for (const SDL_JoystickID id : std::span(gamepads, gamepads ? count : 0)) {
        // A gamepad that comes back has a new id, so it counts as new here and takeIn finds its
        // old place.
        const bool isNew = std::ranges::find(sPlaces, id, SDL_GetGamepadID) == std::end(sPlaces);
        const bool isWanted = isNew && (!sTestPad || SDL_IsJoystickVirtual(id));
        if (SDL_Gamepad *pad = isWanted ? SDL_OpenGamepad(id) : nullptr)
            takeIn(pad);
    }
    SDL_free(gamepads);
    SDL_UnlockJoysticks();
}

// The gamepad with the last press, if nobody has chosen it, goes to a player whose own isn't connected.
void giveAway()
{
    SDL_LockJoysticks();
    // Reading the press also clears it, so that one press gives a gamepad away at most once.
    const i32 place = sPressedPlace.exchange(kNoGamepad);
    const i32 chosen[] = {*PortInput_PadSlot(0), *PortInput_PadSlot(1)};
    const i32 *taker = std::ranges::find_if(chosen, [](i32 own) { return own != kNoGamepad && !findConnected(own); });
    const bool isSpare = findConnected(place) && std::ranges::find(chosen, place) == std::end(chosen);
    // The gamepads change places and the players' choices stay. If player 1 chose place 0, whose
    // gamepad has gone, a press on the spare one in place 3 moves it to 0. The absent one is
    // remembered in 3 and returns there.
    if (isSpare && taker != std::end(chosen))
        std::swap(sPlaces[place], sPlaces[*taker]);
    SDL_UnlockJoysticks();
}

bool isXboxType(SDL_GamepadType type)
{
    return type == SDL_GAMEPAD_TYPE_XBOX360 || type == SDL_GAMEPAD_TYPE_XBOXONE;
}

} // namespace

void Gamepads_Update(bool isAlone)
{
    // Counts from the second call on. The first two calls both scan, then every 120th after the
    // second.
    static i32 reads = 0;
    sIsAlone = isAlone;
    if (!isAlone && sPressedPlace != kNoGamepad)
        giveAway();
    if (!sInit) {
        sInit = true;
        SDL_InitSubSystem(SDL_INIT_GAMEPAD);
        SDL_AddGamepadMappingsFromFile("gamecontrollerdb.txt");
        if (Port_GetEnv("KLW_STICK_TEST") || Port_GetEnv("KLW_RUMBLE_LOG"))
            attachTestPad();
    } else if (reads++ % kRescanInterval != 0) {
        return;
    }
    rescan();
    // Reached only on calls that scan, so the sticks are set on calls 1, 2, 122, 242 and 362.
    if (sTestPad && reads <= kTestSticksUntil)
        moveTestSticks();
}

bool Gamepads_Started()
{
    return sInit;
}

void Gamepads_NotePress(SDL_JoystickID id)
{
    SDL_LockJoysticks();
    const auto *place = std::ranges::find(sPlaces, id, SDL_GetGamepadID);
    // A gamepad without a place is ignored, and the earlier press stays.
    if (place != std::end(sPlaces))
        sPressedPlace = static_cast<i32>(place - sPlaces);
    SDL_UnlockJoysticks();
}

i32 Gamepads_PlaceOf(i32 port)
{
    // The press is read once, since another thread may change it between the check and the return.
    const i32 chosen = *PortInput_PadSlot(port), pressed = sPressedPlace;
    SDL_LockJoysticks();
    // Only for the first player, alone, and not if he has chosen no gamepad. A pressed one that
    // has gone leaves him with his choice.
    const bool playsAny = port == 0 && sIsAlone && chosen != kNoGamepad && findConnected(pressed);
    SDL_UnlockJoysticks();
    return playsAny ? pressed : chosen;
}

// `port` must be 0 or 1. Also updates the player's entry in sXboxGlyphs, which becomes false
// without a gamepad.
SDL_Gamepad *Gamepads_Of(i32 port)
{
    SDL_Gamepad *pad = findConnected(Gamepads_PlaceOf(port));
    // Either type is enough: the one SDL detects or the one that a mapping may set in its place.
    sXboxGlyphs[port] = pad && (isXboxType(SDL_GetRealGamepadType(pad)) || isXboxType(SDL_GetGamepadType(pad)));
    return pad;
}

bool Gamepads_HasLost(i32 port)
{
    const i32 place = Gamepads_PlaceOf(port);
    // An empty place was never his gamepad's, so it doesn't count as lost.
    return place != kNoGamepad && sPlaces[place] && !findConnected(place);
}

std::optional<std::string> Gamepads_GetName(i32 place)
{
    std::optional<std::string> found;
    SDL_LockJoysticks();
    if (SDL_Gamepad *pad = findConnected(place)) {
        const char *name = SDL_GetGamepadName(pad);
        // The name is copied under the lock, since SDL's text belongs to the gamepad. An empty
        // text means connected but nameless; no value means not connected.
        found = name ? name : "";
    }
    SDL_UnlockJoysticks();
    return found;
}

i32 Gamepads_IsXbox(i32 port)
{
    return port == 0 || port == 1 ? sXboxGlyphs[port].load() : 0;
}

bool Gamepads_IsHeld(SDL_Gamepad *pad, i32 binding)
{
    // Triggers are axes in SDL, so their bindings are sorted out before the rest is taken as a
    // button number. A negative binding is never held.
    if (binding == kBindLeftTrigger)
        return SDL_GetGamepadAxis(pad, SDL_GAMEPAD_AXIS_LEFT_TRIGGER) > kTriggerPressed;
    if (binding == kBindRightTrigger)
        return SDL_GetGamepadAxis(pad, SDL_GAMEPAD_AXIS_RIGHT_TRIGGER) > kTriggerPressed;
    return binding >= 0 && SDL_GetGamepadButton(pad, static_cast<SDL_GamepadButton>(binding));
}

bool Gamepads_AnyHolds(i32 button)
{
    return std::ranges::any_of(sPlaces, [button](SDL_Gamepad *pad) {
        return pad && SDL_GetGamepadButton(pad, static_cast<SDL_GamepadButton>(button));
    });
}

bool Gamepads_AnyHoldsSomething()
{
    for (i32 button = 0; button < SDL_GAMEPAD_BUTTON_COUNT; button++) {
        if (Gamepads_AnyHolds(button))
            return true;
    }
    return false;
}

void Gamepads_StopRumble(const SDL_Gamepad *pad)
{
    for (SDL_Gamepad *open : sPlaces) {
        // `pad` is only compared, never used, so it may point to a gamepad that has been closed.
        if (open && (!pad || open == pad))
            SDL_RumbleGamepad(open, 0, 0, 0);
    }
}
