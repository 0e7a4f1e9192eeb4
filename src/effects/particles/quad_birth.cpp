/*
 * Gives birth to an emitter's quads. On the frames its interval allows, Quad_Emit() turns the
 * emitter a little further before each birth, and emit() moves a quad from the shared free list to
 * the emitter's own. begin() then fills it from base values with random extras, many of them
 * looked up by the emitter's current keys. Later steps read what earlier ones have set: the
 * texture depends on the sign of the spin, and the curves of size and speed on the life.
 */
#include "console/console.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "effects/particles/quad.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

// Each axis makes a random pick of its own. The unit turns the result into radians: kPi for values
// in half-turns, kTwoPi for whole turns, so 0.25 becomes 45 or 90 degrees.
static Vec4 pickAngles(const EftKeys &keys, const EftAngles (&base)[3], const EftAngles (&extra)[3], Real unit)
{
    const EftAngles from = EftKeys_Get(keys, base), more = EftKeys_Get(keys, extra);
    const Real x = EftPick(from.x, more.x), y = EftPick(from.y, more.y), z = EftPick(from.z, more.z);
    return {x * unit, y * unit, z * unit, 1.0_r};
}

static void aim(Quad *quad, const QuadDef &definition, const EftKeys &keys)
{
    constexpr Vec4 kAhead = {0.0_r, 0.0_r, 1.0_r, 0.0_r};

    const Real x = EftPick(keys, definition.x, definition.extraX), y = EftPick(keys, definition.y, definition.extraY);
    quad->offset = {x, y, EftPick(keys, definition.z, definition.extraZ), 1.0_r};
    // In half-turns away from Z: 0 flies straight ahead, 0.5 to the side and 1 straight back.
    const Real cone = EftPick(keys, definition.cone, definition.extraCone) * kPi;
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    // The direction is first tilted within the XZ plane. This random turn about Z then spreads the
    // quads around the whole cone.
    Mtx_RotateZ(&turn, &turn, EftMath_WrapAngle(Rand_FloatRange(0.0_r, 1.0_r) * kTwoPi));
    quad->direction = {Mathf_Sin(cone), 0.0_r, Mathf_Cos(cone), 0.0_r};
    Mtx_MulVec3(&quad->direction, &turn, &quad->direction);
    // The drift points from the quad's direction towards straight ahead, with the keyed value as
    // its length. move() adds it to the direction on each step, so a positive one bends the path
    // towards Z and a negative one away from it.
    Vec3_Sub(&quad->drift, &kAhead, &quad->direction);
    Vec3_Normalize(&quad->drift, &quad->drift);
    Vec3_Scale(&quad->drift, &quad->drift, EftKeys_Get(keys, definition.drift));
}

static void rotate(Quad *quad, const QuadEmitter &emitter)
{
    const QuadDef &definition = emitter.definition();
    quad->spin = pickAngles(emitter.keys, definition.spin, definition.extraSpin, kPi);
    quad->rotation = pickAngles(emitter.keys, definition.rotation, definition.extraRotation, kTwoPi);
    const Vec4 turn = {emitter.turn.x, emitter.turn.y, emitter.turn.z, 0.0_r};
    // The sum may exceed a full turn here; move() wraps it on each step.
    Vec3_Add(&quad->rotation, &quad->rotation, &turn);
    // Bit 0 stands for x, bit 1 for y and bit 2 for z: with 5, x and z each have an even chance of
    // being negated. An axis without its bit draws no random number.
    u8 bit = 1;
    for (Real Vec4::*axis : {&Vec4::x, &Vec4::y, &Vec4::z}) {
        if (definition.negatesRotations & bit && EftPick_Half())
            quad->rotation.*axis = -(quad->rotation.*axis);
        bit <<= 1;
    }
    if (definition.flags & QuadDef::kReversesSomeSpins && EftPick_Half())
        quad->spin.z = -quad->spin.z;
    // With both flags set, the chosen half is turned back and the other half reversed, so the
    // spins are still mixed. The sign must be final before setTexture() looks at it.
    if (definition.flags & QuadDef::kReversesSpin)
        quad->spin.z = -quad->spin.z;
}

// The texture stands on its side, but not that of mirrored quads.
static void setTexture(Quad *quad, const QuadEmitter &emitter)
{
    constexpr Real kNear = 0.015625_r, kFar = 0.984375_r; // the middle of a small texture's outer texels

    quad->part = {kNear, kNear, kFar, kFar};
    if (emitter.definition().flags & QuadDef::kMirrors && quad->spin.z < 0.0_r)
        std::swap(quad->part.s0, quad->part.s1);
    else
        quad->flags |= Quad::kTransposed;
    // The fraction may stay: turnPage() cuts it off when it looks up the page, and adds whole
    // pages.
    quad->sheetFrame = Rand_FloatRange(0.0_r, Real(emitter.columns * emitter.rows - 1));
}

static void setPulses(Quad *quad, const QuadDef &definition, const QuadColours &colours, const EftKeys &keys)
{
    quad->pulse.rests = quad->colourPulse.rests = 1;
    if (definition.flags & QuadDef::kPulses) {
        quad->pulseRange = EftKeys_Get(keys, definition.pulse);
        // Seconds become frames at 30 a second: 0.5 gives 15.
        quad->pulsePeriod = EftKeys_Get(keys, definition.pulsePeriod) * 30.0_r;
    }
    if (!(definition.flags & QuadDef::kGlows))
        return;
    // pulseColour() takes a period of zero or less to mean that nothing glows.
    quad->colourPeriod = EftKeys_Get(keys, colours.pulse.period) * 30.0_r;
    quad->red = EftKeys_Get(keys, colours.pulse.red);
    quad->green = EftKeys_Get(keys, colours.pulse.green);
    quad->blue = EftKeys_Get(keys, colours.pulse.blue);
}

static EftSlope pickSlope(const Quad &quad, const QuadEmitter &emitter, const EftLifeCurve (&base)[3],
                          const EftLifeCurve (&extra)[3])
{
    // The curve is picked once and then spread over the quad's whole life, so the life must be set
    // before this is called.
    const EftLifeCurve curve = EftPick(EftKeys_Get(emitter.keys, base), EftKeys_Get(emitter.keys, extra));
    return EftSlope_Start(curve, quad.life, emitter.definition().middleOfLife);
}

static void setColours(Quad *quad, const QuadDef &definition, const QuadColours &colours, const EftKeys &keys)
{
    // The flag makes colour() hold the start colour for good. The random half is drawn just for
    // kStaysForSome.
    if (definition.startColour == QuadDef::kStays ||
        (definition.startColour == QuadDef::kStaysForSome && EftPick_Half()))
        quad->flags |= Quad::kKeepsColour;
    quad->changeStart = EftKeys_Get(keys, colours.changeStart);
    quad->changeEnd = EftKeys_Get(keys, colours.changeEnd);
    quad->startColour = EftPick_Colour(keys, colours.start, colours.startSpread);
    const Vec4 end = EftPick_Colour(keys, colours.end, colours.endSpread);
    // Alpha has to come after the colour, whose assignment overwrites all four parts.
    quad->startColour.w = EftPick_Alpha(keys, colours.start, colours.startSpread);
    // Stored as a difference, so that colour() can add a fraction of it to the start: from 0.2 to
    // 0.8 it is 0.6, and halfway the quad shows 0.5.
    Vec3_Sub(&quad->colourChange, &end, &quad->startColour);
}

// False for a life of nothing.
static bool begin(const QuadEmitter &emitter, Quad *quad)
{
    const QuadDef &definition = emitter.definition();
    const EftKeys &keys = emitter.keys;
    // Remembered from birth, for requests whose quads stay where they were born while the emitter
    // moves on.
    quad->origin = emitter.request.position;
    aim(quad, definition, keys);
    rotate(quad, emitter);
    quad->life = EftPick(keys, definition.life, definition.extraLife) * 30.0_r;
    // Must come before pickSlope(), which spreads its curves over the life.
    if (quad->life <= 0.0_r)
        return false;
    setTexture(quad, emitter);
    setPulses(quad, definition, emitter.colours(), keys);
    quad->sizes = pickSlope(*quad, emitter, definition.sizes, definition.extraSizes);
    quad->baseSize = EftPick(definition.size, definition.extraSize);
    quad->speeds = pickSlope(*quad, emitter, definition.speeds, definition.extraSpeeds);
    quad->speedFactor = EftPick(definition.speed, definition.extraSpeed);
    setColours(quad, definition, emitter.colours(), keys);
    return true;
}

// Where the extra can make a life of nothing, the next free quad is tried, with numbers of its own.
static void emit(QuadEmitter *emitter, List *free)
{
    // The count is read once, before any quad is taken. An empty list gives no tries, and a
    // definition that yields no life at all still ends the loop.
    for (i32 tries = free->count; tries > 0; tries--) {
        Quad *quad = EftPieces_Take<Quad>(free, &emitter->pieces);
        if (begin(*emitter, quad))
            return;
        EftPieces_Give(free, &emitter->pieces, quad);
    }
}

void Quad_Emit(QuadEmitter *emitter, List *free)
{
    const QuadDef &definition = emitter->definition();
    const i32 interval = static_cast<i32>(EftKeys_Get(emitter->keys, definition.interval));
    // Cuts off fractions and raises anything below 1 to 1, which also keeps the remainder from
    // dividing by zero. An interval of 5 emits on frames 0, 5 and 10.
    if (emitter->frame % std::max(interval, 1))
        return;
    const i32 count = static_cast<i32>(EftKeys_Get(emitter->keys, definition.count));
    for (i32 i = 0; i < count; i++) {
        // The turn adds up from quad to quad and from one emission to the next, so the quads fan
        // out: 0.25 puts 45 degrees between neighbours. It goes on even if no quad is free.
        const EftAngles turn = EftKeys_Get(emitter->keys, definition.emitterTurn);
        emitter->turn = {EftMath_WrapAngle(emitter->turn.x + turn.x * kPi),
                         EftMath_WrapAngle(emitter->turn.y + turn.y * kPi),
                         EftMath_WrapAngle(emitter->turn.z + turn.z * kPi)};
        emit(emitter, free);
    }
}
