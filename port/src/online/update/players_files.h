// What an update leaves alone.
#pragma once

#include <string>
#include <string_view>

// Whether a file of this name, below the program's folder, is the player's and not the release's.
bool PlayersFiles_Has(std::string_view name);

// The new list of fonts, with those that the player has added to the old one.
std::string PlayersFiles_MergeFonts(const std::string &released, const std::string &old);
