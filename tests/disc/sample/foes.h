// The computer's fighters in the ultimate modes: everybody at every strength, then one row of the writer's choice.
#pragma once

#include "tests/disc/bytes.h"

constexpr i32 kFoeStrengths = 5;

i32 foeRow(i32 fighter, i32 strength); // the fighters are counted round and round
i32 lastFoeRow();
Bytes writeFoes(i32 lastCharacter); // UbFoeRow::kNobody or kAny
