/*
 * Hashes each block of a display list twice, at the hand-over and after drawing, and prints where
 * the two differ. Both calls do nothing unless KLW_GS_RACE is set. RaceCheck_Drawn compares with
 * whatever the last hand-over recorded, so the two must be called in turn for the same list.
 */
#include "gs/thread/race_check.h"

#include "core/environment.h"
#include "core/fnv_hash.h"
#include "gs/chain.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr u32 kMaxBlocks = 8192;
constexpr u32 kMaxLines = 6;

struct Block {
    u32 tagAddress;
    u32 dataAddress;
    u32 quadwords;
    u32 id;
    u64 hash;
};

struct Record {
    Block blocks[kMaxBlocks];
    u32 count;
};
Record sRace[2]; // when handed over, after drawing

// Keeps the low 32 bits.
u32 addressOf(const u32 *pointer)
{
    return static_cast<u32>(reinterpret_cast<std::uintptr_t>(pointer));
}

u64 hash(u64 value, const u32 *words, u32 count)
{
    for (u32 i = 0; i < count; i++)
        value = FnvHash_Add(value, words[i]);
    return value;
}

// The slot is a template argument, because the callback gets nothing that says which record to
// fill.
template <i32 kSlot>
void addBlock(const u32 *tag, const u32 *data, u32 quadwords, i32)
{
    Record &record = sRace[kSlot];
    // Blocks past the limit go unchecked, and the count stays at 8192.
    if (record.count == kMaxBlocks)
        return;
    // The tag's four words go in before the data, so a changed tag shows up too.
    const u64 content = hash(hash(0x14650FB0739D0383, tag, 4), data, quadwords * 4);
    record.blocks[record.count++] = {addressOf(tag), addressOf(data), quadwords, tag[0] >> 28 & 7, content};
}

void compare()
{
    const u32 frame = gGsFrame;
    const Record &before = sRace[0], &after = sRace[1];
    if (before.count != after.count)
        std::fprintf(stderr, "race: frame %u: the list had %u blocks when handed over and %u after drawing\n", frame,
                     before.count, after.count);
    u32 lines = 0;
    // Blocks are matched by position: one more in the middle makes those after it differ, hence
    // the limit of six lines.
    for (u32 i = 0; i < std::min(before.count, after.count) && lines < kMaxLines; i++) {
        const Block &block = before.blocks[i];
        if (block.hash == after.blocks[i].hash && block.tagAddress == after.blocks[i].tagAddress)
            continue;
        lines++;
        std::fprintf(stderr,
                     "race: frame %u: block %u of %u changed while drawn: tag at %08x id %u, %u quadwords of data at "
                     "%08x\n",
                     frame, i, before.count, block.tagAddress, block.id, block.quadwords, block.dataAddress);
    }
}

} // namespace

void RaceCheck_HandOver(u32 tagAddress, i32 tagTransfer)
{
    if (!Port_GetEnv("KLW_GS_RACE"))
        return;
    sRace[0].count = 0;
    walk_chain(tagAddress, tagTransfer, addBlock<0>);
}

void RaceCheck_Drawn(u32 tagAddress, i32 tagTransfer)
{
    if (!Port_GetEnv("KLW_GS_RACE"))
        return;
    sRace[1].count = 0;
    walk_chain(tagAddress, tagTransfer, addBlock<1>);
    compare();
}
