/*
 * Moves the pieces of a dust through their life and draws them, puffs as sprites and curtains as
 * strips. In each step a piece follows the fighter, grows and then flies; it is drawn at its own
 * position plus the followed one, which is added in for good when the trail lets go. A piece uses
 * up its life first and its fade afterwards, then goes back to its pool.
 */
#include "effects/particles/pieces.h"
#include "cameras/view.h"
#include "effects/dust/dust.h"
#include "effects/maths.h"
#include "effects/particles/strips.h"
#include "stages/effects/burst.h"
#include "sys/math/angles.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

static void fly(DustPiece *piece)
{
    Vec3_Scale(&piece->velocity, &piece->velocity, piece->now.drag);
    // Comes after the drag, so the lift of this step is not slowed; as y grows downwards, a
    // positive lift raises the piece.
    piece->velocity.y -= piece->now.lift;
    Vec3_Add(&piece->now.position, &piece->now.position, &piece->velocity);
}

static void follow(const Dust &dust, DustPiece *piece)
{
    DustPieceStart *now = &piece->now;
    if (now->flags & DustPieceStart::kFollows)
        piece->followed = dust.actorPosition;
    if (now->flags & DustPieceStart::kTurns) {
        now->direction = dust.backward;
        // Sets the velocity anew in each step, so the drag in fly acts once and does not add up.
        Vec3_Scale(&piece->velocity, &now->direction, now->speed);
    }
}

static void grow(DustPieceStart *now)
{
    // The size takes this step's growth before the growth itself shrinks.
    now->width += now->widthGrowth;
    now->height += now->heightGrowth;
    now->widthGrowth *= now->growthDrag;
    now->heightGrowth *= now->growthDrag;
    now->angle = EftMath_WrapAngle(now->angle + now->spin * kPi / 180.0_r);
}

void Dust_StepPieces(Dust *dust, List *free)
{
    EftPieces_ForEach<DustPiece>(dust->pieces, [=](DustPiece *piece) {
        DustPieceStart *now = &piece->now;
        piece->lifeLeft = std::max(piece->lifeLeft - 1, 0);
        follow(*dust, piece);
        grow(now);
        fly(piece);
        if (dust->flags & Dust::kLetsGo) {
            now->flags &= ~DustPieceStart::kFollows;
            // The piece takes the fighter's last position into its own. Drawing adds the two, so
            // it would jump if the second were not cleared.
            Vec3_Add(&now->position, &now->position, &piece->followed);
            piece->followed = {};
        }
        // Fading begins in the step that uses up the life: a life of 30 and a fade of 10 make 39
        // steps. A fade of 0 ends the piece at once.
        if (!piece->lifeLeft && --piece->fadeLeft <= 0)
            EftPieces_Give(free, &dust->pieces, piece);
    });
}

// Its width lies across the view, and the closer the camera looks along it, the more it stands up.
static void drawCurtain(const Dust &dust, const DustPiece &piece, const Vec4 &position, const Vec4 &colour)
{
    if (EftBurst_IsBusy() || colour.w <= 0.0_r)
        return;
    const Vec4 view = gBtlCamView->forward(), along = EftStrip_Lean(piece.now.direction, 0.5_r);
    Vec4 side;
    Vec3_Cross(&side, &view, &along);
    Vec3_Normalize(&side, &side);

    const Real unit = dust.request.scale * piece.now.unit;
    const Real halfWidth = unit * piece.now.width * 0.5_r, height = unit * piece.now.height;
    // The piece's position is the middle of the lower edge.
    const auto corner = [&](Real across, Real up, Real s, Real t) {
        ClipVtx vertex = {position, {s, t, 1.0_r, 0.0_r}, colour};
        vertex.position.w = 1.0_r;
        Vec3_ScaleAdd(&vertex.position, &side, &vertex.position, across);
        Vec3_ScaleAdd(&vertex.position, &along, &vertex.position, up);
        return vertex;
    };
    const ClipVtx corners[4] = {corner(-halfWidth, height, 0.0_r, 0.0_r), corner(halfWidth, height, 1.0_r, 0.0_r),
                                corner(-halfWidth, 0.0_r, 0.0_r, 1.0_r), corner(halfWidth, 0.0_r, 1.0_r, 1.0_r)};
    EftStrip_Draw(corners, 0, 0, dust.curtainTexture);
}

// Life and fade both divide here and must not be 0. The weight of the blend falls to 0 over the
// life; the fade's factor stays at 1 until then, and is 0.9 with 9 of 10 frames left.
static Vec4 getColour(const Dust &dust, const DustPiece &piece)
{
    const Real bright = dust.request.brightness;
    const Vec4 factors = {bright, bright, bright, Real(piece.fadeLeft) / Real(piece.now.fade)};
    Vec4 colour;
    Vec4_Lerp(&colour, &dust.colours.start, &dust.colours.end, Real(piece.lifeLeft) / Real(piece.now.life));
    Vec4_Mul(&colour, &colour, &factors);
    return colour;
}

// The curtains of a landing would fill the view of a camera that stands among them.
static Real getNearness(const Vec4 &position)
{
    // Squared distances: at 80 units or nearer a curtain is hidden, from 150 (22500) on it is
    // drawn in full. At 100 the factor is 3600 / 16100 = 0.22.
    constexpr Real kHidden = 6400.0_r, kRange = 16100.0_r;

    return std::clamp((Vec3_DistSq(&position, &gBtlCamView->eye) - kHidden) / kRange, 0.0_r, 1.0_r);
}

void Dust_Draw(const Dust &dust)
{
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftPieces_ForEach<DustPiece>(dust.pieces, [&](const DustPiece *piece) {
        const DustPieceStart &now = piece->now;
        Vec4 position = now.position, colour = getColour(dust, *piece);
        Vec3_Add(&position, &position, &piece->followed);
        if (now.flags & DustPieceStart::kUpright) {
            if (dust.request.kind == kDustLanding)
                colour.w *= getNearness(position);
            drawCurtain(dust, *piece, position, colour);
            return;
        }
        const Real unit = dust.request.scale * now.unit;
        EftGfx_DrawSprite(&position, &colour, 0, 0, dust.puffTexture, unit * now.width, unit * now.height,
                          kEftWholeTexture, now.angle);
    });
    Vu0Cur_Pop();
}
