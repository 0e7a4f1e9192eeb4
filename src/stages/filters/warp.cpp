/*
 * Keeps up to ten ripples and draws them as rings that bend the picture. A spawn fills a free
 * slot; the first step projects the position to the screen, once, and the ripple keeps that centre
 * even if the camera moves on. Later steps widen the ring, change its speed and fade it until the
 * slot is free again. Drawing copies the view's picture and lays the rings over it, in a split
 * screen only those of the view's own actor.
 */
#include "stages/filters/warp.h"

#include "battle/random.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "core/math/library.h"
#include "stages/filters/view_copy.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/math/angles.h"
#include "sys/math/game_math.h"
#include "sys/math/matrix_stack.h"

#include <algorithm>
#include <iterator>

struct ScrWarp {
    static constexpr i32 kDirections = 20;
    enum State : i32 { kFree, kNew, kRuns };

    i32 state;
    i32 actor;
    Vec4 position;
    Real framesLeft;
    Real radius, speed, acceleration;
    Real width, widening;
    Real alpha;
    Real centerX, centerY;    // on the screen
    Real wobble[kDirections]; // where the middle of the ring is drawn, between its inner and its outer edge
};

ScrWarp gScrWarps[10];

namespace {

constexpr i32 kDirections = ScrWarp::kDirections;

struct Direction {
    Real x, y;
};

// A point of the ring: where it is drawn, and how far out its picture lies.
struct RingPoint {
    Real shown, picture;
    u32 colour;
};

// Of two halves only that of whoever causes it ripples.
bool isIn(const ScrWarp &warp, i32 half)
{
    return warp.actor == TagBattle_SplitViewActor(half);
}

// Nothing ripples whose centre isn't seen.
void place(ScrWarp *warp)
{
    Mtx screen;
    if (BtlScene_IsSingleView())
        Vu0Screen_StoreMtx(&screen);
    else
        screen = gBtlCam->views[isIn(*warp, 1)].view.worldToScreen;
    IVec4 point;
    Mtx_ProjectInt(&point, &screen, &warp->position);
    const i32 x = point.x - kScreenLeft, y = point.y - kScreenTop;
    const bool isSeen = point.z > 0 && x > 0 && x < kScreenWidth && y > 0 && y < kScreenHeight;
    warp->state = isSeen ? ScrWarp::kRuns : ScrWarp::kFree;
    warp->centerX = Real(x);
    warp->centerY = Real(y);
}

void step(ScrWarp *warp)
{
    constexpr Real kLargest = 600.0_r, kFadeFrames = 6.0_r, kFade = Real::fromBits(0xBDAB5600);

    // What place has freed stays free, since the lines below set no state but kFree.
    if (warp->state == ScrWarp::kNew)
        place(warp);
    else
        warp->width += warp->widening;
    warp->framesLeft -= 1.0_r;
    // One second is 30 frames: a ring that stays small enough shows for 29 steps and is freed in
    // the 30th. The radius is compared before it grows, so a ring can show once beyond the limit.
    if (warp->framesLeft <= 0.0_r || warp->radius > kLargest)
        warp->state = ScrWarp::kFree;
    warp->radius += warp->speed;
    warp->speed += warp->acceleration;
    // Six steps of kFade use up the first alpha, so it is about 0 when one frame is left.
    if (warp->framesLeft <= kFadeFrames)
        warp->alpha = std::max(warp->alpha + kFade, 0.0_r);
}

void putPoint(u64 **out, const ScrWarp &warp, const StgViewCopy &copy, const Direction &way, const RingPoint &point)
{
    constexpr Real kEdge = 2.0_r; // further out lies what doesn't belong to the copy
    // The copy starts at the view's left side and has half the columns and rows. With the centre
    // at 300, a view from 256 and 20 pixels to the right, u is (44 + 20) / 2 = 32 texels.
    const Real u = (warp.centerX - Real(copy.x) + point.picture * way.x) * 0.5_r;
    const Real v = (warp.centerY + point.picture * way.y) * 0.5_r;
    StgViewCopy_PutPoint(out, i32(warp.centerX + point.shown * way.x), i32(warp.centerY + point.shown * way.y),
                         i32(std::max(u, kEdge)) * 16, i32(std::max(v, 0.0_r)) * 16, point.colour);
}

// The middle is pushed in or out, the picture isn't: so it bends.
void putRing(u64 **out, const ScrWarp &warp, const StgViewCopy &copy)
{
    const u32 alpha = static_cast<u32>(i32(warp.alpha * 255.0_r));
    // 0x80 is the GS's one for colour and alpha alike. The edges get an eighth, so a ring of alpha
    // 128 has 16 there and melts into the picture.
    const u32 strong = alpha << 24 | 0x808080, weak = alpha / 8 << 24 | 0x808080;
    const Real inner = warp.radius, outer = warp.radius + warp.width;
    for (const bool isOuter : {false, true}) {
        StgViewCopy_BeginStrip(out, 2 * (kDirections + 1));
        // The last round repeats direction 0 with the same wobble and closes the ring: 21 pairs
        // make the 42 points promised.
        for (i32 i = 0; i <= kDirections; i++) {
            const i32 number = i % kDirections;
            const Real angle = Real(number) * kTwoPi / Real(kDirections) - kPi;
            const Direction way = {Port_sinf(angle), Port_cosf(angle)};
            const RingPoint middle = {inner + warp.width * warp.wobble[number], inner + 0.5_r * warp.width, strong};
            const RingPoint edge = {isOuter ? outer : inner, isOuter ? outer : inner, weak};
            putPoint(out, warp, copy, way, isOuter ? middle : edge);
            putPoint(out, warp, copy, way, isOuter ? edge : middle);
        }
    }
}

void draw(i32 split, i32 view)
{
    const auto isShown = [=](const ScrWarp &warp) {
        return warp.state == ScrWarp::kRuns && (!split || isIn(warp, view));
    };
    if (std::ranges::none_of(gScrWarps, isShown))
        return;
    const StgViewCopy copy = StgViewCopy_Of(split, view, kWork256.size);
    u64 *out = Dma_BeginDirect();
    Gfx_PutDefaultEnv(&out);
    // Taken once, before the first ring, so that each ring bends the plain picture and not what
    // another has drawn.
    StgViewCopy_Take(&out, copy, kHalfTexel);
    StgViewCopy_BeginShow(&out, copy);
    for (const ScrWarp &warp : gScrWarps) {
        if (isShown(warp))
            putRing(&out, warp, copy);
    }
    Gfx_PutDefaultEnv(&out);
    Dma_EndDirect(out);
}

} // namespace

void ScrWarp_Reset()
{
    for (ScrWarp &warp : gScrWarps)
        warp.state = ScrWarp::kFree;
}

i32 ScrWarp_Spawn(const ScrWarpReq *request)
{
    constexpr Real kSlowing = -0.3_r, kWidening = Real::fromBits(0x404CCCCC);
    constexpr Real kAlpha = Real::fromBits(0x3F008081);

    const auto warp = std::ranges::find(gScrWarps, ScrWarp::kFree, &ScrWarp::state);
    if (warp == std::end(gScrWarps))
        return 0;
    const Real frames = request->seconds * 30.0_r;
    *warp = {};
    warp->state = ScrWarp::kNew;
    warp->actor = request->actor;
    warp->position = request->position;
    warp->framesLeft = frames;
    warp->radius = request->radius;
    warp->speed = request->speed;
    // Over its life a ring loses about three tenths of its speed: 10 with 30 frames loses 0.1 a
    // frame and ends near 7.
    warp->acceleration = request->speed * kSlowing / frames;
    warp->width = request->width;
    warp->widening = request->width * kWidening / frames;
    warp->alpha = kAlpha;
    const PictureNumbers numbers; // on another screen there may have been no place for it
    // Lies around 0.5, by up to half the request's wobble to either side. 0 gives 0.5, where the
    // middle is drawn on its own picture and nothing bends; 1 gives anything from 0 to 1.
    for (Real &wobble : warp->wobble)
        wobble = 0.5_r - request->wobble * 0.5_r + request->wobble * Rand_Float01();
    return 1;
}

void ScrWarp_Update()
{
    // A pause stops the rings, but they are still drawn. One spawned meanwhile waits unseen for
    // its first step.
    if (!(gBattleWork.flags & BattleWork::kPaused)) {
        for (ScrWarp &warp : gScrWarps) {
            if (warp.state != ScrWarp::kFree)
                step(&warp);
        }
    }
    if (BtlScene_IsSingleView()) {
        draw(0, 0);
        return;
    }
    for (i32 view = 0; view < 2; view++)
        draw(1, view);
}
