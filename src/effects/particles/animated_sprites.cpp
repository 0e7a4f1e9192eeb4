// Emitters that show one sprite animation.
#include "battle/scene.h"
#include "battle/tag.h"
#include "effects/camera.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "effects/particles/emitters.h"
#include "effects/sprite_animations.h"
#include "sys/math/vector.h"

#include <iterator>

struct AnimatedSprite {
    // Of flags, besides kEftAlive.
    static constexpr u32 kVisible = 1 << 1, kStopping = 1 << 2, kEnds = 1 << 3;

    u32 flags;
    EftEmitterReq request; // delay, hold and fade run down in it
    i32 fadeFrames;
    Real lifeLeft;
    EftSprAnim player;
};

static Ref<BtlTaskList> gEftAnimPartList;

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kMost = 32;
    gEftAnimPartList = BtlTask_CreateChildList(task, kMost, sizeof(AnimatedSprite));
}

static void termManager(BtlTask *)
{
    gEftAnimPartList = nullptr;
}

const BtlTaskClass gEftAnimPartMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static void init(BtlTask *task, void *request)
{
    AnimatedSprite *sprite = EftKind_Begin<AnimatedSprite>(task);
    sprite->request = *static_cast<const EftEmitterReq *>(request);
    sprite->fadeFrames = sprite->request.fade;
    sprite->lifeLeft = sprite->request.life * 30.0_r;
    EftSprAnim *player = &sprite->player;
    EftSprAnim_Create(player, reinterpret_cast<EftSprPack *>(sprite->request.definition.get()),
                      static_cast<EftTexSet<32> *>(sprite->request.textures.get()));
    Vec3_Copy(&player->position, &sprite->request.position);
    Vec3_Copy(&player->direction, &sprite->request.direction);
    player->scale = sprite->request.size;
}

static void step(AnimatedSprite *sprite)
{
    EftSprAnim_Step(&sprite->player);
    sprite->flags |= AnimatedSprite::kVisible;
    if (sprite->request.life > 0.0_r) {
        sprite->lifeLeft -= 1.0_r;
        if (sprite->lifeLeft <= 0.0_r)
            sprite->flags |= AnimatedSprite::kStopping;
    }
    if (!EftSprAnim_IsPlaying(sprite->player)) {
        sprite->flags &= ~AnimatedSprite::kVisible;
        sprite->flags |= AnimatedSprite::kStopping;
    }
}

static void fade(AnimatedSprite *sprite)
{
    EftEmitterReq *request = &sprite->request;
    if (request->hold > 0) {
        request->hold--;
        return;
    }
    sprite->player.colour.w = sprite->fadeFrames > 0 ? Real(request->fade) / Real(sprite->fadeFrames) : 0.0_r;
    if (--request->fade <= 0)
        sprite->flags = AnimatedSprite::kEnds;
}

static void update(BtlTask *task)
{
    AnimatedSprite *sprite = static_cast<AnimatedSprite *>(task->work.get());
    EftEmitterReq *request = &sprite->request;
    if (!BtlScene_IsEffectStopped(request->actor, request->effectClass)) {
        if (request->delay > 0)
            request->delay--;
        else
            step(sprite);
        if (sprite->flags & AnimatedSprite::kStopping)
            fade(sprite);
    }
    if (sprite->flags & AnimatedSprite::kEnds)
        BtlTask_SetDead(task);
    else
        EftSprAnim_KeepTextures(sprite->player);
}

static bool isInView(i32 actor)
{
    return (!TagBattle_Active() && EftCam_IsActive()) || BtlScene_IsCharInView(actor);
}

static void draw(BtlTask *task, i32)
{
    constexpr i32 kNot = -1;
    constexpr i32 kFacing = kSprFacesCamera | kSprAtOwnDepth, kFacingInFront = kSprFacesCamera | kSprInFront;
    // By the request's view: while his camera shows the fighter, and otherwise.
    static constexpr struct {
        i32 inView, elsewhere;
    } kViews[] = {
        {kFacing, kFacing},
        {kFacingInFront, kNot},
        {kFacing, kFacing},
        {kFacingInFront, kNot},
        {kSprAlongDirection | kSprAtOwnDepth, kSprAlongDirection | kSprAtOwnDepth},
        {kSprAlongDirection | kSprInFront, kSprAlongDirection | kSprInFront},
        {kFacingInFront, kFacing},
        {0, 0},
        {kSprFacesCamera | kSprOverAll, kNot},
        {kSprAlongDirection | kSprOverAll, kSprAlongDirection | kSprOverAll},
    };

    const AnimatedSprite &sprite = *static_cast<const AnimatedSprite *>(task->work.get());
    const EftEmitterReq &request = sprite.request;
    if (!(sprite.flags & AnimatedSprite::kVisible) || BtlScene_IsEffectHidden(request.actor, request.effectClass))
        return;
    const u32 view = static_cast<u32>(request.view);
    i32 flags = 0;
    if (view < std::size(kViews))
        flags = isInView(request.actor) ? kViews[view].inView : kViews[view].elsewhere;
    if (flags != kNot)
        EftSprAnim_Draw(sprite.player, flags);
}

static void term(BtlTask *task)
{
    AnimatedSprite *sprite = static_cast<AnimatedSprite *>(task->work.get());
    sprite->flags = 0;
    EftSprAnim_Destroy(&sprite->player);
}

static const BtlTaskClass gEftAnimPartClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static AnimatedSprite *get(const BtlTask *emitter)
{
    return EftKind_Get<AnimatedSprite>(emitter, gEftAnimPartClass);
}

BtlTask *EftAnimPart_Create(const EftEmitterReq *request)
{
    return BtlTaskList_AddTail(gEftAnimPartList, &gEftAnimPartClass, const_cast<EftEmitterReq *>(request));
}

i32 EftAnimPart_IsAlive(const BtlTask *emitter)
{
    return get(emitter) != nullptr;
}

void EftAnimPart_Stop(BtlTask *emitter)
{
    if (AnimatedSprite *sprite = get(emitter))
        sprite->flags |= AnimatedSprite::kStopping;
}

void EftAnimPart_Kill(BtlTask *emitter)
{
    if (AnimatedSprite *sprite = get(emitter))
        sprite->flags |= AnimatedSprite::kEnds;
}

void EftAnimPart_SetPos(BtlTask *emitter, const Vec4 *position)
{
    if (AnimatedSprite *sprite = get(emitter))
        Vec3_Copy(&sprite->player.position, position);
}

void EftAnimPart_SetDir(BtlTask *emitter, const Vec4 *direction)
{
    if (AnimatedSprite *sprite = get(emitter))
        Vec3_Copy(&sprite->player.direction, direction);
}

void EftAnimPart_SetSize(BtlTask *emitter, Real size)
{
    if (AnimatedSprite *sprite = get(emitter))
        sprite->player.scale = size;
}

void EftAnimPart_SetHold(BtlTask *emitter, i32 frames)
{
    if (AnimatedSprite *sprite = get(emitter))
        sprite->request.hold = frames;
}
