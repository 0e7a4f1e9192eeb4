// Whether a tag-team battle is on the screen, and what tests want of it.
#include "peer/tag/picture.h"

#include "core/environment.h"
#include "menus/port_screen.h"
#include "net/session.h"
#include "peer/tag_lobby.h"

#include <SDL3/SDL_timer.h>

#include <cstdio>

// The renderer and the pace ask from their own threads.
static std::atomic<i32> sIsShown;
std::atomic<i32> gPortTagCaptureRequest;
i32 gPortTagUiCaptureRequest;

static i32 sOwnCamera; // as it was when the battle began
static u32 sTestMillis;

void Port_TagBattleRenderSet(i32 isTagBattle)
{
    if (isTagBattle && !sIsShown)
        sOwnCamera = Port_NetOwnCamera();
    sIsShown = isTagBattle;
}

i32 TagPicture_OwnCamera()
{
    return sOwnCamera;
}

i32 Port_TagBattleRenderActive()
{
    return sIsShown;
}

void Port_TagCapture()
{
    if (!Port_GetTestEnv("KLX_TAG_ONLINE_CAPTURE"))
        return;
    gPortTagCaptureRequest = 1;
    std::fputs("tag online capture requested\n", stderr);
}

i32 Port_TagUiCapture(i32 screen)
{
    if (!Port_GetEnv("KLX_RENDER_TEST"))
        return 0;
    gPortTagUiCaptureRequest = screen;
    return 1;
}

u32 Port_TagMenuMillis()
{
    return Port_GetTestEnv("KLX_TAG_CLOCK_TEST") ? sTestMillis : static_cast<u32>(SDL_GetTicks()) + sTestMillis;
}

void Port_TagMenuTestAdvance(u32 milliseconds)
{
    if (Port_GetEnv("KLX_RENDER_TEST"))
        sTestMillis += milliseconds;
}
