// A grey veil over the view of a player whose fighter is blinded.
#include "battle/fighter.h"
#include "battle/replay.h"
#include "battle/scene.h"
#include "battle/setup.h"
#include "battle/tag/state.h"
#include "cameras/battle_camera.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "effects/primitives.h"
#include "net/session.h"

#include <algorithm>

struct Blind {
    Real levels[kTagActors]; // of each fighter, 0 to 255
};

static Ref<Blind> gEftBlind; // null outside battles

static void init(BtlTask *, void *)
{
    gEftBlind = EftKind_New<Blind>();
}

static void term(BtlTask *)
{
    gEftBlind = nullptr;
}

static void update(BtlTask *)
{
    if (BtlScene_IsTimeStopped())
        return;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        gEftBlind->levels[actor] = std::clamp(BtlCharApi_GetBlindRatio(actor) * 255.0_r, 0.0_r, 255.0_r);
}

static void cover(i32 actor, i32 left, i32 width)
{
    const Real level = gEftBlind->levels[actor];
    if (level > 0.0_r)
        EftPrim_DrawScreen({128.0_r, 128.0_r, 128.0_r, level}, left, width);
}

static void draw(BtlTask *, i32)
{
    constexpr i32 kWidth = 512, kHalf = kWidth / 2;

    if (BattleReplay_IsActive())
        return;
    if (!Battle_IsSplitScreen()) {
        cover(TagBattle_ViewActor(), 0, kWidth);
    } else if (!BtlScene_IsSingleView()) {
        cover(TagBattle_SplitViewActor(0), 0, kHalf);
        cover(TagBattle_SplitViewActor(1), kHalf, kHalf);
    } else if (Port_NetView() >= 0 && BtlCam_GetPriorityView() < 0) {
        cover(Port_NetView(), 0, kWidth);
    }
}

const BtlTaskClass gEftBlindClass = {update, init, term, nullptr, nullptr, draw};
