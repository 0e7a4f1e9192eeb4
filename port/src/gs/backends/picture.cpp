#include "gs/backends/picture.h"

#include "gs/backends/backend.h"
#include "gs/display.h"
#include "gs/draw/records.h"
#include "gs/placement/aspect.h"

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
    if (windowWidth > windowHeight * aspect) {
        rect.width = static_cast<i32>(windowHeight * aspect + 0.5);
        rect.x = (windowWidth - rect.width) / 2;
    } else {
        rect.height = static_cast<i32>(windowWidth / aspect + 0.5);
        rect.y = (windowHeight - rect.height) / 2;
    }
    rect.x += sMovedX * rect.width / kPictureWidth;
    rect.y += sMovedY * rect.height / kPictureHeight;
    gUiPresentX = rect.x;
    gUiPresentY = rect.y;
    gUiPresentW = rect.width;
    gUiPresentH = rect.height;
    return rect;
}

void Port_MovePicture(i32 x, i32 y)
{
    constexpr i32 kFarthest = 16;
    sMovedX = std::clamp(x, -kFarthest, kFarthest);
    sMovedY = std::clamp(y, -kFarthest, kFarthest);
}
