/*
 * Keeps fighters' positions and rotations in numbered slots, so that later code can tell where one
 * stood and how far he has moved. A bit of snapshotMask marks each filled slot; the getters give
 * the current pose for an empty one. Each snapshot is also written to slot 6, which thus holds the
 * latest.
 */
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "sys/math/vector.h"

#include <initializer_list>

static bool hasSnapshot(const BtlChar *fighter, i32 slot)
{
    return fighter->snapshotMask >> slot & 1;
}

static void BtlChar_Snapshot(BtlChar *fighter, i32 slot)
{
    constexpr i32 kLatest = 6;

    for (const i32 place : {slot, kLatest}) {
        fighter->snapshotPositions[place] = fighter->pose.position;
        fighter->snapshotRotations[place] = fighter->pose.rotation;
        fighter->snapshotMask |= 1u << place;
    }
}

void BtlChars_Snapshot(i32 slot)
{
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        BtlChar_Snapshot(&gBtlChars->fighters[actor], slot);
}

void BtlChar_ClearSnapshots(BtlChar *fighter)
{
    // The old values stay in the arrays, but without their bits they are no longer read.
    fighter->snapshotMask = 0;
}

void BtlChar_GetSnapPos(const BtlChar *fighter, Vec4 *out, i32 slot)
{
    *out = hasSnapshot(fighter, slot) ? fighter->snapshotPositions[slot] : fighter->pose.position;
}

void BtlChar_GetSnapRot(const BtlChar *fighter, Vec4 *out, i32 slot)
{
    *out = hasSnapshot(fighter, slot) ? fighter->snapshotRotations[slot] : fighter->pose.rotation;
}

// An empty slot counts as the current position, so two empty ones give zero.
void BtlChar_GetSnapDelta(const BtlChar *fighter, Vec4 *out, i32 from, i32 to)
{
    Vec4 start, end;
    BtlChar_GetSnapPos(fighter, &start, from);
    BtlChar_GetSnapPos(fighter, &end, to);
    Vec4_Sub(out, &end, &start);
}

void BtlChar_GetMoveSince(const BtlChar *fighter, Vec4 *out, i32 slot)
{
    Vec4 start;
    BtlChar_GetSnapPos(fighter, &start, slot);
    Vec4_Sub(out, &fighter->pose.position, &start);
}
