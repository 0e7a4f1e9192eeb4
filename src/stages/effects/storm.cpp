// A thunderstorm: lightning far away round the arena, and rain.
#include "battle/scene.h"
#include "console/console.h"
#include "effects/kind.h"
#include "effects/textures.h"
#include "stages/effects/drawing.h"
#include "stages/effects/kinds.h"
#include "stages/effects/rain.h"
#include "stages/effects/stage_effects.h"
#include "stages/file/binding.h"
#include "sys/disc_table.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

DISC_TABLE Real gEftStormFlashBottom; // as kFlash below, downwards

namespace {

// The bolt itself and the light that it throws on the clouds.
struct Bolt {
    Vec4 position;
    // life counts down to 0, and fullLife keeps its start, from which drawBolt gets the fading.
    i32 life, fullLife;
    i32 body, flash; // textures
    i32 delay;
    i32 hasNoBody;
};

struct Storm {
    EftTexSet<32> textures;
    Bolt bolts[4];
    EftRain rain;
};

Ref<Storm> gEftStorm;

// Skips the bolt itself and those whose life is over. Squares are compared, 490000 for 700, which
// saves the root.
bool isNearAnother(const Bolt *bolt)
{
    constexpr Real kApart = 700.0_r;

    return std::ranges::any_of(gEftStorm->bolts, [=](const Bolt &other) {
        return &other != bolt && other.life && Vec3_DistSq(&other.position, &bolt->position) < kApart * kApart;
    });
}

Vec4 pickPlace(i32 distance)
{
    constexpr Real kHeight = -700.0_r;

    // x runs from -255 to 256 but z only from -31 to 224, so nearly all bolts stand on the side of
    // positive z.
    Vec4 place = {Real((Port_Rand() & 0x1FF) - 255), 0.0_r, Real((Port_Rand() & 0xFF) - 31), 0.0_r};
    // Without this, a draw of zero for both would leave no direction to normalize.
    if (place.x == 0.0_r && place.z == 0.0_r)
        place.x = 1.0_r;
    Vec3_Normalize(&place, &place);
    Vec3_Scale(&place, &place, Real(distance));
    // The height is set after scaling, so the distance holds on the ground plan. Negative is up.
    return {place.x, kHeight, place.z, 1.0_r};
}

// One that would flash beside another waits for its next turn.
void spawn(Bolt *bolt)
{
    constexpr i32 kNearest = 4489;

    const i32 away = Port_Rand() & 0x3FF;
    bolt->position = pickPlace(kNearest + away);
    // Gives 16 to 31 frames.
    bolt->life = bolt->fullLife = (Port_Rand() >> 1 & 0xF) | 0x10;
    bolt->body = Port_Rand() % 3;
    // Two throws add up to texture 3, 4 or 5, with 4 about twice as frequent as either of the
    // others.
    bolt->flash = 3 + (Port_Rand() & 1);
    bolt->flash += Port_Rand() & 1;
    // The value is dropped, but the call moves the random sequence on for the draws that follow.
    Port_Rand();
    bolt->delay = 1;
    // A bolt has a body only from 511 beyond the nearest distance on, and then in half of the
    // cases; nearer ones just light the clouds.
    bolt->hasNoBody = away <= 510 || Port_Rand() & 1;
    if (isNearAnother(bolt))
        bolt->life = 0;
}

void reset(BtlTask *)
{
    // Each is compared with the others as they stand, so the first ones still meet the old places
    // of those after them.
    std::ranges::for_each(gEftStorm->bolts, [](Bolt &bolt) { spawn(&bolt); });
}

void init(BtlTask *task, void *)
{
    constexpr i32 kTextures = 14;

    gEftStorm = EftKind_New<Storm>();
    // The record must exist by now, since reset and the textures both use it through the global.
    EftTexSet_Load(&gEftStorm->textures, StgFile_GetMember(kTextures));
    reset(task);
    EftStorm_InitRain(&gEftStorm->rain);
}

// Does one thing per frame. A life of 16 passes one frame of delay, is shown for 16 frames from 16
// down to 1, reaches 0, and is replaced in the frame after. A bolt that spawn gave up has only the
// delay before it is tried again.
void step(Bolt &bolt)
{
    if (bolt.delay)
        bolt.delay--;
    else if (bolt.life)
        bolt.life--;
    else
        spawn(&bolt);
}

void update(BtlTask *)
{
    // Comes before the test for stopped time, because the bolts are still drawn then.
    EftTexSet_Keep(&gEftStorm->textures, 1, 0);
    if (BtlScene_IsTimeStopped())
        return;
    std::ranges::for_each(gEftStorm->bolts, step);
    EftStorm_MoveRain(&gEftStorm->rain);
}

// Upright on the screen, from one corner to the one across.
void drawRectangle(const IVec4 &from, const IVec4 &to, const Vec4 &colour, i32 texture)
{
    constexpr i32 kAdds = 1;

    // In the order of a strip, whose two triangles share the middle corners. All take the depth of
    // `from`.
    const IVec4 corners[4] = {from, {to.x, from.y, from.z, 0}, {from.x, to.y, from.z, 0}, {to.x, to.y, from.z, 0}};
    EftPrim_DrawStrip(EftSquare_Make(corners, colour).corners, kAdds, 0, from.z / 256,
                      gEftStorm->textures.entries[texture].tex0);
}

void drawBolt(const Bolt &bolt)
{
    constexpr Real kSize = 150.0_r;
    // The first two are opposite corners of the body, the others of the flash. Scaled by 150, the
    // body reaches 600 to each side and the flash 1200.
    const Vec4 offsets[4] = {{-4.0_r, -1.5_r, 0.0_r, 0.0_r},
                             {4.0_r, 8.0_r, 0.0_r, 0.0_r},
                             {-8.0_r, -3.0_r, 0.0_r, 0.0_r},
                             {8.0_r, gEftStormFlashBottom, 0.0_r, 0.0_r}};

    const Mtx facing = EftPrim_GetFacing();
    IVec4 corners[4];
    for (i32 i = 0; i < 4; i++) {
        Vec4 place;
        Mtx_MulVec4(&place, &facing, &offsets[i]);
        Vec3_ScaleAdd(&place, &place, &bolt.position, kSize);
        Vu0Cur_ProjectPoint(&corners[i], &place);
    }
    // One corner off the screen drops body and flash together, even when the bolt has no body to
    // show.
    if (std::ranges::any_of(corners, EftPrim_IsOffScreen))
        return;
    const Real light = EftStage_GetTintScale() * 128.0_r;
    // Multiplied before the division, as these are integers: 10 frames left of 20 give 64, where
    // dividing first would give 0.
    const Vec4 colour = {light, light, light, Real(bolt.life * 128 / bolt.fullLife)};
    if (!bolt.hasNoBody)
        drawRectangle(corners[0], corners[1], colour, bolt.body);
    drawRectangle(corners[2], corners[3], colour, bolt.flash);
}

void draw(BtlTask *, i32)
{
    EftStage_DrawInView([] {
        for (const Bolt &bolt : gEftStorm->bolts) {
            if (bolt.life && !bolt.delay)
                drawBolt(bolt);
        }
    });
    EftStorm_DrawRain(&gEftStorm->rain);
}

} // namespace

const BtlTaskClass gEftStormClass = {update, init, nullptr, nullptr, reset, draw};
