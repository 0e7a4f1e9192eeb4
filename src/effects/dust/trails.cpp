// Trails of dust behind fighters who slide or dash.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/dust/dust.h"
#include "effects/random.h"
#include "sys/math/angles.h"
#include "sys/math/game_math.h"
#include "sys/math/vector.h"

#include <algorithm>

// Takes the actor's position and the reverse of his facing. The slide, chip and dash pieces below
// all read dust->backward, so this has to run before them or they trail along an outdated facing.
void Dust_UpdateActor(Dust *dust)
{
    BtlCharApi_GetPos(dust->request.actor, &dust->actorPosition);
    BtlCharApi_GetDir(dust->request.actor, &dust->backward);
    Vec3_Scale(&dust->backward, &dust->backward, -1.0_r);
    Vec3_Normalize(&dust->backward, &dust->backward);
}

void Dust_BeginSlide(Dust *dust)
{
    Dust_Add(dust, {.position = {0.0_r, 0.0_r, 0.0_r, 1.0_r},
                    .direction = dust->backward,
                    .speed = 1.1_r,
                    .picksSpeed = 1,
                    .widthGrowth = 0.1_r,
                    .heightGrowth = 0.1_r,
                    .unit = 50.0_r,
                    .life = 15,
                    .fade = 10,
                    .flags = DustPieceStart::kFollows | DustPieceStart::kTurns});
}

// A low curtain where his feet rub.
static void addChip(Dust *dust)
{
    constexpr Real kBelow = 7.0_r;

    // Dropping the height keeps the offset level even when the fighter faces up or down.
    const Vec4 back = {dust->backward.x, 0.0_r, dust->backward.z, 0.0_r};
    Vec4 position = {0.0_r, kBelow, 0.0_r, 1.0_r};
    // The random part spreads the chips: with a fraction of 0.5 the factor is 4 + 5 * 0.5 = 6.5
    // along the backward direction.
    Vec3_ScaleAdd(&position, &back, &position, 4.0_r + 5.0_r * EftRand_Fraction());
    Dust_Add(dust, {.position = position,
                    .direction = {back.x * 0.5_r, -0.5_r, back.z * 0.5_r, 0.0_r},
                    .width = 0.8_r,
                    .heightGrowth = 0.2_r,
                    .life = 5,
                    .fade = 10,
                    .flags = DustPieceStart::kFollows | DustPieceStart::kUpright});
}

void Dust_BeginDash(Dust *dust)
{
    // Through Dust_UpdateTrail the scale lies between 0.8 and 2.3, so the lift below runs from
    // 0.014 to 0.0215.
    const Real scale = dust->request.scale;
    Dust_Add(dust, {.position = {0.0_r, 0.0_r, 0.0_r, 1.0_r},
                    .direction = dust->backward,
                    .speed = 1.1_r,
                    .picksSpeed = 1,
                    .speedRange = 0.01_r,
                    .lift = 0.005_r * scale + 0.01_r,
                    .widthGrowth = 0.05_r,
                    .heightGrowth = 0.05_r,
                    .unit = 100.0_r,
                    .angle = kPi * EftRand_Fraction(),
                    .spin = 0.2_r,
                    .life = 25,
                    .fade = 10,
                    .flags = DustPieceStart::kFollows});
}

// Any kind other than kDustSlide is handled as a dash.
static void emit(Dust *dust)
{
    constexpr i32 kSlideFrames = 5, kDashFrames = 6;

    dust->emitFrame++;
    const bool slides = dust->request.kind == kDustSlide;
    // The counter rises before this test, so counting from 0 a slide emits at frames 5, 10, 15 and
    // a dash at 6, 12, 18.
    if (dust->emitFrame % (slides ? kSlideFrames : kDashFrames))
        return;
    if (!slides) {
        Dust_BeginDash(dust);
        return;
    }
    Dust_BeginSlide(dust);
    addChip(dust);
}

void Dust_UpdateTrail(Dust *dust)
{
    const i32 actor = dust->request.actor;
    // Must precede emit, because Dust_BeginDash takes its lift from this scale.
    dust->request.scale = std::clamp(BtlScene_GetCharScale(actor), 0.8_r, 2.3_r);
    if (dust->flags & Dust::kEmits)
        emit(dust);
    Vec4 movement;
    BtlCharApi_GetFrameMove(actor, &movement);
    Vec3_Normalize(&movement, &movement);
    // The product is negative only when this frame's movement points more than 90 degrees away
    // from the last one's; a turn of exactly 90 degrees does not count.
    const bool turnsBack = Vec3_Dot(&movement, &dust->movement) < 0.0_r;
    // kLetsGo is decided anew at each call. After one sharp turn it clears at the next call if the
    // fighter keeps his new course, while kStops holds it set.
    if (turnsBack || dust->flags & Dust::kStops)
        dust->flags |= Dust::kLetsGo;
    else
        dust->flags &= ~Dust::kLetsGo;
    // Stored last, since the test above needs the movement of the previous call.
    dust->movement = movement;
}
