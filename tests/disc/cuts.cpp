#include "tests/disc/cuts.h"

#include "cameras/cut_camera.h"
#include "cameras/demo_camera.h"

#include <algorithm>
#include <cmath>
#include <iterator>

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

// The camera stands before him and comes nearer.
constexpr Cut kBefore = {155, 20, 4, 2.4f, -0.6f, 0.8f, BtlCamCut::kSnapsAtStart | BtlCamCut::kSnapsAtEnd, kFollowsOwn};

// The same in scenes that hide the other one: he has the whole screen until he goes on.
constexpr Cut kAlone = [] {
    Cut cut = kBefore;
    cut.flags |= BtlCamCut::kPriority | BtlCamCut::kHolds;
    return cut;
}();

// Past his shoulder at the other one.
constexpr Cut kPastHim = {14, 8, 2, 2.2f, 0, 0.5f, BtlCamCut::kSlow | BtlCamCut::kSlowAtEnd, kTowardsOther};

// `alone` are the numbers of the scenes that hide the other one.
Bytes writeCuts(const Cut &usual, i32 count, std::initializer_list<i32> alone)
{
    Bytes table;
    for (i32 i = 0; i < count; i++) {
        const Cut &cut = std::ranges::find(alone, i) == alone.end() ? usual : kAlone;
        table.put(BtlCutRecord{kBody, kBody, kBody, kBody, Real(cut.yaw), Real(cut.turn), Real(cut.pitch), Real(0.0f),
                               Real(cut.distance), Real(cut.approach), Real(cut.seconds), cut.flags, cut.build});
    }
    return table;
}

} // namespace

Bytes writeOwnCuts()
{
    return writeCuts(kBefore, 10, /* techniques, transformations */ {0, 1, 2, 3, 4, 5, 6});
}

Bytes writeSharedCuts()
{
    return writeCuts(kPastHim, 35, /* changes, skills, full smashes */ {0, 1, 2, 3, 5, 28, 29, 30, 31});
}

Bytes writeCameraRun(float frames, const CameraView &from, const CameraView &to)
{
    constexpr u32 kKeys = 2;
    struct Track {
        i32 output;
        float values[kKeys];
    };
    const Track tracks[] = {{0, {from.eye.x, to.eye.x}},
                            {1, {from.eye.y, to.eye.y}},
                            {2, {from.eye.z, to.eye.z}},
                            {3, {from.up, to.up}},
                            {4, {from.turn, to.turn}}};
    constexpr u32 kTracks = std::size(tracks), kChannels = sizeof(CamAnim);
    constexpr u32 kInitial = kChannels + kTracks * sizeof(CamAnim::Channel);
    constexpr u32 kFirstKey = kInitial + CamAnim::kOutputs * sizeof(Real);

    Bytes file;
    file.u32s({0, 1, kChannels, kTracks, 0}).put(Real(frames)).u32s({kInitial, 0, 0});
    for (u32 i = 0; i < kTracks; i++)
        file.u32s({static_cast<u32>(tracks[i].output), kFirstKey + i * kKeys * static_cast<u32>(sizeof(CamAnim::Key)),
                   kKeys, 0});
    file.zeros(CamAnim::kOutputs * sizeof(Real));
    for (const Track &track : tracks)
        for (u32 key = 0; key < kKeys; key++)
            file.u32s({0}).put(Real(frames * static_cast<float>(key))).put(Real(track.values[key])).zeros(20);
    return file;
}

Bytes writeCloseUp(float side, float height)
{
    const auto view = [&](float x, float y, float z) {
        return CameraView{{side * x * height, -y * height, -z * height}, std::atan2(-side * x, z)};
    };
    return writeCameraRun(160, view(16, 9, 46), view(-7, 14, 27));
}
