/*
 * Keeps a fighter's sphere for the stage collision and the parts of its body that can be hit. Two
 * spheres take turns, so that the one of a frame ago remains for the sweep: BtlObjBody_BeginFrame
 * switches them and BtlObjBody_Update fills the current one. Both kinds of update read the nodes'
 * world matrices, which must be calculated first. An object that isn't a fighter with a body table
 * gets just its measures.
 */
#include "actions/parameters.h"
#include "battle/work.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "sys/files/archive.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

namespace {

constexpr Real kUsualRadius = 4.1_r, kAboveRoot = 1.2_r;

struct BodyTable {
    u32 unused0;
    i32 count;
    u32 unused8[2];
    BtlBodyPart parts[];
};

Real radiusOf(const BtlObj *object)
{
    const BtlParamBlock *parameters = object->files.parameters;
    if (!parameters)
        return kUsualRadius;
    // A block without a radius of its own gives twice the width: 1.5 makes 3.
    return parameters->stageRadius > 0.0_r ? parameters->stageRadius : 2.0_r * object->body.width;
}

void takeSpheres(BtlObjBody *body, i32 now)
{
    body->sphere = &body->spheres[now];
    body->previousSphere = &body->spheres[1 - now];
}

bool isPaused()
{
    return gBattleWork.flags & BattleWork::kPaused;
}

// Centres the sphere on the root, at the chest's height. As y grows downwards, subtracting moves
// it up.
void updateSphere(BtlObj *object)
{
    const BtlObjNode *root = object->nodes[0], *chest = object->nodes[kNodeChest];
    if (!root)
        return;
    ColSphere *sphere = object->body.sphere;
    const Real radius = object->body.radius;
    sphere->radius = radius;
    sphere->radiusSq = radius * radius;
    sphere->center = root->world.row[3];
    sphere->center.y = (chest ? chest : root)->world.row[3].y - kAboveRoot;
    const Real lowest = root->world.row[3].y - kAboveRoot;
    // Lifts a sphere that reaches too low. With the root at -9, the chest at -12 and a radius of
    // 4.1, the centre would be -13.2 and the bottom -9.1, below the limit of -10.2; the centre
    // becomes -14.3.
    if (lowest < sphere->center.y + radius)
        sphere->center.y = root->world.row[3].y - radius - kAboveRoot;
}

void placePart(BtlBodyPart *part)
{
    const Mtx &world = part->instance->world;
    Vec4 offset;
    // The offset is counted from the same origin as the part's pivot, so the pivot is taken off
    // before the node's matrix is applied.
    Vec3_Sub(&offset, &part->offset, &part->modelPart->pivots[0]);
    offset.w = 1.0_r;
    Mtx_MulVec4(&part->sphere.center, &world, &offset);
    Mtx placing = world;
    Mtx_SetTrans(&placing, &part->sphere.center);
    ColObb_Update(&part->box, &placing);
}

void updateParts(BtlObjBody *body)
{
    StgAabb_SetEmpty(&body->partsBox);
    StgAabb_SetEmpty(&body->spheresBox);
    for (BtlBodyPart *part = body->parts; part; part = part->following()) {
        // Parts whose node or model part wasn't found are left out of both boxes.
        if (!part->instance || !part->modelPart)
            continue;
        placePart(part);
        for (const Vec4 &corner : part->box.corner)
            ColBox_AddPointKeepW(&body->partsBox, &corner);
        ColBounds_AddSphere(&body->spheresBox, &part->sphere);
    }
}

} // namespace

i32 BtlObjBody_Exists(const BtlObj *object)
{
    return object->files.bodyTable && object->type == BtlObj::kFighter;
}

void BtlObjBody_Init(BtlObj *object)
{
    constexpr i32 kBodyEntry = 2; // of the model's pack
    const ModelHeader *model = object->model;
    BtlObjBody *body = &object->body;
    *body = {};
    body->height = model->height;
    body->secondHeight = model->secondHeight;
    body->centerHeight = model->centerHeight;
    body->width = model->width;
    // Has to follow the width, which the radius may be taken from.
    body->radius = radiusOf(object);
    if (!BtlObjBody_Exists(object))
        return;
    auto *table = reinterpret_cast<BodyTable *>(object->files.bodyTable.get());
    body->partCount = table->count;
    body->currentRadius = kUsualRadius;
    body->parts = table->parts;
    // The header's 16 bytes don't add a part: ten parts make 4656 bytes, and 4656 / 464 is still
    // 10.
    const std::size_t room = Pack_GetEntry(object->resources->model.data, kBodyEntry).size() / sizeof(BtlBodyPart);
    for (BtlBodyPart *part = body->parts; part; part = part->following()) {
        // A flag ends the list, not the count. Coming to this place means that the flag is
        // missing, and the file is refused before anything behind the entry is read.
        if (part == body->parts + room)
            File_Refuse(object->model);
        part->instance = BtlObj_GetNode(object, part->node);
        part->modelPart = BtlObj_FindBound(object, part->node);
    }
    // Sets the sphere pointers, which updateSphere writes through.
    BtlObjBody_Reset(object);
}

void BtlObjBody_Update(BtlObj *object, i32 parts)
{
    if (!BtlObjBody_Exists(object))
        return;
    if (parts)
        updateParts(&object->body);
    else
        updateSphere(object);
}

void BtlObjBody_BeginFrame(BtlObj *object)
{
    if (!BtlObjBody_Exists(object))
        return;
    if (BtlCharWork *work = object->work) {
        // Contacts move on even in a pause, when the spheres don't.
        work->previousContact = work->contact;
        work->contact = 0;
    }
    BtlObjBody_Swap(&object->body);
}

void BtlObjBody_Swap(BtlObjBody *body)
{
    if (isPaused())
        return;
    // The index names the sphere to use next, so it is taken first and flipped afterwards.
    takeSpheres(body, body->sphereIndex);
    body->sphereIndex = 1 - body->sphereIndex;
}

void BtlObjBody_Reset(BtlObj *object)
{
    BtlObjBody *body = &object->body;
    body->moved = 1;
    // After a swap the index is already on the other sphere; flipping it back keeps the current
    // one, and the next swap takes it again.
    body->sphereIndex = 1 - body->sphereIndex;
    takeSpheres(body, body->sphereIndex);
}

void BtlObjBody_Warp(BtlObj *object, const Vec4 *position)
{
    // Both get the new place, so no sweep can start from the old one.
    for (ColSphere &sphere : object->body.spheres)
        sphere.center = *position;
    BtlObjBody_Reset(object);
}
