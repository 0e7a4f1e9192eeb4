/*
 * Finds the keys of a track around a time and mixes them into a rotation and a position. Both
 * kinds of track share one search, which yields a Moment from a function that gives a key's frame.
 * The caller keeps a cursor per track, so playing forward seldom searches from the start.
 */
#include "objects/animation/sampling.h"

#include "sys/math/quaternion.h"
#include "sys/memory.h"

namespace {

constexpr Vec4 kOrigin = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
constexpr Quat kNoTurn = {0.0_r, 0.0_r, 0.0_r, 1.0_r};

// A time between two keys, or on one of them: then both are the same.
struct Moment {
    // Indices of keys; the part is the share of the second, and 0 when both are the same.
    i32 from, to;
    Real part;
};

// Returns the key before the time, or -1.
template <class FrameOf>
i32 findFrom(i32 start, FrameOf frameOf, i32 count, Real time, Moment *out)
{
    // With keys at 0, 10 and 20, time 15 gives keys 1 and 2 with part 0.5. Time 10 is found as the
    // end of the first pair, so the moment is key 1 but 0 is returned; the cursor thus names the
    // start of a pair.
    for (i32 key = start; key < count - 1; key++) {
        const Real from = frameOf(key), to = frameOf(key + 1);
        if (time < from || time > to)
            continue;
        // Two keys on the same frame end here too, so the division below never gets a zero span.
        if (time == from)
            *out = {key, key, 0.0_r};
        else if (time == to)
            *out = {key + 1, key + 1, 0.0_r};
        else
            *out = {key, key + 1, (time - from) / (to - from)};
        return key;
    }
    return -1;
}

template <class FrameOf>
bool find(FrameOf frameOf, i32 count, u16 *cursor, Real time, Moment *out)
{
    // A single key holds at any time, whatever its frame.
    if (count == 1) {
        *out = {0, 0, 0.0_r};
        return true;
    }
    // A cursor that no longer starts a pair, as from a longer track, begins at 0.
    const i32 start = *cursor < count - 1 ? *cursor : 0;
    i32 key = findFrom(start, frameOf, count, time, out);
    // The time may have gone back, as after a loop, so the keys before the cursor are tried as
    // well.
    if (key < 0 && start)
        key = findFrom(0, frameOf, count, time, out);
    // Before the first key, behind the last, or without keys; the cursor stays as it was.
    if (key < 0)
        return false;
    *cursor = static_cast<u16>(key);
    return true;
}

template <class TurnOf>
void blendTurns(TurnOf turnOf, const Moment &moment, Quat *out)
{
    // On a key its turn is taken unmixed, and the second one isn't read.
    Quat_Unpack(out, turnOf(moment.from));
    if (moment.from == moment.to)
        return;
    Quat next;
    Quat_Unpack(&next, turnOf(moment.to));
    Quat_Slerp(out, out, &next, moment.part);
}

Vec4 blendPlaces(const MotionKey *keys, const Moment &moment)
{
    const Vec3 a = keys[moment.from].position, b = keys[moment.to].position;
    if (moment.from == moment.to)
        return {a.x, a.y, a.z, 1.0_r};
    const auto between = [&moment](Real from, Real to) { return from + (to - from) * moment.part; };
    return {between(a.x, b.x), between(a.y, b.y), between(a.z, b.z), 1.0_r};
}

} // namespace

void BtlObjAnim_SampleRot(const MotionTrack *track, Quat *rotation, u16 *cursor, Real time)
{
    // All turns come first, 8 bytes each, then their frames, 2 bytes each: with 3 keys the frames
    // begin at byte 24. Mem_Read is used because the turns needn't lie on a multiple of 8.
    const auto *turns = reinterpret_cast<const u8 *>(track + 1), *frames = turns + 8 * track->count;
    Moment moment;
    if (find([frames](i32 key) { return Real(i32{Mem_Read<u16>(frames + 2 * key)}); }, track->count, cursor, time,
             &moment))
        blendTurns([turns](i32 key) { return Mem_Read<u64>(turns + 8 * key); }, moment, rotation);
    else
        *rotation = kNoTurn;
}

void BtlObjAnim_SamplePosRot(const MotionTrack *track, Vec4 *position, Quat *rotation, u16 *cursor, Real time)
{
    const auto *keys = reinterpret_cast<const MotionKey *>(track + 1);
    Moment moment;
    // A failed search gives the origin, not the node's rest position.
    if (!find([keys](i32 key) { return Real(keys[key].frame); }, track->count, cursor, time, &moment)) {
        *position = kOrigin;
        *rotation = kNoTurn;
        return;
    }
    *position = blendPlaces(keys, moment);
    blendTurns([keys](i32 key) { return Mem_Read<u64>(keys[key].rotation); }, moment, rotation);
}

void BtlObjAnim_SampleTrack(const MotionTrack *track, const Vec4 &rest, Vec4 *position, Quat *rotation, u16 *cursor,
                            Real time)
{
    if (!(track->flags & MotionTrack::kOnlyTurns)) {
        BtlObjAnim_SamplePosRot(track, position, rotation, cursor, time);
        return;
    }
    *position = {rest.x, rest.y, rest.z, 1.0_r};
    BtlObjAnim_SampleRot(track, rotation, cursor, time);
}
