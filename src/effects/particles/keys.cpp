/*
 * Blends keyed values over an emitter's life and runs pulses. EftKeys_Start sets a clock in
 * frames, EftKeys_LookUp turns it into a key and a part for EftKeys_Get, and EftKeys_Count moves
 * it on. A pulse keeps just a frame and a direction; its range and period come in with the call,
 * so they can be keyed too.
 */
#include "effects/particles/keys.h"

#include "effects/random.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <initializer_list>

void EftKeys_Start(EftKeys *keys, i32 isKeyed, Real seconds, Real middleAt)
{
    // Frames run at 30 a second. Without keys the clock starts at kLast, so EftKeys_Get gives the
    // third value and EftKeys_LookUp leaves it at that.
    const Real frames = seconds * 30.0_r;
    *keys = {0.0_r, frames, frames * middleAt, isKeyed ? 0 : EftKeys::kLast, 0.0_r};
}

void EftKeys_LookUp(EftKeys *keys)
{
    if (keys->key == EftKeys::kLast)
        return;
    const bool isFirst = keys->frame < keys->middle;
    keys->key = isFirst ? 0 : 1;
    const Real from = isFirst ? 0.0_r : keys->middle, to = isFirst ? keys->middle : keys->frames;
    // With 60 frames and the middle at 15, frame 30 gives key 1 and part (30 - 15) / 45, a third.
    keys->part = std::clamp((keys->frame - from) / (to - from), 0.0_r, 1.0_r);
}

void EftKeys_Count(EftKeys *keys)
{
    keys->frame += 1.0_r;
    if (keys->frames <= keys->frame)
        keys->key = EftKeys::kLast;
}

void EftKeys_Advance(EftKeys *keys)
{
    EftKeys_LookUp(keys);
    EftKeys_Count(keys);
}

void EftPulse_Advance(EftPulse *pulse, Real period)
{
    pulse->frame += pulse->isFalling ? -1.0_r : 1.0_r;
    // With a period of 3 the frames go 0 1 2 3 2 1 0 1; a pulse that rests shows 0 twice, as it
    // turns below 0 and is put back.
    const bool isLow = pulse->rests ? pulse->frame < 0.0_r : pulse->frame <= 0.0_r;
    if (pulse->isFalling ? isLow : pulse->frame >= period) {
        pulse->frame = pulse->isFalling ? 0.0_r : period;
        pulse->isFalling = !pulse->isFalling;
    }
}

Real EftPulse_Step(EftPulse *pulse, const EftRange &range, Real period)
{
    if (period <= 0.0_r)
        return 1.0_r;
    const Real factor = EftPulse_Get(*pulse, range, period);
    EftPulse_Advance(pulse, period);
    return factor;
}

Real EftPulse_Step(EftPulse *pulse, const EftKeys &keys, const EftKeyedPulse &factors)
{
    return EftPulse_Step(pulse, {EftKeys_Get(keys, factors.low), EftKeys_Get(keys, factors.high)},
                         EftKeys_Get(keys, factors.period) * 30.0_r);
}

void EftPulse_StepColour(EftPulse *pulse, const EftKeys &keys, const EftColourPulse &ranges, Vec4 *colour)
{
    const Real period = EftKeys_Get(keys, ranges.period) * 30.0_r;
    if (period <= 0.0_r)
        return;
    colour->x *= EftPulse_Get(*pulse, EftKeys_Get(keys, ranges.red), period);
    colour->y *= EftPulse_Get(*pulse, EftKeys_Get(keys, ranges.green), period);
    colour->z *= EftPulse_Get(*pulse, EftKeys_Get(keys, ranges.blue), period);
    // One pulse drives three channels, so it moves once, after they are read.
    EftPulse_Advance(pulse, period);
}

Vec4 EftKeys_PickColour(const EftKeys &keys, const Vec4 (&base)[3], const Vec4 (&spread)[3])
{
    Vec4 colour = EftKeys_Get(keys, base);
    const Vec4 range = EftKeys_Get(keys, spread);
    for (Real Vec4::*channel : {&Vec4::x, &Vec4::y, &Vec4::z, &Vec4::w})
        colour.*channel += range.*channel * EftRand_Fraction();
    return colour;
}

void EftColour_Clamp(Vec4 *colour)
{
    constexpr Vec4 kBlack{}, kFull = {255.0_r, 255.0_r, 255.0_r, 255.0_r};

    Vec4_Clamp(colour, colour, &kBlack, &kFull);
}

EftTexRect EftSheet_GetPart(i32 columns, i32 rows, i32 frame)
{
    // A count of 0 would divide by zero. With 4 columns and 2 rows, frame 6 starts at s 0.5 and t
    // 0.5.
    columns = std::max(columns, 1);
    rows = std::max(rows, 1);
    const Real width = 1.0_r / Real(columns), height = 1.0_r / Real(rows);
    const Real s = width * Real(frame % columns), t = height * Real(frame / columns);
    return {s, t, s + width, t + height};
}
