// Unpacks the disc's files into the game's data folder.
#pragma once

#include "setup/install/disc.h"

struct DataFolder {
    std::string path;        // with "/" at its end
    std::string shared = {}; // another edition's, whose equal files get a second name here instead of a copy
};

// Where this edition belongs: the second one lies within the first one's folder. Notes the language there.
DataFolder select_data_root(const std::string &root, const Edition &edition);

// Files that are there and right are kept.
void step_data(GameDisc &disc, const DataFolder &folder);
