// What the team select has in the duel's archive besides the fighter select's parts.
#pragma once

#include "tests/disc/bytes.h"

#include <vector>

// Entry n of the archive is number n - 1 here.
void addTeamSelect(std::vector<Bytes> *entries);

// The pictures of a team's cost: 13, 14 and 16 of the duel's archive, 3 to 5 of others.
std::vector<Bytes> writeCostPictures();

// Sets and animations of a team's plate, and the digits of a fighter's cost, in cells of 32 x 32.
Bytes writeTeamBand();
Bytes writeTeamFrames();
Bytes writeTeamFinish();
Bytes writeTeamMovie(i32 side);
Bytes writeCostDigits();
