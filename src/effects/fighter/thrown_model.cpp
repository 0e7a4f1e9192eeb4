/*
 * Holds what all thrown models share: the manager with the model, and the flight, spin, hit record
 * and drawing of each object. Setup starts an object at the thrower's node and makes its model.
 * After that the kinds call the steps from their own updates: fly first, then register the hit
 * with the new position, and spin before placing the model. The age and the radius are left to the
 * kinds.
 */
#include "effects/fighter/thrown_model.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "effects/effect_class.h"
#include "effects/hits.h"
#include "effects/maths.h"
#include "effects/model_object.h"
#include "effects/random.h"
#include "effects/shots/manager.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

ThrownMgr *EftThrownMgr_Init(BtlTask *task, const u8 *pack, u32 size)
{
    constexpr u32 kThrown = 10;

    ThrownMgr *manager = EftKind_New<ThrownMgr>();
    *static_cast<Ref<ThrownMgr> *>(task->work.get()) = manager;
    manager->model = BtlScene_GetPackEntry(pack, 1);
    BtlTask_CreateChildList(task, kThrown, size);
    return manager;
}

ThrownMgr *EftThrownMgr_Get(const BtlTask *manager)
{
    return static_cast<Ref<ThrownMgr> *>(manager->work.get())->get();
}

static ThrownModel *thrownOf(const BtlTask *task)
{
    return static_cast<ThrownModel *>(task->work.get());
}

static Real drawSpinRate()
{
    // A fraction of 0 gives 27 degrees a frame, 0.5 gives 32. The second draw picks the direction.
    const Real rate = 10.0_r * EftRand_Fraction() - 5.0_r + 32.0_r;
    return EftRand_Fraction() < 0.5_r ? rate : -rate;
}

void EftThrown_Setup(BtlTask *task, const EftKiReq *request)
{
    ThrownModel *thrown = thrownOf(task);
    thrown->request = *request;
    thrown->request.turner = static_cast<i16>(TagBattle_Target(request->owner));
    BtlCharApi_GetNodePos(request->owner, request->node, &thrown->position);
    // The first hit test thus covers the way from the chest to the hand, so an opponent who stands
    // very close isn't passed over.
    BtlCharApi_GetNodePos(request->owner, kNodeChest, &thrown->previousPosition);
    thrown->origin = thrown->position;
    Vec3_Scale(&thrown->velocity, &request->direction, request->speed);
    thrown->gravity = 0.5_r;
    thrown->spinRate = drawSpinRate();
    thrown->flags |= ThrownModel::kShown | ThrownModel::kHits;
    thrown->object = EftObj_Create(&thrown->files, EftThrownMgr_Get(BtlTask_GetParent(task))->model);
    // Places the model right away, so that it doesn't stay at the origin until the first update.
    EftThrown_Place(thrown, 1.0_r, 0.0_r);
    EftShot_TagTask(task, request->owner);
}

void EftThrown_Fly(ThrownModel *thrown)
{
    // The first flight keeps the chest as the previous position; from the second on it is the
    // place of the frame before.
    if (thrown->flags & ThrownModel::kMoved)
        thrown->previousPosition = thrown->position;
    thrown->flags |= ThrownModel::kMoved;
    Vec3_Add(&thrown->position, &thrown->position, &thrown->velocity);
    // Positive y points down. Gravity counts from the next frame: with a velocity of -2.0 the
    // object first moves by -2.0, then by -1.5.
    thrown->velocity.y += thrown->gravity;
}

void EftThrown_Spin(ThrownModel *thrown)
{
    // The rate loses its fraction before it is multiplied: 29.5 counts as 29, and at age 20 that
    // makes 580, or 220 degrees.
    const i32 degrees = thrown->age * static_cast<i32>(thrown->spinRate) % 360;
    thrown->spin = EftMath_WrapAngle(Real(degrees) * kPi / 180.0_r);
}

void EftThrown_AddHit(BtlTask *task, u32 flags)
{
    ThrownModel *thrown = thrownOf(task);
    EftHitRec *hit = EftHit_GetNew();
    hit->origin = thrown->origin;
    hit->position = thrown->position;
    hit->previousPosition = thrown->previousPosition;
    hit->velocity = thrown->velocity;
    hit->flags = flags;
    hit->task = task;
    // Points into the object's own record, so the record must last until the frame's hits are
    // dealt with.
    hit->blast = &thrown->request;
    EftHit_AddSpheres(hit, thrown->radius);
}

void EftThrown_Show(const ThrownModel *thrown)
{
    EftObj_SetVisible(thrown->object, thrown->flags & ThrownModel::kShown &&
                                          !BtlScene_IsEffectHidden(thrown->request.owner, kEftKiBlast));
}

void EftThrown_Place(const ThrownModel *thrown, Real scale, Real sinks)
{
    Mtx world;
    Mtx_StoreIdentity(&world);
    Mtx_ScaleDiagUniform(&world, &world, scale);
    Mtx_RotateX(&world, &world, EftMath_WrapAngle(-thrown->spin));
    Vec4 place = thrown->position;
    place.y += sinks;
    // The translation is set last, so that neither scale nor rotation moves the object. The offset
    // goes into a copy and leaves the flight alone.
    Mtx_SetTrans(&world, &place);
    EftObj_SetMtx(thrown->object, &world);
}

void EftThrown_Term(BtlTask *task)
{
    const ThrownModel *thrown = thrownOf(task);
    // A negative number means that no model was made, so there is nothing to destroy.
    if (thrown->object >= 0)
        EftObj_Destroy(thrown->object);
}
