// Names that the disc shows only in its pictures.
//
// Whoever owns a disc can read them there and fill them in. What needs a list that is empty stays off.
#pragma once

#include "sys/types.h"

#include <span>

struct DiscNames {
    std::span<const char *const> names;
    std::span<const i32> rows; // where each one stands, through all sheets
};

// Of the disc in use.
const DiscNames &Disc_StageNames();
const DiscNames &Disc_MenuNames(); // the entries of the main menu
