// Techniques that throw several discs, one after the other. They are made in the hand and thrown later, or launched at
// once; then they fly and hit by themselves (effects/fighter/discs.h).
#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/fighter/discs.h"
#include "effects/random.h"
#include "effects/shots/kinds.h"
#include "effects/shots/skeleton.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

struct MultiGroup : EftShotGroup {
    EftTexSet<32> textures; // of its pieces, if they have their own
};

// A place for one disc. The disc can die by itself; updatePieces then empties the place, and
// makePiece may fill it again.
struct MultiPiece {
    Ref<BtlTask> disc; // null for a free place
    i32 isReleased;
};

struct Multi : EftShotWork {
    static constexpr u32 kAllMade = kFirstOwn;

    // The left hand at the cue and at the throw. getSwing takes the difference, so both must be
    // stored before the disc is created.
    Vec4 handAtCue, handAtFire;
    Real releaseSize;
    MultiPiece pieces[10];
    // Counts discs ever made, not those alive, so it doesn't fall when a place becomes free.
    i32 made;
};

static constexpr u32 kMultiSize = 1568;
static_assert(sizeof(Multi) <= kMultiSize);

enum Technique : i16 { kFourBlades = 343, kOwnBlade = 344, kTwoRings = 392, kLastCuts = 419, kSpinning = 514 };

static Multi *workOf(const BtlTask *task)
{
    return static_cast<Multi *>(task->work.get());
}

static MultiGroup *groupOf(const BtlTask *task)
{
    // Holds only for the task of a shot, whose parent is the group.
    return static_cast<MultiGroup *>(BtlTask_GetParent(task)->work.get());
}

static bool isThrown(const Multi &shot)
{
    return shot.slot->parameters->flags & EftShotParam::kThrowsPieces;
}

static bool hasOwnTextures(const EftShotSlot &slot)
{
    const i16 technique = slot.parameters->technique;
    return technique == kOwnBlade || technique == kSpinning;
}

static void initGroup(BtlTask *task, void *argument)
{
    constexpr i32 kTextures = 1;

    const auto *slot = static_cast<const EftShotSlot *>(argument);
    MultiGroup *group = EftShotGroup_Init<MultiGroup>(task, argument, kMultiSize);
    if (hasOwnTextures(*slot))
        EftTexSet_Load(&group->textures, BtlScene_GetPackEntry(slot->pack, kTextures));
}

static void updateGroup(BtlTask *task)
{
    EftShotGroup_Update(task);
    static_cast<MultiGroup *>(task->work.get())->textures.kept = 0;
}

static void init(BtlTask *task, void *slot)
{
    EftShotKind_Init<Multi>(task, slot);
}

// Its steps lie further apart than those of other kinds.
enum Step : u8 { kAims, kHasAimed, kWaitsForFire, kHasFired, kWaitsForEnd, kIsOver };

// Moves on by at most one step a call. Steps without a test pass at once, the two waiting ones
// hold until their event comes. From kAims, two calls lead to kWaitsForFire and the third is the
// first that can see the fire event.
static void fly(BtlTask *task)
{
    Multi *shot = workOf(task);
    if (!(shot->flags & Multi::kStarted) || task->stage == kIsOver)
        return;
    if (task->stage == kWaitsForFire) {
        if (!EftShotKind_TestBits(shot, kEventFire))
            return;
        EftShotKind_Launch(task);
    }
    if (task->stage == kWaitsForEnd) {
        if (!EftShotKind_TestBits(shot, kEventEnd))
            return;
        EftShotKind_End(shot);
        shot->flags |= Multi::kEndedByEvent;
    }
    task->stage++;
}

// How far the hand has swung while it threw, as a part of a turn.
static Real getSwing(const Multi &shot)
{
    Vec4 rotation, swing;
    BtlCharApi_GetRot(EftShotKind_GetActor(&shot), &rotation);
    Vec3_Sub(&swing, &shot.handAtCue, &shot.handAtFire);
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    // Turning back by the fighter's yaw makes the result independent of where he faces.
    Mtx_RotateY(&turn, &turn, -rotation.y);
    Mtx_MulVec3(&swing, &turn, &swing);
    Vec3_Normalize(&swing, &swing);
    // The angle is measured from straight down in the fighter's upright plane: a swing of (0, -1,
    // 0) gives 0 and one of (1, 0, 0) gives a quarter, 0.25.
    return Port_atan2f(swing.x, -swing.y) / kTwoPi;
}

static void setHeld(Multi *shot, DiscReq *disc)
{
    struct Row {
        i16 technique;
        u8 palette;
        Real firstGrowTime, growTime, releaseSize;
        i32 leftTurns; // at odd and even numbers
    };
    constexpr i32 kOdd = 1, kEven = 0;
    constexpr Row kRows[] = {
        {kFourBlades, 1, 0.25_r, 0.04_r, 4.0_r, kOdd},
        {kTwoRings, 0, 0.35_r, 0.35_r, 5.0_r, kOdd},
        {403, 2, 0.1_r, 0.1_r, 1.0_r, kEven},
        {404, 3, 0.2_r, 0.04_r, 5.0_r, kEven},
    };

    disc->type = DiscReq::kPieceHeld;
    disc->growTime = 0.1_r;
    const Row *row = std::ranges::find(kRows, shot->slot->parameters->technique, &Row::technique);
    // Techniques without a row keep the grow time of 0.1 set above, palette 0 from the cleared
    // request, and the release size the shot already has.
    if (row == std::end(kRows))
        return;
    disc->palette = row->palette;
    // The count rises only after the disc exists, so it is still 0 for the first piece and serves
    // as the number of the one being made.
    disc->growTime = shot->made == 0 ? row->firstGrowTime : row->growTime;
    // For kFourBlades, pieces 0, 1 and 3 go to the left hand and piece 2 to the right. For
    // kTwoRings piece 0 is right and 1 left; rows with kEven begin on the left.
    disc->isLeftHand = shot->made % 2 == row->leftTurns || (row->technique == kFourBlades && shot->made < 2);
    // Kept in the shot, as it is needed only later, when releasePiece scales the disc.
    shot->releaseSize = row->releaseSize;
}

static void setFlying(const Multi &shot, DiscReq *disc)
{
    const i16 technique = shot.slot->parameters->technique;
    disc->type = DiscReq::kPieceFlying;
    disc->position = shot.nodes.slots[EftEmitNodes::kFire].positions[0];
    // Relies on testThrow having stored handAtFire just before, in the same frame.
    disc->spinPhase = technique == kSpinning ? 0.0_r : getSwing(shot);
    disc->isLast = technique == kLastCuts;
}

static BtlTask *createDisc(BtlTask *task)
{
    Multi *shot = workOf(task);
    const EftShotParam &parameters = *shot->slot->parameters;
    // Starts cleared, because setHeld and setFlying each fill in only some of the fields.
    DiscReq request{};
    request.slot = shot->slot;
    request.bind = shot->bind.get();
    request.direction = shot->direction;
    request.size = parameters.size;
    request.speed = parameters.speed;
    // Frames become seconds at 30 a second: a shot time of 45 gives 1.5.
    request.flightTime = Real(parameters.shotTime) / 30.0_r;
    request.fadesFrom = 0.9_r;
    request.turnRate = parameters.turnRate;
    request.pitchDamping = 3.5_r;
    request.owner = static_cast<u8>(EftShotKind_GetActor(shot));
    if (isThrown(*shot))
        setHeld(shot, &request);
    else
        setFlying(*shot, &request);
    return EftDisc_Create(&request);
}

static void makePiece(BtlTask *task)
{
    Multi *shot = workOf(task);
    const EftShotParam &parameters = *shot->slot->parameters;
    // Looks for the first free place. With all ten taken, nothing is made and the count stays, so
    // the event is lost.
    MultiPiece *piece = std::ranges::find(shot->pieces, nullptr, [](const MultiPiece &p) { return p.disc.get(); });
    if (piece == std::end(shot->pieces))
        return;
    *piece = {createDisc(task), 0};
    // If no disc came about, the place remains free and the piece isn't counted; kAllMade then
    // waits for another event to make it.
    if (!piece->disc)
        return;
    if (hasOwnTextures(*shot->slot))
        EftDisc_SetModelTex(piece->disc, &groupOf(task)->textures, 0, 0);
    if (parameters.technique == kSpinning)
        EftDisc_SetSpin(piece->disc, (EftRand_Fraction() * 0.01_r + 0.13_r) * -kPi);
    shot->made++;
    // Tests for equality, so the flag and the mark of the last hit are set by exactly the piece
    // that completes the number. A single piece gets no such mark.
    if (shot->made != parameters.pieces)
        return;
    shot->flags |= Multi::kAllMade;
    if (parameters.pieces > 1)
        EftDisc_SetLastHit(piece->disc, 1);
}

static void releasePiece(Multi *shot)
{
    // Takes the first living piece in order of places that is still held. Dead ones are passed
    // over, so a throw isn't spent on them. The disc stays in its place after release, so that the
    // shot can still tell when it is gone.
    MultiPiece *piece = std::ranges::find_if(
        shot->pieces, [](const MultiPiece &p) { return !p.isReleased && EftDisc_IsAlive(p.disc); });
    if (piece == std::end(shot->pieces))
        return;
    EftDisc_Release(piece->disc, &shot->direction);
    EftDisc_SetScale(piece->disc, shot->releaseSize);
    piece->isReleased = 1;
}

static void testThrow(BtlTask *task)
{
    Multi *shot = workOf(task);
    const i32 actor = EftShotKind_GetActor(shot);
    const bool starts = EftShotKind_TestBits(shot, kEventStart);
    // The start wins over a fire event in the same frame, and cue 3 counts only without fire, cue
    // 1 or cue 2. So a frame either begins a piece or throws one, never both.
    const bool fires = !starts && EftShotKind_TestBits(shot, kEventFire);
    const bool isNext = starts || (EftShotKind_TestBits(shot, kEventCue3) &&
                                   !EftShotKind_TestBits(shot, kEventFire | kEventCue1 | kEventCue2));
    if (isThrown(*shot)) {
        if (isNext)
            makePiece(task);
        if (fires)
            releasePiece(shot);
        return;
    }
    // For discs launched at once, the cue merely notes where the hand is; the disc is made at the
    // fire event, when the swing is known.
    if (isNext)
        BtlCharApi_GetNodePos(actor, kNodeLeftHand, &shot->handAtCue);
    if (fires) {
        BtlCharApi_GetNodePos(actor, kNodeLeftHand, &shot->handAtFire);
        makePiece(task);
    }
}

// Returns whether a piece is left.
static bool updatePieces(BtlTask *task)
{
    Multi *shot = workOf(task);
    testThrow(task);
    bool isAnyLeft = false;
    for (MultiPiece &piece : shot->pieces) {
        if (shot->flags & Multi::kFastEnd)
            EftDisc_Cut(piece.disc);
        if (shot->flags & Multi::kEnding)
            EftDisc_Kill(piece.disc);
        // Asked after cutting and killing, so that a disc already gone through either frees its
        // place in this same frame.
        if (!EftDisc_IsAlive(piece.disc))
            piece.disc = nullptr;
        isAnyLeft |= piece.disc != nullptr;
    }
    return isAnyLeft;
}

static i32 isOfPieces(const EftEmitBind *bind, i32 type, i32 record)
{
    // Picks the emitter records that ride on the shot; EftShotKind_RunEmitters gets this as its
    // test.
    return EftEmit_GetRecord(bind, type, record)->node == EftEmitRec::kRidesOnShot;
}

static void update(BtlTask *task)
{
    Multi *shot = workOf(task);
    // Names its own waiting step, because the steps of this kind are numbered differently.
    if (!EftShotKind_Begin(task, kWaitsForFire))
        return;
    fly(task);
    const bool hasPieces = updatePieces(task);
    // Having no disc isn't enough to end: between two throws there may be none for a while. Only
    // when all have been made does an empty set mean that the shot is over.
    if (!hasPieces && shot->flags & Multi::kAllMade)
        EftShotKind_End(shot);
    EftShotKind_TestCancel(shot);
    EftShotKind_RunEmitters(shot, isOfPieces);
    EftShotKind_UpdateEnd(task, hasPieces);
}

static void postUpdate(BtlTask *task)
{
    // The answer isn't needed, as the discs see to their own hits and no contact is handled here.
    EftShotKind_BeginPost(task);
}

const BtlTaskClass gEftMultiMgrClass = {updateGroup, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftMultiClass = {update, init, EftShotKind_Term, postUpdate, EftShotKind_Reset, nullptr};
