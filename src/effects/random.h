// The random fraction that most effects draw.
#pragma once

#include "console/console.h"
#include "core/real.h"

inline Real EftRand_Fraction() // from 0 to 1
{
    return Real(Port_Rand()) / Real::fromBits(0x4EFFFFFF);
}

struct EftSpread {
    Real base, range;

    Real pick() const { return base + range * EftRand_Fraction(); }
};
