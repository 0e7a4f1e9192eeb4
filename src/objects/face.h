// Eyes and mouths of battle objects.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "sys/containers/list.h"

struct BtlObj;
struct TexRecord;

struct LipKey {
    u16 frame;
    u16 shape; // 0 closed
};

struct TalkKey {
    i16 frame;
    i16 shape;
};

struct JawKey {
    Vec3 angles;
    i32 frame;
};

struct BtlObjFace : SListNode {
    static constexpr u32 kEyes = 1, kMouth = 2;

    u32 kinds;
    i32 blinkCountdown, blinkFrames;
    i32 eyeFrame; // 0 open, 1 closed, others a picture of the set
    i32 forcedEyeFrame;
    i32 mouthMode;
    i32 mouthShape; // 0 none, 1 to 8
    Ref<const JawKey> jawKeys;
    Ref<const TalkKey> talkKeys;
    Ref<const LipKey> lipKeys;
    Real step;
    Real talkLength, talkTime;
    i32 talkKeyCount;
    u16 lipCursor, lipKeyCount;
    Real lipTime, lipEnd;
    Vec4 jaw;
    i32 talkRepeats;
};

void BtlObj_CreateFace(BtlObj *object); // for a model that has eyes or a mouth to change
void BtlObj_FreeFace(BtlObj *object);
void BtlObj_UpdateFace(BtlObj *object);

enum BtlMouthMode : i32 {
    kMouthFree,
    kMouthClosed,
    kMouthLips,     // by data of the fighter's; the argument is their number
    kMouthTalks,    // until it is told otherwise
    kMouthTalkOnce, // a few syllables
    kMouthShape1,   // to 4
    kMouthHeld = 9, // these four give way only to one another, and to being freed
    kMouthWide = 10,
    kMouthLastHeld = 12,
    kMouthTalkLong = 13,
    kMouthLipData = 14, // the argument is their address
};
void BtlObj_SetSubState(BtlObj *object, i32 mode, i32 argument);
i32 BtlObj_GetMouthMode(const BtlObj *object); // -1 without a face

void BtlObj_SetEyeFrame(BtlObj *object, i32 frame); // 9 lets them blink again
i32 BtlObj_GetEyeFrame(const BtlObj *object);       // -1 without a face
i32 BtlObj_HasEyes(const BtlObj *object);
i32 BtlObj_HasMouth(const BtlObj *object);

// The mesh of the mouth's shape, or -1 for the model's own.
i32 BtlObj_GetSubState(const BtlObj *object);

// What the face shows in this frame; null for the model's own texture.
const TexRecord *BtlObj_GetFaceTexture(const BtlObj *object);

// A jaw is turned instead of showing shapes. Its turn is 0, without a result, when there is no face.
i32 BtlObj_IsJawActive(const BtlObj *object);
i32 BtlObj_GetJawRot(const BtlObj *object, Quat *out);

// What the model brings for its mouth.
i32 BtlObjMdl_HasLipTrack(const BtlObj *object, i32 number);
i32 BtlObjMdl_HasJaw(const BtlObj *object);
i32 BtlObjMdl_HasMouthSet(const BtlObj *object, i32 number); // from 1: eight meshes, then eight textures
i32 BtlObjMdl_HasMouth(const BtlObj *object);
