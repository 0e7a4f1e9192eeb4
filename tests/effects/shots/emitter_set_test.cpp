/*
 * Builds small emitter sets in memory, loads them as the game does and checks what becomes of
 * their records. The entries that EmitterSet writes go through load(), which packs them into an
 * archive, binds them and starts a fresh state. From there the tests look up textures and
 * definitions, start emitters, ask which commands an event gives, or let a trail's width run. The
 * binding and the state belong together, so load() has to come before any of these, and changes to
 * a loaded set or state have to come after it.
 */
#include "effects/shots/emitters/set.h"

#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/particles/emitter.h"
#include "effects/shots/emitters/emitters.h"
#include "effects/shots/emitters/spawn.h"
#include "effects/shots/events.h"
#include "objects/pool.h"
#include "tests/disc/archive.h"
#include "tests/disc/emitter_set.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/sys/game_data.h"

#include <functional>

namespace {

class EmitterSets : public ShotScene {
protected:
    EmitterSets()
    {
        BtlPool_Init(0);
        BtlPool_SetCurrent(1);
    }

    static std::vector<Bytes> makeSet()
    {
        return EmitterSet(5).addRibbon(kAtFire, 1, {{}, 4}).addBall(kAtFire, 5, {{}, 5}).write();
    }

    // May be called again within a test: the state is cleared before it is set up, so nothing of
    // the former set stays in it.
    void load(const std::vector<Bytes> &entries)
    {
        EftEmit_LoadSet(nullptr, &bind, loadSample(writeArchive(entries)), kEmitFromPack, 1);
        state = {};
        EftEmit_InitState(&bind, &state);
    }

    EftEmitBind bind;
    EftEmitState state;
};

TEST_F(EmitterSets, KnowsWhatBelongsToEachRecord)
{
    load(makeSet());
    EXPECT_EQ(bind.textureSets[1], 2);
    EXPECT_EQ(bind.textures16[0].count, 3);
    EXPECT_EQ(bind.textures16[bind.parts[kEmitBillboards].firstTextureSet].count, 1);
    const u8 *ball = bind.definitions[bind.parts[kEmitBillboards].firstPair];
    EXPECT_EQ(*reinterpret_cast<const float *>(ball + 48), 80);
    EXPECT_EQ(EftEmit_GetRecord(&bind, kEmitRibbons, 0)->node, 1);
}

TEST_F(EmitterSets, ShowWhatOfThemIsWhole)
{
    constexpr u32 kParts = 4, kRecords = 5, kFirstPart = 64, kSecondPart = 96;
    constexpr u8 kShowsNothing = 13; // a type
    struct Case {
        i32 shown; // of a ribbon and a ball
        std::function<void(std::vector<Bytes> &)> change;
    };
    // Entry 0 holds the parts and records, 1 to 3 belong to the ribbon and 4 to 6 to the ball.
    // Most damage to entry 0 costs the whole set, so 0 are shown, while a lost resource costs just
    // the emitter that needs it.
    const Case cases[] = {
        {2, [](auto &) {}},
        {0, [](auto &entries) { entries[0].set(kFirstPart, u8{19}); }},
        {0, [](auto &entries) { entries[0].set(kFirstPart + 1, u8{41}).set(kRecords, u8{42}); }},
        {0, [](auto &entries) { entries[0].set(kFirstPart + 2, u8{33}); }},
        {0, [](auto &entries) { entries[0].set(kParts, u8{255}); }},
        {0, [](auto &entries) { entries[0].cut(40); }},
        {0, [](auto &entries) { entries.clear(); }},
        {1, [](auto &entries) { entries.pop_back(); }},
        {1, [](auto &entries) { entries[1] = {}; }}, // the ribbon's textures
        {2,
         [](auto &entries) { // others, which no record uses
             // The ribbon's part now claims two texture entries, and the empty one put in at 2 is
             // the second. The later entries move up by one and must still be found.
             entries[0].set(kFirstPart + 2, u8{2});
             entries.insert(entries.begin() + 2, Bytes());
         }},
        {1, [](auto &entries) { entries[2] = {}; }}, // its definition
        {1, [](auto &entries) { entries[3] = {}; }}, // its colours
        {1,
         [](auto &entries) {
             entries[0].set(kSecondPart, u8{kShowsNothing});
             entries[4] = entries[5] = entries[6] = {};
         }},
    };
    BtlScene_Init(kLayerEffects);
    for (const Case &c : cases) {
        std::vector<Bytes> entries = makeSet();
        c.change(entries);
        load(entries);
        EftEmitRun run{};
        run.bind = &bind;
        i32 shown = 0;
        EftEmit_ForEach(&bind, [&](i32 type, i32 record) {
            Ref<BtlTask> emitter{};
            EftEmitter_Apply(run, type, record, kEmitStart, {}, &emitter);
            shown += emitter != nullptr;
        });
        EXPECT_EQ(shown, c.shown) << &c - cases;
    }
}

TEST_F(EmitterSets, RecordsNameNoTexturesThatAreNotThere)
{
    BtlScene_Init(kLayerEffects);
    load(EmitterSet(5).addRings(kAtFire, 5, {{}, 5}).write());
    auto *record = const_cast<EftEmitRec *>(EftEmit_GetRecord(&bind, kEmitRings, 0));
    // Neither index exists. The set must come out as the first one and the texture as 15, the last
    // of sixteen.
    record->textureSet = record->texture = 200;
    EftEmitRun run{};
    run.bind = &bind;
    Ref<BtlTask> emitter{};
    EftEmitter_Apply(run, kEmitRings, 0, kEmitStart, {}, &emitter);
    const EftEmitterReq &request = static_cast<const EftEmitter *>(emitter->work.get())->request;
    EXPECT_EQ(request.textures.get(), bind.textures16.get());
    EXPECT_EQ(request.texture, 15);
}

TEST_F(EmitterSets, RecordsFollowTheEvents)
{
    enum Flags : u8 { kIdle = 0, kRuns = EftEmitState::kRunning, kStopped = kRuns | EftEmitState::kStopped };
    struct Case {
        u8 startPhase, stopPhase, flags;
        u32 events;
        i32 ends;
        u32 command;
    };
    constexpr u32 kMoves = kEmitFollow | kEmitResize | kEmitTurn;
    // A stop phase is stored one higher than the phase it means, as 0 stands for none: kAtFire + 1
    // stops at kEventFire. A record for kAtEnd starts by the count of ends and not by kEventEnd,
    // and one that has been stopped still follows but no longer resizes or turns.
    constexpr Case kCases[] = {
        {kAtFire, 0, kIdle, kEventStart, 0, 0},
        {kAtFire, 0, kIdle, kEventFire, 0, kEmitStart},
        {kAtFire, kAtFire + 1, kIdle, kEventFire, 0, kEmitStart | kEmitStop},
        {kAtFire, kAtCue2 + 1, kRuns, kEventCue2, 0, kEmitStop | kMoves},
        {kAtFire, 0, kRuns, kEventFire, 1, kEmitStop | kMoves},
        {kAtFire, 0, kStopped, 0, 1, kEmitFollow},
        {kAtEnd, 0, kIdle, kEventEnd, 0, 0},
        {kAtEnd, 0, kIdle, 0, 1, kEmitStart},
        {kAtMarked, 0, kIdle, 0, 1, 0},
    };
    for (const Case &c : kCases) {
        EmitterSet set(5);
        load(set.addBall(static_cast<EftEmitPhase>(c.startPhase), 5, {{}, 5}).write());
        const_cast<EftEmitRec *>(EftEmit_GetRecord(&bind, kEmitBillboards, 0))->stopPhase = c.stopPhase;
        state.flags[0] = c.flags;
        EXPECT_EQ(EftEmit_GetFlags(&bind, &state, kEmitBillboards, 0, c.events, c.ends, 0), c.command) << &c - kCases;
    }
}

TEST_F(EmitterSets, AWidthGrowsOverTheMiddleToItsEnd)
{
    load(makeSet());
    EftEmitSet *set = const_cast<EftEmitSet *>(bind.set.get());
    // Grows from 0 to 10 and falls to 4, in 1.0 * 30 = 30 updates with the middle at half of them.
    // The third update gives 10 * 3 / 15 = 2, the fifteenth 10 and the thirtieth 4, which then
    // stays.
    set->width = {0.0_r, 10.0_r, 4.0_r, 1.0_r, 0.5_r};
    std::vector<float> widths;
    for (i32 i = 0; i < 40; i++) {
        EftEmit_UpdateTrailWidth(&bind, &state);
        widths.push_back(float(state.width.value));
    }
    EXPECT_NEAR(widths[2], 2, 1e-5);
    EXPECT_FLOAT_EQ(widths[14], 10);
    EXPECT_FLOAT_EQ(widths[29], 4);
    EXPECT_FLOAT_EQ(widths[39], 4);
}

} // namespace
