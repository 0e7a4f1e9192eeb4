// Players without any sense, for whole matches, and whether both saw the same.
#pragma once

#include "core/input/pad_record.h"
#include "tests/net/two_copies.h"
#include "tests/run/folder.h"

#include <deque>
#include <random>
#include <set>

// One of them. He doesn't look at the screen.
class Player {
public:
    // With menus he first chooses somebody, or a whole team, and what he does in a fight also leads through the menus
    // after it.
    Player(u32 seed, bool usesMenus);

    PadRecord next(); // in each blank

private:
    struct Step {
        PadRecord pad;
        u32 blanks;
    };

    void hold(u32 buttons, u32 blanks, u8 leftY = kNeutralPad.leftY);
    void tap(u32 buttons);
    PadButton anyDirection();
    void choose();
    void attack();
    void useTechnique();
    void pressAnything();
    void fight();

    std::mt19937 random_;
    const bool usesMenus_, isLazy_; // so that the other one can win
    std::deque<Step> steps_;
};

// KLW_NET_SCRIPT: they choose somebody, or a whole team, and then fight.
std::string writeFight(const std::string &path, u32 seed = 2);

// The same for two who show all that a battle has, a menu, a transformation, another stage, and fight again.
std::string writeEverything(const std::string &path);

// Game data in the folder that differ from the sample's only in what may differ between players: the fighters move
// their lips as in the other language. Returns their place.
std::string linkOtherLips(const TestFolder &folder);

// Fails where a battle was not the same for both. Returns how many blanks were.
i32 expectSameBattles(const NetCopy &one, const NetCopy &other);

// What happened in matches.
struct BattleEvents {
    void add(const std::map<i32, std::string> &blanks);

    i32 battles, menus, stageChanges, transformations;
    std::set<i32> fighters;
};
