// The ground under a projected shadow, as vector unit data: the unit's program 6 finds out where the shadow's picture
// falls on it.
#include "models/shadow.h"
#include "sys/gif.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

// A triangle takes 12 quadwords, so a full batch unpacks 17 x 12 = 204 at once. The UNPACK code
// has 8 bits for that number, so a larger batch has to stay below 256.
constexpr i32 kMostInBatch = 17;
constexpr u32 kTagRet = 0x60000000, kTagEnd = 0x70000000;
constexpr u32 kUnpackToBuffer = 0x6C008000, kMscnt = 0x17000000;

constexpr u32 unpack(u32 quadwords, u32 address)
{
    return kUnpackToBuffer | quadwords << 16 | address;
}

// VIF data, whose codes lie between the quadwords that they bring.
class VifStream {
public:
    explicit VifStream(void *begin) : begin_(static_cast<u32 *>(begin)), at_(begin_) {}

    void word(u32 value) { *at_++ = value; }
    void quadword(u32 x, u32 y, u32 z, u32 w)
    {
        for (const u32 value : {x, y, z, w})
            word(value);
    }
    void vector(Real x, Real y, Real z, Real w) { quadword(x.bits(), y.bits(), z.bits(), w.bits()); }
    void gifTag(u32 loops, u64 prim)
    {
        constexpr u64 kThreeRegisters = 3ull << 60, kPrimInTag = 1ull << 46, kEop = 1 << 15;
        const u64 tag = kThreeRegisters | prim << 47 | kPrimInTag | kEop | loops;
        const u64 registers = Gif_Descriptors({kGsSt, kGsRgbaq, kGsXyzf2});
        quadword(static_cast<u32>(tag), static_cast<u32>(tag >> 32), static_cast<u32>(registers), 0);
    }
    void align()
    {
        while (size() % 4)
            word(0);
    }
    u32 size() const { return static_cast<u32>(at_ - begin_); }

private:
    u32 *begin_;
    u32 *at_;
};

// A little above the ground, which is drawn already. A strip's triangle would also end at the corners marked.
void addTriangle(VifStream *out, const ColTri &triangle, const Vec4 &colour, bool isFirst)
{
    constexpr Real kAbove = 0.02_r;
    const Vec4 &n = triangle.normal;
    for (i32 i = 0; i < 3; i++) {
        const Vec4 &v = triangle.vertex[i];
        // The mark is the integer 1 in the position's last word, not 1.0. Two triangles in a batch
        // get 0 0 0, 1 1 0, so the strip draws at the third and sixth corners; a strip's first two
        // corners end no triangle anyway.
        const bool endsNone = i < 2 && !isFirst;
        out->vector(v.x + kAbove * n.x, v.y + kAbove * n.y, v.z + kAbove * n.z, Real::fromBits(endsNone));
        out->vector(n.x, n.y, n.z, 1.0_r);
        out->vector(colour.x, colour.y, colour.z, colour.w);
        out->vector(0.0_r, 0.0_r, 1.0_r, 0.0_r);
    }
}

void addBatch(VifStream *out, const ColTri *triangles, i32 count, const Vec4 &colour)
{
    constexpr u64 kStrip = 0x5C;
    constexpr u32 kOneRegister = 1u << 28, kEop = 1 << 15;
    out->word(unpack(3, 0));
    out->quadword(kEop | 1, kOneRegister, kGsTex0_1, 0);
    out->quadword(0, 0, 0, 0);
    out->gifTag(static_cast<u32>(count) * 3, kStrip);
    out->word(unpack(static_cast<u32>(count) * 12, 3));
    for (i32 i = 0; i < count; i++)
        addTriangle(out, triangles[i], colour, i == 0);
    out->word(kMscnt);
}

} // namespace

void ObjShadow_BuildPacket(void *packet, i32 count, const ColTri *triangles, const Vec4 *colour)
{
    constexpr u64 kFan = 0x5D;
    VifStream out(packet);
    out.word(kTagRet);
    out.word(0);
    // This code and the word after it fill the upper half of the DMA tag's quadword, so the VIF
    // gets them only when tags are transferred too.
    out.word(unpack(1, 0));
    out.gifTag(0, kFan);
    out.word(kMscnt);
    for (i32 i = 0; i < count; i += kMostInBatch)
        addBatch(&out, triangles + i, std::min(count - i, kMostInBatch), *colour);
    // The tag counts whole quadwords without itself, so the padding has to come before the count,
    // and the end tag after it.
    out.align();
    *static_cast<u32 *>(packet) |= out.size() / 4 - 1;
    out.quadword(kTagEnd, 0, 0, 0);
}

i32 ObjShadow_CalcPacketWords(i32 count)
{
    const i32 batches = (count + kMostInBatch - 1) / kMostInBatch;
    // 8 words of head, 48 for a triangle, and 15 for a batch's two UNPACKs, three quadwords and
    // MSCNT. 20 triangles make 8 + 960 + 30 = 998, rounded up to 1000, plus 4 for the end tag.
    // Keep this in step with ObjShadow_BuildPacket.
    const i32 words = 8 + 48 * count + 15 * batches;
    return (words + 3) / 4 * 4 + 4;
}
