// A picture on its way to a back end: words of red, green, blue and alpha, red lowest.
#pragma once

#include "platform/types.h"

#include <cstdlib>
#include <memory>

struct Pixels {
    struct Free {
        void operator()(void *memory) const { std::free(memory); }
    };

    std::unique_ptr<u32[], Free> words; // from malloc, as back ends want them; null when there was no memory
    i32 width = 0, height = 0;

    Pixels() = default;
    Pixels(i32 w, i32 h) : Pixels(std::malloc(static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4), w, h) {}
    Pixels(void *owned, i32 w, i32 h) : words(static_cast<u32 *>(owned)), width(w), height(h) {}

    u32 count() const { return static_cast<u32>(width * height); }
    u8 *bytes() const { return reinterpret_cast<u8 *>(words.get()); }
};
