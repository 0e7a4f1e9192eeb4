/*
 * Blows steam out of vents, each a task with up to 32 puffs that rise, are bent by a vertical pull
 * and vanish when their life ends. The manager makes the shared gEftSteam first and then a vent
 * for each place in the stage's data; EftSteam_Create adds more to the same list. One word of
 * flags steers a vent: pausing and stopping both keep it from sending out puffs, but only stopping
 * ends its task, after the last puff. Puffs in the air go on moving in both cases.
 */
#include "stages/effects/steam.h"

#include "battle/scene.h"
#include "effects/maths.h"
#include "stages/effects/drawing.h"
#include "stages/effects/geysers.h"
#include "stages/effects/kinds.h"
#include "stages/effects/vents.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/colour.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kTexture = 3;

struct Puff {
    Vec4 position, velocity;
    Real size;
    Real angle;
    i32 life; // 0 for one that is free
};

struct Steam {
    static constexpr u32 kPaused = 2, kStops = 4;
    static constexpr u32 kRuns = 8; // from its second frame on

    u32 flags;
    EftSteamReq request;
    Puff puffs[32];
};

Ref<EftVentMgr> gEftSteam;

Real vary(Real range)
{
    return Rand_FloatRange(-range, range);
}

// Gives a direction of length 1 from the position to the camera. emit uses it to spread the puffs
// across the view, drawPuff to turn them to the camera.
Vec4 getWayToEye(const Vec4 &position)
{
    Vec4 way;
    Vec3_Sub(&way, &gBtlCamView->eye, &position);
    Vec3_Normalize(&way, &way);
    return way;
}

void emit(Steam *steam)
{
    constexpr Vec4 kUp = {0.0_r, -1.0_r, 0.0_r, 0.0_r};

    Puff *puff = std::ranges::find(steam->puffs, 0, &Puff::life);
    if (puff == std::end(steam->puffs))
        return;
    const EftSteamReq &request = steam->request;
    const Vec4 toEye = getWayToEye(request.position);
    Vec4 side;
    // Lies level and across the line of sight. Its length is the level part of toEye: a way of (0,
    // -0.8, 0.6) gives 0.6, so the spread shrinks as the camera looks down more steeply.
    Vec3_Cross(&side, &kUp, &toEye);
    puff->position = request.position;
    puff->position.x += vary(request.spread) * side.x;
    puff->position.z += vary(request.spread) * side.z;
    // Leans towards the camera or away from it, with x and z drawn separately. Upwards is -1, and
    // the length is set afterwards: a speed of 3 with a range of 1 gives 2 to 4.
    puff->velocity = {vary(request.lean) * toEye.x, -1.0_r, vary(request.lean) * toEye.z, 0.0_r};
    Vec3_Normalize(&puff->velocity, &puff->velocity);
    Vec3_Scale(&puff->velocity, &puff->velocity, request.speed + vary(request.speedRange));
    puff->size = request.size + vary(0.5_r);
    // At least 1, because 0 marks a free slot and a negative life would count further down without
    // freeing it. A life of 3 with -5 drawn becomes 1.
    puff->life = std::max(request.life + static_cast<i32>(vary(5.0_r)), 1);
    puff->angle = Rand_FloatRange(0.0_r, kTwoPi);
}

// A positive lift works against the rise: a puff that starts at -1 with a lift of 0.25 stands
// still after four frames and then sinks. The position moves first, so the first step has the full
// starting speed.
void move(Puff *puff, Real lift)
{
    Vec3_Add(&puff->position, &puff->position, &puff->velocity);
    puff->velocity.y += lift;
    puff->life--;
}

// A pause stops the vent, too: the puffs that it sent out meanwhile would wait in it and rise all at once.
void update(BtlTask *task)
{
    if (BtlScene_IsTimeStopped())
        return;
    auto *steam = static_cast<Steam *>(task->work.get());
    // Compares the whole word, so a pause, a stop or the missing kRuns of the first frame each
    // hold the puff back.
    if (steam->flags == (kEftAlive | Steam::kRuns))
        emit(steam);
    // Asks for kStops alone, so a vent that is paused as well can still end.
    if (steam->flags & Steam::kStops && std::ranges::all_of(steam->puffs, [](const Puff &puff) { return !puff.life; }))
        BtlTask_SetDead(task);
    for (Puff &puff : steam->puffs) {
        if (puff.life)
            move(&puff, steam->request.lift);
    }
    steam->flags |= Steam::kRuns;
}

void init(BtlTask *task, void *request)
{
    EftKind_Begin<Steam>(task)->request = *static_cast<const EftSteamReq *>(request);
}

void term(BtlTask *task)
{
    // Takes kEftAlive away along with the vent's own flags.
    static_cast<Steam *>(task->work.get())->flags = 0;
}

void drawPuff(const Puff &puff, const Vec4 &colour)
{
    constexpr i32 kAdds = 1;
    constexpr Real kHalfSize = 2.0_r;

    const Vec4 toEye = getWayToEye(puff.position);
    Mtx placing;
    // A puff for which no facing can be built is left out for this frame.
    if (!EftMath_MtxFromDir(&placing, &toEye, EftMath_WrapAngle(puff.angle)))
        return;
    Mtx_SetTrans(&placing, &puff.position);
    const EftSquare square = EftSquare_Place(placing, puff.size * kHalfSize, colour);
    EftPrim_DrawStrip(square.corners, kAdds, 0, square.corners[0].xyz.z / 256,
                      gEftSteam->textures.entries[kTexture].tex0);
}

void draw(BtlTask *task, i32)
{
    if (!EftStage_IsSeen())
        return;
    const auto *steam = static_cast<Steam *>(task->work.get());
    // Worked out once, as all puffs of a vent share it. Their life does not enter into it, so they
    // keep their strength until they vanish.
    const Vec4 colour = EftStage_Tint(steam->request.colour);
    EftStage_DrawInView([&] {
        for (const Puff &puff : steam->puffs) {
            if (puff.life)
                drawPuff(puff, colour);
        }
    });
}

const BtlTaskClass gEftSteamClass = {update, init, term, nullptr, nullptr, draw};

// Geysers have one each.
i32 countWanted()
{
    // Both the creation and EftSteam_GetWantedMemory use this count; they must agree, or the
    // memory asked for would not fit the vents made.
    return BtlStage_CountSteams() + BtlStage_CountGeysers();
}

void initManager(BtlTask *task, void *)
{
    const i32 count = BtlStage_CountSteams();
    gEftSteam = EftVents_Create<Steam>(task, countWanted(), EftGeysers_GetWantedMemory());
    const auto *places = reinterpret_cast<const StgSteamPlace *>(BtlStage_GetSteamPlaces());
    std::for_each_n(places, count, [](const StgSteamPlace &place) {
        const Vec3 &at = place.position;
        // The places hold no ranges, so these are fixed: speed varies by 1 either way, the spread
        // is 1 and the lean 0.3.
        const EftSteamReq request = {{at.x, at.y, at.z, 1.0_r},
                                     Colour_FromBytes(place.colour),
                                     place.speed,
                                     place.lift,
                                     place.size,
                                     place.life,
                                     1.0_r,
                                     1.0_r,
                                     0.3_r};
        EftSteam_Create(&request);
    });
}

void updateManager(BtlTask *)
{
    EftVents_Keep(gEftSteam, kTexture);
}

void termManager(BtlTask *)
{
    gEftSteam = nullptr;
}

void setFlag(BtlTask *handle, u32 flag, bool on)
{
    if (auto *steam = EftKind_Get<Steam>(handle, gEftSteamClass))
        steam->flags = on ? steam->flags | flag : steam->flags & ~flag;
}

} // namespace

const BtlTaskClass gEftSteamMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

BtlTask *EftSteam_Create(const EftSteamReq *request)
{
    EftSteamReq copy = *request;
    return gEftSteam ? BtlTaskList_AddTail(gEftSteam->vents, &gEftSteamClass, &copy) : nullptr;
}

void EftSteam_Stop(BtlTask *handle)
{
    setFlag(handle, Steam::kStops, true);
}

void EftSteam_SetPaused(BtlTask *handle, i32 paused)
{
    setFlag(handle, Steam::kPaused, paused != 0);
}

u64 EftSteam_GetWantedMemory()
{
    // Asks for the same places as the stage's table of kinds: without them no manager is made, and
    // geysers alone want no memory for steam.
    return BtlStage_GetSteamPlaces() ? EftVents_GetSize<Steam>(countWanted()) : 0;
}
