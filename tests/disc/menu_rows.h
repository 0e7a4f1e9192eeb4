// Rows of the sample's menus: a plate that is plain or lit, with a word on it that the game chooses from a strip.
#pragma once

#include "tests/disc/canvas.h"
#include "tests/disc/menu_movie.h"

constexpr i32 kWordHeight = 32;

// Words below one another, in a picture of this width whose height is a power of two.
Canvas drawWordStrip(const std::vector<std::u16string_view> &words, u32 width, bool lit, bool centred = false);

// Slots of both looks of the plate, and the size at which it shows.
struct RowPlate {
    i32 plain, lit;
    u16 width, height;
};

struct RowWord {
    std::string clip; // it should end in "_off", as the game looks for words by their ends
    i32 slot;
    u16 width;
    i32 left = 0;
};

MovieClip rowClip(const std::string &name, i32 x, i32 y, const RowPlate &plate, const RowWord &word,
                  const MovieShift &outside = {});

// Names with their numbers from 1 on, for labels that bring in rows or take them out.
std::vector<std::string> numberedNames(const std::string &start, i32 count);
