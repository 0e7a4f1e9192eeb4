/*
 * Keeps each flag as two bits, one held until cleared and one that lasts a frame, and a flag
 * counts as set if either is. Every write first goes through stamp, which notes the current phase
 * for that flag. When BtlChar_SetStage enters a phase, the flags last written in it move their
 * values to the previous words and lose their frame bit. Raised and dropped are then found by
 * comparing present and previous words. Phases must therefore be entered in rising order within a
 * frame, since a smaller number is taken as the start of a new one.
 */
#include "battle/fighter/flags.h"

#include "battle/fighter/record.h"
#include "battle/tag.h"

#include <algorithm>

// Flag 70 is bit 6 of word 2. The number must not be negative or beyond the array, as nothing
// checks it.
static i32 testBit(const u32 *words, i32 bit)
{
    return static_cast<i32>(words[bit / 32] >> bit % 32 & 1);
}

static void writeBit(u32 *words, i32 bit, i32 on)
{
    const u32 mask = u32{1} << bit % 32;
    if (on)
        words[bit / 32] |= mask;
    else
        words[bit / 32] &= ~mask;
}

static void copyBit(u32 *to, const u32 *from, i32 bit)
{
    writeBit(to, bit, testBit(from, bit));
}

static void promotePhase(BtlCharFlags *flags, i32 phase)
{
    for (i32 flag = 0; flag < BtlCharFlags::kCount; flag++) {
        if (flags->phases[flag] != phase)
            continue;
        // Both copies come before the frame bit is cleared, or the previous value would be lost.
        // The held bit itself stays.
        copyBit(flags->previousHeld, flags->held, flag);
        copyBit(flags->previousFrame, flags->frame, flag);
        writeBit(flags->frame, flag, 0);
    }
}

// A flag that is written earlier in the frame than the last time will not be promoted in this frame any more, so its
// last value is remembered here.
static void stamp(BtlCharFlags *flags, i32 flag, u32 *previous, const u32 *words)
{
    // A flag last written in phase 10 and now in phase 4 gets stamp 4, so entering phase 10 will
    // pass it over. In an equal phase the promotion has already been done, and a second copy would
    // overwrite the old value with one from this frame.
    if (flags->phase < flags->phases[flag])
        copyBit(previous, words, flag);
    flags->phases[flag] = flags->phase;
}

static void writeHeld(BtlCharFlags *flags, i32 flag, i32 on)
{
    // Must come before the write, because it saves the value that is about to change.
    stamp(flags, flag, flags->previousHeld, flags->held);
    writeBit(flags->held, flag, on);
}

// The tag-team layer alone decides where such a fighter looks.
static bool isLockOnForced(const BtlChar *fighter, i32 flag)
{
    return flag == kFlagLockedOn && TagBattle_Focus(fighter->actor) != -1;
}

void BtlChar_PromoteFlags(BtlChar *fighter, i32 phase)
{
    promotePhase(&fighter->flags, phase);
}

void BtlChar_SetStage(BtlChar *fighter, i32 phase)
{
    BtlCharFlags *flags = &fighter->flags;
    // No frame enters the phase of resets, so its flags end with the first frame.
    if (phase < flags->phase)
        promotePhase(flags, kPhaseReset);
    // Promotes under the new number before any write in this phase can stamp it. A phase that is
    // left out keeps its flags as they are until it is entered.
    promotePhase(flags, phase);
    flags->phase = static_cast<u8>(phase);
}

i32 BtlChar_GetStage(const BtlChar *fighter)
{
    return fighter->flags.phase;
}

void BtlChar_SetHeldFlag(BtlChar *fighter, i32 flag)
{
    if (!isLockOnForced(fighter, flag))
        writeHeld(&fighter->flags, flag, 1);
}

// Leaves the held bit alone, so a flag that is also held stays set when the frame bit ends.
void BtlChar_SetFlag(BtlChar *fighter, i32 flag)
{
    if (isLockOnForced(fighter, flag))
        return;
    BtlCharFlags *flags = &fighter->flags;
    stamp(flags, flag, flags->previousFrame, flags->frame);
    writeBit(flags->frame, flag, 1);
}

void BtlChar_SetFlags(BtlChar *fighter, std::initializer_list<i32> flags)
{
    for (const i32 flag : flags)
        BtlChar_SetFlag(fighter, flag);
}

// Drops both bits. Unlike the setters it has no exception for a forced lock-on, so clearing always
// goes through.
void BtlChar_ClearFlag(BtlChar *fighter, i32 flag)
{
    writeHeld(&fighter->flags, flag, 0);
    writeBit(fighter->flags.frame, flag, 0);
}

// Both ends are cleared too.
void BtlChar_ClearFlagRange(BtlChar *fighter, i32 first, i32 last)
{
    for (i32 flag = std::min(first, last); flag <= std::max(first, last); flag++)
        BtlChar_ClearFlag(fighter, flag);
}

void BtlChar_HoldFlag(BtlChar *fighter, i32 flag, bool on)
{
    if (on)
        BtlChar_SetHeldFlag(fighter, flag);
    else
        BtlChar_ClearFlag(fighter, flag);
}

void BtlChar_ToggleHeldFlag(BtlChar *fighter, i32 flag)
{
    // When the lock-on is decided elsewhere, toggling can only switch it off.
    if (isLockOnForced(fighter, flag))
        BtlChar_ClearFlag(fighter, flag);
    else
        writeHeld(&fighter->flags, flag, !testBit(fighter->flags.held, flag));
}

i32 BtlChar_TestFlag(const BtlChar *fighter, i32 flag)
{
    return testBit(fighter->flags.held, flag) | testBit(fighter->flags.frame, flag);
}

i32 BtlChar_TestPrevFlag(const BtlChar *fighter, i32 flag)
{
    return testBit(fighter->flags.previousHeld, flag) | testBit(fighter->flags.previousFrame, flag);
}

i32 BtlChar_IsFlagRaised(const BtlChar *fighter, i32 flag)
{
    return BtlChar_TestFlag(fighter, flag) && !BtlChar_TestPrevFlag(fighter, flag);
}

i32 BtlChar_IsFlagDropped(const BtlChar *fighter, i32 flag)
{
    return !BtlChar_TestFlag(fighter, flag) && BtlChar_TestPrevFlag(fighter, flag);
}

// Once bits have no phase and no previous value, so promotion never touches them.
void BtlChar_SetOnceBit(BtlChar *fighter, i32 bit)
{
    writeBit(fighter->onceBits, bit, 1);
}

i32 BtlChar_TestOnceBit(const BtlChar *fighter, i32 bit)
{
    return testBit(fighter->onceBits, bit);
}

// Only adds bits; those set earlier stay.
void BtlChar_SetFrameBits(BtlChar *fighter, u64 mask)
{
    fighter->frameBits |= mask;
}
