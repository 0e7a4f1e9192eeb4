/*
 * Runs emitters of particles and quads, sparks of blows and dust on the ground frame by frame, and
 * checks what they leave in their lists, in the random sources and in the picture. The fixture
 * builds one request and a definition for each of the two emitters. A test changes these in place,
 * creates the task and then runs frames, since pieces appear only when a frame has run. Impacts
 * and dust are started by calls of their own and are found again by walking the tree of tasks.
 * Several tests fill a pool twice or compare counts before and after, to show that everything
 * taken is given back.
 */
#include "effects/particles/particle.h"

#include "battle/scene.h"
#include "effects/dust/dust.h"
#include "effects/ground_dust.h"
#include "effects/impacts.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "effects/particles/quad.h"
#include "effects/textures.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "tests/effects/shots/shot_scene.h"

namespace {

class Particles : public ShotScene {
protected:
    Particles()
    {
        BtlScene_Init(kLayerEffects | kLayerShots);
        request_ = EftKind_New<EftEmitterReq>();
        definition_ = EftKind_New<PtclDef>();
        quads_ = EftKind_New<QuadDef>();
        request_->direction = {0.0_r, 0.0_r, 1.0_r, 1.0_r};
        request_->size = 1.0_r;
        request_->textures = EftKind_New<EftTexSet<16>>();
        request_->colours = EftKind_New<u8>(300);
        // One particle per burst, with a life of ten seconds that outlasts most tests. Tests that
        // need an end set a shorter life.
        definition_->count[2] = 1;
        definition_->life[2] = 10.0_r;
    }

    // Both kinds of emitter share the one request, so its definition is set anew before each
    // creation.
    BtlTask *emitParticles()
    {
        request_->definition = reinterpret_cast<u8 *>(definition_);
        return EftPtcl_Create(request_);
    }

    BtlTask *emitQuads()
    {
        request_->definition = reinterpret_cast<u8 *>(quads_);
        return EftQuad_Create(request_);
    }

    static const List &particlesOf(const BtlTask *task)
    {
        return static_cast<PtclEmitter *>(task->work.get())->particles;
    }
    // Needs a particle in the list, so a frame has to run before the call.
    static const Particle &firstOf(const BtlTask *task)
    {
        return *static_cast<const Particle *>(particlesOf(task).head.get());
    }

    // Frames until an effect has ended.
    static i32 framesUntilEnd(const BtlTask *task)
    {
        // A limit, so that an effect that doesn't end gives a wrong count and not an endless loop.
        constexpr i32 kMost = 500;
        i32 count = 0;
        for (; EftEmitter_IsAlive(task) && count < kMost; count++)
            frame();
        return count;
    }

    EftEmitterReq *request_;
    PtclDef *definition_;
    QuadDef *quads_;
};

// For the times of definitions, which are in seconds. The hold and fade of a request and the
// interval of quads are whole frames.
Real inSeconds(i32 frames)
{
    return Real(frames) / 30.0_r;
}

// Visits a list of tasks with all that lies under them.
template <class Visit>
void forEachTask(const BtlTaskList *list, const Visit &visit)
{
    // A missing list counts as an empty one, which also ends the recursion at tasks without
    // children. A task is visited before those under it.
    for (const BtlTask *task = list ? list->head.get() : nullptr; task; task = task->next) {
        visit(task);
        forEachTask(task->children, visit);
    }
}

i32 countTasks()
{
    i32 count = 0;
    forEachTask(BtlTaskList_GetRoot(), [&](const BtlTask *) { count++; });
    return count;
}

// The newest dust.
const Dust *findDust()
{
    const Dust *dust = nullptr;
    forEachTask(BtlTaskList_GetRoot(), [&](const BtlTask *task) {
        // The manager stays when its dust has ended, so its list may be empty. Then the result is
        // null, which the tests take as no dust.
        if (task->taskClass == &gEftGndDustMgrClass && task->children->tail)
            dust = static_cast<const Dust *>(task->children->tail->work.get());
    });
    return dust;
}

TEST_F(Particles, ComeAtTheirInterval)
{
    definition_->interval[2] = inSeconds(2);
    const BtlTask *emitter = emitParticles();
    std::vector<i32> counts;
    for (i32 i = 0; i < 8; i++) {
        frame();
        counts.push_back(particlesOf(emitter).count);
    }
    // An interval of 2 frames puts 3 frames between bursts: they come in frames 1, 4 and 7.
    EXPECT_EQ(counts, (std::vector<i32>{1, 1, 1, 2, 2, 2, 3, 3}));
}

// 500 for all emitters together, and none is lost.
TEST_F(Particles, ShareAPool)
{
    definition_->count[2] = 300;
    // Ten seconds between bursts, so each emitter asks just once. Together they want 600: the
    // first gets its 300 and the second the 200 that are left.
    definition_->interval[2] = 10.0_r;
    // The second round gets the same counts only if the killed emitters have returned all their
    // particles.
    for (i32 round = 0; round < 2; round++) {
        BtlTask *first = emitParticles(), *second = emitParticles();
        frame();
        EXPECT_EQ(particlesOf(first).count, 300);
        EXPECT_EQ(particlesOf(second).count, 200);
        EftEmitter_Kill(first);
        EftEmitter_Kill(second);
        frames(3);
        EXPECT_FALSE(EftEmitter_IsAlive(first));
    }
}

TEST_F(Particles, AnIntervalOfNothingEnds)
{
    // The interval is left unset, so bursts follow each other without any time passing. When they
    // are empty too, nothing would ever use up the pool, and the frame still has to return.
    definition_->count[2] = 0;
    const BtlTask *empty = emitParticles();
    frame();
    EXPECT_EQ(particlesOf(empty).count, 0);
    definition_->count[2] = 1;
    frame();
    // With one particle per burst the same frame goes on until the pool of 500 is used up.
    EXPECT_EQ(particlesOf(empty).count, 500);
}

TEST_F(Particles, FollowTheirEmitterUnlessTheyStay)
{
    constexpr Vec4 kThere = {30.0_r, 0.0_r, 0.0_r, 1.0_r};

    // One burst per emitter, so the particle that is looked at was born before the emitter moved.
    definition_->interval[2] = 10.0_r;
    for (const i32 stays : {0, 1}) {
        request_->staysAtOrigin = stays;
        BtlTask *emitter = emitParticles();
        frame();
        EftEmitter_SetPos(emitter, &kThere);
        frame();
        EXPECT_EQ(float(firstOf(emitter).position.x), stays ? 0 : 30);
    }
}

TEST_F(Particles, FlyAlongTheDirectionAndBack)
{
    definition_->interval[2] = 10.0_r;
    definition_->life[2] = inSeconds(10);
    definition_->middle[2] = 0.5_r;
    // The same speed at all three points of the curve, so each frame is a step of 2.
    definition_->speed[2] = {2.0_r, 2.0_r, 2.0_r};
    request_->direction = {1.0_r, 0.0_r, 0.0_r, 1.0_r};
    for (const i32 fliesBack : {0, 1}) {
        definition_->fliesBack = static_cast<u8>(fliesBack);
        const BtlTask *emitter = emitParticles();
        frame();
        // Flying back begins at the far end, 9 * 2 = 18 away. One step towards the emitter leaves
        // 16, where the way out would be at 2.
        EXPECT_NEAR(float(firstOf(emitter).position.x), fliesBack ? 9 * 2 - 2 : 2, 0.01);
    }
}

TEST_F(Particles, EndAsTheyAreAsked)
{
    struct Case {
        i32 hold, fade, frames;
    };
    // Without a fade the last particle ends the emitter: it lives 10 frames.
    constexpr Case kCases[] = {{0, 5, 5}, {3, 5, 8}, {0, 0, 11}};
    definition_->life[2] = inSeconds(10);
    // No second burst comes within the test, so in the case without a fade only the first particle
    // keeps the emitter alive.
    definition_->interval[2] = 10.0_r;
    for (const Case &c : kCases) {
        request_->hold = c.hold;
        request_->fade = c.fade;
        BtlTask *emitter = emitParticles();
        frame();
        EftEmitter_Stop(emitter);
        EXPECT_NEAR(framesUntilEnd(emitter), c.frames, 1) << &c - kCases;
    }
}

TEST_F(Particles, QuadsEndAfterDelayAndFade)
{
    quads_->interval[2] = quads_->count[2] = 1;
    quads_->life[2] = 10.0_r;
    request_->hold = 2;
    request_->fade = 3;
    BtlTask *emitter = emitQuads();
    frame();
    EftEmitter_Stop(emitter);
    frames(6);
    const auto &work = *static_cast<const QuadEmitter *>(emitter->work.get());
    // One quad came in each of the 7 frames, so the emitter went on during its hold of 2 and its
    // fade of 3. It ends only in the frame after these.
    EXPECT_EQ(work.pieces.count, 7);
    EXPECT_FALSE(work.flags & QuadEmitter::kEnds);
    frame();
    EXPECT_TRUE(work.flags & QuadEmitter::kEnds || !EftEmitter_IsAlive(emitter));
}

TEST_F(Particles, NoQuadIsLostWhoseLifeWouldBeNothing)
{
    constexpr i32 kCount = 50;

    quads_->interval[2] = 200;
    quads_->count[2] = kCount;
    // The sum of life and extra lies between -10 and 10 seconds, so many of the 50 would have no
    // life at all. They must all be in the list after the frame nonetheless.
    quads_->life[2] = -10.0_r;
    quads_->extraLife[2] = 20.0_r;
    const BtlTask *emitter = emitQuads();
    frame();
    EXPECT_EQ(static_cast<const QuadEmitter *>(emitter->work.get())->pieces.count, kCount);
}

// After where it flies, the page of its sheet, and the three parts of the colour that it will have.
TEST_F(Particles, AQuadsAlphaIsItsSixthRandomNumber)
{
    constexpr Vec4 kOne = {1.0_r, 1.0_r, 1.0_r, 1.0_r};

    quads_->interval[2] = quads_->count[2] = 1;
    quads_->life[2] = 10.0_r;
    auto *colours = reinterpret_cast<QuadColours *>(request_->colours.get());
    colours->startSpread[2].w = 1.0_r;
    colours->endSpread[2] = kOne;
    const BtlTask *emitter = emitQuads();
    // Seeded after the creation, so the count begins with the birth of the quad.
    Vu0R_Init(&gPortVu0R, 1);
    frame();
    const Real last = gPortVu0R;
    Vu0R_Init(&gPortVu0R, 1);
    for (i32 i = 0; i < 5; i++)
        Rand_FloatRange(0.0_r, 1.0_r);
    const auto &quads = static_cast<const QuadEmitter *>(emitter->work.get())->pieces;
    EXPECT_EQ(static_cast<const Quad *>(quads.head.get())->startColour.w, Rand_FloatRange(0.0_r, 1.0_r));
    // The comparison above has drawn the sixth number. Equal states now mean that the quad drew
    // nothing after it, although the end colour has a spread for its alpha too.
    EXPECT_EQ(gPortVu0R, last);
}

// They are at their smallest for two frames.
TEST_F(Particles, QuadsPulse)
{
    quads_->interval[2] = quads_->count[2] = 1;
    quads_->life[2] = 10.0_r;
    quads_->flags = QuadDef::kPulses;
    quads_->pulsePeriod[2] = inSeconds(2);
    const BtlTask *emitter = emitQuads();
    std::string seen;
    for (i32 i = 0; i < 7; i++) {
        frame();
        const auto &work = *static_cast<const QuadEmitter *>(emitter->work.get());
        seen += std::to_string(static_cast<i32>(static_cast<const Quad *>(work.pieces.head.get())->pulse.frame));
    }
    // One digit per frame: up to 2, back to 0, and a second frame at 0 before it rises again. The
    // whole pulse repeats after 5 frames.
    EXPECT_EQ(seen, "1210012");
}

// There is room for 30 impacts: each has to end. The sample has a look for every kind.
TEST_F(Particles, EveryBlowSparks)
{
    constexpr i32 kHits = 17, kBlasts = 13;

    EftImpactReq request{{50.0_r, -10.0_r, 0.0_r, 1.0_r}, {1.0_r, 0.0_r, 0.0_r, 1.0_r}, 0, 0, 0};
    const i32 before = countTasks();
    // Sixty blows are twice the room, so impacts that never ended would leave none for the second
    // half.
    for (i32 blow = 0; blow < 2 * (kHits + kBlasts); blow++) {
        const i32 others = countTasks(), look = blow % (kHits + kBlasts);
        // The first 17 looks are hits of sets 0 to 16, the other 13 are blasts of sets 0 to 12.
        // Look 20, for example, is a blast of set 3.
        request.set = look % kHits;
        if (look < kHits)
            EftImpact_SpawnHit(&request);
        else
            EftImpact_SpawnBlast(&request, 1.0_r, 0.0_r);
        frame();
        EXPECT_GT(countTasks(), others + 1) << blow; // itself and its emitters
        frames(30);
    }
    frames(60);
    // Managers are in both counts, so only what the blows added has to be gone.
    EXPECT_EQ(countTasks(), before);
}

TEST_F(Particles, DustOfALandingSettles)
{
    constexpr Vec4 kGround = {0.0_r, 0.0_r, 0.0_r, 1.0_r};

    EXPECT_EQ(findDust(), nullptr);
    EftGndDust_SpawnLanding(0, &kGround, &kGround, 1.0_r);
    frame();
    ASSERT_NE(findDust(), nullptr);
    EXPECT_EQ(findDust()->pieces.count, 12);
    frames(60);
    EXPECT_EQ(findDust(), nullptr);
}

TEST_F(Particles, ASlideLeavesItsDustBehind)
{
    EftGndDust_SetSlide(0, 0, 1.0_r);
    frames(11);
    // The tail is the newest piece. It is fetched anew each time, since pieces come and go between
    // frames.
    const auto getPiece = [] { return static_cast<const DustPiece *>(findDust()->pieces.tail.get()); };
    EXPECT_EQ(findDust()->pieces.count, 1 + 2 * 2);
    place(0, 40);
    frame();
    // While the slide lasts, the newest piece follows the fighter.
    EXPECT_EQ(float(getPiece()->followed.x), 40);
    EftGndDust_SetSlide(0, 1, 1.0_r);
    frame();
    place(0, 80);
    frame();
    // The slide ended at 40, so the fighter's move to 80 must not take the dust along. The margin
    // leaves room for the piece's own drift.
    EXPECT_NEAR(float(getPiece()->now.position.x), 40, 15);
    frames(30);
    // The dust of a slide stays without pieces, whereas that of a landing goes away altogether.
    EXPECT_EQ(findDust()->pieces.count, 0);
}

// The fight draws from the same numbers.
TEST_F(Particles, APieceOfDustDrawsForItsSpeedAndForItsSpin)
{
    Vu0R_Init(&gPortVu0R, 1);
    Rand_Float01();
    Rand_Float01();
    const u32 expected = gPortVu0R.bits();
    Vu0R_Init(&gPortVu0R, 1);
    // No frame runs here: the piece is made within the call, and so are its two draws.
    EftGndDust_SetSlide(0, 1, 1.0_r);
    EXPECT_EQ(gPortVu0R.bits(), expected);
}

TEST_F(Particles, BlowsAndLandingsAreSeen)
{
    const EftImpactReq blow{{50.0_r, -15.0_r, 0.0_r, 1.0_r}, {1.0_r, 0.0_r, 0.0_r, 1.0_r}, 2, 0, 0};
    const Vec4 ground = {50.0_r, 0.0_r, 0.0_r, 1.0_r};

    frame();
    // The empty scene is dark, so the light counted below comes from the effects alone.
    EXPECT_EQ(countLitPixels(draw()), 0u);
    EftImpact_SpawnHit(&blow);
    frames(3);
    EXPECT_GT(countLitPixels(draw()), 50u);
    frames(60);
    EXPECT_EQ(countLitPixels(draw()), 0u);
    EftGndDust_SpawnLanding(0, &ground, &ground, 1.0_r);
    frames(8);
    EXPECT_GT(countLitPixels(draw()), 5000u);
}

} // namespace
