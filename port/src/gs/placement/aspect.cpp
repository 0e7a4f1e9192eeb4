/*
 * Keeps the picture's shape as thousandths of width to height, and derives from it how far the
 * view widens and how menus and their text are fitted. The choices are read from the environment
 * or the settings when first asked for and then kept, until a setter replaces them.
 */
#include "gs/placement/aspect.h"

#include "core/environment.h"
#include "core/host_state.h"
#include "core/settings.h"
#include "gs/chain.h"
#include "gs/draw/settings.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>

PORT_GAME_STATE std::atomic<i32> gPortMenuMode;

namespace {

constexpr i32 kConsoleAspect = 1333;
constexpr i32 kWidest = 4000;
constexpr i32 kWideFrom = 1341;
constexpr i32 kCommonWide = 1778;

// -1 until they are first asked for. The renderer reads them, the overlay sets them.
std::atomic<i32> sAspectMilli{-1};
std::atomic<i32> sMenus43{-1};
std::atomic<i32> sMenusWide{-1};

i32 limited(i64 aspect)
{
    return static_cast<i32>(std::clamp<i64>(aspect, kConsoleAspect, kWidest));
}

// Rounds down, so 16:9 gives 1777; 64 bits hold the product for any width. The height must not be
// 0.
i64 ratio(i32 width, i32 height)
{
    return i64{width} * 1000 / height;
}

// The first that applies wins: KLW_WIDE as zero, KLW_ASPECT, KLW_WIDE, KLW_WINDOW, then the
// setting.
i32 firstAspect()
{
    if (Port_EnvIsZero("KLW_WIDE"))
        return kConsoleAspect;
    i32 width, height;
    const char *aspect = Port_GetEnv("KLW_ASPECT");
    if (aspect && std::sscanf(aspect, "%d:%d", &width, &height) == 2 && width > 0 && height > 0)
        return limited(ratio(width, height));
    if (Port_GetEnv("KLW_WIDE"))
        return kCommonWide;
    const char *window = Port_GetEnv("KLW_WINDOW");
    const bool given = window && std::sscanf(window, "%dx%d", &width, &height) == 2 && height > 0;
    // A window counts only if it is wider than 3:2: 1280x720 gives 1777, while 1024x768 leaves the
    // choice to the setting.
    if (given && i64{height} * 3 < i64{width} * 2)
        return limited(ratio(width, height));
    return limited(Port_Setting("aspect_milli", kConsoleAspect));
}

// KLW_ASPECT_AT: a test changes the shape from one frame on.
struct AspectChange {
    // Only read if aspect isn't 0, which stands for no change.
    u32 frame;
    i32 aspect = 0;
};

AspectChange readChange()
{
    AspectChange change;
    i32 width, height;
    const char *text = Port_GetEnv("KLW_ASPECT_AT");
    if (text && std::sscanf(text, "%u:%d:%d", &change.frame, &width, &height) == 3 && width > 0 && height > 0)
        change.aspect = limited(ratio(width, height));
    return change;
}

} // namespace

i32 Port_AspectMilli()
{
    static const AspectChange change = readChange();
    // From that frame on the test's shape hides whatever Port_SetAspectMilli stores.
    if (change.aspect && gGsFrame >= change.frame)
        return change.aspect;
    if (sAspectMilli < 0)
        sAspectMilli = firstAspect();
    return sAspectMilli;
}

i32 Port_SetAspectMilli(i32 value)
{
    sAspectMilli = limited(value);
    return std::max(value, kConsoleAspect);
}

i32 Port_IsWide()
{
    return Port_AspectMilli() >= kWideFrom;
}

Real Port_WideFactor()
{
    if (!Port_IsWide() || gPortMenuMode)
        return 1.0_r;
    // The width against that of 4:3: 1778 gives about 1.33.
    return Real(Port_AspectMilli()) * 3.0_r / 4000.0_r;
}

i32 Port_Menus43()
{
    if (sMenus43 < 0)
        sMenus43 = Port_Setting("menus_43", 0) != 0;
    return sMenus43;
}

void Port_Menus43Set(i32 on)
{
    sMenus43 = on != 0;
}

i32 Port_MenusWide()
{
    if (sMenusWide < 0) {
        const char *wide = Port_GetEnv("KLW_MENU_WIDE");
        // An empty variable counts as unset; one that doesn't begin with a number reads as 0 and
        // turns the wide menus off.
        sMenusWide = (wide && *wide ? std::atoi(wide) : Port_Setting("menus_wide", 1)) != 0;
    }
    return sMenusWide && !Port_Menus43();
}

void Port_MenusWideSet(i32 on)
{
    sMenusWide = on != 0;
}

Real Port_MenuTextNarrow()
{
    // At 1778 this is about 0.75, which undoes a widening by 1.33.
    return Port_MenusWide() && Port_IsWide() ? 1333.3333_r / Real(Port_AspectMilli()) : 1.0_r;
}

i32 Port_PageAspectMilli()
{
    return gPortMenuMode && Port_Menus43() ? kConsoleAspect : Port_AspectMilli();
}

i32 Port_HudLayout()
{
    return sHudLayout;
}
