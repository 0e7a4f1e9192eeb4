// How the sample's computer fights.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeComputerPlay();
