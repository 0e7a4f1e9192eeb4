// Fights on a disc that was drawn at random: discs_test.cpp starts each of them in a process of its own. They are
// disabled, since they need such a disc in KLX_TEST_DATA.
#pragma once

#include "peer/tag_lobby.h"
#include "tests/battle/played_fight.h"
#include "tests/disc/draw.h"

#include <vector>

class RandomFight : public PlayedFight {
protected:
    static constexpr i32 kFrames = 3600;

    RandomFight();

    i32 drawStage();
    std::vector<i32> drawTeam(i32 most);
    i32 drawCostume(i32 character);
    ItemSet drawItems();
    void beginTeams(TagPlay play, i32 left, i32 right);
    i32 beginPrepared() override; // with computers of all levels

    // Until the fight is over, or for so many frames.
    void watch(bool presses, i32 frames = kFrames);

    virtual i32 drawCharacter(i32 previous); // -1: he is the first

    // Presses that follow one another, last and overlap as a player's do.
    virtual Pad drawPad(const Pad &last);

    virtual void prepareFrame(i32) {}

    u32 drawLuck(); // the first of the numbers that the frames' draws begin with

    static Draw draw_;            // goes back with the game
    i32 frame_ = 0;               // that is watched now
    std::vector<i32> characters_; // who is on the disc
};
