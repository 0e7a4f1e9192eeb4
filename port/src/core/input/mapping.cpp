/*
 * Holds what both players have bound, in one object that is filled from the settings when an
 * accessor first needs it. Defaults go in first, then saved values replace them and are forced
 * into range. The accessors hand out pointers into that object, so the next reader sees an edit at
 * once, but it is stored only by PortInput_Save. The target method goes its own way:
 * PortInput_TagTargetMethod sets it, stores it at once and keeps the older stick switch in step.
 */
#include "core/input/mapping.h"

#include "core/environment.h"
#include "core/input/actions.h"
#include "core/input/gamepads.h"
#include "core/settings.h"

#include <SDL3/SDL_gamepad.h>
#include <SDL3/SDL_scancode.h>

#include <algorithm>
#include <cstdarg>
#include <cstdio>

// An action's number is its index here. The same index picks its entry in keys and padButtons and
// its bit in PressedActions, so the order matters. The first kButtonActionCount rows carry a pad
// bit and a gamepad binding; the rest have neither, hence 0 and -1. A key of 0 means none.
constexpr InputAction kActions[kActionCount] = {
    {"up", "D-pad up", kPadUp, SDL_SCANCODE_UP, SDL_GAMEPAD_BUTTON_DPAD_UP},
    {"down", "D-pad down", kPadDown, SDL_SCANCODE_DOWN, SDL_GAMEPAD_BUTTON_DPAD_DOWN},
    {"left", "D-pad left", kPadLeft, SDL_SCANCODE_LEFT, SDL_GAMEPAD_BUTTON_DPAD_LEFT},
    {"right", "D-pad right", kPadRight, SDL_SCANCODE_RIGHT, SDL_GAMEPAD_BUTTON_DPAD_RIGHT},
    {"cross", "Cross", kPadCross, SDL_SCANCODE_K, SDL_GAMEPAD_BUTTON_SOUTH},
    {"circle", "Circle", kPadCircle, SDL_SCANCODE_L, SDL_GAMEPAD_BUTTON_EAST},
    {"square", "Square", kPadSquare, SDL_SCANCODE_J, SDL_GAMEPAD_BUTTON_WEST},
    {"triangle", "Triangle", kPadTriangle, SDL_SCANCODE_I, SDL_GAMEPAD_BUTTON_NORTH},
    {"l1", "L1", kPadL1, SDL_SCANCODE_U, SDL_GAMEPAD_BUTTON_LEFT_SHOULDER},
    {"r1", "R1", kPadR1, SDL_SCANCODE_O, SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER},
    {"l2", "L2", kPadL2, SDL_SCANCODE_7, kBindLeftTrigger},
    {"r2", "R2", kPadR2, SDL_SCANCODE_9, kBindRightTrigger},
    {"l3", "L3", kPadL3, 0, SDL_GAMEPAD_BUTTON_LEFT_STICK},
    {"r3", "R3", kPadR3, 0, SDL_GAMEPAD_BUTTON_RIGHT_STICK},
    {"start", "START", kPadStart, SDL_SCANCODE_RETURN, SDL_GAMEPAD_BUTTON_START},
    {"select", "SELECT", kPadSelect, SDL_SCANCODE_RSHIFT, SDL_GAMEPAD_BUTTON_BACK},
    {"ls_up", "Left stick up", 0, SDL_SCANCODE_W, -1},
    {"ls_down", "Left stick down", 0, SDL_SCANCODE_S, -1},
    {"ls_left", "Left stick left", 0, SDL_SCANCODE_A, -1},
    {"ls_right", "Left stick right", 0, SDL_SCANCODE_D, -1},
    {"rs_up", "Right stick up", 0, 0, -1},
    {"rs_down", "Right stick down", 0, 0, -1},
    {"rs_left", "Right stick left", 0, 0, -1},
    {"rs_right", "Right stick right", 0, 0, -1},
};
// Ties two index constants to their rows: moving Triangle or R1 in the table stops the build.
static_assert(kActions[kTriangleAction].button == kPadTriangle && kActions[kR1Action].button == kPadR1);

namespace {

constexpr i32 kPlayers = 2;

enum TargetMethod : i32 { kTargetNone, kTargetStick, kTargetDpad };

struct PlayerBindings {
    i32 keys[kActionCount];
    i32 padButtons[kButtonActionCount];
    i32 padSlot;
    i32 deadzone[2];
    i32 targetStick;
    i32 targetMethod;
    i32 vibration[2];
    TagTargetLatches targetLatches;
};

struct Bindings {
    PlayerBindings player[kPlayers];
    i32 overlayKey = SDL_SCANCODE_F1;
    i32 overlayPad = -1;
    i32 chatKey = SDL_SCANCODE_TAB;
};

// The settings of player 1 are called ..._p1...
struct Key {
    char text[32];

    // The attribute counts the hidden this as argument 1, so the format is 2 and the values start
    // at 3.
    __attribute__((format(printf, 2, 3))) explicit Key(const char *format, ...)
    {
        va_list arguments;
        va_start(arguments, format);
        std::vsnprintf(text, sizeof(text), format, arguments);
        va_end(arguments);
    }
    // The pointer lives as long as the Key. A temporary one ends with the statement that makes it,
    // so a visitor must not keep the name.
    operator const char *() const { return text; }
};

// Test runs with one gamepad for both players.
bool padIsShared(i32 player)
{
    return player == 1 && Port_GetEnv("KLW_PAD_SHARED");
}

// targetMethod is not set here: loadPlayer and PortInput_ResetDefaults do that afterwards.
void setDefaults(PlayerBindings *player, i32 index)
{
    for (i32 i = 0; i < kActionCount; i++)
        player->keys[i] = index == 0 ? kActions[i].key : 0;
    for (i32 i = 0; i < kButtonActionCount; i++)
        player->padButtons[i] = kActions[i].padButton;
    player->padSlot = padIsShared(index) ? 0 : index;
    player->deadzone[0] = player->deadzone[1] = -1;
    player->targetStick = 0;
    player->vibration[0] = 1;
    player->vibration[1] = 100;
    player->targetLatches.stick = false;
}

// Every setting of a player but the target method, which is saved as soon as it changes.
template <class Visit>
void eachSetting(PlayerBindings *player, i32 index, Visit visit)
{
    const i32 n = index + 1;
    for (i32 i = 0; i < kActionCount; i++)
        visit(Key("key_p%d_%s", n, kActions[i].name), &player->keys[i]);
    for (i32 i = 0; i < kButtonActionCount; i++)
        visit(Key("pad_p%d_%s", n, kActions[i].name), &player->padButtons[i]);
    visit(Key("padslot_p%d", n), &player->padSlot);
    visit(Key("deadzone_p%d_ls", n), &player->deadzone[0]);
    visit(Key("deadzone_p%d_rs", n), &player->deadzone[1]);
    visit(Key("target_stick_p%d", n), &player->targetStick);
    visit(Key("vibration_p%d", n), &player->vibration[0]);
    visit(Key("vibration_p%d_strength", n), &player->vibration[1]);
}

void loadPlayer(PlayerBindings *player, i32 index)
{
    setDefaults(player, index);
    // The value already in place is the fallback, so setDefaults must run before this.
    eachSetting(player, index, [](const char *name, i32 *value) { *value = Port_Setting(name, *value); });
    player->padSlot = padIsShared(index) ? 0 : std::clamp(player->padSlot, kNoGamepad, kGamepadPlaces - 1);
    // -1 stays possible as the plain mapping. The upper end of 90 leaves stick_bytes a range to
    // stretch: it divides by 1 - deadzone / 100, here 0.1 at the least.
    for (i32 &deadzone : player->deadzone)
        deadzone = std::clamp(deadzone, -1, 90);
    player->targetStick = player->targetStick != 0;
    player->vibration[0] = player->vibration[0] != 0;
    player->vibration[1] = std::clamp(player->vibration[1], 0, 100);

    // The fallback when no method is saved: the D-pad setting, which both players share, wins over
    // the player's own stick switch.
    const i32 olderChoice = Port_Setting("tag_target_dpad", 0) ? kTargetDpad
                            : player->targetStick              ? kTargetStick
                                                               : kTargetNone;
    player->targetMethod =
        std::clamp<i32>(Port_Setting(Key("tag_target_method_p%d", index + 1), olderChoice), kTargetNone, kTargetDpad);
}

Bindings load()
{
    Bindings loaded;
    for (i32 i = 0; i < kPlayers; i++)
        loadPlayer(&loaded.player[i], i);
    loaded.overlayKey = Port_Setting("key_overlay", loaded.overlayKey);
    loaded.overlayPad = Port_Setting("pad_overlay", loaded.overlayPad);
    loaded.chatKey = Port_Setting("key_chat", loaded.chatKey);
    return loaded;
}

Bindings &bindings()
{
    // Built at the first call, and once even if threads meet here: C++ makes the others wait.
    static Bindings loaded = load();
    return loaded;
}

} // namespace

i32 *PortInput_Keys(i32 player)
{
    return bindings().player[player].keys;
}

i32 *PortInput_PadButtons(i32 player)
{
    return bindings().player[player].padButtons;
}

i32 *PortInput_PadSlot(i32 player)
{
    return &bindings().player[player].padSlot;
}

i32 *PortInput_Deadzone(i32 player)
{
    return bindings().player[player].deadzone;
}

i32 *PortInput_TargetStick(i32 player)
{
    return &bindings().player[player].targetStick;
}

TagTargetLatches *PortInput_TargetLatches(i32 player)
{
    return &bindings().player[player].targetLatches;
}

i32 *PortInput_Vibration(i32 player)
{
    return bindings().player[player].vibration;
}

i32 *PortInput_OverlayKey()
{
    return &bindings().overlayKey;
}

i32 *PortInput_OverlayPad()
{
    return &bindings().overlayPad;
}

i32 *PortInput_ChatKey()
{
    return &bindings().chatKey;
}

const char *PortInput_ActionLabel(i32 action)
{
    return kActions[action].label;
}

i32 PortInput_TagTargetMethod(i32 player, i32 method)
{
    if (player < 0 || player >= kPlayers)
        return kTargetNone;
    PlayerBindings &bound = bindings().player[player];
    if (method < kTargetNone || method > kTargetDpad)
        return bound.targetMethod;

    bound.targetMethod = method;
    // The older switch follows the method: 1 for the stick, 0 for the D-pad and for none.
    bound.targetStick = method == kTargetStick;
    Port_SettingSave(Key("tag_target_method_p%d", player + 1), bound.targetMethod);
    Port_SettingSave(Key("target_stick_p%d", player + 1), bound.targetStick);
    Port_SettingsWrite();
    bound.targetLatches = {};
    return method;
}

void PortInput_ChoosePad(i32 player, i32 place)
{
    // !player gives the other one, as players are 0 and 1. The other doesn't inherit this player's
    // old place but gets 0, or 1 if 0 was taken: when player 0 moves from 2 to 3 and player 1
    // holds 3, player 1 goes to 0. Both may be without a gamepad, so kNoGamepad displaces nobody.
    i32 *others = PortInput_PadSlot(!player);
    if (place == *others && place != kNoGamepad)
        *others = place == 0 ? 1 : 0;
    *PortInput_PadSlot(player) = place;
}

void PortInput_ResetDefaults(i32 player)
{
    // Must come before setDefaults, which writes the same place without looking at the other
    // player.
    PortInput_ChoosePad(player, player); // the other one may have it
    setDefaults(&bindings().player[player], player);
    // Stores the method and the stick switch at once; the other defaults wait for PortInput_Save.
    PortInput_TagTargetMethod(player, kTargetNone); // goes with the stick's switch
}

void PortInput_Save()
{
    Bindings &current = bindings();
    for (i32 i = 0; i < kPlayers; i++)
        eachSetting(&current.player[i], i, [](const char *name, const i32 *value) { Port_SettingSave(name, *value); });
    Port_SettingSave("key_overlay", current.overlayKey);
    Port_SettingSave("pad_overlay", current.overlayPad);
    Port_SettingSave("key_chat", current.chatKey);
    Port_SettingsWrite();
}

i32 PortInput_XboxGlyphs(i32 port)
{
    enum GlyphStyle { kAutomatic, kConsole, kXbox };
    // An unknown number counts as automatic and asks the gamepad.
    switch (Port_Setting("pad_glyph_style", kAutomatic)) {
    case kConsole:
        return 0;
    case kXbox:
        return 1;
    default:
        return Gamepads_IsXbox(port);
    }
}
