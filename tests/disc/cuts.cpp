#include "tests/disc/cuts.h"

#include "cameras/cut_camera.h"

namespace {

constexpr u8 kBody = 3;
constexpr u16 kFollowsOwn = BtlCutRecord::kTracksEye | BtlCutRecord::kTracksLook | BtlCutRecord::kTracksLookEnd;
constexpr u16 kTowardsOther = kFollowsOwn | BtlCutRecord::kLookBetween | BtlCutRecord::kLookEndBetween;

// Angles are those in which the camera looks, from where the fighter looks.
struct Cut {
    float yaw, turn;
    float pitch;
    float distance, approach; // in body heights
    float seconds;
    u16 flags, build;
};

// He gathers his strength: the camera stands before him and comes nearer.
constexpr Cut kBefore = {155, 20, 4, 2.4f, -0.6f, 0.8f, BtlCamCut::kSnapsAtStart | BtlCamCut::kSnapsAtEnd, kFollowsOwn};

// Past his shoulder at the other one.
constexpr Cut kPastHim = {14, 8, 2, 2.2f, 0, 0.5f, BtlCamCut::kSlow | BtlCamCut::kSlowAtEnd, kTowardsOther};

Bytes writeCuts(const Cut &cut, i32 count)
{
    Bytes table;
    for (i32 i = 0; i < count; i++)
        table.put(BtlCutRecord{kBody, kBody, kBody, kBody, Real(cut.yaw), Real(cut.turn), Real(cut.pitch), Real(0.0f),
                               Real(cut.distance), Real(cut.approach), Real(cut.seconds), cut.flags, cut.build});
    return table;
}

} // namespace

Bytes writeOwnCuts()
{
    return writeCuts(kBefore, 10);
}

Bytes writeSharedCuts()
{
    return writeCuts(kPastHim, 44);
}
