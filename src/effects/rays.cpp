/*
 * Runs bursts of rays as tasks that carry on by themselves once created. The manager's init makes
 * gEftRay, which holds the textures and the list of bursts; without it EftRay_Create returns null.
 * A new burst copies its request and rolls its rays. From then on update counts down the delay,
 * fades the light and makes the rays flicker or shrink, while draw lays each ray out as a quad in
 * the world or on the screen. Owners steer a burst through its task handle.
 */
#include "effects/rays.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/tag.h"
#include "cameras/view.h"
#include "console/console.h"
#include "effects/camera.h"
#include "effects/effect_class.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/strips.h"
#include "effects/random.h"
#include "effects/shots/manager.h"
#include "effects/textures.h"
#include "objects/nodes.h"
#include "sys/frame_rate.h"
#include "sys/gif.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

struct RayMgr {
    EftTexSet<32> textures;
    Ref<BtlTaskList> bursts;
};

struct Ray {
    i32 alpha;
    Real angle, length, width, offset;
};

struct RayBurst {
    // With kFades the light is going down; with kFaded it has run out and the burst waits to be
    // ended.
    static constexpr u32 kFades = 1 << 1, kFaded = 1 << 2;
    static constexpr i32 kMost = 48;

    u32 flags;
    EftRayCreateRec request;
    i32 effectClass;
    Real lifeLeft;     // seconds
    // Both start at 1 and are multiplied with each ray's own alpha and width when it is drawn.
    Real light, width; // factors
    Ray rays[kMost];
};
static_assert(sizeof(RayBurst) <= 1312);

static Ref<RayMgr> gEftRay; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kBursts = 4;
    constexpr i32 kTextures = 10;

    gEftRay = EftKind_New<RayMgr>();
    EftTexSet_Load(&gEftRay->textures, BtlScene_GetCommonEntry(kTextures));
    gEftRay->bursts = BtlTask_CreateChildList(task, kBursts, sizeof(RayBurst));
}

static void updateManager(BtlTask *)
{
    if (gEftRay->bursts->head)
        EftTexSet_Keep(&gEftRay->textures, 1, 0);
}

static void termManager(BtlTask *)
{
    gEftRay = nullptr;
}

const BtlTaskClass gEftRayMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

static Real inRadians(i32 degrees)
{
    return EftMath_WrapAngle(Real(degrees) * kPi / 180.0_r);
}

static Real pickWidth(const EftRayCreateRec &request)
{
    constexpr Real kThinnest = 0.4_r;

    // In the world a width of 0.3 gives between 0.4 and 1.5. This draws a random number for screen
    // bursts too, so moving it changes the sequence for whatever draws next.
    const Real width = std::max(request.width * EftRand_Fraction() * 5.0_r, kThinnest);
    return request.isOnScreen ? request.width + EftRand_Fraction() * 4.0_r : width;
}

static void init(BtlTask *task, void *argument)
{
    RayBurst *burst = EftKind_Begin<RayBurst>(task);
    EftRayCreateRec *request = &burst->request;
    *request = *static_cast<const EftRayCreateRec *>(argument);
    request->center.w = 1.0_r;
    // The array has room for 48. With 0 the loop below is skipped, and so is its division.
    request->rays = std::clamp(request->rays, 0, RayBurst::kMost);
    burst->effectClass = kEftImpact;
    burst->lifeLeft = request->life;
    burst->light = burst->width = 1.0_r;
    for (i32 i = 0; i < request->rays; i++) {
        Ray *ray = &burst->rays[i];
        // 36 rays start every 10 degrees, each moved on by 0 to 4, so the spacing is uneven.
        ray->angle = inRadians(i * 360 / request->rays + Port_Rand() % 5);
        ray->alpha = std::max(request->alpha - Port_Rand() % 16, 0);
        ray->length = request->length + EftRand_Fraction() * 20.0_r;
        ray->width = pickWidth(*request);
        ray->offset = request->offset + EftRand_Fraction() * request->offsetSpread;
    }
    if (request->actor >= 0 && request->actor < BtlScene_GetCharCount())
        EftShot_TagTask(task, request->actor);
}

static void flicker(RayBurst *burst)
{
    // One turn for the whole burst keeps the angles between the rays.
    const Real turn = inRadians(Port_Rand() % 360);
    for (i32 i = 0; i < burst->request.rays; i++) {
        Ray *ray = &burst->rays[i];
        // The request's alpha is an upper bound: 112 gives 0 to 111. The minimum of 1 avoids a
        // division by 0.
        ray->alpha = Port_Rand() % std::max(burst->request.alpha, 1);
        ray->angle = EftMath_WrapAngle(ray->angle + turn);
    }
}

static void shimmer(RayBurst *burst)
{
    const EftRayCreateRec &request = burst->request;
    if (request.mode == EftRayCreateRec::kShrinks) {
        // The width is gone after nine tenths of the life: one second gives steps of 1/27, so 27
        // frames out of 30.
        burst->width = std::max(burst->width - 1.0_r / (request.life * 0.9_r * 30.0_r), 0.0_r);
        return;
    }
    // Takes the light away at once instead of fading it. With a life set, the next call of fade
    // finds it used up and marks the burst as faded.
    if ((request.mode == EftRayCreateRec::kEndsWithTechnique && BtlCharApi_IsPairInTechnique(request.actor)) ||
        (request.mode == EftRayCreateRec::kEndsWithCamera && EftCam_IsActive()))
        burst->lifeLeft = burst->light = 0.0_r;
    flicker(burst);
}

// Works in two stages: the life runs out and sets kFades, then the light falls by 1/fadeOut. With
// a fadeOut of 4 it goes 0.75, 0.5, 0.25, 0, and the fifth step, below 0, sets kFaded. A life of 0
// doesn't run out; such a burst fades only after EftRay_Kill.
static void fade(RayBurst *burst)
{
    const EftRayCreateRec &request = burst->request;
    if (request.life > 0.0_r) {
        burst->lifeLeft -= kSecondsPerFrame;
        if (burst->lifeLeft < 0.0_r)
            burst->flags |= RayBurst::kFades;
    }
    if (!(burst->flags & RayBurst::kFades))
        return;
    burst->light -= 1.0_r / Real(request.fadeOut);
    if (burst->light >= 0.0_r)
        return;
    burst->light = 0.0_r;
    burst->flags |= RayBurst::kFaded;
}

static void end(BtlTask *task)
{
    static_cast<RayBurst *>(task->work.get())->flags = 0;
    BtlTask_SetDead(task);
}

static void update(BtlTask *task)
{
    RayBurst *burst = static_cast<RayBurst *>(task->work.get());
    EftRayCreateRec *request = &burst->request;
    // Stopped effects don't age: neither the delay nor the life goes on.
    if (BtlScene_IsEffectStopped(request->actor, burst->effectClass))
        return;
    // A delay of 3 holds back life, fading and flicker for three updates.
    if (request->delay > 0) {
        request->delay--;
        return;
    }
    fade(burst);
    // A frozen fighter's shot still counts on its rays: others in their place would follow it afterwards.
    if (burst->flags & RayBurst::kFaded && request->endsWhenFaded && !BtlCharApi_IsFrozen(request->actor))
        end(task);
    else
        shimmer(burst);
}

// Pixels of the opponent's middle from the screen's corner. False when he is behind the camera.
static bool findOpponent(i32 actor, Vec4 *place)
{
    Vec4 hips;
    IVec4 point;
    BtlCharApi_GetNodePos(BtlCharApi_GetOpponentObjId(actor), kNodeBody, &hips);
    Mtx_ProjectPoint(&point, &gBtlCamView->worldToScreen, &hips);
    *place = {Real((point.x >> 4) - kScreenLeft), Real((point.y >> 4) - kScreenTop), 0.0_r, 1.0_r};
    return point.z >= 0;
}

static void drawRay(const RayBurst &burst, const Ray &ray, const Mtx &placing)
{
    constexpr i32 kNearest = 0xFFFFFF, kFarthestRow = 0;

    const i32 layer = burst.request.layer;
    const u64 tex0 = gEftRay->textures.entries[0].tex0;
    const Real width = ray.width * burst.width;
    Vec4 colour{};
    colour.x = Real(burst.request.colour[0] & 0xFF);
    colour.y = Real(burst.request.colour[1] & 0xFF);
    colour.z = Real(burst.request.colour[2] & 0xFF);
    colour.w = burst.light * Real(ray.alpha);
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateZ(&turn, &turn, ray.angle);
    Mtx_Mul(&turn, &placing, &turn);
    ClipVtx corners[4];
    Vec4 places[4];
    for (i32 i = 0; i < 4; i++) {
        // The corners come as outer left, outer right, inner left, inner right. The triangles
        // 0-1-2 and 1-2-3 cover that, and EftStrip_DrawOnScreen expects the texture's bottom at
        // the first two.
        const bool isInner = i & 2, isRight = i & 1;
        // Before the turn a ray runs towards negative y. An offset of -1.2 puts its inner end at
        // +1.2, past the centre, so the rays overlap there.
        const Vec4 corner = {isRight ? width : -width, (isInner ? 0.0_r : -ray.length) - ray.offset, 0.0_r, 1.0_r};
        Mtx_MulVec4(&places[i], &turn, &corner);
        corners[i] = {places[i], {isRight ? 1.0_r : 0.0_r, isInner ? 0.0_r : 1.0_r, 1.0_r, 0.0_r}, colour};
    }
    if (burst.request.isOnScreen) {
        EftStrip_DrawOnScreen(places, colour, layer, kNearest, kFarthestRow, tex0);
        return;
    }
    EftGfx_DrawPolyScaledZ(corners, layer, 1, 0, tex0, 1.0_r);
    EftGfx_DrawPolyScaledZ(corners + 1, layer, 1, 0, tex0, 1.0_r);
}

static bool isShown(const RayBurst &burst)
{
    const i32 actor = burst.request.actor;
    if (BtlScene_IsEffectHidden(actor, burst.effectClass))
        return false;
    if (actor < 0)
        return true;
    // While the effects' camera runs, outside tag battles, a fighter who is out of view doesn't
    // hide his rays.
    const bool isFilmed = EftCam_IsActive() && !TagBattle_Active();
    return (isFilmed || BtlScene_IsCharInView(actor)) && !BtlCharApi_IsInBeamClash(actor);
}

static void draw(BtlTask *task, i32)
{
    const RayBurst &burst = *static_cast<const RayBurst *>(task->work.get());
    const EftRayCreateRec &request = burst.request;
    if (!isShown(burst))
        return;
    Vec4 center = request.center;
    // Relies on the order of Mode: on the screen, the last two values follow the opponent instead
    // of the request's centre.
    const bool isAtOpponent = request.isOnScreen && request.mode >= EftRayCreateRec::kEndsWithTechnique;
    if (isAtOpponent && !findOpponent(request.actor, &center))
        return;
    Mtx placing;
    if (request.isOnScreen)
        Mtx_StoreIdentity(&placing);
    else
        placing = EftPrim_GetFacing();
    Mtx_SetTrans(&placing, &center);
    Vu0Cur_Push();
    // Rays in the world are projected through the current matrix; push and pop give the caller's
    // back.
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    for (i32 i = 0; i < request.rays; i++)
        drawRay(burst, burst.rays[i], placing);
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    static_cast<RayBurst *>(task->work.get())->flags = 0;
}

static const BtlTaskClass gEftRayClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static RayBurst *get(const BtlTask *rays)
{
    return EftKind_Get<RayBurst>(rays, gEftRayClass);
}

BtlTask *EftRay_Create(const EftRayCreateRec *record)
{
    // init only reads and copies the record, so a caller may pass a local one, as EftRay_StartHit
    // does.
    return gEftRay ? BtlTaskList_AddTail(gEftRay->bursts, &gEftRayClass, const_cast<EftRayCreateRec *>(record))
                   : nullptr;
}

BtlTask *EftRay_StartHit(i32 actor, const Vec4 *point, i32 delay, i32 fadeOut, Real life)
{
    EftRayCreateRec rays{};
    rays.center = *point;
    rays.colour[0] = rays.colour[1] = rays.colour[2] = 192;
    rays.alpha = 112;
    rays.life = life;
    rays.length = 60.0_r;
    rays.width = 0.3_r;
    rays.offset = -1.2_r;
    rays.offsetSpread = 0.3_r;
    rays.mode = EftRayCreateRec::kFlickers;
    rays.rays = 36;
    rays.actor = actor;
    rays.layer = rays.endsWhenFaded = 1;
    rays.delay = delay;
    rays.fadeOut = fadeOut;
    return EftRay_Create(&rays);
}

// A burst without endsWhenFaded keeps its place in the list until this is called, so its owner has
// to go on asking.
i32 EftRay_IsAlive(BtlTask *rays)
{
    const RayBurst *burst = get(rays);
    if (!burst)
        return 0;
    if (!(burst->flags & RayBurst::kFaded))
        return 1;
    end(rays);
    return 0;
}

void EftRay_SetPos(BtlTask *rays, const Vec4 *position)
{
    RayBurst *burst = get(rays);
    if (burst && !(burst->flags & RayBurst::kFaded))
        Vec3_Copy(&burst->request.center, position);
}

void EftRay_Kill(BtlTask *rays)
{
    RayBurst *burst = get(rays);
    if (!burst)
        return;
    // The task isn't ended here: update first lets the light run down, and endsWhenFaded then
    // removes the burst without its owner.
    burst->flags |= RayBurst::kFades;
    burst->request.endsWhenFaded = 1;
}

void EftRay_SetType(BtlTask *rays, i32 effectClass)
{
    if (RayBurst *burst = get(rays))
        burst->effectClass = effectClass;
}
