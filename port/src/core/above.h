// The few things that core asks of the floors above it, which define them.
#pragma once

#include "platform/types.h"

#include <functional>

// Nonzero while a session that was arranged online runs.
i32 Port_NetSession();

// Starts the next copy of the program, which finds the player's online accounts free. Once it runs, this copy stays
// away from them. Returns what `start` returns.
bool unlockIdentities(const std::function<bool()> &start);

// Undoes an update that was cut off. The program that lies on the disk then starts anew in this one's place, since
// files of two versions don't go together.
void Port_SettleUpdate();
