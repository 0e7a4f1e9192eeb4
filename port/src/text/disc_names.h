// Names that the disc shows only in its pictures.
//
// Whoever owns a disc can read them there and fill them in. What needs a list that is empty stays off.
#pragma once

#include "sys/types.h"

#include <span>

struct DiscStageNames {
    std::span<const char *const> names;
    std::span<const i32> rows; // where each one stands on the sheets of stage names, which have four rows each
};

// 24 names in the first rows of the English disc, and 13 of the Spanish one.
inline constexpr DiscStageNames kEnglishStages = {};
inline constexpr DiscStageNames kSpanishStages = {};
