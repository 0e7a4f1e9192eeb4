/*
 * Gives each block of this tick a partner among the blocks of the previous tick, or none. Blocks
 * with the same vertices are paired first; what is left of kFromVuProgram0 is then looked for by
 * where its model stands. Both rounds use hashed lists of the previous blocks, so that only a few
 * candidates are compared, and fall back on a full search just for the nearest model. The results
 * are shared through sInterpPair and sInterpUsed, which the camera's code reads afterwards and
 * partly changes.
 */
#include "gs/interpolation/blocks/matching.h"

#include "gs/interpolation/blocks/traces.h"
#include "gs/interpolation/capture.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

i16 sInterpPair[kMaxVuBlocks];
bool sInterpUsed[kMaxVuBlocks];

namespace {

// Lists of the previous tick's blocks that have a hash in common, in ascending order.
class BlockIndex {
public:
    template <class Bucket>
    void build(Bucket bucketOf)
    {
        // Goes through the blocks from last to first and puts each at the head of its list: 9, 5
        // and 2 in one bucket are read as 2, 5, 9. Equal candidates are thus taken in drawing
        // order. kEnd can't be a block, as numbers stay below 0x8000.
        std::ranges::fill(first_, kEnd);
        for (u32 i = sInterpPrevTick->blockCount; i-- > 0;) {
            u16 &head = first_[bucketOf(i)];
            next_[i] = head;
            head = static_cast<u16>(i);
        }
    }

    u16 first(u32 bucket) const { return first_[bucket]; }
    u16 next(u16 block) const { return next_[block]; }

    static constexpr u16 kEnd = 0xFFFF;
    static constexpr u32 kHashShift = 20; // 4096 buckets

private:
    u16 first_[1 << (32 - kHashShift)];
    u16 next_[kMaxVuBlocks];
};

BlockIndex sBySignature;
BlockIndex sByContent;

u32 signatureBucket(u32 signature)
{
    // The product wraps at 32 bits and its top 12 bits are the bucket.
    return signature * 0x9E3779B1 >> BlockIndex::kHashShift;
}

// Hashes the bits of the model words, not their values, just as Interp_SameModel compares them.
// Two blocks that findInPlace should bring together must land in the same bucket, so anything
// added here must also be equal in every such pair.
u32 contentBucket(const InterpBlock &info, const GsVuBlock &block)
{
    u32 hash = static_cast<u32>(info.program << 6 | info.layer);
    for (u32 i = 0; i + 1 < kModelWords; i++)
        hash = (hash ^ std::bit_cast<u32>(block.word[i])) * 16777619;
    return (hash ^ std::bit_cast<u32>(block.word[kModelWords - 1])) * 0xC25491A3 >> BlockIndex::kHashShift;
}

void pair(u32 block, i32 partner)
{
    sInterpPair[block] = static_cast<i16>(partner);
    if (partner != kNoPartner)
        sInterpUsed[partner] = true;
}

// The same vertices, as near as possible to where they are now.
i32 findBySignature(u32 block)
{
    // The nearest model wins, and the camera decides only between equally near ones. Blocks of
    // kFromVuProgram6 may share a partner; the others need a free one.
    const InterpBlock &info = sInterpTick->blocks[block];
    const float *now = gsVuUni[block].word;
    i32 best = kNoPartner;
    float bestModel = FLT_MAX, bestCamera = FLT_MAX;
    for (u16 i = sBySignature.first(signatureBucket(info.signature)); i != BlockIndex::kEnd; i = sBySignature.next(i)) {
        const InterpBlock &before = sInterpPrevTick->blocks[i];
        const bool free = !sInterpUsed[i] || info.program == kFromVuProgram6;
        if (before.signature != info.signature || before.view != info.view || before.object != info.object || !free)
            continue;
        const float *was = sInterpPrev[i].word;
        // The sum stops once it is above the best so far, so a cut-off value is only ever
        // rejected: with a best of 3.0, a sum of 3.2 after six words ends the comparison.
        const float model = Interp_Difference(now, was, kModelWords, bestModel);
        if (model > bestModel)
            continue;
        const float camera = Interp_Difference(now + kCameraWord, was + kCameraWord, 16);
        if (model == bestModel && camera >= bestCamera)
            continue;
        best = i;
        bestModel = model;
        bestCamera = camera;
    }
    return best;
}

// Takes the first like block with the very same model words. It doesn't ask whether that one is
// used, so a partner can be shared.
i32 findInPlace(u32 block)
{
    const InterpBlock &info = sInterpTick->blocks[block];
    for (u16 i = sByContent.first(contentBucket(info, gsVuUni[block])); i != BlockIndex::kEnd; i = sByContent.next(i)) {
        if (info.isLike(sInterpPrevTick->blocks[i]) && Interp_SameModel(gsVuUni[block], sInterpPrev[i]))
            return i;
    }
    return kNoPartner;
}

// The vertices changed: whatever of its kind is nearest, if it is really near.
i32 findNearby(u32 block)
{
    constexpr float kShare = 0.05f;
    const InterpBlock &info = sInterpTick->blocks[block];
    const float *now = gsVuUni[block].word;
    float size = 0;
    for (u32 i = 0; i < kModelWords; i++)
        size += std::abs(now[i]);
    // A twentieth of the summed model words: a size of 200 allows a difference below 10. The limit
    // then shrinks to each better find, and on a tie the lower number stays.
    float limit = size * kShare;
    i32 best = kNoPartner;
    for (u32 i = 0; i < sInterpPrevTick->blockCount; i++) {
        if (sInterpUsed[i] || !info.isLike(sInterpPrevTick->blocks[i]))
            continue;
        const float distance = Interp_Difference(now, sInterpPrev[i].word, kModelWords, limit);
        if (distance < limit) {
            limit = distance;
            best = static_cast<i32>(i);
        }
    }
    return best;
}

} // namespace

// Compares bits, so 0 and -0 count as different.
bool Interp_SameModel(const GsVuBlock &a, const GsVuBlock &b)
{
    return std::memcmp(a.word, b.word, kModelWords * sizeof(float)) == 0;
}

float Interp_Difference(const float *a, const float *b, u32 count, float limit)
{
    float sum = 0;
    // The limit is checked before each word, so a result above it says only that the difference is
    // larger, not by how much.
    for (u32 i = 0; i < count && sum <= limit; i++)
        sum += std::abs(a[i] - b[i]);
    return sum;
}

void Interp_MatchBlocks()
{
    // Used marks are set by pair and never taken back during matching, so they start clear for
    // each tick.
    std::fill_n(sInterpUsed, sInterpPrevTick->blockCount, false);
    sBySignature.build([](u32 i) { return signatureBucket(sInterpPrevTick->blocks[i].signature); });
    // All blocks go through this round before the second begins; otherwise a merely near block
    // could take the partner of one with the same vertices. A signature of 0 finds nothing in
    // either round.
    for (u32 i = 0; i < sInterpTick->blockCount; i++)
        pair(i, sInterpTick->blocks[i].signature ? findBySignature(i) : kNoPartner);

    sByContent.build([](u32 i) { return contentBucket(sInterpPrevTick->blocks[i], sInterpPrev[i]); });
    for (u32 i = 0; i < sInterpTick->blockCount; i++) {
        const InterpBlock &info = sInterpTick->blocks[i];
        const bool canChange = info.program == kFromVuProgram0;
        if (sInterpPair[i] != kNoPartner || !info.signature || !canChange)
            continue;
        const i32 inPlace = findInPlace(i);
        pair(i, inPlace != kNoPartner ? inPlace : findNearby(i));
    }
    InterpTrace_NoPartners();
}
