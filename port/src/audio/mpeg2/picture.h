// A picture as the video has it: brightness for every pixel, two colour differences for every four.
#pragma once

#include "platform/types.h"

#include <vector>

class Mpeg2Picture {
public:
    // Black, in whole macroblocks of 16 x 16 pixels.
    void resize(i32 width, i32 height);

    i32 width() const { return width_; }
    i32 height() const { return height_; }
    i32 columns() const { return (width_ + 15) / 16; }
    i32 rows() const { return (height_ + 15) / 16; }

    // Brightness 0, then the differences to blue and to red. The last two are half as wide and high.
    u8 *plane(i32 number) { return planes_.data() + offsetOf(number); }
    const u8 *plane(i32 number) const { return planes_.data() + offsetOf(number); }
    i32 stride(i32 number) const { return columns() * (number ? 8 : 16); }

    void toRgba(u8 *rgba, u8 alpha) const;

private:
    i32 offsetOf(i32 number) const { return columns() * rows() * (number ? 192 + 64 * number : 0); }

    i32 width_ = 0;
    i32 height_ = 0;
    std::vector<u8> planes_;
};
