/*
 * Draws the shadows of battle objects, either flattened straight onto the ground or projected onto
 * the stage's triangles. For the projected kind, ObjShadow_Update collects the triangles under the
 * object and the light. While drawing, ObjShadow_BeginRender makes a picture of the silhouette
 * once, and ObjShadow_Draw lays it over the triangles in each view that lists the object. The pool
 * must be set up before any of this, since it provides the records, matrices and packets. Both
 * kinds use the top bit of the picture's alpha to darken no pixel twice.
 */
#include "models/shadow.h"

#include "battle/battle.h"
#include "battle/tag.h"
#include "cameras/view.h"
#include "core/math/library.h"
#include "models/draw.h"
#include "models/environment.h"
#include "objects/light.h"
#include "objects/record_pools.h"
#include "objects/table.h"
#include "objects/visibility.h"
#include "stages/shadow.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/vu1_packets.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <cstring>
#include <span>

// Used in place of the pool's own records in a tag battle.
static ObjShadow sTagShadows[12];

namespace {

// Packets are allocated for this many triangles, so ObjShadow_Update must not collect more.
constexpr i32 kPacketTriangles = 143;

// The silhouette's picture, which lies where screen effects keep their copies.
constexpr i32 kPictureSize = 256;
// Puts the picture's middle at 2048, where ObjShadow_MakeProjMtx centres its projection: 2048 -
// 128 = 1920.
constexpr i32 kPictureOrigin = 2048 - kPictureSize / 2;
constexpr u32 kPicturePage = 336;
// FRAME takes the width in units of 64 pixels from bit 16 on: 256 / 64 = 4, so this is 0x40150.
constexpr u64 kPictureFrame = kPictureSize / 64 << 16 | kPicturePage;

constexpr u64 kFlatColours = 0x48; // PRMODE: neither textures nor what the meshes ask for

constexpr Vec4 kGround = {0.0_r, -1.0_r, 0.0_r, 0.0_r};
constexpr Real kAboveGround = -0.01_r;

std::span<ObjShadow> records()
{
    // The answer must be the same at ObjShadow_InitPool and ObjShadow_TermPool, or the wrong
    // records would be freed.
    if (TagBattle_Active())
        return sTagShadows;
    return BtlObjPool_GetShadows()->records;
}

bool swapsStage()
{
    return Battle_GetWork()->flags & BattleWork::kSwapsStage;
}

bool isProjected(const BtlObj *object)
{
    return object->flags & BtlObj::kProjectedShadow && object->shadow && !swapsStage();
}

struct SizeClass {
    Real height; // up to this
    // How far from its middle the silhouette's picture reaches, in the world's units.
    Real distance;
    Real scale;
};

const SizeClass &sizeClassOf(Real height)
{
    static constexpr SizeClass kClasses[] = {
        {23.0_r, 18.0_r, 0.055_r},
        {50.0_r, Real::fromBits(0x41C332FF), 0.042_r},
        {70.0_r, 50.0_r, 0.021_r},
    };
    static constexpr SizeClass kGiant = {0.0_r, 85.0_r, 0.012_r};
    // The classes must stay in rising order, as the first that fits is taken: 23 gets the first,
    // 23.5 the second, and 71 falls through to kGiant.
    for (const SizeClass &c : kClasses) {
        if (height <= c.height)
            return c;
    }
    return kGiant;
}

// Leaves the scissor alone, so whoever comes from the silhouette's picture has to set it too.
void addDefaultEnv()
{
    Dma_AddRegisters({
        {kGsFrame_1, Gfx_FrameRegister()},
        {kGsZbuf_1, kGfxWriteDepth},
        {kGsAlpha_1, kGfxBlend},
        {kGsTest_1, kGfxDrawNear},
        {kGsTex1_1, kGfxBilinear},
        {kGsFba_1, 0},
        {kGsClamp_1, 0},
        {kGsColclamp, 1},
        {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
        {kGsPrmodecont, 1},
        {kGsXyoffset_1, kGfxScreenOffset},
    });
}

// Pixels that are dark already are left out: their alpha says so.
constexpr u64 kDrawOnce = 0x54000;

void addFlatEnv()
{
    // FBA sets the top bit of alpha in each pixel drawn, and kDrawOnce then rejects that pixel. So
    // overlapping parts darken the ground once, by a fixed 70 of 128.
    Dma_AddRegisters({
        {kGsZbuf_1, kGfxKeepDepth},
        {kGsTest_1, kDrawOnce},
        {kGsFba_1, 1},
        {kGsAlpha_1, 70ull << 32 | kGfxBlendFixed},
        {kGsPrmodecont, 0},
        {kGsPrmode, kFlatColours},
    });
}

void addPictureEnv()
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true,
                     {
                         {kGsScissor_1, Gfx_Scissor(0, 0, kPictureSize, kPictureSize)},
                         {kGsFrame_1, kPictureFrame},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsXyoffset_1, Gfx_Offset(kPictureOrigin, kPictureOrigin)},
                         {kGsClamp_1, kGfxClampBoth},
                         {kGsColclamp, 1},
                         {kGsFba_1, 0},
                         {kGsTex1_1, kGfxBilinear},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsAlpha_1, kGfxReplace},
                         {kGsPrim, kGsSprite},
                         {kGsRgbaq, Gif_Rgbaq(0)},
                     });
    // GS coordinates are in sixteenths of a pixel. Eight sprites, each 32 pixels wide, clear the
    // 256 of the picture; the first goes from 30720 to 31232.
    constexpr u32 kFrom = kPictureOrigin * 16, kStripe = 32 * 16, kStripes = 8;
    Gif_PutListTag(&out, true, kStripes, {kGsXyz2, kGsXyz2});
    for (u32 i = 0; i < kStripes; i++) {
        *out++ = Gif_Xyz2(kFrom + i * kStripe, kFrom);
        *out++ = Gif_Xyz2(kFrom + (i + 1) * kStripe, kFrom + kPictureSize * 16);
    }
    // The edge stays empty, since the picture's last texels repeat beyond it.
    Gif_PutRegisters(&out, true,
                     {{kGsScissor_1, Gfx_Scissor(1, 1, kPictureSize - 2, kPictureSize - 2)},
                      {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                      {kGsPrmodecont, 0},
                      {kGsPrmode, kFlatColours}});
    Dma_EndDirect(out);
}

void addTextureEnv()
{
    // The added bits turn on an alpha test that rejects 0. Together with kBlackIsClear, texels
    // outside the silhouette neither darken a pixel nor mark it as drawn.
    constexpr u64 kDrawOnceOpaque = kDrawOnce | 0xF;
    constexpr u64 kBlackIsClear = 0x8000008080;
    GsTex0 picture{};
    // A frame is addressed in pages but a texture in blocks, hence the factor.
    picture.base = kPicturePage * kGsBlocksPerPage;
    picture.width = kPictureSize / 64;
    picture.psm = kGsCt24;
    picture.log2Width = picture.log2Height = 8;
    picture.hasAlpha = 1;
    Dma_AddRegisters({
        {kGsFrame_1, Gfx_FrameRegister()},
        {kGsZbuf_1, kGfxKeepDepth},
        {kGsAlpha_1, 0x8000000044},
        {kGsTest_1, kDrawOnceOpaque},
        {kGsTex1_1, 0},
        {kGsFba_1, 1},
        {kGsClamp_1, kGfxClampBoth},
        {kGsColclamp, 1},
        {kGsTexa, kBlackIsClear},
        {kGsTex0_1, std::bit_cast<u64>(picture)},
    });
}

bool holds(const BtlObjDrawList *list, const BtlObj *object)
{
    const auto *end = list->objects + list->count;
    return std::find(list->objects, end, object) != end;
}

template <class Draw>
void forViewsOf(BtlObj *object, i32 views, Draw draw)
{
    for (i32 i = 0; i < views; i++) {
        if (!holds(BtlObjVis_GetList(i), object))
            continue;
        // The callbacks, and the part drawing below them, read the view's state through this
        // pointer.
        object->view = &object->views[i];
        draw(BtlObjVis_GetView(i));
    }
}

void drawShadow(BtlObj *object, i32 views)
{
    constexpr u32 kNeeded = BtlObj::kShown | BtlObj::kCastsShadow;
    bool isDrawn = false;
    for (i32 i = 0; i < views; i++)
        isDrawn |= holds(BtlObjVis_GetList(i), object);
    // Set even if nothing is drawn. BtlObjDraw_DrawShadows resets the marker once, after the last
    // object.
    ObjDraw_BeginObject(object);
    if (!isDrawn || (object->flags & kNeeded) != kNeeded)
        return;
    // An object with both flags gets the flat shadow.
    if (object->flags & BtlObj::kFlatShadow) {
        addFlatEnv();
        forViewsOf(object, views, [&](View *view) {
            if (views > 1)
                View_Apply(view, 1);
            ObjShadow_BeginFlat(object);
        });
    } else if (object->flags & BtlObj::kProjectedShadow) {
        // The silhouette doesn't depend on the camera, so one picture serves all views. Drawing it
        // still goes through object->view, which the model lists have set for any object that is
        // in one of them.
        ObjShadow_BeginRender(object);
        forViewsOf(object, views, [&](const View *view) { ObjShadow_Draw(object, view); });
    }
}

} // namespace

void ObjShadow_InitPool()
{
    // The free list is the pool's in both kinds of battle; only the records differ.
    List *free = &BtlObjPool_GetShadows()->free;
    List_Init(free);
    const i32 packetSize = ObjShadow_CalcPacketWords(kPacketTriangles) * 4;
    for (ObjShadow &shadow : records()) {
        shadow = {};
        shadow.projection = Heap_New<ObjShadowProjection>();
        for (Ref<u8> &packet : shadow.projection->packets) {
            packet = static_cast<u8 *>(Heap_Alloc(packetSize, 64, 0, kHeapAnyRegion));
            std::memset(packet, 0, static_cast<u32>(packetSize));
        }
        List_PushFront(free, &shadow);
    }
}

void ObjShadow_TermPool()
{
    for (ObjShadow &shadow : records()) {
        // The packets go first, because the projection holds the pointers to them.
        for (const Ref<u8> &packet : shadow.projection->packets)
            Heap_Free(packet);
        Heap_Free(shadow.projection);
        shadow.projection = nullptr;
    }
}

// While the battle is paused, the ground stays as it was found last.
void ObjShadow_Update(BtlObj *object)
{
    if (!isProjected(object) || Battle_GetWork()->flags & BattleWork::kPaused)
        return;
    ObjShadow *shadow = object->shadow;
    shadow->count = 0;
    shadow->strength = 0.0_r;
    ColBox box;
    // The box decides the light as well: where the shadow falls straight down, the stage's light
    // isn't used.
    if (ObjShadow_GetBox(&box, object))
        shadow->light = {0.0_r, -1.0_r, 0.0_r, 1.0_r};
    else
        BtlObjLight_GetHalf(&shadow->light);
    // Changes between packets 0 and 1, so that the one built for the frame before isn't
    // overwritten while it may still be drawn.
    shadow->projection->packet ^= 1;
    shadow->count = StgShadow_Collect(-1, &box, ObjShadow::kTriangles, shadow->triangles);
    // Read right after the collecting, which leaves it there.
    shadow->strength = StgShadow_GetOut()->strength;
}

i32 ObjShadow_GetBox(ColBox *box, const BtlObj *object)
{
    // Returns this too, as 1 when the shadow falls straight down. Slanting light throws it aside,
    // so the box then grows to 2.3 times its width instead of 1.1: a half of 2 becomes 4.6 rather
    // than 2.2. The height stays.
    const bool fallsDown = Battle_IsSplitScreen() || object->body.height > 50.0_r;
    const Real wider = fallsDown ? 1.1_r : 2.3_r;
    Vec4 center, half;
    ColBox_GetCenter(&object->bounds, &center);
    ColBox_GetHalf(&object->bounds, &half);
    half.x *= wider;
    half.z *= wider;
    ColBox_SetCenterHalf(box, &center, &half);
    return fallsDown;
}

void BtlObjDraw_DrawShadows(i32 views)
{
    BtlObjDraw_SetEnv();
    // From here on alpha marks the darkened pixels, so what the models left in it has to go. It is
    // cleared once for all objects, which keeps two shadows that overlap from adding up.
    Gfx_ClearScreen(kGfxAlphaOnly, 0);
    for (ListNode *node = BtlObj_GetUsedList()->head; node; node = node->next)
        drawShadow(&static_cast<BtlObjSlot *>(node)->object, views);
    ObjDraw_EndObjects();
    ObjShadow_ResetEnv();
}

void ObjShadow_BeginFlat(BtlObj *object)
{
    if (!(object->flags & BtlObj::kFlatShadow))
        return;
    BtlObjLight_GetColor(&object->view->shadowColour);
    Vec4 light;
    BtlObjLight_GetHalf(&light);
    Mtx plane, screen, clip;
    ObjShadow_MakePlaneMtx(&plane, &kGround, &light, kAboveGround);
    Vu0Screen_StoreMtx(&screen);
    Vu0Clip_StoreMtx(&clip);
    Vu1Packet *program = Vu1Pkt_LoadProg2(0);
    // The plane's matrix works first and flattens the model onto the ground; then the result goes
    // to the screen.
    Mtx_Mul(&program->matrix(11), &screen, &plane);
    Mtx_Mul(&program->matrix(15), &clip, &plane);
    ObjDraw_DrawPartsFlat(object);
}

void ObjShadow_BeginRender(BtlObj *object)
{
    if (!isProjected(object))
        return;
    addDefaultEnv();
    ObjShadowProjection *projection = object->shadow->projection;
    const SizeClass &size = sizeClassOf(object->body.height);
    const Vec4 &position = object->placement.position;
    projection->distance = size.distance;
    projection->scale.x = size.scale;
    projection->target = position;
    // The silhouette is seen from a point 1000 away along y, whatever the stage's light. The slant
    // comes from flattening the model along that light in ObjShadow_LoadProg.
    projection->light = {position.x, position.y + 1000.0_r, position.z, 1.0_r};

    constexpr Real kQuarter = 1.57079633_r;
    const Vec4 down = {kQuarter, -kQuarter, 0.0_r, 0.0_r};
    Vu0Cur_LoadIdentity();
    Vu0Cur_RotateZXY(&down);
    Vu0Cur_SetTrans(&projection->light);
    Vu0Cur_InverseRT();
    // Kept for ObjShadow_Draw, which finds with it where the stage's triangles lie in the picture.
    Vu0Cur_StoreMtx(&projection->lightView);

    // The order counts: ObjShadow_LoadProg draws at once, so it needs the projection made and the
    // drawing turned to the picture.
    ObjShadow_MakeProjMtx(projection);
    addPictureEnv();
    ObjShadow_LoadProg(object, projection);
}

void ObjShadow_LoadProg(BtlObj *object, const ObjShadowProjection *projection)
{
    Vu1Packet *program = Vu1Pkt_LoadProg2(1);
    Vec4 ground = kGround;
    // The ground is taken to be level at the height of the object's position.
    ground.w = projection->target.y;
    Mtx plane;
    ObjShadow_MakePlaneMtx(&plane, &ground, &object->shadow->light, kAboveGround);
    Mtx_Mul(&program->matrix(11), &projection->projection, &plane);
    program->matrix(15) = program->matrix(11);
    // Any colour but black would do, since only black counts as clear later. The shadow's real
    // colour comes with the packet in ObjShadow_Draw.
    object->view->shadowColour = {128.0_r, 128.0_r, 128.0_r, 128.0_r};
    ObjDraw_DrawPartsFlat(object);
}

void ObjShadow_Draw(BtlObj *object, const View *view)
{
    if (!isProjected(object) || object->shadow->count == 0)
        return;
    const ObjShadow *shadow = object->shadow;
    const ObjShadowProjection *projection = shadow->projection;
    // Needed since the scissor is still that of the picture. This call takes both limits of x
    // before those of y.
    Dma_AddScissor(view->scissorMinX, view->scissorMaxX, view->scissorMinY, view->scissorMaxY);
    addDefaultEnv();
    Vec4 colour;
    BtlObjLight_GetColor(&colour);
    colour.w *= shadow->strength;
    u8 *packet = projection->packets[projection->packet];
    ObjShadow_BuildPacket(packet, shadow->count, shadow->triangles, &colour);
    // The picture has just been drawn, so the GS must forget older texels before it is used as a
    // texture.
    Dma_AddTexFlush();
    addTextureEnv();
    Vu1Pkt_LoadProg6(view, &projection->lightView, &projection->scale);
    Vu1Pkt_CallProg6(packet);
    Dma_AddTexFlush();
}

void ObjShadow_ResetEnv()
{
    Dma_AddScissor(0, kScreenWidth - 1, 0, kScreenHeight - 1);
    addDefaultEnv();
}

void ObjShadow_MakePlaneMtx(Mtx *out, const Vec4 *plane, const Vec4 *light, Real offset)
{
    // Moves a point p along the light l onto the plane: p - l * (n.p + distance) / facing. With
    // light and normal both (0, -1, 0) and an offset of -0.01, the point (2, -5, 3) lands at (2,
    // -0.01, 3). The division is left to w, which is -facing, so the light must not run parallel
    // to the plane.
    const Vec4 &n = *plane, &l = *light;
    const Real facing = n.x * l.x + n.y * l.y + n.z * l.z;
    const Real distance = n.w + offset;
    const auto row = [&l](Real scale) { return Vec4{l.x * scale, l.y * scale, l.z * scale, 0.0_r}; };
    *out = {{row(n.x), row(n.y), row(n.z), row(distance)}};
    out->row[0].x -= facing;
    out->row[1].y -= facing;
    out->row[2].z -= facing;
    out->row[3].w = -facing;
}

void ObjShadow_MakeProjMtx(ObjShadowProjection *projection)
{
    const Vec4 side = {0.0_r, 0.0_r, 1.0_r, 0.0_r};
    Vec4 way, right;
    Vec3_Sub(&way, &projection->target, &projection->light);
    Vec3_Normalize(&way, &way);
    Vec3_Cross(&right, &way, &side);
    Vec3_Normalize(&right, &right);

    const Real far = Vec3_Dist(&projection->target, &projection->light);
    const Real part = projection->distance / far;
    // Scales the picture so that distance fills half of the 254 pixels inside its empty edge. With
    // distance 18 and far 1000, size / 36 is about 7054, and a point 18 off the axis lands 7054 *
    // 18 / 1000, about 127 pixels, from the middle.
    const Real size = far * Port_sqrtf(1.0_r - part * part) * 254.0_r;
    Mtx toPicture, camera;
    Mtx_MakeViewScreen(&toPicture, size / (2.0_r * projection->distance), 1.0_r, 1.0_r, 2048.0_r, 2048.0_r, 1.0_r,
                       10877000.0_r, 1.0_r, 10877000.0_r);
    Mtx_MakeCamera(&camera, &projection->light, &way, &right);
    Mtx_Mul(&projection->projection, &toPicture, &camera);
}
