// Keyed values: the disc stores what changes over an emitter's life three times, for its start, a middle and its end.
//
//     struct Definition { ... Real width[3]; Vec4 colour[3]; EftRange red[3]; };
//     EftKeys_Start(&work->keys, isKeyed, seconds, middleAt);      // in Init
//     const Real width = EftKeys_Get(work->keys, definition.width);
//     EftKeys_Advance(&work->keys);                               // at the end of each step
//
// Seconds and angles are converted after EftKeys_Get. Picks of pieces: base + spread * EftRand_Fraction().
#pragma once

#include "core/math/types.h"
#include "effects/primitives.h"

#include <type_traits>

struct EftRange {
    Real low, high;
};

struct EftKeys {
    static constexpr i32 kLast = 2;

    Real frame, frames, middle;
    i32 key; // the one before; at the last one nothing changes any more
    Real part;
};

void EftKeys_Start(EftKeys *keys, i32 isKeyed, Real seconds, Real middleAt);
void EftKeys_Advance(EftKeys *keys);

// Of some kinds the values are those of the frame itself, not of the one before: they look up at the beginning of each
// step, and count at its end.
void EftKeys_LookUp(EftKeys *keys);
void EftKeys_Count(EftKeys *keys);

inline Real EftKeys_Get(const EftKeys &keys, const Real (&values)[3])
{
    const Real from = values[keys.key];
    return keys.key == EftKeys::kLast ? from : from + keys.part * (values[keys.key + 1] - from);
}

// Counts are blended as numbers.
template <class T>
requires std::is_integral_v<T> Real EftKeys_Get(const EftKeys &keys, const T (&values)[3])
{
    const Real numbers[3] = {Real(i32{values[0]}), Real(i32{values[1]}), Real(i32{values[2]})};
    return EftKeys_Get(keys, numbers);
}

// Records of Reals: vectors, colours, ranges.
template <class T>
requires std::is_class_v<T> T EftKeys_Get(const EftKeys &keys, const T (&values)[3])
{
    constexpr u32 kCount = sizeof(T) / sizeof(Real);
    T result;
    for (u32 i = 0; i < kCount; i++) {
        const auto number = [i](const T &value) { return reinterpret_cast<const Real *>(&value)[i]; };
        reinterpret_cast<Real *>(&result)[i] =
            EftKeys_Get(keys, {number(values[0]), number(values[1]), number(values[2])});
    }
    return result;
}

// A factor that goes up and down again.
struct EftPulse {
    Real frame;
    i32 isFalling;
    i32 rests; // at its low end, for a second frame: quads, links and lightning do
};

inline Real EftPulse_Get(const EftPulse &pulse, const EftRange &range, Real period)
{
    return range.low + pulse.frame / period * (range.high - range.low);
}
void EftPulse_Advance(EftPulse *pulse, Real period);

// Moves the pulse on and returns the factor of this frame; 1 without a period.
Real EftPulse_Step(EftPulse *pulse, const EftRange &range, Real period);

struct EftKeyedPulse {
    Real low[3], high[3];
    Real period[3]; // seconds
};
Real EftPulse_Step(EftPulse *pulse, const EftKeys &keys, const EftKeyedPulse &factors);

struct EftColourPulse {
    EftRange red[3], green[3], blue[3];
    Real period[3]; // seconds
};
void EftPulse_StepColour(EftPulse *pulse, const EftKeys &keys, const EftColourPulse &ranges, Vec4 *colour);

// What changes over the life of a piece.
struct EftLifeCurve {
    Real start, middle, end;
};

inline Real EftLifeCurve_Get(const EftLifeCurve &curve, Real age, Real middle, Real life)
{
    if (age < middle)
        return curve.start + age / middle * (curve.middle - curve.start);
    return curve.middle + (age - middle) / (life - middle) * (curve.end - curve.middle);
}

// Colour keys of most kinds that emit pieces. Each piece goes from a colour to another one, both picked at its birth.
struct EftPieceColours {
    Vec4 start[3], startSpread[3], end[3], endSpread[3];
    EftColourPulse pulse;
    Real changeStart[3], changeEnd[3]; // fractions of its life; not of particles and strands
};
static_assert(sizeof(EftPieceColours) == 300);

// base + spread * a fraction for each channel
Vec4 EftKeys_PickColour(const EftKeys &keys, const Vec4 (&base)[3], const Vec4 (&spread)[3]);

void EftColour_Clamp(Vec4 *colour); // to 0 to 255

// A picture with frames in columns and rows, of which files may forget to give one.
EftTexRect EftSheet_GetPart(i32 columns, i32 rows, i32 frame);
