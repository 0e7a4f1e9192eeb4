// What of the stage's model a view sees.
#include "battle/work.h"
#include "cameras/view.h"
#include "stages/breakables/debris.h"
#include "stages/file/record.h"
#include "stages/model.h"
#include "stages/model/frustum.h"
#include "sys/math/vector.h"

#include <algorithm>

namespace {

// Marks are set here and cleared nowhere but at the start of StgModel_Cull, so a chunk that is
// reached twice does no harm.
void markPart(const StgPart &part)
{
    for (i32 i = 0; i < part.count; i++)
        gBtlStage->marks[part.chunks[i]->mark] = 1;
}

void markCell(const StgCell &cell, StgVisibility visibility, const StgFrustum &frustum)
{
    for (i32 i = 0; i < cell.count; i++) {
        const StgPart *part = cell.parts[i];
        if (!part || !(part->flags & StgPart::kShown))
            continue;
        // In a cell that is wholly inside, the parts skip their own test; in a partly visible one,
        // each shown part is tested by itself.
        if (visibility == kStgInside || StgFrustum_TestPart(*part, frustum) != kStgOutside)
            markPart(*part);
    }
}

void StgModel_CullCell(StgCell *cell, StgVisibility visibility, const StgFrustum &frustum)
{
    // The children of a cell that is wholly inside inherit the answer untested. Below a cell that
    // is outside nothing is visited, so deeper cells keep the visibility of an earlier call.
    if (visibility == kStgPartly) {
        // The box halves with every level: with a cellSize of 100, half a side is 200 at level 0,
        // 100 at level 1 and 50 at level 2.
        const Real parts = Real(static_cast<i32>(1u << (cell->level & StgCell::kLevel)));
        visibility = StgFrustum_TestBox(frustum, cell->center, 2.0_r * gBtlStage->cellSize / parts);
    }
    cell->visibility = visibility;
    if (visibility == kStgOutside)
        return;
    markCell(*cell, visibility, frustum);
    for (StgCell *child : cell->children) {
        if (child)
            StgModel_CullCell(child, visibility, frustum);
    }
}

Real Stg_FadeRatio(i32 time, i32 duration)
{
    // Full strength lasts until 30 frames are left: with a duration of 100, time 70 still gives 1
    // and time 85 gives 0.5.
    constexpr Real kFade = 30.0_r; // frames
    const Real left = Real(duration - time);
    return left < kFade ? left / kFade : 1.0_r;
}

// Debris doesn't fly into the camera's face.
Real Stg_FadeByCamDist(const Vec4 &point, Real fade)
{
    // Measured from the near plane, not from the eye. With a fade of 1, a distance of 80 gives 5 /
    // 25 = 0.2, and 100 gives 1, so there is no jump at the upper limit.
    constexpr Real kInvisible = 75.0_r, kSolid = 100.0_r;
    const Real distance = Vec3_Dist(&gBtlCamView->eye, &point) - gBtlCamView->nearZ;
    if (distance > kSolid)
        return fade;
    return distance > kInvisible ? fade * (distance - kInvisible) / (kSolid - kInvisible) : 0.0_r;
}

void markPiece(const StgPart &piece, Real fade)
{
    constexpr i32 kOpaque = 128;
    const Real strength = Stg_FadeByCamDist(piece.node->placing.row[3], fade);
    const auto alpha = static_cast<u8>(strength >= 1.0_r ? kOpaque : i32(strength * Real(kOpaque)));
    // Leaving before markPart keeps a piece without alpha unmarked.
    if (!alpha)
        return;
    for (i32 i = 0; i < piece.count; i++)
        piece.chunks[i]->alpha = alpha;
    markPart(piece);
}

void StgModel_FadeDebris()
{
    for (i32 i = 0; i < gBtlStage->objectCount; i++) {
        const StgObjState &object = gBtlStage->objects[i];
        if (!(object.state & StgObjState::kFalling))
            continue;
        const Real fade = Stg_FadeRatio(object.fallTime, object.fallDuration);
        for (i32 piece = 0; piece < object.pieceCount; piece++) {
            const StgPart *part = object.pieces[piece];
            if (part && part->node && part->node->body >= 0)
                markPiece(*part, fade);
        }
    }
}

} // namespace

void StgModel_Cull(const View *view)
{
    if (!gBtlStage || gBattleWork.flags & BattleWork::kSwapsStage)
        return;
    // Cleared before the test for kInactive, so that an inactive stage ends up with no marks
    // instead of old ones.
    std::fill_n(gBtlStage->marks.get(), gBtlStage->markCount, u8{0});
    if (gBtlStage->flags & BtlStageRecord::kInactive)
        return;
    StgFrustum frustum;
    StgFrustum_Build(view, &frustum);
    // Starting as partly visible makes the first cell test its own box.
    StgModel_CullCell(gBtlStage->cells, kStgPartly, frustum);
    if (gBtlStage->partSetCount > 0) {
        const StgPartSet &always = gBtlStage->partSets[0];
        for (i32 i = 0; i < always.count; i++)
            markPart(always.parts[i]);
    }
    StgModel_FadeDebris();
}
