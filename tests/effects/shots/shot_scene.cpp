/*
 * Puts two fighters 100 apart and steps the battle frame by frame with events that the caller
 * chooses. The constructor makes teams, objects and fighters but no tasks; those come with
 * begin(), and shoot() and frame() build on them. Each frame() first writes the events into both
 * objects' animations, then updates the scene and the detection, and at last asks what fighter 0's
 * shots have seen. draw() shows what the frames before it have left.
 */
#include "tests/effects/shots/shot_scene.h"

#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/fighter/flags.h"
#include "battle/fighter/table.h"
#include "battle/scene.h"
#include "battle/setup.h"
#include "effects/detection.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/manager.h"
#include "objects/animation.h"
#include "objects/body.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"
#include "sys/tasks/task.h"
#include "tests/battle/battle_setup.h"
#include "tests/models/model_scene.h"

void ShotScene::place(i32 fighter, float x)
{
    BtlObj *object = BtlObj_Get(fighter);
    BtlObjAnim_PlayAuto(object, 0, 2);
    object->placement.position = {Real(x), 0.0_r, 0.0_r, 1.0_r};
    BtlObjXf_Update(object);
    BtlObjAnim_SamplePose(object);
    BtlObjPose_CalcMatrices(object);
    BtlObjBody_Update(object, 1);
    // The fighter keeps a position of its own beside the object's; both must agree, also when a
    // test moves him between two frames.
    BtlChar_Get(fighter)->pose.position = object->placement.position;
    BtlChar_SetHeldFlag(BtlChar_Get(fighter), kFlagFight);
}

ShotScene::ShotScene()
{
    for (i32 side = 0; side < 2; side++) {
        setUpTeam(side, BattleSide::kHuman, {kSailor});
        BattleSide_SetObjId(side, create(side, 0)->id);
    }
    BtlChar_AllocAll(2);
    place(0, 0);
    place(1, 100);
    BtlChar_Get(0)->pose.rotation.y = 1.5707963_r; // towards the other
    BtlChar_Get(0)->action = kActionUltimateStart;
    Ot_Init();
    lookFrom({50, -30, -150}, {50, -12, 0});
}

void ShotScene::begin()
{
    BtlScene_Init(kLayerShots);
}

EftShotParam *ShotScene::parametersOf(i32 slot)
{
    return EftShot_GetSlot(0, slot)->parameters;
}

void ShotScene::shoot(i32 slot, float seconds)
{
    const EftShotReq request{0, slot, BtlObj_Get(0)->zone, 1.0_r, Real(seconds), 20.0_r, 0.0_r};
    EftShot_Request(&request);
}

static void setEvents(i32 fighter, u32 events)
{
    constexpr u32 kRightHand = 1 << 11;

    BtlObjAnim *animation = &BtlObj_Get(fighter)->animation;
    // Starting from zero drops the events of the frame before, so that each lasts for one frame
    // only.
    animation->activeCount = 0;
    // Walks the event bits from low to high and adds one entry for each that is set: kEventStart |
    // kEventFire gives an activeCount of 2, and 0 leaves it at 0.
    for (u32 event = kEventStart; event <= kEventCue6; event <<= 1) {
        if (!(events & event))
            continue;
        animation->activeMasks[animation->activeCount] = EftShot_AttrMaskFromBits(event);
        animation->activeArguments[animation->activeCount++] = kRightHand;
    }
}

u32 ShotScene::frame(u32 events, u32 opponentEvents)
{
    setEvents(0, events);
    setEvents(1, opponentEvents);
    BtlScene_Update();
    EftDet_Update();
    BtlScene_PostUpdate();
    for (i32 view = 0; view < 2; view++)
        BtlTaskList_Draw(BtlTaskList_GetRoot());
    return EftTechEvt_GetEvents(0);
}

u32 ShotScene::frames(i32 count)
{
    u32 events = 0;
    while (count--)
        events |= frame();
    return events;
}

bool ShotScene::isHeld(i32 flag)
{
    return BtlChar_TestFlag(BtlChar_Get(0), flag);
}

Screenshot ShotScene::draw()
{
    drawGameFrame([] { Ot_Draw(); }); // what the frames before have left
    return drawGameFrame([] {
        Gfx_AddDefaultEnv();
        BtlScene_Draw(1);
        Ot_Draw();
    });
}

// Judges a pixel by its second lowest byte alone: 0x2900 counts, since 0x29 is 41, but 0x2800 with
// exactly 40 does not.
u32 ShotScene::countLitPixels(const Screenshot &picture)
{
    constexpr u32 kBright = 40;
    u32 count = 0;
    for (u32 i = 0; i < Screenshot::kWidth * Screenshot::kHeight; i++)
        count += (picture.at(i % Screenshot::kWidth, i / Screenshot::kWidth) >> 8 & 0xFF) > kBright;
    return count;
}
