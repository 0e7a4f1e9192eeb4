// 2,000 pieces of each kind of particles: one update and one drawing pass. None has room for so many, so that it takes
// several passes over those that there are.
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/scene.h"
#include "battle/scene/work.h"
#include "effects/camera.h"
#include "effects/clip.h"
#include "effects/managers.h"
#include "effects/particles/lines/lightning.h"
#include "effects/particles/lines/strand.h"
#include "effects/particles/orbs.h"
#include "effects/particles/orbs/orb.h"
#include "effects/particles/particle.h"
#include "effects/particles/streak.h"
#include "effects/particles/streaks.h"
#include "effects/sprite_animations.h"
#include "stages/file/record.h"
#include "sys/dma.h"
#include "sys/files/common.h"
#include "sys/gfx/ordering_table.h"
#include "sys/heap.h"
#include "tests/benchmarks/game.h"
#include "tests/disc/archive.h"
#include "tests/disc/effects.h"
#include "tests/disc/emitter_set.h"

#include <benchmark/benchmark.h>

namespace {

constexpr EmitterSet::Look kLook = {{255, 200, 100}, 3};
constexpr Vec4 kPlace = {0.0_r, -15.0_r, 0.0_r, 1.0_r};

// Copies the bytes to the game's heap, which must have been set up before. Nothing here frees the
// copy, so callers load each pack once.
u8 *load(const Bytes &bytes)
{
    u8 *data = Heap_New<u8>(bytes.size());
    std::memcpy(data, bytes.data(), bytes.size());
    return data;
}

// A stage, and a fighter on the move.
void startBattle()
{
    static bool isStarted;
    // The library may call a benchmark several times to find its number of iterations, and all the
    // benchmarks share this battle, so only the first call builds it.
    if (std::exchange(isStarted, true))
        return;
    startGame();
    gCommonRes->commonEffects = load(writeEffectPack());
    if (!gBtlStage)
        gBtlStage = Heap_New<BtlStageRecord>();
    gBtlChars = Heap_New<BtlCharTable>();
    gBtlChars->fighters = Heap_New<BtlChar>();
    gBtlChars->count = 1;
    gBtlChars->fighters->pose.forwardSpeed = 1.0_r;
    gBtlScene = Heap_New<BtlSceneWork>();
    gBtlScene->scales[0] = 1.0_r;
    EftVram_Init();
    EftCam_Init();
    EftSprAnim_InitPool();
    Ot_Init();
}

// What the common loop needs to know of a kind. The count function reads the effect's work as a
// certain type, so it has to fit the manager and the create function beside it.
struct Kind {
    const BtlTaskClass &manager;
    BtlTask *(*create)(); // null when there is no room
    i32 (*countPieces)(const BtlTask *effect);
    // Null for effects that stay where they were created.
    void (*move)(BtlTask *effect, i32 frame) = nullptr;
};

template <auto add, auto start>
BtlTask *createEmitter()
{
    // One pack for each pair of template arguments, built at the first call and used by all later
    // effects of that kind.
    static const u8 *const pack = [] {
        EmitterSet set(0);
        add(&set);
        return load(writeArchive(set.write()));
    }();
    EftEmitBind bind;
    EftEmit_LoadSet(nullptr, &bind, pack, kEmitFromPack, 1);
    EftEmitterReq request{};
    request.position = kPlace;
    request.end = {0.0_r, -15.0_r, 500.0_r, 1.0_r};
    request.direction = {0.0_r, 0.0_r, 1.0_r, 0.0_r};
    request.effectClass = 5;
    request.size = 1.0_r;
    request.count = 7;
    // Takes the first texture table that is there: 32 bits, then 8, then 16. The casts give all
    // branches one type.
    request.textures = bind.textures32  ? Ref<void>(bind.textures32)
                       : bind.textures8 ? Ref<void>(bind.textures8)
                                        : Ref<void>(bind.textures16);
    request.definition = bind.definitions[0];
    request.colours = bind.colours[0];
    return start(&request);
}

// Turns a member function that needs only phase, number and look into the plain function that
// createEmitter calls. Sparks and flashes take a further argument and so have functions of their
// own.
template <EmitterSet &(EmitterSet::*add)(EftEmitPhase, u8, const EmitterSet::Look &)>
void addTo(EmitterSet *set)
{
    (set->*add)(kAtStart, 0, kLook);
}

void addSparks(EmitterSet *set)
{
    set->addSparks(kAtStart, 0, kLook, {500, 1, 2});
}

void addFlash(EmitterSet *set)
{
    set->addFlash(kAtStart, 0, kLook, 2);
}

BtlTask *startSprite(const EftEmitterReq *request)
{
    // Changes the definition itself, not the request, and has to come before the effect is created
    // from it.
    reinterpret_cast<EftSprPack *>(request->definition.get())->repeats = 1;
    return EftAnimPart_Create(request);
}

// For effects that count as a single piece, whatever they draw.
i32 countOne(const BtlTask *)
{
    return 1;
}

// The cast is unchecked: Work must be the type that the effect's manager really keeps there.
template <class Work>
const Work &workOf(const BtlTask *effect)
{
    return *static_cast<const Work *>(effect->work.get());
}

i32 countPieces(const BtlTask *emitter)
{
    return workOf<EftPieceEmitter>(emitter).pieces.count;
}

i32 countParticles(const BtlTask *emitter)
{
    return workOf<PtclEmitter>(emitter).particles.count;
}

i32 countNodes(const BtlTask *emitter)
{
    i32 count = 0;
    for (const Strand &strand : workOf<StrandEmitter>(emitter).strands)
        count += strand.nodes.count;
    return count;
}

// Counts the points of all lines, not the lines, as a bolt's work grows with its points.
i32 countPoints(const BtlTask *emitter)
{
    i32 count = 0;
    EftPieces_ForEach<LightningLine>(workOf<EftPieceEmitter>(emitter).pieces,
                                     [&](const LightningLine *line) { count += line->points.count; });
    return count;
}

BtlTask *createOrb()
{
    return EftOrbTail_Create(0, 0);
}

i32 countOrbStreaks(const BtlTask *orb)
{
    return workOf<Orb>(orb).streaks.count;
}

void moveOrb(BtlTask *orb, i32 frame)
{
    // Runs along X from -50 at frame 0 to 49 at frame 99, then jumps back to -50 at frame 100.
    const Vec4 place = {Real(frame % 100 - 50), -15.0_r, 0.0_r, 1.0_r};
    EftOrbTail_SetPos(orb, &place);
}

BtlTask *createStreaks()
{
    return EftStreak_Start(0, 0, 0, 0.0_r);
}

// Reads the number from the shared definition, so it is the same for each effect and doesn't
// change while the effect runs.
i32 countStreaks(const BtlTask *)
{
    constexpr i32 kDefinition = 591;
    return reinterpret_cast<const StreakDef *>(BtlScene_GetCommonEntry(kDefinition))->count;
}

void Effects(benchmark::State &state, const Kind &kind)
{
    constexpr i32 kPieces = 2000, kWarmUp = 30, kMost = 40;

    startBattle();
    View view;
    lookFrom(&view, {0.0_r, -20.0_r, -150.0_r, 1.0_r});
    EftGfx_UpdateClipPlanes();
    BtlPool_Init(0);
    BtlPool_SetCurrent(1);
    BtlTaskList *root = BtlTaskList_CreateRoot(1, sizeof(Ref<void>));
    const BtlTask *manager = BtlTaskList_AddTail(root, &kind.manager, nullptr);
    // Fills the manager until it has no room, which create reports with null, or until there are
    // kMost effects.
    for (i32 i = 0; i < kMost && kind.create(); i++)
        ;

    i32 frame = 0;
    const auto pass = [&] {
        // The drawing commands of a pass are dropped by setting this position back at its end.
        // Otherwise each pass would take up more of the buffer, and a long run would exhaust it.
        const Ref<u8> begin = gDmaCur;
        i32 pieces = 0;
        // Counts before the update, so the result is what this pass had to work on, without pieces
        // that the update adds or removes.
        for (BtlTask *effect = manager->children->head; effect; effect = effect->next) {
            if (kind.move)
                kind.move(effect, frame);
            pieces += kind.countPieces(effect);
        }
        BtlTaskList_Update(root);
        BtlTaskList_Draw(root);
        Ot_Draw();
        EftVram_Reset();
        gDmaCur = begin;
        frame++;
        return pieces;
    };
    // Gives the emitters time to send out their pieces, so that the timing doesn't start with
    // nearly empty effects.
    for (i32 i = 0; i < kWarmUp; i++)
        pass();
    const i32 live = pass();
    // With no pieces, the timed loop would never reach kPieces. After this call the library
    // doesn't enter that loop, but the code below it still runs and cleans up.
    if (!live)
        state.SkipWithError("all have ended");
    state.counters["live"] = live;
    // One iteration is as many whole passes as it takes to reach kPieces. With 300 live pieces
    // that is 7 passes, or 2,100 pieces, so kinds with different limits can be compared roughly.
    for (auto _ : state)
        for (i32 pieces = 0; pieces < kPieces;)
            pieces += pass();
    // Tasks go before the pool, and both go at each call, because the next one sets up its own.
    BtlTaskList_DestroyRoot();
    BtlPool_Term();
}

BENCHMARK_CAPTURE(Effects, Particles, Kind{gEftPtclMgrClass, createEmitter<addSparks, EftPtcl_Create>, countParticles});
BENCHMARK_CAPTURE(Effects, Quads, Kind{gEftQuadMgrClass, createEmitter<addFlash, EftQuad_Create>, countPieces});
BENCHMARK_CAPTURE(Effects, Links,
                  Kind{gEftLinkMgrClass, createEmitter<addTo<&EmitterSet::addLinks>, EftLink_Create>, countPieces});
BENCHMARK_CAPTURE(Effects, Rings,
                  Kind{gEftRingMgrClass, createEmitter<addTo<&EmitterSet::addRings>, EftRing_Create>, countPieces});
BENCHMARK_CAPTURE(Effects, Strands,
                  Kind{gEftChainMgrClass, createEmitter<addTo<&EmitterSet::addStrands>, EftChain_Create>, countNodes});
BENCHMARK_CAPTURE(Effects, Lightning,
                  Kind{gEftZapMgrClass, createEmitter<addTo<&EmitterSet::addLightning>, EftZap_Create>, countPoints});
// Counted by effect: with at most 40 of them, an iteration takes at least 50 passes.
BENCHMARK_CAPTURE(Effects, Billboards,
                  Kind{gEftBillMgrClass, createEmitter<addTo<&EmitterSet::addBall>, EftBill_Create>, countOne});
BENCHMARK_CAPTURE(Effects, Ribbons,
                  Kind{gEftRibbonMgrClass, createEmitter<addTo<&EmitterSet::addRibbon>, EftRibbon_Create>, countOne});
BENCHMARK_CAPTURE(Effects, Sprites,
                  Kind{gEftAnimPartMgrClass, createEmitter<addTo<&EmitterSet::addBurst>, startSprite>, countOne});
// The only kind that is moved: each pass sets the orb's place before the update.
BENCHMARK_CAPTURE(Effects, Orbs, Kind{gEftOrbTailMgrClass, createOrb, countOrbStreaks, moveOrb});
BENCHMARK_CAPTURE(Effects, Streaks, Kind{gEftStreakMgrClass, createStreaks, countStreaks});

} // namespace
