// A sample fighter's head as the battle's display shows it, 64 pixels wide and high.
#pragma once

#include "tests/disc/fighters/fighter.h"

Canvas paintPortrait(const Fighter &fighter);

// Head and chest, 256 x 512, as the menus show whom one chooses.
Canvas paintBust(const Fighter &fighter);
