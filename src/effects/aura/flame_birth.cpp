/*
 * Creates the flames of an aura and gives them what they start with: life, sizes, speed, colour,
 * course and place. EftAura_SpawnFlames decides how many a node gets, spawnWithExtra() picks the
 * kinds, and spawn() takes a flame from the shared pool and fills it. The order in spawn()
 * matters, since sizes, colour and aim read the flags, kind, life and node set before them. The
 * aura's burst is copied into the flame's flags at birth, and the size functions go by those
 * flags, not by the present burst.
 */
#include "battle/fighter.h"
#include "console/console.h"
#include "effects/aura/aura.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "sys/math/vector.h"

#include <algorithm>

i32 EftAura_CountPieces(const EftAuraWork &aura, const Vec4 &from, i32 node, Real spacing)
{
    // Without a partner node or a usable spacing there is no distance to divide up, so one piece
    // will do.
    if (node < 0 || spacing <= 0.0_r)
        return 1;
    Vec4 to;
    BtlCharApi_GetNodePos(aura.fighter, node, &to);
    return EftMath_CountPieces(Vec3_Dist(&from, &to), spacing);
}

// Points against his horizontal movement and up by a random part of rise. His own vertical speed
// is thrown away, and as the result is normalised, the faster he goes, the flatter it lies.
Vec4 EftAura_GetDrift(const EftAuraWork &aura, Real factor)
{
    Vec4 drift;
    BtlCharApi_GetVelocity(aura.fighter, &drift);
    Vec3_Scale(&drift, &drift, factor);
    drift = {-drift.x, gEftAuraPrm->rise * EftRand_Fraction(), -drift.z, 0.0_r};
    Vec3_Normalize(&drift, &drift);
    return drift;
}

// From a place between his base and his centre, at the centre's height, to a flame node.
static Vec4 getOutward(const EftAuraWork &aura, i32 node, Real toCenter)
{
    // A toCenter of 0 starts at the base and 1 at the centre: with base.x at 0 and center.x at 10,
    // 0.3 gives an x of 3.
    const Vec4 &base = aura.base, &center = aura.center;
    const Vec4 from = {base.x + toCenter * (center.x - base.x), center.y, base.z + toCenter * (center.z - base.z),
                       1.0_r};
    return EftMath_GetDirection(from, aura.flameNodes[node]);
}

Real EftAura_GetFlameSize(const EftAuraFlame &flame, EftAuraFlame::Phase phase)
{
    const EftAuraPrm &parameters = *gEftAuraPrm;
    if (flame.flags & EftAuraFlame::kHasNoSize)
        return 0.0_r;
    Real size = parameters.sizes[phase];
    size *= flame.flags & EftAuraFlame::kSpecial ? parameters.specialSizeFactor : parameters.sizeFactor;
    if (flame.flags & EftAuraFlame::kInRise)
        size *= parameters.risingSize;
    else if (flame.flags & EftAuraFlame::kInPeak)
        size *= parameters.peakSize;
    return size;
}

// Picks a new factor on each call, so two calls for the same flame can differ. The cap of 1 means
// that speed can't lengthen a flame beyond the stretch worked out from its phase and flags.
Real EftAura_GetFlameStretch(const EftAuraWork &aura, const EftAuraFlame &flame, EftAuraFlame::Phase phase)
{
    const EftAuraPrm &parameters = *gEftAuraPrm;
    if (flame.flags & EftAuraFlame::kHasNoSize)
        return 0.0_r;
    const bool isSpecial = flame.flags & EftAuraFlame::kSpecial;
    Real stretch = parameters.stretches[phase] * parameters.stretchFactors[isSpecial][flame.isExtra()];
    if (flame.flags & EftAuraFlame::kInRise)
        stretch *= parameters.risingStretch;
    else if (flame.flags & EftAuraFlame::kInPeak)
        stretch *= parameters.peakStretch;
    const EftAuraPrm::BySpeed &spread = parameters.stretchSpreads[flame.kind];
    const Real factor = BtlCharApi_GetSpeed(aura.fighter) * spread.perSpeed + spread.spread.pick();
    return stretch * std::min(factor, 1.0_r);
}

static u32 getFlags(const EftAuraWork &aura)
{
    u32 flags = 0;
    if (aura.isSpecial())
        flags |= EftAuraFlame::kSpecial;
    if (aura.burst == EftAuraWork::kRises)
        flags |= EftAuraFlame::kInRise;
    if (aura.burst == EftAuraWork::kPeaks)
        flags |= EftAuraFlame::kInPeak;
    if (aura.flags & EftAuraWork::kSparksAlone)
        flags |= EftAuraFlame::kHasNoSize;
    return flags;
}

static Real drawLife(const EftAuraWork &aura)
{
    const Real brief = gEftAuraPrm->shortFlameLife;
    const EftSpread spread = aura.isShortLived() ? EftSpread{brief, brief} : gEftAuraPrm->flameLife;
    const Real life = spread.pick();
    // A rise shortens lives by up to 15%: at a burstLevel of 0.6 the factor is 0.91, at 1.0 it is
    // 0.85.
    return aura.burst == EftAuraWork::kRises ? life * (aura.burstLevel * -0.15_r + 1.0_r) : life;
}

static Real drawSpeed(const EftAuraWork &aura, EftAuraFlame::Kind kind)
{
    const EftAuraPrm &parameters = *gEftAuraPrm;
    const Real fighterSpeed = BtlCharApi_GetSpeed(aura.fighter);
    // The level scales only this base; the additions for special extras and for rises come on top
    // of it unscaled, and the factor picked at the end covers the whole sum.
    Real speed = aura.level * (fighterSpeed * parameters.speedPerSpeed + parameters.flameSpeed);
    if (aura.isSpecial() && kind == EftAuraFlame::kExtra)
        speed += parameters.specialExtraSpeed;
    if (aura.burst == EftAuraWork::kRises)
        speed += aura.burstLevel * parameters.risingSpeed;
    return speed * parameters.flameSpeeds[kind].pick();
}

static void setSizes(const EftAuraWork &aura, EftAuraFlame *flame)
{
    // A life of 20 and a growPart of 0.25 give 5 frames, so growing from 1 to 3 takes steps of
    // 0.4. Neither may be 0, as their product is the divisor below.
    const Real frames = flame->life * gEftAuraPrm->growPart;
    flame->size = EftAura_GetFlameSize(*flame, EftAuraFlame::kIsBorn);
    flame->stretch = EftAura_GetFlameStretch(aura, *flame, EftAuraFlame::kIsBorn);
    flame->sizeStep = (EftAura_GetFlameSize(*flame, EftAuraFlame::kHasGrown) - flame->size) / frames;
    flame->stretchStep = (EftAura_GetFlameStretch(aura, *flame, EftAuraFlame::kHasGrown) - flame->stretch) / frames;
}

static Real drawTip(const EftAuraWork &aura, EftAuraFlame::Kind kind)
{
    const EftAuraPrm::BySpeed &tip = gEftAuraPrm->tips[kind];
    // Speed narrows the tip, but not below this.
    const Real smallest = kind == EftAuraFlame::kExtra ? 0.9_r : 0.65_r;
    const Real width = tip.spread.pick();
    return std::max(width - BtlCharApi_GetSpeed(aura.fighter) * tip.perSpeed, smallest);
}

// Against the movement of its node within the body.
static Vec4 getDrag(const EftAuraWork &aura, i32 node)
{
    // Taking the centre away from both places leaves out the movement of the body as a whole, so
    // only the node's own movement counts.
    Vec4 before, drag;
    Vec3_Sub(&before, &aura.previousFlameNodes[node], &aura.previousCenter);
    Vec3_Sub(&drag, &aura.flameNodes[node], &aura.center);
    drag = EftMath_GetDirection(drag, before);
    Vec3_Scale(&drag, &drag, gEftAuraPrm->drag);
    return drag;
}

// `pick` chooses among the colours of extra flames.
static void setColour(const EftAuraWork &aura, EftAuraFlame *flame, i32 pick)
{
    const EftAuraPrm &parameters = *gEftAuraPrm;
    const bool isExtra = flame->isExtra();
    const Vec4 &source = isExtra ? aura.colours->extraFlames[pick % aura.variants()] : aura.colours->flame;
    Vec4 full;
    Vec4_Scale(&full, &source, kEftColourUnit);
    flame->colour = full;
    if (!isExtra) {
        // Flames that aren't extra begin up to 20% brighter and settle over their life: 0.5 may
        // start at 0.55 and, with a life of 10, change by -0.005 a step.
        Vec3_Scale(&flame->colour, &full, 1.0_r + 0.2_r * EftRand_Fraction());
        Vec3_Sub(&flame->colourStep, &full, &flame->colour);
        Vec3_Div(&flame->colourStep, &flame->colourStep, flame->life);
    }
    const bool rises = flame->flags & EftAuraFlame::kInRise;
    const Real alpha =
        full.w * parameters.alphas[isExtra] * (rises ? parameters.risingAlpha : parameters.calmAlphas[isExtra]);
    // Starts unseen; flameFadeIn steps add up to the wanted alpha, scaled by the level.
    flame->colour.w = 0.0_r;
    flame->colourStep.w = alpha * aura.level / parameters.flameFadeIn;
}

// To his side, and forwards or backwards.
static Vec4 drawSidePush(const EftAuraWork &aura, Real scale, Real along)
{
    Vec4 facing;
    BtlCharApi_GetDir(aura.fighter, &facing);
    facing.y = 0.0_r;
    Vec3_Normalize(&facing, &facing);
    // Half the time the push goes backwards: an along of 0.4 becomes 0.4 or -0.4.
    Vec3_Scale(&facing, &facing, Port_Rand() & 1 ? -along : along);
    Vec4 push = EftMath_GetDirection(aura.center, {aura.side.x, 0.0_r, aura.side.z, 1.0_r});
    Vec3_ScaleAdd(&push, &push, &facing, scale);
    return push;
}

static Vec4 drawOutwardPush(const EftAuraWork &aura, i32 node, Real out)
{
    // The cap keeps the amount from turning negative, which would pull flames inwards at high
    // speed. A speed of 20 and an outDamping of 0.02 leave 60% of out.
    const Real damping = std::min(BtlCharApi_GetSpeed(aura.fighter) * gEftAuraPrm->outDamping, 1.0_r);
    const Real amount = (1.0_r - damping) * out;
    Vec4 push = getOutward(aura, node, EftRand_Fraction());
    Vec3_Scale(&push, &push, amount);
    push.y *= gEftAuraPrm->outRise;
    return push;
}

static Vec4 add(const Vec4 &a, const Vec4 &b)
{
    Vec4 sum;
    Vec3_Add(&sum, &a, &b);
    return sum;
}

static Vec4 unit(const Vec4 &vector)
{
    Vec4 direction;
    Vec3_Normalize(&direction, &vector);
    return direction;
}

static void aim(const EftAuraWork &aura, EftAuraFlame *flame, const Vec4 &drift, const Vec4 &drag)
{
    const EftAuraPrm::Course &course = gEftAuraPrm->courses[flame->kind];
    // Zero while the burst level is 0; otherwise it is added to both the push along his facing and
    // the outward one.
    const Real spread = aura.burstScale * aura.burstLevel * gEftAuraPrm->burstSpread;
    const Real sideScale = course.sideScale.pick();
    const Real along = course.side.pick() + spread * gEftAuraPrm->sidePerSpread;
    const Real out = course.out.pick() + spread;
    const Vec4 side = drawSidePush(aura, sideScale, along);
    const Vec4 outward = drawOutwardPush(aura, flame->node, out);
    const Vec4 first = unit(add(drift, drag));
    flame->direction = unit(add(outward, unit(add(add(drift, side), drag))));
    flame->firstDirection = flame->direction;
    // Points from the course without the two pushes to the one with them.
    flame->side = EftMath_GetDirection(first, flame->direction);
}

static bool spawn(EftAuraWork *aura, i32 node, EftAuraFlame::Kind kind, const Vec4 &offset, Real partnerPart)
{
    EftAuraFlame *flame = EftPieces_Take<EftAuraFlame>(&EftAura_GetPool()->flames, &aura->flames);
    // Drawn before the check, so a failed attempt uses up a random number as well.
    const i32 pick = Port_Rand();
    if (!flame)
        return false;
    flame->flags = getFlags(*aura);
    flame->kind = kind;
    flame->node = static_cast<u8>(node);
    flame->life = flame->lifeLeft = drawLife(*aura);
    flame->offset = offset;
    flame->partnerPart = partnerPart;
    flame->speed = drawSpeed(*aura, kind);
    flame->scale = aura->level * aura->bodyScale;
    setSizes(*aura, flame);
    flame->tip = drawTip(*aura, kind);
    const Vec4 drift = EftAura_GetDrift(*aura, gEftAuraPrm->drift);
    if (aura->isSpecial())
        flame->palette = static_cast<u8>(Port_Rand() % aura->variants());
    setColour(*aura, flame, pick);
    aim(*aura, flame, drift, getDrag(*aura, node));
    // Needs the direction from aim(): the flame starts a little way along its course and not right
    // at the node.
    Vec3_Scale(&flame->drift, &flame->direction, gEftAuraPrm->startDistance);
    flame->position = add(add(aura->flameNodes[node], offset), flame->drift);
    flame->texture = static_cast<u8>(Port_Rand() % 2);
    return true;
}

static bool spawnWithExtra(EftAuraWork *aura, i32 node)
{
    constexpr i32 kFeet = 2, kLast = 44;

    const bool isAtFoot = node < kFeet;
    const Real random = EftRand_Fraction();
    const Real partnerPart = isAtFoot ? 0.3_r + 0.4_r * random : random;
    const Real lateral = 0.3_r + 0.05_r * EftRand_Fraction(), vertical = 0.3_r + 0.05_r * EftRand_Fraction();
    const Vec4 outward = getOutward(*aura, node, 0.0_r), amounts = {lateral, vertical, lateral, 0.0_r};
    Vec4 offset;
    Vec3_Mul(&offset, &amounts, &outward);
    Vec3_Scale(&offset, &offset, aura->bodyScale);

    const bool flares = aura->burst == EftAuraWork::kRises || aura->burst == EftAuraWork::kPeaks;
    // Outside a rise or peak, the node's bit alternates its flames between kFirst and kSecond.
    // During one, nodes from 6 up get kSecond and the others kFirst, while the bit still flips.
    const bool isSecond = flares ? node > 5 : aura->nodeToggles >> node & 1;
    aura->nodeToggles ^= 1u << node;
    if (!spawn(aura, node, isSecond ? EftAuraFlame::kSecond : EftAuraFlame::kFirst, offset, partnerPart))
        return false;
    // Extras are held back once the list has 45 flames, the one just made included. Below that,
    // feet get one each time and other nodes about every second time; whether it succeeds doesn't
    // change the result.
    if (aura->flames.count <= kLast && (isAtFoot || Port_Rand() % 2 == 0))
        spawn(aura, node, EftAuraFlame::kExtra, offset, partnerPart);
    return true;
}

bool EftAura_SpawnFlames(EftAuraWork *aura, i32 node, bool isSingle)
{
    // Spacing that grows with the body keeps the number of flames much the same for large and
    // small fighters.
    const Real spacing = aura->bodyScale * gEftAuraPrm->flameSpacing;
    const i32 partner = gEftAuraPrm->flameNodes[node].partner;
    const i32 count = isSingle ? 1 : EftAura_CountPieces(*aura, aura->flameNodes[node], partner, spacing);
    bool isThere = false;
    // The last attempt decides the result, so a pool that runs dry midway gives false.
    for (i32 i = 0; i < count; i++)
        isThere = spawnWithExtra(aura, node);
    return isThere;
}
