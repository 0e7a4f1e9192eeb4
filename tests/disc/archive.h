// Writes the game's packs: a count, then the offset of each entry and that of the end. Entry 1 comes first.
#pragma once

#include "tests/disc/bytes.h"

#include <string_view>

Bytes writeArchive(const std::vector<Bytes> &entries);
std::vector<Bytes> readArchive(const Bytes &archive);

// A text of the game: 16-bit codes up to a zero.
Bytes writeText(std::u16string_view text);

// A list of texts. Its first one is number 0. The disc marks each with a byte order mark; those that lack it get one.
Bytes writeTextTable(const std::vector<std::u16string_view> &texts);
