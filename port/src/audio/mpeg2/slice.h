// Decodes slices of pictures that stand for themselves: rows of macroblocks.
#pragma once

#include "audio/mpeg2/picture.h"
#include "audio/mpeg2/tables.h"

#include <span>

// What the headers before a slice say about it.
struct Mpeg2SliceFormat {
    std::array<u8, 64> matrix; // in rows
    i32 dcPrecision;
    bool nonlinearScale;
    bool secondTable; // for coefficients
    bool alternateScan;
    bool frameBlocksOnly;
};

void decodeSlice(std::span<const u8> data, i32 row, const Mpeg2SliceFormat &format, Mpeg2Picture &picture);
