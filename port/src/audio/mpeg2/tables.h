// The tables of ISO/IEC 13818-2, by their numbers there.
#pragma once

#include "platform/types.h"

#include <algorithm>
#include <array>
#include <initializer_list>
#include <string_view>

struct alignas(4) Mpeg2Code {
    static constexpr u8 kEndOfBlock = 64;
    static constexpr u8 kEscape = 65;
    static constexpr u8 kInvalid = 66;

    u8 run = kInvalid; // or one of these
    u8 level = 0;
    u8 length = 0;
};

// Finds a code by the next 16 bits. The codes that begin with six zeros have a table of their own, which keeps both
// small enough for the processor's nearest cache.
class Mpeg2Codes {
public:
    const Mpeg2Code &find(u32 bits) const { return bits >> 10 ? short_[bits >> 6] : long_[bits]; }
    constexpr void add(std::string_view code, u8 run, u8 level);

private:
    std::array<Mpeg2Code, 1024> short_{};
    std::array<Mpeg2Code, 1024> long_{};
};

extern const Mpeg2Codes kCoefficients0; // table B.14
extern const Mpeg2Codes kCoefficients1; // table B.15

// Codes for the numbers from 0 on, none longer than this many bits.
template <u32 Bits>
class Mpeg2Numbers {
public:
    struct Number {
        u8 value;
        u8 length; // 0 for bits that mean nothing
    };

    constexpr Mpeg2Numbers(std::initializer_list<std::string_view> codes)
    {
        u8 value = 0;
        for (const std::string_view code : codes) {
            u32 first = 0;
            for (const char bit : code)
                first = first << 1 | (bit - '0');
            const u32 rest = Bits - static_cast<u32>(code.size());
            std::fill_n(&numbers_[first << rest], 1 << rest, Number{value++, static_cast<u8>(code.size())});
        }
    }
    Number find(u32 bits) const { return numbers_[bits]; }

private:
    std::array<Number, 1 << Bits> numbers_{};
};

extern const Mpeg2Numbers<11> kIncrements;  // table B.1, from 1 on
extern const Mpeg2Numbers<10> kLightSizes;  // table B.12
extern const Mpeg2Numbers<10> kColourSizes; // table B.13

// Positions in reading order, as row * 8 + column.
using Mpeg2Scan = std::array<u8, 64>;
extern const Mpeg2Scan kZigzagScan;
extern const Mpeg2Scan kAlternateScan;

extern const std::array<u8, 64> kDefaultIntraMatrix;
extern const std::array<u8, 32> kNonlinearScale; // table 7-6
