/*
 * Runs fans of light rays as battle tasks. The manager holds one pool of rays, from which init
 * fills a fan and to which term gives them back. On update, run moves the keys, wobble and pulse
 * of the rays, while fade dims the whole fan once it is stopped and then sets kEnds. drawFan
 * builds a quad for each started ray from that state.
 */
#include "effects/particles/light_rays.h"

#include "cameras/view.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/emitter.h"
#include "effects/particles/keys.h"
#include "effects/particles/pieces.h"
#include "sys/math/angles.h"
#include "sys/math/clip.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

struct LightRay : ListNode {
    Ref<const LightRayDef> definition;
    EftKeys keys;
    EftPulse wobble, pulse;
    // Kept here because it is picked anew at each turn of the wobble.
    EftRange wobbleRange;
    Real width; // factors
    Vec4 light; // and its alpha, which its keys leave alone
    Real angle;
    // Counts on below 0 after the start, so hasStarted is what tells.
    i32 delay;
    i32 hasStarted;
};

struct Fan : EftEmitter {
    Real light;
    List rays;
};

static Ref<EftPieceMgr> gEftRays; // null outside battles

static void initManager(BtlTask *task, void *)
{
    // The fans share the rays: two with 10 each use up the pool, and a third gets none until rays
    // are given back.
    constexpr u32 kRays = 20, kFans = 3;

    gEftRays = EftPieceMgr_New<Fan, LightRay>(task, kFans, kRays);
}

static void termManager(BtlTask *)
{
    gEftRays = nullptr;
}

const BtlTaskClass gEftRaysMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static const LightRaysDef &definitionOf(const Fan &fan)
{
    return *reinterpret_cast<const LightRaysDef *>(fan.request.definition.get());
}

static void pickWobble(LightRay *ray)
{
    ray->wobbleRange.low = ray->definition->wobbleStart.pick();
    ray->wobbleRange.high = ray->definition->wobbleEnd.pick();
}

static void addRay(Fan *fan, const LightRayDef &definition)
{
    LightRay *ray = EftPieces_Take<LightRay>(&gEftRays->free, &fan->rays);
    // The pool is empty: the fan goes on with fewer rays.
    if (!ray)
        return;
    ray->definition = &definition;
    EftKeys_Start(&ray->keys, definitionOf(*fan).flags & LightRaysDef::kKeyed, definition.keyTime, definition.middleAt);
    ray->width = 1.0_r;
    // Needs the keys started: a keyed ray takes the alpha of its first key, another one that of
    // its last.
    ray->light = {1.0_r, 1.0_r, 1.0_r, Real(i32{definition.keys[ray->keys.key].alpha})};
    ray->angle = definition.angle * kPi / 180.0_r;
    ray->delay = definition.delay;
    pickWobble(ray);
}

static void init(BtlTask *task, void *request)
{
    Fan *fan = EftEmitter_Begin<Fan>(task, request);
    fan->light = 1.0_r;
    const LightRaysDef &definition = definitionOf(*fan);
    for (i32 i = 0; i < std::min(definition.count, LightRaysDef::kMost); i++)
        addRay(fan, definition.rays[i]);
}

// Without a period it stays at its start.
static Real getFactor(const EftPulse &pulse, const EftRange &range, Real period)
{
    return period > 0.0_r ? EftPulse_Get(pulse, range, period) : range.low;
}

static void wobble(LightRay *ray)
{
    const Real period = ray->definition->wobblePeriod * 30.0_r;
    const i32 wasFalling = ray->wobble.isFalling;
    EftPulse_Advance(&ray->wobble, period);
    // At a turn the range is picked again, so the width jumps to an end of the new one. With a
    // period of 0 the pulse, once at 0, turns at each step, and the width is a new pick of
    // wobbleStart each time.
    if (ray->wobble.isFalling != wasFalling)
        pickWobble(ray);
    ray->width = getFactor(ray->wobble, ray->wobbleRange, period);
}

static void pulse(LightRay *ray)
{
    const LightRayDef &definition = *ray->definition;
    const Real period = definition.pulsePeriod * 30.0_r;
    EftPulse_Advance(&ray->pulse, period);
    const auto get = [&](Real Vec3::*channel) {
        return getFactor(ray->pulse, {definition.pulseStart.*channel, definition.pulseEnd.*channel}, period);
    };
    ray->light = {get(&Vec3::x), get(&Vec3::y), get(&Vec3::z), ray->light.w};
}

static void step(LightRay *ray, i32 flags)
{
    // A delay of 0 or 1 starts the ray at its first step, 3 at its third. The keys wait as well,
    // so their time runs from the ray's own start.
    ray->hasStarted |= --ray->delay <= 0;
    if (!ray->hasStarted)
        return;
    // Counting first makes this step use the frame just reached, so the first step already shows
    // frame 1.
    EftKeys_Count(&ray->keys);
    EftKeys_LookUp(&ray->keys);
    if (flags & LightRaysDef::kWobbles)
        wobble(ray);
    if (flags & LightRaysDef::kPulses)
        pulse(ray);
    ray->angle = EftMath_WrapAngle(ray->angle + ray->definition->spin);
}

static void run(Fan *fan)
{
    EftPieces_ForEach<LightRay>(fan->rays, [=](LightRay *ray) { step(ray, definitionOf(*fan).flags); });
    EftEmitter_Age(fan);
}

static void fade(Fan *fan)
{
    if (!(fan->flags & Fan::kStopped))
        return;
    if (fan->request.hold > 0) {
        fan->request.hold--;
        return;
    }
    // fade is read, then lowered: 4 frames give 1, 0.75, 0.5 and 0.25, and the fan ends in that
    // fourth step.
    if (fan->fadeFrames > 0)
        fan->light = Real(fan->request.fade--) / Real(fan->fadeFrames);
    if (fan->request.fade <= 0)
        fan->flags |= Fan::kEnds;
}

static Fan *fanOf(const BtlTask *task)
{
    return static_cast<Fan *>(task->work.get());
}

static void update(BtlTask *task)
{
    if (EftEmitter_Run(task, run, fade))
        EftEmitter_KeepTexture<4>(fanOf(task));
}

static Vec4 getColour(const LightRay &ray, Real light)
{
    const auto get = [&](u8 LightRayKey::*channel) {
        const LightRayKey(&keys)[3] = ray.definition->keys;
        return EftKeys_Get(ray.keys, {keys[0].*channel, keys[1].*channel, keys[2].*channel});
    };
    Vec4 colour = {get(&LightRayKey::red), get(&LightRayKey::green), get(&LightRayKey::blue), light};
    // The fan's light times the ray's alpha: 0.5 of 200 is 100. Pulse factors may exceed 1, so the
    // clamp comes after.
    Vec4_Mul(&colour, &colour, &ray.light);
    EftColour_Clamp(&colour);
    return colour;
}

static void draw(const Fan &fan, const LightRay &ray, const Mtx &facing)
{
    constexpr Real kRoot = 0.01_r, kBorder = 0.05_r, kDepth = -10.0_r; // its wide end comes towards the camera

    const auto get = [&](Real LightRayKey::*value) {
        const LightRayKey(&keys)[3] = ray.definition->keys;
        return EftKeys_Get(ray.keys, {keys[0].*value, keys[1].*value, keys[2].*value});
    };
    const Real size = fan.request.size, length = get(&LightRayKey::length);
    // Depth follows the length: at half the last key's length it is -5 times the size instead of
    // -10, so the ray keeps its slant while it grows. The last length must not be 0.
    const Vec4 scale = {size * (get(&LightRayKey::width) * ray.width), size * length,
                        length / ray.definition->keys[EftKeys::kLast].length * kDepth * size, 1.0_r};
    const Vec4 colour = getColour(ray, fan.light);
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_RotateZ(&placing, &placing, ray.angle);
    Mtx_Mul(&placing, &facing, &placing);
    const auto corner = [&](Real x, Real y, Real z, Real s, Real t) {
        ClipVtx vertex = {{x, y, z, 1.0_r}, {s, t, 1.0_r, 0.0_r}, colour};
        Vec4_Mul(&vertex.position, &vertex.position, &scale);
        Mtx_MulVec4(&vertex.position, &placing, &vertex.position);
        // Added last, so the ray scales and turns about the fan's position.
        Vec3_Add(&vertex.position, &vertex.position, &fan.request.position);
        return vertex;
    };
    const ClipVtx corners[4] = {corner(-1.0_r, -1.0_r, 1.0_r, 0.0_r, kBorder),
                                corner(1.0_r, -1.0_r, 1.0_r, 1.0_r, kBorder),
                                corner(-1.0_r, kRoot, 0.0_r, 0.0_r, 1.0_r), corner(1.0_r, kRoot, 0.0_r, 1.0_r, 1.0_r)};
    // The corners form a strip: the two triangles share the edge from corner 1 to corner 2.
    EftGfx_DrawPolyAvgZFront(corners, ray.definition->layer, 0, 0, fan.tex0, 0);
    EftGfx_DrawPolyAvgZFront(corners + 1, ray.definition->layer, 0, 0, fan.tex0, 0);
}

static void drawFan(BtlTask *task, i32)
{
    const Fan &fan = *fanOf(task);
    // Tested before the push, as this return skips the pop.
    if (BtlScene_IsEffectHidden(fan.request.actor, fan.request.effectClass))
        return;
    const Mtx facing = EftPrim_GetFacing();
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftPieces_ForEach<const LightRay>(fan.rays, [&](const LightRay *ray) {
        if (ray->hasStarted)
            draw(fan, *ray, facing);
    });
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    fanOf(task)->flags = 0;
    // The manager, and its pool with it, may be gone before the fan's task ends.
    if (gEftRays)
        EftPieces_GiveAll(&gEftRays->free, &fanOf(task)->rays);
}

static const EftEmitterClass gEftRaysClass = {{update, init, term, nullptr, BtlTask_SetDead, drawFan}};

BtlTask *EftRays_Create(const EftEmitterReq *request)
{
    return gEftRays ? BtlTaskList_AddTail(gEftRays->emitters, &gEftRaysClass, const_cast<EftEmitterReq *>(request))
                    : nullptr;
}
