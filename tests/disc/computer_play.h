// How the sample's computer fights.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeComputerPlay();

// Rules can share a roll between choices. Each situation has a row of them, in several tables; the sample's own rules
// do without them.
u8 getComputerChoice(i32 row, i32 column);
Bytes writeComputerChoices(i32 rows, i32 columns);
