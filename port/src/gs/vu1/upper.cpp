/*
 * Carries out the upper half of a VU1 instruction. Vu1_Upper looks its code up in one of two pairs
 * of tables, fetches the operand and computes all four lanes. It doesn't write the register itself
 * but returns the target, the value and the mask of lanes to write. Only the clipping flags and
 * the count of unknown instructions are changed directly.
 */
#include "gs/vu1/instructions.h"
#include "gs/vu1/statistics.h"

#include <cmath>
#include <limits>

namespace {

using Vu1Integers = i32 __attribute__((vector_size(16)));

enum class Operation : u8 {
    kUnknown,
    kAdd,
    kSub,
    kMadd,
    kMsub,
    kMul,
    kMax,
    kMini,
    kOuterSub,
    kOuterMul,
    kFromInteger,
    kToInteger,
    kAbs,
    kClip,
    kNop,
};
using enum Operation;

// What stands beside the first vector: the second one, one lane of it for all, or a register.
enum Operand : u8 { kVector, kLane, kQ, kI };

struct Form {
    Operation operation;
    Operand operand;
};

// Codes below this come in groups of four, one group per operation, with the lane in the lowest
// two bits. 0x1C / 4 gives the seven entries of the lane tables.
constexpr u32 kFirstWithoutLane = 0x1C;
constexpr u32 kForms = 0x30;

// Results go to a register.
constexpr Operation kLaneForms[7] = {kAdd, kSub, kMadd, kMsub, kMax, kMini, kMul};
constexpr Form kOtherForms[kForms - kFirstWithoutLane] = {
    {kMul, kQ},      {kMax, kI},       {kMul, kI},           {kMini, kI},      // 1C
    {kAdd, kQ},      {kMadd, kQ},      {kAdd, kI},           {kMadd, kI},      // 20
    {kSub, kQ},      {kMsub, kQ},      {kSub, kI},           {kMsub, kI},      // 24
    {kAdd, kVector}, {kMadd, kVector}, {kMul, kVector},      {kMax, kVector},  // 28
    {kSub, kVector}, {kMsub, kVector}, {kOuterSub, kVector}, {kMini, kVector}, // 2C
};

// Results go to the accumulator, but for conversions and ABS.
constexpr Operation kSpecialLaneForms[7] = {kAdd, kSub, kMadd, kMsub, kFromInteger, kToInteger, kMul};
constexpr Form kOtherSpecialForms[kForms - kFirstWithoutLane] = {
    {kMul, kQ},      {kAbs, kVector},  {kMul, kI},           {kClip, kVector},    // 1C
    {kAdd, kQ},      {kMadd, kQ},      {kAdd, kI},           {kMadd, kI},         // 20
    {kSub, kQ},      {kUnknown, kQ},   {kSub, kI},           {kUnknown, kI},      // 24
    {kAdd, kVector}, {kMadd, kVector}, {kMul, kVector},      {kUnknown, kVector}, // 28
    {kSub, kVector}, {kMsub, kVector}, {kOuterMul, kVector}, {kNop, kVector},     // 2C
};

// Scales for fixed-point numbers with 0, 4, 12 and 15 fractional bits, chosen by the lane bits:
// with 4 bits, 24 stands for 1.5.
constexpr float kFractions[4] = {1, 16, 4096, 32768};

Form formOf(u32 code, const Operation (&laneForms)[7], const Form (&otherForms)[kForms - kFirstWithoutLane])
{
    if (code < kFirstWithoutLane)
        return {laneForms[code / 4], kLane};
    // Code 0x2A is entry 14, which is MUL by a vector in the first table. Codes from 0x30 on are
    // unknown.
    return code < kForms ? otherForms[code - kFirstWithoutLane] : Form{kUnknown, kVector};
}

Vu1Vector allLanes(float value)
{
    return Vu1Vector{value, value, value, value};
}

Vu1Vector operandOf(Operand operand, const Vu1Vector &ft, u32 lane)
{
    switch (operand) {
    case kLane:
        return allLanes(ft[lane]);
    case kQ:
        return allLanes(vu.q);
    case kI:
        return allLanes(vu.i);
    default:
        return ft;
    }
}

Vu1Vector finite(Vu1Vector value)
{
    // An exponent of all ones is infinity or NaN, and becomes the greatest finite number of the
    // same sign: 0xFF800000 turns into 0xFF7FFFFF. Other values keep their bits.
    const auto bits = reinterpret_cast<Vu1Words>(value);
    const auto greatest = (bits & 0x80000000) | 0x7F7FFFFF;
    return reinterpret_cast<Vu1Vector>((bits & 0x7F800000) == 0x7F800000 ? greatest : bits);
}

// The two halves of a vector product.
Vu1Vector outerProduct(const Vu1Vector &a, const Vu1Vector &b)
{
    return Vu1Vector{a[1] * b[2], a[2] * b[0], a[0] * b[1], 0};
}

Vu1Vector toInteger(const Vu1Vector &vector, float fraction)
{
    Vu1Integers result;
    for (u32 i = 0; i < 4; i++) {
        // A double holds the limits of i32 exactly, and scaling by 32768 can't overflow it.
        // Clamping comes before the cast, which is undefined for values out of range. The cast
        // cuts towards zero.
        const double value = double{Vu1_Finite(vector[i])} * fraction;
        if (value >= std::numeric_limits<i32>::max())
            result[i] = std::numeric_limits<i32>::max();
        else if (value <= std::numeric_limits<i32>::min())
            result[i] = std::numeric_limits<i32>::min();
        else
            result[i] = static_cast<i32>(value);
    }
    return reinterpret_cast<Vu1Vector>(result);
}

// Whether x, y and z lie outside of plus and minus |limit|. Programs see it four instructions later.
void clip(const Vu1Vector &vector, float limit)
{
    constexpr u32 kLatency = 4;
    limit = std::abs(limit);
    u32 judgement = 0;
    // Each axis has two bits, above and below. With limit 1, the vector 2, 0, -3 sets bits 0 and
    // 5, which is 0x21.
    for (u32 i = 0; i < 3; i++)
        judgement |= u32{vector[i] > limit} << i * 2 | u32{vector[i] < -limit} << (i * 2 + 1);
    // The last four judgements are kept in 24 bits, the newest lowest.
    vu.clipLatest = (vu.clipLatest << 6 | judgement) & 0xFFFFFF;
    // The entry holds the flags as of this instruction, so a later CLIP doesn't alter what is seen
    // before its own time.
    vu.clipQueue[(vu.clipHead + vu.clipCount) % 8] = {vu.counter + kLatency, vu.clipLatest};
    vu.clipCount++;
}

} // namespace

float Vu1_Finite(float value)
{
    return finite(Vu1Vector{value})[0];
}

Vu1Write Vu1_Upper(u32 word)
{
    const u32 op = word & 0x3F;
    const u32 lane = word & 3;
    const bool special = op >= 0x3C;
    // Bits 6 to 10 extend the code, with the lane bits below. If they are 5 and the lane is 1, the
    // code is 0x15: conversion to an integer with 4 fractional bits.
    const u32 code = special ? (word >> 6 & 0x1F) << 2 | lane : op;
    const Form form =
        special ? formOf(code, kSpecialLaneForms, kOtherSpecialForms) : formOf(code, kLaneForms, kOtherForms);

    const u32 mask = word >> 21 & 0xF;
    const Vu1Vector &fs = vu.vf[word >> 11 & 0x1F];
    Vu1Vector &ft = vu.vf[word >> 16 & 0x1F];
    // Special forms use the target bits for their code, so their result goes to the accumulator
    // or, for conversions and ABS, to ft.
    Vu1Vector *const to = special ? &vu.acc : &vu.vf[word >> 6 & 0x1F];
    const Vu1Vector operand = operandOf(form.operand, ft, lane);
    constexpr u32 kNoLane = 0;
    constexpr u32 kXyz = 0xE;

    switch (form.operation) {
    case kAdd:
        return {to, finite(fs + operand), mask};
    case kSub:
        return {to, finite(fs - operand), mask};
    case kMadd:
        return {to, finite(vu.acc + fs * operand), mask};
    case kMsub:
        return {to, finite(vu.acc - fs * operand), mask};
    case kMul:
        return {to, finite(fs * operand), mask};
    case kMax:
        return {to, fs > operand ? fs : operand, mask};
    case kMini:
        return {to, fs < operand ? fs : operand, mask};
    // A cross product takes two instructions: kOuterMul puts one half into the accumulator, and
    // this subtracts the other with the registers swapped.
    case kOuterSub:
        return {to, finite(vu.acc - outerProduct(fs, ft)), kXyz};
    case kOuterMul:
        return {to, finite(outerProduct(fs, ft)), kXyz};
    case kFromInteger:
        return {&ft, __builtin_convertvector(reinterpret_cast<Vu1Integers>(fs), Vu1Vector) / kFractions[lane], mask};
    case kToInteger:
        return {&ft, toInteger(fs, kFractions[lane]), mask};
    case kAbs:
        return {&ft, reinterpret_cast<Vu1Vector>(reinterpret_cast<Vu1Words>(fs) & 0x7FFFFFFF), mask};
    // The limit is w of ft, whatever the lane bits say.
    case kClip:
        clip(fs, ft[3]);
        break;
    case kUnknown:
        // The remainder keeps special codes, which reach 127, within the 64 entries.
        sUnknown[special ? kUnknownUpperSpecial : kUnknownUpper][code % 64]++;
        break;
    case kNop:
        break;
    }
    // An empty mask means that no lane is written, so the target doesn't matter.
    return {to, Vu1Vector{}, kNoLane};
}
