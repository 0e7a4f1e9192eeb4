// What the game takes from its host's mathematics. Peers may have different C libraries, so only functions that are
// exact in all of them are called; powers and logarithms are computed here.
#include "core/math/library.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

// Software arithmetic with 113 bits: slow, but rounding the end result once is right in all but the rarest cases.
using Quad = __float128;

constexpr Quad kLn2 = 0.693147180559945309417232121458176568075500134360255254Q;

// Of a positive finite number.
Quad naturalLogarithm(double x)
{
    int exponent;
    double fraction = std::frexp(x, &exponent);
    if (fraction < 0.7071) {
        fraction *= 2;
        exponent--;
    }
    const Quad s = (Quad{fraction} - 1) / (Quad{fraction} + 1);
    const Quad square = s * s;
    constexpr int kTerms = 22;
    Quad sum = 0;
    for (int i = kTerms; i >= 0; i--)
        sum = sum * square + Quad{1} / (2 * i + 1);
    return 2 * s * sum + exponent * kLn2;
}

double exponential(Quad x)
{
    constexpr Quad kBeyondLimits = 1000;
    x = std::clamp(x, -kBeyondLimits, kBeyondLimits);
    const int exponent = static_cast<int>(std::lrint(static_cast<double>(x / kLn2)));
    const Quad rest = x - exponent * kLn2;
    constexpr int kTerms = 26;
    Quad sum = 1;
    for (int i = kTerms; i > 0; i--)
        sum = 1 + sum * rest / i;
    // In two steps, since the whole power may lie outside the range of a double.
    return static_cast<double>(sum * std::ldexp(1.0, exponent / 2) * std::ldexp(1.0, exponent - exponent / 2));
}

} // namespace

Real Port_fmodf(Real x, Real y)
{
    return Real(std::fmod(static_cast<float>(x), static_cast<float>(y)));
}

Real Port_ceilf(Real x)
{
    return Real(std::ceil(static_cast<float>(x)));
}

Real Port_expf(Real x)
{
    const double value = static_cast<double>(x);
    return Real(std::isfinite(value) ? exponential(value) : std::exp(value));
}

Real Port_logf(Real x)
{
    const float value = static_cast<float>(x);
    const bool hasLogarithm = value > 0 && std::isfinite(value);
    return Real(hasLogarithm ? static_cast<float>(naturalLogarithm(value)) : std::log(value));
}

double Port_pow(double x, double y)
{
    // The C standard gives these results.
    if (x == 0 || x == 1 || y == 0 || !std::isfinite(x) || !std::isfinite(y))
        return std::pow(x, y);
    if (x > 0)
        return exponential(y * naturalLogarithm(x));
    if (y != std::trunc(y))
        return std::numeric_limits<double>::quiet_NaN();
    const double power = exponential(y * naturalLogarithm(-x));
    return std::fmod(y, 2) == 0 ? power : -power;
}

i32 __fixdfsi(double value)
{
    return value > -2147483649.0 && value < 2147483648.0 ? static_cast<i32>(value) : INT32_MIN;
}

u32 __fixunsdfsi(double value)
{
    constexpr double kLimit = 9223372036854775808.0;
    return value >= -kLimit && value < kLimit ? static_cast<u32>(static_cast<i64>(value)) : 0;
}
