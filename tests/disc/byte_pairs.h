// Packs data as the disc's sprite sheets, animations and menu files are packed.
#pragma once

#include "tests/disc/bytes.h"

#include <span>
#include <vector>

std::vector<u8> packBytePairs(std::span<const u8> data);
Bytes pack(const Bytes &file);

// The same without pairs: quick, and no smaller.
Bytes packAsItIs(const Bytes &file);
