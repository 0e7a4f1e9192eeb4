// Light about fighters: auras, glows, lightning, and the streaks and orbs around them.
#include "effects/aura/bolt.h"
#include "effects/aura/glow.h"
#include "effects/aura/parameters.h"
#include "effects/particles/orbs/orb.h"
#include "effects/particles/streak.h"
#include "tests/disc/themes/emitters.h"

namespace {

// The fields below that name nodes draw from this list, apart from the -1 that some of them may
// have.
constexpr i32 kEffects = 3, kNodes[] = {3, 10, 11, 14, 15, 17, 20, 21, 34, 35, 47};

// Many factors make one size or light, so none of them is 0.
template <class Field>
void scale(ThemeDraw &d, Field *field, std::source_location place = std::source_location::current())
{
    // Walks the field as an array of Reals, so it must hold nothing else: other types would be
    // filled with the bits of a float. Three such factors multiplied come to between 0.027 and
    // 3.375. The default argument is evaluated at the call, so set() is told the line that called
    // scale() and not this loop's.
    for (auto *factor = reinterpret_cast<Real *>(field); factor < reinterpret_cast<Real *>(field + 1); factor++)
        d.set(factor, d.between(0.3f, 1.5f), place);
}

void drawFlames(ThemeDraw &d, EftAuraPrm *look)
{
    for (Real *part : {&look->endPart, &look->growPart})
        d.set(part, d.between(0.05f, 1.f));
    fill(d, &look->startDistance, -6, 2);
    fill(d, &look->rise, -2, 0);
    d.set(&look->flameSpacing, d.between(1.f, 10.f));
    fill(d, &look->cameraTilt, 0, 1);
    fill(d, &look->nearestWeight, 0, 1);
    // Lengths of time in frames start at 1, so none of these phases can come out with no duration.
    for (Real *frames : {&look->flameLife.base, &look->flameLife.range, &look->shortFlameLife, &look->flameFadeIn,
                         &look->flameFadeOut, &look->fadeIn, &look->fadeOut})
        d.set(frames, d.between(1.f, 30.f));
    for (Real *speed : {&look->flameSpeed, &look->flameAcceleration, &look->speedPerSpeed, &look->specialExtraSpeed,
                        &look->risingSpeed})
        fill(d, speed, 0, 0.4f);
    fill(d, &look->flameSpeeds, 0, 1.5f);
    for (Real &stretch : look->stretches)
        d.set(&stretch, d.between(0.5f, 8.f));
    for (Real &size : look->sizes)
        d.set(&size, d.between(2.f, 20.f));
    // Factors go through scale(), which stays away from 0. stretchFactors, alphas and calmAlphas
    // below are handed over whole, so they must consist of Reals throughout.
    for (Real *factor : {&look->risingStretch, &look->peakStretch, &look->risingSize, &look->peakSize,
                         &look->sizeFactor, &look->specialSizeFactor})
        scale(d, factor);
    scale(d, &look->stretchFactors);
    fill(d, &look->stretchSpreads, 0, 1);
    fill(d, &look->tips, 0, 1);
    fill(d, &look->courses, 0, 1);
    scale(d, &look->alphas);
    scale(d, &look->calmAlphas);
}

void drawBursts(ThemeDraw &d, EftAuraPrm *look)
{
    // These go through fill() from 0 and not through scale(), so drag or drift, for example, may
    // be nearly absent from a theme.
    for (Real *factor : {&look->risingAlpha, &look->drift, &look->sparksAloneDrift, &look->sidePerSpread, &look->drag,
                         &look->outDamping, &look->outRise, &look->burstSpread, &look->burstPush})
        fill(d, factor, 0, 1);
    for (Real *frames : {&look->peakFrames, &look->size.growFrames, &look->size.fallFrames, &look->alpha.growFrames,
                         &look->alpha.fallFrames})
        d.set(frames, d.between(1.f, 30.f));
}

void drawSparks(ThemeDraw &d, EftAuraPrm *look)
{
    for (Real *frames : {&look->sparkFadeIn, &look->sparkFadeOut, &look->sparkLife.base, &look->sparkLife.range,
                         &look->shortSparkLife.base, &look->shortSparkLife.range})
        d.set(frames, d.between(1.f, 40.f));
    d.set(&look->sparkSpacing, d.between(2.f, 100.f));
    for (Real *factor :
         {&look->sparkSpin, &look->sparkGrowth, &look->sparkDamping, &look->risingSparkSpin, &look->risingSparkSpeed})
        fill(d, factor, 0, 2);
    fill(d, &look->sparkLooks, 0, 1);
    for (auto &place : look->sparkNodes) {
        d.set(&place.node, d.any(kNodes));
        // About half of the places get -1, which is no number from kNodes. The others get a second
        // node, which may be the same as the first.
        d.set(&place.partner, d.chance(50) ? -1 : d.any(kNodes));
    }
    // Sets nothing but the tilt of these places; what else they hold stays as the record has it.
    for (auto &place : look->flameNodes)
        d.set(&place.tilt, d.chance(50) ? -1 : d.any(kNodes));
}

void drawGlow(ThemeDraw &d, GlowCfg *look)
{
    d.set(&look->growPart, d.between(0.05f, 1.f));
    for (Real *frames : {&look->phaseFrames, &look->life.base, &look->life.range, &look->fadeIn, &look->fadeOut})
        d.set(frames, d.between(1.f, 20.f));
    for (Real *factor : {&look->shapeHeight, &look->driftOfMovement, &look->pull, &look->lateWidth, &look->lateLength,
                         &look->specialWidth, &look->specialLength, &look->firstWidth, &look->singleWidth,
                         &look->secondWidth, &look->singleLength, &look->secondLength, &look->shapeScale})
        scale(d, factor);
    fill(d, &look->drift, -2, 2);
    fill(d, &look->widths, 0, 4);
    fill(d, &look->lengths, 0, 15);
    scale(d, &look->classes);
    fill(d, &look->offset, 0, 2);
    for (auto &ring : look->rings) {
        d.set(&ring.node, d.any(kNodes));
        // An index into tables of kCount entries, so the last one allowed is kCount - 1.
        d.set(&ring.direction, d.between(0, GlowTables::kCount - 1));
        scale(d, &ring.factors);
    }
    scale(d, &look->fastRings);
}

void drawBolts(ThemeDraw &d, BoltRow *rows)
{
    // The pointer has to lead to the first of kRows rows that lie behind one another, as the loop
    // writes to them all; a single row wouldn't do.
    for (BoltRow *row = rows; row < rows + BoltRow::kRows; row++) {
        for (i32 &node : row->nodes)
            d.set(&node, d.any(kNodes));
        fill(d, &row->width, 0, 10);
        fill(d, &row->follow, 0, 1);
        fill(d, &row->followRange, 0, 1);
    }
}

void drawStreaks(ThemeDraw &d, StreakDef *kind)
{
    fill(d, &kind->width, 0, 30);
    fill(d, &kind->height, 0, 1);
    fill(d, &kind->life, 0, 1);
    fill(d, &kind->longestDelay, 0, 30);
    fill(d, &kind->delay, 0, 30);
    fill(d, &kind->fadeOut, 0, 30);
    fill(d, &kind->start, -50, 50);
    fill(d, &kind->speed, -5, 5);
    fill(d, &kind->breadth, 0, 60);
    fill(d, &kind->cover, 0, 1);
    // A draw between the first and the last name relies on the values running without gaps from
    // kNothing to kCamera.
    d.set(&kind->endsWith, d.between(StreakDef::kNothing, StreakDef::kCamera));
    // Bits and not a number: neither, one or both can be set.
    d.set(&kind->placement, d.flags(StreakDef::kAtActor | StreakDef::kOnScreen));
    d.set(&kind->layer, d.below(4));
    d.set(&kind->count, d.between(0, 120));
}

void drawOrbs(ThemeDraw &d, OrbDef *orb)
{
    for (EftLifeCurve *curve : {&orb->speed, &orb->extraSpeed, &orb->size, &orb->extraSize})
        fill(d, curve, 0, 4);
    fill(d, &orb->middle, 0, 1);
    // In seconds, where flames, sparks and glows have frames, hence a range up to 1 and not up to
    // 30.
    for (Real *seconds :
         {&orb->life, &orb->extraLife, &orb->fadeIn, &orb->extraFadeIn, &orb->fadeOut, &orb->extraFadeOut})
        fill(d, seconds, 0, 1);
    fill(d, &orb->headDistance, 0, 5);
    fill(d, &orb->reach, 0, 1);
    // Spacing, interval, columns and rows start above 0, while count and extraNodes may be 0.
    d.set(&orb->spacing, d.between(0.5f, 8.f));
    fill(d, &orb->lag, 0, 1);
    fill(d, &orb->burstSize, 0, 3);
    fill(d, &orb->burstTime, 0, 1);
    d.set(&orb->nodes, d.between(2, 30));
    d.set(&orb->extraNodes, d.between(0, 10));
    d.set(&orb->interval, d.between(1, 10));
    d.set(&orb->count, d.between(0, 5));
    d.set(&orb->columns, d.between(1, 4));
    d.set(&orb->rows, d.between(1, 4));
    d.set(&orb->layer, d.below(4));
}

void drawAuras(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kAura = 1, kBolts = 4, kGlow = 7, kFirstStreak = 591, kLastStreak = 600, kOrbs = 603;

    // One record serves three functions, which set different fields of it. A field drawn in two of
    // them would keep the later value.
    auto *aura = disc.record<EftAuraPrm>(kEffects, kAura);
    drawFlames(d, aura);
    drawBursts(d, aura);
    drawSparks(d, aura);
    drawGlow(d, disc.record<GlowCfg>(kEffects, kGlow));
    drawBolts(d, disc.record<BoltRow>(kEffects, kBolts));
    // Both ends are included: ten kinds of streak, 591 to 600, each in a record of its own.
    for (i32 streak = kFirstStreak; streak <= kLastStreak; streak++)
        drawStreaks(d, disc.record<StreakDef>(kEffects, streak));
    drawOrbs(d, disc.record<OrbDef>(kEffects, kOrbs));
}

// Nothing else here calls drawAuras(): it is handed over with the theme's name when the program
// sets up its globals.
const DiscTheme auras("auras", drawAuras);

} // namespace
