// How the sample's computer fights.
#pragma once

#include "tests/disc/bytes.h"

constexpr i32 kComputerSteps = 16; // of its commands

Bytes writeComputerPlay();
