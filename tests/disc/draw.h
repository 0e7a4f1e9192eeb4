// Draws numbers and choices, the same from the same seed on all machines.
#pragma once

#include "platform/types.h"

#include <iterator>
#include <random>

class Draw {
public:
    explicit Draw(u32 seed) : random_(seed) {}

    u32 bits() { return static_cast<u32>(random_()); }
    u32 below(u32 limit) { return bits() % limit; }
    i32 between(i32 least, i32 most) { return least + static_cast<i32>(below(static_cast<u32>(most - least) + 1)); }
    float between(float least, float most)
    {
        constexpr u32 kSteps = 1000;
        return least + (most - least) * static_cast<float>(below(kSteps + 1)) / kSteps;
    }
    bool chance(u32 percent) { return below(100) < percent; }
    u32 flags(u32 all) { return bits() & all; } // any combination of these bits

    template <typename List>
    const auto &any(const List &list)
    {
        return *std::next(std::begin(list), below(static_cast<u32>(std::size(list))));
    }

private:
    std::mt19937 random_;
};
