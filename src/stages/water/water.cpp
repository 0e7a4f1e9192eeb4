/*
 * Runs the water as a battle task: it creates the shared state, advances it in each frame and
 * drops it at the end. The other water code reaches that state through gEftDust, which is null
 * without water. Groups move from their free pool to the list of splashes or trails and go back
 * once their last piece is gone, while the loose group stays for good.
 */
#include "stages/water/water.h"

#include "battle/fighter.h"
#include "battle/setup.h"
#include "battle/work.h"
#include "stages/effects/kinds.h"
#include "stages/file/binding.h"
#include "stages/stage.h"

Ref<EftWater> gEftDust;

bool EftWater_IsOff()
{
    return !gEftDust || Battle_IsSplitScreen();
}

Real EftWater_GetLevel()
{
    Real level = 0.0_r;
    BtlStage_GetWaterLevel(&level);
    return level;
}

Vec4 EftWater_GetSurface(const Vec4 &below)
{
    // Smaller y is higher, so taking 1 away lifts the point out of the water.
    return {below.x, EftWater_GetLevel() - 1.0_r, below.z, 1.0_r};
}

static List *getGroups(WaterGroupKind kind)
{
    return kind == kWaterSplash ? &gEftDust->splashes : &gEftDust->trails;
}

// The pool and the list must be of the same kind, since updateGroups() gives groups back by that
// pairing.
WaterGroup *EftWater_AddGroup(WaterGroupKind kind)
{
    return EftPieces_Take<WaterGroup>(&gEftDust->freeGroups[kind], getGroups(kind));
}

static void init(BtlTask *, void *)
{
    constexpr i32 kTextures = 18;

    gEftDust = EftKind_New<EftWater>();
    // These sizes are the limits for all effects at once; the pieces' pools are shared by
    // splashes, trails and wakes.
    EftPieces_Init<WaterGroup>(&gEftDust->freeGroups[kWaterSplash], 10);
    EftPieces_Init<WaterGroup>(&gEftDust->freeGroups[kWaterTrail], 15);
    EftPieces_Init<WaterDrop>(&gEftDust->freeDrops, 60);
    EftPieces_Init<WaterSpray>(&gEftDust->freeSprays, 30);
    EftPieces_Init<WaterRing>(&gEftDust->freeRings, 30);
    EftTexSet_Load(&gEftDust->textures, StgFile_GetMember(kTextures));
}

static void term(BtlTask *)
{
    gEftDust = nullptr;
}

// The newest trails last as long as they should, older ones hurry.
static void updateGroups(WaterGroupKind kind)
{
    constexpr i32 kMostTrails = 5;

    List *groups = getGroups(kind);
    // Hurried groups stay in the list until they are empty, so they are taken off the count. Of 7
    // trails the first two are hurried, and at 7 - 2 = 5 it stops.
    i32 fading = 0;
    EftPieces_ForEach<WaterGroup>(*groups, [&](WaterGroup *group) {
        if (EftWaterGroup_Update(group)) {
            EftPieces_Give(&gEftDust->freeGroups[kind], groups, group);
        } else if (kind == kWaterTrail && groups->count - fading > kMostTrails) {
            EftWaterGroup_FadeOut(group);
            fading++;
        }
    });
}

static void update(BtlTask *)
{
    // Comes before the pause test, so beam pauses are cleared even in a paused battle.
    for (i32 object = 0; object < 2; object++)
        if (!BtlCharApi_IsInTechnique(object))
            gEftDust->beamPauses[object] = 0;
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    // Goes before the groups, so that new loose pieces get their first update in this same frame.
    EftWater_UpdateWakes();
    updateGroups(kWaterSplash);
    updateGroups(kWaterTrail);
    EftWaterGroup_Update(&gEftDust->loose);
}

static void keepTextures(BtlTask *)
{
    const WaterGroup &loose = gEftDust->loose;
    if (!gEftDust->splashes.head && !gEftDust->trails.head && !loose.drops.head && !loose.sprays.head &&
        !loose.rings.head)
        return;
    for (i32 i = 0; i < kWaterTextures; i++)
        gEftDust->textures.entries[i].tex0 = EftVram_AddTex(&gEftDust->textures.entries[i], 1, 0);
}

static void reset(BtlTask *)
{
    for (WaterWake &wake : gEftDust->wakes)
        wake = {};
}

const BtlTaskClass gEftWaterClass = {update, init, term, keepTextures, reset, EftWater_Draw};
