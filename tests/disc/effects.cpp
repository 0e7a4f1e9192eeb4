#include "tests/disc/effects.h"

#include "tests/disc/archive.h"
#include "tests/disc/auras.h"
#include "tests/disc/bolts.h"
#include "tests/disc/discs.h"
#include "tests/disc/emitter_set.h"
#include "tests/disc/light_lines.h"
#include "tests/disc/orbs.h"

#include <algorithm>
#include <cmath>
#include <functional>

Texture paintLight(const std::function<float(float x, float y)> &cover)
{
    constexpr u32 kSize = 64;

    std::vector<Colour> pixels;
    for (u32 i = 0; i < kSize * kSize; i++) {
        const float x = (static_cast<float>(i % kSize) + 0.5f) * 2 / kSize - 1;
        const float y = (static_cast<float>(i / kSize) + 0.5f) / kSize;
        pixels.push_back({255, 255, 255, static_cast<u8>(255 * std::clamp(cover(x, y), 0.0f, 1.0f))});
    }
    return writeAlphaTexture(Canvas(kSize, pixels));
}

namespace {

constexpr Colour kYellow = {255, 220, 110}, kOrange = {255, 150, 50}, kBlue = {140, 200, 255}, kWhite = {255, 255, 255};

// A puff, a picture that nothing uses, and a curtain that rises from the ground.
Bytes writeDust()
{
    const Texture puff = paintLight([](float x, float y) {
        const float angle = std::atan2(2 * y - 1, x);
        const float edge = 0.82f + 0.1f * std::sin(3 * angle + 1) + 0.07f * std::sin(7 * angle);
        return 1.2f * (1 - std::hypot(x, 2 * y - 1) / edge);
    });
    const Texture curtain = paintLight([](float x, float y) {
        const float top = 0.35f + 0.15f * std::sin(5 * x) + 0.08f * std::sin(13 * x + 2);
        return (y - top) * 1.4f * (1 - x * x) * std::fmin(1, 6 * (1 - y));
    });
    return TextureSet().add(puff).add(puff).add(curtain).write();
}

EmitterSet &addBlow(EmitterSet &set, EftEmitPhase phase, Colour colour, u32 sparks, float size)
{
    return set.addSparks(phase, EftEmitRec::kRidesOnShot, {colour, size}, {sparks, 0.4f * size, 0.4f});
}

// Light, strong and heavy blows.
std::vector<Bytes> writeBlows()
{
    constexpr u8 kThere = EftEmitRec::kRidesOnShot;

    EmitterSet set(0);
    addBlow(set, kAtStart, kYellow, 10, 2);
    addBlow(set, kAtCue1, kYellow, 16, 3);
    addBlow(set, kAtCue2, kOrange, 24, 4);
    return set.addFlash(kAtStart, kThere, {kYellow, 4}, 0.2f)
        .addFlash(kAtCue1, kThere, {kYellow, 7}, 0.25f)
        .addFlash(kAtCue2, kThere, {kOrange, 10}, 0.3f)
        .write();
}

// Blows that meet, light and heavy, and one that meets a guard.
std::vector<Bytes> writeGuard()
{
    constexpr u8 kThere = EftEmitRec::kRidesOnShot;

    return EmitterSet(0)
        .addBurst(kAtStart, kThere, {kYellow, 8})
        .addBurst(kAtFire, kThere, {kOrange, 11})
        .addBurst(kAtCue1, kThere, {kBlue, 8})
        .write();
}

struct Burst {
    EftEmitPhase phase;
    Colour colour;
    float size;
};

// Of ki blasts, of techniques, and of blows that need more than sparks. Each number that the game asks for has a phase
// of its own.
std::vector<Bytes> writeBursts(const std::vector<Burst> &bursts)
{
    EmitterSet set(0);
    for (const auto &[phase, colour, size] : bursts)
        addBlow(set, phase, colour, 20, size);
    for (const auto &[phase, colour, size] : bursts)
        set.addFlash(phase, EftEmitRec::kRidesOnShot, {colour, 3 * size}, 0.4f);
    return set.write();
}

// Where two beams meet. It lasts until one of them wins.
std::vector<Bytes> writeStruggle()
{
    constexpr u8 kThere = EftEmitRec::kRidesOnShot;

    return EmitterSet(0)
        .addBall(kAtStart, kThere, {kWhite, 9})
        .addLightning(kAtStart, kThere, {kYellow, 11})
        .addRings(kAtStart, kThere, {kWhite, 5})
        .write();
}

constexpr u8 kAfterFlash = 1; // a node

// Light gathers, and bursts after the flash.
std::vector<Bytes> writeTransformation(Colour colour)
{
    constexpr u8 kHips = 0;

    return EmitterSet(0)
        .addLightRays(kAtStart, kHips, {colour, 45})
        .addStrands(kAtStart, kHips, {colour, 12})
        .addFlash(kAtFire, kAfterFlash, {colour, 40}, 0.6f)
        .write();
}

// In a hand, until it flies off.
std::vector<Bytes> writeHeldLight()
{
    return EmitterSet(0).addBall(kAtStart, 0, {kWhite, 4}).write();
}

// Around the head of somebody who is stunned.
std::vector<Bytes> writeStars()
{
    return EmitterSet(0).addRings(kAtStart, 0, {kYellow, 1.5f}).isAhead(15).write();
}

} // namespace

// An entry of zeros is a set of textures or of emitters with nothing in it.
Bytes writeEffectPack()
{
    constexpr std::size_t kEntries = 630, kNothing = 64;

    std::vector<Bytes> pack(kEntries, Bytes().zeros(kNothing));
    const auto put = [&](u32 entry, const std::vector<Bytes> &entries) { // the first one has number 1
        std::copy(entries.begin(), entries.end(), pack.begin() + entry - 1);
    };
    put(1, {writeAuraLook(), writeAuraSparks(), writeFlames()});
    put(4, {writeBoltPlaces(), writeBoltLight(), writeBoltFlashes()});
    put(7, {writeGlowLook(), writeFlames(), writeFlames()});
    put(10, {writeRays()});
    put(11, {writeDust()});
    put(12, writeBlows());
    put(32, writeGuard());
    put(37, writeBursts({{kAtStart, kOrange, 3}, {kAtFire, kWhite, 4}, {kAtCue1, kBlue, 2}, {kAtCue2, kBlue, 3}}));
    put(76, writeBursts({{kAtStart, kYellow, 2}, {kAtFire, kWhite, 2}, {kAtCue1, kYellow, 2}}));
    put(102, writeBursts({{kAtStart, kBlue, 3}}));
    put(115, writeBursts({{kAtStart, kYellow, 2.5f}, {kAtFire, kOrange, 4}}));
    put(136, writeBursts({{kAtStart, kWhite, 3}}));
    put(145, writeBursts({{kAtStart, kYellow, 4}}));
    put(164, writeBursts({{kAtStart, kOrange, 5}}));
    put(185, writeBursts({{kAtStart, kYellow, 5}, {kAtFire, kYellow, 7}}));
    put(242, writeBursts({{kAtStart, kBlue, 5}, {kAtFire, kBlue, 7}}));
    put(282, writeBursts({{kAtStart, kWhite, 5}, {kAtFire, kWhite, 7}}));
    put(311, writeBursts({{kAtStart, kOrange, 6}, {kAtFire, kOrange, 8}}));
    put(344, writeBursts({{kAtStart, kYellow, 7}, {kAtFire, kWhite, 9}}));
    put(402, writeTransformation(kYellow));
    put(426, writeTransformation(kBlue));
    put(448, EmitterSet(0).addRays(kAtFire, kAfterFlash, 24).write());
    put(449, writeHeldLight());
    put(459, writeTransformation(kOrange));
    put(486, writeTransformation(kWhite));
    put(508, writeTransformation(kYellow));
    put(535, writeTransformation(kBlue));
    put(567, {writeVanishLines()});
    put(568, writeDiscs());
    put(575, writeStars());
    put(589, writeStreaks());
    put(601, writeOrbs());
    put(616, writeStruggle());
    return writeArchive(pack);
}
