#include "gs/interpolation/pacing.h"

#include "core/environment.h"
#include "core/pace.h"
#include "core/settings.h"
#include "gs/backends/frame_lists.h"
#include "gs/backends/window_events.h"
#include "gs/chain.h"
#include "gs/draw/settings.h"
#include "gs/interpolation/blocks/build.h"
#include "gs/interpolation/capture.h"
#include "gs/interpolation/list_counts.h"
#include "gs/interpolation/pieces/pieces.h"
#include "gs/interpolation/present.h"
#include "gs/interpolation/scale.h"
#include "gs/interpolation/statistics.h"
#include "gs/interpolation/views.h"
#include "gs/interpolation/wall.h"
#include "gs/thread/render_thread.h"
#include "gs/window/video.h"
#include "net/session.h"
#include "platform/clock.h"
#include "text/menu_text.h"

#include <SDL3/SDL_video.h>

#include <algorithm>
#include <chrono>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <thread>
#include <utility>

std::atomic<i32> gsInterp = -1;

namespace {

// What a picture needs beyond the time that the last one took.
constexpr u64 kMargin = 700'000;

// One slow picture must not push all that follow it back.
constexpr u64 kLongest = 4'000'000;

// The tick that is being shown.
i32 sInterpSteps = 2; // its pictures
i32 sInterpNext;      // the one to show next, 0 when none waits
bool sInterpRepeat;   // nothing lies between it and the tick before, so that it is shown again instead
u64 sInterpTickNs = 33'366'700;
u64 sInterpFirstBlank;   // the next one after its list was begun
u64 sInterpTickEnd;      // when the game hands over the next list
u64 sInterpClockStarted; // when its first picture was begun,
u64 sInterpBlendShown;   // and when that was done
u64 sInterpBlendTook;    // how long the last picture took
ListCounts sInterpSaved;

i32 sInterpLastBlank;

// Between the game's thread and the render thread.
std::atomic<bool> sInterpUnlimited;
std::atomic<bool> sInterpHurry; // the next list waits: only the real picture is shown

bool isUncapped()
{
    return Port_GetEnv("KLW_UNCAPPED") != nullptr;
}

void readLevel()
{
    if (gsInterp >= 0)
        return;
    const char *text = Port_GetEnv("KLW_INTERP");
    gsInterp = std::clamp(text ? std::atoi(text) : Port_Setting("interp", kInterpUnlimited), 0, kInterpUnlimited);
}

void makeRoom()
{
    if (gsInterp == 0 || Interp_History())
        return;
    gsInterp = 0;
    std::fputs("klw: interpolation history allocation failed; using native presentation\n", stderr);
}

bool isUnseen()
{
    constexpr SDL_WindowFlags kUnseen = SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED;
    SDL_Window *window = GsDraw_Window();
    return window && SDL_GetWindowFlags(window) & kUnseen && !Port_GetEnv("KLX_RENDER_TEST");
}

bool isTimeFor(u32 pictures)
{
    return Clock_Now() + pictures * sInterpBlendTook + kMargin <= sInterpTickEnd;
}

// Whether a picture in between leaves time for the real one. Under vertical synchronisation a picture also waits for
// the screen, so that its duration says nothing about two of them.
bool isTimeForBetween()
{
    return isTimeFor(Video_WaitsForScreen() ? 1 : 2);
}

// A tick lasts for the vertical blanks since the last one. After a hitch it counts as an ordinary one.
void startTick()
{
    const i32 blank = gPortVBlanks;
    const i32 blanks = std::clamp(blank - std::exchange(sInterpLastBlank, blank), 1, 2);
    sInterpTickNs = static_cast<u64>(blanks) * Port_BlankNs();
    sInterpTickEnd = sInterpFirstBlank + sInterpTickNs - Port_BlankNs();
    sInterpUnlimited = gsInterp == kInterpUnlimited;
    sInterpSteps = sInterpUnlimited ? INT_MAX : blanks * Interp_PossiblePictures() / 2;
    if (isUnseen() || (sInterpUnlimited && !isTimeForBetween()))
        sInterpSteps = 1;
    sInterpClockStarted = Clock_Now();
}

// The time between the previous tick (0) and this one (1) that a picture shows.
float timeOf(i32 step)
{
    if (const char *fixed = Port_GetEnv("KLW_INTERP_T"))
        return std::strtof(fixed, nullptr);
    if (!sInterpUnlimited)
        return static_cast<float>(step) / static_cast<float>(sInterpSteps);
    const u64 passed = Clock_Now() - sInterpClockStarted;
    return passed < sInterpTickNs ? static_cast<float>(passed) / static_cast<float>(sInterpTickNs) : 1;
}

void afterRealPicture()
{
    if (!Port_NetSession())
        MenuText_Poll();
}

void interp_counts_restore()
{
    ListCounts_Set(sInterpSaved);
}

void showBetween(i32 step)
{
    const float t = timeOf(step);
    if (step > 1)
        interp_build(t, 0);
    if (Port_GetEnv("KLW_INTERP_STEPLOG"))
        std::fprintf(stderr, "step %d of %d, t %.3f, frame %u\n", step, sInterpSteps, static_cast<double>(t),
                     gGsFrame.load());

    GsDrawVertex *const verts = gsVerts;
    GsVuBlock *const blocks = gsVuUni;
    if (!Port_GetEnv("KLW_INTERP_3D")) {
        interp_build_verts(t);
        Interp_WallInto(t, sInterpBlendVerts, Port_GetEnv("KLW_INTERP_WALLTEST") != nullptr);
        gsVerts = sInterpBlendVerts;
    }
    gsVuUni = sInterpBlend;
    if (Port_GetEnv("KLW_INTERP_REALONLY"))
        GsBackend_EmptyFrame();
    else
        Interp_Present(kPictureBetween);
    interp_wall_restore();
    gsVerts = verts;
    gsVuUni = blocks;
    gInterpShown++;
}

void showReal()
{
    interp_remember();
    if (!Port_GetEnv("KLW_INTERP_WALLGAME"))
        Interp_WallInto(1, gsVerts, true);
    Interp_Present(kPictureReal);
    interp_wall_restore();
    scale_apply();
    afterRealPicture();
}

void interp_show(i32 step)
{
    const bool last = step >= sInterpSteps;
    if (sInterpRepeat) {
        GsBackend_EmptyFrame(); // the renderer still has the picture, so nothing need be drawn again
        Interp_Present(last ? kPictureReal : kPictureAgain);
        sInterpRepeat = !last;
    } else if (last) {
        showReal();
    } else {
        showBetween(step);
    }
}

void dropReal()
{
    sInterpNext = 0;
    interp_counts_restore();
    interp_remember();
    GsBackend_EmptyFrame();
}

// 0 when no picture was shown.
i32 interp_show_next()
{
    const i32 step = sInterpNext;
    if (step >= sInterpSteps && !sInterpRepeat && Port_GetEnv("KLW_INTERP_ONLY")) {
        dropReal();
        return 0;
    }
    interp_counts_restore();
    sInterpNext = step < sInterpSteps ? step + 1 : 0;
    interp_show(step);
    return 1;
}

void noteDuration(u64 start)
{
    sInterpBlendTook = Clock_Now() - start;
    if (!sInterpUnlimited)
        sInterpBlendTook = std::min(sInterpBlendTook, kLongest);
}

// From now on the tick's other pictures wait for their time.
void firstIsShown()
{
    sInterpBlendShown = Clock_Now();
    sInterpNext = 2;
}

void showTickBetween()
{
    sInterpSaved = ListCounts_Get();
    sInterpRepeat = false;
    sInterpClockStarted = Clock_Now();
    interp_show(1);
    noteDuration(sInterpClockStarted);
    firstIsShown();
    Interp_LogStatistics();
}

void showTickAlone()
{
    const bool again = gsInterp > 0 && sInterpSteps > 1 && gsDrawCount > 0 && !Port_GetEnv("KLW_INTERP_REALONLY") &&
                       !Port_GetEnv("KLW_INTERP_NOREPEAT");
    sInterpSaved = ListCounts_Get();
    sInterpClockStarted = Clock_Now();
    Interp_Present(kPictureAlone);
    noteDuration(sInterpClockStarted);
    const i32 rescaled = scale_apply();
    afterRealPicture();
    if (again && !rescaled) {
        firstIsShown();
        sInterpRepeat = true;
    }
}

struct NextPicture {
    i32 step;
    u64 start; // when it has to be begun, 0 for at once
};

NextPicture nextPicture(bool hurry)
{
    if (hurry || (sInterpUnlimited && !isTimeFor(2)))
        return {sInterpSteps, 0};
    if (sInterpUnlimited || isUncapped())
        return {sInterpNext, 0};
    const u64 due =
        sInterpBlendShown + static_cast<u64>(sInterpNext - 1) * (sInterpTickNs / static_cast<u32>(sInterpSteps));
    return {sInterpNext, due - std::min(due, sInterpBlendTook)};
}

// Whether the game can wait for a picture: for some milliseconds, or until the next vertical blank.
bool isWithin(i32 budget, u64 start)
{
    const u64 now = Clock_Now();
    const u64 early = start > now ? start - now : 0;
    if (budget >= 0)
        return early <= static_cast<u64>(budget) * 1'000'000;
    const u32 pictures = sInterpUnlimited ? 2 : 1;
    return early + pictures * sInterpBlendTook + kMargin <= static_cast<u64>(Port_VBlankUsLeft()) * 1000;
}

i32 showNext(i32 step)
{
    const u64 start = Clock_Now();
    sInterpNext = step;
    const i32 shown = interp_show_next();
    noteDuration(start);
    return shown;
}

bool isTickBegun()
{
    return gsDrawCount || gsVertCount || gsVuUniCount;
}

void dropPictures()
{
    static bool told = false;
    if (!std::exchange(told, true))
        std::fputs("klw: interp: draws recorded before the tick's pictures were shown; they are dropped\n", stderr);
    sInterpNext = 0;
    sInterpRepeat = false;
}

// On the render thread, whose window wants its events meanwhile.
void waitOrHurry(u64 start)
{
    using namespace std::chrono_literals;
    constexpr u64 kNap = 1'000'000;
    while (!sInterpHurry && Clock_Now() + kNap < start) {
        std::this_thread::sleep_for(1ms);
        PortInput_Pump();
    }
    if (!sInterpHurry)
        Clock_SleepUntil(start);
}

} // namespace

void GsGpu_InterpPump(i32 budget, i32 force)
{
    if ((Gs_RenderThreaded() && !Gs_OnRenderThread()) || !sBackend || !sInterpNext)
        return;
    if (isTickBegun())
        dropPictures();
    while (sInterpNext) {
        const NextPicture next = nextPicture(force != 0);
        if (!force && !isWithin(budget, next.start))
            return;
        Clock_SleepUntil(next.start);
        const bool last = next.step == sInterpSteps;
        if (!showNext(next.step) || (sInterpUnlimited && budget >= 0 && !last))
            return;
    }
}

void GsGpu_InterpFlush()
{
    GsGpu_InterpPump(6, 0);
}

void GsGpu_InterpPreempt()
{
    if (!Gs_RenderThreaded())
        GsGpu_InterpPump(0, 1);
    else if (sInterpUnlimited)
        sInterpHurry = true;
}

void GsGpu_InterpHurry(i32 flag)
{
    sInterpHurry = flag != 0;
}

void GsGpu_InterpRun()
{
    while (sInterpNext && sBackend) {
        waitOrHurry(nextPicture(false).start);
        if (!showNext(nextPicture(sInterpHurry).step))
            break;
    }
    sInterpHurry = false;
}

void Interp_ListStart()
{
    GsGpu_InterpPump(0, 1);
    // Under late input the game hands its lists over between two blanks.
    const i32 left = Port_LateInput() ? 0 : Port_VBlankUsLeft() - Port_PaceBehindUs();
    sInterpFirstBlank = Clock_Now() + (left ? static_cast<u64>(i64{left} * 1000) : Port_BlankNs());
}

void Interp_FrameEnd()
{
    sInterpNext = 0;
    readLevel();
    makeRoom();
    startTick();
    if (gsInterp == 0) {
        Interp_Forget();
        return showTickAlone();
    }
    Interp_Capture();
    Interp_PiecesStale();
    if (sInterpSteps > 1 && interp_build(timeOf(1), 1))
        return showTickBetween();
    interp_remember();
    gInterpSkipped++;
    showTickAlone();
}

void Interp_SkipTick()
{
    GsGpu_InterpPump(0, 1);
    Interp_Forget();
    GsBackend_EmptyFrame();
}

void Interp_Forget()
{
    sInterpNext = 0;
    sInterpRepeat = false;
    if (sInterpPrevTick)
        sInterpPrevTick->blockCount = sInterpPrevTick->pieceCount = 0;
    Interp_ForgetViews();
    Interp_PiecesStale();
}
