/*
 * Shows pictures through the backend, times them, and adapts the number of pictures in a tick to
 * their average cost. Interp_Present hands its duration to interp_cost, which moves the cap that
 * Interp_PossiblePictures applies to the wanted number. The cap is halved or doubled, so it stays
 * a power of two from 1 to kMostPictures.
 */
#include "gs/interpolation/present.h"

#include "core/environment.h"
#include "core/pace.h"
#include "gs/draw/settings.h"
#include "gs/interpolation/pacing.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr i32 kMostPictures = 8;
i32 sInterpCap = kMostPictures;
u64 sInterpCostNs;

void interp_present_log(InterpPicture kind)
{
    static std::FILE *const log = [] {
        const char *path = Port_GetEnv("KLW_PRESENT_LOG");
        std::FILE *file = path ? std::fopen(path, "w") : nullptr;
        // Line buffering gets whole lines into the file even when the process ends abruptly.
        if (file)
            std::setvbuf(file, nullptr, _IOLBF, BUFSIZ);
        return file;
    }();
    if (log)
        std::fprintf(log, "%llu %c %u\n", static_cast<unsigned long long>(Clock_Now() / 1000), kind,
                     static_cast<u32>(gPortVBlanks));
}

void tellOnce()
{
    static bool told = false;
    if (!told)
        std::fprintf(stderr,
                     "klw: smooth motion: this machine shows a picture in %.1f ms; fewer in-between pictures are shown "
                     "while that lasts\n",
                     static_cast<double>(sInterpCostNs) / 1e6);
    told = true;
}

} // namespace

i32 Interp_WantedPictures()
{
    // Levels 0 to 3 give 1, 2, 4 and 8 pictures; the unlimited level is clamped to 8 here.
    return 1 << std::clamp<i32>(gsInterp, 0, 3);
}

i32 Interp_PossiblePictures()
{
    return std::min(Interp_WantedPictures(), sInterpCap);
}

void Interp_Present(InterpPicture kind)
{
    const u64 start = Clock_Now();
    sBackend->frame();
    interp_cost(Clock_Now() - start);
    interp_present_log(kind);
}

void interp_cost(u64 ns)
{
    constexpr u32 kWarmUp = 300; // the first pictures wait for pipelines and textures
    constexpr u64 kLongest = 100'000'000;
    constexpr u64 kTooMuch = 23'356'690; // 1.4 vertical blanks for a tick's pictures
    constexpr u64 kEnough = 16'683'349;
    static const bool fixed = Port_GetEnv("KLW_INTERP_NOCAP") != nullptr;
    static u32 pictures;
    if (pictures < kWarmUp) {
        pictures++;
        return;
    }
    ns = std::min(ns, kLongest);
    // A new duration counts for one eighth: an average of 8 ms and a picture of 16 ms make 9 ms.
    // The first one is taken as it is.
    sInterpCostNs = sInterpCostNs ? (ns + 7 * sInterpCostNs) / 8 : ns;
    if (fixed || gsInterp == kInterpUnlimited)
        return;

    const i32 before = sInterpCap;
    // At 4 ms a picture, 8 take 32 ms, which is too much, and 4 take 16 ms, which fits. Doubling
    // again would need 32 ms to be within kEnough; the gap between the two limits keeps the cap
    // from swinging.
    while (sInterpCap > 1 && static_cast<u32>(sInterpCap) * sInterpCostNs > kTooMuch)
        sInterpCap /= 2;
    if (sInterpCap == before && before < kMostPictures && 2 * static_cast<u32>(before) * sInterpCostNs <= kEnough)
        sInterpCap *= 2;
    if (sInterpCap < before && sInterpCap < Interp_WantedPictures())
        tellOnce();
}
