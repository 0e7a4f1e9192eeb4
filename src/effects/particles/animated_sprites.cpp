// Emitters that show one sprite animation.
#include "battle/tag.h"
#include "effects/camera.h"
#include "effects/managers.h"
#include "effects/particles/emitter.h"
#include "effects/sprite_animations.h"
#include "sys/math/vector.h"

#include <iterator>

// kVisible is set by each step and cleared when the animation is over, so nothing is drawn while
// the delay still runs.
struct AnimatedSprite : EftEmitter {
    static constexpr u32 kVisible = kFirstOwn;

    EftSprAnim player;
};

// Set only between initManager and termManager; EftAnimPart_Create adds its tasks here.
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
    // This copies the request into the record, so it must come before the player is created from
    // that copy.
    AnimatedSprite *sprite = EftEmitter_Begin<AnimatedSprite>(task, request);
    EftSprAnim_Create(&sprite->player, reinterpret_cast<EftSprPack *>(sprite->request.definition.get()),
                      static_cast<EftTexSet<32> *>(sprite->request.textures.get()));
}

static void step(AnimatedSprite *sprite)
{
    EftSprAnim_Step(&sprite->player);
    // Set before the player is tested, so that the test below can take it back in the same frame.
    // The emitter stops when its life or its animation ends, whichever is first.
    sprite->flags |= AnimatedSprite::kVisible;
    EftEmitter_Age(sprite);
    if (!EftSprAnim_IsPlaying(sprite->player)) {
        sprite->flags &= ~AnimatedSprite::kVisible;
        sprite->flags |= AnimatedSprite::kStopped;
    }
}

// Runs after the step in each frame, and also during the delay. Once stopped, the hold runs down
// first, then the fade. With a fade of 4 the alpha goes 4/4, 3/4, 2/4, 1/4, and the emitter ends
// in the frame that sets 1/4. Without a fade it ends at once.
static void fade(AnimatedSprite *sprite)
{
    if (!(sprite->flags & AnimatedSprite::kStopped))
        return;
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
    // An emitter that has just ended no longer keeps its textures.
    if (EftEmitter_Run(task, step, fade))
        EftSprAnim_KeepTextures(static_cast<AnimatedSprite *>(task->work.get())->player);
}

static bool isInView(i32 actor)
{
    // Outside of tag battles an active effect camera counts as a view of every actor.
    return (!TagBattle_Active() && EftCam_IsActive()) || BtlScene_IsCharInView(actor);
}

static void draw(BtlTask *task, i32)
{
    constexpr i32 kNot = -1;
    constexpr i32 kFacing = kSprFacesCamera | kSprAtOwnDepth, kFacingInFront = kSprFacesCamera | kSprInFront;
    // By the request's view: while his camera shows the fighter, and otherwise.
    static constexpr struct {
        // View 6, for example, draws in front while the fighter is in view and at its own depth
        // otherwise; view 1 is not drawn at all otherwise.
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
    // A negative view becomes a huge number here and fails the range test, so it is drawn with
    // flags 0 like other views beyond the table.
    const u32 view = static_cast<u32>(request.view);
    i32 flags = 0;
    if (view < std::size(kViews))
        flags = isInView(request.actor) ? kViews[view].inView : kViews[view].elsewhere;
    if (flags == kNot)
        return;
    // Placement goes into a copy, so drawing leaves the running player unchanged.
    EftSprAnim player = sprite.player;
    Vec3_Copy(&player.position, &request.position);
    Vec3_Copy(&player.direction, &request.direction);
    player.scale = request.size;
    EftSprAnim_Draw(player, flags);
}

static void term(BtlTask *task)
{
    AnimatedSprite *sprite = static_cast<AnimatedSprite *>(task->work.get());
    // Clears the alive bit, so that old handles find no emitter in this record.
    sprite->flags = 0;
    EftSprAnim_Destroy(&sprite->player);
}

static const EftEmitterClass gEftAnimPartClass = {{update, init, term, nullptr, BtlTask_SetDead, draw}};

BtlTask *EftAnimPart_Create(const EftEmitterReq *request)
{
    // The const_cast holds because init only copies from the request.
    return BtlTaskList_AddTail(gEftAnimPartList, &gEftAnimPartClass, const_cast<EftEmitterReq *>(request));
}
