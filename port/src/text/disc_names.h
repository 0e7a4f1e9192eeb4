// Names that the disc shows only in its pictures.
//
// Whoever owns a disc can read them there and write them into "names.txt", in the folder with the game's data. Each
// line has what the name is of (stage or song), its row, counted through all sheets, and the name, between tabs.
// What needs a list that is empty stays off.
#pragma once

#include "platform/types.h"

#include <span>
#include <string>

struct DiscNames {
    std::span<const char *const> names;
    std::span<const i32> rows;
};

const DiscNames &Disc_StageNames();
const DiscNames &Disc_SongNames();
std::string Disc_NamesPath();
