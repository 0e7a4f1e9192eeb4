// Where the fighters of the two views are. The game's thread only.
#pragma once

#include "platform/types.h"

struct ModsGameState {
    struct View {
        i32 present;
        float x, y, z;
        float yaw;
    };
    i32 inBattle; // both are there
    i32 isSplit;
    View views[2];
};

i32 PortMods_Read(ModsGameState *state); // returns whether a battle runs
