/*
 * Brings every live and active object forward by one frame, unless the battle is paused. The
 * stage's light is taken over first; then each object goes through animation, bounds, face, flash,
 * fade, shadow and alpha. The bounds come after the animation because they use the node matrices
 * that it calculates. A held object skips only the animation.
 */
#include "objects/object.h"

#include "battle/work.h"
#include "models/shadow.h"
#include "objects/light.h"
#include "objects/look.h"
#include "objects/nodes.h"
#include "objects/table.h"
#include "stages/stage.h"
#include "sys/math/colour.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

namespace {

void updateLight()
{
    constexpr i32 kObjectColour = 8;
    if (!BtlStage_IsReady())
        return;
    Vec4 direction;
    BtlStage_GetObjectLightDir(&direction);
    BtlObjLight_SetDir(&direction);
    Vec4 colour = {10.0_r, 10.0_r, 40.0_r, 64.0_r};
    if (const u8 *colours = BtlStage_GetLightColors())
        colour = Colour_FromBytes(colours + kObjectColour);
    BtlObjLight_SetColor(&colour);
}

// Positions are saved before the step, while they are still those of the last frame. The matrices
// are calculated once for the chains to work from and again to take in what the chains changed.
void animate(BtlObj *object)
{
    BtlObj_SaveNodePositions(object, 0);
    BtlObjAnim_Step(object);
    BtlObjAnim_SamplePose(object);
    BtlObjAnim_UpdateEvents(object);
    BtlObjPose_CalcMatrices(object);
    BtlObj_UpdateChains(object);
    BtlObjPose_CalcMatrices(object);
}

// A part's box turns with its node.
void addBox(ColBox *bounds, const ModelPart *part, const BtlObjNode *node)
{
    Vec4 center;
    // The box centre is taken relative to the part's first pivot: a centre at 5 with a pivot at 3
    // gives 2.
    Vec3_Sub(&center, &part->boxCenter, &part->pivots[0]);
    center.w = 1.0_r;
    Mtx world = node->world;
    // With the turned centre as the translation, the corners below can be given as plus or minus
    // half the size. Each bit of the number picks a sign: corner 5 is +x, -y, +z.
    Mtx_MulVec4(&world.row[3], &node->world, &center);
    const Vec3 &half = part->boxHalf;
    for (u32 corner = 0; corner < 8; corner++) {
        Vec4 point = {corner & 1 ? half.x : -half.x, corner & 2 ? half.y : -half.y, corner & 4 ? half.z : -half.z,
                      1.0_r};
        Mtx_MulVec4(&point, &world, &point);
        ColBox_AddPoint(bounds, &point);
    }
}

void update(BtlObj *object)
{
    // BtlObj_FinishVisibility collects the flags of the views in here, so they must start from
    // zero.
    object->mergedFlags = 0;
    if (!object->animation.held)
        animate(object);
    BtlObj_UpdateBounds(object);
    BtlObj_UpdateFace(object);
    BtlObjFlash_Step(object);
    BtlObjFade_Step(object);
    ObjShadow_Update(object);
    BtlObj_UpdateAlpha(object);
}

} // namespace

void BtlObj_UpdateAll()
{
    if (Battle_GetWork()->flags & BattleWork::kPaused)
        return;
    updateLight();
    for (ListNode *node = BtlObj_GetUsedList()->head; node; node = node->next) {
        BtlObj *object = &static_cast<BtlObjSlot *>(node)->object;
        if (object->isLive && object->isActive)
            update(object);
    }
}

void BtlObj_UpdateBounds(BtlObj *object)
{
    // An object that shows no part keeps this empty box.
    StgAabb_SetEmpty(&object->bounds);
    for (ModelPart *part = object->parts; part; part = part->following()) {
        BtlObjNode *node = object->nodes[part->node];
        if (part->hasMesh && node) {
            node->isShown = static_cast<u8>(BtlObj_IsNodeShown(object, part->node));
            if (node->isShown)
                addBox(&object->bounds, part, node);
        }
    }
}

void BtlObj_UpdateAlpha(BtlObj *object)
{
    constexpr i32 kFull = 127;
    // Capped at the top: 100 with a bias of 40 gives 127.
    for (u32 slot = 0; slot < std::size(object->alphas); slot++)
        object->alphas[slot] = static_cast<u8>(std::min(object->model->alphas[slot] + object->alphaBias, kFull));
}
