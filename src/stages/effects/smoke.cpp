/*
 * Sends up columns of smoke from a fixed set of puffs per column, lit from the sun's side. The
 * manager task makes the shared gEftSmokeMgr and then one smoke task for each place in the stage's
 * data; EftSmoke_Create adds to the same list, so it depends on the manager having started. In
 * each frame a smoke may send out one puff, then moves those that live, and draw reads them
 * without changing them. Once stopped, it sends out nothing more and its task ends when the last
 * puff has gone.
 */
#include "stages/effects/smoke.h"

#include "battle/scene.h"
#include "console/console.h"
#include "effects/sprites.h"
#include "stages/effects/drawing.h"
#include "stages/effects/geysers.h"
#include "stages/effects/kinds.h"
#include "stages/effects/steam.h"
#include "stages/effects/vents.h"
#include "stages/stage.h"
#include "sys/math/colour.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kTexture = 2;

struct Puff {
    Vec4 position, velocity;
    i32 life; // 0 for one that is free
};

struct Smoke {
    static constexpr u32 kStops = 2;

    u32 flags;
    EftSmokeReq request;
    Puff puffs[40];
};

Ref<EftVentMgr> gEftSmokeMgr;

void emit(Smoke *smoke)
{
    constexpr i32 kLifeRange = 30;

    const EftSmokeReq &request = smoke->request;
    // On average one frame in `rarity` passes: 4 gives a quarter of the frames, 1 gives all of
    // them. It must not be 0, which EftSmoke_Create sees to.
    if (Port_Rand() % request.rarity)
        return;
    Puff *puff = std::ranges::find(smoke->puffs, 0, &Puff::life);
    // With all 40 puffs in the air, this one is dropped and no older puff is cut short.
    if (puff == std::end(smoke->puffs))
        return;
    puff->position = request.position;
    // Heights grow downwards, so -100 is up, with a lean of at most half of that along x and z.
    // Normalizing before scaling gives each puff the same speed, however much it leans.
    puff->velocity = {Rand_FloatRange(-50.0_r, 50.0_r), -100.0_r, Rand_FloatRange(-50.0_r, 50.0_r), 0.0_r};
    Vec3_Normalize(&puff->velocity, &puff->velocity);
    Vec3_Scale(&puff->velocity, &puff->velocity, request.speed);
    puff->life = request.life + Port_Rand() % kLifeRange;
}

// Only the movement aside is slowed; the rise stays steady. With a drag of 0.5, a drift of 4
// becomes 2, then 1, so the column straightens as it climbs. The slot is free again once life
// reaches 0.
void move(Puff *puff, Real drag)
{
    Vec3_Add(&puff->position, &puff->position, &puff->velocity);
    puff->velocity.x *= drag;
    puff->velocity.z *= drag;
    puff->life--;
}

void update(BtlTask *task)
{
    if (BtlScene_IsTimeStopped())
        return;
    auto *smoke = static_cast<Smoke *>(task->work.get());
    // Tested before the puffs move, so the task ends one frame after the last life has run out.
    if (!(smoke->flags & Smoke::kStops))
        emit(smoke);
    else if (std::ranges::all_of(smoke->puffs, [](const Puff &puff) { return !puff.life; }))
        BtlTask_SetDead(task);
    for (Puff &puff : smoke->puffs) {
        if (puff.life)
            move(&puff, smoke->request.drag);
    }
}

// It has been burning for a while.
void init(BtlTask *task, void *request)
{
    auto *smoke = EftKind_Begin<Smoke>(task);
    // Must come before the loop, since update reads the request. The loop runs 60 to 89 frames in
    // advance; while time is stopped update returns at once, and the smoke starts empty.
    smoke->request = *static_cast<const EftSmokeReq *>(request);
    for (i32 frames = 60 + Port_Rand() % 30; frames > 0; frames--)
        update(task);
}

void term(BtlTask *task)
{
    static_cast<Smoke *>(task->work.get())->flags = 0;
}

// `top` is a point in the column, `sun` a direction.
Vec4 getColour(const EftSmokeReq &request, const Puff &puff, const Vec4 &top, const Vec4 &sun)
{
    constexpr i32 kFades = 50;

    Vec4 side;
    Vec3_Sub(&side, &puff.position, &top);
    // Flattens the direction, so that height counts for less in the shading than the place around
    // the column.
    side.y *= 0.8_r;
    Vec3_Normalize(&side, &side);
    const Real light = Vec3_Dot(&side, &sun);
    // Adds light by the cosine to the sun and caps the sum. An own part of 100 with 80 to add
    // gives 140 at a cosine of 0.5, and stays 100 on the side turned away.
    const auto shade = [=](Real own, Real lit) { return std::min(own + std::max(lit * light, 0.0_r), 255.0_r); };
    // Fades over the last 50 frames: with 25 left, an alpha of 128 becomes 64.
    const Real alpha = puff.life < kFades ? request.alpha * Real(puff.life) / Real(kFades) : request.alpha;
    return {shade(request.colour.x, request.light.x), shade(request.colour.y, request.light.y),
            shade(request.colour.z, request.light.z), alpha};
}

void draw(BtlTask *task, i32)
{
    constexpr Real kTop = 50.0_r;

    if (!EftStage_IsSeen())
        return;
    const auto *smoke = static_cast<Smoke *>(task->work.get());
    const EftSmokeReq &request = smoke->request;
    Vec4 sun, top = request.position;
    BtlStage_GetObjectLightDir(&sun);
    Vec3_Normalize(&sun, &sun);
    // Moves the point 50 upwards from the source; puffs are shaded by where they lie around it.
    top.y -= kTop;
    EftStage_DrawInView([&] {
        for (const Puff &puff : smoke->puffs) {
            if (!puff.life)
                continue;
            const Vec4 colour = EftStage_Tint(getColour(request, puff, top, sun));
            EftSpr_DrawFlat(&puff.position, &colour, 0, gEftSmokeMgr->textures.entries[kTexture].tex0, kEftWholeTexture,
                            static_cast<u32>(request.size * 128.0_r));
        }
    });
}

const BtlTaskClass gEftSmokeClass = {update, init, term, nullptr, nullptr, draw};

void initManager(BtlTask *task, void *)
{
    const i32 count = BtlStage_CountSmokes();
    // Makes room for the geysers' smoke besides the stage's own. The global must be set before the
    // loop below, as EftSmoke_Create looks for it there.
    gEftSmokeMgr = EftVents_Create<Smoke>(task, count + BtlStage_CountGeysers(),
                                          EftSteam_GetWantedMemory() + EftGeysers_GetWantedMemory());
    const auto *places = reinterpret_cast<const StgSmokePlace *>(BtlStage_GetSmokePlaces());
    std::for_each_n(places, count, [=](const StgSmokePlace &place) {
        const Vec3 &at = place.position;
        const EftSmokeReq request = {{at.x, at.y, at.z, 1.0_r},
                                     Colour_FromBytes(place.colour),
                                     Colour_FromBytes(place.light),
                                     place.size,
                                     Real(i32{place.colour[3]}),
                                     place.speed,
                                     place.drag,
                                     place.life,
                                     place.rarity};
        EftSmoke_Create(&request);
    });
}

void updateManager(BtlTask *)
{
    EftVents_Keep(gEftSmokeMgr, kTexture);
}

void termManager(BtlTask *)
{
    gEftSmokeMgr = nullptr;
}

} // namespace

const BtlTaskClass gEftSmokeMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

BtlTask *EftSmoke_Create(const EftSmokeReq *request)
{
    EftSmokeReq checked = *request;
    checked.rarity = std::max(request->rarity, 1); // stages of players may have none
    return gEftSmokeMgr ? BtlTaskList_AddTail(gEftSmokeMgr->vents, &gEftSmokeClass, &checked) : nullptr;
}

void EftSmoke_Stop(BtlTask *handle)
{
    // A handle that EftKind_Get does not accept is ignored, and stopping twice changes nothing.
    if (auto *smoke = EftKind_Get<Smoke>(handle, gEftSmokeClass))
        smoke->flags |= Smoke::kStops;
}
