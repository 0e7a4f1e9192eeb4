/*
 * Runs small VU1 programs and compares registers, memory and flags with values worked out by hand.
 * Instructions are put together as pairs of a lower and an upper word, loaded at address 0 and run
 * from there. All state is in the global vu, which SetUp fills with the same small numbers before
 * each test; the expected values are based on them. Later tests are about time: results that
 * arrive some instructions late, the instruction after a branch, and both halves of a pair working
 * at once.
 */
#include "gs/vu1/interpreter.h"

#include "gs/registers.h"
#include "gs/vu1/instructions.h"
#include "gs/vu1/state.h"
#include "gs/vu1/statistics.h"
#include "tests/gs/vu1_code.h"

#include <gtest/gtest.h>

#include <bit>
#include <limits>

namespace {

using Lanes = std::array<float, 4>;
// Where a result would be infinite, this number with the right sign is expected instead.
constexpr float kGreatest = std::numeric_limits<float>::max();

Lanes lanes(const Vu1Vector &vector)
{
    return {vector[0], vector[1], vector[2], vector[3]};
}

void runProgram(std::initializer_list<VuInstruction> instructions)
{
    std::vector<u32> words = vuProgram(instructions);
    // One more pair still runs after the one with the end flag, so an empty one must follow it.
    words.insert(words.end(), {kVuLowerNop, kVuUpperNop | kVuEnd, kVuLowerNop, kVuUpperNop});
    GsVu1_Program(0, words.data(), static_cast<u32>(words.size()));
    run(0);
}

class Vu1Interpreter : public testing::Test {
protected:
    // Also called from loops inside tests, wherever a case overwrites what the next one reads.
    void SetUp() override
    {
        vu = Vu1State();
        vu.vf[1] = Vu1Vector{1, -2, 3, 4};
        vu.vf[2] = Vu1Vector{10, 20, 30, 40};
        vu.acc = Vu1Vector{100, 100, 100, 100};
        vu.q = 5;
        vu.i = 7;
        vu.vi[1] = 20;
        vu.vi[2] = 3;
    }
};

TEST_F(Vu1Interpreter, UpperInstructions)
{
    struct Case {
        const char *name;
        u32 code;
        Lanes expected;
    };
    // vf3 = vf1 op vf2
    const Case cases[] = {
        {"ADDy", 0x01, {21, 18, 23, 24}},     {"SUBx", 0x04, {-9, -12, -7, -6}},  {"MADDw", 0x0B, {140, 20, 220, 260}},
        {"MSUBz", 0x0E, {70, 160, 10, -20}},  {"MAXx", 0x10, {10, 10, 10, 10}},   {"MINIx", 0x14, {1, -2, 3, 4}},
        {"MULx", 0x18, {10, -20, 30, 40}},    {"MULq", 0x1C, {5, -10, 15, 20}},   {"MAXi", 0x1D, {7, 7, 7, 7}},
        {"MULi", 0x1E, {7, -14, 21, 28}},     {"MINIi", 0x1F, {1, -2, 3, 4}},     {"ADDq", 0x20, {6, 3, 8, 9}},
        {"MADDq", 0x21, {105, 90, 115, 120}}, {"ADDi", 0x22, {8, 5, 10, 11}},     {"MADDi", 0x23, {107, 86, 121, 128}},
        {"SUBq", 0x24, {-4, -7, -2, -1}},     {"MSUBq", 0x25, {95, 110, 85, 80}}, {"SUBi", 0x26, {-6, -9, -4, -3}},
        {"MSUBi", 0x27, {93, 114, 79, 72}},   {"ADD", 0x28, {11, 18, 33, 44}},    {"MADD", 0x29, {110, 60, 190, 260}},
        {"MUL", 0x2A, {10, -40, 90, 160}},    {"MAX", 0x2B, {10, 20, 30, 40}},    {"SUB", 0x2C, {-9, -22, -27, -36}},
        {"MSUB", 0x2D, {90, 140, 10, -60}},   {"OPMSUB", 0x2E, {160, 70, 80, 0}}, {"MINI", 0x2F, {1, -2, 3, 4}},
    };
    // Letters at the end of a name choose what all lanes use: ADDy adds vf2.y = 20 to each. MADDw
    // computes 100 + vf1 * 40, so x becomes 140 and y 20. OPMSUB subtracts a crossed product: x is
    // 100 - (-2 * 30) = 160.
    for (const Case &c : cases) {
        // OPMSUB doesn't write w. The 0 expected there is this one and not left over from the case
        // before.
        vu.vf[3] = Vu1Vector{};
        runProgram({{kVuLowerNop, vuUpper(c.code, kXyzw, 3, 1, 2)}});
        EXPECT_EQ(lanes(vu.vf[3]), c.expected) << c.name;
    }
}

TEST_F(Vu1Interpreter, UpperInstructionsThatWriteElsewhere)
{
    struct Case {
        const char *name;
        u32 code;
        Lanes accumulator, second; // vf2
    };
    // ABS is the exception here: it writes vf2 and leaves the accumulator at 100. The others do
    // the opposite, so both are compared each time.
    constexpr Lanes kAcc = {100, 100, 100, 100}, kVf2 = {10, 20, 30, 40};
    const Case cases[] = {
        {"ADDAx", 0x00, {11, 8, 13, 14}, kVf2},      {"SUBAx", 0x04, {-9, -12, -7, -6}, kVf2},
        {"MADDAx", 0x08, {110, 80, 130, 140}, kVf2}, {"MSUBAx", 0x0C, {90, 120, 70, 60}, kVf2},
        {"MULAy", 0x19, {20, -40, 60, 80}, kVf2},    {"MULAq", 0x1C, {5, -10, 15, 20}, kVf2},
        {"MULAi", 0x1E, {7, -14, 21, 28}, kVf2},     {"ADDAq", 0x20, {6, 3, 8, 9}, kVf2},
        {"MADDAq", 0x21, {105, 90, 115, 120}, kVf2}, {"ADDAi", 0x22, {8, 5, 10, 11}, kVf2},
        {"MADDAi", 0x23, {107, 86, 121, 128}, kVf2}, {"SUBAq", 0x24, {-4, -7, -2, -1}, kVf2},
        {"SUBAi", 0x26, {-6, -9, -4, -3}, kVf2},     {"ADDA", 0x28, {11, 18, 33, 44}, kVf2},
        {"MADDA", 0x29, {110, 60, 190, 260}, kVf2},  {"MULA", 0x2A, {10, -40, 90, 160}, kVf2},
        {"SUBA", 0x2C, {-9, -22, -27, -36}, kVf2},   {"MSUBA", 0x2D, {90, 140, 10, -60}, kVf2},
        {"OPMULA", 0x2E, {-60, 30, 20, 100}, kVf2},  {"ABS", 0x1D, kAcc, {1, 2, 3, 4}},
    };
    for (const Case &c : cases) {
        // Each case changes the accumulator or vf2, which the next one needs as they were.
        SetUp();
        runProgram({{kVuLowerNop, vuUpperSpecial(c.code, kXyzw, 1, 2)}});
        EXPECT_EQ(lanes(vu.acc), c.accumulator) << c.name;
        EXPECT_EQ(lanes(vu.vf[2]), c.second) << c.name;
    }
}

TEST_F(Vu1Interpreter, NumbersStayFinite)
{
    vu.vf[1] = Vu1Vector{kGreatest, -kGreatest, kGreatest, 1};
    vu.vf[2] = Vu1Vector{kGreatest, kGreatest, 2, 0};
    // The mask leaves out w, which keeps its 0. The other three products are too great for a float
    // and stop at the greatest one.
    runProgram({{kVuLowerNop, vuUpper(0x2A, kXyz, 3, 1, 2)}});
    EXPECT_EQ(lanes(vu.vf[3]), (Lanes{kGreatest, -kGreatest, kGreatest, 0}));
}

TEST_F(Vu1Interpreter, Conversions)
{
    // The first two are beyond 32 bits and stop at the limits. -1.75 is cut to -1; with four
    // fraction bits it is -1.75 * 16 = -28, which converts back without loss.
    vu.vf[1] = Vu1Vector{3e9F, -3e9F, -1.75F, 1.5F};
    runProgram({{kVuLowerNop, vuUpperSpecial(0x14, kXyzw, 1, 3)},   // FTOI0
                {kVuLowerNop, vuUpperSpecial(0x15, kXyzw, 1, 4)},   // FTOI4
                {kVuLowerNop, vuUpperSpecial(0x11, kXyzw, 4, 5)}}); // ITOF4
    // Integers lie in the float registers as bare bits, so they must be reinterpreted and not
    // converted.
    const auto integer = [](u32 reg, u32 lane) { return std::bit_cast<i32>(float{vu.vf[reg][lane]}); };
    EXPECT_EQ(integer(3, 0), std::numeric_limits<i32>::max());
    EXPECT_EQ(integer(3, 1), std::numeric_limits<i32>::min());
    EXPECT_EQ(integer(3, 2), -1);
    EXPECT_EQ(integer(4, 2), -28);
    EXPECT_EQ(vu.vf[5][2], -1.75F);
}

TEST_F(Vu1Interpreter, IntegerInstructions)
{
    struct Case {
        const char *name;
        u32 word;
        u32 reg;
        u16 expected;
    };
    constexpr u32 kToVi3 = 3 << 6;
    // Reads vi1 and vi2 and writes vi3, whose number starts at bit 6.
    const auto registers = [](u32 function) { return vuLower(0x40, 0, 2, 1, 0) | kToVi3 | function; };
    // vi1 = 20, vi2 = 3, vf1 = 1, -2, 3, 4
    const Case cases[] = {
        {"IADD", registers(0x30), 3, 23},
        {"ISUB", registers(0x31), 3, 17},
        {"IAND", registers(0x34), 3, 0},
        {"IOR", registers(0x35), 3, 23},
        {"IADDI", vuLower(0x40, 0, 2, 1, 0) | 0x1E << 6 | 0x32, 2, 18},
        {"IADDIU", vuLower(0x08, 0xF, 2, 1, 1), 2, 0x7800 + 21},
        {"ISUBIU", vuLower(0x09, 0, 2, 1, 21), 2, 0xFFFF},
        {"MTIR", vuLowerSpecial(0x3C, 1, 2, 1), 2, 0},
        {"vi0 stays", vuLower(0x08, 0, 0, 1, 1), 0, 0},
    };
    // IADDI has five signed bits, in which 0x1E is -2: 20 - 2 = 18. IADDIU takes its upper bits
    // from the mask field, so 0xF adds 0x7800. ISUBIU wraps: 20 - 21 gives 0xFFFF. MTIR takes the
    // lower half of 1.0, which is 0.
    for (const Case &c : cases) {
        SetUp();
        runProgram({{c.word}});
        EXPECT_EQ(vu.vi[c.reg], c.expected) << c.name;
    }
    runProgram({{vuLowerSpecial(0x3D, kY, 4, 1)}}); // MFIR
    EXPECT_EQ(std::bit_cast<u32>(float{vu.vf[4][1]}), 20u);
}

TEST_F(Vu1Interpreter, MemoryInstructions)
{
    vu.mem[21] = Vu1Words{1, 2, 3, 0x50004};
    // With vi1 = 20 the first loads read address 21. ILW keeps the lower 16 bits of 0x50004, which
    // is 4, and ISW stores that 4 twice at 22. SQI stores at 20 and then counts up; LQD counts
    // down first and so reads the same place. MR32 moves each lane down by one, and x goes to w.
    runProgram({
        {vuLower(0x00, kXy, 5, 1, 1)},       // LQ.xy vf5, 1(vi1)
        {vuLower(0x04, kW, 3, 1, 1)},        // ILW.w vi3, 1(vi1)
        {vuLower(0x05, kX | kW, 3, 1, 2)},   // ISW.xw vi3, 2(vi1)
        {vuLowerSpecial(0x35, kXyzw, 1, 2)}, // SQI vf2, (vi1++)
        {vuLowerSpecial(0x36, kXyzw, 6, 1)}, // LQD vf6, (--vi1)
        {vuLowerSpecial(0x31, kXyzw, 7, 6)}, // MR32 vf7, vf6
    });
    EXPECT_EQ(std::bit_cast<u32>(float{vu.vf[5][1]}), 2u);
    EXPECT_EQ(vu.vf[5][2], 0);
    EXPECT_EQ(vu.vi[3], 4);
    EXPECT_EQ(vu.mem[22][0] + vu.mem[22][1] + vu.mem[22][3], 8u);
    EXPECT_EQ(vu.vi[1], 20);
    EXPECT_EQ(lanes(vu.vf[7]), (Lanes{20, 30, 40, 10}));
}

// DIV needs seven instructions, in which programs still use the quotient before.
TEST_F(Vu1Interpreter, QuotientsArriveLate)
{
    constexpr u32 kDivide = vuLowerSpecial(0x38, 0, 1, 2); // vf2.x / vf1.x
    // vf0.x is 0, so this simply copies the current quotient.
    const auto addQ = [](u32 to) { return VuInstruction{kVuLowerNop, vuUpper(0x20, kX, to, 0, 0)}; };
    runProgram({{kDivide}, addQ(10), addQ(11), addQ(12), addQ(13), addQ(14), addQ(15), addQ(16)});
    // The six instructions after the division still see the old 5. The seventh gets 10 / 1.
    for (u32 i = 10; i < 16; i++)
        EXPECT_EQ(vu.vf[i][0], 5) << i;
    EXPECT_EQ(vu.vf[16][0], 10);

    vu.q = 5;
    runProgram({{kDivide}, {vuLowerSpecial(0x3B, 0, 0, 0)}, addQ(10)});
    EXPECT_EQ(vu.vf[10][0], 10) << "after WAITQ";
    // Divides vf1.y = -2 by vf0.x = 0, so the sign is negative.
    runProgram({{vuLowerSpecial(0x38, 1, 0, 1)}, {vuLowerSpecial(0x3B, 0, 0, 0)}});
    EXPECT_EQ(vu.q, -kGreatest) << "divided by zero";
}

TEST_F(Vu1Interpreter, ClipFlagsArriveAfterFourInstructions)
{
    // x = 2 is above w and sets bit 0; y = -2 is below -w and sets bit 3.
    vu.vf[1] = Vu1Vector{2, -2, 0, 1};
    const auto test = VuInstruction{vuLower(0x12, 0, 0, 0, 0x3F)}; // FCAND vi1
    // Both tests write vi1, so each result is copied before the next one replaces it.
    const auto keep = [](u32 to) { return VuInstruction{vuLower(0x08, 0, to, 1, 0)}; };
    runProgram({{kVuLowerNop, vuUpperSpecial(0x1F, kXyz, 1, 1)}, test, keep(5), {}, test, keep(6)});
    EXPECT_EQ(vu.vi[5], 0);
    EXPECT_EQ(vu.vi[6], 1);
    EXPECT_EQ(vu.clip, 0b1001u);
}

TEST_F(Vu1Interpreter, BothHalvesReadFirstAndTheUpperOneWins)
{
    // Adding one number to a vector puts it into each lane.
    vu.mem[0] = Vu1Words{} + std::bit_cast<u32>(9.0F);
    runProgram({{vuLower(0x00, kXyzw, 1, 0, 0), vuUpper(0x28, kXy, 1, 1, 1)}}); // LQ vf1 beside ADD.xy vf1, vf1, vf1
    // x and y are the sums of the old values, not of the loaded 9. The lanes that ADD leaves out
    // come from the load.
    EXPECT_EQ(lanes(vu.vf[1]), (Lanes{2, -4, 9, 9}));
}

TEST_F(Vu1Interpreter, AnImmediateReplacesTheLowerHalf)
{
    runProgram({{std::bit_cast<u32>(2.5F), vuUpper(0x1E, kX, 3, 2, 0) | kVuImmediate},
                {std::bit_cast<u32>(3.5F), kVuUpperNop | kVuImmediate}});
    // The multiplication beside the immediate already uses it: 10 * 2.5.
    EXPECT_EQ(vu.vf[3][0], 25);
    EXPECT_EQ(vu.i, 3.5F);
}

TEST_F(Vu1Interpreter, OneInstructionFollowsABranchAndTheEnd)
{
    // Adds 1 to a register, which then shows how often its instruction ran.
    const auto count = [](u32 reg) { return vuLower(0x08, 0, reg, reg, 1); };
    const std::vector<u32> program = vuProgram({
        {vuLower(0x21, 0, 7, 0, 2)},      // 0: BAL vi7, 3
        {count(3)},                       // 1
        {count(4)},                       // 2: jumped over
        {count(5), kVuUpperNop | kVuEnd}, // 3
        {count(6)},                       // 4
        {count(4), kVuUpperNop | kVuEnd}, // 5: where MSCNT goes on
        {},
    });
    GsVu1_Program(0, program.data(), static_cast<u32>(program.size()));
    run(0);
    // The return address is behind the instruction that follows the branch. The target counts from
    // there on too: 1 + 2 = 3.
    EXPECT_EQ(vu.vi[7], 2);
    EXPECT_EQ(vu.vi[3] + vu.vi[5] + vu.vi[6], 3);
    EXPECT_EQ(vu.vi[4], 0);
    EXPECT_EQ(vu.resume, 5);
}

TEST_F(Vu1Interpreter, PacketsMayRunPastTheEndOfMemory)
{
    const auto put = [](u32 address, u64 low, u64 high) {
        vu.mem[address] = Vu1Words{static_cast<u32>(low), static_cast<u32>(low >> 32), static_cast<u32>(high),
                                   static_cast<u32>(high >> 32)};
    };
    // The first packet starts at 1022 without the end bit, 1 << 15, so reading goes on at address
    // 0. The second one has that bit, and the third at 2 must not be touched.
    put(1022, 1ull << 60 | 1, kGsAd);
    put(1023, 0x1234, kGsTexa);
    put(0, 1ull << 60 | 1 << 15 | 1, kGsAd);
    put(1, 0x5678, kGsAlpha_1);
    put(2, 1ull << 60 | 1 << 15 | 1, kGsAd);
    put(3, 0x9999, kGsTexa);
    vu.vi[1] = 1022;
    runProgram({{vuLowerSpecial(0x6C, 0, 0, 1)}});
    EXPECT_EQ(gGs.texa, 0x1234u) << "went past the last packet";
    EXPECT_EQ(gGs.alpha[0], 0x5678u);
}

TEST_F(Vu1Interpreter, UnknownInstructionsAreCountedAndPassedOver)
{
    // Each half has a code that the interpreter doesn't know. The pair after it must still run and
    // set vi5 to 1.
    runProgram({{vuLower(0x17, 0, 1, 1, 0), vuUpper(0x33, kXyzw, 3, 1, 2)}, {vuLower(0x08, 0, 5, 0, 1)}});
    EXPECT_EQ(sUnknown[kUnknownLower][0x17], 1u);
    EXPECT_EQ(sUnknown[kUnknownUpper][0x33], 1u);
    EXPECT_EQ(vu.vi[5], 1);
}

TEST_F(Vu1Interpreter, AnEndlessProgramIsStopped)
{
    const u32 before = vu.counter;
    // The offset counts from the next instruction, so -1 branches to itself. The empty pair runs
    // in between, and the end that runProgram appends is never reached.
    runProgram({{vuLower(0x20, 0, 0, 0, -1)}, {}});
    EXPECT_EQ(vu.counter - before, 4000000u);
}

} // namespace
