/*
 * Decides for each view which objects are drawn, in what colour, with how much glow and in what
 * order. BtlObj_UpdateVisibility works on the view that gBtlCamView points to: it fills the view
 * state of each active object and then the view's draw list. Once the views are done,
 * BtlObj_FinishVisibility merges their flags and uploads the alpha table. Both leave the last
 * results standing while the battle is paused. A save and restore pair puts this state and the
 * objects' looks aside and brings them back.
 */
#include "objects/visibility.h"

#include "battle/work.h"
#include "cameras/view.h"
#include "core/environment.h"
#include "core/host_state.h"
#include "core/math/library.h"
#include "objects/work.h"
#include "post/object_glow.h"
#include "stages/stage.h"
#include "sys/disc_table.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"

#include <algorithm>

DISC_TABLE Real gBtlObjFarDist; // squared: no object is counted as farther away

PORT_HOST_STATE static BtlObjVisState sPresentationSplitVis;
PORT_HOST_STATE static BtlObjLook sPresentationSplitStates[kBtlObjects];

namespace {

// The alpha table has a row for each model, with a place for each of its materials.
constexpr i32 kRows = 15, kMaterials = 15;

bool isPaused()
{
    return Battle_GetWork()->flags & BattleWork::kPaused;
}

// The next node is read after the action, so an action must not move objects between the lists.
template <class Action>
void forActiveObjects(Action action)
{
    for (ListNode *node = gBtlObjWork->usedSlots.head; node; node = node->next) {
        BtlObj *object = &static_cast<BtlObjSlot *>(node)->object;
        if (object->isLive && object->isActive)
            action(object);
    }
}

// Measures on the ground only, to the nearest of the box's four corners. The values are squares
// until the root at the end, so a nearest value of 400 gives 20; starting from gBtlObjFarDist sets
// the upper limit.
Real distanceOf(const ColBox &bounds)
{
    Vec4 center, half;
    ColBox_GetCenter(&bounds, &center);
    ColBox_GetHalf(&bounds, &half);
    Real nearest = gBtlObjFarDist;
    for (u32 corner = 0; corner < 4; corner++) {
        const Vec4 point = {corner & 1 ? center.x + half.x : center.x - half.x, 0.0_r,
                            corner & 2 ? center.z + half.z : center.z - half.z, 1.0_r};
        nearest = std::min(nearest, View_GetDistXZ(&point));
    }
    return nearest > 0.0_r ? Port_sqrtf(nearest) : nearest;
}

// On which sides of the picture a point lies outside.
u32 sidesOf(const Mtx &screen, const Vec4 &point)
{
    constexpr i32 kLeft = 1792, kTop = 1824;
    IVec4 place;
    Mtx_ProjectInt(&place, &screen, &point);
    const bool isBehind = place.z < 0;
    // Behind the camera the projection is mirrored, so the offset from the picture's corner is
    // turned round: a projected x of 1692 counts as 100 instead of -100.
    const i32 x = isBehind ? kLeft - place.x : place.x - kLeft;
    const i32 y = isBehind ? kTop - place.y : place.y - kTop;
    const View *view = gBtlCamView;
    // Left is 1, right 2, top 4, bottom 8 and behind 16.
    return u32{x < view->scissorMinX} | u32{x > view->scissorMaxX + 1} << 1 | u32{y < view->scissorMinY} << 2 |
           u32{y > view->scissorMaxY + 1} << 3 | u32{isBehind} << 4;
}

// The box is out only if all eight corners are outside on one common side. A large box with
// corners to the left (1) and to the right (2) leaves no common bit and is kept, since it may
// cross the picture.
bool isOffScreen(const ColBox &box)
{
    Mtx screen;
    Vu0Screen_StoreMtx(&screen);
    u32 common = ~0u;
    for (u32 corner = 0; corner < 8; corner++) {
        const Vec4 point = {corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
                            corner & 4 ? box.max.z : box.min.z, 1.0_r};
        common &= sidesOf(screen, point);
    }
    return common != 0;
}

bool holdsCamera(const ColBox &box)
{
    Mtx camera;
    // The last row of the inverse is the camera's place in the world.
    Mtx_InverseRT(&camera, &gBtlCamView->viewUsed);
    Vec4 center, half;
    ColBox_GetCenter(&box, &center);
    ColBox_GetHalf(&box, &half);
    // The box is widened about its centre, so a half size of 1 reaches 2.2. The fighter is thus
    // seen through before the camera is inside him.
    const Vec4 wider = {half.x * 2.2_r, half.y * 2.2_r, half.z * 2.2_r, half.w};
    ColBox around;
    ColBox_SetCenterHalf(&around, &center, &wider);
    return ColBox_ContainsPoint(&around, &camera.row[3]);
}

Vec4 colourOf(u32 flags)
{
    constexpr Vec4 kFull = {128.0_r, 128.0_r, 128.0_r, 128.0_r};
    // The plain colour is tested first and so wins over black. Black in turn gives way to a second
    // colour or a fade.
    if (flags & BtlObj::kPlainColour) {
        IVec4 ambient;
        BtlStage_GetAmbient(&ambient);
        return {Real(ambient.x), Real(ambient.y), Real(ambient.z), 128.0_r};
    }
    if (flags & BtlObj::kBlack && !(flags & (BtlObj::kSecondColour | BtlObj::kFades)))
        return {0.0_r, 0.0_r, 0.0_r, 128.0_r};
    return kFull;
}

// Objects lose their glow with the distance.
void setGlow(BtlObjViewState *view, const ModelHeader &model)
{
    constexpr u32 kWithout = BtlObj::kBlack | BtlObj::kInvisible | BtlObj::kSeenThrough;
    // Zero in the model stands for the usual range of 40 to 120. Within it the glow falls in a
    // line: at 60 it is 128 - 20 / 80 * 128 = 96.
    const Real near = model.fadeStart == 0.0_r ? 40.0_r : model.fadeStart;
    const Real far = model.fadeEnd == 0.0_r ? 120.0_r : model.fadeEnd;
    if (!(model.flags & ModelHeader::kGlows) || view->flags & kWithout || view->distance > far)
        view->glowAlpha = 0.0_r;
    else if (view->distance > near)
        view->glowAlpha = 128.0_r - (view->distance - near) / (far - near) * 128.0_r;
    else
        view->glowAlpha = 128.0_r;
    view->flags &= ~BtlObj::kGlows;
    // The flag follows the whole number, so a glow below 1 counts as none.
    if (i32(view->glowAlpha))
        view->flags |= BtlObj::kGlows;
}

void updateView(BtlObj *object, BtlObjViewState *view)
{
    // Points to the view handled last; listObjects reads the flags through it right afterwards.
    object->view = view;
    *view = {};
    view->flags = object->flags;
    view->distance = distanceOf(object->bounds);
    if (!(view->flags & BtlObj::kShown))
        return;
    if (isOffScreen(object->bounds)) {
        view->flags &= ~BtlObj::kShown;
        return;
    }
    // Has to come before the colour and the glow, which both depend on the flags: a fighter who is
    // seen through loses his glow.
    if (!(Battle_GetWork()->flags & BattleWork::kShowsAllFighters) && object->type == BtlObj::kFighter &&
        object->flags & BtlObj::kMayBeSeenThrough && holdsCamera(object->body.partsBox))
        view->flags = (view->flags & ~BtlObj::kColours) | BtlObj::kSeenThrough;
    view->colour = colourOf(view->flags);
    setGlow(view, *object->model);
}

void listObjects(BtlObjDrawList *list, i32 view)
{
    constexpr u32 kLater = BtlObj::kInvisible | BtlObj::kSeenThrough;
    const bool withoutFighters = Port_GetTestEnv("KLX_MAP_ART_CAPTURE");
    const auto add = [list](BtlObj *object) { list->objects[list->count++] = object; };
    *list = {};
    BtlObj *last = nullptr; // the view's own fighter covers what is behind him
    // Three rounds set the drawing order: ordinary objects first, then the invisible, then those
    // that are seen through.
    for (const u32 colour : {0u, BtlObj::kInvisible, BtlObj::kSeenThrough}) {
        forActiveObjects([&](BtlObj *object) {
            const u32 flags = object->view->flags;
            const bool isFighter = object->type == BtlObj::kFighter;
            const bool isNow = colour ? flags & colour : !(flags & kLater);
            if (!isNow || !(flags & BtlObj::kShown) || (isFighter && withoutFighters))
                return;
            // Fighter n is object n, so the view's number names its own fighter. He is held back
            // and added after the rest.
            if (colour == BtlObj::kSeenThrough && isFighter && object->id == view)
                last = object;
            else
                add(object);
        });
    }
    if (last)
        add(last);
}

void fillAlphaRow(u8 *row, const BtlObj *object)
{
    if (object->flags & BtlObj::kBlack) {
        std::fill_n(row, kMaterials, u8{255});
    } else if (object->flags & BtlObj::kFades) {
        Real amount;
        BtlObjFade_Get(object, &amount);
        std::fill_n(row, kMaterials, static_cast<u8>(u32(amount * 128.0_r)));
    } else if (object->flags & BtlObj::kTinted) {
        std::fill_n(row, kMaterials, static_cast<u8>(u32(object->tintAlpha)));
    } else {
        std::copy_n(object->alphas, kMaterials, row);
    }
}

void uploadAlphaTable()
{
    // Fifteen rows of 15 take 225 bytes. An object's visibilityBit is its row, so it must be below
    // 15: row 14 fills places 210 to 224.
    u8 table[256] = {};
    forActiveObjects(
        [&](const BtlObj *object) { fillAlphaRow(table + kMaterials * object->model->visibilityBit, object); });
    ObjGlow_SetAlphaTable(table);
}

} // namespace

BtlObjVisState *BtlObjVis_Get()
{
    return &gBtlObjWork->visibility;
}

void BtlObjVis_Clear()
{
    *BtlObjVis_Get() = {};
}

i32 BtlObjVis_TestFlags(u32 mask)
{
    return (BtlObjVis_Get()->flags & mask) != 0;
}

const BtlObjDrawList *BtlObjVis_GetList(i32 view)
{
    return &BtlObjVis_Get()->lists[view];
}

View *BtlObjVis_GetView(i32 view)
{
    return BtlObjVis_Get()->views[view];
}

// Returns 0 if the bit is already reserved. Only the low five bits count, so 33 means the same as
// 1.
i32 BtlObjVis_AllocBit(i32 bit)
{
    const u32 mask = 1u << (bit & 31);
    if (BtlObjVis_Get()->reservedBits & mask)
        return 0;
    BtlObjVis_Get()->reservedBits |= mask;
    return 1;
}

void BtlObjVis_FreeBit(i32 bit)
{
    BtlObjVis_Get()->reservedBits &= ~(1u << (bit & 31));
}

// Tries only as many bits as the alpha table has rows. It also returns 0 when all are taken, and
// row 0 is then shared.
i32 BtlObjVis_AllocFreeBit()
{
    for (i32 bit = 0; bit < kRows; bit++) {
        if (BtlObjVis_AllocBit(bit))
            return bit;
    }
    return 0;
}

void BtlObj_UpdateVisibility(i32 view)
{
    if (isPaused())
        return;
    // View 1 uses the second place and every other number the first. The list still gets the real
    // number, so view 3 is kept in place 0 but has fighter 3 drawn last.
    const i32 index = view == 1;
    BtlObjVis_Get()->views[index] = gBtlCamView;
    View_Apply(gBtlCamView, 0); // the bounds are projected with its matrices
    forActiveObjects([index](BtlObj *object) { updateView(object, &object->views[index]); });
    listObjects(&BtlObjVis_Get()->lists[index], view);
}

// Must follow the update of each view that is drawn, as it reads their flags: two views with a
// split, else one.
void BtlObj_FinishVisibility(i32 split)
{
    if (isPaused())
        return;
    BtlObjVisState *state = BtlObjVis_Get();
    state->flags = 0;
    state->viewCount = split ? 2 : 1;
    for (i32 view = 0; view < state->viewCount; view++) {
        forActiveObjects([=](BtlObj *object) {
            object->mergedFlags |= object->views[view].flags;
            state->flags |= object->views[view].flags;
        });
    }
    uploadAlphaTable();
}

void BtlObj_PresentationSplitSave()
{
    sPresentationSplitVis = *BtlObjVis_Get();
    for (i32 id = 0; id < kBtlObjects; id++) {
        // Copies only the BtlObjLook part of the object.
        if (const BtlObj *object = BtlObj_Get(id))
            sPresentationSplitStates[id] = *object;
    }
}

// Writes back just the look, so animation and other state outside it stay as they are now. An
// object created since the save would get the look last stored under its id.
void BtlObj_PresentationSplitRestore()
{
    *BtlObjVis_Get() = sPresentationSplitVis;
    for (i32 id = 0; id < kBtlObjects; id++) {
        if (BtlObj *object = BtlObj_Get(id))
            static_cast<BtlObjLook &>(*object) = sPresentationSplitStates[id];
    }
}
