// What the selects of missions, survival and courses look like: plates with names and ranks, and a panel with foes and
// best results that comes in for one of them.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

#include <string>
#include <vector>

// The bitmaps that all of them have.
constexpr std::size_t kPlateBitmaps = 9;

struct PlateScreen {
    i32 plates;
    i32 pageArt;       // bitmap of the left arrow, and behind it a stroke; -1 where there is only one page
    i32 face;          // bitmap of the guide; his eyes and mouth follow
    std::string label; // before a plate's number
    i32 firstNumber;
    std::string cancel;
    std::string bestWord;  // the clip
    std::vector<i32> foes; // bitmaps; survival counts them instead
};
Bytes writePlateMovie(const PlateScreen &screen);

// So many pictures, all but these empty. `records`: which one each of the shared bitmaps shows.
std::vector<Canvas> drawPlatePictures(std::size_t count, const std::size_t (&records)[kPlateBitmaps]);

// The letters of the ranks 1 to 4 in cells of this size; 0 is empty.
Canvas drawRanks(i32 size);

// 512 x 256.
Canvas drawDetailPanel();
