/*
 * Keeps the vector unit's register file in gRefVu0 and runs single instructions on it. An
 * instruction reads its source registers, works on the lanes its mask selects and writes a
 * register or the accumulator; sums and products pass through calculate, which also updates the
 * status word. The accumulator links calls: op_vmulabc starts a sum, op_vmaddabc extends it and
 * op_vmaddbc adds the last product and stores the total in a register, so their order matters.
 */
#include "sys/math/vu0.h"

#include "sys/math/game_math.h"
#include "sys/math/vu_lanes.h"
#include "sys/random.h"

namespace {

constexpr Vec4 kUnitX = {1.0_r, 0.0_r, 0.0_r, 0.0_r}, kUnitY = {0.0_r, 1.0_r, 0.0_r, 0.0_r},
               kUnitZ = {0.0_r, 0.0_r, 1.0_r, 0.0_r}, kUnitW = {0.0_r, 0.0_r, 0.0_r, 1.0_r};

constexpr Vu0State stateAtStart()
{
    Vu0State state = {};
    state.vf[0] = kUnitW;
    return state;
}

Real *lanesOf(Vec4 &v)
{
    // Indexing from x relies on the four lanes lying side by side in the order x, y, z, w.
    return &v.x;
}

// What a write to register 0 ends in.
Real *target(u32 fd)
{
    // A shared place for discarded results, so instructions need no branch of their own and
    // register 0 keeps its constant.
    static Vec4 nowhere;
    return lanesOf(fd ? gRefVu0.vf[fd] : nowhere);
}

template <class Lane>
void forLanes(u32 mask, Lane lane)
{
    for (i32 i = 0; i < 4; i++) {
        // The shift binds before the and: lane 0 tests bit 8, lane 3 tests bit 1. A mask of 14
        // selects x, y and z.
        if (mask & 8 >> i)
            lane(i);
    }
}

// Stores a lane's result and notes zeros and signs in the status word, now and for good (bits 6 and 7).
template <class Lane>
void calculate(u32 mask, Real *out, Lane lane)
{
    u32 flags = 0;
    forLanes(mask, [&](i32 i) {
        const Real result = lane(i);
        out[i] = result;
        // Bit 0 marks a zero of either sign and bit 1 a set sign bit, gathered over the selected
        // lanes. A result of -0 sets both.
        flags |= ((result.bits() & 0x7FFFFFFF) == 0) | (result.bits() >> 31) << 1;
    });
    // Bits 6 to 11 survive from earlier instructions while the low six are replaced. One lane of
    // -0 therefore adds 0xC3.
    gRefVu0.status = (gRefVu0.status & 0xFC0) | flags | flags << 6;
}

} // namespace

// Initialised at compile time, so code that runs before main already finds register 0 set.
constinit Vu0State gRefVu0 = stateAtStart();

void Vu0_Init()
{
    constexpr Real kSeed = Real::fromBits(0x3DFCC088);
    Rand_SeedFloat(kSeed);
    gRefVu0.vf[0] = kUnitW;
    Vu0_InitAxisRegs();
    // The current matrix starts as the identity and the stack index at 0; other matrices and the
    // memory are left as they are.
    Vec4 *current = gRefVu0.vf + Vu0State::kCurrent;
    current[0] = kUnitX;
    current[1] = kUnitY;
    current[2] = kUnitZ;
    current[3] = kUnitW;
    gRefVu0.vi[Vu0State::kStackTop] = 0;
    Rand_Init();
}

// Clears the axis registers and the current matrix too. Code that relies on them must fill them
// again afterwards.
void Vu0_ResetState()
{
    gRefVu0 = stateAtStart();
}

void Vu0_InitAxisRegs()
{
    gRefVu0.vf[Vu0State::kXAxis] = kUnitX;
    gRefVu0.vf[Vu0State::kYAxis] = kUnitY;
    gRefVu0.vf[Vu0State::kZAxis] = kUnitZ;
}

// Takes b = pi/2 - |angle|, which stays within a quarter turn of zero for the allowed angles, and
// sums an odd polynomial in b up to the ninth power. For -pi/2, b is 0, so the cosine is 0, the
// root is 1 and the sine becomes -1.
void Vu0_SinCos(Real angle)
{
    constexpr Real kPio2 = Real::fromBits(0x3FC90FDB);
    constexpr Real S2 = Real::fromBits(0xBE2AAAA4), S3 = Real::fromBits(0x3C08873E), S4 = Real::fromBits(0xB94FB21F),
                   S5 = Real::fromBits(0x362E9C14);
    const VuReal zero = 0.0_r, one = 1.0_r;

    // The cosine is the sine of this, and the sine is what the cosine leaves of 1.
    const VuReal b = VuReal(kPio2) + VuReal(Real::fromBits(angle.bits() | 0x80000000));
    const VuReal square = b * b;
    VuReal cosine = zero + b;
    // Powers are multiplied out term by term; factoring them would change the rounding.
    cosine += VuReal(S2) * b * square;
    cosine += VuReal(S3) * b * square * square;
    cosine += VuReal(S4) * b * square * square * square;
    cosine += VuReal(S5) * b * square * square * square * square;
    cosine = zero + cosine;
    const VuReal sine = vuSqrt(one - cosine * cosine);

    // The root has lost the sign, so the angle's sign is put back here.
    gRefVu0.vf[12] = VuVec{zero + (angle < 0.0_r ? -sine : sine), cosine, zero, zero};
}

void op_vadd(u32 mask, u32 fd, u32 fs, u32 ft)
{
    // Copies of the operands, so fd may name a source register without later lanes reading new
    // results.
    const VuVec a = gRefVu0.vf[fs], b = gRefVu0.vf[ft];
    calculate(mask, target(fd), [&](i32 i) { return (&a.x)[i] + (&b.x)[i]; });
}

void op_vsub(u32 mask, u32 fd, u32 fs, u32 ft)
{
    const VuVec a = gRefVu0.vf[fs], b = gRefVu0.vf[ft];
    calculate(mask, target(fd), [&](i32 i) { return (&a.x)[i] - (&b.x)[i]; });
}

void op_vaddbc(u32 mask, u32 fd, u32 fs, u32 ft, u32 lane)
{
    const VuVec a = gRefVu0.vf[fs];
    // Fetched once, before a write to fd could change the broadcast lane.
    const VuReal b = lanesOf(gRefVu0.vf[ft])[lane];
    calculate(mask, target(fd), [&](i32 i) { return (&a.x)[i] + b; });
}

void op_vmulbc(u32 mask, u32 fd, u32 fs, u32 ft, u32 lane)
{
    const VuVec a = gRefVu0.vf[fs];
    const VuReal b = lanesOf(gRefVu0.vf[ft])[lane];
    calculate(mask, target(fd), [&](i32 i) { return (&a.x)[i] * b; });
}

void op_vmulq(u32 mask, u32 fd, u32 fs)
{
    const VuVec a = gRefVu0.vf[fs];
    // q must be set beforehand; none of these instructions computes it.
    calculate(mask, target(fd), [&](i32 i) { return (&a.x)[i] * VuReal(gRefVu0.q); });
}

void op_vmulabc(u32 mask, u32 fs, u32 ft, u32 lane)
{
    const VuVec a = gRefVu0.vf[fs];
    const VuReal b = lanesOf(gRefVu0.vf[ft])[lane];
    calculate(mask, lanesOf(gRefVu0.acc), [&](i32 i) { return (&a.x)[i] * b; });
}

void op_vmaddabc(u32 mask, u32 fs, u32 ft, u32 lane)
{
    const VuVec a = gRefVu0.vf[fs], acc = gRefVu0.acc;
    const VuReal b = lanesOf(gRefVu0.vf[ft])[lane];
    calculate(mask, lanesOf(gRefVu0.acc), [&](i32 i) { return (&acc.x)[i] + (&a.x)[i] * b; });
}

void op_vmaddbc(u32 mask, u32 fd, u32 fs, u32 ft, u32 lane)
{
    const VuVec a = gRefVu0.vf[fs], acc = gRefVu0.acc;
    const VuReal b = lanesOf(gRefVu0.vf[ft])[lane];
    // The accumulator is only read here, so its partial sum stays available.
    calculate(mask, target(fd), [&](i32 i) { return (&acc.x)[i] + (&a.x)[i] * b; });
}

void op_vftoi(u32 mask, u32 fd, u32 fs)
{
    const Real *from = lanesOf(gRefVu0.vf[fs]);
    Real *out = target(fd);
    // The integer's bits are stored in a float lane, so 1.5 leaves the pattern of 24. The status
    // word is not touched.
    forLanes(mask, [&](i32 i) { out[i] = Real::fromBits(static_cast<u32>(toFixed(from[i], 4))); });
}

void itof(u32 mask, u32 fd, u32 fs, u32 fractionBits)
{
    const Real *from = lanesOf(gRefVu0.vf[fs]);
    Real *out = lanesOf(gRefVu0.vf[fd]);
    forLanes(mask,
             [&](i32 i) { out[i] = Real::fromBits(RefVu0_ItofBits(static_cast<i32>(from[i].bits()), fractionBits)); });
}

void op_vmfir(u32 mask, u32 fd, u32 is)
{
    // The 16-bit register is sign-extended: -1 fills each selected lane with 0xFFFFFFFF.
    const Real value = Real::fromBits(static_cast<u32>(i32{gRefVu0.vi[is]}));
    Real *out = target(fd);
    forLanes(mask, [&](i32 i) { out[i] = value; });
}
