// Motion clips that are described by poses instead of recorded.
#pragma once

#include "objects/animation/clip.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

// Degrees about Z, then X, then Y. The body looks to -z, its left side is at +x, and heights grow downwards: arms and
// legs swing forward by x < 0, the trunk leans forward by x > 0, and the left arm is raised sideways by z < 0.
struct PoseTurn {
    i32 x = 0, y = 0, z = 0;

    constexpr bool isNone() const { return !x && !y && !z; }
};

struct Pose {
    PoseTurn body = {}, chest = {}, head = {};
    PoseTurn leftArm = {}, leftElbow = {}, rightArm = {}, rightElbow = {};
    PoseTurn leftLeg = {}, leftKnee = {}, rightLeg = {}, rightKnee = {};
    i32 down = 0; // the whole body, in tenths; the usual one is 180 high
};

constexpr PoseTurn mirrored(PoseTurn turn)
{
    return {turn.x, -turn.y, -turn.z};
}

constexpr Pose mirrored(const Pose &p)
{
    return {mirrored(p.body),       mirrored(p.chest),   mirrored(p.head),      mirrored(p.rightArm),
            mirrored(p.rightElbow), mirrored(p.leftArm), mirrored(p.leftElbow), mirrored(p.rightLeg),
            mirrored(p.rightKnee),  mirrored(p.leftLeg), mirrored(p.leftKnee),  p.down};
}

// As clips store it.
constexpr u64 packPoseTurn(PoseTurn turn)
{
    struct Q {
        double x, y, z, w;
    };
    const auto about = [](double x, double y, double z, i32 degrees) {
        const double half = degrees * 3.14159265358979 / 360, sine = std::sin(half);
        return Q{x * sine, y * sine, z * sine, std::cos(half)};
    };
    const auto then = [](Q b, Q a) {
        return Q{a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
                 a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    };
    const Q q = then(then(about(0, 0, 1, turn.z), about(1, 0, 0, turn.x)), about(0, 1, 0, turn.y));
    const double parts[] = {q.x, q.y, q.z, q.w};
    u64 largest = 0;
    for (u64 i = 1; i < 4; i++) {
        if (parts[i] * parts[i] > parts[largest] * parts[largest])
            largest = i;
    }
    u64 packed = largest << 60;
    for (u64 i = 0, shift = 0; i < 4; i++) {
        if (i == largest)
            continue;
        const double part = parts[largest] < 0 ? -parts[i] : parts[i];
        packed |= static_cast<u64>((part / 1.4142135 + 0.5) * 1048575) << shift;
        shift += 20;
    }
    return packed;
}

// A clip under construction. Its poses follow one another at even distances; to loop, it ends as it begins.
class PoseClip {
public:
    constexpr explicit PoseClip(i32 length) : length_(length), bytes_(sizeof(BtlMotion)) { set(2, length, 2); }

    // Between the header and the tracks.
    constexpr void add(u64 value, i32 size)
    {
        bytes_.resize(bytes_.size() + static_cast<std::size_t>(size));
        set(bytes_.size() - static_cast<std::size_t>(size), value, size);
    }

    // The body's height above the ground is where it rests.
    constexpr void addTracks(std::span<const Pose> poses, double height, double scale)
    {
        struct Joint {
            i32 node;
            PoseTurn Pose::*turn;
        };
        constexpr Joint kJoints[] = {
            {17, &Pose::chest},    {47, &Pose::head},       {19, &Pose::leftArm}, {20, &Pose::leftElbow},
            {33, &Pose::rightArm}, {34, &Pose::rightElbow}, {9, &Pose::leftLeg},  {10, &Pose::leftKnee},
            {13, &Pose::rightLeg}, {14, &Pose::rightKnee},
        };
        addBody(poses, height, scale);
        for (const Joint &joint : kJoints)
            addTurns(joint.node, poses, joint.turn);
    }

    constexpr const std::vector<u8> &bytes() const { return bytes_; }

private:
    constexpr void set(std::size_t at, u64 value, i32 size)
    {
        for (i32 i = 0; i < size; i++)
            bytes_[at + static_cast<std::size_t>(i)] = static_cast<u8>(value >> 8 * i);
    }

    constexpr u64 frameOf(std::size_t pose, std::size_t poses) const
    {
        return poses > 1 ? static_cast<u64>(length_) * pose / (poses - 1) : 0;
    }

    constexpr void begin(i32 node, u64 flags, std::size_t keys)
    {
        set(6 + 2 * static_cast<std::size_t>(node), bytes_.size() / 4, 2);
        add(flags, 2);
        add(keys, 2);
    }

    constexpr void addBody(std::span<const Pose> poses, double height, double scale)
    {
        constexpr i32 kCenter = 2;
        if (std::ranges::all_of(poses, [](const Pose &pose) { return pose.body.isNone() && !pose.down; }))
            return;
        begin(kCenter, 0, poses.size());
        for (std::size_t i = 0; i < poses.size(); i++) {
            add(0, 4);
            add(Real((poses[i].down / 10.0 - height) * scale).bits(), 4);
            add(0, 4);
            add(frameOf(i, poses.size()), 4);
            add(packPoseTurn(poses[i].body), 8);
        }
    }

    constexpr void addTurns(i32 node, std::span<const Pose> poses, PoseTurn Pose::*turn)
    {
        if (std::ranges::all_of(poses, [turn](const Pose &pose) { return (pose.*turn).isNone(); }))
            return;
        begin(node, MotionTrack::kOnlyTurns, poses.size());
        for (const Pose &pose : poses)
            add(packPoseTurn(pose.*turn), 8);
        for (std::size_t i = 0; i < poses.size(); i++)
            add(frameOf(i, poses.size()), 2);
        if (poses.size() % 2)
            add(0, 2);
    }

    i32 length_;
    std::vector<u8> bytes_;
};
