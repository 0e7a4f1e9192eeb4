// How a player picks targets in tag-team battles: the last byte of the pad record.
#pragma once

#include "core/input/mapping.h"
#include "core/input/sticks.h"

// The right stick rests for the game when it picks a target.
u8 TagTarget_ByStick(TagTargetLatches *latches, StickBytes *right);
u8 TagTarget_ByDpad(TagTargetLatches *latches, u32 buttons);

// Reads the choice of the player whose record has these buttons (a set bit is a pressed one), by the player's method.
u8 TagTarget_Read(i32 player, u32 buttons, StickBytes *right);
