// Counts colours, up to a number of different ones.
#pragma once

#include "platform/types.h"

#include <algorithm>
#include <optional>
#include <unordered_map>
#include <vector>

class ColourCounter {
public:
    explicit ColourCounter(u32 most) : most_(most) {}

    // Returns false for a new colour when there are as many already.
    bool add(u32 colour)
    {
        const auto known = places_.find(colour);
        if (known != places_.end()) {
            colours_[known->second].count++;
            return true;
        }
        if (colours_.size() == most_)
            return false;
        places_[colour] = colours_.size();
        colours_.push_back({colour, 1});
        return true;
    }

    // The first of those that are equally frequent.
    std::optional<u32> mostFrequent() const
    {
        const auto found = std::ranges::max_element(colours_, {}, &Colour::count);
        return found == colours_.end() ? std::nullopt : std::optional(found->colour);
    }

private:
    struct Colour {
        u32 colour;
        u32 count;
    };

    u32 most_;
    std::vector<Colour> colours_;
    std::unordered_map<u32, std::size_t> places_;
};
