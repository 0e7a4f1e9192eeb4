// Players without any sense, for whole matches, and whether both saw the same.
#pragma once

#include "tests/net/two_copies.h"

// KLW_NET_SCRIPT: they choose somebody, or a whole team, and then fight.
std::string writeFight(const std::string &path, u32 seed = 2);

// Fails where a battle was not the same for both. Returns how many blanks were.
i32 expectSameBattles(const NetCopy &one, const NetCopy &other);
