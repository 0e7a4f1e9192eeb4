/*
 * Plays keyed camera films, or shows a fixed pose, through one shared view. A play call binds the
 * animation, notes whom it films and starts the clock at 0; DemoCam_Update then advances the time,
 * evaluates the channels, places the camera relative to the filmed object and applies the view. A
 * stop is merely noted, and DemoCam_IsActive carries it out by resetting everything, so that query
 * changes state. The state lives in gDemoCam, which DemoCam_Init has to create first.
 */
#include "cameras/demo_camera.h"

#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "objects/object.h"
#include "objects/table.h"
#include "stages/stage.h"
#include "sys/files/binder.h"
#include "sys/heap.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <cstring>

Ref<DemoCamWork> gDemoCam;

// Places in the output: three numbers for the position, three for the rotation, then the time of a
// key that was hit exactly.
enum Output { kPosition = 0, kRotation = 3, kReachedKey = 6 };

void DemoCam_Init()
{
    gDemoCam = Heap_New<DemoCamWork>();
    DemoCam_Reset();
}

void DemoCam_Term()
{
    Heap_Free(gDemoCam);
    gDemoCam = nullptr;
}

// Drops the film, the fixed pose, the shake and the height option alike.
void DemoCam_Reset()
{
    *gDemoCam = {};
    View_InitLayout(&gDemoCam->view, kViewWhole);
    Mtx_StoreIdentity(&gDemoCam->base);
    Vec4_SetZeroW1(&gDemoCam->fixedPosition);
    Vec4_SetZeroW1(&gDemoCam->fixedRotation);
}

static bool bind(CamAnim *animation)
{
    constexpr Real kLongest = 10000.0_r; // the battle waits for its end
    Binder file(animation);
    animation->length = std::min(animation->length, kLongest);
    // The channels are bound before their keys, because the key lists hang on the channels.
    file.list(&animation->initial, CamAnim::kOutputs);
    for (CamAnim::Channel &channel : file.list(&animation->channels, animation->channelCount))
        file.list(&channel.keys, channel.keyCount);
    if (!file.isSound())
        File_LeaveOut(animation, "the way of a camera");
    return file.isSound();
}

// Clears whom the film belongs to, so play sets that afterwards. With the identity as its base, a
// film without an object runs in the stage's own coordinates.
void DemoCam_SetAnim(CamAnim *animation)
{
    gDemoCam->animation = bind(animation) ? animation : nullptr;
    gDemoCam->object = gDemoCam->fighter = nullptr;
    Mtx_StoreIdentity(&gDemoCam->base);
}

void DemoCam_SetChr(BtlObj *object)
{
    gDemoCam->fighter = object;
    gDemoCam->object = nullptr;
}

static void start(u32 flags)
{
    if (!gDemoCam->animation)
        return;
    gDemoCam->isFixed = 0;
    // Assigned, not added, so a stop asked for earlier does not end the new film.
    gDemoCam->flags = flags;
}

void DemoCam_Start()
{
    start(DemoCamWork::kPlays);
}

void DemoCam_StartAuto()
{
    start(DemoCamWork::kPlays | DemoCamWork::kAdvances);
}

// The film stays current until DemoCam_IsActive sees the flag.
void DemoCam_Stop()
{
    if (gDemoCam->animation)
        gDemoCam->flags |= DemoCamWork::kShallStop;
}

void DemoCam_SetTime(Real time)
{
    if (!gDemoCam->animation)
        return;
    // Keeps the previous time from lying after the new one: going from 50 to 0 gives 0, going from
    // 10 to 30 gives 10.
    gDemoCam->previousTime = std::min(gDemoCam->time, time);
    gDemoCam->time = time;
}

Real DemoCam_GetTime()
{
    return gDemoCam->animation ? gDemoCam->time : 0.0_r;
}

Real DemoCam_GetLength()
{
    return gDemoCam->animation ? gDemoCam->animation->length : 0.0_r;
}

Real DemoCam_AnimLength(CamAnim *animation)
{
    return animation ? animation->length : 0.0_r;
}

// Returns 0 without an animation.
static i32 play(u8 *animation, BtlObj *object, BtlObj *fighter)
{
    if (!animation)
        return 0;
    DemoCam_SetAnim(reinterpret_cast<CamAnim *>(animation));
    if (!gDemoCam->animation)
        return 0;
    gDemoCam->object = object;
    gDemoCam->fighter = fighter;
    DemoCam_SetTime(0.0_r);
    DemoCam_StartAuto();
    return 1;
}

i32 DemoCam_PlayObjAnim(i32 objectId, i32 animation)
{
    BtlObj *object = BtlObj_Get(objectId);
    return object && play(object->files.cameras[animation], object, nullptr);
}

void DemoCam_PlayCharAnim(i32 objectId, i32 technique)
{
    constexpr i32 kMovesWithBody = 2; // the ultimate

    BtlObj *object = BtlObj_Get(objectId);
    if (!object)
        return;
    // Technique 2 is based on the object's root node, the others on the fighter's placement;
    // updateBase tells them apart by which of the two pointers is set.
    const bool follows = technique == kMovesWithBody;
    play(object->files.techniqueCameras[technique], follows ? object : nullptr, follows ? nullptr : object);
}

i32 DemoCam_PlayStageAnim(i32 member)
{
    if (!play(BtlStage_GetFileMember(member), nullptr, nullptr))
        return 0;
    // Added after play, which replaces the flags.
    gDemoCam->flags |= DemoCamWork::kEndsItself;
    return 1;
}

i32 DemoCam_OwnedBy(const CamAnim *animation, const BtlObj *object)
{
    return gDemoCam->animation == animation && gDemoCam->fighter == object;
}

const BtlObj *DemoCam_GetFilmed()
{
    return gDemoCam->object ? gDemoCam->object : gDemoCam->fighter;
}

void DemoCam_SetFixedPose(const Vec4 *position, const Vec4 *rotation)
{
    // While the pose is fixed, DemoCam_IsActive returns before it looks at the stop, so the old
    // film is not reset until the pose is cleared.
    DemoCam_Stop();
    gDemoCam->isFixed = 1;
    gDemoCam->fixedPosition = *position;
    gDemoCam->fixedRotation = *rotation;
    gDemoCam->fixedPosition.w = gDemoCam->fixedRotation.w = 1.0_r;
}

void DemoCam_GetFixedPose(Vec4 *position, Vec4 *rotation)
{
    *position = gDemoCam->fixedPosition;
    *rotation = gDemoCam->fixedRotation;
}

void DemoCam_ClearFixed()
{
    gDemoCam->isFixed = 0;
}

i32 DemoCam_IsFixed()
{
    return gDemoCam->isFixed;
}

void DemoCam_SetScaleHeight(i32 on)
{
    gDemoCam->scalesHeight = on;
}

void DemoCam_AddShake(Real time)
{
    CamShake_Add(&gDemoCam->shake, 1.0_r, time);
}

Real DemoCam_GetShakeTime()
{
    return CamShake_GetTime(&gDemoCam->shake);
}

i32 DemoCam_IsInUse()
{
    return gDemoCam->animation || gDemoCam->isFixed;
}

i32 DemoCam_IsActive()
{
    if (!gDemoCam)
        return 0;
    if (gDemoCam->isFixed)
        return 1;
    if (!gDemoCam->animation)
        return 0;
    // After the reset the flags are 0, so the same call already reports that nothing plays.
    if (gDemoCam->flags & DemoCamWork::kShallStop)
        DemoCam_Reset();
    return (gDemoCam->flags & DemoCamWork::kPlays) != 0;
}

// Needs at least one key, which evaluate checks, and keys in the order of their times. Before the
// first key its value holds, and after the last one the last value.
static Real evaluateChannel(const CamAnim::Channel &channel, Real time, Real *reached)
{
    const CamAnim::Key *first = channel.keys, *end = first + channel.keyCount;
    const CamAnim::Key *next = std::find_if(first, end, [=](const CamAnim::Key &key) { return key.time >= time; });
    // An exact hit is reported and also keeps equal times out of the division below.
    if (next != end && next->time == time) {
        *reached = Real(static_cast<i32>(time));
        return next->value;
    }
    if (next == first)
        return next->value;
    const CamAnim::Key &previous = next[-1];
    if (next == end || previous.flags & CamAnim::Key::kHolds)
        return previous.value;
    // Linear between the keys: from 0 at time 10 to 5 at time 20, time 14 gives 0 + 5 * 4 / 10 =
    // 2.
    return previous.value + (next->value - previous.value) * (time - previous.time) / (next->time - previous.time);
}

static void evaluate(const CamAnim &animation, Real time, Real output[CamAnim::kOutputs])
{
    // Outputs without a usable channel keep their initial value.
    std::copy_n(&animation.initial[0], CamAnim::kOutputs, output);
    for (i32 i = 0; i < animation.channelCount; i++) {
        const CamAnim::Channel &channel = animation.channels[i];
        // The output's number comes from the animation's data and is used as an index, so it is
        // checked here.
        if (channel.keyCount > 0 && channel.output >= 0 && channel.output < CamAnim::kOutputs)
            output[channel.output] = evaluateChannel(channel, time, &output[kReachedKey]);
    }
}

static void showFixed(DemoCamWork *demo)
{
    // Copies, so that the shake does not pile up in the fixed pose.
    Vec4 position = demo->fixedPosition, rotation = demo->fixedRotation, offset, turn;
    CamShake_Calc(&demo->shake, &offset, &turn);
    CamShake_Tick(&demo->shake);
    Vec3_Add(&position, &position, &offset);
    Vec3_Add(&rotation, &rotation, &turn);
    View_SetTransform(&demo->view.view, &demo->view.viewUsed, &position, &rotation);
    View_UpdateMatrices(&demo->view, &position);
}

static void advance(DemoCamWork *demo)
{
    constexpr Real kStep = 2.0_r;

    if (!(demo->flags & DemoCamWork::kAdvances) || gBattleWork.flags & BattleWork::kPaused)
        return;
    const Real length = demo->animation->length;
    // The time stops exactly at the length: from 100 of 101 it goes to 101, not 102. The film then
    // stays on its last pose, unless it ends itself.
    if (demo->time + kStep > length) {
        if (demo->flags & DemoCamWork::kEndsItself)
            demo->flags |= DemoCamWork::kShallStop;
        demo->previousTime = std::min(demo->time, length);
        demo->time = length;
    } else {
        demo->previousTime = demo->time;
        demo->time += kStep;
    }
}

// An object comes before a fighter. With neither, the base remains as it was.
static void updateBase(DemoCamWork *demo)
{
    if (demo->object) {
        if (const BtlObjNode *root = BtlObj_GetNode(demo->object, 0))
            demo->base = root->world;
    } else if (demo->fighter) {
        demo->base = demo->fighter->placement.world;
    }
}

static Real wrapAngle(Real angle)
{
    // Two rounds bring angles of up to 5 pi either way into range; 7.0 becomes 0.72.
    for (i32 turn = 0; turn < 2; turn++) {
        if (angle > kPi)
            angle -= kTwoPi;
        if (angle < -kPi)
            angle += kTwoPi;
    }
    return angle;
}

static Real getHeightScale(const DemoCamWork *demo)
{
    const BtlObj *object = demo->object;
    // Applies just to films based on an object, since those of a fighter leave it null. A
    // demoHeight of 1.65 gives 1.5, and 1.1 leaves the film unchanged.
    if (!demo->scalesHeight || !object || !object->files.parameters || !BtlCharApi_UsesCommonTables(object->id))
        return 1.0_r;
    return object->files.parameters->demoHeight / 1.1_r;
}

static void placeCamera(DemoCamWork *demo, Mtx *camera)
{
    Vec4 offset, turn;
    CamShake_Calc(&demo->shake, &offset, &turn);
    CamShake_Tick(&demo->shake);
    const Real *position = &demo->output[kPosition], *rotation = &demo->output[kRotation];
    Mtx_StoreIdentity(camera);
    Mtx_RotateX(camera, camera, wrapAngle(rotation[0] + turn.x));
    Mtx_RotateY(camera, camera, wrapAngle(rotation[1] + turn.y));
    Mtx_RotateZ(camera, camera, wrapAngle(rotation[2] + turn.z));
    // The scale applies to the film's own height but not to the shake.
    camera->row[3] = {position[0] + offset.x, position[1] * getHeightScale(demo) + offset.y, position[2] + offset.z,
                      1.0_r};
    // Up to here the camera is relative to the filmed object; the base takes it into the stage.
    Mtx_Mul(camera, &demo->base, camera);
}

static void setView(DemoCamWork *demo, const Mtx &camera)
{
    Mtx_InverseRT(&demo->view.view, &camera);
    demo->view.viewUsed = demo->view.view;
    Vu0View_LoadMtx(&demo->view.view);
}

// Not behind a wall of the stage, as seen from the one whom it films.
static void stayInStage(DemoCamWork *demo, Mtx *camera)
{
    const BtlObj *filmed = DemoCam_GetFilmed();
    if (!filmed || !BtlStage_IsReady())
        return;
    Vec4 target, eye;
    BtlCharApi_GetCamReference(filmed->id, &target);
    if (!BtlCam_TraceStage(&eye, &camera->row[3], &target, nullptr))
        return;
    // Just the place changes and the rotation stays, so the view has to be set again from the
    // moved camera.
    camera->row[3] = eye;
    camera->row[3].w = 1.0_r;
    setView(demo, *camera);
}

// Returns 1 if there is nothing to show and 0 once the view is applied. A fixed pose comes before
// a film, whose time stands still meanwhile.
i32 DemoCam_Update()
{
    DemoCamWork *demo = gDemoCam;
    if (demo->isFixed) {
        showFixed(demo);
    } else if (!demo->animation) {
        return 1;
    } else {
        advance(demo);
        updateBase(demo);
        evaluate(*demo->animation, demo->time, demo->output);
        Mtx camera;
        placeCamera(demo, &camera);
        setView(demo, camera);
        stayInStage(demo, &camera);
        // Comes last, because stayInStage may have moved the eye that is passed here.
        View_UpdateMatrices(&demo->view, &camera.row[3]);
    }
    View_Apply(&demo->view, 1);
    return 0;
}
