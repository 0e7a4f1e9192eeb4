// Commands that move fighters and the camera through a scene.
#include "actions/units.h"
#include "battle/control.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/scene.h"
#include "battle/script/commands.h"
#include "battle/script/facade.h"
#include "battle/script/story_work.h"
#include "cameras/demo_camera.h"
#include "objects/body.h"
#include "objects/object.h"
#include "stages/stage.h"
#include "sys/tasks/operands.h"

#include <algorithm>

// With his body: a change that begins now comes back to where that is.
static void placeAtOnce(BtlChar *fighter)
{
    BtlChar_PlaceAsScripted(fighter);
    BtlObj *object = BtlChar_GetObj(fighter);
    Vec4 centre = fighter->pose.position;
    // The fighter's position is at the height of his body's centre, while the warp takes the point
    // below it: with y 12 and a centre height of 10, the body goes to 2.
    centre.y -= object->body.centerHeight;
    BtlObjBody_Warp(object, &centre);
}

void BtlScriptCmd_StopCharMoves()
{
    for (i32 side = 0; side < 2; side++) {
        if (Gsc_GetCurrentTask()->abort && BtlCtrl_IsInScriptMotion(side)) // a skipped scene puts him there, too
            placeAtOnce(BtlChar_Get(side));
        // Comes after the check above, which has to see the motion while it still runs.
        BtlCtrl_StopMotion(side);
    }
}

void BtlScriptCmd_EndEvent()
{
    // A scene event with a class, which means number 30 or higher, keeps its motions and camera
    // here. Other events, and scripts that run without an event, stop both.
    if (gBtlScript.state && *gBtlScript.state & kEventClass && Story_IsSceneEvent())
        return;
    BtlScriptCmd_StopCharMoves();
    BtlFacade_ClearFixedCamera();
}

// Waits for its places while the stage changes.
i32 BtlScriptCmd_BeginScene(i32 mode, void *)
{
    // The first call returns 0 even if the stage is ready, so the scene begins with an update at
    // the earliest.
    if (mode != kGscUpdate || !BtlStage_IsReady())
        return 0;
    // Without a running event there is no fight to interrupt, so only the placing below is done.
    // An event that wasn't scanned as a scene leaves everything alone.
    if (gBtlScript.state) {
        if (!Story_IsSceneEvent())
            return 1;
        BtlEvent_BeginInterrupt();
        BtlScene_Reset(kResetFighter0);
        BtlScene_Reset(kResetOthers);
    }
    gBtlScript.isInScene = 1;
    for (i32 side = 0; side < 2; side++) {
        Vec4 position, rotation;
        BtlStage_GetStartPlace(side, &position, &rotation, 0);
        BtlCtrl_SetPos(side, &position);
        BtlCtrl_SetRot(side, &rotation);
        BtlCtrl_PlayMotion(side, 0, 1, 0);
    }
    return 1;
}

void BtlScriptCmd_EndScene()
{
    if (gBtlScript.state && !Story_IsSceneEvent())
        return;
    gBtlScript.isInScene = 0;
    for (i32 side = 0; side < 2; side++) {
        BtlCtrl_SetAuraOff(side);
        BtlCtrl_SetChargeFx(side, 0);
    }
    BtlScriptCmd_StopShake();
    // Matches BtlEvent_BeginInterrupt in BtlScriptCmd_BeginScene: both are called under the same
    // conditions, so that they stay paired.
    if (gBtlScript.state)
        BtlEvent_EndInterrupt();
}

static i32 readSide()
{
    // Only bit 15 of the word counts here: 0x8003 means side 1, and the member 3 is ignored.
    return StorySpeaker(Gsc_GetInt()).side;
}

static Vec4 readPosition()
{
    // Each read takes the next operand. Separate declarators are evaluated from left to right,
    // which arguments of one call would not guarantee.
    const Real x = Gsc_GetFloat(), y = Gsc_GetFloat(), z = Gsc_GetFloat();
    return {x, y, z, 1.0_r};
}

static Vec4 readAngles()
{
    const Vec4 degrees = readPosition();
    return {Unit_Radians(degrees.x), Unit_Radians(degrees.y), Unit_Radians(degrees.z), 1.0_r};
}

void BtlScriptCmd_PlaceChar()
{
    const i32 side = readSide();
    const Vec4 position = readPosition(), rotation = readAngles();
    BtlCtrl_SetPos(side, &position);
    BtlCtrl_SetRot(side, &rotation);
}

void BtlScriptCmd_SetCharPos()
{
    const i32 side = readSide();
    const Vec4 position = readPosition();
    BtlCtrl_SetPos(side, &position);
}

void BtlScriptCmd_SetCharDir()
{
    const i32 side = readSide();
    const Vec4 rotation = readAngles();
    BtlCtrl_SetRot(side, &rotation);
}

void BtlScriptCmd_ShowChar()
{
    BtlCtrl_ClearHidden(readSide());
}

void BtlScriptCmd_HideChar()
{
    BtlCtrl_SetHidden(readSide());
}

void BtlScriptCmd_SetAuraOn()
{
    BtlCtrl_SetAuraOn(readSide());
}

void BtlScriptCmd_SetAuraOff()
{
    BtlCtrl_SetAuraOff(readSide());
}

i32 BtlScriptCmd_SetChargeFx(i32 mode, void *)
{
    // Unlike the atOnce commands, this does nothing on abort, so a skipped scene doesn't start the
    // effect.
    if (mode == kGscBegin)
        BtlCtrl_SetChargeFx(readSide(), 1);
    return 1;
}

void BtlScriptCmd_ClearChargeFx()
{
    BtlCtrl_SetChargeFx(readSide(), 0);
}

void BtlScriptCmd_BurstChargeFx()
{
    BtlCtrl_BurstChargeFx(readSide());
}

i32 BtlScriptCmd_MoveChar(i32 mode, void *work)
{
    // The side is kept in the work memory, because updates have to know it and don't read the
    // operands again.
    i32 *side = static_cast<i32 *>(work);
    if (mode == kGscUpdate)
        return !BtlCtrl_IsMotionPlaying(*side);
    if (!BtlScript_Begins(mode))
        return 0;
    *side = readSide();
    const i32 motion = Gsc_GetInt();
    // Plain operands are read before this, since Gsc_FindOption moves the reader to the option's
    // own values.
    const i32 frame = Gsc_FindOption('t') ? static_cast<i32>(Gsc_GetFloat()) : 0;
    const i32 loops = Gsc_FindOption('l') ? Gsc_GetIntOr(1) : 0;
    BtlCtrl_ClearHidden(*side);
    BtlCtrl_PlayMotion(*side, motion, loops, frame);
    // A looping motion is never waited for, as it might not end. On abort the motion is started
    // but not awaited; BtlScriptCmd_StopCharMoves can then put the fighter in his final place.
    return loops || mode == kGscAbort || !Gsc_FindOption('w');
}

void BtlScriptCmd_SetCamera()
{
    const Vec4 position = readPosition(), rotation = readAngles();
    Story_StopCamera();
    DemoCam_SetFixedPose(&position, &rotation);
}

static void startMove()
{
    StoryWork::CameraMove *move = &gBtlScript.move;
    *move = {};
    // Each 'l' option is one key of seven numbers: duration, position and angles. Keys beyond the
    // eighth are dropped.
    const i32 count = std::min<i32>(Gsc_CountOption('l'), StoryWork::kKeys);
    for (i32 i = 0; i < count; i++) {
        Gsc_FindOptionN('l', i);
        StoryCameraKey *key = &move->keys[i];
        key->isUsed = 1;
        key->duration = Gsc_GetFloat();
        key->position = readPosition();
        key->rotation = readAngles();
    }
    // The move starts from the pose that is fixed now, so a camera set just before is its first
    // point.
    DemoCam_GetFixedPose(&move->start.position, &move->start.rotation);
    // Without keys nothing runs, and a command that waits is done at its first update.
    move->runs = count > 0;
}

i32 BtlScriptCmd_MoveCamera(i32 mode, void *)
{
    if (mode == kGscUpdate)
        return !gBtlScript.move.runs;
    // Only the move is stopped; the pose fixed last stays. At a normal end the move isn't touched,
    // so one that the script didn't wait for goes on.
    if (mode == kGscAbort)
        Story_StopCamera();
    if (mode != kGscBegin)
        return 1;
    startMove();
    return !Gsc_FindOption('w');
}

void BtlScriptCmd_ClearCamera()
{
    BtlFacade_ClearFixedCamera();
}

i32 BtlScriptCmd_ShakeCamera(i32 mode, void *)
{
    if (mode != kGscBegin)
        return 1;
    const Real amount = Gsc_GetFloat();
    DemoCam_AddShake(amount);
    // With 'l' the amount is also kept in the shared work, where it stays until
    // BtlScriptCmd_StopShake or Story_ResetView clears it.
    if (Gsc_FindOption('l'))
        gBtlScript.shake = amount;
    return 1;
}

void BtlScriptCmd_StopShake()
{
    gBtlScript.shake = 0.0_r;
    DemoCam_AddShake(0.0_r);
}
