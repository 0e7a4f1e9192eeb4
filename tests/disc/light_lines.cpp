/*
 * Paints lines of light from brightness formulas through paintLight and packs them as textures.
 * Rays and vanish lines are sets of a single texture; the streaks add colours and the settings of
 * their kinds as separate entries.
 */
#include "tests/disc/light_lines.h"

#include "core/math/types.h"
#include "effects/particles/streak.h"
#include "tests/disc/effects.h"

#include <cmath>

// Bright near their middle.
Bytes writeRays()
{
    // Rises over the first eighth of y, peaks there at 1.5 * 0.875 = 1.31 and fades to zero at y =
    // 1.
    const Texture ray =
        paintLight([](float x, float y) { return 1.5f * (1 - std::fabs(x)) * std::fmin(1, 8 * y) * (1 - y); });
    return TextureSet().add(ray).write();
}

static Texture paintLine()
{
    constexpr float kPi = 3.14159f;
    // The sine brings both ends down to zero.
    return paintLight([](float x, float y) { return 1.5f * (1 - std::fabs(x)) * std::sin(kPi * y); });
}

Bytes writeVanishLines()
{
    return TextureSet().add(paintLine()).write();
}

std::vector<Bytes> writeStreaks()
{
    constexpr u32 kColours = 7, kKinds = 10;
    constexpr Vec4 kWhite = {128.0_r, 128.0_r, 128.0_r, 100.0_r};

    const Texture streak = paintLight([](float x, float y) { return 1.5f * (1 - x * x) * (1 - std::fabs(2 * y - 1)); });
    TextureSet textures;
    Bytes colours;
    // Each texture gets one colour, so the two counts stay equal.
    for (u32 i = 0; i < kColours; i++) {
        textures.add(streak);
        colours.put(kWhite);
    }
    StreakDef kind{};
    kind.width = {8.0_r, 10.0_r};
    kind.height = {0.1_r, 0.2_r};
    kind.life = {0.3_r, 0.3_r};
    kind.longestDelay = 10.0_r;
    kind.fadeOut = 10.0_r;
    kind.start = {-25.0_r, 15.0_r};
    kind.speed = {2.0_r, 2.0_r};
    kind.breadth = 24.0_r;
    kind.cover = 0.3_r;
    kind.layer = 1;
    kind.count = 40;
    std::vector<Bytes> entries = {textures.write(), colours};
    // Ten equal copies take entries 2 to 11, after textures and colours.
    entries.insert(entries.end(), kKinds, Bytes().put(kind));
    return entries;
}
