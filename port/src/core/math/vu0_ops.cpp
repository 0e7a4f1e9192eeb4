#include "core/math/vu0_ops.h"

#include <cmath>

#include <emmintrin.h>

using namespace console_float;

namespace {

// Of a double, the bits that a single has too.
constexpr u64 kSingleBits = 0xFFFFFFFFE0000000;

u32 truncated(double value)
{
    return std::bit_cast<u32>(static_cast<float>(std::bit_cast<double>(std::bit_cast<u64>(value) & kSingleBits)));
}

// Two lanes of a matrix-vector product in doubles, which hold every product and nearly every sum exactly.
class PackedLanes {
public:
    __m128d product(__m128d a, __m128d b) { return truncated(_mm_mul_pd(a, b)); }

    __m128d sum(__m128d a, __m128d b)
    {
        const __m128d exact = _mm_add_pd(a, b);
        const __m128d lostB = _mm_and_pd(_mm_cmpeq_pd(exact, a), _mm_cmpneq_pd(b, _mm_setzero_pd()));
        const __m128d lostA = _mm_and_pd(_mm_cmpeq_pd(exact, b), _mm_cmpneq_pd(a, _mm_setzero_pd()));
        lost_ = _mm_or_pd(lost_, _mm_or_pd(lostA, lostB));
        return truncated(exact);
    }

    // An operand was too small to change a sum in doubles, but it may change the truncated one.
    bool isExact() const { return _mm_movemask_pd(lost_) == 0; }

private:
    static __m128d truncated(__m128d value)
    {
        return _mm_and_pd(value, _mm_castsi128_pd(_mm_set1_epi64x(static_cast<i64>(kSingleBits))));
    }

    __m128d lost_ = _mm_setzero_pd();
};

// All ones in every lane that is zero or so far from the limits that no product or sum of four can reach them.
__m128i isModerate(__m128 values)
{
    constexpr i32 kLowest = (127 - 50) << 23, kHighest = (127 + 50) << 23;
    const __m128i magnitude = _mm_and_si128(_mm_castps_si128(values), _mm_set1_epi32(0x7FFFFFFF));
    const __m128i inRange = _mm_and_si128(_mm_cmpgt_epi32(magnitude, _mm_set1_epi32(kLowest)),
                                          _mm_cmplt_epi32(magnitude, _mm_set1_epi32(kHighest)));
    return _mm_or_si128(inRange, _mm_cmpeq_epi32(magnitude, _mm_setzero_si128()));
}

} // namespace

u32 Vu0_Add(u32 a, u32 b)
{
    const u8 modes = Port_FloatModes();
    return modes & kVuAddHack ? fpu_add(a, b) : add_core(a, b, modes & kVuNearest);
}

u32 Vu0_Multiply(u32 a, u32 b)
{
    return multiply(a, b, Port_FloatModes() & kVuNearest);
}

u32 RefVu0_DivBits(u32 a, u32 b)
{
    // A quotient of two singles never lies so close to another single that the double would round to it.
    const u32 quotient = truncated(double{std::bit_cast<float>(a)} / std::bit_cast<float>(b));
    if (hasConsoleFloats() && isNormalExponent(exponent(a)) && isNormalExponent(exponent(b)) &&
        isOrdinaryQuotient(quotient)) [[likely]]
        return quotient;
    return divide(a, b, Port_FloatModes() & kVuNearest);
}

u32 RefVu0_SqrtBits(u32 a)
{
    if (exponent(a) == 0)
        return 0;
    // Widened by hand: exponent 255 is an ordinary one here.
    constexpr u64 kExponentShift = u64{1023 - 127} << 52;
    return truncated(std::sqrt(std::bit_cast<double>((u64{a & ~kSign} << 29) + kExponentShift)));
}

u32 RefVu0_ItofBits(i32 value, u32 fractionBits)
{
    if (value == 0)
        return 0;
    const u32 sign = static_cast<u32>(value) & kSign;
    const u32 magnitude = sign ? -static_cast<u32>(value) : static_cast<u32>(value);
    const int zeros = std::countl_zero(magnitude);
    const u32 exponent = 127 + 31 - static_cast<u32>(zeros) - fractionBits;
    return sign | exponent << 23 | (magnitude << zeros >> 8 & 0x7FFFFF);
}

bool Port_FastMtxApply(const u32 *matrix, const u32 *vector, u32 *out)
{
    const auto load = [](const u32 *values) { return _mm_loadu_ps(reinterpret_cast<const float *>(values)); };
    const __m128 v = load(vector);
    const __m128 rows[4] = {load(matrix), load(matrix + 4), load(matrix + 8), load(matrix + 12)};

    __m128i moderate = isModerate(v);
    for (const __m128 &row : rows)
        moderate = _mm_and_si128(moderate, isModerate(row));
    if (_mm_movemask_epi8(moderate) != 0xFFFF)
        return false;

    const __m128d xy = _mm_cvtps_pd(v), zw = _mm_cvtps_pd(_mm_movehl_ps(v, v));
    const __m128d factors[4] = {_mm_unpacklo_pd(xy, xy), _mm_unpackhi_pd(xy, xy), _mm_unpacklo_pd(zw, zw),
                                _mm_unpackhi_pd(zw, zw)};
    PackedLanes low, high;
    __m128d lowSum = low.product(_mm_cvtps_pd(rows[0]), factors[0]);
    __m128d highSum = high.product(_mm_cvtps_pd(_mm_movehl_ps(rows[0], rows[0])), factors[0]);
    for (int i = 1; i < 4; i++) {
        lowSum = low.sum(lowSum, low.product(_mm_cvtps_pd(rows[i]), factors[i]));
        highSum = high.sum(highSum, high.product(_mm_cvtps_pd(_mm_movehl_ps(rows[i], rows[i])), factors[i]));
    }
    if (!low.isExact() || !high.isExact())
        return false;
    _mm_storeu_ps(reinterpret_cast<float *>(out), _mm_movelh_ps(_mm_cvtpd_ps(lowSum), _mm_cvtpd_ps(highSum)));
    return true;
}
