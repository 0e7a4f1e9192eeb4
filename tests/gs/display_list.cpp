/*
 * Builds a DMA list in the static array sList. A writer takes a block from beginBlock, puts its
 * data behind the tag and passes the end to endBlock, which fills in the length and moves next_
 * on. After the last block, end() writes the closing tag, and send() walks the list from its
 * start. The array is shared by all DisplayList objects, so they can't hold different lists at
 * once.
 */
#include "tests/gs/display_list.h"

#include "gs/chain.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

constexpr u64 kDmaCnt = 1ull << 28;
constexpr u64 kDmaEnd = 7ull << 28;
constexpr u32 kVifDirect = 0x50000000;

// Lists hold four-byte addresses, so they lie in the program. A whole frame of the game fits.
constexpr u32 kQuadwords = 0x80000;
alignas(16) u64 sList[kQuadwords * 2];

} // namespace

DisplayList::DisplayList()
{
    clear();
}

void DisplayList::clear()
{
    next_ = sList;
}

// The VIF code goes into the last word of the DMA tag's quadword. Nothing counts as written until
// endBlock moves next_.
u64 *DisplayList::beginBlock(u32 vifCode)
{
    block_ = next_;
    block_[0] = kDmaCnt;
    block_[1] = u64{vifCode} << 32;
    return block_ + 2;
}

void DisplayList::endBlock(u64 *end)
{
    // Pointers count 8 bytes, and the tag itself isn't part of the length: an end 6 past block_
    // gives 6 / 2 - 1 = 2.
    const auto quadwords = static_cast<u64>(end - block_) / 2 - 1;
    // The length has 16 bits in the VIF code. An exactly full array is refused too, as end() needs
    // one more quadword.
    if (quadwords > 0xFFFF || end >= std::end(sList)) {
        std::fprintf(stderr, "the display list doesn't hold %llu quadwords\n",
                     static_cast<unsigned long long>(quadwords));
        std::abort();
    }
    block_[0] |= quadwords;
    // Blocks of vif() have no code here, because their own words hold the codes with their
    // lengths.
    if (block_[1])
        block_[1] |= quadwords << 32;
    next_ = end;
}

void DisplayList::registers(std::initializer_list<GifRegister> registers)
{
    u64 *out = beginBlock(kVifDirect);
    Gif_PutRegisters(&out, true, registers);
    endBlock(out);
}

void DisplayList::packed(u64 prim, std::initializer_list<GsRegister> registers, std::span<const u64> data)
{
    // Two u64 make a quadword, so 12 of them with 3 registers are 2 loops.
    const u64 loops = data.size() / 2 / registers.size();
    // The register count has four bits at the top; 16 registers shift out to 0, which the GIF
    // reads as 16.
    u64 *out = beginBlock(kVifDirect);
    *out++ = u64{registers.size()} << 60 | prim << 47 | 1ull << 46 | 1 << 15 | loops;
    *out = 0;
    u32 shift = 0;
    for (const GsRegister reg : registers) {
        *out |= u64{reg} << shift;
        shift += 4;
    }
    std::memcpy(++out, data.data(), data.size_bytes());
    endBlock(out + data.size());
}

void DisplayList::image(u32 base, u32 width, u32 psm, u32 x, u32 y, u32 columns, u32 rows, std::span<const u32> data)
{
    constexpr u64 kImageFormat = 2ull << 58;
    constexpr u64 kMostLoops = 0x7FFF;
    registers({
        {kGsBitbltbuf, u64{base} << 32 | u64{width} << 48 | u64{psm} << 56},
        {kGsTrxpos, u64{x} << 32 | u64{y} << 48},
        {kGsTrxreg, columns | u64{rows} << 32},
        {kGsTrxdir, 0},
    });
    for (std::size_t sent = 0; sent < data.size();) {
        // Rounds up to whole quadwords: 5 words left take 2 of them, of which 5 words are copied
        // and 3 stay zero. A tag counts at most 0x7FFF loops, so larger pictures continue in
        // further blocks under the same transfer.
        const std::size_t quadwords = std::min((data.size() - sent + 3) / 4, std::size_t{kMostLoops});
        const std::size_t words = std::min(quadwords * 4, data.size() - sent);
        u64 *out = beginBlock(kVifDirect);
        *out++ = kImageFormat | 1 << 15 | quadwords;
        *out++ = 0;
        std::memset(out, 0, quadwords * 16);
        std::memcpy(out, &data[sent], words * 4);
        endBlock(out + quadwords * 2);
        sent += words;
    }
}

void DisplayList::vif(std::initializer_list<u32> words)
{
    vif(std::span(words.begin(), words.size()));
}

void DisplayList::vif(std::span<const u32> words)
{
    u64 *out = beginBlock(0);
    const std::size_t quadwords = (words.size() + 3) / 4;
    // The array may hold an older list; zero words at the end are VIF codes that do nothing.
    std::memset(out, 0, quadwords * 16);
    std::memcpy(out, words.data(), words.size_bytes());
    endBlock(out + quadwords * 2);
}

void DisplayList::end()
{
    // next_ stays where it is, so a block added later replaces this tag.
    next_[0] = kDmaEnd;
    next_[1] = 0;
}

void DisplayList::send() const
{
    Port_GsVif1Chain(address(), 1);
}

u32 DisplayList::address() const
{
    return static_cast<u32>(reinterpret_cast<std::uintptr_t>(sList));
}
