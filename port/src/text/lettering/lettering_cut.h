// Finds the letters in the picture of a name.
#pragma once

#include "text/lettering/name_lettering.h"

#include <span>
#include <string_view>
#include <vector>

// How strongly the fill of the letters shows in each pixel of a row, 0 to 255. The outline doesn't count.
using InkRow = std::vector<u8>;

// What belongs to a letter beyond any doubt.
inline constexpr i32 kCoreInk = 128;

struct LetterBox {
    i32 left = kSheetWidth, top = kSheetHeight, right = -1, bottom = -1; // all inside

    void add(i32 x, i32 y);
};

struct CutLetter {
    i32 character;
    bool afterSpace;
    LetterBox full;
    LetterBox core;
    std::vector<u8> pixels; // RGBA, of the full box
};

// Pieces of ink that touch: parts of a letter, before they are put together.
struct InkPiece {
    i32 root; // the piece that it was put together with, or itself
    i32 area = 0;
    LetterBox box = {};
};

struct NameCut {
    bool matches = false; // as many letters as in the name
    i32 found = 0;
    std::vector<CutLetter> letters;
    std::vector<InkPiece> pieces;
};

// The letters of a name, from the pixels and the ink of its row.
NameCut Lettering_CutName(std::string_view name, std::span<const u8> pixels, const InkRow &ink);
