// The two programs on the game's disc, and how editions are told apart by them.
#pragma once

#include "core/start/game_programs.h"
#include "setup/install/disc_image.h"

// Raises Stop when the image has no such programs.
GamePrograms DiscPrograms_Read(Iso &iso);

std::string sha1(std::string_view bytes); // as small hexadecimal digits
