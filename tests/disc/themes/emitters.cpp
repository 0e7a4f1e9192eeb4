/*
 * Makes random sets of effect emitters out of samples that already hold together. drawEmitterSet
 * has writeSet build a sample with EmitterSet, copies its first entry and walks through the parts
 * and records there, while one iterator follows the sample's other entries in the same order. For
 * each record the kind's function in kKinds overwrites a copy of the definition, and drawColours a
 * copy of the colours; fields that they don't touch keep the sample's values. The functions do not
 * check what their pointer leads to, so the pairs in kKinds must be right.
 */
#include "tests/disc/themes/emitters.h"

#include "effects/particles/light_rays.h"
#include "effects/particles/lines/lightning.h"
#include "effects/particles/lines/strand.h"
#include "effects/particles/particle.h"
#include "effects/particles/quad.h"
#include "effects/particles/squares/link.h"
#include "effects/particles/squares/ring.h"
#include "effects/sprite_animations.h"
#include "tests/disc/emitter_set.h"

#include <algorithm>

namespace {

// The four parts are fractions from 0 to 1, drawn apart from each other, so fading out may begin
// before fading in has ended.
void fillTimes(ThemeDraw &d, SquareTimes *times)
{
    fill(d, &times->keyTime, 0, 3);
    for (Real *part : {&times->middleAt, &times->fadeInUntil, &times->fadeOutFrom, &times->middleOfSize})
        fill(d, part, 0, 1);
}

// The ranges begin at 0, so sheets without columns, rows or frame time are among those drawn.
void fillSheet(ThemeDraw &d, SquareSheet *sheet)
{
    d.set(&sheet->columns, d.between(0, 4));
    d.set(&sheet->rows, d.between(0, 4));
    d.set(&sheet->frameTime, d.between(0, 10));
    d.set(&sheet->layer, d.between(0, 3));
}

void fillWave(ThemeDraw &d, SquareWave *wave)
{
    fill(d, &wave->range, 0, 2);
    fill(d, &wave->period, 0, 2);
}

// Angles count in whole turns where this is used, so it allows one turn either way. Light rays and
// sprite keys use 360 instead.
constexpr float kAnyTurn = 1, kLargest = 8;

void drawParticles(ThemeDraw &d, u8 *definition)
{
    auto *p = reinterpret_cast<PtclDef *>(definition);
    d.set(&p->flags, d.flags(0xFF));
    for (u8 *isSo : {&p->startsUpright, &p->fliesBack})
        d.set(isSo, d.below(2));
    for (u8 *choice : {&p->style, &p->colouring, &p->centring})
        d.set(choice, d.below(3));
    for (u8 *choice : {&p->shape, &p->driftMode, &p->layer})
        d.set(choice, d.below(4));
    d.set(&p->columns, d.between(0, 4));
    d.set(&p->rows, d.between(0, 4));
    fill(d, &p->frameTime, 0, 0.3f);
    fill(d, &p->keyTime, 0, 3);
    fill(d, &p->middleAt, 0, 1);
    // The keys are drawn apart from each other, so a count can fall to 0 at one key and rise again
    // at the next.
    for (i32 key = 0; key < 3; key++) {
        d.set(&p->count[key], d.between(0, 12));
        d.set(&p->extraCount[key], d.between(0, 12));
    }
    fill(d, &p->interval, 0, 1);
    fill(d, &p->life, 0, 2);
    fill(d, &p->extraLife, 0, 1);
    fill(d, &p->middle, 0, 1);
    // The lists hold pointers to whole arrays, so that one call of fill gets all three keys.
    for (EftLifeCurve(*curves)[3] : {&p->speed, &p->extraSpeed, &p->width, &p->extraWidth, &p->height, &p->extraHeight})
        fill(d, curves, 0, kLargest);
    fill(d, &p->widthPulse, 0, 2);
    fill(d, &p->heightPulse, 0, 2);
    for (Real(*keys)[3] : {&p->drift, &p->lift, &p->coneStretch})
        fill(d, keys, -1, 1);
    for (Real(*keys)[3] : {&p->radius, &p->extraRadius, &p->innerRadius, &p->extraInnerRadius, &p->depth, &p->distance,
                           &p->extraDistance})
        fill(d, keys, 0, 20);
    for (Real(*keys)[3] : {&p->coneOuter, &p->coneInner, &p->coneTurn, &p->extraConeTurn, &p->rotation,
                           &p->extraRotation, &p->spin, &p->extraSpin, &p->laterSpin, &p->extraLaterSpin})
        fill(d, keys, -kAnyTurn, kAnyTurn);
    fill(d, &p->fadeIn, 0, 1);
    fill(d, &p->fadeOut, 0, 1);
    fill(d, &p->shapeTurns, -kAnyTurn, kAnyTurn);
}

void drawQuads(ThemeDraw &d, u8 *definition)
{
    auto *q = reinterpret_cast<QuadDef *>(definition);
    fill(d, &q->sizes, 0, 2);
    fill(d, &q->extraSizes, 0, 1);
    fill(d, &q->speeds, 0, 2);
    fill(d, &q->extraSpeeds, 0, 1);
    for (EftAngles(*angles)[3] : {&q->rotation, &q->extraRotation, &q->emitterTurn, &q->spin, &q->extraSpin})
        fill(d, angles, -kAnyTurn, kAnyTurn);
    fill(d, &q->pulse, 0, 2);
    fill(d, &q->pulsePeriod, 0, 1);
    fill(d, &q->cone, 0, 1);
    fill(d, &q->extraCone, 0, 1);
    // Places go both ways from 0, unlike the radii and distances of particles, which start there.
    for (Real(*keys)[3] : {&q->x, &q->extraX, &q->y, &q->extraY, &q->z, &q->extraZ})
        fill(d, keys, -20, 20);
    fill(d, &q->life, 0, 2);
    fill(d, &q->extraLife, 0, 1);
    fill(d, &q->drift, -1, 1);
    fill(d, &q->keyTime, 0, 3);
    for (Real *part : {&q->middleAt, &q->fadeInUntil, &q->fadeOutFrom, &q->middleOfLife})
        fill(d, part, 0, 1);
    for (Real *size : {&q->size, &q->extraSize, &q->speed, &q->extraSpeed})
        fill(d, size, 0, kLargest);
    d.set(&q->flags, d.flags(0xFF));
    d.set(&q->negatesRotations, d.flags(7));
    for (i32 key = 0; key < 3; key++) {
        // Each key rolls for itself: one in five gets 255, far outside the 0 to 30 of the others.
        d.set(&q->interval[key], d.chance(20) ? 255 : d.between(0, 30));
        d.set(&q->count[key], d.between(0, 8));
    }
    d.set(&q->layer, d.below(4));
    d.set(&q->columns, d.between(0, 4));
    d.set(&q->rows, d.between(0, 4));
    d.set(&q->frameTime, d.between(0, 10));
    d.set(&q->startColour, d.below(3));
}

void drawRings(ThemeDraw &d, u8 *definition)
{
    auto *r = reinterpret_cast<RingDef *>(definition);
    fill(d, &r->sizes, 0, kLargest);
    fill(d, &r->extraSizes, 0, kLargest);
    for (Real(*keys)[3] : {&r->roll, &r->extraRoll, &r->tumbleX, &r->extraTumbleX, &r->tumbleY, &r->extraTumbleY,
                           &r->spin, &r->extraSpin, &r->elevation, &r->extraElevation, &r->azimuth, &r->extraAzimuth})
        fill(d, keys, -kAnyTurn, kAnyTurn);
    for (Real(*keys)[3] : {&r->distance, &r->extraDistance, &r->innerDistance, &r->pivotX, &r->pivotY})
        fill(d, keys, 0, 20);
    fill(d, &r->speed, 0, 4);
    fill(d, &r->extraSpeed, 0, 4);
    for (Real(*keys)[3] : {&r->life, &r->extraLife, &r->wait, &r->extraWait})
        fill(d, keys, 0, 1.5f);
    fillWave(d, &r->wave);
    fill(d, &r->rollStep, -kAnyTurn, kAnyTurn);
    for (EftLifeCurve *turn : {&r->turnX, &r->extraTurnX, &r->turnY, &r->extraTurnY})
        fill(d, turn, -0.2f, 0.2f);
    fill(d, &r->scale, 0, 2);
    fill(d, &r->extraScale, 0, 1);
    fill(d, &r->rings, 0, 12);
    fill(d, &r->turnTime, 0, 3);
    fill(d, &r->middleOfTurn, 0, 1);
    fillTimes(d, &r->times);
    d.set(&r->flags, d.flags(0xFF));
    // Draws from the two named bits alone, while flags above draws from its lower eight.
    d.set(&r->flags2, d.flags(RingDef::kGlows | RingDef::kKeyed));
    fillSheet(d, &r->sheet);
    // First and last are drawn apart, so the first may lie beyond the last.
    fill(d, &r->firstRing, 0, 1);
    fill(d, &r->lastRing, 0, 1);
    fill(d, &r->tiltX, -kAnyTurn, kAnyTurn);
    fill(d, &r->tiltY, -kAnyTurn, kAnyTurn);
    d.set(&r->style, d.below(2));
    d.set(&r->colouring, d.below(3));
}

void drawLinks(ThemeDraw &d, u8 *definition)
{
    auto *l = reinterpret_cast<LinkDef *>(definition);
    for (Real(*keys)[3] :
         {&l->tilt, &l->extraTilt, &l->roll, &l->extraRoll, &l->way, &l->extraWay, &l->spin, &l->extraSpin, &l->twist})
        fill(d, keys, -kAnyTurn, kAnyTurn);
    for (Real(*keys)[3] :
         {&l->pivotX, &l->pivotY, &l->shiftLow, &l->shiftHigh, &l->radius, &l->extraRadius, &l->innerRadius})
        fill(d, keys, 0, kLargest);
    fill(d, &l->sizes, 0, kLargest);
    fill(d, &l->extraSizes, 0, kLargest);
    for (Real(*keys)[3] : {&l->life, &l->extraLife, &l->wait, &l->extraWait})
        fill(d, keys, 0, 1.5f);
    fillWave(d, &l->wave);
    fillTimes(d, &l->times);
    fill(d, &l->middleOfGrowth, 0, 1);
    fill(d, &l->growth, 0, 3);
    // Drawn from 0.5 up with d.set, not from 0 with fill like the sizes here, so a drawn spacing
    // stays clear of 0.
    for (Real *spacing : {&l->spacing.start, &l->spacing.middle, &l->spacing.end})
        d.set(spacing, d.between(0.5f, 30.f));
    fill(d, &l->scale, 0, 2);
    fill(d, &l->extraScale, 0, 1);
    fillSheet(d, &l->sheet);
    // 0xFE leaves out the lowest bit, so that one is not among the drawn flags.
    d.set(&l->flags, d.flags(0xFE));
    d.set(&l->flags2, d.flags(0x3F));
}

// kKinds gives this to kEmitChains, and add makes the sample for it with addStrands.
void drawStrands(ThemeDraw &d, u8 *definition)
{
    auto *s = reinterpret_cast<StrandDef *>(definition);
    d.set(&s->flags, d.flags(0x1F));
    for (u8 *choice : {&s->mode, &s->colouring})
        d.set(choice, d.below(3));
    d.set(&s->layer, d.below(4));
    d.set(&s->count, d.between(0, 16));
    d.set(&s->extraCount, d.between(0, 8));
    fill(d, &s->keyTime, 0, 3);
    fill(d, &s->middleAt, 0, 1);
    fill(d, &s->interval, 0, 1);
    for (StrandRange *turn : {&s->pitch, &s->yaw, &s->roll, &s->bendX, &s->bendY, &s->steerX, &s->steerY})
        fill(d, turn, -kAnyTurn, kAnyTurn);
    fill(d, &s->growth, 0, 3);
    fill(d, &s->retraction, 0, 3);
    fill(d, &s->life, 0, 1.5f);
    fill(d, &s->width, 0, 3);
    fill(d, &s->widthPulse, 0, 2);
    for (Real(*keys)[3] : {&s->flashAt, &s->jitter})
        fill(d, keys, 0, 1);
    for (Real(*keys)[3] : {&s->flashWidth, &s->flashLight})
        fill(d, keys, 0, 3);
    for (StrandRange *length : {&s->startLength, &s->endLength})
        fill(d, length, 0, 20);
    fill(d, &s->drift, -1, 1);
    fill(d, &s->fadeIn, 0, 1);
    fill(d, &s->fadeOut, 0, 1);
}

void drawLightning(ThemeDraw &d, u8 *definition)
{
    constexpr u32 kFlags = 0x1FF;

    auto *l = reinterpret_cast<LightningDef *>(definition);
    for (Real *time : {&l->life, &l->extraLife, &l->delay, &l->extraDelay})
        fill(d, time, 0, 1);
    for (Real *part : {&l->fadeInUntil, &l->fadeOutFrom, &l->middle, &l->middleAt})
        fill(d, part, 0, 1);
    for (EftLifeCurve *curve : {&l->width, &l->extraWidth, &l->advance, &l->extraAdvance})
        fill(d, curve, 0, 3);
    for (EftLifeCurve *curve : {&l->radius, &l->extraRadius})
        fill(d, curve, 0, 20);
    for (EftLifeCurve *curve : {&l->spin, &l->extraSpin})
        fill(d, curve, -0.5f, 0.5f);
    // The low and the high elevation are drawn apart, so low may come out above high.
    for (Real *angle : {&l->angle, &l->extraAngle, &l->pitch, &l->yaw, &l->elevation.low, &l->elevation.high})
        fill(d, angle, -kAnyTurn, kAnyTurn);
    fill(d, &l->distance, 0, 20);
    fill(d, &l->keyTime, 0, 3);
    // May come out as 0 or 1, which is too few for a line.
    d.set(&l->points, d.between(0, 12));
    d.set(&l->extraPoints, d.between(0, 12));
    d.set(&l->layer, d.below(4));
    for (u8 *choice : {&l->mode, &l->blends, &l->advances, &l->widens, &l->opens, &l->speedsUp, &l->reversal})
        d.set(choice, d.below(3));
    d.set(&l->interval, d.between(0, 30));
    d.set(&l->count, d.between(0, 5));
    d.set(&l->flags, d.flags(kFlags));
}

void drawLightRays(ThemeDraw &d, u8 *definition)
{
    auto *rays = reinterpret_cast<LightRaysDef *>(definition);
    d.set(&rays->count, d.between(0, LightRaysDef::kMost));
    d.set(&rays->flags, d.flags(7));
    // Goes over the whole array and not just over count rays, so that the ones past a small count
    // hold drawn values as well.
    for (LightRayDef &ray : rays->rays) {
        for (LightRayKey &key : ray.keys) {
            fill(d, &key.length, 0, 60);
            fill(d, &key.width, 0, 6);
            // The colours are in the keys themselves, which is why kKinds has no colour bytes for
            // this kind.
            for (u8 *channel : {&key.red, &key.green, &key.blue, &key.alpha})
                d.set(channel, d.below(256));
        }
        fill(d, &ray.wobbleStart, 0, 1);
        fill(d, &ray.wobbleEnd, 0, 1);
        fill(d, &ray.wobblePeriod, 0, 1);
        fill(d, &ray.pulseStart, 0, 1);
        fill(d, &ray.pulseEnd, 0, 1);
        fill(d, &ray.pulsePeriod, 0, 1);
        fill(d, &ray.angle, 0, 360);
        fill(d, &ray.spin, -0.2f, 0.2f);
        fill(d, &ray.keyTime, 0, 3);
        fill(d, &ray.middleAt, 0, 1);
        d.set(&ray.delay, d.between(0, 30));
        d.set(&ray.layer, d.below(4));
    }
}

// The layers share the sample's keys among them. Returns those that are left.
std::span<EftSprKey> drawKeys(ThemeDraw &d, EftSprLayer *layer, std::span<EftSprKey> keys)
{
    constexpr float kTurn = 360;

    const i32 most = static_cast<i32>(keys.size());
    // Not more than the keys that are left: with 3 left, a draw of 4 becomes 3.
    d.set(&layer->keyCount, std::min(most, d.chance(60) ? 2 : d.between(0, 4)));
    // Read back from the layer and limited again, because d.set may keep the sample's count.
    // Without keys, last is 0 and not -1, so both ends of the loop can still be drawn.
    const i32 count = std::min<i32>(most, layer->keyCount), last = std::max(count - 1, 0);
    d.set(&layer->loopStart, d.between(0, last));
    // Starts from the loopStart in the layer, so that the loop doesn't end before it begins.
    d.set(&layer->loopEnd, d.between(layer->loopStart, last));
    // The frames add up, so they never go back, but two keys may share one: steps of 12, 0 and 30
    // put four keys at 0, 12, 12 and 42.
    i32 frame = 0;
    for (EftSprKey &key : keys.first(count)) {
        fill(d, &key.offset, -kLargest, kLargest);
        fill(d, &key.rotation, -kTurn, kTurn);
        fill(d, &key.scale, 0, 3);
        for (u8 &channel : key.colour)
            d.set(&channel, d.below(256));
        d.set(&key.frame, frame);
        frame += d.between(0, 40);
    }
    return keys.subspan(count);
}

void drawSprites(ThemeDraw &d, u8 *definition)
{
    constexpr u32 kFlags = 0x7FF;
    constexpr i8 kForEver = -1;

    auto *pack = reinterpret_cast<EftSprPack *>(definition);
    // Has to be taken before layerCount is drawn, as it counts two keys for each layer of the
    // sample. Four layers bring 8 keys; if the first two take 4 each, the third gets none.
    std::span keys(reinterpret_cast<EftSprKey *>(definition + pack->keys), 2 * pack->layerCount);
    d.set(&pack->repeats, d.below(2));
    // Goes from half the sample's count up to all of it, since there are no layers or keys for
    // more.
    d.set(&pack->layerCount, d.between(pack->layerCount / 2, pack->layerCount));
    for (i32 i = 0; i < pack->layerCount; i++) {
        EftSprLayer *layer = &pack->layers[i];
        keys = drawKeys(d, layer, keys);
        // Sprites keep the sample's texture set, so this number refers to its pictures and not to
        // those of writePictures.
        d.set(&layer->texture, d.below(3));
        d.set(&layer->drawLayer, d.below(4));
        d.set(&layer->rate, d.between(1, 4));
        d.set(&layer->loops, d.between(kForEver, 5));
        d.set(&layer->length, d.between(0, 90));
        d.set(&layer->jitterPeriod, d.between(0, 20));
        d.set(&layer->sheet, d.below(4));
        for (i8 *time : {&layer->on, &layer->off, &layer->spread})
            d.set(time, d.between(0, 10));
        d.set(&layer->flags, d.flags(kFlags));
        d.set(&layer->fade, d.between(0, 30));
        for (i16 &jitter : layer->jitter)
            d.set(&jitter, d.between(0, 500));
    }
}

void drawBillboards(ThemeDraw &d, u8 *definition)
{
    // Names the places in the definition that are drawn here. The unused bytes have to stay, as
    // they keep the later members at their offsets.
    struct Billboard {
        u8 flags, unused1[3], layer, style, columns, rows;
        Real frameTime, fades[2], keyTime, middleAt, spin[3];
        Real sizes[6];
        EftKeyedPulse pulses[2];
        Real angles[2];
    };
    constexpr float kUnits = 16;

    auto *b = reinterpret_cast<Billboard *>(definition);
    d.set(&b->flags, d.flags(0x1F));
    d.set(&b->layer, d.below(4));
    d.set(&b->style, d.below(2));
    d.set(&b->columns, d.between(0, 4));
    d.set(&b->rows, d.between(0, 4));
    fill(d, &b->frameTime, 0, 0.3f);
    fill(d, &b->fades, 0, 1);
    fill(d, &b->keyTime, 0, 3);
    fill(d, &b->middleAt, 0, 1);
    fill(d, &b->spin, -0.5f, 0.5f);
    // Reaches 16 * 8 = 128, where the sizes of particles end at 8.
    fill(d, &b->sizes, 0, kUnits * kLargest);
    fill(d, &b->pulses, 0, 2);
    fill(d, &b->angles, -kAnyTurn, kAnyTurn);
}

void drawRibbons(ThemeDraw &d, u8 *definition)
{
    // Lies over the bytes of the definition, so the members may not change places. The colours are
    // not among them: they have an entry of their own, which drawColours fills.
    struct RibbonLook {
        u8 flags, unused1[3], layer, shape, unused6[2];
        Real grow, fade, keyTime, middleAt;
        Real width[3];
        EftKeyedPulse pulse;
        Real outerWidth[3], outerScroll[3];
    };

    auto *r = reinterpret_cast<RibbonLook *>(definition);
    d.set(&r->flags, d.flags(0x1F));
    d.set(&r->layer, d.below(4));
    d.set(&r->shape, d.below(3));
    for (Real *time : {&r->grow, &r->fade})
        fill(d, time, 0, 1);
    fill(d, &r->keyTime, 0, 3);
    fill(d, &r->middleAt, 0, 1);
    fill(d, &r->width, 0, kLargest);
    fill(d, &r->pulse, 0, 2);
    fill(d, &r->outerWidth, 0, kLargest);
    fill(d, &r->outerScroll, -0.2f, 0.2f);
}

struct Kind {
    EftEmitType type;
    // Null for a kind without a definition. Its part then gets no texture sets either, and its
    // records add no entries.
    void (*draw)(ThemeDraw &d, u8 *definition);
    u32 colours; // bytes of colours; the rest are factors and times
    // The size of the whole entry. With Reals of four bytes, 192 out of 300 makes 48 numbers for
    // colours and 27 for the rest.
    u32 colourBytes;
};

// In the order in which sets have them here.
constexpr Kind kKinds[] = {
    {kEmitRay, nullptr, 0, 0},
    {kEmitLightRays, drawLightRays, 0, 0},
    {kEmitParticles, drawParticles, 192, 300},
    {kEmitQuads, drawQuads, 192, 300},
    {kEmitRings, drawRings, 192, 300},
    {kEmitLightning, drawLightning, 192, 300},
    {kEmitSprites, drawSprites, 0, 0},
    {kEmitLinks, drawLinks, 192, 300},
    {kEmitBillboards, drawBillboards, 48, 132},
    {kEmitRibbons, drawRibbons, 96, 180},
    {kEmitChains, drawStrands, 192, 300},
};

// Treats the entry as one row of Reals: those in the first kind.colours bytes go up to 255, those
// after them up to 2.
void drawColours(ThemeDraw &d, const Kind &kind, u8 *colours)
{
    auto *numbers = reinterpret_cast<Real *>(colours);
    for (u32 i = 0; i < kind.colourBytes / sizeof(Real); i++)
        fill(d, &numbers[i], 0, i < kind.colours / sizeof(Real) ? 255 : 2);
}

// A ribbon has different ones for its ends, its middle and its outer band.
i32 countPictures(i32 type)
{
    // drawRecord picks a texture below this number and writePictures makes just as many, so both
    // have to ask here.
    return type == kEmitRibbons ? 4 : 2;
}

// The callers here pass a least above 0 for the three values, while the time and the middle may
// well be 0.
void drawCurve(ThemeDraw &d, EftEmitCurve *curve, float least, float most)
{
    for (Real *value : {&curve->start, &curve->middle, &curve->end})
        d.set(value, d.between(least, most));
    fill(d, &curve->seconds, 0, 2);
    fill(d, &curve->middleAt, 0, 1);
}

constexpr i32 kTextureSets = 3; // of a part, at most

// Needs the part's final textureSets, because the record's own number is drawn below it.
void drawRecord(ThemeDraw &d, const EftEmitPart &part, EmitterEnd end, EftEmitRec *record)
{
    constexpr u32 kFlags =
        EftEmitRec::kStays | EftEmitRec::kFixedPlace | EftEmitRec::kSwitch | EftEmitRec::kAtNode | EftEmitRec::kTurns;
    constexpr u32 kConditions = 0x1F;
    // A stop is stored as its phase plus one, which leaves 0 for a record that no phase stops.
    constexpr u8 kStops[] = {0, kAtStart + 1, kAtFire + 1, kAtCue1 + 1, kAtCue2 + 1, kAtCue3 + 1};

    const i32 type = part.type;
    d.set(&record->flags, d.flags(d.flags(kFlags)));
    d.set(&record->textureSet, d.between(0, part.textureSets - 1));
    // A ribbon has a picture for each of its pieces, so there is nothing to choose; other kinds
    // take one of two.
    d.set(&record->texture, type == kEmitRibbons ? 0 : d.between(0, countPictures(type) - 1));
    d.set(&record->count, type == kEmitChains ? d.between(3, 7) : d.between(0, 32));
    d.set(&record->variant, type == kEmitSprites ? d.between(0, 9) : d.between(0, 1));
    for (u8 *frames : {&record->delay, &record->hold, &record->fade})
        d.set(frames, d.chance(50) ? 0 : d.between(0, 60));
    // Seven in ten start no later than kAtFire; the rest may start at any phase up to kAtMarked.
    d.set(&record->startPhase, d.chance(70) ? d.between(kAtStart, kAtFire) : d.between(kAtStart, kAtMarked));
    // Rolled even where end allows no stops, so that it takes the same draws for either kind of
    // end.
    const u8 stop = d.chance(50) ? 0 : d.any(kStops);
    d.set(&record->stopPhase, end == EmitterEnd::kAtEvents ? stop : 0);
    d.set(&record->node, d.between(0, EftEmitRec::kOnOpponent));
    d.set(&record->direction, d.between(0, 5));
    fill(d, &record->spread, 0, 10);
    fill(d, &record->offset, -20, 20);
    fill(d, &record->offset2, -20, 20);
    // Either exactly 0 or at least 0.1, with nothing in between.
    d.set(&record->life, d.chance(10) ? 0.f : d.between(0.1f, 3.f));
    drawCurve(d, &record->size, 0.2f, 3);
    fill(d, &record->sizeChange, -0.1f, 0.1f);
    // Each draw thins out the one inside it, so many records get few conditions or none.
    d.set(&record->conditions, d.flags(d.flags(d.flags(kConditions))));
    d.set(&record->otherNodeWhen, d.between(0, 5));
    d.set(&record->otherNode, d.between(0, EftEmitRec::kOnOpponent));
    d.set(&record->scaleOf, d.between(0, 2));
}

// Leaves the number of parts alone, as drawEmitterSet goes by it afterwards.
void drawHeader(ThemeDraw &d, EftEmitSet *set)
{
    d.set(&set->aimKind, d.between(0, 12));
    drawCurve(d, &set->width, 0.5f, 12);
    fill(d, &set->widthChange, -0.5f, 0.5f);
    d.set(&set->endFrames, d.between(0, 60));
    d.set(&set->flags, d.flags(EftEmitSet::kMoves | EftEmitSet::kHasSpeed));
    d.set(&set->movement, d.between(0, 2));
    d.set(&set->aim, d.between(0, 5));
    d.set(&set->techniqueFlags, d.flags(0x7F));
    // The bit of kAtFire is added to whatever the draw gives; the shift binds tighter than the or.
    d.set(&set->ownPhases, d.flags(0x7F) | 1 << kAtFire);
    fill(d, &set->holdDistance, 0, 40);
    drawCurve(d, &set->speedCurve, 2, 40);
}

// Sets share their pictures: painting them takes time.
Bytes writePictures(ThemeDraw &d, i32 type)
{
    struct Picture {
        u32 width, height;
        Texture (*write)(const Canvas &canvas);
    };
    // Gives writeAlphaTexture the form with one argument that Picture::write needs.
    static constexpr auto writeAlpha = [](const Canvas &canvas) { return writeAlphaTexture(canvas); };
    static constexpr Picture kPictures[] = {{64, 64, writeSmallTexture},   {64, 64, writeAlpha},
                                            {64, 64, writePaletteTexture}, {64, 16, writeAlpha},
                                            {64, 128, writeSmallTexture},  {128, 32, writePaletteTexture},
                                            {128, 128, writeSmallTexture}, {128, 128, writeAlpha},
                                            {64, 64, writeTexture},        {256, 256, writeSmallTexture}};
    // Painted in the first call and kept for all later ones. Nothing random goes into them, so it
    // doesn't matter which set comes first.
    static const std::vector<Texture> pictures = [] {
        std::vector<Texture> textures;
        for (const auto &[width, height, write] : kPictures) {
            const float radius = static_cast<float>(std::min(width, height)) / 2;
            Canvas canvas(width, height);
            // From the largest disc to the smallest, or the large ones would lie over the small.
            // Alpha rises from 28 for ring 8 to 224 for ring 1, which still fits into a byte.
            for (i32 ring = 8; ring > 0; ring--)
                canvas.disc(static_cast<float>(width) / 2, static_cast<float>(height) / 2,
                            radius * static_cast<float>(ring) / 8, {255, 255, 255, static_cast<u8>(28 * (9 - ring))});
            textures.push_back(write(canvas));
        }
        return textures;
    }();

    TextureSet set;
    for (i32 i = 0; i < countPictures(type); i++) {
        u32 picture = 0;
        // Of 100 draws about 60 take the first picture, 32 one of the first three and 8 any of the
        // ten, so the large ones stay rare.
        d.set(&picture, d.chance(60) ? 0 : d.chance(80) ? d.below(3) : d.below(static_cast<u32>(pictures.size())));
        set.add(pictures[picture]);
    }
    return set.write();
}

// Adds one record of this type with plain values. They matter little, as they are drawn over
// later, but they bring the entries that drawEmitterSet walks through.
void add(EmitterSet *set, EftEmitType type)
{
    constexpr u8 kThere = EftEmitRec::kRidesOnShot;
    constexpr EmitterSet::Look kLook = {{255, 255, 255}, 4};

    switch (type) {
    case kEmitRay:
        set->addRays(kAtFire, kThere, 12);
        break;
    case kEmitLightRays:
        set->addLightRays(kAtFire, kThere, kLook);
        break;
    case kEmitParticles:
        set->addSparks(kAtFire, kThere, kLook, {8, 2, 0.5f});
        break;
    case kEmitQuads:
        set->addFlash(kAtFire, kThere, kLook, 0.5f);
        break;
    case kEmitRings:
        set->addRings(kAtFire, kThere, kLook);
        break;
    case kEmitLightning:
        set->addLightning(kAtFire, kThere, kLook);
        break;
    case kEmitSprites:
        set->addBurst(kAtFire, kThere, kLook);
        break;
    case kEmitLinks:
        set->addLinks(kAtFire, kThere, kLook);
        break;
    case kEmitBillboards:
        set->addBall(kAtFire, kThere, kLook);
        break;
    case kEmitRibbons:
        set->addRibbon(kAtFire, kThere, kLook);
        break;
    // Takes kEmitChains, the one type in kKinds without a case of its own.
    default:
        set->addStrands(kAtFire, kThere, kLook);
        break;
    }
}

// Kinds come in any order.
std::vector<Bytes> writeSet(ThemeDraw &d, i32 room)
{
    room--; // for the set itself
    EmitterSet set(5);
    i32 left = kEmitRecords;
    u32 first = 0;
    // Turns the list instead of shuffling it: from 9 on, the order is 9, 10, 0, 1 and so forth up
    // to 8.
    d.set(&first, d.below(std::size(kKinds)));
    for (u32 i = 0; i < std::size(kKinds); i++) {
        const Kind &kind = kKinds[(first + i) % std::size(kKinds)];
        // What each record needs: a definition and colours, a definition alone, or nothing for
        // rays.
        const i32 entries = kind.colours ? 2 : kind.draw ? 1 : 0;
        // The number that remains if d.set leaves it alone: one billboard, and none of the others.
        i32 records = kind.type == kEmitBillboards;
        d.set(&records, d.chance(60) ? 0 : d.chance(90) ? d.between(1, 4) : d.between(5, 20));
        // Sets room aside for the most texture sets that a part may get. With 20 entries left,
        // quads can have (20 - 3) / 2 = 8 records, after which 20 - 3 - 16 = 1 is left. Rays need
        // no entries, so only the records left limit them.
        records = std::min(records, entries ? (room - kTextureSets) / entries : left);
        // When little room is left the limit above turns negative, as with (1 - 3) / 2 = -1, and
        // becomes 0 here. The upper end keeps all kinds together within kEmitRecords.
        records = std::clamp(records, 0, left);
        for (i32 record = 0; record < records; record++)
            add(&set, kind.type);
        left -= records;
        // Takes off all three texture sets, even though drawEmitterSet may use fewer; a kind
        // without records costs nothing.
        room -= records && entries ? kTextureSets + records * entries : 0;
    }
    return set.write();
}

} // namespace

// Here room is a number of entries, with the set's own among them, and writeSet plans the records
// to fit it.
std::vector<Bytes> drawEmitterSet(ThemeDraw &d, EmitterEnd end, i32 room)
{
    const std::vector<Bytes> entries = writeSet(d, room);
    // The pointers below lead into this copy and not into the sample, so what is drawn there lands
    // in the result.
    std::vector<Bytes> drawn = {entries[0]};
    auto *set = reinterpret_cast<EftEmitSet *>(drawn[0].data());
    drawHeader(d, set);
    // The parts lie right behind the set, and the records of all parts follow in one row. That is
    // why record runs on from part to part and is not set back.
    const std::span parts(reinterpret_cast<EftEmitPart *>(set + 1), set->parts);
    auto *record = reinterpret_cast<EftEmitRec *>(parts.data() + parts.size());
    auto entry = entries.begin() + 1;
    for (EftEmitPart &part : parts) {
        // Expects each part's type to be in kKinds, as the result is used at once.
        const Kind &kind = *std::ranges::find(kKinds, part.type, &Kind::type);
        if (kind.draw) {
            // Must come before the records, which draw their texture set from this number.
            d.set(&part.textureSets, d.chance(80) ? 1 : d.between(1, kTextureSets));
            // The sample has one entry of textures per part, so entry moves on once, however many
            // sets are drawn. Sprites repeat the sample's pictures; other kinds get a new choice
            // for each set.
            for (i32 i = 0; i < part.textureSets; i++)
                drawn.push_back(kind.type == kEmitSprites ? *entry : writePictures(d, kind.type));
            entry++;
        }
        // The result keeps the sample's order: texture sets first, then each record's definition
        // with its colours right behind. Two texture sets and three quads make 2 + 3 * 2 = 8
        // entries. Entry has to advance for just those that the kind has, or later records would
        // copy the wrong ones.
        for (i32 i = 0; i < part.records; i++) {
            drawRecord(d, part, end, record++);
            if (kind.draw)
                kind.draw(d, drawn.emplace_back(*entry++).data());
            if (kind.colours)
                drawColours(d, kind, drawn.emplace_back(*entry++).data());
        }
    }
    return drawn;
}
