/*
 * Writes the table of node pairs between which bolts run, and paints two pictures for them from
 * brightness formulas.
 */
#include "tests/disc/bolts.h"

#include "effects/aura/bolt.h"
#include "tests/disc/effects.h"

#include <cmath>

// Across the trunk and the arms; the second group has the legs and the head.
Bytes writeBoltPlaces()
{
    constexpr BoltRow kRows[BoltRow::kRows] = {{{3, 17}, 5.0_r, 0.2_r, 0.6_r},  {{17, 47}, 5.0_r, 0.0_r, 0.5_r},
                                               {{20, 21}, 4.0_r, 0.0_r, 1.0_r}, {{34, 35}, 4.0_r, 0.0_r, 1.0_r},
                                               {{10, 11}, 4.0_r, 0.0_r, 0.8_r}, {{14, 15}, 4.0_r, 0.0_r, 0.8_r},
                                               {{10, 3}, 4.0_r, 0.0_r, 0.8_r},  {{17, 47}, 4.0_r, 0.4_r, 0.5_r}};

    return Bytes().put(kRows);
}

Bytes writeBoltLight()
{
    // Depends on y only: a band along the whole picture, 1.8 in the middle and 0 at both edges.
    return TextureSet().add(paintLight([](float, float y) { return 1.8f * (1 - std::fabs(2 * y - 1)); })).write();
}

// Four stars in one picture.
Bytes writeBoltFlashes()
{
    return TextureSet()
        .add(paintLight([](float x, float y) {
            // Finds the centre of the quarter that holds the point, then measures from it so that
            // each star spans -1..1.
            const float half = x < 0 ? -0.5f : 0.5f, middle = y < 0.5f ? 0.25f : 0.75f;
            const float across = 2 * (x - half), up = 4 * (y - middle);
            // Gives 0, 1, 2 or 3 by quarter, so that no two stars are turned alike.
            const float turn = (half > 0 ? 1.0f : 0.0f) + (middle > 0.5f ? 2.0f : 0.0f);
            const float beams = std::pow(std::fabs(std::cos(2 * std::atan2(up, across) + turn)), 6.0f);
            return 1.6f * (1 - std::hypot(across, up)) * (0.3f + 0.7f * beams);
        }))
        .write();
}
