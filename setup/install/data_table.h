// The file "Klexane.dat" says which bytes of the disc's programs the game takes into its tables. It comes with the
// game; the setup gives it the checksum of this disc's bytes.
#pragma once

#include "core/start/game_programs.h"

void step_tables(const std::string &root, const GamePrograms &programs);
