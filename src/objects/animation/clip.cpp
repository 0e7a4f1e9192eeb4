/*
 * Loads motion clips and gives access to what lies in them. A clip is one block of memory: its
 * header, the events straight behind it, and tracks and hit volumes at places counted in words
 * from its start. Loading checks those places against the block's size and takes out what doesn't
 * fit, so the accessors and editing functions can follow them without being told the size. The
 * editing functions change the clip where it lies.
 */
#include "objects/animation/clip.h"

#include "objects/object.h"
#include "sys/files/bpe.h"
#include "sys/files/file.h"
#include "sys/math/quaternion.h"
#include "sys/memory.h"

#include <algorithm>
#include <cstddef>

namespace {

// The top two bits are clear, as isSound asks of every packed rotation.
constexpr u64 kNoTurn = 0x37FFFF7FFFF7FFFF;

template <class T>
const T *at(const BtlMotion *clip, u32 words)
{
    // A word is 4 bytes, so place 37 is the first byte behind the 148-byte header.
    return reinterpret_cast<const T *>(reinterpret_cast<const u8 *>(clip) + 4 * words);
}

u8 *turnAt(const MotionTrack *track, i32 key)
{
    const bool onlyTurns = track->flags & MotionTrack::kOnlyTurns;
    // With places, the rotation of key 2 is 2 * 24 + 16 = 64 bytes behind the track's header; in a
    // track that only turns it is 16 bytes behind.
    const std::size_t offset = onlyTurns ? 8 * key : sizeof(MotionKey) * key + offsetof(MotionKey, rotation);
    return reinterpret_cast<u8 *>(const_cast<MotionTrack *>(track + 1)) + offset;
}

bool isSound(const BtlMotion *clip, u32 size, i32 node)
{
    const u32 start = 4 * clip->tracks[node];
    // Refuses places inside the clip's header, too. Since start is below size from here on, size -
    // start can't wrap round.
    if (start < sizeof *clip || start + sizeof(MotionTrack) > size)
        return false;
    const auto *track = at<MotionTrack>(clip, clip->tracks[node]);
    const u32 keySize = track->flags & MotionTrack::kOnlyTurns ? MotionTrack::kTurnSize : sizeof(MotionKey);
    // Three keys that only turn take 4 + 3 * 10 = 34 bytes, with their frames.
    if (!track->count || sizeof *track + track->count * keySize > size - start)
        return false;
    for (i32 key = 0; key < track->count; key++) {
        if (Mem_Read<u64>(turnAt(track, key)) >> 62)
            return false;
    }
    return true;
}

void dropEvents(BtlMotion *clip, u32 size)
{
    // The size must be at least that of the header, or the subtraction wraps round. 200 bytes have
    // room for 52 / 16 = 3 events. The count is cut before the span is made, or the search would
    // run past the end.
    const auto room = static_cast<u32>((size - sizeof *clip) / sizeof(BtlMotionEvent));
    clip->eventCount = static_cast<u8>(std::min<u32>(clip->eventCount, room));
    const std::span<BtlMotionEvent> events = MotionClip_GetEvents(clip);
    const auto end = std::remove_if(events.begin(), events.end(), [size](const BtlMotionEvent &event) {
        return event.mask & BtlMotionEvent::kOpensHit && 4 * event.record + sizeof(MotionHit) > size;
    });
    clip->eventCount = static_cast<u8>(end - events.begin());
}

BtlMotion *unpack(const BtlMotion *packed, u8 *buffer, i32 *size)
{
    if (File_GetRoom(packed) < sizeof(BpeHeader))
        return nullptr;
    const i32 unpacked = Mem_Read<BpeHeader>(packed).unpackedSize;
    // Checked before decoding, since the buffer holds only kClipSize bytes. The signed comparison
    // refuses negative sizes as well.
    if (unpacked < static_cast<i32>(sizeof(BtlMotion)) || unpacked > BtlCharWork::kClipSize)
        return nullptr;
    return static_cast<BtlMotion *>(Bpe_Decode(packed, buffer, size));
}

} // namespace

const MotionTrack *MotionClip_GetTrack(const BtlMotion *clip, i32 node)
{
    const bool isThere = clip && node < BtlMotion::kTracks && clip->tracks[node];
    return isThere ? at<MotionTrack>(clip, clip->tracks[node]) : nullptr;
}

std::span<MotionKey> MotionClip_GetKeys(BtlMotion *clip, i32 node)
{
    auto *track = const_cast<MotionTrack *>(MotionClip_GetTrack(clip, node));
    if (!track || track->flags & MotionTrack::kOnlyTurns)
        return {};
    return {reinterpret_cast<MotionKey *>(track + 1), track->count};
}

std::span<BtlMotionEvent> MotionClip_GetEvents(BtlMotion *clip)
{
    return {reinterpret_cast<BtlMotionEvent *>(clip + 1), clip->eventCount};
}

const MotionHit *MotionClip_GetHit(const BtlMotion *clip, const BtlMotionEvent &event)
{
    return at<MotionHit>(clip, event.record);
}

void MotionClip_DropDamage(BtlMotion *clip, u32 size)
{
    for (i32 node = 0; node < BtlMotion::kTracks; node++) {
        // Place 0 makes the node one without a track, which MotionClip_GetTrack reports as null.
        if (clip->tracks[node] && !isSound(clip, size, node))
            clip->tracks[node] = 0;
    }
    dropEvents(clip, size);
}

BtlMotion *BtlObjAnim_Load(const BtlObj *object, u8 *buffer, i32 motion, i32 *size)
{
    *size = 0;
    if (motion < 0 || motion >= BtlObjFiles::kMotions + BtlObjFiles::kOwnMotions)
        return nullptr;
    BtlMotion *clip = object->files.motions[motion];
    if (!clip)
        return nullptr;
    if (motion < BtlObjFiles::kMotions) {
        clip = buffer ? unpack(clip, buffer, size) : nullptr;
        if (clip)
            MotionClip_DropDamage(clip, static_cast<u32>(*size));
        return clip;
    }
    const u32 room = File_GetRoom(clip);
    if (room < sizeof *clip)
        return nullptr;
    // These clips are changed where they lie; a second load finds nothing more to take out.
    MotionClip_DropDamage(clip, room);
    *size = 1;
    return clip;
}

void BtlObjAnim_ZeroRootAxes(BtlMotion *clip, i32 x, i32 y, i32 z)
{
    for (MotionKey &key : MotionClip_GetKeys(clip, 0)) {
        if (x)
            key.position.x = 0.0_r;
        if (y)
            key.position.y = 0.0_r;
        if (z)
            key.position.z = 0.0_r;
    }
}

void BtlObjAnim_RebaseRoot(BtlMotion *clip)
{
    const std::span<MotionKey> keys = MotionClip_GetKeys(clip, 0);
    if (keys.empty())
        return;
    // A copy, because the first pass of the loop turns keys[0] into zero. Heights of 5 and 7
    // become 0 and 2.
    const Vec3 origin = keys[0].position;
    for (MotionKey &key : keys)
        key.position = {key.position.x - origin.x, key.position.y - origin.y, key.position.z - origin.z};
}

void BtlObjAnim_ClearNodeRot(BtlMotion *clip, i32 node)
{
    const MotionTrack *track = MotionClip_GetTrack(clip, node);
    for (i32 key = 0; track && key < track->count; key++)
        std::memcpy(turnAt(track, key), &kNoTurn, sizeof kNoTurn);
}
