/*
 * Gives birth to the blades of a glow. EftGlow_Emit calls spawnNext several times per step, and
 * each call puts one blade, or two at the same angle, into the current ring; after four such
 * places goToNextRing moves on. spawn takes a blade from the shared pool and fills it in a fixed
 * order, since its flags, ring and life decide the sizes, colours and steps that follow. Once the
 * glow fades out, the blades are late ones: they use their own sizes and class, each tries for a
 * partner, and the rings run backwards. Moving or dropping a random draw changes the numbers that
 * later draws receive.
 */
#include "console/console.h"
#include "effects/aura/glow.h"
#include "effects/particles/pieces.h"
#include "sys/math/vector.h"

#include <algorithm>

// Reads the flags and ring of the blade, so both must be set before a width or length is worked
// out.
static const GlowCfg::Factors &getRingFactors(const GlowPart &part)
{
    return part.flags & GlowPart::kFast ? gEftGlowCfg->fastRings[part.ring] : gEftGlowCfg->rings[part.ring].factors;
}

// Late blades take a width of their own and skip the factors of the ring; the special factor
// applies to them as well.
Real EftGlow_CalcWidth(const GlowPart &part, GlowPart::Stage stage)
{
    const GlowCfg &parameters = *gEftGlowCfg;
    const GlowCfg::Factors &ring = getRingFactors(part);
    Real width = parameters.widths[stage];
    if (part.flags & GlowPart::kLate)
        width = parameters.lateWidth * parameters.lateWidths[part.isSecond()].stages[stage];
    else if (part.isSecond())
        width *= parameters.secondWidth * ring.secondWidth;
    else
        width *= (part.flags & GlowPart::kFirst ? parameters.firstWidth : parameters.singleWidth) * ring.width;
    return part.flags & GlowPart::kSpecial ? width * parameters.specialWidth : width;
}

// Goes the same way as the width, except that a kFirst blade has no length factor beyond that of
// its ring.
Real EftGlow_CalcLength(const GlowPart &part, GlowPart::Stage stage)
{
    const GlowCfg &parameters = *gEftGlowCfg;
    const GlowCfg::Factors &ring = getRingFactors(part);
    Real length = parameters.lengths[stage];
    if (part.flags & GlowPart::kLate)
        length = parameters.lateLength * parameters.lateLengths[part.isSecond()].stages[stage];
    else if (part.isSecond())
        length *= parameters.secondLength * ring.secondLength;
    else
        length *= (part.flags & GlowPart::kFirst ? 1.0_r : parameters.singleLength) * ring.length;
    return part.flags & GlowPart::kSpecial ? length * parameters.specialLength : length;
}

// Starts from the present width and length, so these have to be set first, and frames must not be
// 0. A width going from 2 to 8 in 12 frames gets a step of 0.5.
void EftGlow_GrowTo(GlowPart *part, GlowPart::Stage stage, Real frames)
{
    part->widthStep = (EftGlow_CalcWidth(*part, stage) - part->width) / frames;
    part->lengthStep = (EftGlow_CalcLength(*part, stage) - part->length) / frames;
}

Vec4 EftGlow_GetShapeDir(const GlowPart &part)
{
    Vec4 direction = EftGlow_GetTables()->directions[part.direction];
    // Only y is scaled, so the result is in general no longer of unit length.
    direction.y *= part.steepness;
    return direction;
}

// kFirst and kSecond exclude each other, while kLate, kFast and kSpecial can join either.
static u32 getFlags(const GlowWork &glow, bool isSecond, bool isFirst)
{
    u32 flags = 0;
    if (glow.flags & GlowWork::kFadesOut)
        flags |= GlowPart::kLate;
    if (isSecond)
        flags |= GlowPart::kSecond;
    else if (isFirst)
        flags |= GlowPart::kFirst;
    if (glow.isFast())
        flags |= GlowPart::kFast;
    if (glow.isSpecial())
        flags |= GlowPart::kSpecial;
    return flags;
}

static const GlowCfg::BladeClass &getClass(const GlowPart &part)
{
    // The order is that of the classes in the parameters. Late is tested first, so a late second
    // blade uses the late class too.
    enum { kFirst, kSingle, kSecond, kLate };

    const GlowCfg::BladeClass *classes = gEftGlowCfg->classes;
    if (part.flags & GlowPart::kLate)
        return classes[kLate];
    if (part.isSecond())
        return classes[kSecond];
    return classes[part.flags & GlowPart::kFirst ? kFirst : kSingle];
}

static void setShape(const GlowWork &glow, GlowPart *part)
{
    const GlowCfg::BladeClass &its = getClass(*part);
    part->steepness = its.steepness.pick();
    part->rise = its.rise.pick();
    part->size = its.size.pick() * glow.bodyScale;
    part->widthScale = its.width.pick();
    part->tail = its.tail.pick();
    part->pull = its.pull.pick();
    const Vec4 factors = {its.offset[0], its.offset[1], its.offset[2], 0.0_r};
    // The glow's offset is shared by the blades of a round through the rings; each class then
    // weighs it axis by axis.
    Vec3_Scale(&part->offset, &glow.offset, glow.bodyScale);
    Vec3_Mul(&part->offset, &part->offset, &factors);
}

static Vec4 toColour(const Vec4 &colour)
{
    Vec4 full;
    Vec4_Scale(&full, &colour, kEftColourUnit);
    return full;
}

// Divides by life, so the colour arrives at end as the blade dies, and a change of life calls for
// a new step. Alpha has a step of its own, which is put aside while the vector calls write the
// others.
static void setColourStep(GlowPart *part, const Vec4 &end)
{
    const Real alphaStep = part->colourStep.w;
    Vec3_Sub(&part->colourStep, &end, &part->colour);
    Vec3_Div(&part->colourStep, &part->colourStep, part->life);
    part->colourStep.w = alphaStep;
}

static void setColour(const GlowWork &glow, GlowPart *part, i32 point)
{
    constexpr Real kLateAlpha = Real::fromBits(0x3E40C0C0), kLateSecondAlpha = Real::fromBits(0x3E008080);

    const Vec4 full = toColour(part->isSecond() ? glow.colours->points[point] : glow.colours->main);
    const bool isLate = part->flags & GlowPart::kLate;
    const Real alpha = !isLate ? full.w : part->isSecond() ? kLateSecondAlpha : kLateAlpha;
    part->colour = full;
    // Alpha starts at 0 and rises to its full value in fadeIn steps.
    part->colour.w = 0.0_r;
    part->colourStep.w = alpha / gEftGlowCfg->fadeIn;
    if (isLate || part->isSecond())
        return;
    // Other blades start up to a fifth too bright and settle to the plain colour. A fraction of
    // 0.5 turns 0.8 into 0.88, and with a life of 20 the step is -0.004.
    Vec3_Scale(&part->colour, &part->colour, EftRand_Fraction() * 0.2_r + 1.0_r);
    setColourStep(part, full);
}

// Blades of the rings at his middle would cover him when he flies fast.
static void clearMiddle(GlowPart *part)
{
    if (part->ring == 1)
        part->rise *= 0.65_r;
    if (part->ring == 0 || part->ring == 3 || part->ring == 4)
        part->rise *= 0.5_r;
    if (part->ring == 3 || part->ring == 4)
        part->offset.z *= 0.65_r;
}

// The 0.1 is added after the factors, so it is never scaled down: a rise of 1 in ring 0 becomes 1
// * 0.3 * 0.5 + 0.1 = 0.25 when fast.
static void fitSecond(GlowPart *part)
{
    if (part->flags & GlowPart::kFast) {
        part->rise *= 0.3_r;
        clearMiddle(part);
    }
    part->rise += 0.1_r;
    part->size *= 1.3_r;
}

// A rise of 1 in ring 3 ends as 0.9 * 0.5 * 0.85, about 0.38, when fast, and as 0.7 * 0.85, about
// 0.6, otherwise.
static void fitOther(GlowPart *part)
{
    if (part->flags & GlowPart::kFast) {
        part->steepness *= 1.7_r;
        part->rise *= 0.9_r;
        clearMiddle(part);
    } else if (part->ring == 3 || part->ring == 4) {
        part->rise *= 0.7_r;
    }
    part->rise *= 0.85_r;
    part->size *= 1.6_r;
}

// With 8 as the ring's first direction, a late blade gets 4 or 5, another second one 8 to 10 and
// the rest 8 to 11. spawn clamps the result to the table.
static i32 drawDirection(const GlowPart &part)
{
    const i32 first = gEftGlowCfg->rings[part.ring].direction;
    if (part.flags & GlowPart::kLate)
        return first / 2 + Port_Rand() % 2;
    return first + Port_Rand() % (part.isSecond() ? 3 : 4);
}

static GlowPart *spawn(GlowWork *glow, Real angle, bool isSecond, bool isFirst)
{
    // Drawn before the pool is asked, so an empty pool uses up this number all the same.
    const i32 point = Port_Rand() % glow->variants();
    GlowPart *part = EftPieces_Take<GlowPart>(&EftGlow_GetTables()->freeParts, &glow->parts);
    if (!part)
        return nullptr;
    const GlowCfg &parameters = *gEftGlowCfg;
    // Flags, life and ring come first, because the sizes, class and colour below depend on them.
    part->flags = getFlags(*glow, isSecond, isFirst);
    part->life = part->lifeLeft = parameters.life.pick();
    part->ring = static_cast<u8>(glow->ring);
    part->angle = angle;
    part->width = EftGlow_CalcWidth(*part, GlowPart::kIsBorn);
    part->length = EftGlow_CalcLength(*part, GlowPart::kIsBorn);
    EftGlow_GrowTo(part, GlowPart::kHasGrown, part->life * parameters.growPart);
    if (glow->isSpecial())
        part->palette = static_cast<u8>(Port_Rand() % glow->variants());
    setShape(*glow, part);
    setColour(*glow, part, point);
    // Late is tested before isSecond, so late blades skip both fits and only have their z offset
    // stretched by 1 to 2.5.
    if (part->flags & GlowPart::kLate)
        part->offset.z *= EftRand_Fraction() * 1.5_r + 1.0_r;
    else if (isSecond)
        fitSecond(part);
    else
        fitOther(part);
    part->direction = static_cast<u8>(std::clamp(drawDirection(*part), 0, GlowTables::kCount - 1));
    part->isFlipped = static_cast<u8>(Port_Rand() % 2);
    part->phase = static_cast<u8>(Port_Rand() % 2);
    // The lower bound of 1 prevents a remainder by 0 when phaseFrames is below 1.
    part->phaseFrames = static_cast<u8>(Port_Rand() % std::max(static_cast<i32>(parameters.phaseFrames), 1));
    return part;
}

// Late blades of a pair stand behind one another.
static void pair(const GlowWork &glow, GlowPart *second, const GlowPart &first)
{
    const i32 point = Port_Rand() % glow.variants();
    second->isFlipped = first.isFlipped;
    second->direction = first.direction;
    // The longer life makes the steps from spawn stale, so growth is set again here and the colour
    // step at the end.
    second->life = second->lifeLeft = first.lifeLeft * 1.5_r;
    EftGlow_GrowTo(second, GlowPart::kHasGrown, second->life * gEftGlowCfg->growPart);
    second->rise = first.rise;
    second->steepness = first.steepness;
    second->pull = first.pull;
    const Vec4 direction = EftGlow_GetShapeDir(first);
    // Moves the second blade from the first one's offset by 4 body scales against the shape's
    // direction.
    Vec3_ScaleAdd(&second->offset, &direction, &first.offset, glow.bodyScale * -4.0_r);
    setColourStep(second, toColour(glow.colours->points[point]));
}

// Each ring has a sector of its own, and each of its blades a part of that.
static Real drawAngle(i32 ring, i32 count)
{
    struct Sector {
        Real first, step;
        bool isMirrored;
    };
    static constexpr Sector kAround = {-25.0_r, 25.0_r, false}, kSide = {40.0_r, 25.0_r, false},
                            kOtherSide = {40.0_r, 25.0_r, true}, kLimb = {20.0_r, 35.0_r, false},
                            kOtherLimb = {20.0_r, 35.0_r, true};
    // Rings 0, 1, 2 and 5 go around the body; 3, 6 and 8 mirror the sectors of 4, 7 and 9.
    static constexpr Sector kSectors[GlowCfg::kRings] = {kAround, kAround,    kAround, kOtherSide, kSide,
                                                         kAround, kOtherLimb, kLimb,   kOtherLimb, kLimb};

    const Sector &sector = kSectors[ring];
    Real angle = sector.first + sector.step * Real(count) + sector.step * EftRand_Fraction();
    // Splits the sectors around the body in two: counts 0 and 1 cover -25 to 25 degrees, count 2
    // covers 155 to 180, and count 3 gives 180 to 205, which wraps to -180 to -155.
    if (sector.first < 0.0_r && count >= 2)
        angle += 130.0_r;
    if (angle >= 180.0_r)
        angle -= 360.0_r;
    return sector.isMirrored ? -angle : angle;
}

// Before a ring has its pair the chance is one in two, and the fourth place is certain to try;
// after that it is one in five.
static bool getsSecond(const GlowWork &glow)
{
    if (glow.flags & GlowWork::kFadesOut)
        return true;
    if (glow.flags & GlowWork::kHasPair)
        return Port_Rand() % 5 == 0;
    return glow.ringParts > 2 || Port_Rand() % 2 == 0;
}

static void goToNextRing(GlowWork *glow)
{
    constexpr i32 kLastLate = 7;

    glow->ringParts = 0;
    if (glow->flags & GlowWork::kFadesOut) {
        // Late rings go 9, 8 and so on to 0, then start again at 7, so 8 and 9 get their turn only
        // once in a fade-out.
        glow->ring = glow->ring ? glow->ring - 1 : kLastLate;
        return;
    }
    glow->flags &= ~GlowWork::kHasPair;
    if (++glow->ring < GlowCfg::kRings)
        return;
    glow->ring = 0;
    // A new round through the rings gets a new offset.
    glow->offset = EftGlow_DrawOffset();
}

static void spawnNext(GlowWork *glow)
{
    constexpr i32 kPartsOfRing = 4;

    const Real angle = drawAngle(glow->ring, glow->ringParts);
    // The ring's bit flips at each try, so outside a fade-out its blades alternate between kFirst
    // and single.
    const bool isLate = glow->flags & GlowWork::kFadesOut, isFirst = !isLate && glow->ringToggles >> glow->ring & 1;
    glow->ringToggles ^= 1u << glow->ring;
    const GlowPart *first = spawn(glow, angle, false, isFirst);
    // The place is not counted, so the same ring is tried again with a new angle.
    if (!first)
        return;
    if (getsSecond(*glow))
        if (GlowPart *second = spawn(glow, angle, true, false)) {
            // Set only when the second blade really came, so an empty pool leaves the better
            // chance for the next place.
            glow->flags |= GlowWork::kHasPair;
            if (isLate)
                pair(*glow, second, *first);
        }
    if (++glow->ringParts == kPartsOfRing)
        goToNextRing(glow);
}

void EftGlow_Emit(GlowWork *glow)
{
    constexpr i32 kMostAtOnce = 14, kMost = 65;

    // liveParts is not raised in the loop, and a call can make two blades, so 65 is no strict
    // limit: with 60 live, five calls may add ten. Above 65 the count is negative and nothing is
    // spawned.
    const i32 count = std::min(kMostAtOnce, kMost - glow->liveParts);
    for (i32 i = 0; i < count; i++)
        spawnNext(glow);
}
