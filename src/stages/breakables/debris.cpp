/*
 * Moves loose pieces as rigid bodies with one sphere each, from a pool of 127. StgRigid_Init has
 * to come first; StgRigid_Create then hands out a number from 1 to 127, by which a piece is
 * launched, read and released. StgRigid_Update gathers the stage's triangles around each moving
 * piece once, then runs small steps of contact, gravity, damping and motion on that list. A piece
 * at rest keeps its matrix but is skipped until its place is created anew. Heights grow downwards.
 */
#include "stages/breakables/debris.h"

#include "battle/work.h"
#include "console/console.h"
#include "core/math/library.h"
#include "stages/stage.h"
#include "stages/trace.h"
#include "sys/collision/rigid_body.h"
#include "sys/collision/sweep.h"
#include "sys/disc_table.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

DISC_TABLE Real gStgRigidRestitution;
DISC_TABLE Real gStgRigidFriction;
DISC_TABLE Real gStgRigidDensity;

namespace {

constexpr i32 kBodies = 127;
constexpr Real kAir = Real::fromBits(0x3AC49BA5), kWater = Real::fromBits(0x3DE45A1C); // how much they slow down

struct Piece {
    i32 isUsed;
    i32 isResting;
    Real damping;
    // Each piece needs its own list: beginFrame fills them for all pieces before the first step
    // reads one.
    Ref<StgContacts> contacts; // with the stage, null when it falls through
    RigidBody body;
};

struct Pieces {
    Piece pieces[kBodies];
};

} // namespace

static Ref<Pieces> gStgRigid;

namespace {

// Released and out-of-range numbers give null, so the -1 of a failed create can be passed on. A
// released number may be handed out again, so it mustn't be kept.
Piece *find(i32 body)
{
    if (!gStgRigid || body < 1 || body > kBodies)
        return nullptr;
    Piece *piece = gStgRigid->pieces + (body - 1);
    return piece->isUsed ? piece : nullptr;
}

template <class Action>
void eachMoving(Action action)
{
    for (Piece &piece : gStgRigid->pieces) {
        if (piece.isUsed && !piece.isResting)
            action(&piece);
    }
}

Real randomPart()
{
    return Rand_FloatRange(0.0_r, 1.0_r);
}

bool flipCoin()
{
    return Port_Rand() & 1;
}

void beginFrame(Piece *piece)
{
    constexpr Real kMargin = 0.1_r;

    RigidBody *body = &piece->body;
    Rigid_BeginFrame(body);
    Rigid_SyncSpheres(body);
    // Back to air each frame, so a piece that leaves the water loses its damping. Pieces without
    // contacts return below and stay at air.
    piece->damping = kAir;
    if (piece->isResting || !piece->contacts || !BtlStage_IsReady())
        return;
    ColSphere around;
    // The list has to serve all steps of the frame, so the sphere is widened by `moved` and a
    // margin.
    ColSphere_Set(&around, &body->center, body->sphere.radius + body->moved + kMargin);
    StgCol_CollectSphere(&around, piece->contacts);
    Real level;
    if (BtlStage_GetWaterLevel(&level) && level < body->center.y)
        piece->damping = kWater;
}

void touchStage(Piece *piece)
{
    RigidBody *body = &piece->body;
    Rigid_UpdateCenter(body);
    Rigid_SyncSpheres(body);
    if (!piece->contacts || !BtlStage_IsReady())
        return;
    const ColSphere &sphere = body->sphere;
    for (i32 i = 0; i < piece->contacts->count; i++) {
        const ColTri &triangle = piece->contacts->triangles[i];
        Vec4 closest, point;
        if (!ColSphere_TestTri(&closest, &sphere, &triangle))
            continue;
        const Real depth = sphere.radius - Vec3_Dist(&sphere.center, &closest);
        // The contact point lies on the sphere, one radius from its centre against the normal.
        // With radius 5 and the closest point 4 away, the depth is 1.
        Vec3_ScaleAdd(&point, &triangle.normal, &sphere.center, -sphere.radius);
        Rigid_AddContact(body, &point, &triangle.normal, gStgRigidRestitution, gStgRigidFriction, depth);
    }
}

void step()
{
    constexpr Real kSeconds = Real::fromBits(0x3C888889);
    eachMoving(touchStage);
    eachMoving([](Piece *piece) {
        Rigid_AddGravity(&piece->body);
        Rigid_Damp(&piece->body, piece->damping);
        Rigid_Step(&piece->body, kSeconds);
    });
}

void keepInside(RigidBody *body)
{
    const Real limit = BtlStage_GetInnerRadius();
    Vec4 *position = &body->position;
    const Real reach = Port_sqrtf(position->x * position->x + position->z * position->z) + body->sphere.radius;
    if (reach <= limit)
        return;
    // Only x and z are pulled in. A reach of 1250 with a limit of 1000 scales both by 0.8.
    position->x *= limit / reach;
    position->z *= limit / reach;
    Vec3_Scale(&body->velocity, &body->velocity, 0.5_r);
    Vec3_Scale(&body->bodySpin, &body->bodySpin, 0.5_r);
    Rigid_SyncSpheres(body);
}

} // namespace

void StgRigid_Init()
{
    gStgRigid = Heap_New<Pieces>();
}

void StgRigid_Reset()
{
    for (Piece &piece : gStgRigid->pieces)
        piece.isUsed = 0;
}

void StgRigid_Term()
{
    Heap_Free(gStgRigid);
    // Null makes find and StgRigid_Update do nothing; Reset and Create still need the pool.
    gStgRigid = nullptr;
}

i32 StgRigid_Create(const Vec4 *position, Real radius, StgContacts *contacts)
{
    Piece *pieces = gStgRigid->pieces;
    Piece *piece = std::find_if(pieces, pieces + kBodies, [](const Piece &piece) { return !piece.isUsed; });
    if (piece == pieces + kBodies)
        return -1;
    piece->isUsed = 1;
    piece->isResting = 0;
    piece->damping = kAir;
    piece->contacts = contacts;
    Rigid_Init(&piece->body, 0, radius, gStgRigidDensity);
    Mtx upright;
    Mtx_StoreIdentity(&upright);
    Rigid_SetTransform(&piece->body, position, &upright);
    Rigid_SyncSpheres(&piece->body);
    return static_cast<i32>(piece - pieces) + 1;
}

void StgRigid_Launch(i32 body, const Vec4 *direction, i32 material)
{
    constexpr Real kMostSquared = 1200.0_r;
    constexpr Real kRises[] = {-5.0_r, -8.5_r, -10.5_r};

    // Drawn before the piece is looked up, so an unknown number still uses up three random values.
    Vec4 spin = {-0.3_r * randomPart(), -0.35_r * randomPart(), -0.25_r * randomPart(), 1.0_r};
    Piece *piece = find(body);
    if (!piece)
        return;
    Vec4 velocity = {direction->x, 0.0_r, direction->z, direction->w};
    const Real squared = velocity.x * velocity.x + velocity.z * velocity.z;
    if (squared > kMostSquared) {
        velocity.x *= kMostSquared / squared;
        velocity.z *= kMostSquared / squared;
    }
    // Negative is up: material 0 rises at -5 to -10, and the stretching below can double that to
    // -20. `material` indexes kRises and must be 0 to 2.
    velocity.y = kRises[material] + kRises[material] * randomPart();
    for (Real *part : {&spin.x, &spin.y, &spin.z}) {
        if (flipCoin())
            *part = -*part;
    }
    for (Real *part : {&velocity.x, &velocity.y, &velocity.z}) {
        if (flipCoin())
            *part += *part * randomPart();
    }
    Rigid_SetVelocity(&piece->body, &velocity, &spin);
}

void StgRigid_Release(i32 body)
{
    if (Piece *piece = find(body))
        piece->isUsed = 0;
}

i32 StgRigid_GetMatrix(Mtx *out, i32 body)
{
    // `out` is left alone when there is no such piece.
    const Piece *piece = find(body);
    if (piece)
        Rigid_GetMatrix(out, &piece->body);
    return piece != nullptr;
}

void StgRigid_Update()
{
    constexpr Real kStep = Real::fromBits(0x3C888889), kFrame = Real::fromBits(0x3E2AAAAA);

    if (!gStgRigid || gBattleWork.flags & BattleWork::kPaused)
        return;
    for (Piece &piece : gStgRigid->pieces) {
        if (piece.isUsed)
            beginFrame(&piece);
    }
    Real time = 0.0_r;
    do {
        // The sum comes so close to kFrame that rounding decides whether one more step runs.
        // Changing the bits of either constant can add or drop one.
        time += kStep;
        step();
    } while (time <= kFrame);
    eachMoving([](Piece *piece) {
        // Comes before the rest check, which therefore judges the halved speed at the edge. A
        // piece without contacts falls through the stage and never rests.
        keepInside(&piece->body);
        piece->isResting = piece->contacts && Rigid_CheckRest(&piece->body);
    });
}
