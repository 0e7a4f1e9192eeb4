// The random numbers of battles: fighters and effects have a seed each, and all peers draw alike.
#pragma once

#include "battle/fighter/change.h"
#include "platform/types.h"

constexpr i32 kBtlRandoms = 150889;

// From 0 to below kBtlRandoms. While the battle's time stands still, the number stays the same.
inline i32 BtlRandom_Next(u32 *seed)
{
    const u32 next = static_cast<u32>((u64{*seed} * 714025 + 4096) % kBtlRandoms);
    if (!BtlChars_IsTimeStopped())
        *seed = next;
    return static_cast<i32>(next);
}

// While one lives, random numbers come from a source for pictures only, if the battle is played online: each copy shows
// a view of its own, and the battle must not depend on it.
class PictureNumbers {
public:
    PictureNumbers();
    ~PictureNumbers();
    PictureNumbers(const PictureNumbers &) = delete;

private:
    const bool areApart_;
};
