// The orb that shows a player's rank, with up to seven stars.
#pragma once

#include "gs/texture/pixels.h"

// Without pixels when there is no memory.
Pixels RankOrb_Draw(i32 stars);
