/*
 * Makes each cloud of dust a task of its own and lends it pieces from shared pools. Landings,
 * bursts, impacts and debris fill in a request; init copies it and lets the kind's begin function
 * add the first pieces. Update steps them and ends such a cloud when its last piece is gone, while
 * slides and dashes stay in a table for each fighter and are switched by flags. Term gives the
 * pieces back. The manager has to exist first: without it, creating does nothing.
 */
#include "effects/ground_dust.h"

#include "battle/scene.h"
#include "battle/tag.h"
#include "effects/dust/dust.h"
#include "effects/managers.h"
#include "effects/particles/pieces.h"
#include "effects/textures.h"
#include "stages/stage.h"
#include "sys/math/colour.h"
#include "sys/math/game_math.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

static constexpr i32 kActors = 12, kTrails = 2;

struct DustMgr {
    List free[2];
    EftTexSet<8> textures;
    DustDebris debris;
    // Null where a fighter has no such trail; term clears the entry, so that the next call makes a
    // new one.
    Ref<BtlTask> trails[kTrails][kActors]; // slides and dashes
    Ref<BtlTaskList> clouds;
};

static Ref<DustMgr> gEftGndDust; // null outside battles

// Kinds that may come in numbers have a pool of pieces of their own.
static List *getFree(DustKind kind)
{
    // Index 1 is for slides, dashes and bursts, 0 for puffs, landings and impacts. Taking and
    // giving back have to use the same pool.
    return &gEftGndDust->free[kind == kDustSlide || kind == kDustDash || kind == kDustBurst];
}

static bool isTrail(DustKind kind)
{
    return kind == kDustSlide || kind == kDustDash;
}

static Ref<BtlTask> *getTrail(DustKind kind, i32 actor)
{
    // The actor must be from 0 to 11, which getTrailOf checks.
    return &gEftGndDust->trails[kind == kDustDash][actor];
}

const DustDebris &Dust_GetDebris()
{
    return gEftGndDust->debris;
}

void Dust_Add(Dust *dust, const DustPieceStart &start)
{
    DustPiece *piece = EftPieces_Take<DustPiece>(getFree(dust->request.kind), &dust->pieces);
    if (!piece)
        return;
    piece->now = start;
    piece->lifeLeft = start.life;
    piece->fadeLeft = start.fade;
    // Also from a range of 0: the fight draws the same numbers.
    if (start.picksSpeed)
        piece->now.speed = (start.speed + start.speedRange * Rand_Float01()) * dust->request.scale;
    Vec3_Normalize(&piece->now.direction, &start.direction);
    // Needs the final speed: a start of 1.5 at a scale of 0.5 flies at 0.75 if it picks its speed
    // with a range of 0, else at 1.5.
    Vec3_Scale(&piece->velocity, &piece->now.direction, piece->now.speed);
    if (Rand_Float01() > 0.5_r)
        piece->now.spin = -start.spin;
}

// Dust has the colours of the stage's light.
static DustColours getLightColours()
{
    // Added to both alphas: without a stage light, 128 becomes 136 and 0 becomes 8.
    constexpr Real kDenser = 8.0_r;

    DustColours colours = {{128.0_r, 128.0_r, 128.0_r, 128.0_r}, {128.0_r, 128.0_r, 128.0_r, 0.0_r}};
    if (const u8 *light = BtlStage_GetLightColors())
        colours = {Colour_FromBytes(light), Colour_FromBytes(light + 4)};
    colours.start.w = std::min(colours.start.w + kDenser, 255.0_r);
    colours.end.w = std::min(colours.end.w + kDenser, 255.0_r);
    return colours;
}

static void init(BtlTask *task, void *request)
{
    // In the order of DustKind, which is the index.
    static constexpr void (*kBegin[])(Dust *) = {Dust_BeginPuff,  Dust_BeginSlide,   Dust_BeginDash,
                                                 Dust_BeginBurst, Dust_BeginLanding, Dust_BeginImpact};

    Dust *dust = EftKind_Begin<Dust>(task);
    // The request is a local of create, so it is copied and not pointed to.
    dust->request = *static_cast<const DustReq *>(request);
    const DustKind kind = dust->request.kind;
    dust->colours = kind == kDustPuff ? gEftGndDust->debris.colours : getLightColours();
    if (isTrail(kind))
        Dust_UpdateActor(dust);
    kBegin[kind](dust);
}

static u64 keepTexture(i32 index)
{
    EftTexSet<8> *textures = &gEftGndDust->textures;
    const EftTex *texture = &textures->entries[index];
    return EftTexSet_KeepOne(textures, index, texture, texture);
}

static void update(BtlTask *task)
{
    constexpr i32 kPuff = 0, kCurtain = 2;

    Dust *dust = static_cast<Dust *>(task->work.get());
    // While time stands still the pieces freeze, but their textures are still kept for drawing.
    if (!BtlScene_IsTimeStopped()) {
        if (isTrail(dust->request.kind)) {
            Dust_UpdateActor(dust);
            Dust_UpdateTrail(dust);
        }
        Dust_StepPieces(dust, getFree(dust->request.kind));
    }
    if (dust->pieces.count) {
        dust->puffTexture = keepTexture(kPuff);
        dust->curtainTexture = keepTexture(kCurtain);
    } else if (!isTrail(dust->request.kind)) {
        // A trail without pieces is not ended here and can emit again.
        BtlTask_SetDead(task);
    }
}

static void draw(BtlTask *task, i32)
{
    const Dust &dust = *static_cast<const Dust *>(task->work.get());
    if (dust.puffTexture) // not before its first update
        Dust_Draw(dust);
}

static void term(BtlTask *task)
{
    Dust *dust = static_cast<Dust *>(task->work.get());
    dust->flags = 0;
    // Without the manager there is no pool to give back to and no table to clear.
    if (!gEftGndDust)
        return;
    const DustKind kind = dust->request.kind;
    EftPieces_GiveAll(getFree(kind), &dust->pieces);
    if (isTrail(kind))
        *getTrail(kind, dust->request.actor) = nullptr;
}

static const BtlTaskClass gEftGndDustClass = {update, init, term, nullptr, BtlTask_SetDead, draw};

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kPieces[] = {64, 63}; // each draws the fight's random numbers: another count changes replays
    constexpr u32 kClouds = 16, kTagClouds = 32;
    constexpr i32 kTextures = 11;

    gEftGndDust = EftKind_New<DustMgr>();
    for (u32 i = 0; i < std::size(kPieces); i++)
        EftPieces_Init<DustPiece>(&gEftGndDust->free[i], kPieces[i]);
    EftTexSet_Load(&gEftGndDust->textures, BtlScene_GetCommonEntry(kTextures));
    gEftGndDust->clouds = BtlTask_CreateChildList(task, TagBattle_Active() ? kTagClouds : kClouds, sizeof(Dust));
    // Has to come after the manager is set, as it returns at once while that is null.
    EftGndDust_InitTemplate();
}

static void updateManager(BtlTask *)
{
    gEftGndDust->textures.kept = 0;
}

static void termManager(BtlTask *)
{
    gEftGndDust = nullptr;
}

const BtlTaskClass gEftGndDustMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

void EftGndDust_InitTemplate()
{
    // In the stage's file.
    struct Block {
        u32 isEnabled;
        u8 start[4], end[4];
        Real speed, speedRange;
        i16 unit;
        u8 near, far;
    };
    static_assert(sizeof(Block) == 24);

    if (!gEftGndDust)
        return;
    DustDebris *debris = &gEftGndDust->debris;
    *debris = {
        {{80.0_r, 55.0_r, 35.0_r, 80.0_r}, {80.0_r, 65.0_r, 45.0_r, 30.0_r}}, 0.5_r, 0.0_r, 500.0_r, 17.0_r, 40.0_r};
    // The defaults above stay if the stage has no block or its block is not enabled.
    const auto *block = reinterpret_cast<const Block *>(BtlStage_GetDustColours());
    if (block && block->isEnabled)
        *debris = {{Colour_FromBytes(block->start), Colour_FromBytes(block->end)},
                   block->speed,
                   block->speedRange,
                   Real(i32{block->unit}),
                   Real(i32{block->near}),
                   Real(i32{block->far})};
}

static BtlTask *create(DustReq request)
{
    return gEftGndDust ? BtlTaskList_AddTail(gEftGndDust->clouds, &gEftGndDustClass, &request) : nullptr;
}

// Finds the fighter's trail or makes it. Scale and brightness are passed on only when it is made,
// so a later call with another brightness does not change it here. Null for an actor outside 0 to
// 11, or without a manager.
static Dust *getTrailOf(DustKind kind, i32 actor, Real brightness)
{
    if (!gEftGndDust || actor < 0 || actor >= kActors)
        return nullptr;
    Ref<BtlTask> *trail = getTrail(kind, actor);
    if (!*trail)
        *trail = create({kind, actor, {}, BtlScene_GetCharScale(actor), brightness});
    return EftKind_Get<Dust>(*trail, gEftGndDustClass);
}

void EftGndDust_SetSlide(i32 actor, i32 off, Real brightness)
{
    Dust *dust = getTrailOf(kDustSlide, actor, brightness);
    if (!dust)
        return;
    // Both flags go first, so that a slide either emits or stops.
    dust->flags &= ~(Dust::kEmits | Dust::kStops);
    dust->flags |= off ? Dust::kStops : Dust::kEmits;
}

void EftGndDust_SetDash(i32 actor, i32 off, Real brightness)
{
    Dust *dust = getTrailOf(kDustDash, actor, brightness);
    if (!dust)
        return;
    // Unlike a slide, a dash gets no stop flag: off only ends the emitting.
    dust->flags &= ~Dust::kEmits;
    if (!off)
        dust->flags |= Dust::kEmits;
}

void EftGndDust_SpawnBurst(i32 actor, Real size, Real brightness)
{
    // Fighters larger than 1 count as 1, so only small ones change the size: 2 at a scale of 0.5
    // gives 1.
    create({kDustBurst, actor, {}, size * std::min(BtlScene_GetCharScale(actor), 1.0_r), brightness});
}

void EftGndDust_SpawnLanding(i32 actor, const Vec4 *ground, const Vec4 *, Real brightness)
{
    // Unlike bursts and impacts, a landing does not take in the fighter's scale.
    EftGndDust_SpawnLandingScaled(actor, ground, brightness, 1.0_r);
}

void EftGndDust_SpawnLandingScaled(i32 actor, const Vec4 *position, Real brightness, Real scale)
{
    create({kDustLanding, actor, *position, scale, brightness});
}

void EftGndDust_SpawnImpact(i32 actor, const Vec4 *position, Real brightness)
{
    // Small fighters count as 0.8: a scale of 0.5 becomes 0.8, while 1.2 stays.
    create({kDustImpact, actor, *position, std::max(BtlScene_GetCharScale(actor), 0.8_r), brightness});
}

void EftGndDust_SpawnDebris(const Vec4 *position, Real scale, Real brightness)
{
    // Debris belongs to no fighter, and Dust_BeginPuff does not read the actor.
    create({kDustPuff, -1, *position, scale, brightness});
}
