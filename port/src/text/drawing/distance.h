// How far each pixel of a picture is from the ones that count.
#pragma once

#include "platform/types.h"

#include <vector>

// What a pixel is given that doesn't count itself.
inline constexpr float kNoSite = 1e12f;

// Of one line: in, with `stride` from value to value, holds the square of each pixel's own distance, out gets that of
// the smallest one to any. sites needs room for count, bounds for one more.
void menu_text_distance_line(const float *in, float *out, i32 count, i32 stride, i32 *sites, float *bounds);

// Distances from squares, of a whole picture.
std::vector<float> distances(std::vector<float> squares, i32 width, i32 height);
