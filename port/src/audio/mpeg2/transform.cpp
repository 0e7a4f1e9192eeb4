// The inverse cosine transform after Chen and Wang in whole numbers, as the reference decoder has it: the same bits as
// the movies' encoder expected.
#include "audio/mpeg2/transform.h"

#include <algorithm>
#include <emmintrin.h>

namespace {

// 2048 * sqrt(2) * cos(k * pi / 16)
constexpr i16 kW1 = 2841, kW2 = 2676, kW3 = 2408, kW5 = 1609, kW6 = 1108, kW7 = 565;

// The n-th number of each of eight lines lies in the n-th of these.
using Lines = __m128i[8];

[[gnu::always_inline]] inline void transpose(Lines lines)
{
#pragma GCC unroll 3
    for (int round = 0; round < 3; round++) {
        Lines mixed;
#pragma GCC unroll 4
        for (int i = 0; i < 4; i++) {
            mixed[2 * i] = _mm_unpacklo_epi16(lines[i], lines[i + 4]);
            mixed[2 * i + 1] = _mm_unpackhi_epi16(lines[i], lines[i + 4]);
        }
        std::copy_n(mixed, 8, lines);
    }
}

// a * x + b * y, where the pairs hold x and y.
template <int Lost>
__m128i combine(__m128i pairs, i16 a, i16 b)
{
    const __m128i sum = _mm_madd_epi16(pairs, _mm_set1_epi32(static_cast<u16>(a) | b * 0x10000));
    return Lost ? _mm_srai_epi32(_mm_add_epi32(sum, _mm_set1_epi32(1 << Lost >> 1)), Lost) : sum;
}

// By sqrt(1 / 2), which is 181 / 256 here. 181 is 5 * 33 + 16.
__m128i timesHalfRoot(__m128i x)
{
    const __m128i five = _mm_add_epi32(x, _mm_slli_epi32(x, 2));
    const __m128i product = _mm_add_epi32(_mm_add_epi32(five, _mm_slli_epi32(five, 5)), _mm_slli_epi32(x, 4));
    return _mm_srai_epi32(_mm_add_epi32(product, _mm_set1_epi32(128)), 8);
}

// Four lines. The numbers rise by Bits, lose some of them on the way and the rest at the end.
template <int Bits, int Lost, int Shift>
[[gnu::always_inline]] inline void transformFour(__m128i in04, __m128i in17, __m128i in26, __m128i in53, __m128i out[8])
{
    const __m128i half = _mm_set1_epi32(1 << (Shift - 1));
    const __m128i sum = _mm_add_epi32(combine<0>(in04, 1 << Bits, 1 << Bits), half);
    const __m128i difference = _mm_add_epi32(combine<0>(in04, 1 << Bits, -(1 << Bits)), half);
    const __m128i b1 = combine<Lost>(in17, kW1, kW7), b7 = combine<Lost>(in17, kW7, -kW1);
    const __m128i b2 = combine<Lost>(in26, kW2, kW6), b6 = combine<Lost>(in26, kW6, -kW2);
    const __m128i b5 = combine<Lost>(in53, kW5, kW3), b3 = combine<Lost>(in53, kW3, -kW5);

    const __m128i d1 = _mm_sub_epi32(b1, b5), d2 = _mm_sub_epi32(b7, b3);
    const __m128i even[] = {_mm_add_epi32(sum, b2), _mm_add_epi32(difference, b6), _mm_sub_epi32(difference, b6),
                            _mm_sub_epi32(sum, b2)};
    const __m128i odd[] = {_mm_add_epi32(b1, b5), timesHalfRoot(_mm_add_epi32(d1, d2)),
                           timesHalfRoot(_mm_sub_epi32(d1, d2)), _mm_add_epi32(b7, b3)};
#pragma GCC unroll 4
    for (int i = 0; i < 4; i++) {
        out[i] = _mm_srai_epi32(_mm_add_epi32(even[i], odd[i]), Shift);
        out[7 - i] = _mm_srai_epi32(_mm_sub_epi32(even[i], odd[i]), Shift);
    }
}

template <int Bits, int Lost, int Shift>
[[gnu::always_inline]] inline void transformLines(Lines lines)
{
    __m128i low[8], high[8];
    transformFour<Bits, Lost, Shift>(_mm_unpacklo_epi16(lines[0], lines[4]), _mm_unpacklo_epi16(lines[1], lines[7]),
                                     _mm_unpacklo_epi16(lines[2], lines[6]), _mm_unpacklo_epi16(lines[5], lines[3]),
                                     low);
    transformFour<Bits, Lost, Shift>(_mm_unpackhi_epi16(lines[0], lines[4]), _mm_unpackhi_epi16(lines[1], lines[7]),
                                     _mm_unpackhi_epi16(lines[2], lines[6]), _mm_unpackhi_epi16(lines[5], lines[3]),
                                     high);
#pragma GCC unroll 8
    for (int i = 0; i < 8; i++)
        lines[i] = _mm_packs_epi32(low[i], high[i]);
}

} // namespace

void transformBlock(const i16 block[64], u8 *pixels, i32 stride)
{
    Lines lines;
#pragma GCC unroll 8
    for (int i = 0; i < 8; i++)
        lines[i] = _mm_load_si128(reinterpret_cast<const __m128i *>(block) + i);
    transpose(lines);
    transformLines<11, 0, 8>(lines); // rows
    transpose(lines);
    transformLines<8, 3, 14>(lines); // columns
#pragma GCC unroll 8
    for (int i = 0; i < 8; i++)
        _mm_storel_epi64(reinterpret_cast<__m128i *>(pixels + i * stride), _mm_packus_epi16(lines[i], lines[i]));
}
