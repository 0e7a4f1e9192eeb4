// Packs data as the disc's sprite sheets, animations and menu files are packed.
#pragma once

#include "tests/disc/bytes.h"

#include <optional>
#include <span>
#include <vector>

std::vector<u8> packBytePairs(std::span<const u8> data);
Bytes pack(const Bytes &file);

// The same in a moment, and less small.
Bytes packRuns(const Bytes &file);

// The same without pairs: quick, and no smaller.
Bytes packAsItIs(const Bytes &file);

// Nothing for what isn't packed.
std::optional<Bytes> unpack(std::span<const u8> packed);
