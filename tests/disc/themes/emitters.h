// Draws what effects look like: emitters of all kinds, with pictures of many sizes.
#pragma once

#include "core/real.h"
#include "tests/disc/other_disc.h"

// Some effects are never told to end, and do so by themselves.
enum class EmitterEnd { kAtEvents, kAlone };

// A set and the entries that follow it in a pack, at most so many in all.
std::vector<Bytes> drawEmitterSet(ThemeDraw &draw, EmitterEnd end = EmitterEnd::kAtEvents, i32 room = 200);

// Draws all numbers of a field, which may have keys and parts. Many are 0 on a disc.
template <class Field>
void fill(ThemeDraw &d, Field *field, float least, float most,
          std::source_location place = std::source_location::current())
{
    for (auto *number = reinterpret_cast<Real *>(field); number < reinterpret_cast<Real *>(field + 1); number++)
        d.set(number, d.chance(20) ? 0.f : d.between(least, most), place);
}
