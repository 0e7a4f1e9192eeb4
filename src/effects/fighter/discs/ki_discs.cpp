// Ki blasts that are discs: held while they are charged, or thrown at once.
#include "battle/fighter.h"
#include "effects/fighter/charge.h"
#include "effects/fighter/discs/disc.h"
#include "effects/fighter/ki_blasts.h"
#include "objects/nodes.h"

// Turns requests for ki blasts into requests for discs and passes them to EftDisc_Create. A charge
// makes a held disc first; EftDisc_Throw then looks for it in the manager's list, gives it the
// attack and launches it, or makes a thrown one if none can be used. What thrown discs and those
// from a node have in common is filled in by spawn.
static constexpr Real kFadesFrom = 0.7_r;
// Frames for each unit of flightTime: 45 frames become 1.5.
static constexpr Real kRate = 30.0_r;

static u8 getPalette(i32 hitKind)
{
    constexpr u8 kPalettes[] = {0, 0, 1, 0, 2, 0, 3};

    // Kinds outside the table get palette 0; 2, 4 and 6 give 1, 2 and 3.
    return hitKind >= 0 && hitKind <= 6 ? kPalettes[hitKind] : u8{0};
}

void EftDisc_SpawnHeld(const EftHeldReq *request, i32 side)
{
    DiscReq disc{};
    disc.direction = request->aim;
    disc.size = request->scale;
    // EftDisc_Throw replaces the turn rate and sets the flight's frames from the attack.
    disc.flightTime = disc.turnRate = 1.0_r;
    disc.growTime = 0.3_r;
    disc.fadesFrom = kFadesFrom;
    disc.pitchDamping = 1.5_r;
    disc.palette = getPalette(request->variant);
    disc.owner = static_cast<u8>(request->actor);
    disc.type = DiscReq::kHeld;
    disc.isLeftHand = side != kSideRight;
    EftDisc_Create(&disc);
}

// The disc comes by value: type, palette and growth are the caller's, the rest is set here.
static void spawn(const EftKiReq &request, DiscReq disc)
{
    disc.direction = request.direction;
    disc.size = request.size;
    disc.speed = request.speed;
    disc.flightTime = Real(i32{request.frames}) / kRate;
    disc.fadesFrom = kFadesFrom;
    disc.turnRate = request.turnRate;
    disc.owner = static_cast<u8>(request.owner);
    // No task comes back without a manager, and then there is nowhere to put the attack.
    if (const BtlTask *task = EftDisc_Create(&disc))
        static_cast<Disc *>(task->work.get())->attack = request;
}

static void spawnThrown(const EftKiReq &request)
{
    DiscReq disc{};
    disc.type = DiscReq::kThrown;
    disc.pitchDamping = 1.5_r;
    disc.palette = getPalette(request.hitKind);
    disc.isLeftHand = BtlObj_GetNodeSide(request.node) != kSideRight;
    spawn(request, disc);
}

void EftDisc_SpawnFromNode(const EftKiReq *request)
{
    DiscReq disc{};
    disc.type = DiscReq::kFromNode;
    disc.growTime = 0.05_r;
    disc.spinPhase = -0.42_r;
    BtlCharApi_GetNodePos(request->owner, request->node, &disc.position);
    spawn(*request, disc);
}

// The first that he holds and hasn't thrown yet.
static Disc *findHeld(i32 owner)
{
    for (const BtlTask *task = gEftDisc ? gEftDisc->discs->head.get() : nullptr; task; task = task->next) {
        Disc *disc = static_cast<Disc *>(task->work.get());
        // kHeld goes at launch, so a disc in flight is not found a second time.
        if (disc->request.type == DiscReq::kHeld && disc->request.owner == owner && disc->flags & Disc::kHeld)
            return disc;
    }
    return nullptr;
}

void EftDisc_Throw(const EftKiReq *request)
{
    Disc *disc = findHeld(request->owner);
    // A dropped disc is left as it is, and a new one flies in its place.
    if (!disc || disc->flags & Disc::kDropped) {
        spawnThrown(*request);
        return;
    }
    disc->attack = *request;
    disc->request.direction = request->direction;
    disc->request.speed = request->speed;
    disc->request.turnRate = request->turnRate;
    disc->flightFrames = Real(i32{request->frames});
    // Worked out anew from the attack's own time: 60 frames with fadesFrom 0.7 fade over the last
    // 18.
    disc->fade = disc->fadeFrames = (1.0_r - disc->request.fadesFrom) * disc->flightFrames;
    EftDisc_Launch(disc);
}
