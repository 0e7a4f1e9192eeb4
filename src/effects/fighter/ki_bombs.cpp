// Bombs: thrown in pairs, they bounce, come to rest and explode.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/sound_requests.h"
#include "console/console.h"
#include "effects/effect_class.h"
#include "effects/fighter/ki_blasts.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/thrown_model.h"
#include "effects/ground_dust.h"
#include "effects/hits.h"
#include "effects/impacts.h"
#include "effects/maths.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

// Runs bombs from the throw to the end of their explosion. EftKiBomb_Fire starts two tasks, each
// with its own scatter. Their update flies them, burns them and sets them off; postUpdate reads
// contacts from the tag and lets a bomb bounce, rest or go off. The normal for a bounce comes from
// EftKiBomb_SetContact, which has to be called before postUpdate handles that contact. An exploded
// bomb is hidden and stays for a short count with a wider radius.
struct KiBomb : ThrownModel {
    // kGoesOff asks for the explosion; kExploded shows that it has begun and keeps it from
    // starting twice.
    static constexpr u32 kGoesOff = kFirstOwn, kExploded = kFirstOwn << 1;
    static constexpr u32 kRests = kFirstOwn << 2;

    Vec4 ground; // normal of what it has met
    Real speed;
    i16 fuse; // frames; it burns at rest
    i16 life;
    i16 bounces;
    i16 explosion; // frames left
};
static_assert(sizeof(KiBomb) <= 304);

static constexpr Real kBlastRadius = 28.0_r;

static KiBomb *bombOf(const BtlTask *task)
{
    return static_cast<KiBomb *>(task->work.get());
}

static void initManager(BtlTask *task, void *request)
{
    constexpr i32 kPack = 4;

    const i32 fighter = static_cast<const EftCharKindReq *>(request)->fighter;
    EftThrownMgr_Init(task, BtlScene_GetCharPackEntry(fighter, kPack), sizeof(KiBomb));
}

const BtlTaskClass gEftKiBombMgrClass = {nullptr, initManager, nullptr, nullptr, nullptr, nullptr};

// These numbers begin anew with each fight, so that its replay has them, too.
static void scatter(Vec4 *direction)
{
    constexpr Real kAside = 0.2_r, kUp = 0.3_r;

    direction->x += BtlScene_RandRangeF(-kAside, kAside);
    // Heights grow downwards, so this lifts the throw.
    direction->y -= BtlScene_RandRangeF(0.0_r, kUp);
    direction->z += BtlScene_RandRangeF(-kAside, kAside);
    // Back to unit length, so the scatter changes the way but not the speed.
    Vec3_Normalize(direction, direction);
}

static void init(BtlTask *task, void *argument)
{
    EftKiReq request = *static_cast<const EftKiReq *>(argument);
    // Done on a copy: the second bomb scatters from the direction that was asked for, not from the
    // first one's.
    scatter(&request.direction);
    KiBomb *bomb = EftThrown_Init<KiBomb>(task, &request);
    bomb->radius = 5.0_r;
    bomb->speed = request.speed;
    bomb->fuse = request.frames;
    bomb->life = 300;
    bomb->explosion = 15;
}

static bool isNearOpponent(const KiBomb *bomb)
{
    Vec4 opponent;
    BtlCharApi_GetPos(BtlCharApi_GetOpponentObjId(bomb->request.owner), &opponent);
    // The same radius as the explosion, so the opponent is within its reach when this sets it off.
    return Vec3_Dist(&bomb->position, &opponent) < kBlastRadius;
}

static void burn(KiBomb *bomb)
{
    // The count stands first in the condition, so it falls whatever the other tests say. A larger
    // y than the bottom means below the stage.
    if (--bomb->life <= 0 || bomb->position.y > BtlStage_GetBottom() || isNearOpponent(bomb))
        bomb->flags |= KiBomb::kGoesOff;
    // The fuse waits for rest: 45 frames are 45 at rest, however long the flight was. Only a bomb
    // still on its way spins.
    if (bomb->flags & KiBomb::kRests)
        bomb->fuse--;
    else
        EftThrown_Spin(bomb);
}

static void explode(KiBomb *bomb)
{
    const EftImpactReq impact{bomb->position, {0.0_r, -1.0_r, 0.0_r, 1.0_r}, 1, bomb->request.owner, 0};
    EftImpact_SpawnBlast(&impact, 1.0_r, 1.0_r);
    BtlCharSnd_RequestAt(&bomb->position, 0, Port_Rand() & 2 ? 27 : 17, 200.0_r, 1500.0_r);
    bomb->fuse = 0;
    // Hits left from now on reach 28 units instead of 5, beginning with the one in this same
    // update.
    bomb->radius = kBlastRadius;
    bomb->flags &= ~KiBomb::kShown;
    bomb->flags |= KiBomb::kExploded;
}

static void update(BtlTask *task)
{
    constexpr u32 kNoImpact = EftHitRec::kChangesStage; // it makes its own

    KiBomb *bomb = bombOf(task);
    if (BtlScene_IsEffectStopped(bomb->request.owner, kEftKiBlast))
        return;
    bomb->age++;
    if (bomb->object < 0)
        BtlTask_SetDead(task);
    EftThrown_Fly(bomb);
    burn(bomb);
    if (!(bomb->flags & KiBomb::kExploded) && (bomb->flags & KiBomb::kGoesOff || bomb->fuse <= 0))
        explode(bomb);
    // Falls already in the frame of the explosion, so 15 means that frame and 14 more.
    if (bomb->flags & KiBomb::kExploded && --bomb->explosion <= 0)
        BtlTask_SetDead(task);
    if (bomb->flags & KiBomb::kHits)
        EftThrown_AddHit(task, kNoImpact);
}

static void rest(BtlTask *task, KiBomb *bomb)
{
    constexpr i32 kSides[] = {0, 90, 270};

    bomb->velocity = {};
    bomb->gravity = bomb->spinRate = 0.0_r;
    // The centre lies one radius off the surface. Later contacts come here too and only correct
    // the place; what follows the test below is done once.
    Vec3_ScaleAdd(&bomb->position, &bomb->ground, &task->position, bomb->radius);
    if (bomb->flags & KiBomb::kRests)
        return;
    // One of three quarter turns, in radians: 270 degrees are 4.71 before wrapping.
    bomb->spin = EftMath_WrapAngle(Real(kSides[Port_Rand() % 3]) * kPi / 180.0_r);
    task->tag &= ~u32{kContactStage};
    bomb->flags |= KiBomb::kRests;
}

static void bounce(BtlTask *task, KiBomb *bomb, const Vec4 &direction)
{
    Vec4 normal = bomb->ground;
    // Outside the stage there may be no surface to bounce from, so the normal points from the bomb
    // back to the world's origin.
    if (task->tag & kContactOutside) {
        Vec3_Scale(&normal, &bomb->position, -1.0_r);
        Vec3_Normalize(&normal, &normal);
    }
    // Halved at each bounce: a speed of 8 is 1 after three.
    bomb->speed *= 0.5_r;
    bomb->spinRate *= 0.5_r;
    bomb->bounces++;
    // One unit more than the radius, so that it starts clear of the surface.
    Vec3_ScaleAdd(&bomb->position, &normal, &task->position, bomb->radius + 1.0_r);
    // Mirrors the direction at the surface. With the normal (0, -1, 0), (0.6, 0.8, 0) has a dot
    // product of -0.8 and becomes (0.6, -0.8, 0).
    Vec3_ScaleAdd(&bomb->velocity, &normal, &direction, -2.0_r * Vec3_Dot(&direction, &normal));
    Vec3_Normalize(&bomb->velocity, &bomb->velocity);
    // The length comes from the halved speed, not from the old velocity.
    Vec3_Scale(&bomb->velocity, &bomb->velocity, bomb->speed);
    // Left in the tag, the contact would make it bounce again in the next frame.
    task->tag &= ~u32{kContactStage | kContactOutside};
}

static void meetStage(BtlTask *task, KiBomb *bomb)
{
    constexpr i16 kBounces = 3;

    Vec4 direction;
    Vec3_Normalize(&direction, &bomb->velocity);
    // One radius back along its path. The dust appears here, and a bounce from outside takes its
    // normal from this place.
    Vec3_ScaleAdd(&bomb->position, &direction, &task->position, -bomb->radius);
    if (task->tag & kContactStage)
        EftGndDust_SpawnImpact(bomb->request.owner, &bomb->position, 1.0_r);
    // The fourth contact brings it to rest.
    if (bomb->bounces >= kBounces)
        rest(task, bomb);
    else
        bounce(task, bomb, direction);
}

static void postUpdate(BtlTask *task)
{
    KiBomb *bomb = bombOf(task);
    if (bomb->object < 0)
        return;
    EftThrown_Show(bomb);
    // A fighter goes before the stage when the tag has both.
    if (task->tag & (kContactFighter | kContactGuard)) {
        bomb->position = task->position;
        // It explodes in its next update, at the contact.
        bomb->flags |= KiBomb::kGoesOff;
        // Guarded, it still explodes for the eye, but leaves no more hits.
        if (task->tag & kContactGuard)
            bomb->flags &= ~KiBomb::kHits;
    } else if (task->tag & (kContactStage | kContactOutside)) {
        meetStage(task, bomb);
    }
}

static void draw(BtlTask *task, i32)
{
    const KiBomb *bomb = bombOf(task);
    EftThrown_Place(bomb, bomb->request.size * 3.5_r, 1.5_r);
}

static const BtlTaskClass gEftKiBombClass = {update, init, EftThrown_Term, postUpdate, BtlTask_SetDead, draw};

void EftKiBomb_Fire(const EftKiReq *request)
{
    constexpr i32 kAtOnce = 2;

    EftKiReq copy = *request;
    BtlTaskList *list = EftChar_GetListUnder(request->owner, kKindChargedKiBlast, gEftKiBombMgrClass);
    for (i32 i = 0; i < kAtOnce; i++)
        BtlTaskList_AddTail(list, &gEftKiBombClass, &copy);
}

void EftKiBomb_SetContact(BtlTask *task, const ColTri *contact)
{
    // The class is tested first, since only then is the task's work a KiBomb.
    if (task->taskClass == &gEftKiBombClass && !(task->flags & BtlTask::kDead))
        bombOf(task)->ground = contact->normal;
}
