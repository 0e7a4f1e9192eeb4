// Columns: the pieces of 64 bytes that GS memory is made of. Their pixels are a small rectangle, and the order in which
// they lie comes of mixing its rows a few times.
#pragma once

#include "platform/types.h"

#include <emmintrin.h>

template <u32 kBits>
class GsColumn {
public:
    static constexpr u32 kHeight = kBits < 16 ? 4 : 2;
    static constexpr u32 kWidth = 512 / kBits / kHeight;

    // `y` is the first row's place in the buffer.
    GsColumn(const u8 *pixels, u32 rowBytes, u32 y)
    {
#pragma GCC unroll 4
        for (u32 i = 0; i < 4; i++)
            parts_[i] = load(pixels + i % kHeight * rowBytes + i / kHeight * 16);
        if constexpr (kHeight == 4) {
            // Two rows have neighbouring groups of four pixels exchanged: the upper ones in every other column.
            if (y & 4) {
                exchangeGroups(parts_[0]);
                exchangeGroups(parts_[1]);
            } else {
                exchangeGroups(parts_[2]);
                exchangeGroups(parts_[3]);
            }
        }
        if constexpr (kBits == 4) {
            mixHalves(mixNibbles);
            mixHalves(mixBytes);
            mixHalves(mixBytes);
            mixHalves(mixBytes);
        } else if constexpr (kBits == 8) {
            mixHalves(mixBytes);
            mixHalves(mixHalfwords);
        } else if constexpr (kBits == 16) {
            mixHalves(mixHalfwords);
        }
        mixDoublewords(parts_[0], parts_[1]);
        mixDoublewords(parts_[2], parts_[3]);
    }

    void store(u32 *to) const
    {
#pragma GCC unroll 4
        for (u32 i = 0; i < 4; i++)
            _mm_store_si128(reinterpret_cast<__m128i *>(to) + i, parts_[i]);
    }

private:
    using Part = __m128i;
    Part parts_[4];

    static Part load(const u8 *from)
    {
        return _mm_loadu_si128(reinterpret_cast<const Part *>(from));
    }

    static void exchangeGroups(Part &row)
    {
        if constexpr (kBits == 8)
            row = _mm_shuffle_epi32(row, 0xB1);
        else
            row = _mm_shufflehi_epi16(_mm_shufflelo_epi16(row, 0xB1), 0xB1);
    }

    template <class Mix>
    void mixHalves(Mix mix)
    {
        mix(parts_[0], parts_[2]);
        mix(parts_[1], parts_[3]);
    }

    // These take a piece of a and a piece of b in turn.
    static void mixNibbles(Part &a, Part &b)
    {
        const Part low = _mm_set1_epi8(0x0F);
        const Part first = _mm_or_si128(_mm_and_si128(a, low), _mm_andnot_si128(low, _mm_slli_epi16(b, 4)));
        b = _mm_or_si128(_mm_and_si128(_mm_srli_epi16(a, 4), low), _mm_andnot_si128(low, b));
        a = first;
    }

    static void mixBytes(Part &a, Part &b)
    {
        const Part first = _mm_unpacklo_epi8(a, b);
        b = _mm_unpackhi_epi8(a, b);
        a = first;
    }

    static void mixHalfwords(Part &a, Part &b)
    {
        const Part first = _mm_unpacklo_epi16(a, b);
        b = _mm_unpackhi_epi16(a, b);
        a = first;
    }

    static void mixDoublewords(Part &a, Part &b)
    {
        const Part first = _mm_unpacklo_epi64(a, b);
        b = _mm_unpackhi_epi64(a, b);
        a = first;
    }
};
