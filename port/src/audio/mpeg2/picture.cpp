#include "audio/mpeg2/picture.h"

#include <algorithm>
#include <cstring>
#include <emmintrin.h>

namespace {

constexpr i32 kGroup = 8; // pixels that are converted at a time

// a * x + b * y - black in units of 1 / 65536, for x and y of eight pixels.
struct Eight {
    __m128i low, high;
};
Eight combine(__m128i x, __m128i y, i32 a, i32 b)
{
    const __m128i factors = _mm_set1_epi32((a & 0xFFFF) | b * 0x10000);
    return {_mm_madd_epi16(_mm_unpacklo_epi16(x, y), factors), _mm_madd_epi16(_mm_unpackhi_epi16(x, y), factors)};
}

__m128i whole(Eight value)
{
    const __m128i black = _mm_set1_epi32(16 * 76309 - 32768);
    return _mm_packs_epi32(_mm_srai_epi32(_mm_sub_epi32(value.low, black), 16),
                           _mm_srai_epi32(_mm_sub_epi32(value.high, black), 16));
}

// Two pixels share one colour difference.
__m128i readDifferences(const u8 *from)
{
    i32 four;
    std::memcpy(&four, from, sizeof(four));
    const __m128i bytes = _mm_cvtsi32_si128(four);
    return _mm_sub_epi16(_mm_unpacklo_epi8(_mm_unpacklo_epi8(bytes, bytes), _mm_setzero_si128()), _mm_set1_epi16(128));
}

// BT.601 with a limited range. The factors are
//     red   76309 light + 104597 r
//     green 76309 light -  53279 r - 25675 b
//     blue  76309 light + 132201 b
// in units of 1 / 65536; the parts that are whole are added apart, so that the rest fits 16 bits.
void convert(const u8 *light, const u8 *blue, const u8 *red, u8 alpha, u8 *rgba)
{
    const __m128i l = _mm_unpacklo_epi8(_mm_loadl_epi64(reinterpret_cast<const __m128i *>(light)), _mm_setzero_si128());
    const __m128i b = readDifferences(blue), r = readDifferences(red);

    const __m128i reds = _mm_add_epi16(_mm_add_epi16(l, _mm_add_epi16(r, r)), whole(combine(l, r, 10773, -26475)));
    const __m128i blues = _mm_add_epi16(_mm_add_epi16(l, _mm_add_epi16(b, b)), whole(combine(l, b, 10773, 1129)));
    Eight green = combine(l, r, 10773, 12257);
    const Eight greenOfBlue = combine(b, b, -25675, 0);
    green.low = _mm_add_epi32(green.low, greenOfBlue.low);
    green.high = _mm_add_epi32(green.high, greenOfBlue.high);
    const __m128i greens = _mm_add_epi16(_mm_sub_epi16(l, r), whole(green));

    const __m128i redGreen = _mm_unpacklo_epi8(_mm_packus_epi16(reds, reds), _mm_packus_epi16(greens, greens));
    const __m128i blueAlpha =
        _mm_unpacklo_epi8(_mm_packus_epi16(blues, blues), _mm_set1_epi8(static_cast<char>(alpha)));
    _mm_storeu_si128(reinterpret_cast<__m128i *>(rgba), _mm_unpacklo_epi16(redGreen, blueAlpha));
    _mm_storeu_si128(reinterpret_cast<__m128i *>(rgba) + 1, _mm_unpackhi_epi16(redGreen, blueAlpha));
}

} // namespace

void Mpeg2Picture::resize(i32 width, i32 height)
{
    if (width == width_ && height == height_)
        return;
    width_ = width;
    height_ = height;
    planes_.assign(columns() * rows() * 384, 128);
    std::fill(planes_.begin(), planes_.begin() + offsetOf(1), 0);
}

void Mpeg2Picture::toRgba(u8 *rgba, u8 alpha) const
{
    for (i32 y = 0; y < height_; y++) {
        const u8 *light = plane(0) + y * stride(0);
        const u8 *blue = plane(1) + y / 2 * stride(1);
        const u8 *red = plane(2) + y / 2 * stride(2);
        i32 x = 0;
        for (; x + kGroup <= width_; x += kGroup, rgba += 4 * kGroup)
            convert(light + x, blue + x / 2, red + x / 2, alpha, rgba);
        if (x < width_) {
            u8 last[4 * kGroup];
            convert(light + x, blue + x / 2, red + x / 2, alpha, last);
            rgba = std::copy_n(last, 4 * (width_ - x), rgba);
        }
    }
}
