// A picture to draw sample data on, with plain shapes and text.
#pragma once

#include "platform/types.h"

#include <string_view>
#include <utility>
#include <vector>

struct Colour {
    u8 r, g, b, a = 255;
};

Colour mix(Colour from, Colour to, float part);

class Canvas {
public:
    Canvas(u32 width, u32 height, Colour colour = {0, 0, 0, 0}) : width_(width), pixels_(width * height, colour) {}

    Canvas(u32 width, std::vector<Colour> pixels) : width_(width), pixels_(std::move(pixels)) {}

    u32 width() const { return width_; }
    u32 height() const { return static_cast<u32>(pixels_.size()) / width_; }
    const std::vector<Colour> &pixels() const { return pixels_; }
    Colour at(u32 x, u32 y) const { return pixels_[y * width_ + x]; }

    Canvas &fill(i32 left, i32 top, i32 right, i32 bottom, Colour colour);

    // From one colour at the top to another at the bottom.
    Canvas &shade(i32 left, i32 top, i32 right, i32 bottom, Colour from, Colour to);
    Canvas &disc(float x, float y, float radius, Colour colour);

    // With round corners.
    Canvas &box(i32 left, i32 top, i32 right, i32 bottom, float radius, Colour from, Colour to);

    // Letters of `size` pixels in height, standing on the line y. Returns where the next one would begin.
    float text(float x, float y, float size, std::u16string_view text, Colour colour, bool bold = false);
    static float textWidth(float size, std::u16string_view text, bool bold = false);

    // Bold letters with a border around them.
    Canvas &title(float x, float y, float size, std::u16string_view text, Colour colour, Colour border, float width);

    // A part of the picture at another size.
    Canvas stretched(u32 x, u32 y, u32 width, u32 height, u32 newWidth, u32 newHeight) const;
    Canvas resized(u32 newWidth, u32 newHeight) const { return stretched(0, 0, width_, height(), newWidth, newHeight); }

    // Puts another picture over this one.
    Canvas &draw(i32 x, i32 y, const Canvas &picture);

private:
    void blend(i32 x, i32 y, Colour colour, float cover);

    u32 width_;
    std::vector<Colour> pixels_;
};
