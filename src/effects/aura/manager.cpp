/*
 * Runs the auras of the fighters in a battle. The manager task owns the shared pieces, the
 * textures and the list of auras, and EftAura_Begin adds a task to that list for a fighter who has
 * none yet. Each aura task reads its fighter and his nodes, updates its state and sparks and then
 * keeps the textures it needs; its drawing covers the flames alone. While gEftAura is null,
 * EftAura_Find finds nothing and EftAura_Begin does nothing.
 */
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/work.h"
#include "cameras/view.h"
#include "effects/aura/aura.h"
#include "effects/aura/bolts.h"
#include "effects/fighter/aura.h"
#include "effects/managers.h"
#include "effects/particles/pieces.h"
#include "effects/textures.h"
#include "objects/nodes.h"
#include "stages/stage.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>

struct AuraMgr : EftAuraPool {
    EftTexSet<32> flameTextures, sparkTextures;
    Ref<BtlTaskList> auras;
    i32 boltsAreDecided, waitsForStage;
};

static Ref<AuraMgr> gEftAura; // null outside battles
Ref<const EftAuraPrm> gEftAuraPrm;

// Types from 8 to 10 are special: a picture, two palettes for each and colours of their own.
static constexpr i32 kFirstSpecial = EftAuraWork::kFirstSpecial, kLastType = 10;

EftAuraPool *EftAura_GetPool()
{
    return gEftAura;
}

static i32 getPalette(const EftAuraWork &aura, i32 variant)
{
    // Type 9 with variant 1 gives 8 + 2 * 1 + 1 = 11, so the special types fill palettes 8 to 13.
    // Ordinary types use the palette of their own number, whatever the variant.
    return aura.isSpecial() ? kFirstSpecial + 2 * (aura.type - kFirstSpecial) + variant : aura.type;
}

u64 EftAura_GetFlameTexture(const EftAuraWork &aura, i32 variant)
{
    return gEftAura->flameTextures.entries[getPalette(aura, variant)].tex0;
}

u64 EftAura_GetSparkTexture()
{
    return gEftAura->sparkTextures.entries[0].tex0;
}

static void keepTextures(const EftAuraWork &aura)
{
    EftTexSet<32> *flames = &gEftAura->flameTextures, *sparks = &gEftAura->sparkTextures;
    // Ordinary types share the picture of entry 0 and special ones that of entry 8; just the
    // palettes differ.
    const EftTex *image = &flames->entries[aura.isSpecial() ? kFirstSpecial : 0];
    for (i32 variant = 0; variant < aura.variants(); variant++) {
        const i32 palette = getPalette(aura, variant);
        EftTexSet_KeepOne(flames, palette, image, &flames->entries[palette]);
    }
    // All auras use the same spark textures, so the first one to get here after updateManager's
    // clearing keeps them for the rest.
    if (!sparks->kept)
        EftTexSet_Keep(sparks, 1, 0);
    sparks->kept = 1;
}

// His type changes with his form and his power.
static void readFighter(EftAuraWork *aura)
{
    constexpr i32 kSpecialColours[] = {0, 2, 3};
    constexpr Real kSmallest = 0.7_r;

    const i32 type = BtlCharApi_GetAuraType(aura->fighter);
    aura->type = type < 0 || type > kLastType ? 0 : type;
    aura->colours = aura->isSpecial() ? &gEftAuraPrm->specialColours[kSpecialColours[aura->type - kFirstSpecial]]
                                      : &gEftAuraPrm->colours[aura->type];
    // A fighter half the usual height counts as 0.7, not 0.5, which also keeps the spacing of his
    // sparks from getting too narrow.
    aura->bodyScale = std::max(EftAura_GetBodyScale(aura->fighter), kSmallest);
}

static void readNodes(EftAuraWork *aura)
{
    const auto get = [=](i32 node, Vec4 *place) { BtlCharApi_GetNodePos(aura->fighter, node, place); };
    for (i32 i = 0; i < EftAuraPrm::kSparkNodes; i++)
        get(gEftAuraPrm->sparkNodes[i].node, &aura->sparkNodes[i]);
    get(kNodeBody, &aura->center);
    get(kNodeFace, &aura->side);
    get(kNodeChest, &aura->base);
    for (i32 i = 0; i < EftAuraPrm::kFlameNodes; i++) {
        const EftAuraPrm::FlameNode &nodes = gEftAuraPrm->flameNodes[i];
        get(nodes.node, &aura->flameNodes[i]);
        get(nodes.partner, &aura->partnerNodes[i]);
        get(nodes.tilt, &aura->tiltNodes[i]);
    }
}

static void rememberNodes(EftAuraWork *aura)
{
    aura->previousCenter = aura->center;
    std::copy_n(aura->flameNodes, EftAuraPrm::kFlameNodes, aura->previousFlameNodes);
}

static EftAuraWork *auraOf(const BtlTask *task)
{
    return static_cast<EftAuraWork *>(task->work.get());
}

static void init(BtlTask *task, void *fighter)
{
    EftAuraWork *aura = EftKind_Begin<EftAuraWork>(task);
    // The number has to be copied, since the pointer leads to EftAura_Begin's own argument.
    aura->fighter = *static_cast<const i32 *>(fighter);
    aura->level = aura->burstScale = 1.0_r;
    aura->alpha = aura->size = {false, 1.0_r, 0.0_r};
    aura->fade = EftAuraWork::kFadesIn;
    readFighter(aura);
}

static void update(BtlTask *task)
{
    EftAuraWork *aura = auraOf(task);
    readFighter(aura);
    if (!(gBattleWork.flags & BattleWork::kPaused)) {
        readNodes(aura);
        // The first update has no earlier places, so the present ones stand in for them and no
        // jump from zero passes for movement.
        if (!(aura->flags & EftAuraWork::kHasMoved))
            rememberNodes(aura);
        aura->flags |= EftAuraWork::kHasMoved;
        EftAura_UpdateState(aura);
        EftAura_UpdateSparks(aura);
        rememberNodes(aura);
    }
    // This runs during a pause as well: updateManager clears the kept counts on each update, and a
    // still picture needs its textures, too.
    if (aura->flags & EftAuraWork::kFinished)
        BtlTask_SetDead(task);
    else
        keepTextures(*aura);
}

static void draw(BtlTask *task, i32)
{
    const EftAuraWork &aura = *auraOf(task);
    const i32 fighter = aura.fighter;
    if (aura.flags & (EftAuraWork::kHidden | EftAuraWork::kSparksAlone) || BtlCharApi_IsHidden(fighter) ||
        BtlCharApi_IsInTechnique(fighter) || BtlCharApi_IsInRushSequence(fighter) || EftGlow_IsActive(fighter))
        return;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftAura_DrawFlames(aura, EftAura_GetOpacity(fighter, BtlScene_IsCharInView(fighter)));
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    EftAuraWork *aura = auraOf(task);
    aura->flags = 0;
    // Once the manager is gone, there are no pools to give the pieces back to.
    if (!gEftAura)
        return;
    EftPieces_GiveAll(&gEftAura->flames, &aura->flames);
    EftPieces_GiveAll(&gEftAura->sparks, &aura->sparks);
}

// A reset marks the aura dead, whereas the manager outlives it and waits for the stage.
static const BtlTaskClass gEftAuraTaskClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kFlames = 50, kSparks = 18; // for each fighter
    constexpr i32 kParameters = 1, kSparkTextures = 2, kFlameTextures = 3;

    const u32 fighters = static_cast<u32>(BtlScene_GetCharCount());
    gEftAura = EftKind_New<AuraMgr>();
    // The pools are shared: two fighters have 100 flames and 36 sparks between them.
    EftPieces_Init<EftAuraFlame>(&gEftAura->flames, kFlames * fighters);
    EftPieces_Init<EftAuraSpark>(&gEftAura->sparks, kSparks * fighters);
    EftTexSet_Load(&gEftAura->flameTextures, BtlScene_GetCommonEntry(kFlameTextures));
    EftTexSet_Load(&gEftAura->sparkTextures, BtlScene_GetCommonEntry(kSparkTextures));
    // Has to be set before an aura begins, because readFighter takes the colours from it.
    gEftAuraPrm = EftAura_GetParameters<EftAuraPrm>(kParameters);
    gEftAura->auras = BtlTask_CreateChildList(task, fighters, sizeof(EftAuraWork));
}

static void decideBolts(i32 fighter)
{
    if (BtlCharApi_ObjGetTraits(fighter) & (BtlParamBlock::kHasBolts | BtlParamBlock::kHasManyBolts))
        EftBolt_Enable(fighter);
    else
        EftBolt_Disable(fighter);
}

static void updateManager(BtlTask *)
{
    AuraMgr *manager = gEftAura;
    // The counts start anew with each update, so this has to run before the auras keep their
    // textures.
    manager->flameTextures.kept = manager->sparkTextures.kept = 0;
    // While the stage isn't ready, a mark is left. The first update that finds it ready clears
    // both marks, so the loop below decides for all fighters again; after that, only a new model
    // brings a new decision.
    if (!BtlStage_IsReady())
        manager->waitsForStage = 1;
    else if (manager->waitsForStage)
        manager->waitsForStage = manager->boltsAreDecided = 0;
    for (i32 i = 0; i < BtlScene_GetCharCount(); i++)
        if (!manager->boltsAreDecided || BtlCharApi_IsModelNew(i))
            decideBolts(i);
    manager->boltsAreDecided = 1;
}

static void termManager(BtlTask *)
{
    gEftAura = nullptr;
}

// The bolts are gone then, too. They come back with the stage.
static void resetManager(BtlTask *)
{
    gEftAura->waitsForStage = 1;
}

const BtlTaskClass gEftAuraMgrClass = {updateManager, initManager, termManager, nullptr, resetManager, nullptr};

EftAuraWork *EftAura_Find(i32 fighter)
{
    return gEftAura ? EftAura_FindOf<EftAuraWork>(gEftAura->auras, fighter) : nullptr;
}

void EftAura_Begin(i32 fighter, bool hasFlames)
{
    if (!gEftAura)
        return;
    if (!EftAura_Find(fighter))
        BtlTaskList_AddTail(gEftAura->auras, &gEftAuraTaskClass, &fighter);
    // Looked up again, which serves an old aura and a new one alike and passes over the case that
    // none could be added.
    if (EftAuraWork *aura = EftAura_Find(fighter))
        aura->flags |= kEftAlive | (hasFlames ? 0 : EftAuraWork::kSparksAlone);
}
