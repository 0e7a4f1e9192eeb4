/*
 * Moves a mouth according to its mode, either by turning the jaw or by switching shapes.
 * BtlObj_SetSubState chooses the mode and BObjFace_UpdateMouth carries it on once per update. Lip
 * data runs on top of this: its keys merely say when the mouth is open, and stepLips then switches
 * between talking and closed. The talking itself follows a pattern picked at random. ResetMouth
 * ends both the talk and the lip data.
 */
#include "objects/face/mouth.h"

#include "net/session.h"
#include "objects/object.h"
#include "peer/tag_room.h"
#include "sys/disc_table.h"
#include "sys/files/file.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

// How mouths move while somebody talks, in two patterns, and how jaws do: for each of their two kinds in four ways, the
// last of them the usual one.
DISC_TABLE TalkKey gObjTalkLong[7];
DISC_TABLE TalkKey gObjTalkShort[5];
// Jaw keys are read with the key count of the talk pattern, so neither pattern may have more keys
// than the 7 here.
DISC_TABLE JawKey gObjJawKeys[2][4][7];

namespace {

constexpr Real kStep = 2.0_r, kWideJaw = 0.3665_r;

struct LipData {
    u32 unused0[2];
    u16 count;
    u16 unused10[3];
    LipKey keys[];
};
static_assert(sizeof(LipData) == 16);

bool isHeld(i32 mode)
{
    return mode >= kMouthHeld && mode <= kMouthLastHeld;
}

void stopTalk(BtlObjFace *face)
{
    // The lip data is left alone, so a mouth closed by one of its keys can open again at a later
    // one.
    face->mouthShape = 0;
    face->talkTime = face->talkLength = 0.0_r;
    face->talkKeyCount = 0;
    face->talkKeys = nullptr;
    face->talkRepeats = 0;
    face->step = kStep;
    face->jaw = {0.0_r, 0.0_r, 0.0_r, 1.0_r};
}

void close(BtlObjFace *face)
{
    stopTalk(face);
    face->mouthMode = kMouthClosed;
}

void choosePattern(BtlObjFace *face)
{
    const bool isLong = Rand_IntRange(0, 1);
    face->talkKeys = isLong ? gObjTalkLong : gObjTalkShort;
    face->talkKeyCount = static_cast<i32>(isLong ? std::size(gObjTalkLong) : std::size(gObjTalkShort));
    // The last key's frame is the length of the pattern.
    face->talkLength = Real(i32{face->talkKeys[face->talkKeyCount - 1].frame});
    face->talkTime = 0.0_r;
}

void chooseJaw(const BtlObj *object, BtlObjFace *face)
{
    constexpr u32 kFirstKind = 1 << 22;
    if (BtlObjMdl_HasJaw(object))
        face->jawKeys = gObjJawKeys[!(object->model->flags & kFirstKind)][Rand_IntRange(0, 3)];
}

void startTalk(const BtlObj *object, BtlObjFace *face)
{
    choosePattern(face);
    face->talkRepeats = 0;
    chooseJaw(object, face);
}

// Null for those without keys.
const LipData *findLips(const BtlObj *object, i32 mode, i32 argument)
{
    // For kMouthLipData the argument is an address; for kMouthLips it is a track number, and this
    // value is replaced.
    const u8 *data = Ref<u8>::at(static_cast<u32>(argument));
    if (mode == kMouthLips)
        data = BtlObjMdl_HasLipTrack(object, argument) ? object->files.lips[argument].get() : nullptr;
    const auto *lips = reinterpret_cast<const LipData *>(data);
    const u32 room = lips ? File_GetRoom(lips) : 0;
    if (room <= sizeof *lips || !lips->count)
        return nullptr;
    // The count comes from the file, so it is checked against the room: 48 bytes less the header
    // of 16 hold 8 keys of 4 bytes.
    if (lips->count <= (room - sizeof *lips) / sizeof(LipKey))
        return lips;
    File_LeaveOut(lips, "the movement of lips");
    return nullptr;
}

void startLips(const BtlObj *object, BtlObjFace *face, const LipData *lips)
{
    face->lipCursor = 0;
    face->lipKeyCount = lips->count;
    face->lipKeys = lips->keys;
    face->lipTime = 0.0_r;
    face->lipEnd = Real(i32{lips->keys[lips->count - 1].frame});
    chooseJaw(object, face);
}

// The key of this moment; null behind the last one.
const LipKey *findLipKey(BtlObjFace *face)
{
    const Real time = face->lipTime;
    // The search goes on from the last key found, as time only runs forward. A key lasts until the
    // frame of the next, and the last one just marks the end. With keys at 0, 6 and 10, time 6
    // finds the second and time 10 finds none. A track has to begin at frame 0, because a time
    // before its first key finds none either.
    for (i32 i = face->lipCursor; i + 1 < face->lipKeyCount && time <= face->lipEnd; i++) {
        const LipKey *key = face->lipKeys + i;
        if (Real(i32{key[0].frame}) > time || time >= Real(i32{key[1].frame}))
            continue;
        face->lipCursor = static_cast<u16>(i);
        return key;
    }
    return nullptr;
}

void stepLips(BtlObj *object, BtlObjFace *face)
{
    if (!face->lipKeys)
        return;
    if (face->lipTime >= 0.0_r) {
        const LipKey *key = findLipKey(face);
        if (!key) {
            // This drops the keys too, so the track is over and the mouth is free.
            BtlObjFace_ResetMouth(face);
            return;
        }
        // Talk is started once and then left running; starting it at each step would keep it at
        // its first key.
        if (key->shape && face->mouthMode != kMouthTalks)
            BtlObj_SetSubState(object, kMouthTalks, 0);
        else if (!key->shape && !isHeld(face->mouthMode))
            close(face);
    }
    face->lipTime += face->step;
}

void turnJaw(BtlObjFace *face)
{
    face->mouthShape = 0;
    const JawKey *keys = face->jawKeys;
    const Real time = face->talkTime;
    // A closed mouth has a key count of 0, so the jaw stays where stopTalk put it.
    for (i32 i = 1; keys && i < face->talkKeyCount; i++) {
        const JawKey &a = keys[i - 1], &b = keys[i];
        const Real from = Real(a.frame), to = Real(b.frame);
        if (time < from || time > to)
            continue;
        // Two keys on the same frame would otherwise divide by 0. Between frames 4 and 8, time 6
        // gives a part of 0.5.
        const Real part = from == to ? 0.0_r : (time - from) / (to - from);
        const auto between = [part](Real x, Real y) { return x + (y - x) * part; };
        face->jaw = {between(a.angles.x, b.angles.x), between(a.angles.y, b.angles.y), between(a.angles.z, b.angles.z),
                     1.0_r};
        return;
    }
}

void showShape(BtlObjFace *face)
{
    for (i32 i = 1; i < face->talkKeyCount; i++) {
        const TalkKey &a = face->talkKeys[i - 1], &b = face->talkKeys[i];
        // Shapes switch without blending. On a shared frame the earlier key wins: with keys at 0
        // and 4, time 4 still shows the first.
        if (Real(i32{a.frame}) <= face->talkTime && face->talkTime <= Real(i32{b.frame})) {
            face->mouthShape = a.shape;
            return;
        }
    }
}

void stepTalk(BtlObjFace *face)
{
    constexpr i32 kRepeats = 3;
    face->talkTime += face->step;
    if (face->talkTime < face->talkLength)
        return;
    const bool isLong = face->mouthMode == kMouthTalkLong;
    // kMouthTalks starts a new pattern whenever one ends. kMouthTalkOnce stops after its first,
    // and kMouthTalkLong after four: the first and three repeats.
    if (face->mouthMode != kMouthTalks && !(isLong && face->talkRepeats < kRepeats)) {
        BtlObjFace_ResetMouth(face);
        return;
    }
    choosePattern(face);
    face->mouthShape = face->talkKeys[0].shape;
    face->talkRepeats += isLong;
}

void stepMouth(const BtlObj *object, BtlObjFace *face)
{
    switch (face->mouthMode) {
    case kMouthFree:
        BtlObjFace_ResetMouth(face);
        return;
    case kMouthWide:
        face->jaw = {kWideJaw, 0.0_r, 0.0_r, 1.0_r};
        return;
    case kMouthTalks:
    case kMouthTalkOnce:
    case kMouthTalkLong:
        stepTalk(face);
        break;
    case kMouthClosed:
    case kMouthLips:
    case kMouthLipData:
        break;
    // Fixed shapes keep what BtlObj_SetSubState has set; going on below could overwrite it.
    default:
        return;
    }
    if (BtlObjMdl_HasJaw(object))
        turnJaw(face);
    else
        showShape(face);
}

} // namespace

void BtlObjFace_ResetMouth(BtlObjFace *face)
{
    stopTalk(face);
    face->mouthMode = kMouthFree;
    face->lipKeys = nullptr;
    face->lipTime = face->lipEnd = 0.0_r;
    face->lipCursor = face->lipKeyCount = 0;
}

bool BtlObjFace_UsesLips()
{
    return !Port_NetActive() && !Port_TagNetwork();
}

void BObjFace_UpdateMouth(BtlObj *object, BtlObjFace *face)
{
    // Lips come first because they may change the mode, which the mouth then follows in the same
    // update.
    stepLips(object, face);
    stepMouth(object, face);
}

void BtlObj_SetSubState(BtlObj *object, i32 mode, i32 argument)
{
    if (!BtlObj_HasMouth(object))
        return;
    // During network play a numbered lip track gives way to a random pattern of talk.
    if (mode == kMouthLips && !BtlObjFace_UsesLips())
        mode = kMouthTalkLong;
    BtlObjFace *face = object->face;
    const bool usesLips = mode == kMouthLips || mode == kMouthLipData;
    const LipData *lips = usesLips ? findLips(object, mode, argument) : nullptr;
    // If the lip data can't be used the mouth goes on as before. A held mode yields to kMouthFree
    // or another held one.
    if ((usesLips && !lips) || (isHeld(face->mouthMode) && mode != kMouthFree && !isHeld(mode)))
        return;
    // Other modes keep a running lip track. stepLips depends on this, since it asks for
    // kMouthTalks through this function in the middle of a track.
    if (mode == kMouthFree || isHeld(mode))
        BtlObjFace_ResetMouth(face);
    if (mode == kMouthClosed)
        close(face);
    else if (lips)
        startLips(object, face, lips);
    else if (mode == kMouthTalks || mode == kMouthTalkOnce || mode == kMouthTalkLong)
        startTalk(object, face);
    else if (mode >= kMouthShape1 && mode <= kMouthLastHeld)
        face->mouthShape = mode - kMouthShape1 + 1;
    // Set here as well, so that the jaw is open before the next update.
    if (mode == kMouthWide)
        face->jaw.x = kWideJaw;
    // Stored last, because the reset above leaves the mode at kMouthFree.
    face->mouthMode = mode;
}
