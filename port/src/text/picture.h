// Pictures that are handed out, in memory that others free.
#pragma once

#include "platform/types.h"

#include <cstdlib>
#include <memory>
#include <new>

struct Free {
    void operator()(void *memory) const { std::free(memory); }
};

// Cleared.
template <class Pixel>
Pixel *Picture_NewPixels(u64 count)
{
    void *pixels = std::calloc(count, sizeof(Pixel));
    if (!pixels)
        throw std::bad_alloc();
    return static_cast<Pixel *>(pixels);
}

// In RGBA.
struct RgbaPicture {
    std::unique_ptr<u32[], Free> pixels; // null: there is no picture
    i32 width = 0, height = 0;

    u8 *release(i32 *outWidth, i32 *outHeight)
    {
        *outWidth = width;
        *outHeight = height;
        return reinterpret_cast<u8 *>(pixels.release());
    }
};

// Transparent.
inline RgbaPicture Picture_New(i32 width, i32 height)
{
    const u64 count = static_cast<u64>(width) * static_cast<u64>(height);
    return {std::unique_ptr<u32[], Free>(Picture_NewPixels<u32>(count)), width, height};
}

// A part of a picture.
struct PixelRect {
    u32 *pixels; // of the picture
    i32 stride;
    i32 x, y, width, height;

    u32 *line(i32 i) const { return pixels + (y + i) * stride + x; }
};

// Puts a part of another picture there, each pixel scale times as large. The width and height are those of the target.
inline void Picture_Enlarge(const u32 *source, i32 stride, i32 scale, const PixelRect &target)
{
    for (i32 y = 0; y < target.height; y++)
        for (i32 x = 0; x < target.width; x++)
            target.line(y)[x] = source[y / scale * stride + x / scale];
}

inline RgbaPicture Picture_MakeEnlarged(const u32 *source, i32 width, i32 height, i32 scale)
{
    RgbaPicture picture = Picture_New(width * scale, height * scale);
    Picture_Enlarge(source, width, scale, {picture.pixels.get(), picture.width, 0, 0, picture.width, picture.height});
    return picture;
}
