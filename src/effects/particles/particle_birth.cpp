/*
 * Sends out an emitter's particles and gives each its starting state. Ptcl_Emit() works out what
 * is due, moves particles from the shared free list to the emitter's own, has begin() fill each
 * one, then turns the emitter's angles so that the next starts elsewhere. begin() picks values at
 * the emitter's present keys through Picker, and its order matters: the drift is made from the way
 * and the shape offset. Position and size stay zero until Ptcl_Step() sets them.
 */
#include "console/console.h"
#include "effects/maths.h"
#include "effects/particles/particle.h"
#include "effects/particles/pieces.h"
#include "effects/random.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

// Values of an emitter at this moment, with a random part of what may be added.
struct Picker {
    const EftKeys &keys;

    Real get(const Real (&values)[3]) const { return EftKeys_Get(keys, values); }
    // One random number for the whole value: base 2 and extra 1 with a fraction of 0.5 give 2.5,
    // which pickFrames() makes 75 frames.
    Real pick(const Real (&base)[3], const Real (&extra)[3]) const
    {
        return get(base) + get(extra) * EftRand_Fraction();
    }
    Real pickFrames(const Real (&base)[3], const Real (&extra)[3]) const { return pick(base, extra) * 30.0_r; }
    Real pickAngle(const Real (&base)[3], const Real (&extra)[3]) const
    {
        return EftMath_WrapAngle(pick(base, extra) * kPi);
    }
    // Three random numbers, so start, middle and end vary independently.
    EftLifeCurve pick(const EftLifeCurve (&base)[3], const EftLifeCurve (&extra)[3]) const
    {
        EftLifeCurve curve = EftKeys_Get(keys, base);
        const EftLifeCurve more = EftKeys_Get(keys, extra);
        curve.start += more.start * EftRand_Fraction();
        curve.middle += more.middle * EftRand_Fraction();
        curve.end += more.end * EftRand_Fraction();
        return curve;
    }
};

// Tilts the z axis by a random angle between the inner and outer cone, turns it about z by the
// emitter's cone turn, then takes it into the world with aim. Inner 0 and outer 0.5 give tilts
// from 0 to 90 degrees.
static Vec4 getDirection(const PtclEmitter &emitter, const PtclDef &definition, const Picker &picker)
{
    Vec4 direction = {0.0_r, picker.get(definition.lift), 0.0_r, 1.0_r};
    if (definition.startsUpright & 1) {
        Vec3_Normalize(&direction, &direction);
        return direction;
    }
    const Real inner = picker.get(definition.coneInner), outer = picker.get(definition.coneOuter);
    Mtx cone;
    Mtx_StoreIdentity(&cone);
    Mtx_RotateX(&cone, &cone, EftMath_WrapAngle((inner + (outer - inner) * EftRand_Fraction()) * kPi));
    Mtx_RotateZ(&cone, &cone, emitter.coneTurn);
    direction = cone.row[2];
    // Normalized after the stretch, so that a stretch widens the cone in x without making the
    // particle faster.
    direction.x *= 1.0_r + picker.get(definition.coneStretch);
    Vec3_Normalize(&direction, &direction);
    Mtx_MulVec3(&direction, &emitter.aim, &direction);
    return direction;
}

// Starts lie from the inner radius to the sum of both radii: radius 2, inner radius 1, a part of
// 0.5 and size 1.5 give (0.5 * 2 + 1) * 1.5 = 3. An unlisted shape leaves the particle at the
// emitter.
static Vec4 getShapeOffset(const PtclEmitter &emitter, const PtclDef &definition, const Picker &picker)
{
    const Real part = EftRand_Fraction();
    Real radius = part * picker.pick(definition.radius, definition.extraRadius);
    radius += picker.pick(definition.innerRadius, definition.extraInnerRadius);
    radius *= emitter.request.size;

    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Vec4 offset{};
    switch (definition.shape) {
    case PtclDef::kBall:
        Mtx_RotateX(&turn, &turn, emitter.shapeAngles[0]);
        [[fallthrough]];
    // Turned about y alone, the z axis stays level: the ring lies flat in the world, however the
    // emitter is aimed.
    case PtclDef::kRing:
        Mtx_RotateY(&turn, &turn, emitter.shapeAngles[1]);
        Vec3_Scale(&offset, &turn.row[2], radius);
        break;
    case PtclDef::kTube:
        Mtx_RotateY(&turn, &turn, emitter.shapeAngles[1]);
        Mtx_RotateZ(&turn, &turn, emitter.shapeAngles[2]);
        // A circle across the emitter's z, which aim then turns across its direction. The depth
        // along that isn't scaled by the size.
        Vec3_Scale(&offset, &turn.row[1], radius);
        Mtx_MulVec3(&offset, &emitter.aim, &offset);
        Vec3_ScaleAdd(&offset, &emitter.request.direction, &offset, EftRand_Fraction() * picker.get(definition.depth));
        break;
    }
    return offset;
}

// From the particle's way towards the emitter's.
static Vec4 getDrift(const PtclEmitter &emitter, const PtclDef &definition, const Picker &picker,
                     const Particle &particle)
{
    Vec4 drift{}, from = particle.direction;
    if (definition.driftMode == PtclDef::kFromShape || definition.driftMode == PtclDef::kFromBoth)
        Vec3_Normalize(&from, &particle.shapeOffset);
    if (definition.driftMode == PtclDef::kFromBoth) {
        Vec3_Add(&from, &from, &particle.direction);
        Vec3_Normalize(&from, &from);
    }
    if (definition.driftMode <= PtclDef::kFromBoth) {
        Vec3_Sub(&drift, &emitter.request.direction, &from);
        Vec3_Normalize(&drift, &drift);
        Vec3_Scale(&drift, &drift, picker.get(definition.drift));
    }
    drift.y += picker.get(definition.lift);
    return drift;
}

// The end is kept as a difference, so colour() just adds a part of it: alpha from 1 to 0 is a
// change of -1.
static void setColours(Particle *particle, const EftKeys &keys, const EftPieceColours &colours)
{
    particle->startColour = EftKeys_PickColour(keys, colours.start, colours.startSpread);
    particle->colourChange = EftKeys_PickColour(keys, colours.end, colours.endSpread);
    Vec4_Sub(&particle->colourChange, &particle->colourChange, &particle->startColour);
}

// To the end of its way, from where it flies back.
static void flyAhead(Particle *particle, Real size)
{
    constexpr Real kLongest = 1000.0_r;
    Real speed = 0.0_r;
    // The speed lags by a frame: a life of 3 moves it by nothing, then by the speeds of ages 0 and
    // 1. Drift is left out, so this way is straight.
    for (Real age = 0.0_r; age < std::min(particle->life, kLongest); age += 1.0_r) {
        Vec3_ScaleAdd(&particle->travelled, &particle->direction, &particle->travelled, speed);
        speed = size * EftLifeCurve_Get(particle->speeds, age, particle->middle, particle->life);
    }
    Vec3_Scale(&particle->direction, &particle->direction, -1.0_r);
}

static void begin(const PtclEmitter &emitter, Particle *particle)
{
    const PtclDef &definition = emitter.definition();
    const Picker picker{emitter.keys};
    particle->life = picker.pickFrames(definition.life, definition.extraLife);
    particle->middle = picker.get(definition.middle) * particle->life;
    if (definition.flags & PtclDef::kMirrorsSome && !(Port_Rand() & 1))
        particle->flags |= Particle::kMirrored;
    particle->rotation = picker.pickAngle(definition.rotation, definition.extraRotation);
    particle->spin = picker.pickAngle(definition.spin, definition.extraSpin);
    if (particle->flags & Particle::kMirrored)
        particle->spin = -particle->spin;
    if (definition.flags & PtclDef::kPulses && definition.flags & PtclDef::kPulsesApart) {
        particle->widthPulse.frame = EftRand_Fraction() * picker.get(definition.widthPulse.period) * 30.0_r;
        particle->heightPulse.frame = EftRand_Fraction() * picker.get(definition.heightPulse.period) * 30.0_r;
    }
    particle->speeds = picker.pick(definition.speed, definition.extraSpeed);
    particle->widths = picker.pick(definition.width, definition.extraWidth);
    particle->heights = picker.pick(definition.height, definition.extraHeight);
    particle->direction = getDirection(emitter, definition, picker);
    const Real distance = emitter.request.size * picker.pick(definition.distance, definition.extraDistance);
    Vec3_Scale(&particle->travelled, &particle->direction, distance);
    particle->shapeOffset = getShapeOffset(emitter, definition, picker);
    particle->drift = getDrift(emitter, definition, picker, *particle);
    particle->part = kEftWholeTexture;
    setColours(particle, emitter.keys, emitter.colours());
    particle->fadeIn = picker.get(definition.fadeIn) * 30.0_r;
    particle->fadeOut = particle->fadeOutLeft = picker.get(definition.fadeOut) * 30.0_r;
    // A fade without length counts as done, which keeps fade() from dividing by it.
    if (particle->fadeIn <= 0.0_r)
        particle->flags |= Particle::kFadedIn;
    if (particle->fadeOut <= 0.0_r)
        particle->flags |= Particle::kFadedOut;
    // Comes last: it needs the speeds, middle and life from above, and it reverses the direction
    // from which the drift was made.
    if (definition.fliesBack == 1)
        flyAhead(particle, emitter.request.size);
}

// Spreads successive particles: a cone turn of 0.25 without extra sets them 45 degrees apart, and
// the ninth repeats the first.
static void turn(PtclEmitter *emitter)
{
    const PtclDef &definition = emitter->definition();
    const Picker picker{emitter->keys};
    emitter->coneTurn =
        EftMath_WrapAngle(emitter->coneTurn + picker.pick(definition.coneTurn, definition.extraConeTurn) * kPi);
    for (i32 i = 0; i < 3; i++)
        emitter->shapeAngles[i] = EftMath_WrapAngle(emitter->shapeAngles[i] + emitter->shapeTurns[i]);
}

void Ptcl_Emit(PtclEmitter *emitter, List *free)
{
    const PtclDef &definition = emitter->definition();
    const Real interval = EftKeys_Get(emitter->keys, definition.interval) * 30.0_r;
    // With an interval of 0 this stays due until the free list or the burst limit ends it. Time
    // below zero carries over: -0.5 and an interval of 3 leave 2.5 to wait.
    for (i32 burst = 0; emitter->untilNext <= 0.0_r && burst < kEftMostBursts; burst++) {
        emitter->untilNext += interval;
        // The interval is already added, so a burst that finds nothing free is dropped, not put
        // off.
        if (!free->count)
            return;
        i32 count = static_cast<i32>(EftKeys_Get(emitter->keys, definition.count));
        const Real extra = EftKeys_Get(emitter->keys, definition.extraCount);
        // Cut to a whole number after the sum: count 4 and extra 3 with a fraction of 0.5 give 5.
        if (extra > 0.0_r)
            count = static_cast<i32>(extra * EftRand_Fraction() + Real(count));
        // Guarantees a particle for each EftPieces_Take() below, since begin() doesn't test for
        // null.
        count = std::min(count, free->count);
        for (i32 i = 0; i < count; i++) {
            begin(*emitter, EftPieces_Take<Particle>(free, &emitter->particles));
            turn(emitter);
        }
    }
}
