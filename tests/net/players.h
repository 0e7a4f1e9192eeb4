// Players without any sense, for whole matches, and whether both saw the same.
#pragma once

#include "tests/net/two_copies.h"

#include <set>

// KLW_NET_SCRIPT: they choose somebody, or a whole team, and then fight.
std::string writeFight(const std::string &path, u32 seed = 2);

// The same for two who show all that a battle has, a menu, a transformation, another stage, and fight again.
std::string writeEverything(const std::string &path);

// Fails where a battle was not the same for both. Returns how many blanks were.
i32 expectSameBattles(const NetCopy &one, const NetCopy &other);

// What happened in matches.
struct BattleEvents {
    void add(const NetCopy &copy);

    i32 battles, menus, stageChanges, transformations;
    std::set<i32> fighters;
};
