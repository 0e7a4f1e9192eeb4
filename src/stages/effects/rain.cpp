/*
 * Keeps a fixed set of drops in a box that travels before the camera and draws each as a short
 * line. Moving only lowers the drops; drawing brings those that left the box back in, so it
 * changes them too. Each view remembers its last eye, from which the slant of its lines comes.
 */
#include "stages/effects/rain.h"

#include "battle/scene.h"
#include "console/console.h"
#include "stages/effects/drawing.h"
#include "sys/gfx/ordering_table.h"
#include "sys/gif.h"
#include "sys/math/vector.h"

#include <iterator>
#include <span>

namespace {

i32 scatter()
{
    return (Port_Rand() & 0x3FF) - 511;
}

Real wrap(Real coordinate, Real middle)
{
    constexpr Real kHalf = 100.0_r;

    if (coordinate > middle + kHalf)
        return coordinate - 2.0_r * kHalf;
    // Moves by one box width of 200 at most, so a drop far outside needs several drawings to get
    // in.
    return coordinate < middle - kHalf ? coordinate + 2.0_r * kHalf : coordinate;
}

// Those that come back at the top fall elsewhere.
void wrapIntoBox(Vec4 *drop, const Vec4 &middle)
{
    drop->x = wrap(drop->x, middle.x);
    const Real y = wrap(drop->y, middle.y);
    if (y != drop->y) {
        // Scatters up to 128 from the middle, past the box's 100. Z is wrapped again below, x only
        // at the next drawing.
        drop->x = middle.x + Real(scatter()) * 0.25_r;
        drop->y = y;
        drop->z = middle.z + Real(scatter()) * 0.25_r;
    }
    drop->z = wrap(drop->z, middle.z);
}

void drawLine(const Vec4 &drop, const Vec4 &streak)
{
    constexpr u64 kBlendedLine = 0x41;
    constexpr Vec4 kColour = {96.0_r, 96.0_r, 96.0_r, 32.0_r};

    Vec4 end;
    IVec4 from, to;
    Vec3_Add(&end, &drop, &streak);
    Vu0Cur_ProjectPoint(&from, &drop);
    Vu0Cur_ProjectPoint(&to, &end);
    if (EftPrim_IsOffScreen(from) || EftPrim_IsOffScreen(to))
        return;
    // One unit for the tag and two for the four 8-byte registers.
    OtPacket *packet = Ot_Reserve(3);
    if (!packet)
        return;
    u64 *out = packet->payload;
    Gif_PutListTag(&out, true, 1, {kGsPrim, kGsRgbaq, kGsXyzf2, kGsXyzf2});
    *out++ = kBlendedLine;
    *out++ = EftPrim_Rgbaq(kColour, 1.0_r);
    *out++ = EftPrim_Xyzf(from);
    *out++ = EftPrim_Xyzf(to);
    EftPrim_Append(packet, 0, 0);
}

Vec4 getStreak(const Vec4 &eye, const Vec4 &lastEye)
{
    constexpr Vec4 kDown = {0.0_r, 100.0_r, 0.0_r, 0.0_r};
    constexpr Real kLength = 20.0_r;

    Vec4 streak;
    // Down, less the eye's movement: a camera that moves 100 along x gives (-100, 100, 0), scaled
    // to about (-14, 14, 0).
    Vec3_AddSub(&streak, &kDown, &lastEye, &eye);
    Vec3_Normalize(&streak, &streak);
    Vec3_Scale(&streak, &streak, kLength);
    return streak;
}

// Two views share the drops.
std::span<Vec4> getDrops(EftRain *rain, i32 view)
{
    const std::span<Vec4> drops = rain->drops;
    if (BtlScene_IsSingleView())
        return drops;
    // Each view wraps only its own 32 drops; with shared ones, each would pull them into its own
    // box.
    const std::size_t half = drops.size() / 2;
    return view ? drops.first(half) : drops.last(half);
}

} // namespace

void EftStorm_InitRain(EftRain *rain)
{
    for (Vec4 &drop : rain->drops)
        drop = {Real(scatter()), Real(scatter()), Real(scatter()), 1.0_r};
}

void EftStorm_MoveRain(EftRain *rain)
{
    // Far less than the box's height, so one wrap per frame keeps up.
    for (Vec4 &drop : rain->drops)
        drop.y += 19.6_r;
}

void EftStorm_DrawRain(EftRain *rain)
{
    constexpr Real kAhead = 150.0_r;

    const i32 view = BtlScene_IsSecondView();
    const Vec4 eye = gBtlCamView->eye, forward = gBtlCamView->forward();
    const Vec4 streak = getStreak(eye, rain->eyes[view]);
    // Only after getStreak has used the old one, or the lines would never lean.
    rain->eyes[view] = eye;
    Vec4 middle;
    Vec3_ScaleAdd(&middle, &forward, &eye, kAhead);
    EftStage_DrawInView([&] {
        for (Vec4 &drop : getDrops(rain, view)) {
            wrapIntoBox(&drop, middle);
            drawLine(drop, streak);
        }
    });
}
