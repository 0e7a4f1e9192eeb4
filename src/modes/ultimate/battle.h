// The player's side of a battle of the ultimate modes, from what he chose; completes the setup.
#pragma once

#include "platform/types.h"

constexpr i32 kMostMembers = 5;

void Ub_SetupTeam();

// One fighter, when the side itself is set already.
void Ub_SetupSolo();
