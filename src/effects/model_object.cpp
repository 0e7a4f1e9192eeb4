/*
 * Lets effect code drive battle objects by id instead of by pointer. Each setter looks the id up
 * again and does nothing when there is no such object, so callers need not check first. Position
 * and rotation go only into the placement, while a whole matrix is handed to the object's
 * transform code.
 */
#include "effects/model_object.h"

#include "objects/object.h"
#include "objects/table.h"

i32 EftObj_Create(BtlResFiles *record, u8 *model)
{
    constexpr i32 kSize = 32;

    // Tested before the record is cleared, so a null model leaves the caller's record as it was.
    if (!model)
        return -1;
    *record = {};
    record->model.data = model;
    record->model.size = kSize;
    return BtlObj_Create(BtlObj::kEffect, record, 1);
}

void EftObj_Destroy(i32 id)
{
    BtlObj_Destroy(id);
}

void EftObj_SetPos(i32 id, const Vec4 *position)
{
    if (BtlObj *object = BtlObj_Get(id))
        object->placement.position = *position;
}

void EftObj_SetRot(i32 id, const Vec4 *rotation)
{
    if (BtlObj *object = BtlObj_Get(id))
        object->placement.rotation = *rotation;
}

void EftObj_UpdateMtx(i32 id)
{
    if (BtlObj *object = BtlObj_Get(id))
        BtlObjXf_Update(object);
}

void EftObj_SetMtx(i32 id, const Mtx *world)
{
    if (BtlObj *object = BtlObj_Get(id))
        BtlObjXf_SetMtx(object, world);
}

void EftObj_SetVisible(i32 id, i32 on)
{
    if (BtlObj *object = BtlObj_Get(id))
        object->flags = on ? object->flags | BtlObj::kShown : object->flags & ~BtlObj::kShown;
}

void EftObj_PlayAnim(i32 id, i32 clip, i32 mode)
{
    if (BtlObj *object = BtlObj_Get(id))
        BtlObjAnim_PlayModel(object, clip, mode);
}

i32 EftObj_IsAnimPlaying(i32 id)
{
    const BtlObj *object = BtlObj_Get(id);
    // A missing object counts as not playing, so waiting for the end of a clip cannot hang on it.
    return object && BtlObjAnim_GetMode(object) != 0;
}
