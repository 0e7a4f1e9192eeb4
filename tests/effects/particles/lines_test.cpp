// Links, rings, strands and lightning of emitter sets; rays, streaks and the lines of fighters who vanish.
#include "battle/scene.h"
#include "battle/work.h"
#include "console/console.h"
#include "effects/columns.h"
#include "effects/particles/light_rays.h"
#include "effects/particles/lines/lightning.h"
#include "effects/particles/lines/strand.h"
#include "effects/particles/squares/link.h"
#include "effects/particles/squares/ring.h"
#include "effects/particles/streaks.h"
#include "effects/rays.h"
#include "effects/shots/emitters/set.h"
#include "sys/math/angles.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "tests/disc/archive.h"
#include "tests/disc/emitter_set.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"
#include "tests/sys/game_data.h"

#include <set>

namespace {

// Definitions hold times in seconds while the tests count frames, at 30 to the second:
// inSeconds(3) is 0.1. The hold, fade and delay of a request are in frames already and must not
// pass through here.
Real inSeconds(i32 frames)
{
    return Real(frames) / 30.0_r;
}

constexpr EmitterSet::Look kLook = {{255, 200, 100}, 4};

// Pairs the call that writes a kind into an emitter set with the task that plays it. Both must
// belong to the same kind, because the task reads the bytes that the call has written.
struct Kind {
    EmitterSet &(EmitterSet::*add)(EftEmitPhase, u8, const EmitterSet::Look &);
    BtlTask *(*create)(const EftEmitterReq *);
};
constexpr Kind kLinks = {&EmitterSet::addLinks, EftLink_Create};
constexpr Kind kRings = {&EmitterSet::addRings, EftRing_Create};
constexpr Kind kStrands = {&EmitterSet::addStrands, EftChain_Create};
constexpr Kind kLightning = {&EmitterSet::addLightning, EftZap_Create};

constexpr Kind kRibbons = {&EmitterSet::addRibbon, EftRibbon_Create};
constexpr Kind kLightRays = {&EmitterSet::addLightRays, EftRays_Create};
constexpr Kind kBalls = {&EmitterSet::addBall, EftBill_Create};

class Lines : public ShotScene {
protected:
    Lines() { BtlScene_Init(kLayerEffects | kLayerShots); }

    // Sets the request to how the sample draws this kind, and returns its definition.
    template <class Definition>
    Definition *look(const Kind &kind)
    {
        // The set holds this one kind only, so its definition, colours and textures are the first
        // of each table in bind_.
        EmitterSet set(0);
        (set.*kind.add)(kAtStart, 0, kLook);
        EftEmit_LoadSet(nullptr, &bind_, loadSample(writeArchive(set.write())), kEmitFromPack, 1);
        // Clears what an earlier call or test step has put into the request. So hold, fade, delay
        // and life have to be set after look(), never before it.
        request = {};
        // Start and end lie 40 apart along x. The tests of links count on this length: a spacing
        // of 10 gives 4 links.
        request.position = {30.0_r, -15.0_r, 0.0_r, 1.0_r};
        request.end = {70.0_r, -15.0_r, 0.0_r, 1.0_r};
        request.direction = {0.0_r, 0.0_r, 1.0_r, 0.0_r};
        request.size = 1.0_r;
        request.count = 5;
        request.textures = kind.create == EftRays_Create ? Ref<void>(&bind_.textures4[0]) : &bind_.textures16[0];
        request.definition = bind_.definitions[0];
        request.colours = bind_.colours[0];
        // The pointer leads into the loaded set, not to a copy. A test that writes through it
        // changes what the emitters read, even those that run already. Tests that change nothing
        // ask for u8.
        return reinterpret_cast<Definition *>(bind_.definitions[0].get());
    }

    // Where the glow of the first piece is in each frame, when it takes two of them to rise.
    template <class Piece>
    std::string watchGlow(const Kind &kind)
    {
        auto *colours = reinterpret_cast<EftPieceColours *>(request.colours.get());
        // With a period of two frames the pulse counts 0, 1, 2 and back, so one digit per frame is
        // enough to write it down.
        std::ranges::fill(colours->pulse.period, inSeconds(2));
        const BtlTask *emitter = kind.create(&request);
        std::string seen;
        for (i32 i = 0; i < 7; i++) {
            frame();
            // The head is the oldest piece of the list. Its life has to outlast the seven frames,
            // or the digits would come from different pieces.
            const auto *piece = static_cast<const Piece *>(emitterOf(emitter).pieces.head.get());
            seen += std::to_string(static_cast<i32>(piece->tint.wave.pulse.frame));
        }
        return seen;
    }

    // Frames until an effect has ended.
    static i32 framesUntilEnd(const BtlTask *emitter)
    {
        // A limit, so that an effect that never ends fails its test with a count of 500 and
        // doesn't hang it.
        constexpr i32 kMost = 500;
        i32 count = 0;
        for (; EftEmitter_IsAlive(emitter) && count < kMost; count++)
            frame();
        return count;
    }

    // Holds for tasks whose work is an EftPieceEmitter. Strands keep theirs in a fixed array of a
    // StrandEmitter and are counted by countStrands().
    static const EftPieceEmitter &emitterOf(const BtlTask *task)
    {
        return *static_cast<EftPieceEmitter *>(task->work.get());
    }
    static i32 countPieces(const BtlTask *task) { return emitterOf(task).pieces.count; }
    static i32 countStrands(const BtlTask *task)
    {
        i32 count = 0;
        // A place of the array is in use while its flags are not 0, so the count is of places
        // taken and not of the array's length.
        for (const Strand &strand : static_cast<StrandEmitter *>(task->work.get())->strands)
            count += strand.flags != 0;
        return count;
    }

    // The states of both sources after a frame.
    static std::pair<u64, u32> drawnInAFrame()
    {
        // Both sources begin from the same state at each call. So two results are equal when the
        // frames drew equally many numbers from each source, whatever was drawn before.
        Port_Srand(1);
        Vu0R_Init(&gPortVu0R, 1);
        frame();
        return {gPortRandNext, gPortVu0R.bits()};
    }

    u32 countLight() { return countLitPixels(draw()); }
    // Adds up the brightness of one colour channel over the whole picture. Counting lit pixels
    // wouldn't do for dark lines: they may dim a pixel without putting it out.
    u64 sumLightAfter(i32 count)
    {
        for (i32 i = 0; i < count; i++) {
            EftEmit_BeginFrame(&bind_);
            frame();
        }
        const Screenshot picture = draw();
        u64 sum = 0;
        for (u32 i = 0; i < Screenshot::kWidth * Screenshot::kHeight; i++)
            sum += picture.at(i % Screenshot::kWidth, i / Screenshot::kWidth) >> 8 & 0xFF;
        return sum;
    }

    EftEmitterReq request{};

private:
    // Owns the loaded set that the request and the definitions point into, so it has to live as
    // long as the fixture's emitters run.
    EftEmitBind bind_;
};

TEST_F(Lines, ALinkStandsInEachPartOfTheWay)
{
    LinkDef *definition = look<LinkDef>(kLinks);
    definition->spacing.start = 10.0_r;
    // Lives of 5 frames within a run of 20 make the links be born again several times, and the
    // count must stay at 4 all the same.
    definition->life[2] = inSeconds(5);
    definition->extraLife[2] = 0.0_r;
    BtlTask *emitter = EftLink_Create(&request);
    frames(20);
    EXPECT_EQ(countPieces(emitter), 4);
    // The way is now 95 - 30 = 65 long, which holds 6 whole parts of 10. The last link stands
    // where its part begins: 30 + 5 * 10 = 80.
    const Vec4 farther = {95.0_r, -15.0_r, 0.0_r, 1.0_r};
    EftEmitter_SetEnd(emitter, &farther);
    frame();
    EXPECT_EQ(countPieces(emitter), 6);
    EXPECT_NEAR(float(static_cast<const Link *>(emitterOf(emitter).pieces.tail.get())->position.x), 80, 0.01);
    EftEmitter_SetEnd(emitter, &request.end);
    // Six frames are more than a life of 5, so the two links beyond the nearer end have had time
    // to run out.
    frames(6);
    EXPECT_EQ(countPieces(emitter), 4);
    // Without a spacing the number of parts has no bound. Nothing is checked afterwards: the test
    // passes if creating the row and running the frame come to an end.
    definition->spacing.start = 0.0_r;
    EftLink_Create(&request);
    frame();
}

// The row looks as if it never ended. So links that are born again don't begin anew with the sheet.
TEST_F(Lines, AllLinksOfARowTurnTheirPagesTogether)
{
    constexpr i32 kPages = 4, kFrames = 14;

    LinkDef *definition = look<LinkDef>(kLinks);
    definition->sheet.columns = kPages;
    definition->sheet.rows = 1;
    definition->life[2] = inSeconds(5);
    definition->extraLife[2] = 0.0_r;
    const BtlTask *emitter = EftLink_Create(&request);
    frames(kFrames);
    // Links live 5 frames here, so by frame 14 they have been born again. If the page went by a
    // link's own age it would differ, but it goes by the frames of the row: 14 % 4 = 2.
    EftPieces_ForEach<Link>(emitterOf(emitter).pieces,
                            [](const Link *link) { EXPECT_EQ(link->page, kFrames % kPages); });
}

TEST_F(Lines, LinksChangeTheirColourWhenTheRowSaysSo)
{
    LinkDef *definition = look<LinkDef>(kLinks);
    auto *colours = reinterpret_cast<EftPieceColours *>(request.colours.get());
    definition->flags = LinkDef::kFacesCamera;
    definition->flags2 = LinkDef::kKeyed;
    definition->times.keyTime = inSeconds(4);
    std::ranges::fill(definition->life, inSeconds(20));
    // Without extras each life is exactly 20 frames, and the share of it that has passed can be
    // told from the frame.
    std::ranges::fill(definition->extraLife, 0.0_r);
    std::ranges::fill(colours->start, Vec4{100.0_r, 100.0_r, 100.0_r, 100.0_r});
    std::ranges::fill(colours->changeEnd, 1.0_r);
    colours->changeStart[0] = colours->changeStart[1] = 0.9_r; // but from the last key on at once
    const BtlTask *emitter = EftLink_Create(&request);
    frames(10);
    // At frame 10 a link is about half through its 20 frames, well before the 0.9 at which the
    // first two keys begin to change the colour. Under those it would still be 100, so 0 shows
    // that the last key has taken over.
    EXPECT_EQ(float(static_cast<const Link *>(emitterOf(emitter).pieces.head.get())->colour.x), 0);
}

// An extra can take away more than the whole life. Such links are born again in every frame.
TEST_F(Lines, LinksWithoutALifeAreNotSeen)
{
    LinkDef *definition = look<LinkDef>(kLinks);
    definition->life[2] = inSeconds(-10);
    definition->extraLife[2] = 0.0_r;
    const BtlTask *emitter = EftLink_Create(&request);
    frame();
    // The links do exist and fill their places in the row. It is only the drawing that leaves them
    // out.
    EXPECT_GT(countPieces(emitter), 0);
    EXPECT_EQ(countLight(), 0u);
}

TEST_F(Lines, RingsHaveAsManyPlacesAsThereAreRings)
{
    struct Case {
        float rings, last;
        i32 squares;
    };
    // look() sets request.count to 5. So 4 rings give 4 * 5 = 20 squares when lastRing is 1, and 4
    // when it is 0. The last case would ask for 100 * 5 = 500, but the count stops at 150.
    constexpr Case kCases[] = {{4, 1, 20}, {4, 0, 4}, {0, 1, 0}, {100, 1, 150}};
    RingDef *definition = look<RingDef>(kRings);
    for (const Case &c : kCases) {
        definition->rings.start = Real(c.rings);
        definition->lastRing = Real(c.last);
        BtlTask *emitter = EftRing_Create(&request);
        frames(3);
        EXPECT_EQ(countPieces(emitter), c.squares) << &c - kCases;
        // The squares have to be gone before the next case, or they would take room from it.
        EftEmitter_Kill(emitter);
        frames(2);
    }
}

TEST_F(Lines, StrandsComeInBursts)
{
    StrandDef *definition = look<StrandDef>(kStrands);
    definition->interval[2] = inSeconds(3);
    // Ten seconds outlast the test, so no strand ends and the counts can only grow.
    definition->life.base[2] = 10.0_r;
    const BtlTask *emitter = EftChain_Create(&request);
    std::vector<i32> counts;
    for (i32 i = 0; i < 6; i++) {
        frame();
        counts.push_back(countStrands(emitter));
    }
    // Each burst brings 2 strands. An interval of 3 frames puts 4 frames between bursts: the first
    // comes in frame 1, the second in frame 5.
    EXPECT_EQ(counts, (std::vector<i32>{2, 2, 2, 2, 4, 4}));
    // The running emitter reads the new interval. Without any time between bursts it fills all its
    // places and must stop there, not run past the array or loop on.
    definition->interval[2] = 0.0_r;
    frames(5);
    EXPECT_EQ(countStrands(emitter), StrandEmitter::kStrands);
    definition->count = 0;
    const BtlTask *nothing = EftChain_Create(&request);
    frame();
    EXPECT_EQ(countStrands(nothing), 0);
}

// 35 points for all of them.
TEST_F(Lines, LightningTakesAllPointsOfALineOrNone)
{
    LightningDef *definition = look<LightningDef>(kLightning);
    // Four lines of 8 points take 32 of the 35. The 3 that are left don't make a fifth line, and
    // it must not come with fewer points.
    definition->points = 8;
    definition->interval = 1;
    definition->life = 10.0_r;
    BtlTask *first = EftZap_Create(&request);
    frames(10);
    EXPECT_EQ(countPieces(first), 4);
    EftEmitter_Kill(first);
    frames(2);
    // The second emitter gets its 4 lines only if the first has given its points back. If they
    // stayed taken, there would be no room for even one.
    const BtlTask *second = EftZap_Create(&request);
    frames(10);
    EXPECT_EQ(countPieces(second), 4);
}

// Also those that mean nothing: a page without a sheet, and a change of colour that has no time.
TEST_F(Lines, SquaresOfARingDrawAllTheirNumbers)
{
    constexpr i32 kSquares = 4, kEach = 3;

    RingDef *definition = look<RingDef>(kRings);
    definition->rings.start = Real(kSquares);
    definition->lastRing = 0.0_r;
    definition->flags = RingDef::kBeginsAnywhere | RingDef::kReversesSome;
    definition->colouring = RingDef::kChangesForSome;
    EftRing_Create(&request);
    // Seeding follows the creation, so only what the squares draw in their first frame is counted:
    // 4 * 3 = 12 numbers.
    Port_Srand(1);
    frame();
    const u64 last = gPortRandNext;
    Port_Srand(1);
    for (i32 i = 0; i < kSquares * kEach; i++)
        Port_Rand();
    EXPECT_EQ(gPortRandNext, last);
}

// Each of these values is the number that is drawn for it.
TEST_F(Lines, SquaresDrawTheirNumbersInOrder)
{
    constexpr Vec4 kOne = {1.0_r, 1.0_r, 1.0_r, 1.0_r};
    constexpr EftLifeCurve kCurve = {1.0_r, 1.0_r, 1.0_r};

    // The definition was emptied before, so each base is 0 and each extra is 1. A value is then 0
    // + 1 * number, which makes the drawn number visible in the piece. The head is born first, so
    // its numbers are the first after the seed.
    const auto birth = [&](const Kind &kind, auto *definition) {
        definition->extraSizes[2] = kCurve;
        definition->extraLife[2] = definition->extraWait[2] = definition->extraSpin[2] = 1.0_r;
        auto *colours = reinterpret_cast<EftPieceColours *>(request.colours.get());
        colours->start[2] = colours->end[2] = {};
        colours->startSpread[2] = colours->endSpread[2] = kOne;
        const BtlTask *emitter = kind.create(&request);
        drawnInAFrame();
        return emitterOf(emitter).pieces.head;
    };
    // Counts from 0: it seeds again as drawnInAFrame() does, skips as many numbers as are asked
    // for and compares the next one. So 3 means the fourth number.
    const auto expect = [](Real value, i32 number) {
        Vu0R_Init(&gPortVu0R, 1);
        while (number--)
            Rand_FloatRange(0.0_r, 1.0_r);
        EXPECT_NEAR(float(value), float(Rand_FloatRange(0.0_r, 1.0_r)), 1e-5);
    };
    RingDef *ring = look<RingDef>(kRings);
    *ring = {};
    ring->rings.start = ring->extraElevation[2] = ring->extraAzimuth[2] = ring->extraDistance[2] = 1.0_r;
    ring->extraSpeed[2] = ring->extraRoll[2] = ring->extraTumbleX[2] = ring->extraTumbleY[2] = 1.0_r;
    const auto *square = static_cast<const RingSquare *>(birth(kRings, ring).get());
    expect(square->speed, 3);
    // The piece keeps its life in frames. Dividing by 30 gives back the seconds, which are the
    // number itself.
    expect(square->life / 30.0_r, 4);
    expect(square->tumbleY / kPi, 8);
    expect(square->size.value, 10);
    expect(square->tint.start.w, 16);
    LinkDef *row = look<LinkDef>(kLinks);
    *row = {};
    // Only one whole part of 30 fits into the way of 40, so the row has a single link.
    row->spacing.start = 30.0_r;
    row->shiftHigh[2] = row->extraTilt[2] = row->extraRoll[2] = row->extraWay[2] = row->extraRadius[2] = 1.0_r;
    const auto *link = static_cast<const Link *>(birth(kLinks, row).get());
    expect(link->life / 30.0_r, 6);
    expect(link->tint.start.w, 11);
    expect(link->size.value, 16);
}

TEST_F(Lines, StrandsDrawLastWhetherTheirColourChanges)
{
    std::set<u32> bends;
    for (const u8 colouring : {StrandDef::kChanges, StrandDef::kChangesForSome}) {
        look<StrandDef>(kStrands)->colouring = colouring;
        const BtlTask *emitter = EftChain_Create(&request);
        drawnInAFrame();
        // One of the two colourings has to draw a number to decide. If that came before the bend,
        // bendX would get a later number and the set would hold two values.
        bends.insert(static_cast<const StrandEmitter *>(emitter->work.get())->strands[0].bendX.bits());
    }
    EXPECT_EQ(bends.size(), 1u);
}

// Except that of links.
TEST_F(Lines, DrawNoAlphaForTheEndOfALife)
{
    for (const Kind *kind : {&kLinks, &kRings, &kLightning}) {
        std::set<std::pair<u64, u32>> drawn;
        // If a frame drew a number for this alpha, a spread of 50 would leave the sources in
        // another state than a spread of 0. For links it does, hence two states there.
        for (const Real spread : {0.0_r, 50.0_r}) {
            look<u8>(*kind);
            reinterpret_cast<EftPieceColours *>(request.colours.get())->endSpread[2].w = spread;
            BtlTask *emitter = kind->create(&request);
            drawn.insert(drawnInAFrame());
            // A former emitter that still ran would add its own numbers to the next count.
            EftEmitter_Kill(emitter);
            frames(2);
        }
        EXPECT_EQ(drawn.size(), kind == &kLinks ? 2u : 1u);
    }
}

// The battle's next random numbers must not depend on what found room.
TEST_F(Lines, DrawTheSameNumbersWhenTheyFindNoRoom)
{
    LightningDef *definition = look<LightningDef>(kLightning);
    definition->points = 8;
    definition->interval = 1;
    definition->life = 10.0_r;
    const BtlTask *lightning = EftZap_Create(&request);
    const auto first = drawnInAFrame();
    // Four lines find room at the most, so these nine frames include some in which a line is
    // turned away. Each has to leave both sources as the first did.
    for (i32 i = 0; i < 8; i++)
        EXPECT_EQ(drawnInAFrame(), first);
    EXPECT_EQ(countPieces(lightning), 4);

    constexpr i32 kLinksOfAll = 200, kPlaces = 400;
    LinkDef *row = look<LinkDef>(kLinks);
    // The half keeps rounding away from the edge: 40 divided by this spacing is 400.5, which gives
    // 400 places and never 399 or 401.
    row->spacing.start = Real(40 / (kPlaces + 0.5f));
    row->life[2] = row->shiftHigh[2] = 10.0_r;
    const BtlTask *links = EftLink_Create(&request);
    frame();
    EXPECT_EQ(countPieces(links), kLinksOfAll);
    // The lightning has to go first, since the numbers it draws in each frame would be counted
    // with those of the links.
    EftEmitter_Kill(const_cast<BtlTask *>(lightning));
    frames(2);
    const u32 drawn = drawnInAFrame().second;
    Vu0R_Init(&gPortVu0R, 1);
    // Just 200 of the 400 places hold a link, yet the frame takes as many numbers as there are
    // places.
    for (i32 i = 0; i < kPlaces; i++)
        Rand_FloatRange(0.0_r, 1.0_r);
    EXPECT_EQ(drawn, gPortVu0R.bits());
}

extern "C" i32 gEftShotFxSegs[23][6]; // the last number: lines in a ring

TEST_F(Lines, OfAFighterWhoVanishesDrawTheirNumbersWhenTheyFindNoRoom)
{
    constexpr i32 kOneRing = -1, kNoMore = 4, kLines = 250, kTheirRoom = 200;
    static_assert(kLines > kTheirRoom);

    // Leaves a single ring of 250 lines for type 0: the first column of the next row says that the
    // sequence is over.
    gEftShotFxSegs[0][1] = kOneRing;
    gEftShotFxSegs[0][5] = kLines;
    gEftShotFxSegs[1][0] = kNoMore;
    EftShotFx_Start(0, 0);
    Port_Srand(1);
    frame();
    const u64 last = gPortRandNext;
    Port_Srand(1);
    // One number and then three for each line: 1 + 3 * 250 = 751. If lines without room drew
    // nothing, it would be 1 + 3 * 200 = 601.
    for (i32 i = 0; i < 1 + 3 * kLines; i++)
        Port_Rand();
    EXPECT_EQ(gPortRandNext, last);
}

TEST_F(Lines, EndAfterHoldAndFade)
{
    struct Case {
        const Kind &kind;
        i32 hold, fade, frames;
    };
    // The sum is hold + fade and a frame or two for the end itself: 5 + 10 + 1 = 16 for links.
    constexpr Case kCases[] = {{kLinks, 0, 10, 11}, {kLinks, 5, 10, 16}, {kRings, 5, 10, 17}, {kLightning, 0, 10, 11}};
    for (const Case &c : kCases) {
        look<u8>(c.kind);
        request.hold = c.hold;
        request.fade = c.fade;
        BtlTask *emitter = c.kind.create(&request);
        frames(2);
        EftEmitter_Stop(emitter);
        // Stopping twice must neither begin the hold anew nor skip it.
        EftEmitter_Stop(emitter);
        EXPECT_NEAR(framesUntilEnd(emitter), c.frames, 1) << &c - kCases;
    }
}

TEST_F(Lines, OfLightningFadeWhenItsHoldIsCutShort)
{
    LightningDef *definition = look<LightningDef>(kLightning);
    definition->life = inSeconds(200);
    // The request has no fade, so the lines fade as in the last part of their life: 0.05 of 200
    // frames are 10, and one more ends them.
    definition->fadeOutFrom = 0.95_r;
    request.hold = 100;
    BtlTask *lightning = EftZap_Create(&request);
    frames(5);
    EftEmitter_Stop(lightning);
    frames(2);
    EftEmitter_SetHold(lightning, 0);
    // The hold of 100 frames has hardly begun. Setting it to 0 and stopping again has to start the
    // fade now.
    EftEmitter_Stop(lightning);
    EXPECT_NEAR(framesUntilEnd(lightning), 11, 1);
}

TEST_F(Lines, AndLinksGlowLowForTwoFrames)
{
    look<LinkDef>(kLinks)->flags2 |= LinkDef::kGlows;
    // Links and lightning stay at 0 for a second frame, so their pulse repeats after 5 frames.
    // Rings turn at once and repeat after 4.
    EXPECT_EQ(watchGlow<Link>(kLinks), "1210012");
    look<RingDef>(kRings)->flags2 |= RingDef::kGlows;
    EXPECT_EQ(watchGlow<RingSquare>(kRings), "1210121");
    look<LightningDef>(kLightning)->flags |= LightningDef::kGlows;
    EXPECT_EQ(watchGlow<LightningLine>(kLightning), "1210012");
}

TEST_F(Lines, ARibbonThatIsStoppedBeforeItBeginsIsSeenToFade)
{
    look<u8>(kRibbons);
    request.delay = 5;
    BtlTask *ribbon = EftRibbon_Create(&request);
    // The delay of 5 frames is not over yet. The stop must not cancel the ribbon: two frames after
    // the delay it has to be visible.
    EftEmitter_Stop(ribbon);
    frames(7);
    EXPECT_GT(countLight(), 20u);
    EXPECT_LT(framesUntilEnd(ribbon), 60);
}

// Without a period they stay as they begin.
TEST_F(Lines, LightRaysNeedNotPulse)
{
    for (const bool isLit : {true, false}) {
        auto *definition = look<LightRaysDef>(kLightRays);
        definition->flags = LightRaysDef::kPulses;
        // Start and end are equal, so the rays look the same wherever in the pulse they are. All
        // ones show them and all zeros hide them.
        for (LightRayDef &ray : definition->rays)
            ray.pulseStart = ray.pulseEnd = isLit ? Vec3{1.0_r, 1.0_r, 1.0_r} : Vec3{};
        BtlTask *rays = EftRays_Create(&request);
        frames(2);
        EXPECT_EQ(countLight() > 0, isLit);
        // Rays left from the lit round would spoil the count of the dark one.
        EftEmitter_Kill(rays);
        frames(2);
    }
}

TEST_F(Lines, ShineWhileTheyLiveAndEndByThemselves)
{
    for (const i32 fade : {0, 5}) {
        for (const Kind *kind : {&kLinks, &kRings, &kStrands, &kLightning}) {
            look<u8>(*kind);
            // Half a second is 15 frames. After 10 of them the effect must still shine, and about
            // 5 remain, with its fade on top.
            request.life = 0.5_r;
            request.fade = fade;
            const BtlTask *emitter = kind->create(&request);
            frames(10);
            EXPECT_GT(countLight(), 5u) << kind->create;
            const i32 left = framesUntilEnd(emitter);
            EXPECT_GT(left, 4);
            EXPECT_LT(left, 60) << kind->create;
            frame();
            EXPECT_EQ(countLight(), 0u);
        }
    }
}

TEST_F(Lines, RaysFlickerAndFade)
{
    const Vec4 point = {50.0_r, -15.0_r, 0.0_r, 1.0_r};
    BtlTask *rays = EftRay_StartHit(0, &point, 0, 5, 0.5_r);
    frame();
    EXPECT_GT(countLight(), 100u);
    // Half a second is 15 frames, and 5 more make 20. So the rays are alive at frame 14 and gone
    // at frame 22.
    frames(13);
    EXPECT_TRUE(EftRay_IsAlive(rays));
    frames(8);
    EXPECT_FALSE(EftRay_IsAlive(rays));
    EXPECT_EQ(countLight(), 0u);
}

TEST_F(Lines, RaysWithoutAnEndWaitForTheirOwner)
{
    // Hides the fixture's request, since rays are created from a record of another type. It sets
    // no life, so only EftRay_Kill() ends them.
    EftRayCreateRec request{};
    request.rays = 1000;
    request.alpha = 100;
    request.length = 10.0_r;
    request.mode = EftRayCreateRec::kFlickers;
    request.fadeOut = 3;
    BtlTask *rays = EftRay_Create(&request);
    frames(100);
    EXPECT_TRUE(EftRay_IsAlive(rays));
    EftRay_Kill(rays);
    // A kill starts the fade of 3 frames. The task is still alive after these and ends shortly
    // afterwards.
    frames(3);
    EXPECT_TRUE(EftRay_IsAlive(rays));
    frames(2);
    EXPECT_FALSE(EftRay_IsAlive(rays));
}

TEST_F(Lines, StreaksPassUntilTheyAreStopped)
{
    EXPECT_EQ(EftStreak_Start(0, 10, 0, 0.0_r), nullptr);
    BtlTask *streaks[3];
    for (BtlTask *&streak : streaks)
        streak = EftStreak_Start(0, 0, 8, 0.5_r);
    // Three streaks are the most at a time. A stopped one keeps its place until it has faded,
    // which is why the start at the end of the test succeeds only after more frames.
    EXPECT_EQ(EftStreak_Start(0, 0, 0, 0.0_r), nullptr);
    frames(30);
    EXPECT_GT(countLight(), 1000u);
    for (BtlTask *streak : streaks)
        EftStreak_Stop(streak);
    frames(13);
    EXPECT_EQ(countLight(), 0u);
    EXPECT_NE(EftStreak_Start(0, 0, 0, 0.0_r), nullptr);
}

// They are black, so they need a light behind them.
TEST_F(Lines, AFighterWhoVanishesLeavesDarkLines)
{
    lookFrom({0, -12, -50}, {0, -8, 0});
    look<u8>(kBalls);
    request.position = {0.0_r, -8.0_r, 20.0_r, 1.0_r};
    request.size = 4.0_r;
    EftBill_Create(&request);
    // The ball alone, as the measure for all types. The comparisons below are exact, so nothing
    // else in the picture may change.
    const u64 light = sumLightAfter(1);
    for (const i32 type : {0, 1, 2, 3}) {
        EftShotFx_Start(0, type);
        // Pausing comes right after the start, before any frame has run. Five paused frames must
        // leave the picture as it was, so the effect may not advance.
        Battle_GetWork()->flags |= BattleWork::kPaused;
        EXPECT_EQ(sumLightAfter(5), light);
        Battle_GetWork()->flags &= ~BattleWork::kPaused;
        EXPECT_LT(sumLightAfter(4), light) << type;
        EXPECT_EQ(sumLightAfter(10), light) << type;
    }
}

} // namespace
