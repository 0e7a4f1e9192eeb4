// The bindings of both players: keys, gamepad buttons, sticks, vibration and tag-team targeting.
//
// The accessors return the values themselves; the overlay edits them in place and saves them with PortInput_Save.
// Players count from 0.
#pragma once

#include "platform/types.h"

constexpr i32 kActionCount = 24;
constexpr i32 kButtonActionCount = 16; // the rest moves the sticks

// Gamepad bindings beyond the buttons.
constexpr i32 kBindLeftTrigger = 100;
constexpr i32 kBindRightTrigger = 101;

// One choice a push: the stick and the D-pad must rest before the next. After a change of the method, what is held
// counts as a new choice.
struct TagTargetLatches {
    bool stick;
    u32 dpad;
};

i32 *PortInput_Keys(i32 player);       // kActionCount scancodes, 0 none
i32 *PortInput_PadButtons(i32 player); // kButtonActionCount gamepad buttons, -1 none
i32 *PortInput_PadSlot(i32 player);    // his gamepad's place, kNoGamepad for none
i32 *PortInput_Deadzone(i32 player);   // left and right stick in percent, -1 for the plain mapping
i32 *PortInput_TargetStick(i32 player);
TagTargetLatches *PortInput_TargetLatches(i32 player);
i32 *PortInput_Vibration(i32 player); // on, strength in percent
i32 *PortInput_OverlayKey();
i32 *PortInput_OverlayPad();
i32 *PortInput_ChatKey();

const char *PortInput_ActionLabel(i32 action);

// How tag-team targets are chosen: 0 not at all, 1 right stick, 2 D-pad. Other values only ask.
i32 PortInput_TagTargetMethod(i32 player, i32 method);

// Takes the place from the other player, who gets another one.
void PortInput_ChoosePad(i32 player, i32 place);

void PortInput_ResetDefaults(i32 player);
void PortInput_Save();

// 1 when button pictures should be those of an Xbox controller.
i32 PortInput_XboxGlyphs(i32 port);
