/*
 * Creates the game's SDL window and keeps it in the wanted aspect through resizes, display limits
 * and fullscreen. The height leads: sizeByHeight derives the width from sWantAspect, so that
 * variable has to be set before a size is computed, which GsDraw_WindowCreate and
 * GsDraw_WindowShape do first. Later changes of size end in resize(). A new aspect that arrives in
 * fullscreen waits in sShapeWaits until GsDraw_FullscreenSet returns to a window.
 */
#include "gs/window/window.h"

#include "core/environment.h"
#include "core/files/build_identity.h"
#include "core/settings.h"
#include "gs/draw/records.h"
#include "gs/placement/aspect.h"
#include "gs/window/video.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <span>

i32 sFullscreen;
i32 sDisplaySetting;

namespace {

constexpr const char *kTitle = "Klexane";
constexpr i32 kDefaultHeight = 896; // two pixels for each line of the console
constexpr float kMinHeight = 240;

std::atomic<SDL_Window *> sWindow; // the game thread asks whether it has the focus
// Width divided by height. It must not be 0, because sizeOnDisplay divides by it.
float sWantAspect;
bool sShapeWaits; // until the window is no longer fullscreen

struct Size {
    i32 width, height;
};

float wantedAspect()
{
    return static_cast<float>(Port_AspectMilli()) / 1000;
}

// Rounds the width to the nearest pixel: with an aspect of 1.333, a height of 896 gives 1194.
Size sizeByHeight(i32 height)
{
    return {static_cast<i32>(static_cast<float>(height) * sWantAspect + 0.5F), height};
}

bool isFixedPercent(i32 percent)
{
    return percent == 50 || percent == 75 || percent == 100;
}

// The largest window of the wanted shape within this part of the usable area, limited by height or
// width, whichever runs out first. With 1920 x 1040 usable, 50 percent and 1.333, the height
// allows 520 and the width 720, so the result is 693 x 520.
Size sizeOnDisplay(i32 percent, SDL_DisplayID display)
{
    SDL_Rect usable;
    if (!SDL_GetDisplayUsableBounds(display, &usable))
        return sizeByHeight(kDefaultHeight);
    const auto part = static_cast<float>(percent) / 100;
    const float height =
        std::min(part * static_cast<float>(usable.h), part * static_cast<float>(usable.w) / sWantAspect);
    // The least height wins over the percentage, so on a very small display the window may take a
    // larger part than was asked.
    return sizeByHeight(static_cast<i32>(std::max(height, kMinHeight)));
}

// Around its middle, and as far within its display as it has room there.
void resize(Size size)
{
    int x = 0, y = 0, width = 0;
    // The old place and width have to be read before the new size is set, as the middle is
    // computed from them.
    SDL_GetWindowPosition(sWindow, &x, &y);
    SDL_GetWindowSize(sWindow, &width, nullptr);
    SDL_SetWindowSize(sWindow, size.width, size.height);
    SDL_Rect usable;
    if (!SDL_GetDisplayUsableBounds(SDL_GetDisplayForWindow(sWindow), &usable))
        return;
    // A window wider than the display would put the right limit left of the left one, and
    // std::clamp needs them in order. With 1920 usable pixels from 0 and a width of 2000, both
    // limits become 0.
    const i32 rightmost = std::max(usable.x, usable.x + usable.w - size.width);
    const i32 left = std::clamp(x + (width - size.width) / 2, usable.x, rightmost);
    if (left != x)
        SDL_SetWindowPosition(sWindow, left, y);
}

i32 currentHeight()
{
    int height = kDefaultHeight;
    SDL_GetWindowSize(sWindow, nullptr, &height);
    return height;
}

// Counts from 1, so the printed numbers are those that KLW_DISPLAY takes.
void printDisplays(std::span<const SDL_DisplayID> displays)
{
    for (size_t i = 0; i < displays.size(); i++) {
        SDL_Rect bounds{};
        SDL_GetDisplayBounds(displays[i], &bounds);
        const char *name = SDL_GetDisplayName(displays[i]);
        std::fprintf(stderr, "klw: display %zu: %s, %d x %d\n", i + 1, name ? name : "?", bounds.w, bounds.h);
    }
}

// The display that the player chose; 0 leaves the place to the system.
SDL_DisplayID chosenDisplay(std::span<const SDL_DisplayID> displays)
{
    const i32 number = sDisplaySetting;
    // With two displays, 2 takes the second. 3 or -1 is reported and then treated like 0.
    if (number > 0 && number <= static_cast<i32>(displays.size()))
        return displays[number - 1];
    if (number != 0)
        std::fprintf(stderr, "klw: KLW_DISPLAY=%d: there are %zu displays\n", number, displays.size());
    return 0;
}

// The first source that applies decides: KLW_WINDOW, the fixed size for render tests, the player's
// percentage, and last the default height, lowered where the display has less room. Of KLW_WINDOW
// the height alone lasts in a window, as GsDraw_WindowCreate shapes it afterwards: at 1.333,
// 1280x720 ends as 960 x 720.
Size firstSize(SDL_DisplayID display)
{
    Size size;
    const char *wanted = Port_GetEnv("KLW_WINDOW");
    if (wanted && std::sscanf(wanted, "%dx%d", &size.width, &size.height) == 2)
        return size;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        return sizeByHeight(kDefaultHeight);
    if (!display)
        display = SDL_GetPrimaryDisplay();
    const i32 percent = Port_Setting("window_percent", 0);
    if (!sFullscreen && isFixedPercent(percent))
        return sizeOnDisplay(percent, display);
    return sizeByHeight(std::min(kDefaultHeight, sizeOnDisplay(100, display).height));
}

SDL_Window *createWindow(Size size, SDL_DisplayID display, bool openGl)
{
    // A render test gets a window that is neither visible nor fullscreen, whatever the settings
    // say.
    const bool hidden = Port_GetEnv("KLX_RENDER_TEST") != nullptr;
    const SDL_PropertiesID properties = SDL_CreateProperties();
    SDL_SetStringProperty(properties, SDL_PROP_WINDOW_CREATE_TITLE_STRING, kTitle);
    SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_WIDTH_NUMBER, size.width);
    SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_HEIGHT_NUMBER, size.height);
    SDL_SetBooleanProperty(properties, SDL_PROP_WINDOW_CREATE_RESIZABLE_BOOLEAN, true);
    SDL_SetBooleanProperty(properties, SDL_PROP_WINDOW_CREATE_HIDDEN_BOOLEAN, hidden);
    SDL_SetBooleanProperty(properties, SDL_PROP_WINDOW_CREATE_FULLSCREEN_BOOLEAN, sFullscreen && !hidden);
    SDL_SetBooleanProperty(properties, SDL_PROP_WINDOW_CREATE_OPENGL_BOOLEAN, openGl);
    if (display) {
        const i64 centred = SDL_WINDOWPOS_CENTERED_DISPLAY(display);
        SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_X_NUMBER, centred);
        SDL_SetNumberProperty(properties, SDL_PROP_WINDOW_CREATE_Y_NUMBER, centred);
    }
    SDL_Window *window = SDL_CreateWindowWithProperties(properties);
    // The properties belong to this function, not to the window, and are released whether or not
    // the window could be created.
    SDL_DestroyProperties(properties);
    return window;
}

} // namespace

// Returns null when SDL's video or the window can't be had. Fullscreen and the display number have
// to be read before the window is made, because chosenDisplay, firstSize and createWindow use
// them.
SDL_Window *GsDraw_WindowCreate(i32 openGl)
{
    sWantAspect = wantedAspect();
    if (!SDL_InitSubSystem(SDL_INIT_VIDEO)) {
        std::fprintf(stderr, "klw: SDL_Init: %s\n", SDL_GetError());
        return nullptr;
    }
    const char *fullscreen = Port_GetEnv("KLW_FULLSCREEN");
    sFullscreen = (fullscreen ? std::atoi(fullscreen) : Port_Setting("fullscreen", 0)) != 0;
    const char *number = Port_GetEnv("KLW_DISPLAY");
    sDisplaySetting = number ? std::atoi(number) : Port_Setting("display", 0);

    int count = 0;
    SDL_DisplayID *list = SDL_GetDisplays(&count);
    // SDL may give no list at all; the span is then empty and the system chooses the place.
    const std::span<const SDL_DisplayID> displays(list, list ? count : 0);
    printDisplays(displays);
    const SDL_DisplayID display = chosenDisplay(displays);
    SDL_free(list);

    sWindow = createWindow(firstSize(display), display, openGl != 0);
    if (sWindow) {
        Window_SetIcon(sWindow);
        // A window that starts in fullscreen hasn't been shaped yet, so this is made up for when
        // fullscreen is first left.
        sShapeWaits = sFullscreen;
        if (!sFullscreen)
            resize(sizeByHeight(currentHeight())); // KLW_WINDOW may ask for more than the display has
    }
    std::fprintf(stderr, "klw: internal resolution %.2fx (%d x %d)\n", static_cast<double>(gsScale),
                 static_cast<i32>(512 * gsScale), static_cast<i32>(448 * gsScale));
    return sWindow;
}

SDL_Window *GsDraw_Window()
{
    return sWindow;
}

void GsDraw_WindowDestroy()
{
    // The exchange empties sWindow before the window goes, so a later GsDraw_Window gives null and
    // not a destroyed window.
    SDL_DestroyWindow(sWindow.exchange(nullptr));
}

// Keeps the height and changes the width, unless the new shape no longer fits on the display. A
// height of 800 goes from 1066 to 1422 wide when the aspect changes from 1.333 to 1.778.
void GsDraw_WindowShape()
{
    sWantAspect = wantedAspect();
    sShapeWaits = sFullscreen;
    if (sWindow && !sFullscreen)
        resize(sizeByHeight(std::min(currentHeight(), sizeOnDisplay(100, SDL_GetDisplayForWindow(sWindow)).height)));
}

// Without a window, or in a render test, sFullscreen stays unchanged.
void GsDraw_FullscreenSet(i32 on)
{
    if (!sWindow || Port_GetEnv("KLX_RENDER_TEST"))
        return;
    sFullscreen = on != 0;
    SDL_SetWindowFullscreen(sWindow, sFullscreen);
    if (!sFullscreen && sShapeWaits) {
        SDL_SyncWindow(sWindow); // its size is the screen's until then
        GsDraw_WindowShape();
    }
}

void GsDraw_FullscreenToggle()
{
    GsDraw_FullscreenSet(!sFullscreen);
    // Saves sFullscreen and not the wished value, because the call above may have changed nothing.
    Port_SettingSave("fullscreen", sFullscreen);
    Port_SettingsWrite();
}

// 0 stands for a free size and leaves the window as the player has drawn it.
void Window_Resize(i32 percent)
{
    if (!sWindow || sFullscreen || Port_GetEnv("KLX_RENDER_TEST") || !isFixedPercent(percent))
        return;
    resize(sizeOnDisplay(percent, SDL_GetDisplayForWindow(sWindow)));
}

void GsGpu_TitlePoll()
{
    constexpr i32 kModified = 2;
    static bool told = false;
    // The mark is set together with the title. As long as there is no window or the state is
    // another, the next frame asks again.
    if (sWindow && !told && Port_DataState() == kModified) {
        told = true;
        SDL_SetWindowTitle(sWindow, "Klexane [modified game data]");
    }
}
