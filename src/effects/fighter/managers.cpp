// The managers of kinds that are one emitter set out of the fighter's files.
#include "battle/scene.h"
#include "effects/aura/look.h"
#include "effects/fighter/kinds.h"
#include "effects/kind.h"

#include <algorithm>

// Fighters have a small arena for all of them.
static constexpr struct {
    i32 entry; // of his effects
    u32 effects, size;
} kKinds[kCharKinds] = {
    {2, 4, 1376}, {3, 20, 1504}, {4, 10, 1504}, {4, 10, 1408}, {}, {7, 4, 1408}, {}, {9, 4, 2144}, {}, {11, 6, 2144},
};

// The manager's work holds one reference, the set that init loaded. Effects find it through their
// parent, so they must be direct children of the manager.
static EftEmitBind *bindOf(const BtlTask *manager)
{
    return static_cast<Ref<EftEmitBind> *>(manager->work.get())->get();
}

const EftEmitBind *EftChar_GetBind(const BtlTask *effect)
{
    return bindOf(BtlTask_GetParent(effect));
}

static void init(BtlTask *task, void *argument)
{
    constexpr i32 kSetEntry = 1;

    const auto *request = static_cast<const EftCharKindReq *>(argument);
    // Kinds 4, 6 and 8 have empty rows. They never get here, because classOf gives the shock its
    // own manager and the other two none.
    const auto &kind = kKinds[request->kind];
    EftEmitBind *bind = EftKind_New<EftEmitBind>();
    *static_cast<Ref<EftEmitBind> *>(task->work.get()) = bind;
    EftEmit_LoadSet(nullptr, bind, BtlScene_GetCharPackEntry(request->fighter, kind.entry), kEmitFromPack, kSetEntry);
    BtlTask_CreateChildList(task, kind.effects, kind.size);
}

static void update(BtlTask *task)
{
    EftEmit_BeginFrame(bindOf(task));
}

static void term(BtlTask *task)
{
    EftEmit_FreeSet(bindOf(task));
}

const BtlTaskClass gEftCharSetMgrClass = {update, init, term, nullptr, nullptr, nullptr};

Real EftChar_GetBodyScale(i32 fighter)
{
    // Never less than half size: an aura scale of 0.3 gives 0.5, while 1.2 stays 1.2.
    return std::max(EftAura_GetBodyScale(fighter), 0.5_r);
}
