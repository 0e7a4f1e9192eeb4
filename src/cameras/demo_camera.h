// The demo camera: filmed moves of the camera from models, techniques, stages and effects, or a fixed view. While it is
// in use it takes the picture from the battle's cameras.
#pragma once

#include "cameras/shake.h"
#include "cameras/view.h"
#include "core/math/types.h"
#include "core/ref.h"

struct BtlObj;

// As the files hold it. Offsets count from the animation and become addresses at its first use.
struct CamAnim {
    struct Key {
        static constexpr u8 kHolds = 0x10; // no way to the next key

        u8 flags;
        u8 unused1[3];
        Real time;
        Real value;
        u32 unused12[5];
    };

    struct Channel {
        i32 output;
        Ref<Key> keys;
        i32 keyCount;
        u32 unused12;
    };

    static constexpr i32 kOutputs = 8; // position, rotation, and two that aren't used

    u32 unused0;
    u32 unused4;
    Ref<Channel> channels;
    i32 channelCount;
    u32 unused16;
    Real length; // frames
    Ref<Real> initial;
    u32 extra; // of other readers
    i32 extraCount;
};
static_assert(sizeof(CamAnim) == 36 && sizeof(CamAnim::Key) == 32 && sizeof(CamAnim::Channel) == 16);

struct DemoCamWork {
    enum Flag : u32 { kPlays = 0x1, kShallStop = 0x2, kAdvances = 0x4, kEndsItself = 0x8 };

    View view;
    Mtx base; // the space that the animation plays in
    Real output[CamAnim::kOutputs];
    Ref<CamAnim> animation; // null for none
    Vec4 fixedPosition, fixedRotation;
    Real time, previousTime;
    Ref<BtlObj> object;  // whose first node is the base
    Ref<BtlObj> fighter; // whose place is the base
    u32 flags;
    CamShake shake;
    i32 isFixed;
    i32 scalesHeight;
};

extern Ref<DemoCamWork> gDemoCam; // null outside battles

void DemoCam_Init();
void DemoCam_Term();
void DemoCam_Reset();

// These begin at once and advance by themselves. 0 when there is no such animation.
i32 DemoCam_PlayObjAnim(i32 objectId, i32 animation);
void DemoCam_PlayCharAnim(i32 objectId, i32 technique); // 0 to 2
i32 DemoCam_PlayStageAnim(i32 member);

void DemoCam_SetAnim(CamAnim *animation);
void DemoCam_Start(); // the caller sets the time
void DemoCam_StartAuto();
void DemoCam_Stop();
void DemoCam_SetTime(Real time);
Real DemoCam_GetTime();
Real DemoCam_GetLength();
Real DemoCam_AnimLength(CamAnim *animation);
void DemoCam_SetChr(BtlObj *object);
i32 DemoCam_OwnedBy(const CamAnim *animation, const BtlObj *object);
const BtlObj *DemoCam_GetFilmed(); // whose film it plays, or null

void DemoCam_SetFixedPose(const Vec4 *position, const Vec4 *rotation);
void DemoCam_GetFixedPose(Vec4 *position, Vec4 *rotation);
void DemoCam_ClearFixed();
i32 DemoCam_IsFixed();

void DemoCam_SetScaleHeight(i32 on); // for fighters who look like somebody smaller
void DemoCam_AddShake(Real time);
Real DemoCam_GetShakeTime();

i32 DemoCam_IsActive(); // also carries out a stop
i32 DemoCam_IsInUse();
i32 DemoCam_Update(); // 1 when there was nothing to show
