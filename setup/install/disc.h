// The first step: which edition's disc an image holds.
#pragma once

#include "setup/install/disc_programs.h"
#include "setup/install/editions.h"

struct GameDisc {
    Iso iso;
    const Edition *edition;
    GamePrograms programs;
};

GameDisc Step_Disc(const std::string &image);
