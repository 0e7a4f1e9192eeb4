// Hides the battle's display, for a look at the picture without it.
#include "core/environment.h"
#include "ui/overlay.h"

#include <cstdio>
#include <cstdlib>

// The renderer asks from its own thread.
static std::atomic<i32> &hidden()
{
    static std::atomic<i32> isHidden = [] {
        const char *wish = Port_GetTestEnv("KLX_HUD_HIDDEN");
        return wish && std::atoi(wish) != 0;
    }();
    return isHidden;
}

i32 PortHud_Hidden()
{
    return hidden();
}

void PortHud_SetHidden(i32 isHidden)
{
    hidden() = isHidden != 0;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "presentation HUD: hidden=%d\n", PortHud_Hidden());
}

void PortHud_Toggle()
{
    PortHud_SetHidden(!PortHud_Hidden());
}
