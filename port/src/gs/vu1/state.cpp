/*
 * Holds the state of VU1 and carries out the VIF1 commands that fill it. The setters store
 * registers that GsVu1_Unpack reads later, so they must come before the data they are meant for.
 * Unpacking copies whole vectors where neither mask, mode nor cycle interferes, and otherwise
 * reads value by value through UnpackData and stores through writeVector. Quadword addresses wrap
 * at the end of memory on both ways.
 */
#include "gs/vu1/state.h"

#include <algorithm>
#include <cstring>

Vu1State vu;
u32 sProgSize;

namespace {

// Allocated when the state is first kept, then overwritten by each later keep.
Vu1State *sKeptVu;

// vn and vl of the command, and what else it says.
struct UnpackFormat {
    // A cmd of 0x6C has 3 in bits 2 and 3 and 0 in bits 0 and 1: four components of 32 bits,
    // unmasked. Bit 14 of imm means unsigned.
    explicit UnpackFormat(u32 cmd, u32 imm)
        : components((cmd >> 2 & 3) + 1), size(cmd & 3), masked(cmd >> 4 & 1), isSigned(!(imm >> 14 & 1))
    {
    }

    bool is5Bits() const { return size == 3; }
    u32 bits() const { return is5Bits() ? 16 : 32 >> size; } // of a component; 5-bit vectors are one value

    u32 components;
    u32 size;
    bool masked;
    bool isSigned;
};

// Reads one value after the other. Data that was not sent reads as 0.
class UnpackData {
public:
    UnpackData(const u32 *words, u32 count) : words_(words), bits_(count * 32) {}

    u32 next(u32 bits, bool isSigned)
    {
        // The value is shifted to the top of the word and back down, which cuts off its neighbours
        // and extends the sign. The second byte of 0x0000FF00 gives 0xFFFFFFFF signed and 0xFF
        // unsigned. A value must not cross a word, which holds as one unpack reads a single width
        // of 8, 16 or 32 bits.
        const u32 at = position_;
        position_ += bits;
        if (position_ > bits_)
            return 0;
        const u32 raised = words_[at / 32] << (32 - bits - at % 32);
        return isSigned ? static_cast<u32>(static_cast<i32>(raised) >> (32 - bits)) : raised >> (32 - bits);
    }

private:
    const u32 *words_;
    u32 bits_;
    u32 position_ = 0;
};

Vu1Words readVector(const UnpackFormat &format, UnpackData &data)
{
    if (format.is5Bits()) {
        const u32 value = data.next(16, false);
        // The value 0xFFFF becomes 248, 248, 248, 128.
        return Vu1Words{(value & 31) << 3, (value >> 5 & 31) << 3, (value >> 10 & 31) << 3, value >> 15 << 7};
    }
    // A single component is spread over all four lanes, while formats of two or three leave the
    // others 0.
    if (format.components == 1) {
        const u32 value = data.next(format.bits(), format.isSigned);
        return Vu1Words{} + value;
    }
    Vu1Words vector{};
    for (u32 i = 0; i < format.components; i++)
        vector[i] = data.next(format.bits(), format.isSigned);
    return vector;
}

// One quadword of memory after the write mask and the mode have had their say.
void writeVector(const Vu1Words &vector, bool masked, u32 cycle, Vu1Words *to)
{
    enum { kData, kRow, kCol, kKeep };
    // These apply only to lanes whose choice is kData. kAccumulate also changes vu.row: from a row
    // of 0, the values 1, 2, 3 are stored as 1, 3, 6. Mode 3 writes like kPlain.
    enum { kPlain, kAddRow, kAccumulate };
    const u32 column = std::min(cycle, 3u);
    for (u32 i = 0; i < 4; i++) {
        // Each cycle has 8 bits of the mask, 2 per lane: lane 2 of cycle 1 reads bits 12 and 13.
        // Cycles after the fourth share the last column.
        const u32 choice = masked ? vu.mask >> (column * 8 + i * 2) & 3 : u32{kData};
        if (choice == kRow)
            (*to)[i] = vu.row[i];
        else if (choice == kCol)
            (*to)[i] = vu.col[column];
        else if (choice == kKeep)
            continue;
        else if (vu.mode == kAddRow)
            (*to)[i] = vector[i] + vu.row[i];
        else if (vu.mode == kAccumulate)
            (*to)[i] = vu.row[i] += vector[i];
        else
            (*to)[i] = vector[i];
    }
}

void copyQuadwords(u32 address, const u32 *data, u32 count)
{
    address %= kVu1Quadwords;
    // Six quadwords for address 1020 are split into four there and two at 0. As count is at most
    // 256, one wrap is enough.
    const u32 beforeWrap = std::min(count, kVu1Quadwords - address);
    std::memcpy(&vu.mem[address], data, beforeWrap * 16);
    std::memcpy(&vu.mem[0], data + beforeWrap * 4, (count - beforeWrap) * 16);
}

template <class Value>
void copyVectors(u32 address, const void *data, u32 components, u32 count)
{
    const auto *values = static_cast<const Value *>(data);
    for (u32 i = 0; i < count; i++, values += components) {
        Vu1Words vector{};
        for (u32 k = 0; k < components; k++)
            vector[k] = static_cast<u32>(values[k]);
        vu.mem[(address + i) % kVu1Quadwords] = vector;
    }
}

void copyData(const UnpackFormat &format, u32 address, const u32 *data, u32 count)
{
    // Only formats with two to four components and no 5-bit vectors come here, so the last two
    // branches are 8-bit data.
    if (format.size == 0 && format.components == 4)
        copyQuadwords(address, data, count);
    else if (format.size == 0)
        copyVectors<u32>(address, data, format.components, count);
    else if (format.size == 1 && format.isSigned)
        copyVectors<i16>(address, data, format.components, count);
    else if (format.size == 1)
        copyVectors<u16>(address, data, format.components, count);
    else if (format.isSigned)
        copyVectors<i8>(address, data, format.components, count);
    else
        copyVectors<u8>(address, data, format.components, count);
}

} // namespace

void GsVu1_SetCycle(u32 cl, u32 wl)
{
    vu.cl = cl;
    vu.wl = wl;
}

void GsVu1_SetBase(u32 value)
{
    vu.base = value & 0x3FF;
}

void GsVu1_SetOffset(u32 value)
{
    vu.offset = value & 0x3FF;
    // Filling starts over with the first buffer. Base must be set before, as tops takes its value
    // here.
    vu.dbf = 0;
    vu.tops = vu.base;
}

void GsVu1_SetItop(u32 value)
{
    vu.itop = value & 0x3FF;
}

void GsVu1_SetMode(u32 value)
{
    vu.mode = value & 3;
}

void GsVu1_SetMask(u32 mask)
{
    vu.mask = mask;
}

void GsVu1_SetRow(const u32 *words)
{
    std::memcpy(vu.row, words, sizeof vu.row);
}

void GsVu1_SetCol(const u32 *words)
{
    std::memcpy(vu.col, words, sizeof vu.col);
}

void GsVu1_Program(u32 address, const u32 *words, u32 count)
{
    for (u32 i = 0; i < count; i++)
        vu.micro[(address * 2 + i) % (kVu1Instructions * 2)] = words[i];
    // A load at address 0 begins a new program and others add to it: 256 instructions at 0 and 143
    // at 256 make 399.
    sProgSize = (address ? sProgSize : 0) + count / 2;
}

u32 GsVu1_UnpackWords(u32 cmd, u32 num)
{
    const UnpackFormat format(cmd, 0);
    const u32 vectorBits = format.is5Bits() ? 16 : format.bits() * format.components;
    u32 vectors = num ? num : 256;
    // With cl 1, wl 4 and 10 vectors to write, 1 * 2 + min(1, 2) = 3 are sent.
    if (vu.cl < vu.wl) // the rest of each cycle is filled without data
        vectors = vu.cl * (vectors / vu.wl) + std::min(vu.cl, vectors % vu.wl);
    // Data is padded to whole words.
    return (vectors * vectorBits + 31) / 32;
}

void GsVu1_Unpack(u32 cmd, u32 num, u32 imm, const u32 *data)
{
    const UnpackFormat format(cmd, imm);
    const bool relative = imm >> 15 & 1;
    // A length of 0 counts as 1 here but not in GsVu1_UnpackWords. With cl 0 and wl 1 that finds
    // no data, so the short way below also demands vu.cl >= vu.wl, and the loop reads zeros.
    const u32 cycleLength = vu.cl ? vu.cl : 1;
    const u32 writeLength = vu.wl ? vu.wl : 1;
    const u32 count = num ? num : 256;
    u32 address = (imm & 0x3FF) + (relative ? vu.tops : 0);

    // Most of the game's data is copied as it comes.
    const bool plain = !format.masked && !vu.mode && cycleLength == writeLength && vu.cl >= vu.wl;
    if (plain && format.components > 1 && !format.is5Bits())
        return copyData(format, address, data, count);

    UnpackData source(data, GsVu1_UnpackWords(cmd, num));
    for (u32 i = 0, cycle = 0; i < count; i++) {
        // With cl 1 and wl 4, cycles 1 to 3 take nothing from the source; the mask or the mode can
        // still bring in the row.
        const bool fills = cycle >= cycleLength && cycleLength < writeLength;
        const Vu1Words vector = fills ? Vu1Words{} : readVector(format, source);
        writeVector(vector, format.masked, cycle, &vu.mem[address++ % kVu1Quadwords]);
        // With cl 4 and wl 1, three quadwords are skipped after each one written.
        if (++cycle == writeLength) {
            cycle = 0;
            address += cycleLength > writeLength ? cycleLength - writeLength : 0;
        }
    }
}

void GsVu1_StateKeep(i32 restore)
{
    // Restoring before anything was kept changes nothing.
    if (!restore) {
        if (!sKeptVu)
            sKeptVu = new Vu1State;
        *sKeptVu = vu;
    } else if (sKeptVu) {
        vu = *sKeptVu;
    }
}
