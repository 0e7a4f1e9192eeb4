// Two players of different machines in one team. See coop_scene.cpp.
#pragma once

#include "peer/tag_room.h"

TagInputRecord CoopScene_Play(i32 test, u32 frame); // what this seat's player presses
