/*
 * Steps through a program of the vector unit until its end bit, and hands the packets it builds to
 * the GIF. For each instruction, run() advances the counter, takes over results that have become
 * due, executes both halves and only then moves the program counter. That counter is the clock by
 * which the lower half dates its delayed results. Everything a program leaves behind stays in vu,
 * including the address at which to resume.
 */
#include "gs/vu1/interpreter.h"

#include "gs/gif.h"
#include "gs/vu1/instructions.h"
#include "gs/vu1/statistics.h"

#include <bit>
#include <cstdio>
#include <cstring>

namespace {

constexpr u32 kBudget = 4'000'000; // no program of the game runs that long
constexpr u32 kUpperNop = 0x000002FF;
constexpr u32 kLowerNop = 0x8000033C;
constexpr u32 kEnd = 1u << 30;
constexpr u32 kImmediate = 1u << 31;
constexpr u32 kMemoryBytes = sizeof vu.mem;

// Programs are told apart by size alone. The search stops at the same size, at a free entry or at
// the last entry, which is relabelled for whatever finds no other place.
Vu1ProgramStatistics &statisticsOfProgram()
{
    u32 i = 0;
    while (i < kVu1Programs - 1 && sProg[i].size && sProg[i].size != sProgSize)
        i++;
    sProg[i].size = sProgSize;
    return sProg[i];
}

// The counter may pass its end while a result is on its way.
bool isDue(u32 count)
{
    // The signed difference survives the wrap: for count 2 and counter 0xFFFFFFFF it is -3, so not
    // yet due.
    return static_cast<i32>(vu.counter - count) >= 0;
}

void takeFinishedResults()
{
    // A qReady of 0 means that no result is on its way.
    if (vu.qReady && isDue(vu.qReady)) {
        vu.q = std::bit_cast<float>(vu.qPending);
        vu.qReady = 0;
    }
    // A ring of eight with the oldest first, so when several are due the newest of them remains.
    while (vu.clipCount && isDue(vu.clipQueue[vu.clipHead].readyCount)) {
        vu.clip = vu.clipQueue[vu.clipHead].value;
        vu.clipHead = (vu.clipHead + 1) % 8;
        vu.clipCount--;
    }
}

// Returns the branch target of the lower half, or -1.
i32 execute(u32 lower, u32 upper, u32 pc)
{
    i32 target = -1;
    // The lower word is then a constant and not an instruction. It is set first, so that the upper
    // half beside it can already use it.
    if (upper & kImmediate)
        vu.i = std::bit_cast<float>(lower);
    const bool calculates = upper != kUpperNop;
    const Vu1Write result = calculates ? Vu1_Upper(upper) : Vu1Write{};
    if (!(upper & kImmediate) && lower != kLowerNop)
        target = Vu1_Lower(lower, pc);
    if (calculates)
        Vu1_Write(result.to, result.value, result.mask);
    // Register 0 is constant in both files, but instructions may write to it, so it is restored
    // after each one.
    vu.vf[0] = Vu1Vector{0, 0, 0, 1};
    vu.vi[0] = 0;
    return target;
}

void writeFile(const char *name, const void *data)
{
    std::FILE *file = std::fopen(name, "wb");
    if (!file)
        return;
    std::fwrite(data, 1, kMemoryBytes, file);
    std::fclose(file);
}

void reportEndless(u32 start, u32 pc)
{
    static bool reported;
    if (reported)
        return;
    reported = true;
    writeFile("port/build/vu1_micro", vu.micro);
    writeFile("port/build/vu1_mem", vu.mem);

    std::fprintf(stderr, "vu1: program at %u did not end; pc %u, vi:", start, pc);
    for (const u16 value : vu.vi)
        std::fprintf(stderr, " %04x", value);
    std::fprintf(stderr, "\n  top %u tops %u base %u ofst %u itop %u; code around pc:\n", vu.topsCur, vu.tops, vu.base,
                 vu.offset, vu.itopsCur);
    // Starts at 0 for a small pc, where the subtraction would wrap to a huge address.
    for (u32 address = pc < 24 ? 0 : pc - 24; address < pc + 12 && address < kVu1Instructions; address++)
        std::fprintf(stderr, "  %4u: %08x %08x\n", address, vu.micro[address * 2 + 1], vu.micro[address * 2]);
}

// Quadwords of the packet that a GIF tag begins, the tag included.
u32 packetSize(u64 tag)
{
    const u32 loops = tag & 0x7FFF;
    // A register count of 0 means 16.
    const u32 registers = tag >> 60 ? tag >> 60 : 16;
    // With 3 loops of 5 registers, format 0 takes 15 quadwords and the tag, 16 in all. Format 1
    // packs two registers into a quadword, rounded up, which makes 9. The others count quadwords
    // by loops alone, so 4.
    switch (tag >> 58 & 3) {
    case 0:
        return loops * registers + 1;
    case 1:
        return (loops * registers + 1) / 2 + 1;
    default:
        return loops + 1;
    }
}

} // namespace

void run(u32 start)
{
    Vu1ProgramStatistics &statistics = statisticsOfProgram();
    const u32 kicksBefore = sStatKicks;
    const u32 counterBefore = vu.counter;
    statistics.runs++;
    sStatRuns++;
    vu.vf[0] = Vu1Vector{0, 0, 0, 1};

    u32 pc = start % kVu1Instructions;
    i32 branch = -1; // of the instruction before, whose delay slot this one is
    bool ends = false;
    for (u32 left = kBudget;; left--) {
        if (!left) {
            reportEndless(start, pc);
            break;
        }
        vu.counter++;
        takeFinishedResults();
        const u32 upper = vu.micro[pc * 2 + 1];
        const i32 target = execute(vu.micro[pc * 2], upper, pc);
        // A branch takes effect one instruction late: a branch at 10 to 50 runs 10, 11, 50.
        pc = branch >= 0 ? static_cast<u32>(branch) : (pc + 1) % kVu1Instructions;
        branch = target;
        // Tested before the bit of this instruction is noted, so the one after the end bit still
        // runs. With the bit at 20, 21 is the last and resume becomes 22.
        if (ends)
            break;
        ends = upper & kEnd;
    }

    vu.resume = static_cast<i32>(pc);
    const u32 instructions = vu.counter - counterBefore;
    statistics.instructions += instructions;
    statistics.kicks += sStatKicks - kicksBefore;
    sStatInstr += instructions;
}

// Copies packets up to and including the one whose tag has bit 15 set, then sends them together.
void kick(u32 address)
{
    sStatKicks++;
    // Packets may run past the end of memory, and the GIF wants them in one piece.
    alignas(16) static Vu1Words packets[kVu1Quadwords];
    u32 used = 0;
    bool last = false;
    while (!last) {
        u64 tag;
        std::memcpy(&tag, &vu.mem[address % kVu1Quadwords], sizeof tag);
        last = tag >> 15 & 1;
        const u32 size = packetSize(tag);
        // Keeps the copy inside the buffer and ends a chain without a last packet. Packets already
        // copied are still sent.
        if (used + size > kVu1Quadwords)
            break;
        for (u32 i = 0; i < size; i++)
            packets[used++] = vu.mem[address++ % kVu1Quadwords];
    }
    Gs_Gif(packets, used);
}
