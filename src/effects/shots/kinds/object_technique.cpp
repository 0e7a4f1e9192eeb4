// Techniques with a thing of their own: something in the hand, a second head that is thrown at whom the first has
// caught, rings around him.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/aim.h"
#include "effects/effect_class.h"
#include "effects/hits.h"
#include "effects/maths.h"
#include "effects/mesh.h"
#include "effects/model_object.h"
#include "effects/shots/kinds.h"
#include "effects/shots/skeleton.h"
#include "objects/nodes.h"
#include "objects/resources.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

// Holds the ring mesh and textures once for the slot. Shots copy the mesh, so that they can place
// their rings independently, but point to the group's textures.
struct ObjTechGroup : EftShotGroup {
    Ref<u8> model; // null for none
    i32 hasRings;
    EftMesh ring;
    EftTexSet<32> ringTextures;
};

struct ObjTech : EftShotWork {
    static constexpr u32 kCaught = kFirstOwn;
    static constexpr u32 kHolds = kFirstOwn << 1; // its light, since a frame after that
    static constexpr u32 kSecondHeld = kFirstOwn << 2;
    static constexpr u32 kSecondThrown = kFirstOwn << 3;
    static constexpr u32 kShown = kFirstOwn << 4; // model or rings
    static constexpr u32 kRingsFly = kFirstOwn << 5;
    static constexpr u32 kSmallRings = kFirstOwn << 6;

    enum Motion : i32 { kThrowsAgain, kStaysOnOpponent, kHeldInHand, kRings };

    // Either the flight of the second head or a node of the caught opponent, depending on the
    // motion. Emitters and hits change over to this path once kHolds is set.
    EftShotPath second;
    Motion motion;
    BtlResFiles modelFiles;
    i32 model; // object; -1 for none
    EftMesh rings[3];
    i32 ringCount;
    Real ringAngle, ringStep, ringGrowth; // the next one lies so much farther ahead and is so much wider
};

static constexpr u32 kObjTechSize = 2048;
static_assert(sizeof(ObjTech) <= kObjTechSize);

enum Technique : i16 { kClings = 680, kHeldThing = 354, kOneRing = 359, kThreeRings = 360 };

static ObjTech *workOf(const BtlTask *task)
{
    return static_cast<ObjTech *>(task->work.get());
}

static void initGroup(BtlTask *task, void *argument)
{
    constexpr i32 kThing = 1, kMesh = 1, kTextures = 2;

    const auto *slot = static_cast<const EftShotSlot *>(argument);
    const u32 flags = slot->parameters->flags;
    ObjTechGroup *group = EftShotGroup_Init<ObjTechGroup>(task, argument, kObjTechSize);
    u8 *thing = BtlScene_GetPackEntry(slot->pack, kThing);
    // The entry is kept as a model only if the flag says so; for rings the same entry is itself a
    // pack, with the mesh and the textures inside.
    if (flags & EftShotParam::kHasModel)
        group->model = thing;
    u8 *mesh = flags & EftShotParam::kHasRings ? BtlScene_GetPackEntry(thing, kMesh) : nullptr;
    if (!mesh)
        return;
    // Set only when a mesh was found, so initRings can rely on the mesh and textures being loaded.
    group->hasRings = 1;
    EftMesh_Init(&group->ring, mesh);
    EftTexSet_Load(&group->ringTextures, BtlScene_GetPackEntry(thing, kTextures));
}

static void updateGroup(BtlTask *task)
{
    auto *group = static_cast<ObjTechGroup *>(task->work.get());
    EftShotGroup_Update(task);
    // The ring textures are kept only while the group has a shot.
    if (task->children->head)
        EftTexSet_Keep(&group->ringTextures, 1, 0);
}

static ObjTech::Motion getMotion(i16 technique)
{
    switch (technique) {
    case kClings:
        return ObjTech::kStaysOnOpponent;
    case kHeldThing:
        return ObjTech::kHeldInHand;
    case kOneRing:
    case kThreeRings:
        return ObjTech::kRings;
    // Any technique not named above throws a second head.
    default:
        return ObjTech::kThrowsAgain;
    }
}

static void initRings(ObjTech *shot, ObjTechGroup *group)
{
    const bool isStack = shot->slot->parameters->technique == kThreeRings;
    if (!group->hasRings || shot->motion != ObjTech::kRings)
        return;
    shot->ringCount = isStack ? 3 : 1;
    if (isStack) {
        // The stack starts tilted by a quarter turn. With a step of -20, the rings trail 20 and 40
        // behind the first, and the growth of 0.3 makes them 1, 1.3 and 1.6 times as wide.
        shot->ringAngle = -kHalfPi;
        shot->ringStep = -20.0_r;
        shot->ringGrowth = 0.3_r;
    }
    // All three are set up even for a single ring; ringCount decides how many are placed and
    // drawn.
    for (EftMesh &ring : shot->rings) {
        ring = group->ring;
        EftMesh_SetTex(&ring, group->ringTextures.entries);
        EftMesh_SetLayer(&ring, 1);
        EftMesh_SetOwner(&ring, EftShotKind_GetActor(shot), kEftShot);
    }
}

static void init(BtlTask *task, void *slot)
{
    ObjTech *shot = EftShotKind_Init<ObjTech>(task, slot);
    auto *group = static_cast<ObjTechGroup *>(BtlTask_GetParent(task)->work.get());
    EftShotKind_TakeSpeed(shot, 1);
    shot->motion = getMotion(shot->slot->parameters->technique);
    shot->model = EftObj_Create(&shot->modelFiles, group->model);
    // Stays hidden until showModel finds that it is held, because it has no place before that.
    EftObj_SetVisible(shot->model, 0);
    initRings(shot, group);
}

static void travel(BtlTask *task)
{
    // Once the opponent is caught, the first shot stops where it is. The flag comes from
    // postUpdate, so this takes effect in the next frame.
    if (!(workOf(task)->flags & ObjTech::kCaught))
        EftShotKind_Travel(task);
}

static void poseModel(const ObjTech &shot, const Vec4 &angles, const Vec4 &place)
{
    Mtx world;
    Mtx_StoreIdentity(&world);
    // Scaling and turning come before the move to the place, so that the size doesn't shift the
    // position.
    Mtx_ScaleDiagUniform(&world, &world, shot.emitSize);
    Mtx_RotateZXYTranslate(&world, &world, &angles, &place);
    EftObj_SetMtx(shot.model, &world);
}

// Needs second.head to be set beforehand, since the aim starts from there. It also overwrites the
// shot's direction, which poses the model.
static void aimSecond(ObjTech *shot)
{
    EftAim_GetDir(&shot->direction, &shot->second.head, EftShotKind_GetActor(shot));
    Vec3_Scale(&shot->second.velocity, &shot->direction, shot->speed);
}

// At cue 1 he holds the second head, at cue 2 he throws it. It hits anew.
static void throwAgain(BtlTask *task, ObjTech *shot)
{
    // Read in each frame, because the head follows this hand until it is thrown.
    const Vec4 hand = EftShot_GetNode(EftShotKind_GetActor(shot), shot->nodes.slots[EftEmitNodes::kCue1].nodes[0]);
    if (EftShotKind_TestBits(shot, kEventCue1)) {
        shot->second.origin = shot->second.head = hand;
        aimSecond(shot);
        shot->flags |= ObjTech::kSecondHeld;
    }
    if (EftShotKind_TestBits(shot, kEventCue2)) {
        // The speed may have changed during the first flight, so the second throw begins again
        // from the parameter.
        shot->speed = shot->slot->parameters->speed;
        aimSecond(shot);
        shot->flags |= ObjTech::kHits | ObjTech::kSecondThrown;
        // The contact marks of the first flight have to go, or they would still stand when the
        // second one is tested.
        task->tag &= ~(kContactFighter | kContactStage | kContactShown);
    }
    // The tail takes the old head before either branch moves it, so the path covers one frame's
    // movement.
    shot->second.tail = shot->second.head;
    if (shot->flags & ObjTech::kSecondThrown)
        Vec3_Add(&shot->second.head, &shot->second.head, &shot->second.velocity);
    else if (shot->flags & ObjTech::kSecondHeld)
        shot->second.head = hand;
    if (!(shot->flags & ObjTech::kSecondHeld))
        return;
    // Pitch comes from the height of the direction, yaw from its level part plus half a turn: a
    // direction of (0, 0, 1) gives pitch 0 and a yaw of pi, wrapped.
    const Vec4 angles = {EftMath_WrapAngle(Mathf_Asin(shot->direction.y)),
                         EftMath_WrapAngle(Port_atan2f(shot->direction.x, shot->direction.z) + kPi), 0.0_r, 0.0_r};
    poseModel(*shot, angles, shot->second.head);
}

// It points as the hand does: the opponent's, once he is caught.
static void updateHeldThing(ObjTech *shot)
{
    if (EftShotKind_TestBits(shot, kEventFire))
        shot->flags |= ObjTech::kShown;
    if (!(shot->flags & ObjTech::kShown))
        return;
    const bool isCaught = shot->flags & ObjTech::kCaught;
    const i32 fighter = isCaught ? EftShotKind_GetOpponent(shot) : EftShotKind_GetActor(shot);
    // All three nodes come from the same fighter: palm for the place, hand and finger for the
    // angles.
    const Vec4 grip = EftShot_GetNode(fighter, kNodeLeftPalm), hand = EftShot_GetNode(fighter, kNodeLeftHand),
               finger = EftShot_GetNode(fighter, kNodeLeftFinger);
    (isCaught ? shot->second : shot->path).head = grip;
    Vec4 angles{};
    Vec3_DiffToEuler(&angles, &finger, &hand);
    poseModel(*shot, angles, grip);
}

struct RingPlace {
    Vec4 center;
    Real yaw;
    Real width, height;
};

static void placeRings(ObjTech *shot, const RingPlace &place)
{
    for (i32 i = 0; i < shot->ringCount; i++) {
        // Ring 0 has the plain width and the others grow from it: width 3 with a growth of 0.3
        // gives 3, 3.9 and 4.8. The height is the same for all.
        const Real width = place.width * (1.0_r + Real(i) * shot->ringGrowth);
        const Vec4 size = {width, place.height, width, 1.0_r};
        const Vec4 angles = {EftMath_WrapAngle(shot->ringAngle), place.yaw, 0.0_r, 0.0_r};
        Vec4 center;
        // Ring 0 lies at the center itself; the others follow along the direction, a step apart. A
        // negative step puts them behind it.
        Vec3_ScaleAdd(&center, &shot->direction, &place.center, Real(i) * shot->ringStep);
        Mtx world;
        Mtx_StoreIdentity(&world);
        Mtx_ScaleDiag(&world, &world, &size);
        Mtx_RotateZXYTranslate(&world, &world, &angles, &center);
        EftMesh_SetMtx(&shot->rings[i], &world);
    }
}

// They close around him, one above the other.
static RingPlace catchWithRings(ObjTech *shot)
{
    const i32 opponent = EftShotKind_GetOpponent(shot);
    const Real scale = BtlScene_GetCharScale(opponent);
    shot->second.head = EftShot_GetNode(opponent, kNodeChest);
    // Points straight down, so the negative step below stacks the further rings upwards, 4 apart
    // at a scale of 1.
    shot->direction = {0.0_r, -1.0_r, 0.0_r, 1.0_r};
    // Runs in the first frame after the catch, as runEmitters sets kHolds later in that frame. It
    // lays the rings flat and makes them equally wide.
    if (!(shot->flags & ObjTech::kHolds)) {
        shot->ringAngle = shot->ringGrowth = 0.0_r;
        shot->ringStep = scale * -4.0_r;
    }
    // With emit size and scale at 1, the rings are 1.2 wide and 1.6 high, and after cue 1 they
    // tighten to 0.75 and 1.
    const Real size = shot->emitSize * scale * (shot->flags & ObjTech::kSmallRings ? 0.5_r : 0.8_r);
    return {shot->second.head, 0.0_r, 1.5_r * size, 2.0_r * size};
}

static void updateRings(ObjTech *shot)
{
    const bool isOneRing = shot->slot->parameters->technique == kOneRing;
    // The single ring is already seen in the hand from the start event on; the three appear only
    // when fired.
    if (isOneRing && EftShotKind_TestBits(shot, kEventStart))
        shot->flags |= ObjTech::kShown;
    if (EftShotKind_TestBits(shot, kEventFire))
        shot->flags |= ObjTech::kShown | ObjTech::kRingsFly;
    if (EftShotKind_TestBits(shot, kEventCue1))
        shot->flags |= ObjTech::kSmallRings;
    const Real size = shot->emitSize;
    const Real yaw = Port_atan2f(shot->direction.x, shot->direction.z);
    // The catch comes first, since kRingsFly stays set after it. In flight the rings are twice as
    // large as in the hand: 3 by 4 instead of 1.5 by 2 at an emit size of 1.
    if (shot->flags & ObjTech::kCaught)
        placeRings(shot, catchWithRings(shot));
    else if (shot->flags & ObjTech::kRingsFly)
        placeRings(shot, {shot->path.head, yaw, 3.0_r * size, 4.0_r * size});
    else
        placeRings(shot, {shot->nodes.slots[EftEmitNodes::kStart].positions[0], yaw, 1.5_r * size, 2.0_r * size});
}

static void updateMotion(BtlTask *task, ObjTech *shot)
{
    switch (shot->motion) {
    case ObjTech::kThrowsAgain:
        throwAgain(task, shot);
        break;
    case ObjTech::kStaysOnOpponent:
        if (shot->flags & ObjTech::kCaught)
            shot->second.head = EftShot_GetNode(EftShotKind_GetOpponent(shot), kNodeBody);
        break;
    case ObjTech::kHeldInHand:
        updateHeldThing(shot);
        break;
    case ObjTech::kRings:
        updateRings(shot);
        break;
    }
}

static void runEmitters(ObjTech *shot)
{
    if (shot->flags & ObjTech::kHolds)
        EftShotKind_RunHoldingEmitters(shot, &shot->second.head);
    else
        EftShotKind_RunEmitters(shot, nullptr, ObjTech::kTimerRuns);
    // Set after the choice above, so the first frame after the catch still runs the ordinary
    // emitters and the holding ones begin a frame later. addHit comes after this and already uses
    // the second path in that first frame.
    if (shot->flags & ObjTech::kCaught)
        shot->flags |= ObjTech::kHolds;
}

static void addHit(BtlTask *task, const ObjTech &shot)
{
    if (shot.flags & ObjTech::kHolds)
        EftShotKind_AddHitAt(task, &shot.second, EftHitRec::kLast);
    else
        EftShotKind_AddHitAt(task, &shot.path, shot.motion == ObjTech::kThrowsAgain ? EftHitRec::kNeverLast : 0);
}

static void update(BtlTask *task)
{
    ObjTech *shot = workOf(task);
    if (!EftShotKind_Begin(task))
        return;
    EftShotKind_Fly(task, {EftShotKind_Launch, travel});
    // Comes after the flight, as rings are placed at the new head, and before emitters and hits,
    // which read what is set here.
    updateMotion(task, shot);
    EftShotKind_TestCancel(shot);
    runEmitters(shot);
    EftShotKind_UpdateSpeed(shot);
    if (EftShotKind_UpdateEnd(task))
        addHit(task, *shot);
}

static void showModel(const ObjTech &shot)
{
    const bool isShown = (shot.motion == ObjTech::kHeldInHand && shot.flags & ObjTech::kShown) ||
                         (shot.motion == ObjTech::kThrowsAgain && shot.flags & ObjTech::kSecondHeld);
    // Changes the visibility only while the thing is held or thrown; otherwise the model stays as
    // init left it, hidden.
    if (isShown)
        EftObj_SetVisible(shot.model, !BtlScene_IsEffectHidden(EftShotKind_GetActor(&shot), kEftShot));
}

static void postUpdate(BtlTask *task)
{
    ObjTech *shot = workOf(task);
    // Stands before the tests below, so the model follows the hiding of effects even in frames
    // that return early.
    showModel(*shot);
    if (!EftShotKind_BeginPost(task) || !EftShotKind_TakeStrike(task))
        return;
    // A strike makes time stand still for the shot while it holds the opponent. kCaught then turns
    // update to the second path from the next frame on.
    EftTechEvt_RequestStop(EftShotKind_GetActor(shot));
    EftEmit_StartMarked(shot->bind, &shot->emitters);
    shot->flags |= ObjTech::kCaught;
}

static void draw(BtlTask *task, i32)
{
    const ObjTech *shot = workOf(task);
    if (!(shot->flags & ObjTech::kShown))
        return;
    // Draws the rings alone. The model is an object of its own, shown through its visibility.
    for (i32 i = 0; i < shot->ringCount; i++)
        EftMesh_Draw(&shot->rings[i]);
}

static void term(BtlTask *task)
{
    // The model has to be given back here, since the shot created it; its number is read from the
    // work before the common end runs.
    EftObj_Destroy(workOf(task)->model);
    EftShotKind_Term(task);
}

const BtlTaskClass gEftObjTechMgrClass = {updateGroup, initGroup, EftShotGroup_Term, nullptr, nullptr, nullptr};
const BtlTaskClass gEftObjTechClass = {update, init, term, postUpdate, EftShotKind_Reset, draw};
