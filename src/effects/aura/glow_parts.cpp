/*
 * Moves the parts of a fighter's glow on by one step and draws them as quads turned towards the
 * camera. EftGlow_StepParts draws one drift for the whole glow, then places, sizes and colours
 * each part that has life left and hands the others back to the free list. Late parts are stepped
 * too, but they ignore the drift, get pulled along their direction and are left out by
 * EftGlow_DrawParts. Drawing reads the position, facing and colour that stepping wrote.
 */
#include "battle/fighter.h"
#include "cameras/view.h"
#include "effects/aura/glow.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "effects/particles/strips.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

// All blades lean away from where he moves.
static Vec4 drawDrift(i32 fighter)
{
    constexpr Vec4 kLeast = {-0.5_r, -0.5_r, -0.5_r, 0.0_r}, kMost = {0.5_r, 0.5_r, 0.5_r, 0.0_r};

    const Real length = gEftGlowCfg->drift.pick();
    Vec4 center, side, movement, drift;
    BtlCharApi_GetNodePos(fighter, kNodeBody, &center);
    BtlCharApi_GetNodePos(fighter, kNodeFace, &side);
    const Vec4 direction = EftMath_GetDirection(side, center);
    BtlCharApi_GetFrameMove(fighter, &movement);
    Vec3_Scale(&movement, &movement, gEftGlowCfg->driftOfMovement);
    // Each axis is held to half a unit either way, so a very fast move can't drown the picked
    // length along the body's direction.
    Vec3_Clamp(&movement, &movement, &kLeast, &kMost);
    Vec3_ScaleAdd(&drift, &direction, &movement, length);
    return drift;
}

static Vec4 turn(const Mtx &frame, const Vec4 &vector)
{
    Vec4 turned;
    Mtx_MulVec3(&turned, &frame, &vector);
    return turned;
}

// Returns the direction within his body.
static Vec4 place(const GlowWork &glow, GlowPart *part)
{
    // The frame is read before the counter goes up. A part walks one entry further with each step
    // and stays on the last one, which keeps the index within the array.
    const Mtx &frame = glow.frames[part->frame];
    part->frame = static_cast<u8>(std::min(part->frame + 1, GlowWork::kFrames - 1));
    Mtx ring;
    Mtx_StoreIdentity(&ring);
    Mtx_RotateZ(&ring, &ring, part->angle * kPi / 180.0_r);
    Vec4 shape = EftGlow_GetTables()->shape[part->direction];
    Vec3_Scale(&shape, &shape, glow.bodyScale * part->rise);
    shape.y *= gEftGlowCfg->shapeHeight;
    // Turned by the ring alone, because pullAway adds this direction to the offset, and the next
    // step turns that offset by a frame. Returning the facing instead would apply the frame twice.
    const Vec4 direction = turn(ring, EftGlow_GetShapeDir(*part));
    const Vec4 offset = turn(frame, part->offset), rise = turn(frame, turn(ring, shape));
    Vec3_Add(&part->position, &glow.nodes[part->ring], &offset);
    Vec3_Add(&part->position, &part->position, &rise);
    part->position.w = 1.0_r;
    part->facing = turn(frame, direction);
    return direction;
}

static void grow(GlowPart *part)
{
    part->width = std::max(part->width + part->widthStep, 0.0_r);
    part->length = std::max(part->length + part->lengthStep, 0.0_r);
    // Growth turns into shrinking once, when the spent share of life passes growPart. With
    // growPart 0.5 and a life of 20, 10 frames left give 0.5 and change nothing; 9 give 0.55 and
    // start it.
    if (part->flags & GlowPart::kShrinks || gEftGlowCfg->growPart >= 1.0_r - part->lifeLeft / part->life)
        return;
    EftGlow_GrowTo(part, GlowPart::kDies, part->lifeLeft);
    part->flags |= GlowPart::kShrinks;
}

static void colour(GlowPart *part)
{
    constexpr Vec4 kNone = {}, kFull = {1.0_r, 1.0_r, 1.0_r, 1.0_r};

    if (part->life - part->lifeLeft >= gEftGlowCfg->fadeIn) {
        if (part->lifeLeft > gEftGlowCfg->fadeOut) {
            part->colourStep.w = 0.0_r;
        } else if (!(part->flags & GlowPart::kFadesOut)) {
            // Worked out once and then kept. With alpha 0.5 and 4 frames left the step is 0.1, so
            // the last frame still shows 0.1.
            part->colourStep.w = -part->colour.w / (part->lifeLeft + 1.0_r);
            part->flags |= GlowPart::kFadesOut;
        }
    }
    Vec4_AddClamp(&part->colour, &part->colour, &part->colourStep, &kNone, &kFull);
}

static void pullAway(const GlowWork &glow, GlowPart *part, const Vec4 &direction)
{
    // The fourth power makes the pull weaken fast: with half the life left it is a sixteenth. The
    // growing pull count works against that. As place has already run, the new offset shows with
    // the next step.
    const Real left = part->lifeLeft / part->life, square = left * left;
    const Real speed = gEftGlowCfg->pull * (square * square) * part->pull * glow.bodyScale;
    Vec3_ScaleAdd(&part->offset, &direction, &part->offset, speed);
    part->pull += 1.0_r;
}

static void step(const GlowWork &glow, GlowPart *part, const Vec4 &drift)
{
    const bool isLate = part->flags & GlowPart::kLate;
    const Vec4 direction = place(glow, part);
    if (!isLate) {
        Vec3_Add(&part->facing, &part->facing, &drift);
        Vec3_Normalize(&part->facing, &part->facing);
    }
    grow(part);
    colour(part);
    if (isLate)
        pullAway(glow, part, direction);
    if (gEftGlowCfg->phaseFrames <= Real(i32{++part->phaseFrames})) {
        part->phaseFrames = 0;
        part->phase ^= 1;
    }
    part->lifeLeft -= 1.0_r;
}

void EftGlow_StepParts(GlowWork *glow)
{
    const Vec4 drift = drawDrift(glow->fighter);
    EftPieces_ForEachBack<GlowPart>(glow->parts, [&](GlowPart *part) {
        if (part->lifeLeft > 0.0_r)
            step(*glow, part, drift);
        else
            EftPieces_Give(&EftGlow_GetTables()->freeParts, &glow->parts, part);
    });
    glow->liveParts = glow->parts.count;
}

static Mtx getPlacing(const GlowPart &part)
{
    Vec4 view = gBtlCamView->forward(), up = EftStrip_Lean(part.facing, 0.4_r), side, out;
    // A view against the facing is reversed first; otherwise side and out would both change sign
    // when the camera passes to the other side.
    if (Vec3_Dot(&view, &part.facing) < 0.0_r)
        Vec3_Scale(&view, &view, -1.0_r);
    Vec3_Cross(&side, &view, &up);
    Vec3_Normalize(&side, &side);
    Vec3_Cross(&out, &up, &side);
    Vec3_Normalize(&out, &out);
    Mtx placing;
    Mtx_SetRows(&placing, &side, &out, &up, &part.position);
    return placing;
}

static void draw(const GlowWork &glow, const GlowPart &part, i32 layer, Real opacity)
{
    const bool isSecond = part.isSecond();
    const Vec4(&quad)[4] = gEftGlowCfg->quads[isSecond];
    const Vec4(&texture)[4] =
        isSecond ? gEftGlowCfg->secondTextures[part.isFlipped] : gEftGlowCfg->textures[part.isFlipped][part.phase];
    const Mtx placing = getPlacing(part);
    const Real width = part.size * part.width * part.widthScale, length = part.size * part.length;
    ClipVtx corners[4];
    for (i32 i = 0; i < 4; i++) {
        // Corners 2 and 3 alone take the tail factor, so one end of the quad can be drawn out
        // while the other stays.
        const Vec4 corner = {quad[i].x * width, quad[i].y * part.size, quad[i].z * length * (i < 2 ? 1.0_r : part.tail),
                             1.0_r};
        corners[i].texture = texture[i];
        Mtx_MulVec4(&corners[i].position, &placing, &corner);
        Vec4_Scale(&corners[i].color, &part.colour, 255.0_r);
        corners[i].color.w *= glow.level * opacity;
    }
    EftStrip_Draw(corners, layer, 0, isSecond ? EftGlow_GetSecondTexture() : EftGlow_GetTexture(glow, part.palette));
}

void EftGlow_DrawParts(const GlowWork &glow, Real opacity)
{
    const bool adds = BtlCharApi_IsCircleDash(glow.fighter) || BtlScene_GetStageFlag();
    EftPieces_ForEachBack<const GlowPart>(glow.parts, [&](const GlowPart *part) {
        if (!(part->flags & GlowPart::kLate))
            draw(glow, *part, adds || part->isSecond(), opacity);
    });
}
