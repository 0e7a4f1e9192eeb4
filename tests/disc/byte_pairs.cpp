/*
 * Packs bytes by replacing frequent pairs with byte values that the block doesn't use, again and
 * again, so that a code can stand for a pair of codes. The data begin with two 32-bit sizes,
 * unpacked and packed, the latter without these eight bytes. Then come blocks: a table of the
 * pairs, a 16-bit count with its high byte first, and the codes. The packers share packBlocks and
 * differ in how they choose pairs, except packAsItIs, which writes its blocks directly; unpack
 * reads them all.
 */
#include "tests/disc/byte_pairs.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

// A short block leaves more byte values unused, and the packed length has to fit in the 16-bit
// count.
constexpr std::size_t kBlockSize = 5000;

// A pair that occurs less often costs more in the table than it saves.
constexpr u32 kWorthwhile = 4;

// A code whose left half is itself stands for its own byte, and its right half means nothing.
// Packing can't make such a pair by accident, since a new code doesn't occur in the bytes it
// replaces.
struct Block {
    std::vector<u8> bytes;
    std::array<u8, 256> left;
    std::array<u8, 256> right;

    bool isLiteral(i32 code) const { return left[code] == code; }
};

class PairCounts {
public:
    // The first of the most frequent pairs; -1 when none is worthwhile.
    i32 findMostFrequent(const std::vector<u8> &bytes)
    {
        i32 best = -1;
        u32 most = kWorthwhile - 1;
        // Overlapping pairs count too: four equal bytes make three pairs, though only two can be
        // replaced. Ties go to the lower pair.
        for (std::size_t i = 0; i + 1 < bytes.size(); i++) {
            const i32 pair = pairAt(bytes, i);
            const u32 count = ++counts_[pair];
            if (count > most || (count == most && pair < best)) {
                best = pair;
                most = count;
            }
        }
        // Clears just the entries touched above, which is cheaper than all 65536. The next call
        // relies on finding zeros.
        for (std::size_t i = 0; i + 1 < bytes.size(); i++)
            counts_[pairAt(bytes, i)] = 0;
        return best;
    }

private:
    static i32 pairAt(const std::vector<u8> &bytes, std::size_t i) { return bytes[i] << 8 | bytes[i + 1]; }

    std::vector<u32> counts_ = std::vector<u32>(0x10000);
};

void replacePair(Block *block, i32 pair, i32 code)
{
    block->left[code] = static_cast<u8>(pair >> 8);
    block->right[code] = static_cast<u8>(pair);

    std::vector<u8> shorter;
    for (std::size_t i = 0; i < block->bytes.size(); i++) {
        // Goes from left to right without overlap: of three equal bytes, the first two become the
        // code and the third stays.
        const bool found = i + 1 < block->bytes.size() && block->bytes[i] == block->left[code] &&
                           block->bytes[i + 1] == block->right[code];
        shorter.push_back(found ? static_cast<u8>(code) : block->bytes[i]);
        i += found;
    }
    block->bytes = std::move(shorter);
}

std::array<u32, 256> countBytes(const Block &block)
{
    std::array<u32, 256> counts = {};
    for (const u8 byte : block.bytes)
        counts[byte]++;
    return counts;
}

void replacePairs(Block *block)
{
    // Counted once, before any replacement. A byte value that vanishes later must not become a
    // code, because pairs in the table still refer to it as a literal.
    const std::array<u32, 256> bytes = countBytes(*block);
    PairCounts counts;
    for (i32 code = 0; code < 256; code++) {
        if (bytes[code])
            continue;
        const i32 pair = counts.findMostFrequent(block->bytes);
        if (pair < 0)
            return;
        replacePair(block, pair, code);
    }
}

// Only runs of the most frequent byte: pairs of it, pairs of these, and so on.
void replaceRuns(Block *block)
{
    constexpr i32 kMostPairs = 10;
    const std::array<u32, 256> bytes = countBytes(*block);
    i32 last = static_cast<i32>(std::ranges::max_element(bytes) - bytes.begin());
    for (i32 code = 0, pairs = 0; code < 256 && pairs < kMostPairs; code++) {
        if (bytes[code])
            continue;
        // Each code doubles the one before: the first stands for 2 bytes, the second for 4, the
        // tenth for 1024. Nothing is counted again, which saves the time.
        replacePair(block, last << 8 | last, code);
        last = code;
        pairs++;
    }
}

class PackedBytes {
public:
    explicit PackedBytes(std::span<const u8> bytes) : bytes_(bytes) {}

    bool isEmpty() const { return next_ == bytes_.size(); }
    u8 next() { return bytes_[next_++]; }
    // next doesn't check, so callers ask here first.
    bool has(std::size_t count) const { return bytes_.size() - next_ >= count; }

private:
    std::span<const u8> bytes_;
    std::size_t next_ = 0;
};

bool readTable(PackedBytes *in, Block *block)
{
    for (i32 code = 0; code < 256; code++)
        block->left[code] = static_cast<u8>(code);
    for (i32 code = 0; code < 256;) {
        if (!in->has(1))
            return false;
        // A byte up to 127 announces one entry more than its value. A higher one skips codes,
        // which stay literal, and then announces a single entry: 130 skips three. A skip to the
        // end of the table leaves no entry.
        i32 count = in->next() + 1;
        if (count > 128) {
            code += count - 128;
            count = code < 256;
        }
        for (; count > 0; count--, code++) {
            if (code > 255 || !in->has(2))
                return false;
            block->left[code] = in->next();
            if (!block->isLiteral(code))
                block->right[code] = in->next();
        }
    }
    return true;
}

// Other data can look as if they were packed, with pairs that contain themselves.
bool expand(const Block &block, u8 code, i32 mostLevels, Bytes *out)
{
    if (block.isLiteral(code)) {
        out->put(code);
        return true;
    }
    // The limit stops pairs that lead back to themselves. A table without such loops needs at most
    // 255 levels, as no path can meet a code twice.
    return mostLevels > 0 && expand(block, block.left[code], mostLevels - 1, out) &&
           expand(block, block.right[code], mostLevels - 1, out);
}

void writeEntry(const Block &block, i32 code, std::vector<u8> *out)
{
    out->push_back(block.left[code]);
    if (!block.isLiteral(code))
        out->push_back(block.right[code]);
}

void writeTable(const Block &block, std::vector<u8> *out)
{
    for (i32 code = 0; code < 256;) {
        const bool literal = block.isLiteral(code);
        i32 end = code;
        while (end < 256 && end - code < 128 && block.isLiteral(end) == literal)
            end++;
        // A run of n literals is written as 127 + n, a run of n pairs as n - 1; with at most 128
        // to a run, both fit in a byte.
        out->push_back(static_cast<u8>(end - code + (literal ? 127 : -1)));
        // The reader expects one entry right after a skip, so the next code is written without a
        // count of its own. If the run ended at its limit of 128, that entry may be a literal too.
        if (literal) {
            code = end;
            end = std::min(end + 1, 256);
        }
        for (; code < end; code++)
            writeEntry(block, code, out);
    }
}

std::vector<u8> packBlocks(std::span<const u8> data, void (*replace)(Block *block))
{
    // Leaves room for the sizes, since the packed one is known only at the end.
    std::vector<u8> out(8);
    for (std::size_t start = 0; start < data.size(); start += kBlockSize) {
        const std::span<const u8> part = data.subspan(start, std::min(kBlockSize, data.size() - start));
        Block block = {{part.begin(), part.end()}, {}, {}};
        for (i32 code = 0; code < 256; code++)
            block.left[code] = static_cast<u8>(code);
        replace(&block);
        writeTable(block, &out);
        out.push_back(static_cast<u8>(block.bytes.size() >> 8));
        out.push_back(static_cast<u8>(block.bytes.size()));
        out.insert(out.end(), block.bytes.begin(), block.bytes.end());
    }
    const u32 sizes[] = {static_cast<u32>(data.size()), static_cast<u32>(out.size() - 8)};
    std::memcpy(out.data(), sizes, sizeof sizes);
    return out;
}

Bytes packWith(const Bytes &file, void (*replace)(Block *block))
{
    const std::vector<u8> packed = packBlocks({file.data(), file.size()}, replace);
    return Bytes().add(packed.data(), packed.size());
}

} // namespace

std::vector<u8> packBytePairs(std::span<const u8> data)
{
    return packBlocks(data, replacePairs);
}

Bytes pack(const Bytes &file)
{
    return packWith(file, replacePairs);
}

Bytes packRuns(const Bytes &file)
{
    return packWith(file, replaceRuns);
}

Bytes packAsItIs(const Bytes &file)
{
    constexpr std::size_t kLongestBlock = 0xFFFF;
    Bytes packed;
    packed.u32s({file.size(), 0});
    for (std::size_t at = 0; at < file.size(); at += kLongestBlock) {
        const std::size_t size = std::min(kLongestBlock, file.size() - at);
        // A table of literals only: 0xFF skips 128 codes, 0x80 is the entry of code 128 as itself,
        // and 0xFE skips the other 127. The block's length follows.
        packed.u8s({0xFF, 0x80, 0xFE, static_cast<int>(size >> 8), static_cast<int>(size & 0xFF)});
        packed.add(file.data() + at, size);
    }
    return packed.set(4, packed.size() - 8);
}

std::optional<Bytes> unpack(std::span<const u8> packed)
{
    u32 sizes[2] = {};
    if (packed.size() > sizeof sizes)
        std::memcpy(sizes, packed.data(), sizeof sizes);
    // With eight bytes or fewer the sizes stay 0 and the first test ends it, so the subtraction
    // can't wrap around.
    if (sizes[1] == 0 || sizes[1] > packed.size() - sizeof sizes)
        return {};
    PackedBytes in(packed.subspan(sizeof sizes, sizes[1]));
    Bytes out;
    while (!in.isEmpty()) {
        Block block = {};
        if (!readTable(&in, &block) || !in.has(2))
            return {};
        // Two declarators, so that the high byte is surely read first; within one expression the
        // order of the calls would be open.
        const u32 high = in.next(), count = high << 8 | in.next();
        if (!in.has(count))
            return {};
        for (u32 i = 0; i < count; i++) {
            if (out.size() >= sizes[0] || !expand(block, in.next(), 255, &out))
                return {};
        }
    }
    // The last code can expand past the announced size, so the total is compared once more.
    return out.size() == sizes[0] ? std::optional(out) : std::nullopt;
}
