// A match as those who watch it get it: both pads of each blank, and every 32 blanks a check value of the game's state.
#pragma once

#include "net/spectators/packets.h"

#include <optional>
#include <span>
#include <vector>

struct MatchBlank {
    PadRecord pads[2];
};

void MatchLog_Clear();
u32 MatchLog_Length();
const MatchBlank &MatchLog_Get(u32 blank);
bool MatchLog_Append(const MatchBlank &blank); // false when it is full

// As many blanks from the first on as a packet holds: runs of the same pads take a byte.
struct CodedBlanks {
    u32 count;
    u32 length; // in bytes
};
CodedBlanks MatchLog_Encode(u32 first, u8 *stream);

// Appends what is new of a stream that begins at or before the log's end.
void MatchLog_Decode(u32 first, u32 count, std::span<const u8> stream);

class NoteTable {
public:
    void clear() { notes_.clear(); }
    void keep(u32 blank, u64 check);
    std::optional<u64> find(u32 blank) const;

private:
    std::vector<std::optional<u64>> notes_;
};
