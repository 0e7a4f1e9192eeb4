/*
 * Starts the lines of a lightning effect and moves them frame by frame. Lightning_Emit takes lines
 * from the manager's pool, and start gives a line its lifetime, slopes and colours before it takes
 * points, which begin on the line's head. Lightning_Step then moves the head, hands its old places
 * down the chain of points, works out the colour and returns lines that are over. Lines and points
 * come from two separate pools in the manager, so a finished line has to give back both.
 */
#include "effects/maths.h"
#include "effects/particles/lines/lightning.h"
#include "sys/math/angles.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

// Draws a random number only for kHalf; kAll and other values are settled without one, which keeps
// the random sequence dependent on the definition alone.
static bool belongsTo(u8 share)
{
    return share == LightningDef::kAll || (share == LightningDef::kHalf && EftPick_Half());
}

static EftSlope pickSlope(const LightningLine &line, const LightningDef &definition, const EftLifeCurve &base,
                          const EftLifeCurve &extra, u8 changing, u32 isEven)
{
    // Drawn before the curve, so swapping these two lines would change the random numbers that
    // both receive.
    const bool changes = belongsTo(changing);
    EftLifeCurve curve = EftPick(base, extra);
    // An even curve has its middle halfway between its ends: from 2 to 6 it passes through 4,
    // whatever middle was picked.
    if (definition.flags & isEven)
        curve.middle = (curve.start + curve.end) * 0.5_r;
    // A line that doesn't change keeps the curve's start value with both rates at zero, so
    // stepping the slope leaves it alone.
    return changes ? EftSlope_Start(curve, line.life, definition.middle) : EftSlope{curve.start, 0.0_r, 0.0_r};
}

static void setColours(LightningLine *line, const LightningEmitter &emitter)
{
    const LightningDef &definition = emitter.definition();
    EftTint *tint = &line->tint;
    EftTint_Start(tint, emitter.keys, emitter.colours(), line->life, definition.flags & LightningDef::kGlows);
    tint->wave.pulse.rests = 1;
    if (belongsTo(definition.blends))
        return;
    // Without blending, the picked red, green and blue move into the change and the start keeps
    // only its alpha.
    tint->change = {tint->start.x, tint->start.y, tint->start.z, 0.0_r};
    tint->start = {0.0_r, 0.0_r, 0.0_r, tint->start.w};
}

static void moveHead(LightningLine *line, const LightningEmitter &emitter)
{
    const u8 mode = emitter.definition().mode;
    const Real size = emitter.request.size, radius = line->radius.value * size;
    // On a ball the elevation splits the radius: at a quarter turn across is 0 and z is the full
    // radius, at zero elevation it is the reverse.
    const Real across = mode == LightningDef::kOnBall ? radius * Mathf_Cos(line->elevation) : radius;
    // Modes after kOnBall don't circle, so their head stays where it is. In a circling mode other
    // than kOnBall, z is left alone because fly may advance it.
    if (mode > LightningDef::kOnBall)
        return;
    line->head.x = Mathf_Cos(line->angle) * across;
    line->head.y = Mathf_Sin(line->angle) * across;
    if (mode == LightningDef::kOnBall)
        line->head.z = Mathf_Sin(line->elevation) * radius;
}

static void shape(LightningLine *line, const LightningEmitter &emitter)
{
    const LightningDef &definition = emitter.definition();
    line->advance = pickSlope(*line, definition, definition.advance, definition.extraAdvance, definition.advances,
                              LightningDef::kEvenAdvance);
    line->radius = pickSlope(*line, definition, definition.radius, definition.extraRadius, definition.opens,
                             LightningDef::kEvenRadius);
    // The definition gives the angle in whole turns, while spin and elevation are in half-turns.
    line->angle = EftMath_WrapAngle(EftPick(definition.angle, definition.extraAngle) * kTwoPi);
    line->spin = pickSlope(*line, definition, definition.spin, definition.extraSpin, definition.speedsUp,
                           LightningDef::kEvenSpin);
    if (definition.reversal == LightningDef::kBackwards ||
        (definition.reversal == LightningDef::kEitherWay && EftPick_Half()))
        line->flags |= LightningLine::kBackwards;
    line->width = pickSlope(*line, definition, definition.width, definition.extraWidth, definition.widens,
                            LightningDef::kEvenWidth);
}

static void placeHead(LightningLine *line, const LightningEmitter &emitter)
{
    const LightningDef &definition = emitter.definition();
    if (definition.mode == LightningDef::kOnBall)
        line->elevation = EftMath_WrapAngle(Rand_FloatRange(definition.elevation.low, definition.elevation.high) * kPi);
    // moveHead reads the angle and radius, so shape has to have run before this.
    line->head.w = 1.0_r;
    moveHead(line, emitter);
}

// False when it can't be. It has drawn its random numbers even when only points are missing: the game's next ones
// depend on that.
static bool start(LightningLine *line, const LightningEmitter &emitter, LightningMgr *manager)
{
    const LightningDef &definition = emitter.definition();
    // Seconds become frames at 30 a second, so a life of 2 gives 60.
    line->life = EftPick(definition.life, definition.extraLife) * 30.0_r;
    if (line->life <= 0.0_r)
        return false;
    const i32 points = Rand_IntRange(definition.points, definition.points + definition.extraPoints);
    if (points <= 0)
        return false;
    line->delay = EftPick(definition.delay, definition.extraDelay) * 30.0_r;
    // The length of the fade-out in frames: a life of 60 that fades from 0.75 on gives 15. fade
    // counts fadeOutLeft down when the whole effect ends.
    line->fadeOut = line->fadeOutLeft = line->life * (1.0_r - definition.fadeOutFrom);
    shape(line, emitter);
    setColours(line, emitter);
    if (definition.flags & LightningDef::kGlows && line->tint.wave.period <= 0.0_r)
        return false;
    placeHead(line, emitter);
    // Checked before the first point is taken, so the loop below can use what it takes without a
    // test, and a refused line holds no points that begin would have to return.
    if (manager->points.count < points)
        return false;
    // The points start on top of each other at the head; the line gets its length as fly pulls
    // them apart.
    for (i32 i = 0; i < points; i++)
        EftPieces_Take<LightningPoint>(&manager->points, &line->points)->position = line->head;
    return true;
}

static void begin(LightningEmitter *emitter, LightningMgr *manager)
{
    LightningLine *line = EftPieces_Take<LightningLine>(&manager->lines, &emitter->pieces);
    if (line && !start(line, *emitter, manager))
        EftPieces_Give(&manager->lines, &emitter->pieces, line);
}

void Lightning_Emit(LightningEmitter *emitter, LightningMgr *manager)
{
    const LightningDef &definition = emitter->definition();
    // An interval of 5 emits on frames 0, 5, 10 and so on. The lower limit of 1 makes an interval
    // of 0 emit on each frame instead of dividing by zero.
    if (emitter->frame % std::max(i32{definition.interval}, 1))
        return;
    for (i32 i = 0; i < definition.count; i++)
        begin(emitter, manager);
}

void Lightning_GiveLine(LightningEmitter *emitter, LightningMgr *manager, LightningLine *line)
{
    // The points go first, because their list lives in the line that is given back next.
    EftPieces_GiveAll(&manager->points, &line->points);
    EftPieces_Give(&manager->lines, &emitter->pieces, line);
}

static void fly(LightningLine *line, const LightningEmitter &emitter, Real lived)
{
    for (EftSlope *slope : {&line->width, &line->radius, &line->advance, &line->spin})
        EftSlope_Step(slope, lived >= emitter.definition().middle);
    const Real spin = line->spin.value * kPi;
    line->angle = EftMath_WrapAngle(line->flags & LightningLine::kBackwards ? line->angle - spin : line->angle + spin);
    if (emitter.definition().mode == LightningDef::kAroundAxis)
        line->head.z += line->advance.value;
    moveHead(line, emitter);
    // The swaps pass places down the chain: with the head at H, points at A, B, C move to H, A, B,
    // and C is dropped.
    Vec4 place = line->head;
    EftPieces_ForEach<LightningPoint>(line->points, [&](LightningPoint *point) { std::swap(place, point->position); });
}

// What is left of a line that fades because the effect ends.
static Real fade(LightningLine *line, const LightningEmitter &emitter)
{
    if (!(emitter.flags & LightningEmitter::kLinesFade))
        return 1.0_r;
    const Real left = line->fadeOutLeft;
    line->fadeOutLeft -= 1.0_r;
    // Uses the count from before the decrement: a fade of 4 frames gives 1, 0.75, 0.5 and 0. A
    // fade of 0 gives 0 at once, without a division.
    return line->fadeOutLeft > 0.0_r ? left / line->fadeOut : 0.0_r;
}

static bool isOver(const LightningLine &line, const LightningEmitter &emitter)
{
    // A clear line is over only while the effect ends; otherwise alpha may be 0 for a while and
    // the line still lives on.
    return line.life <= line.age || (emitter.flags & LightningEmitter::kLinesFade && line.colour.w <= 0.0_r);
}

void Lightning_Step(LightningEmitter *emitter, LightningMgr *manager)
{
    const LightningDef &definition = emitter->definition();
    EftPieces_ForEach<LightningLine>(emitter->pieces, [&](LightningLine *line) {
        // The age stands still during the delay, so waiting takes nothing from the line's life.
        if (line->delay > 0.0_r) {
            line->delay -= 1.0_r;
            return;
        }
        const Real lived = line->age / line->life;
        fly(line, *emitter, lived);
        line->colour = EftTint_Step(&line->tint, lived);
        line->colour.w *= fade(line, *emitter) *
                          EftLife_GetLight(line->age, line->life, definition.fadeInUntil, definition.fadeOutFrom);
        EftColour_Clamp(&line->colour);
        // Aged after the colour is made, so a line of 60 frames sees fractions from 0 to 59/60 and
        // goes after its 60th step.
        line->age += 1.0_r;
        // The line is back in the pool after this call, so nothing may use it below.
        if (isOver(*line, *emitter))
            Lightning_GiveLine(emitter, manager, line);
    });
}
