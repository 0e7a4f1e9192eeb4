/*
 * Builds the list of entries for the balls of light: their pictures, colours, tail, and the sparks
 * that burst out of them. writeOrbs fixes the order of the entries and takes each from one of the
 * other writers. The sparks come from an ordinary emitter set, of which only some entries are
 * picked.
 */
#include "tests/disc/orbs.h"

#include "effects/particles/orbs/orb.h"
#include "tests/disc/effects.h"
#include "tests/disc/emitter_set.h"

#include <cmath>

namespace {

constexpr Colour kColours[OrbColours::kModes] = {{150, 200, 255}, {255, 220, 110}, {255, 110, 80}, {150, 255, 150},
                                                 {210, 140, 255}, {255, 255, 255}, {255, 160, 210}};

Bytes writeColours()
{
    OrbColours colours{};
    for (i32 i = 0; i < OrbColours::kModes; i++) {
        // The halving is done in whole numbers, so 255 becomes 127 and 150 becomes 75.
        const auto channel = [](u8 value) { return Real(static_cast<float>(value / 2)); }; // 128 is full light
        colours.colours[i] = {channel(kColours[i].r), channel(kColours[i].g), channel(kColours[i].b), 128.0_r};
    }
    colours.startAlpha = 1.0_r;
    colours.endAlpha = 0.5_r;
    colours.middle = 0.5_r;
    return Bytes().put(colours);
}

Bytes writeTail()
{
    OrbDef tail{};
    tail.speed = {3.0_r, 2.0_r, 1.0_r};
    tail.extraSpeed = {1.0_r, 1.0_r, 1.0_r};
    tail.size = {3.0_r, 2.5_r, 1.0_r};
    tail.extraSize = {1.0_r, 1.0_r, 0.5_r};
    tail.middle = 0.5_r;
    tail.life = 1.0_r;
    tail.fadeIn = 0.05_r;
    tail.fadeOut = 0.2_r;
    tail.reach = 1.0_r;
    tail.spacing = 4.0_r;
    tail.lag = 0.3_r;
    for (i32 i = 0; i < OrbDef::kBursts; i++) {
        tail.burstSize[i] = 2.0_r;
        tail.burstTime[i] = 0.1_r;
    }
    tail.nodes = 10;
    tail.extraNodes = 2;
    tail.interval = 1;
    tail.count = 2;
    tail.columns = tail.rows = 1;
    tail.layer = 1;
    return Bytes().put(tail);
}

// Textures, how they fly, colours.
std::vector<Bytes> writeSparks(Colour colour, float size, float speed)
{
    std::vector<Bytes> entries = EmitterSet(0).addSparks(kAtStart, 0, {colour, size}, {12, speed, 0.5f}).write();
    // Without the set's first entry, index 0 has the textures, 1 how the sparks fly and 2 their
    // colours, which is what writeOrbs counts on.
    entries.erase(entries.begin());
    return entries;
}

} // namespace

std::vector<Bytes> writeOrbs()
{
    const Texture glow = paintLight([](float x, float y) { return 1.3f * (1 - std::hypot(x, 2 * y - 1)); });
    TextureSet glows;
    // Each mode gets its own copy of the same picture; what tells the modes apart here is their
    // colours.
    for (i32 i = 0; i < OrbColours::kModes; i++)
        glows.add(glow);
    const std::vector<Bytes> slow = writeSparks({}, 1.5f, 0.6f), fast = writeSparks({}, 1, 1.5f),
                             faster = writeSparks({}, 0.6f, 2.5f);
    // Eight entries come first, and of the fastest sparks only the flight is among them. The
    // colours follow, so those of mode m are entry 8 + m, counted from 0.
    std::vector<Bytes> entries = {glows.write(), writeColours(), writeTail(), slow[0],
                                  slow[1],       fast[0],        fast[1],     faster[1]};
    for (const Colour &colour : kColours)
        entries.push_back(writeSparks(colour, 1, 1)[2]);
    return entries;
}
