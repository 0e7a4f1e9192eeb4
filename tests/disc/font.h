// Writes a font of the game: a sheet of glyphs and the table that finds them.
#pragma once

#include "tests/disc/bytes.h"

#include <string_view>

// Letters of `size` pixels for all of Latin-1 and the given codes above it, ascending.
Bytes writeFont(float size, bool bold = false, std::u16string_view more = {});
