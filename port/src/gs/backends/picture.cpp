/*
 * Fits the 512 by 448 picture into the window and maps clicks back through the same rectangle.
 * GsBackend_PlacePicture leaves its result in the gUiPresent globals and GsBackend_FindClick reads
 * them, so a click is judged by the last placement. Port_MovePicture only stores an offset, which
 * shows at the next placement.
 */
#include "gs/backends/picture.h"

#include "gs/backends/backend.h"
#include "gs/display.h"
#include "gs/draw/records.h"
#include "gs/placement/aspect.h"

#include <SDL3/SDL_events.h>

#include <algorithm>
#include <atomic>

i32 gUiPresentX;
i32 gUiPresentY;
i32 gUiPresentW;
i32 gUiPresentH;

static std::atomic<i32> sMovedX, sMovedY;

i32 GsBackend_DisplayedTarget()
{
    i32 target = gGsMainFbp >= 0 ? GsDraw_TargetGet(gGsMainFbp, 0) : -1;
    if (target < 0 && gsTargetCount > 0)
        target = 0;
    return target >= 0 && gsTargets[target].valid ? target : -1;
}

PictureRect GsBackend_PlacePicture(i32 windowWidth, i32 windowHeight)
{
    const double aspect = Port_PageAspectMilli() / 1000.0;
    PictureRect rect{0, 0, windowWidth, windowHeight};
    // With an aspect of 1.333, a window of 1920 by 1080 gives 1439.64, rounded to a width of 1440,
    // and a left bar of (1920 - 1440) / 2 = 240.
    if (windowWidth > windowHeight * aspect) {
        rect.width = std::max(static_cast<i32>(windowHeight * aspect + 0.5), 1);
        rect.x = (windowWidth - rect.width) / 2;
    } else {
        rect.height = std::max(static_cast<i32>(windowWidth / aspect + 0.5), 1);
        rect.y = (windowHeight - rect.height) / 2;
    }
    // Scales the offset from GS pixels to window pixels: 16 at a width of 1440 moves the picture
    // by 16 * 1440 / 512 = 45.
    rect.x += sMovedX * rect.width / kPictureWidth;
    rect.y += sMovedY * rect.height / kPictureHeight;
    gUiPresentX = rect.x;
    gUiPresentY = rect.y;
    gUiPresentW = rect.width;
    gUiPresentH = rect.height;
    return rect;
}

bool GsBackend_FindClick(const SDL_MouseButtonEvent &event, float *x, float *y)
{
    SDL_Window *window = SDL_GetWindowFromID(event.windowID);
    int width = 0, height = 0, pixelWidth = 0, pixelHeight = 0;
    // Mouse events count in window units and the rectangle in pixels. Both sizes are needed to
    // convert between them on dense displays.
    if (gUiPresentW <= 0 || gUiPresentH <= 0 || !SDL_GetWindowSize(window, &width, &height) ||
        !SDL_GetWindowSizeInPixels(window, &pixelWidth, &pixelHeight) || width <= 0 || height <= 0)
        return false;
    *x = (event.x * pixelWidth / width - gUiPresentX) * kPictureWidth / gUiPresentW;
    *y = (event.y * pixelHeight / height - gUiPresentY) * kPictureHeight / gUiPresentH;
    return true;
}

void Port_MovePicture(i32 x, i32 y)
{
    constexpr i32 kFarthest = 16;
    sMovedX = std::clamp(x, -kFarthest, kFarthest);
    sMovedY = std::clamp(y, -kFarthest, kFarthest);
}
