/*
 * Picks random values for a piece at its birth and works out its light and colour afterwards. Base
 * and spread are blended at the emitter's current keys first, then a random value is drawn from
 * the base up to their sum, so a piece keeps its picks while the keys move on. EftTint_Start
 * stores such picks, and EftTint_Step both reads and advances them, so it is to be called once a
 * frame.
 */
#include "effects/particles/life.h"

#include "console/console.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

Real EftPick(Real base, Real extra)
{
    return Rand_FloatRange(base, base + extra);
}

Real EftPick(const EftKeys &keys, const Real (&base)[3], const Real (&extra)[3])
{
    return EftPick(EftKeys_Get(keys, base), EftKeys_Get(keys, extra));
}

EftLifeCurve EftPick(const EftLifeCurve &base, const EftLifeCurve &extra)
{
    const Real start = EftPick(base.start, extra.start), middle = EftPick(base.middle, extra.middle);
    return {start, middle, EftPick(base.end, extra.end)};
}

bool EftPick_Half()
{
    return !(Port_Rand() & 1);
}

EftSlope EftSlope_Start(const EftLifeCurve &curve, Real life, Real middleAt)
{
    // Slopes are per frame: from 1 to 4 in a life of 60 with the middle at 0.25 is 3 / 15 = 0.2.
    // The life must not be 0 and middleAt must lie between 0 and 1, or a slope divides by zero.
    return {curve.start, (curve.middle - curve.start) / (life * middleAt),
            (curve.end - curve.middle) / (life * (1.0_r - middleAt))};
}

Real EftLife_GetLight(Real age, Real life, Real fadeInUntil, Real fadeOutFrom)
{
    const Real lived = age / life, fadeIn = life * fadeInUntil, fadeOut = life * (1.0_r - fadeOutFrom);
    Real light = 1.0_r;
    if (lived < fadeInUntil)
        light = age / fadeIn;
    // Comes second, so fading out wins where the two overlap. In a life of 40 that fades from
    // 0.75, age 35 gives 1 - (35 - 30) / 10 = 0.5.
    if (lived >= fadeOutFrom)
        light = 1.0_r - (age - (life - fadeOut)) / fadeOut;
    return std::clamp(light, 0.0_r, 1.0_r);
}

Real EftWave_Get(const EftWave &wave, const EftRange &range)
{
    return wave.period > 0.0_r ? EftPulse_Get(wave.pulse, range, wave.period) : range.high;
}

void EftWave_Step(EftWave *wave)
{
    if (wave->period > 0.0_r)
        EftPulse_Advance(&wave->pulse, wave->period);
}

Vec4 EftPick_Colour(const EftKeys &keys, const Vec4 (&base)[3], const Vec4 (&spread)[3])
{
    Vec4 colour = EftKeys_Get(keys, base);
    const Vec4 extra = EftKeys_Get(keys, spread);
    for (Real Vec4::*channel : {&Vec4::x, &Vec4::y, &Vec4::z})
        colour.*channel = EftPick(colour.*channel, extra.*channel);
    EftColour_Clamp(&colour);
    return colour;
}

Real EftPick_Alpha(const EftKeys &keys, const Vec4 (&base)[3], const Vec4 (&spread)[3])
{
    return std::clamp(EftPick(EftKeys_Get(keys, base).w, EftKeys_Get(keys, spread).w), 0.0_r, 255.0_r);
}

void EftTint_Start(EftTint *tint, const EftKeys &keys, const EftPieceColours &colours, Real life, bool glows)
{
    constexpr EftRange kSteady = {1.0_r, 1.0_r};

    tint->start = EftPick_Colour(keys, colours.start, colours.startSpread);
    tint->start.w = EftPick_Alpha(keys, colours.start, colours.startSpread);
    const Vec4 end = EftPick_Colour(keys, colours.end, colours.endSpread);
    Vec4_Sub(&tint->change, &end, &tint->start);
    // The subtraction filled w too; at 0 the alpha keeps its start.
    tint->change.w = 0.0_r;
    tint->changeStart = EftKeys_Get(keys, colours.changeStart);
    tint->changeEnd = EftKeys_Get(keys, colours.changeEnd);
    tint->changeFrame = 0.0_r;
    tint->changeFrames = life * (tint->changeEnd - tint->changeStart);
    tint->red = glows ? EftKeys_Get(keys, colours.pulse.red) : kSteady;
    tint->green = glows ? EftKeys_Get(keys, colours.pulse.green) : kSteady;
    tint->blue = glows ? EftKeys_Get(keys, colours.pulse.blue) : kSteady;
    // A period of 0 makes EftWave_Get return the range's high, which is 1 in kSteady, so a tint
    // that doesn't glow keeps its colour.
    tint->wave = {glows ? EftKeys_Get(keys, colours.pulse.period) * 30.0_r : 0.0_r, {}};
}

Vec4 EftTint_Step(EftTint *tint, Real lived)
{
    // Taken before changeFrame counts, so the first frame of the change still shows the start
    // colour. Without frames to change in, the end colour shows from the first step.
    const Real changed = tint->changeFrames > 0.0_r ? std::min(tint->changeFrame / tint->changeFrames, 1.0_r) : 1.0_r;
    if (lived >= tint->changeStart && lived < tint->changeEnd)
        tint->changeFrame += 1.0_r;
    const Vec4 factors = {EftWave_Get(tint->wave, tint->red), EftWave_Get(tint->wave, tint->green),
                          EftWave_Get(tint->wave, tint->blue), 1.0_r};
    EftWave_Step(&tint->wave);
    Vec4 colour;
    Vec4_Scale(&colour, &tint->change, changed);
    Vec4_Add(&colour, &colour, &tint->start);
    Vec4_Mul(&colour, &colour, &factors);
    return colour;
}
