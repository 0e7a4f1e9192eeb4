// Runs the console's own seam routine, read from the player's game program, beside ours and reports what differs.
#include "console/seam.h"
#include "core/environment.h"
#include "core/math/vu0_ops.h"
#include "sys/math/vu0.h"

#include <cstdio>
#include <cstring>
#include <memory>
#include <optional>
#include <span>

namespace {

// Where the routine lies in the console's memory once the program is loaded; findRoutine turns
// this into a place in the file.
constexpr u32 kRoutineAddress = 0x10FFD0;
constexpr i32 kWords = 128;

struct Routine {
    u32 words[kWords];
};

template <class T>
T at(const u8 *data)
{
    // Copying the bytes allows any alignment. They are taken in the host's order, so the file's
    // little-endian fields need a little-endian host.
    T value;
    std::memcpy(&value, data, sizeof(T));
    return value;
}

bool readAt(std::FILE *file, i64 offset, void *buffer, std::size_t size)
{
    return std::fseek(file, offset, SEEK_SET) == 0 && std::fread(buffer, 1, size, file) == size;
}

std::optional<Routine> findRoutine(std::FILE *file)
{
    u8 header[64];
    if (!readAt(file, 0, header, sizeof(header)) || header[0] != 0x7F || header[1] != 'E')
        return {};
    // In the header of a 32-bit ELF file, offset 28 holds the position of the program header table
    // and offset 44 the number of its entries, which are 32 bytes each.
    const u32 table = at<u32>(header + 28);
    const u16 count = at<u16>(header + 44);
    for (u32 i = 0; i < count; i++) {
        u8 segment[32];
        if (!readAt(file, i64{table} + 32 * i, segment, sizeof(segment)))
            return {};
        const u32 offset = at<u32>(segment + 4), address = at<u32>(segment + 8), size = at<u32>(segment + 16);
        // The segment must hold all 512 bytes of the routine, from 0x10FFD0 up to 0x1101D0. The
        // sum is made in 64 bits so that a large size cannot wrap round. The size is the one
        // stored in the file, not the one in memory.
        if (address > kRoutineAddress || u64{address} + size < kRoutineAddress + sizeof(Routine))
            continue;
        Routine routine;
        // The distance from the segment's start is the same in memory and in the file: a segment
        // at address 0x100000 and file offset 0x1000 puts the routine at 0x10FD0.
        if (!readAt(file, i64{offset} + (kRoutineAddress - address), &routine, sizeof(routine)))
            return {};
        return routine;
    }
    return {};
}

std::optional<Routine> readRoutine()
{
    const char *path = Port_GetEnv("KLW_SEAM_CHECK");
    if (!path)
        return {};
    std::optional<Routine> routine;
    // A file that cannot be opened leaves the result empty, just like one without the routine, so
    // both end in the message below.
    if (const std::unique_ptr<std::FILE, int (*)(std::FILE *)> file{std::fopen(path, "rb"), std::fclose})
        routine = findRoutine(file.get());
    if (!routine)
        std::fprintf(stderr, "klw: seam check: cannot read the routine from %s\n", path);
    return routine;
}

// The part of the console's processors that the routine uses.
class Interpreter {
public:
    // The four pointers go into registers 4 to 7, where the MIPS calling convention passes the
    // first arguments. Only a pointer to the words is kept, so the routine must outlive the
    // interpreter.
    Interpreter(const Routine &routine, std::span<void *const, 4> arguments) : words_(routine.words)
    {
        for (u32 i = 0; i < 4; i++)
            registers_[4 + i] = reinterpret_cast<std::uintptr_t>(arguments[i]);
    }

    // False when it met an instruction that it does not know.
    bool run()
    {
        // The limit ends a loop that would otherwise never finish; running into it counts as a
        // failure.
        constexpr i32 kMaxInstructions = 1000;
        i32 position = 0;
        for (i32 i = 0; i < kMaxInstructions; i++) {
            // Positions count words, not bytes. Arriving exactly behind the last word is a normal
            // end, while any other place outside the routine is a failure.
            if (position < 0 || position >= kWords)
                return position == kWords;
            const u32 word = words_[position];
            // A jump to a register ends the run, whichever register it names, but the instruction
            // behind it is still executed first, as on the console.
            if (isJumpBack(word))
                return delaySlot(position + 1);
            // The delay slot runs whether or not the branch is taken. Running it before the
            // comparison changes nothing, because delaySlot admits only an empty instruction or a
            // vector store, and neither writes an integer register.
            if (word >> 26 == kBeq) {
                if (!delaySlot(position + 1))
                    return false;
                const bool taken = registers_[rs(word)] == registers_[rt(word)];
                // The distance counts from the delay slot. At position 10 with an immediate of 3,
                // a taken branch goes to 14 and an untaken one to 12.
                position += taken ? 1 + immediate(word) : 2;
                continue;
            }
            if (!step(word))
                return false;
            position++;
        }
        return false;
    }

private:
    enum Opcode : u32 {
        kSpecial = 0,
        kBeq = 4,
        kAddiu = 9,
        kAndi = 12,
        kOri = 13,
        kLui = 15,
        kCop2 = 18,
        kLqc2 = 54,
        kSqc2 = 62
    };

    static u32 rs(u32 word) { return word >> 21 & 31; }
    static u32 rt(u32 word) { return word >> 16 & 31; }
    static u32 rd(u32 word) { return word >> 11 & 31; }
    static u32 shift(u32 word) { return word >> 6 & 31; }
    static i32 immediate(u32 word) { return static_cast<i16>(word); }
    // 32-bit results are kept sign-extended in the 64-bit registers, so 0x80000000 becomes
    // 0xFFFFFFFF80000000.
    static u64 extended(u32 value) { return static_cast<u64>(i64{static_cast<i32>(value)}); }
    static bool isJumpBack(u32 word) { return word >> 26 == kSpecial && (word & 63) == 8; }

    bool delaySlot(i32 position)
    {
        if (position >= kWords)
            return false;
        const u32 word = words_[position];
        return (word == 0 || word >> 26 == kSqc2) && step(word);
    }

    // Loads and stores work directly on the host's memory, as the base registers start out with
    // the real pointers from the constructor. The immediate is signed, so an offset can also point
    // backwards.
    void *address(u32 word) const
    {
        return reinterpret_cast<void *>(registers_[rs(word)] + static_cast<u64>(i64{immediate(word)}));
    }

    void set(u32 index, u64 value)
    {
        // Register 0 must stay zero. The empty instruction relies on this too: word 0 is decoded
        // as a shift into register 0.
        if (index != 0)
            registers_[index] = value;
    }

    bool step(u32 word)
    {
        const u32 low = static_cast<u32>(registers_[rs(word)]);
        switch (word >> 26) {
        case kSpecial:
            return stepShift(word);
        case kAddiu:
            set(rt(word), extended(low + static_cast<u32>(immediate(word))));
            return true;
        // Unlike the addition, the logical operations take their immediate without a sign.
        case kAndi:
            set(rt(word), registers_[rs(word)] & (word & 0xFFFF));
            return true;
        case kOri:
            set(rt(word), registers_[rs(word)] | (word & 0xFFFF));
            return true;
        case kLui:
            set(rt(word), extended(word << 16));
            return true;
        case kLqc2:
            // Vector register 0 is constant, so a load into it is dropped.
            if (rt(word) != 0)
                std::memcpy(&gRefVu0.vf[rt(word)], address(word), sizeof(Vec4));
            return true;
        case kSqc2:
            std::memcpy(address(word), &gRefVu0.vf[rt(word)], sizeof(Vec4));
            return true;
        case kCop2:
            // Bit 25 separates vector arithmetic from moves between the processors.
            return word >> 25 & 1 ? stepVector(word) : stepMove(word);
        default:
            return false;
        }
    }

    bool stepShift(u32 word)
    {
        switch (word & 63) {
        // The first shift works on 32 bits and extends the sign; the second keeps all 64 bits.
        case 0:
            set(rd(word), extended(static_cast<u32>(registers_[rt(word)]) << shift(word)));
            return true;
        case 0x38:
            set(rd(word), registers_[rt(word)] << shift(word));
            return true;
        default:
            return false;
        }
    }

    // Between the processors' registers.
    bool stepMove(u32 word)
    {
        constexpr u32 kStatus = 16;
        const u64 value = registers_[rt(word)];
        switch (rs(word)) {
        case 2:
            if (rd(word) != kStatus)
                return false;
            set(rt(word), gRefVu0.status);
            return true;
        // One integer register fills the x and y lanes from its lower and upper halves. The z and
        // w lanes become zero, since only 64 bits are kept for each register here.
        case 5:
            if (rd(word) != 0)
                gRefVu0.vf[rd(word)] = {Real::fromBits(static_cast<u32>(value)),
                                        Real::fromBits(static_cast<u32>(value >> 32)), 0.0_r, 0.0_r};
            return true;
        case 6:
            // Numbers below 16 are the vector unit's integer registers, which keep 16 bits. Number
            // 16 is the status, and anything higher is reported as unknown.
            if (rd(word) == kStatus)
                gRefVu0.status = static_cast<u32>(value);
            else if (rd(word) < kStatus)
                gRefVu0.vi[rd(word)] = static_cast<i16>(value);
            return rd(word) <= kStatus;
        default:
            return false;
        }
    }

    bool stepVector(u32 word)
    {
        // The fields sit where the integer instructions have theirs, so their helpers are reused:
        // rd gives the first source and shift the destination. The mask has x as its highest bit,
        // 8, and w as its lowest, 1.
        const u32 mask = word >> 21 & 15, ft = rt(word), fs = rd(word), fd = shift(word), lane = word & 3;
        const u32 function = word & 63;
        if (function >= 60)
            return stepVectorExtended(word);
        // In this group the two lowest bits choose the broadcast lane, so they are masked off to
        // find the operation: 0x1B is the multiplication 0x18 with lane 3, w.
        switch (function & ~3u) {
        case 0x00:
            op_vaddbc(mask, fd, fs, ft, lane);
            return true;
        case 0x08:
            op_vmaddbc(mask, fd, fs, ft, lane);
            return true;
        case 0x18:
            op_vmulbc(mask, fd, fs, ft, lane);
            return true;
        }
        switch (function) {
        case 0x1C:
            op_vmulq(mask, fd, fs);
            return true;
        case 0x28:
            op_vadd(mask, fd, fs, ft);
            return true;
        case 0x2C:
            op_vsub(mask, fd, fs, ft);
            return true;
        default:
            return false;
        }
    }

    bool stepVectorExtended(u32 word)
    {
        const u32 mask = word >> 21 & 15, ft = rt(word), fs = rd(word), lane = word & 3;
        switch (shift(word)) {
        case 2:
            op_vmaddabc(mask, fs, ft, lane);
            return true;
        case 6:
            op_vmulabc(mask, fs, ft, lane);
            return true;
        }
        // The remaining operations are told apart by both fields together: a shift field of 14
        // with low bits 3 gives 59.
        switch (shift(word) << 2 | lane) {
        case 21:
            op_vftoi(mask, ft, fs);
            return true;
        case 47: // waits for the division
        case 59:
            return true;
        case 56: {
            // Each operand has a lane number of its own in the bits that otherwise hold the mask:
            // bits 21 and 22 for the dividend, 23 and 24 for the divisor. The quotient is ready at
            // once, which is why waiting needs no work.
            const Real dividend = (&gRefVu0.vf[fs].x)[word >> 21 & 3], divisor = (&gRefVu0.vf[ft].x)[word >> 23 & 3];
            gRefVu0.q = Real::fromBits(RefVu0_DivBits(dividend.bits(), divisor.bits()));
            return true;
        }
        case 61:
            op_vmfir(mask, ft, fs);
            return true;
        default:
            return false;
        }
    }

    const u32 *words_;
    u64 registers_[32] = {};
};

// Everything that the routine may change.
struct Outputs {
    // Copies the global vector unit along with both structures, so it must be built at the moment
    // whose state is wanted.
    Outputs(const SeamVertex &vertex, const SeamMatrices &matrices) : state(gRefVu0), vertex(vertex), matrices(matrices)
    {
    }

    void restore(SeamVertex *toVertex, SeamMatrices *toMatrices) const
    {
        gRefVu0 = state;
        *toVertex = vertex;
        *toMatrices = matrices;
    }

    bool equals(const Outputs &other) const
    {
        // Only the part of the state in front of memory is compared. The comparison is by bytes,
        // so even 0 and -0 count as different.
        constexpr std::size_t kRegisters = offsetof(Vu0State, memory);
        return std::memcmp(&state, &other.state, kRegisters) == 0 &&
               std::memcmp(&vertex, &other.vertex, sizeof(vertex)) == 0 &&
               std::memcmp(&matrices, &other.matrices, sizeof(matrices)) == 0;
    }

    Vu0State state;
    SeamVertex vertex;
    SeamMatrices matrices;
};

void check(const Routine &routine, SeamVertex *vertex, SeamMatrices *matrices, const SeamBones *bones,
           const SeamJoints *joints)
{
    constexpr u32 kReported = 5, kSummaryInterval = 20000;
    static u32 calls, different;

    const Outputs before(*vertex, *matrices);
    seam_c(vertex, matrices, bones, joints);
    const Outputs ours(*vertex, *matrices);
    // Both versions must start from the same state, and seam_c has already changed the structures
    // and the vector unit. The interpreter runs second, so its results are the ones that the
    // caller gets.
    before.restore(vertex, matrices);
    void *const arguments[4] = {vertex, matrices, const_cast<SeamBones *>(bones), const_cast<SeamJoints *>(joints)};
    const bool known = Interpreter(routine, arguments).run();

    calls++;
    // An unknown instruction counts as a difference without comparing the outputs.
    if (!known || !ours.equals(Outputs(*vertex, *matrices))) {
        different++;
        if (different <= kReported)
            std::fprintf(stderr, "klw: seam check: call %u differs (%s)\n", calls,
                         known ? "outputs" : "the interpreter met an instruction it does not know");
    }
    // The summary after the first call shows early that the check is running; later ones come
    // every 20000 calls.
    if (calls == 1 || calls % kSummaryInterval == 0)
        std::fprintf(stderr,
                     "klw: seam check: %u vertices through the original instructions and the C version, %u differ\n",
                     calls, different);
}

} // namespace

void ObjSeam_TransformVtx(SeamVertex *vertex, SeamMatrices *matrices, const SeamBones *bones, const SeamJoints *joints)
{
    // The file is read once, on the first call. If the variable is unset or the reading fails,
    // this stays empty and each call goes straight to seam_c.
    static const std::optional<Routine> routine = readRoutine();
    if (routine)
        check(*routine, vertex, matrices, bones, joints);
    else
        seam_c(vertex, matrices, bones, joints);
}
