// Numbers in the sample's menus: the sheet with their digits, and the clips that show one digit each.
#pragma once

#include "tests/disc/canvas.h"
#include "tests/disc/menu_movie.h"

constexpr u16 kDigitSheet = 128; // wide and high, with cells of 32 x 32

Canvas drawMenuDigits();

struct DigitRow {
    const char *clips; // a format that makes names of numbers, counted from the units
    i32 first, count;
    i32 right, y; // where the units end
    i32 slot;
    u16 width = 22, height = 26; // of a digit
};
std::vector<MovieClip> digitClips(const DigitRow &row);
