// What lies in archives within archives, packed or not.
#pragma once

#include "tests/disc/other_disc.h"

#include <functional>
#include <optional>
#include <span>

// Returns what an entry becomes; nothing for one that stays as it is.
using EntryChange = std::function<std::optional<Bytes>(std::span<const u8> entry)>;

void changeEntries(Bytes *file, const EntryChange &change);

// Those of the sample's menus.
std::vector<i32> menuArchives();

// Those of the fighters' models.
std::vector<i32> fighterModels(OtherDisc &disc);

template <class List>
void shuffle(ThemeDraw &draw, List &list)
{
    for (std::size_t i = list.size(); i > 1; i--) {
        std::size_t other = i - 1;
        draw.set(&other, draw.below(static_cast<u32>(i)));
        std::swap(list[i - 1], list[other]);
    }
}
