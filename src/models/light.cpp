#include "models/light.h"

#include "cameras/view.h"
#include "models/draw.h"
#include "models/environment.h"
#include "objects/light.h"
#include "sys/disc_table.h"
#include "sys/gfx/registers.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <initializer_list>

// Where the second and the third light come from. They are the same on all stages.
DISC_TABLE Vec4 gObjSideLight;

namespace {

Vec4 normalised(const Vec4 &v)
{
    Vec4 result;
    Vec3_Normalize(&result, &v);
    return result;
}

Vec4 battleLight()
{
    Vec4 direction;
    BtlObjLight_GetDir(&direction);
    return direction;
}

// From the head to the camera, a little from its right.
Vec4 headLight(const BtlObj *object)
{
    constexpr i32 kHeadNode = 3;
    const BtlObjNode *head = BtlObj_GetNode(object, kHeadNode);
    Mtx camera;
    Mtx_InverseRT(&camera, &gBtlCamView->view);
    Vec4 way;
    Vec3_Sub(&way, &camera.row[3], head ? &head->world.row[3] : &object->placement.position);
    way = normalised(way);
    const Vec4 right = gBtlCamView->right();
    return normalised({way.x + 0.7_r * right.x, right.y, way.z + 0.7_r * right.z, 0.0_r});
}

Vec4 sideLight()
{
    const Vec4 right = gBtlCamView->right();
    Vec4 way = gBtlCamView->forward();
    Vec3_Scale(&way, &way, 0.7_r);
    Vec3_Sub(&way, &way, &right);
    return normalised(way);
}

// While an object fades, the light moves from the stage's to the camera's.
Vec4 fadingLight(const BtlObj *object)
{
    Real amount;
    if (!BtlObjFade_Get(object, &amount))
        amount = 0.0_r;
    Vec4 head = headLight(object), stage = battleLight();
    Vec3_Scale(&head, &head, amount);
    Vec3_Scale(&stage, &stage, 1.0_r - amount);
    Vec3_Add(&stage, &head, &stage);
    return normalised(stage);
}

// Of the flags that light a model the first one counts. 0 for a model without colour.
u32 lightingOf(u32 flags)
{
    for (const u32 flag :
         {BtlObj::kPlainColour, BtlObj::kSecondColour, BtlObj::kTinted, BtlObj::kBlack, BtlObj::kFades}) {
        if (flags & flag)
            return flag;
    }
    return 0;
}

Vec4 lightOf(const BtlObj *object, u32 lighting)
{
    const bool shinesAtCamera = object->model->flags & ModelHeader::kSecondColour;
    switch (lighting) {
    case BtlObj::kSecondColour:
        return gBtlCamView->forward();
    case BtlObj::kTinted:
        return shinesAtCamera ? gBtlCamView->forward() : headLight(object);
    case BtlObj::kBlack:
        return sideLight();
    case BtlObj::kFades:
        return fadingLight(object);
    default:
        return battleLight();
    }
}

} // namespace

void ObjLight_MakeMtx(Mtx *out, const BtlObjViewState *view)
{
    Mtx_MakeNormalLight(out, &view->light, &gObjSideLight, &gObjSideLight);
}

u32 ObjDraw_SetLight(const BtlObj *object, BtlObjViewState *view)
{
    constexpr u32 kWritesAlpha = BtlObj::kShown | BtlObj::kOpaque;
    const u32 mask = (object->flags & kWritesAlpha) == kWritesAlpha ? 0 : kGfxColourOnly;
    const u32 lighting = lightingOf(view->flags);
    view->light = lightOf(object, lighting);
    view->light.w = 1.0_r;

    if (lighting) {
        ObjGs_AddFrame1(mask);
        ObjGs_AddFrame2Alpha(kGfxColourOnly, lighting == BtlObj::kBlack ? 0x8000000048 : kGfxSubtract);
        ObjGs_AddZbufBoth(false);
        return mask;
    }
    // No colour is drawn. An invisible object still hides what is behind it.
    const bool isInvisible = view->flags & BtlObj::kInvisible;
    ObjGs_AddFrame1(isInvisible ? kGfxAlphaOnly | mask : kGfxAlphaOnly);
    ObjGs_AddFrame2Alpha(0xFFFFFFFF, kGfxSubtract);
    ObjGs_AddZbufBoth(!isInvisible);
    return isInvisible ? kGfxAlphaOnly | mask : mask;
}
