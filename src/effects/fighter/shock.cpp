// The flash in which a fighter is shocked: two animated pictures, and a ripple.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/body.h"
#include "effects/fighter/kinds.h"
#include "effects/kind.h"
#include "effects/particles/emitters.h"
#include "effects/shots/manager.h"
#include "objects/nodes.h"
#include "stages/filters/warp.h"

static constexpr i32 kParts = 2;

// Shared by all shocks of one fighter. The pictures take the animation and the textures from here,
// so a shock loads nothing itself.
struct ShockMgr {
    Ref<u8> animation;
    EftTexSet<32> textures;
};

struct Shock {
    static constexpr u32 kHasRipple = 1 << 1;

    u32 flags;
    i32 fighter;
    Ref<BtlTask> parts[kParts];
    i32 count;
    i32 wait; // frames until the next part
};
static_assert(sizeof(Shock) <= 48);

static ShockMgr *managerOf(const BtlTask *manager)
{
    return static_cast<Ref<ShockMgr> *>(manager->work.get())->get();
}

static void initManager(BtlTask *task, void *argument)
{
    constexpr i32 kEntry = 6;
    constexpr u32 kEffects = 2;

    const u8 *pack = BtlScene_GetCharPackEntry(static_cast<const EftCharKindReq *>(argument)->fighter, kEntry);
    // It is stored in the task's work at once, where managerOf finds it for the update and for the
    // shocks below.
    ShockMgr *manager = EftKind_New<ShockMgr>();
    *static_cast<Ref<ShockMgr> *>(task->work.get()) = manager;
    manager->animation = BtlScene_GetPackEntry(pack, 1);
    EftTexSet_Load(&manager->textures, BtlScene_GetPackEntry(pack, 2));
    BtlTask_CreateChildList(task, kEffects, sizeof(Shock));
}

static void updateManager(BtlTask *task)
{
    managerOf(task)->textures.kept = 0;
}

const BtlTaskClass gEftShockMgrClass = {updateManager, initManager, nullptr, nullptr, nullptr, nullptr};

static void init(BtlTask *task, void *fighter)
{
    Shock *shock = EftKind_Begin<Shock>(task);
    shock->fighter = *static_cast<const i32 *>(fighter);
    EftShot_TagTask(task, shock->fighter);
}

// Starts one of the two pictures at the given place, facing as the fighter does and sized by his
// scale: a scale of 1.5 makes it 3.0.
static void addPart(Shock *shock, ShockMgr *manager, const Vec4 &position)
{
    constexpr i32 kView = 4;

    EftEmitterReq request{};
    request.position = position;
    BtlCharApi_GetDir(shock->fighter, &request.direction);
    request.actor = shock->fighter;
    request.effectClass = kEftCharge;
    request.view = kView;
    request.life = 0.8_r;
    request.size = 2.0_r * BtlScene_GetCharScale(shock->fighter);
    request.textures = &manager->textures;
    request.definition = manager->animation;
    BtlTask *part = EftAnimPart_Create(&request);
    // The count goes up even if no picture could be made, so update doesn't try the same one
    // again.
    shock->parts[shock->count++] = part;
    // The picture is a task of its own and needs the fighter's tag as much as the shock does.
    if (part)
        EftShot_TagTask(part, shock->fighter);
}

static bool hasParts(const Shock *shock)
{
    return EftEmitter_IsAlive(shock->parts[0]) || EftEmitter_IsAlive(shock->parts[1]);
}

static void update(BtlTask *task)
{
    constexpr i32 kWait = 2;

    Shock *shock = static_cast<Shock *>(task->work.get());
    // While the fighter's effects are stopped, nothing advances here: neither the ripple nor the
    // wait nor the test for the end.
    if (BtlScene_IsEffectStopped(shock->fighter, kEftCharge))
        return;
    Vec4 hips;
    // Read anew in each update, so the second picture appears where his body is by then, not where
    // the first one started.
    BtlCharApi_GetNodePos(shock->fighter, kNodeBody, &hips);
    if (!(shock->flags & Shock::kHasRipple)) {
        const ScrWarpReq ripple{shock->fighter, hips, 0.8_r, 10.0_r, 50.0_r, 8.0_r, 0.4_r};
        ScrWarp_Spawn(&ripple);
        shock->flags |= Shock::kHasRipple;
    }
    // The wait starts at 0, so the first update adds a picture and sets it to 1. The second update
    // only counts down to 0, and the third adds the other picture. After that the count stops the
    // test before the wait is touched again.
    if (shock->count < kParts && shock->wait-- == 0) {
        addPart(shock, managerOf(BtlTask_GetParent(task)), hips);
        shock->wait = kWait - 1;
    }
    // The count matters here: without it, a first picture that ended early would end the shock
    // before the second one was made.
    if (shock->count == kParts && !hasParts(shock))
        BtlTask_SetDead(task);
}

static void term(BtlTask *task)
{
    const Shock *shock = static_cast<const Shock *>(task->work.get());
    // The shock may end while its pictures still play, for example when its task is set dead from
    // outside. They aren't its children, so it has to end them itself.
    for (const Ref<BtlTask> &part : shock->parts)
        EftEmitter_Kill(part);
}

static const BtlTaskClass gEftShockClass = {update, init, term, nullptr, BtlTask_SetDead, nullptr};

void EftShock_Start(i32 fighter)
{
    BtlTaskList_AddTail(EftChar_GetList(fighter, kKindShock), &gEftShockClass, &fighter);
}
