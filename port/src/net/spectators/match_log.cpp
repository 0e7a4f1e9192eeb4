/*
 * Holds the match as one growing list of blanks with both sides' pads, and packs stretches of it
 * for sending. Encoding writes only what changed since the blank before, and decoding rebuilds the
 * pads and appends those that the log still lacks. Each stream begins with a full blank, so
 * packets can be repeated or come twice. The check values lie in a table of their own, one place
 * for every kCheckEvery blanks.
 */
#include "net/spectators/match_log.h"

#include "net/match/checks.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

constexpr u32 kMostBlanks = 1'000'000;
// The longest run just fits beside the run bit, as its length less one: 0 to 127.
constexpr u32 kMostInPacket = 512, kLongestRun = 128;

// A stream's entries: a run of the last blank's pads, or one blank with those that have changed.
constexpr u8 kRun = 0x80, kBothPads = 3;

std::vector<MatchBlank> sLog;

// Bit 0 is set when side 0 differs and bit 1 when side 1 does, so 0 means equal and 3 equals
// kBothPads.
u8 compare(const MatchBlank &a, const MatchBlank &b)
{
    const auto differs = [&](i32 side) { return std::memcmp(&a.pads[side], &b.pads[side], sizeof(PadRecord)) != 0; };
    return static_cast<u8>(differs(0) | differs(1) << 1);
}

// Compares with the blank before the run, so blank must be at least 1.
u32 measureRun(u32 blank, u32 end)
{
    u32 length = 0;
    while (length < kLongestRun && blank + length < end && !compare(sLog[blank + length], sLog[blank - 1]))
        length++;
    return length;
}

} // namespace

void MatchLog_Clear()
{
    sLog.clear();
}

u32 MatchLog_Length()
{
    return static_cast<u32>(sLog.size());
}

const MatchBlank &MatchLog_Get(u32 blank)
{
    return sLog[blank];
}

bool MatchLog_Append(const MatchBlank &blank)
{
    if (sLog.size() >= kMostBlanks)
        return false;
    sLog.push_back(blank);
    return true;
}

CodedBlanks MatchLog_Encode(u32 first, u8 *stream)
{
    const u32 end = std::min(MatchLog_Length(), first + kMostInPacket);
    u32 blank = first, length = 0;
    while (blank < end) {
        const u32 run = blank > first ? measureRun(blank, end) : 0;
        const u8 changed = blank > first ? compare(sLog[blank], sLog[blank - 1]) : kBothPads;
        const auto size = static_cast<u32>(1 + std::popcount(changed) * sizeof(PadRecord));
        if (length + (run ? 1 : size) > WatchDataPacket::kMostStream)
            break;
        // A run of 5 becomes 0x84; the decoder takes off the top bit and adds 1 to get 5 again.
        stream[length++] = run ? static_cast<u8>(kRun | (run - 1)) : changed;
        for (i32 side = 0; side < 2 && !run; side++) {
            if (changed >> side & 1) {
                std::memcpy(stream + length, &sLog[blank].pads[side], sizeof(PadRecord));
                length += sizeof(PadRecord);
            }
        }
        blank += std::max(run, 1u);
    }
    return {blank - first, length};
}

void MatchLog_Decode(u32 first, u32 count, std::span<const u8> stream)
{
    MatchBlank now = {};
    const u64 end = u64{first} + count;
    for (u64 blank = first; blank < end && !stream.empty();) {
        const u8 control = stream[0];
        const bool isRun = control & kRun;
        const std::size_t size = isRun ? 1 : 1 + std::popcount(control) * sizeof(PadRecord);
        const bool isFirst = blank == first;
        // Stops at an entry that can't be right or is cut short. Blanks appended before it stay.
        if ((isFirst && control != kBothPads) || control == 0 || (!isRun && control > kBothPads) ||
            size > stream.size())
            return;
        const u8 *pad = &stream[1];
        for (i32 side = 0; side < 2 && !isRun; side++) {
            if (control >> side & 1) {
                std::memcpy(&now.pads[side], pad, sizeof(PadRecord));
                pad += sizeof(PadRecord);
            }
        }
        for (u32 times = isRun ? (control & ~kRun) + 1 : 1; times && blank < end; times--, blank++)
            if (blank == MatchLog_Length() && !MatchLog_Append(now))
                return;
        stream = stream.subspan(size);
    }
}

void NoteTable::keep(u32 blank, u64 check)
{
    if (blank >= kMostBlanks)
        return;
    const u32 place = blank / kCheckEvery;
    // Places skipped by growing stay empty, and find() reports them like those beyond the end.
    if (place >= notes_.size())
        notes_.resize(place + 1);
    notes_[place] = check;
}

std::optional<u64> NoteTable::find(u32 blank) const
{
    const u32 place = blank / kCheckEvery;
    return place < notes_.size() ? notes_[place] : std::nullopt;
}
