/*
 * Settles which internal resolution applies and, when it differs from the current one, drops what
 * was built for the old one. The online menu has a least scale of its own, so the player's scale
 * is set aside while it is open and comes back afterwards.
 */
#include "gs/interpolation/scale.h"

#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/interpolation/pacing.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "gs/window/video.h"

#include <SDL3/SDL_video.h>

#include <algorithm>
#include <cstdio>
#include <utility>

namespace {

bool isOnlineMenu()
{
    return gPortMenuMode && Port_UpdateMenuScreen() == kPageHub;
}

// The online menu's small print is not readable below this.
float leastOnlineScale()
{
    constexpr i32 kTallWindow = 896;
    i32 width = 0, height = 0;
    SDL_GetWindowSizeInPixels(GsDraw_Window(), &width, &height);
    return height > kTallWindow ? 3 : 2;
}

// 0 for no change.
float wantedScale()
{
    const float requested = std::exchange(gsPendingScale, 0.0f);
    if (isOnlineMenu()) {
        // Negative means that nothing is set aside. Entering at scale 1 in a small window keeps 1
        // and returns 2.
        if (requested != 0 || sOnlineQualityScale < 0)
            sOnlineQualityScale = requested != 0 ? requested : gsScale;
        return std::max(sOnlineQualityScale, leastOnlineScale());
    }
    // Leaving the menu returns the kept scale once. A request waiting at that moment wins over it.
    const float kept = std::exchange(sOnlineQualityScale, -1.0f);
    return requested == 0 && kept >= 0 ? kept : requested;
}

} // namespace

i32 scale_apply()
{
    const float scale = wantedScale();
    if (scale == 0 || scale == gsScale)
        return 0;
    gsScale = scale;
    Interp_Forget();
    sBackend->scale_changed();
    gsTargetCount = 0;
    std::fprintf(stderr, "klw: internal resolution %.2fx (%d x %d)\n", static_cast<double>(scale),
                 static_cast<i32>(512 * scale), static_cast<i32>(448 * scale));
    return 1;
}
