/*
 * Executes the lower half of an instruction: memory access, integer arithmetic, division, flags
 * and branches. Vu1_Lower chooses by the top seven bits; one of those values leads on to
 * integer(), and from there four functions lead to special(). Registers change at once, except
 * that quotients and roots wait in vu.qPending until the interpreter's counter reaches vu.qReady.
 * A branch only returns its target, and the caller applies it after the next instruction.
 */
#include "gs/vu1/instructions.h"
#include "gs/vu1/statistics.h"

#include <bit>
#include <cmath>
#include <cstring>
#include <limits>

namespace {

// Both latencies are in steps of vu.counter, one for each instruction.
constexpr u32 kDivideLatency = 7;
constexpr u32 kRootDivideLatency = 13;
constexpr float kGreatest = std::numeric_limits<float>::max();

// Decodes every field of every format at once. They overlap, so mask and the two lanes share bits,
// and only those that fit the instruction mean anything.
struct Fields {
    explicit Fields(u32 word)
        : id(word >> 6 & 0xF), is(word >> 11 & 0xF), it(word >> 16 & 0xF), fs(word >> 11 & 0x1F), ft(word >> 16 & 0x1F),
          mask(word >> 21 & 0xF), sourceLane(word >> 21 & 3), targetLane(word >> 23 & 3),
          imm11(static_cast<i32>(word << 21) >> 21), imm15((word >> 21 & 0xF) << 11 | (word & 0x7FF)),
          imm5(static_cast<i32>(word << 21) >> 27), imm24(word & 0xFFFFFF)
    {
    }

    u32 id, is, it;
    u32 fs, ft;
    u32 mask;
    u32 sourceLane, targetLane;
    // Signed: 0x7FF is -1.
    i32 imm11;
    // Unsigned and in two pieces: the mask bits form the top four, above the low eleven.
    u32 imm15;
    // Signed, from bits 6 to 10, where other formats keep id.
    i32 imm5;
    u32 imm24;
};

// Addresses count quadwords and wrap at the end of memory, so no register value can reach outside
// it.
Vu1Words &memory(u32 address)
{
    return vu.mem[address % kVu1Quadwords];
}

Vu1Words &memory(u32 reg, i32 offset)
{
    return memory(vu.vi[reg] + static_cast<u32>(offset));
}

// Cuts to 16 bits. Register 0 needs no check, as the interpreter clears it after the instruction.
void setInteger(u32 reg, u32 value)
{
    vu.vi[reg] = static_cast<u16>(value);
}

void load(const Fields &f, const Vu1Words &from)
{
    Vu1_Write(&vu.vf[f.ft], reinterpret_cast<Vu1Vector>(from), f.mask);
}

void store(const Fields &f, Vu1Words *to)
{
    Vu1_Write(to, reinterpret_cast<Vu1Words>(vu.vf[f.fs]), f.mask);
}

// The highest mask bit is lane x. With several bits set, the last lane wins.
void loadInteger(const Fields &f, const Vu1Words &from)
{
    for (u32 i = 0; i < 4; i++)
        if (f.mask & 8 >> i)
            setInteger(f.it, from[i]);
}

void storeInteger(const Fields &f, Vu1Words *to)
{
    // Every chosen lane gets the register widened with zeros, unlike MFIR, which extends the sign.
    Vu1_Write(to, Vu1Words{} + vu.vi[f.it], f.mask);
}

void setAll(const Fields &f, u32 bits)
{
    Vu1_Write(&vu.vf[f.ft], reinterpret_cast<Vu1Vector>(Vu1Words{} + bits), f.mask);
}

void finishLater(float result, u32 latency)
{
    vu.qPending = std::bit_cast<u32>(Vu1_Finite(result));
    vu.qReady = vu.counter + latency;
    // 0 would mean that nothing is pending, so a due time that wraps to 0 becomes 1: counter
    // 0xFFFFFFF9 plus 7.
    vu.qReady += vu.qReady == 0;
}

// A divisor of 0 gives the greatest float with the sign of the dividend, so -3 over 0 is
// -kGreatest.
void divide(const Fields &f)
{
    const float dividend = vu.vf[f.fs][f.sourceLane];
    const float divisor = vu.vf[f.ft][f.targetLane];
    const float greatest = dividend < 0 ? -kGreatest : kGreatest;
    finishLater(divisor != 0 ? dividend / divisor : greatest, kDivideLatency);
}

float root(const Fields &f)
{
    // The sign is dropped, so -9 gives 3 and not an invalid number.
    return std::sqrt(std::abs(vu.vf[f.ft][f.targetLane]));
}

void divideByRoot(const Fields &f)
{
    const float divisor = root(f);
    finishLater(divisor != 0 ? vu.vf[f.fs][f.sourceLane] / divisor : kGreatest, kRootDivideLatency);
}

void special(const Fields &f, u32 code)
{
    switch (code) {
    case 0x30: // MOVE
        Vu1_Write(&vu.vf[f.ft], vu.vf[f.fs], f.mask);
        return;
    case 0x31: { // MR32
        const Vu1Vector from = vu.vf[f.fs];
        Vu1_Write(&vu.vf[f.ft], Vu1Vector{from[1], from[2], from[3], from[0]}, f.mask);
        return;
    }
    case 0x34: // LQI
        load(f, memory(f.is, 0));
        // Counts up after the access. This may briefly make register 0 equal to 1, which the
        // interpreter undoes.
        vu.vi[f.is]++;
        return;
    case 0x35: // SQI
        store(f, &memory(f.it, 0));
        vu.vi[f.it]++;
        return;
    case 0x36: // LQD
        // Counts down before the access, so register 0 must be spared here: its value is used as
        // the address right away.
        vu.vi[f.is] -= f.is != 0;
        return load(f, memory(f.is, 0));
    case 0x37: // SQD
        vu.vi[f.it] -= f.it != 0;
        return store(f, &memory(f.it, 0));
    case 0x38: // DIV
        return divide(f);
    case 0x39: // SQRT
        return finishLater(root(f), kDivideLatency);
    case 0x3A: // RSQRT
        return divideByRoot(f);
    case 0x3B: // WAITQ
        // Does not spend the waiting time: the pending result is taken now and the counter stays
        // as it is.
        if (vu.qReady)
            vu.q = std::bit_cast<float>(vu.qPending);
        vu.qReady = 0;
        return;
    case 0x3C: // MTIR
        // Takes the low 16 bits of the float's pattern, without converting the number.
        return setInteger(f.it, std::bit_cast<u32>(float{vu.vf[f.fs][f.sourceLane]}));
    case 0x3D: // MFIR
        return setAll(f, static_cast<u32>(static_cast<i16>(vu.vi[f.is])));
    case 0x3E: // ILWR
        return loadInteger(f, memory(f.is, 0));
    case 0x3F: // ISWR
        return storeInteger(f, &memory(f.is, 0));
    case 0x64: // MFP
        return setAll(f, std::bit_cast<u32>(vu.p));
    case 0x68: // XTOP
        return setInteger(f.it, vu.topsCur);
    case 0x69: // XITOP
        return setInteger(f.it, vu.itopsCur);
    case 0x6C: // XGKICK
        // The packets are read and sent within this instruction, so later stores cannot change
        // them.
        return kick(vu.vi[f.is]);
    case 0x7B: // WAITP
        return;
    default:
        sUnknown[kUnknownLowerSpecial][code % 64]++;
        return;
    }
}

void integer(const Fields &f, u32 word)
{
    const u32 a = vu.vi[f.is];
    const u32 b = vu.vi[f.it];
    const u32 function = word & 0x3F;
    switch (function) {
    case 0x30: // IADD
        return setInteger(f.id, a + b);
    case 0x31: // ISUB
        return setInteger(f.id, a - b);
    case 0x32: // IADDI
        return setInteger(f.it, a + static_cast<u32>(f.imm5));
    case 0x34: // IAND
        return setInteger(f.id, a & b);
    case 0x35: // IOR
        return setInteger(f.id, a | b);
    case 0x3C:
    case 0x3D:
    case 0x3E:
    case 0x3F:
        // Joins bits 6 to 10 with the lowest two: low bits 0x33C give 0x0C and 0, so 0x30, which
        // is MOVE.
        return special(f, (word >> 6 & 0x1F) << 2 | (word & 3));
    default:
        sUnknown[kUnknownLower][function]++;
        return;
    }
}

// Takes effect at once and empties the queue, or an older result still on its way would overwrite
// the value.
void setClip(u32 value)
{
    vu.clip = vu.clipLatest = value;
    vu.clipCount = 0;
}

} // namespace

i32 Vu1_Lower(u32 word, u32 pc)
{
    constexpr i32 kNoBranch = -1;
    constexpr u32 kAllClipBits = 0xFFFFFF;
    const Fields f(word);
    const u32 op = word >> 25;
    // Counts from the instruction after the branch: at 10 with an offset of -3 the target is 8.
    const i32 target = static_cast<i32>((pc + 1 + static_cast<u32>(f.imm11)) % kVu1Instructions);
    const auto branchIf = [&](bool condition) { return condition ? target : kNoBranch; };
    // Integer registers are stored unsigned, so comparisons with zero need this view, in which
    // 0xFFFF is -1.
    const auto signedValue = static_cast<i16>(vu.vi[f.is]);

    switch (op) {
    case 0x00: // LQ
        load(f, memory(f.is, f.imm11));
        break;
    case 0x01: // SQ
        store(f, &memory(f.it, f.imm11));
        break;
    case 0x04: // ILW
        loadInteger(f, memory(f.is, f.imm11));
        break;
    case 0x05: // ISW
        storeInteger(f, &memory(f.is, f.imm11));
        break;
    case 0x08: // IADDIU
        setInteger(f.it, vu.vi[f.is] + f.imm15);
        break;
    case 0x09: // ISUBIU
        setInteger(f.it, vu.vi[f.is] - f.imm15);
        break;
    case 0x10: // FCEQ
        // The flag tests have no target field and put their 0 or 1 into register 1.
        setInteger(1, vu.clip == f.imm24);
        break;
    case 0x11: // FCSET
        setClip(f.imm24);
        break;
    case 0x12: // FCAND
        setInteger(1, (vu.clip & f.imm24) != 0);
        break;
    case 0x13: // FCOR
        setInteger(1, (vu.clip | f.imm24) == kAllClipBits);
        break;
    case 0x1C: // FCGET
        setInteger(f.it, vu.clip & 0xFFF);
        break;
    case 0x21: // BAL
        // The return address skips the instruction after the branch, which has run by then: a call
        // at 10 returns to 12.
        setInteger(f.it, (pc + 2) % kVu1Instructions);
        return target;
    case 0x20: // B
        return target;
    case 0x24:   // JR
    case 0x25: { // JALR
        // An absolute address, read before the link is written, so JALR may use one register for
        // both.
        const u32 address = vu.vi[f.is] % kVu1Instructions;
        if (op == 0x25)
            setInteger(f.it, (pc + 2) % kVu1Instructions);
        return static_cast<i32>(address);
    }
    case 0x28: // IBEQ
        return branchIf(vu.vi[f.is] == vu.vi[f.it]);
    case 0x29: // IBNE
        return branchIf(vu.vi[f.is] != vu.vi[f.it]);
    case 0x2C: // IBLTZ
        return branchIf(signedValue < 0);
    case 0x2D: // IBGTZ
        return branchIf(signedValue > 0);
    case 0x2E: // IBLEZ
        return branchIf(signedValue <= 0);
    case 0x2F: // IBGEZ
        return branchIf(signedValue >= 0);
    case 0x40:
        integer(f, word);
        break;
    default:
        sUnknown[kUnknownLower][op % 64]++;
        break;
    }
    return kNoBranch;
}
