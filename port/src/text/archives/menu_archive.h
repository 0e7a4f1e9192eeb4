// Reads the game's menu archives outside the game's memory, on any thread.
//
// Nothing here trusts the data: whatever an archive says, no byte outside the view is read.
#pragma once

#include "platform/types.h"

#include <optional>
#include <vector>

struct MlView {
    const u8 *data;
    u64 size;
};

// These return 0, and leave out as it is, when the view ends before.
i32 ml_get32(MlView view, u64 offset, u32 *out);
i32 ml_get64(MlView view, u64 offset, u64 *out);

// The number of members, 0 when the view isn't an archive.
i32 ml_table_count(MlView view);

// A member of an archive, the first being 1; empty when its offsets make no sense.
MlView ml_part(MlView archive, i32 member);

// What a packed member holds, or nothing when it isn't one.
std::optional<std::vector<u8>> MenuArchive_Unpack(MlView member);
