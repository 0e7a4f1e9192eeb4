/*
 * Runs the orbs as battle tasks and keeps what they share: definition, colours, textures and the
 * pools of nodes and streaks. The owner creates an orb, feeds it positions through
 * EftOrbTail_SetPos, and finally ends or kills it. These calls only store positions and flags; the
 * orb's own update acts on them. It takes the direction from the last two positions, lengthens the
 * tail, adds streaks and bursts, then moves the nodes and the streaks along them.
 */
#include "effects/particles/orbs.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "cameras/view.h"
#include "effects/effect_class.h"
#include "effects/managers.h"
#include "effects/particles/emitters.h"
#include "effects/particles/orbs/orb.h"
#include "objects/nodes.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

Ref<OrbMgr> gEftOrbTail;

static void initManager(BtlTask *task, void *)
{
    constexpr i32 kTextures = 601, kColours = 602, kDefinition = 603, kBurstTextures[OrbMgr::kBurstSets] = {604, 606};
    constexpr u32 kOrbs = 2, kNodes = 128, kStreaks = 200;

    gEftOrbTail = EftKind_New<OrbMgr>();
    // The entries are used in place as OrbDef and OrbColours, so the order and size of the fields
    // in these structs are a data format and must not change.
    gEftOrbTail->definition = reinterpret_cast<const OrbDef *>(BtlScene_GetCommonEntry(kDefinition));
    gEftOrbTail->colours = reinterpret_cast<const OrbColours *>(BtlScene_GetCommonEntry(kColours));
    EftTexSet_Load(&gEftOrbTail->textures, BtlScene_GetCommonEntry(kTextures));
    for (i32 i = 0; i < OrbMgr::kBurstSets; i++)
        EftTexSet_Load(&gEftOrbTail->burstTextures[i], BtlScene_GetCommonEntry(kBurstTextures[i]));
    EftPieces_Init<OrbNode>(&gEftOrbTail->nodes, kNodes);
    EftPieces_Init<OrbStreak>(&gEftOrbTail->streaks, kStreaks);
    gEftOrbTail->orbs = BtlTask_CreateChildList(task, kOrbs, sizeof(Orb));
}

static void updateManager(BtlTask *)
{
    gEftOrbTail->textures.kept = 0;
    for (EftTexSet<16> &textures : gEftOrbTail->burstTextures)
        textures.kept = 0;
}

static void termManager(BtlTask *)
{
    gEftOrbTail = nullptr;
}

const BtlTaskClass gEftOrbTailMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

struct OrbReq {
    i32 fighter, auraType;
};

static i32 getMode(i32 auraType)
{
    // These types must be caught before the clamp, which would turn 7 into 6. Of the rest, 3 stays
    // 3, 12 becomes 6 and -1 becomes 0.
    if (auraType == 7)
        return 1;
    if (auraType >= 8 && auraType <= 10)
        return 2;
    return std::clamp(auraType, 0, OrbColours::kModes - 1);
}

static void init(BtlTask *task, void *request)
{
    const auto [fighter, auraType] = *static_cast<const OrbReq *>(request);
    const OrbDef &definition = *gEftOrbTail->definition;
    Orb *orb = EftKind_Begin<Orb>(task);
    orb->fighter = fighter;
    orb->mode = getMode(auraType);
    orb->scale = BtlScene_GetCharScale(fighter);
    const i32 nodes = Rand_IntRange(definition.nodes, definition.nodes + definition.extraNodes);
    // The fraction is cut off: a scale of 1.5 and 9 nodes make 13. The length below already
    // contains the scale through this count.
    orb->wantedNodes = static_cast<i32>(orb->scale * Real(nodes));
    orb->length = definition.spacing * Real(orb->wantedNodes);
    const EftLifeCurve &speed = definition.speed, &extra = definition.extraSpeed;
    orb->growth = (speed.start + speed.middle + speed.end + extra.start + extra.middle + extra.end) * 0.5_r;
    BtlCharApi_GetDir(fighter, &orb->direction);
}

// Once: later, their tasks may be those of other emitters.
static void stopBursts(Orb *orb)
{
    for (Ref<BtlTask> &burst : orb->bursts) {
        EftEmitter_Stop(burst);
        burst = nullptr;
    }
}

static void startBursts(Orb *orb)
{
    constexpr i32 kDefinitions[OrbDef::kBursts] = {605, 607, 608}, kSets[OrbDef::kBursts] = {0, 1, 1}, kColours = 609;

    const OrbDef &definition = *gEftOrbTail->definition;
    EftEmitterReq request{};
    request.position = Orb_GetHead(*orb);
    request.direction = orb->direction;
    request.actor = orb->fighter;
    // The colours of the modes follow one another: mode 2 takes entry 611.
    request.colours = BtlScene_GetCommonEntry(kColours + orb->mode);
    for (i32 i = 0; i < OrbDef::kBursts; i++) {
        request.life = definition.burstTime[i] * orb->scale;
        request.size = definition.burstSize[i] * orb->scale;
        request.textures = &gEftOrbTail->burstTextures[kSets[i]];
        request.definition = BtlScene_GetCommonEntry(kDefinitions[i]);
        orb->bursts[i] = EftPtcl_Create(&request);
    }
}

// In a rush sequence the way between the last two positions decides; otherwise the fighter's own
// speed does, with falling and rising counted alike.
static bool isMoving(i32 fighter, const Vec4 &way)
{
    if (BtlCharApi_IsInRushSequence(fighter))
        return Vec3_Length(&way) > 0.0_r;
    const Real fall = BtlCharApi_GetFallSpeed(fighter);
    return BtlCharApi_GetSpeed(fighter) + (fall < 0.0_r ? -fall : fall) > 0.0_r;
}

static void fly(Orb *orb)
{
    Vec3_Sub(&orb->direction, &orb->position, &orb->anchor);
    orb->flags &= ~Orb::kMoves;
    // Test the way before it is normalized, while its length still tells how far the orb went.
    if (isMoving(orb->fighter, orb->direction))
        orb->flags |= Orb::kMoves;
    Vec3_Normalize(&orb->direction, &orb->direction);
}

static void grow(Orb *orb)
{
    if (orb->grown > orb->length)
        return;
    // With a length of 10 and a growth of 5, grown values of 0, 5 and 10 give parts of 0, 0.5 and
    // 1; the next value, 15, ends the growth. A length of 0 counts as fully grown and avoids the
    // division.
    orb->grownPart = orb->length > 0.0_r ? orb->grown / orb->length : 1.0_r;
    orb->grown += orb->growth;
}

static void step(Orb *orb)
{
    // This comes first because the steps below use the new direction and kMoves.
    fly(orb);
    grow(orb);
    if (orb->flags & (Orb::kEnding | Orb::kKilled)) {
        stopBursts(orb);
    } else {
        if (orb->flags & Orb::kMoves)
            Orb_AddNodes(orb);
        // A new streak starts at the first node, so there must be a tail. The nodes added just
        // above already count.
        if (orb->flags & Orb::kMoves && Orb_HasTail(*orb))
            Orb_AddStreaks(orb);
        if (orb->flags & Orb::kBursts)
            startBursts(orb);
        orb->flags &= ~Orb::kBursts;
    }
    // Nodes move before streaks, whose positions come from the nodes' frames. Both go on while the
    // orb is ending, which lets the tail flow out.
    Orb_UpdateNodes(orb);
    Orb_UpdateStreaks(orb);
    orb->age++;
}

static void update(BtlTask *task)
{
    Orb *orb = static_cast<Orb *>(task->work.get());
    if (!BtlScene_IsEffectStopped(orb->fighter, kEftImpact))
        step(orb);
    // A killed orb goes at once, an ending one when its last streak has been given back. This is
    // tested even while effects are stopped.
    if (orb->flags & Orb::kKilled || (orb->flags & Orb::kEnding && !orb->streaks.count)) {
        BtlTask_SetDead(task);
        return;
    }
    // One picture in the colours of several.
    EftTexSet<16> *textures = &gEftOrbTail->textures;
    orb->tex0 = EftTexSet_KeepOne(textures, orb->mode, &textures->entries[0], &textures->entries[orb->mode]);
}

static void draw(BtlTask *task, i32)
{
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    Orb_DrawStreaks(*static_cast<const Orb *>(task->work.get()));
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    Orb *orb = static_cast<Orb *>(task->work.get());
    orb->flags = 0;
    // The bursts are tasks of their own, so they are stopped whether or not the manager still
    // exists. The pieces can only go back while it does.
    stopBursts(orb);
    if (!gEftOrbTail)
        return;
    EftPieces_GiveAll(&gEftOrbTail->nodes, &orb->nodes);
    EftPieces_GiveAll(&gEftOrbTail->streaks, &orb->streaks);
}

static const BtlTaskClass gEftOrbTailClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

// Gives null for a task that is not a live orb; the public calls that take a task rely on this and
// then do nothing.
static Orb *get(const BtlTask *orb)
{
    return EftKind_Get<Orb>(orb, gEftOrbTailClass);
}

BtlTask *EftOrbTail_Create(i32 actor, i32 auraType)
{
    // This lives only until the function returns, so init copies both values and keeps no pointer
    // to it.
    OrbReq request = {actor, auraType};
    return gEftOrbTail ? BtlTaskList_AddTail(gEftOrbTail->orbs, &gEftOrbTailClass, &request) : nullptr;
}

i32 EftOrbTail_IsActive(const BtlTask *orb)
{
    return get(orb) != nullptr;
}

// At first it comes out of the fighter's body.
static Vec4 getFirstAnchor(i32 fighter, const Vec4 &position)
{
    Vec4 body, neck, anchor;
    BtlCharApi_GetNodePos(fighter, kNodeBody, &body);
    BtlCharApi_GetNodePos(fighter, kNodeNeck, &neck);
    // From neck to body, so the anchor lies one unit from the position on the body's side. The
    // first direction, from anchor to position, then points from body to neck.
    Vec3_Sub(&anchor, &body, &neck);
    Vec3_Normalize(&anchor, &anchor);
    Vec3_Add(&anchor, &position, &anchor);
    return anchor;
}

void EftOrbTail_SetPos(BtlTask *task, const Vec4 *position)
{
    Orb *orb = get(task);
    if (!orb)
        return;
    // The old position becomes the anchor before the new one overwrites it. Passing the same
    // position twice leaves a way of length 0.
    orb->anchor = orb->flags & Orb::kHasAnchor ? orb->position : getFirstAnchor(orb->fighter, *position);
    orb->flags |= Orb::kHasAnchor;
    Vec3_Copy(&orb->position, position);
}

void EftOrbTail_Burst(BtlTask *task)
{
    // The flag waits for the next step, which starts the bursts and clears it. An orb that is
    // ending or killed starts none.
    if (Orb *orb = get(task))
        orb->flags |= Orb::kBursts;
}

void EftOrbTail_End(BtlTask *task)
{
    if (Orb *orb = get(task))
        orb->flags |= Orb::kEnding;
}

void EftOrbTail_Kill(BtlTask *task)
{
    if (Orb *orb = get(task))
        orb->flags |= Orb::kKilled;
}
