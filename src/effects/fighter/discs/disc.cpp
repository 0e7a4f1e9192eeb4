/*
 * Runs a disc of energy as a battle task, from the hand or already in flight, until it dies. A
 * disc with a slot is a piece of a technique and carries that technique's emitters; one without is
 * a ki blast and depends on what its owner does. init turns the request into frames, spin and
 * look, update moves the disc and reports its hits, and postUpdate reads from the task what came
 * of the contact. The flags tie these together: kHeld and kFlies give the phase, and kDies makes
 * the next step the last.
 */
#include "effects/fighter/discs/disc.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/hits.h"
#include "effects/maths.h"
#include "effects/random.h"
#include "effects/shots/emitters/spawn.h"
#include "effects/shots/events.h"
#include "effects/shots/manager.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"

#include <algorithm>

static Disc *discOf(const BtlTask *task)
{
    return static_cast<Disc *>(task->work.get());
}

i32 EftDisc_IsPiece(const Disc *disc)
{
    return disc->request.slot != nullptr;
}

i32 EftDisc_StartsHeld(const Disc *disc)
{
    // Relies on the order of DiscReq::Type: kHeld, kThrown and kPieceHeld come first and begin in
    // a hand, kFromNode and kPieceFlying do not. A new type has to go on the right side of
    // kPieceHeld.
    return disc->request.type <= DiscReq::kPieceHeld;
}

static void setLook(Disc *disc, DiscLook *look)
{
    // The mesh is copied, so each disc can set its own colour and texture base, but the textures
    // are shared through a pointer.
    disc->mesh = look->mesh;
    disc->textures = &look->textures;
    EftMesh_SetOwner(&disc->mesh, disc->request.owner, EftDisc_IsPiece(disc));
}

static void setTimes(Disc *disc)
{
    // Turns seconds into frames. A flight of 2 seconds that fades from 0.75 has 60 flight frames,
    // of which the last 15 are the fade.
    constexpr Real kRate = 30.0_r;

    const DiscReq &request = disc->request;
    disc->flightFrames = request.flightTime * kRate;
    disc->growFrames = request.growTime * kRate;
    disc->fade = disc->fadeFrames = disc->flightFrames * (1.0_r - request.fadesFrom);
    // A negative time means no spin-up and becomes 0 frames.
    disc->spinUp = disc->spinUpFrames = std::max(request.spinUpTime, 0.0_r) * kRate;
}

static void setSpin(Disc *disc)
{
    // The request counts in turns: 0.25 becomes half of pi.
    disc->spinPhase = EftMath_WrapAngle(disc->request.spinPhase * kTwoPi);
    // A disc that begins in flight has its full size at once.
    if (!EftDisc_StartsHeld(disc)) {
        disc->spinY = kPi;
        disc->scale = 1.0_r;
        return;
    }
    // The right hand mirrors the left.
    if (!disc->request.isLeftHand)
        disc->spinPhase = -disc->spinPhase;
    disc->spinSpeed = (EftRand_Fraction() * 0.01_r + 0.1_r) * kPi;
}

static void init(BtlTask *task, void *argument)
{
    Disc *disc = EftKind_Begin<Disc>(task);
    const DiscReq &request = disc->request = *static_cast<const DiscReq *>(argument);
    // addHit uses hitPosition as the previous position of a hit, so it begins at the owner's chest
    // and not at the disc.
    BtlCharApi_GetNodePos(request.owner, kNodeChest, &disc->hitPosition);
    disc->previousHitPosition = disc->hitPosition;
    disc->bodyScale = BtlScene_GetCharScale(request.owner);
    // Covers kHeld and kThrown, the ki blasts that begin in the hand; pieces and kFromNode keep
    // the plain scale.
    if (request.type <= DiscReq::kThrown)
        disc->bodyScale *= 1.5_r;
    setTimes(disc);
    setSpin(disc);
    setLook(disc, EftDisc_StartsHeld(disc) ? &gEftDisc->thrown : &gEftDisc->flying);
    disc->flags |= EftDisc_StartsHeld(disc) ? Disc::kHeld : Disc::kFlies;
    if (EftDisc_IsPiece(disc))
        EftEmit_InitState(request.bind, &disc->emitters);
    EftShot_TagTask(task, request.owner);
}

// Of the technique's emitters, a piece has those that ride on it. What has begun in the hand stays there when it flies,
// and is only stopped.
static void runEmitters(Disc *disc, i32 jumps)
{
    static const EftEmitNodes kNoNodes{};

    const DiscReq &request = disc->request;
    const EftEmitBind *bind = request.bind;
    const u32 events = EftTechEvt_GetEvents(request.owner);
    // The phase the disc is not in: while it is held, emitters meant for firing must not begin,
    // and once it flies, those of the start must not.
    const u8 otherPhase = disc->flags & Disc::kHeld ? kAtFire : kAtStart;
    const EftEmitRun run{bind,          &disc->emitters, &kNoNodes,   request.position, request.direction,
                         request.owner, kEftShot,        request.size};
    EftEmit_ForEach(bind, [&](i32 type, i32 i) {
        const EftEmitRec &record = *EftEmit_GetRecord(bind, type, i);
        if (record.node != EftEmitRec::kRidesOnShot)
            return;
        // After a hit that holds, the emitters get their reset commands; otherwise the commands
        // follow from the technique's events and from whether the disc dies or is cut.
        u32 command = jumps ? EftEmit_GetResetFlags(bind, &disc->emitters, type, i)
                            : EftEmit_GetFlags(bind, &disc->emitters, type, i, events, disc->flags & Disc::kDies,
                                               disc->flags & Disc::kCut);
        // Only the stops are let through, so an emitter from the hand can be ended in flight but
        // not begun again.
        if (record.startPhase == otherPhase)
            command &= kEmitStop | kEmitStopNow;
        EftEmit_Spawn(run, type, i, command);
    });
}

static void addHit(BtlTask *task, Disc *disc)
{
    const DiscReq &request = disc->request;
    // A piece strikes only if its technique's parameters say so; a ki blast always does.
    if (EftDisc_IsPiece(disc) && !(request.slot->parameters->flags & EftShotParam::kHits))
        return;
    EftHitRec *hit = EftHit_GetNew();
    hit->origin = hit->position = request.position;
    hit->previousPosition = disc->hitPosition;
    hit->velocity = request.direction;
    hit->task = task;
    if (EftDisc_IsPiece(disc)) {
        hit->technique = request.slot;
        hit->flags = request.isLast ? EftHitRec::kLast : 0;
        // A piece strikes as wide as its emitters are at the moment, while a ki blast goes by its
        // requested size: 2 gives 9.
        EftHit_AddSpheres(hit, disc->emitters.width.value * 3.0_r);
    } else {
        hit->blast = &disc->attack;
        EftHit_AddSpheres(hit, request.size * 4.5_r);
    }
}

static i32 isStopped(const Disc *disc)
{
    // A piece that stays does not step until it dies. It needs that one step, because the task is
    // removed there.
    const bool stays = EftDisc_IsPiece(disc) && disc->request.slot->parameters->flags & EftShotParam::kStays;
    // The result of EftDisc_IsPiece doubles as the effect class: 0 is kEftKiBlast and 1 is
    // kEftShot, so the order of EftClass matters here.
    return BtlScene_IsEffectStopped(disc->request.owner, EftDisc_IsPiece(disc)) ||
           (stays && !(disc->flags & Disc::kDies));
}

// Discs of all colours share a picture, so each colour is kept in the entry of its palette.
static void keepTextures(Disc *disc)
{
    EftTexSet<32> *textures = disc->textures;
    if (EftDisc_StartsHeld(disc)) {
        const DiscReq &request = disc->request;
        // The mesh has to look for its texture where KeepOne puts it, at the index of the palette.
        EftMesh_SetTexBase(&disc->mesh, request.palette);
        EftTexSet_KeepOne(textures, request.palette, &textures->entries[request.image],
                          &textures->entries[request.palette]);
    } else if (!(textures->kept & 1)) {
        // Flying discs share one picture, so it is kept once, and bit 0 marks that this is done.
        EftTexSet_Keep(textures, 1, 0);
        textures->kept |= 1;
    }
}

static void testOwner(Disc *disc)
{
    const i32 owner = disc->request.owner;
    if (BtlCharApi_IsChanging(owner))
        disc->flags |= Disc::kDies;
    // Only a disc still in the hand is dropped when the charging ceases; after its release it no
    // longer depends on that. A change of character, tested above, ends it in either phase.
    if (disc->request.type == DiscReq::kHeld && disc->flags & Disc::kHeld && !BtlCharApi_IsChargingKiBlast(owner))
        disc->flags |= Disc::kDropped | Disc::kDies;
}

// The emitters run before the task is removed, so those of a dying piece still see kDies. A disc
// that dies in this step reports no hit.
static void step(BtlTask *task, Disc *disc)
{
    EftDisc_Step(disc);
    if (EftDisc_IsPiece(disc)) {
        runEmitters(disc, 0);
        EftEmit_UpdateTrailWidth(disc->request.bind, &disc->emitters);
    }
    if (disc->flags & Disc::kDies)
        BtlTask_SetDead(task);
    else if (disc->flags & Disc::kFlies)
        addHit(task, disc);
}

static void update(BtlTask *task)
{
    Disc *disc = discOf(task);
    // Runs even while the disc is stopped, so kDies may be set then, but the task is removed only
    // by the next step.
    if (!EftDisc_IsPiece(disc))
        testOwner(disc);
    if (!isStopped(disc))
        step(task, disc);
    // Done in stopped frames too, since the disc is still drawn in them.
    if (!(disc->flags & Disc::kDies))
        keepTextures(disc);
}

static void postUpdate(BtlTask *task)
{
    Disc *disc = discOf(task);
    if (BtlScene_IsEffectStopped(disc->request.owner, EftDisc_IsPiece(disc)))
        return;
    // The disc is not removed here: the next step sees the flag, gives the emitters their last run
    // and then ends the task.
    if (task->tag & kContactStops)
        disc->flags |= Disc::kDies;
    if (!EftDisc_IsPiece(disc))
        return;
    EftEmit_UpdateAlive(disc->request.bind, &disc->emitters);
    if (task->result & kHitHolds)
        runEmitters(disc, 1);
}

static void draw(BtlTask *task, i32)
{
    constexpr i32 kAdds = 1;

    Disc *disc = discOf(task);
    // This also keeps zero and negative alpha from the conversion below.
    if (disc->flags & Disc::kDies || disc->scale <= 0.0_r || disc->alpha <= 0.0_r)
        return;
    EftMesh_SetLayer(&disc->mesh, kAdds);
    // Alpha counts up to 255; 256 would wrap to 0 and make the disc vanish.
    EftMesh_SetColor(&disc->mesh, 127, 127, 127, static_cast<u8>(static_cast<u32>(disc->alpha)));
    EftMesh_Draw(&disc->mesh);
}

static void reset(BtlTask *task)
{
    Disc *disc = discOf(task);
    // A reset leaves no later step to stop the emitters, so they are killed here.
    if (EftDisc_IsPiece(disc))
        EftEmit_KillAll(disc->request.bind, &disc->emitters);
    disc->flags |= Disc::kDies;
    BtlTask_SetDead(task);
}

static void term(BtlTask *task)
{
    discOf(task)->flags = 0;
}

const BtlTaskClass gEftDiscClass = {update, init, term, postUpdate, reset, draw};
