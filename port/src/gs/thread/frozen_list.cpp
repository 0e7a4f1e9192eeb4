/*
 * Copies the blocks of a chain into one array and replays them from there. FrozenList_Take lets
 * walk_chain call addBlock, which stores a head and the data behind it; FrozenList_Draw steps from
 * head to head. Nothing here locks the array, so taking and drawing must not overlap.
 */
#include "gs/thread/frozen_list.h"

#include "gs/chain.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

// Eight words long, so that the data behind it lies as the game's own does.
struct BlockHead {
    u32 quadwords;
    i32 tagTransfer;
    u32 unused[2];
    u32 tag[4];
};
constexpr u32 kHeadWords = sizeof(BlockHead) / 4;
constexpr u32 kFirstSize = 1048576;
constexpr u32 kLargestSize = kFirstSize << 8; // only a list that runs in circles gets there

// In words. The list keeps its memory from frame to frame.
u32 *sFrozen;
u32 sFrozenSize;
u32 sFrozenUsed;
bool sFrozenCut;

// Doubles the size until the words fit. The memory may move, so places are kept as indices, not
// pointers. When it fails the old array is still intact.
bool makeRoom(u32 words)
{
    u32 size = std::max(sFrozenSize, kFirstSize);
    while (size - sFrozenUsed < words)
        size *= 2;
    if (size == sFrozenSize)
        return true;
    if (size > kLargestSize)
        return false;
    void *grown = std::realloc(sFrozen, size_t{size} * 4);
    if (!grown)
        return false;
    sFrozen = static_cast<u32 *>(grown);
    sFrozenSize = size;
    return true;
}

void addBlock(const u32 *tag, const u32 *data, u32 quadwords, i32 tagTransfer)
{
    // After one failure later blocks are dropped even if they would fit, so that what is drawn is
    // an unbroken beginning of the list.
    if (sFrozenCut)
        return;
    const u32 dataWords = quadwords * 4;
    if (!makeRoom(kHeadWords + dataWords)) {
        std::fputs("klw: no memory for the whole display list: the rest of the picture is left out\n", stderr);
        sFrozenCut = true;
        return;
    }
    BlockHead head = {quadwords, tagTransfer, {}, {}};
    std::memcpy(head.tag, tag, sizeof(head.tag));
    std::memcpy(sFrozen + sFrozenUsed, &head, sizeof(head));
    std::memcpy(sFrozen + sFrozenUsed + kHeadWords, data, size_t{dataWords} * 4);
    sFrozenUsed += kHeadWords + dataWords;
}

} // namespace

void FrozenList_Take(u32 tagAddress, i32 tagTransfer)
{
    sFrozenUsed = 0;
    sFrozenCut = false;
    walk_chain(tagAddress, tagTransfer, addBlock);
}

void FrozenList_Draw()
{
    for (u32 place = 0; place < sFrozenUsed;) {
        const auto *head = reinterpret_cast<const BlockHead *>(sFrozen + place);
        chain_block(head->tag, sFrozen + place + kHeadWords, head->quadwords, head->tagTransfer);
        place += kHeadWords + head->quadwords * 4;
    }
}
