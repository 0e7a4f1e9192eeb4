/*
 * Fires, throws and charges a fighter's ki effects in whole frames of a scene, then reads the hit
 * records, the fighter's effect lists and the lit pixels of the picture. A test that needs other
 * models or effects puts them into the fighter's files before begin initialises the layers.
 * Contacts are mostly simulated by setting bits in a task's tag, and the following frames show how
 * the effect answers. An effect can stay in its list after its hit record has gone, so the two are
 * checked separately.
 */
#include "effects/fighter/ki_blasts.h"

#include "actions/ki_blasts.h"
#include "battle/fighter.h"
#include "battle/fighter/flags.h"
#include "battle/scene.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "effects/fighter/body.h"
#include "effects/fighter/charge.h"
#include "effects/fighter/discs/disc.h"
#include "effects/fighter/kinds.h"
#include "effects/hits.h"
#include "effects/impacts.h"
#include "effects/ki_request.h"
#include "objects/table.h"
#include "tests/disc/archive.h"
#include "tests/disc/emitter_set.h"
#include "tests/disc/model.h"
#include "tests/disc/texture.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/sys/game_data.h"

namespace {

constexpr i32 kRightHand = 11;

class KiEffects : public ShotScene {
protected:
    // Called by each test instead of a constructor, so that the fighters' files can be replaced
    // first.
    static void begin() { BtlScene_Init(kLayerEffects | kLayerShots | kLayerCharacters); }

    static EftKiReq request()
    {
        // Everything starts at zero, so the owner is fighter 0 and the type the first one. The
        // blast flies along x at 10 units a frame for up to 60 frames.
        EftKiReq request{};
        request.direction = {1.0_r, 0.0_r, 0.0_r, 0.0_r};
        request.node = kRightHand;
        request.zone = static_cast<i16>(BtlObj_Get(0)->zone);
        request.frames = 60;
        request.speed = 10.0_r;
        request.size = 1.0_r;
        request.hits = 1;
        return request;
    }

    // He throws models of one kind, a ball each.
    static void giveModels(BtlKiBlastRecord::Type type)
    {
        // These numbers count from one, so the ball goes to index 2 and its textures to index 11.
        // The entries between them stay empty.
        constexpr i32 kModel = 3, kTextures = 12;
        BtlObj *object = BtlObj_Get(0);
        // Every record gets the same type, so it doesn't matter which of them a request picks.
        for (i32 i = 0; i < BtlKiBlastRecord::kCount; i++)
            const_cast<BtlKiBlastRecord &>(object->files.kiBlasts[i]).type = static_cast<i8>(type);
        std::vector<Bytes> model(kTextures);
        model[kModel - 1] = ModelWriter().ball(0, {0, 0, 0}, 1).write();
        model[kTextures - 1] = writeModelTextures({Canvas(64, 64)}, {});
        const Bytes pieces = TextureSet().add(Canvas(64, 64, {255, 255, 255})).write();
        const Bytes pack = writeArchive({writeArchive(model), pieces});
        object->files.effectPack = static_cast<u8 *>(loadSample(writeArchive({{}, {}, pack, pack})));
    }

    static i32 count(EftCharKind kind)
    {
        i32 effects = 0;
        // Walks the list of fighter 0. What fighter 1 has started isn't counted.
        for (const BtlTask *task = EftChar_GetList(0, kind)->head; task; task = task->next)
            effects++;
        return effects;
    }

    static BtlTask *first(EftCharKind kind) { return EftChar_GetList(0, kind)->head; }

    // Gives the first record, or null if nothing can hit at the moment. Ask again after each
    // frame, as the records are filled anew.
    static const EftHitRec *hit()
    {
        const EftHitList *list = EftHit_GetList();
        return list->count ? &list->records[0] : nullptr;
    }
};

TEST_F(KiEffects, OneFliesToTheOpponentAndHurtsHim)
{
    begin();
    const i32 health = BtlCharApi_GetHp(1);
    const EftKiReq blast = request();
    EftKiBlast_Fire(&blast);
    frame();
    Vec4 hand;
    BtlCharApi_GetNodePos(0, kRightHand, &hand);
    ASSERT_TRUE(hit());
    EXPECT_EQ(hit()->position.x, hand.x); // it leaves the hand in its second frame
    frame();
    EXPECT_EQ(hit()->position.x, hand.x + 10.0_r);
    i32 flight = 0;
    // A blast that misses would keep its record for most of its 60 frames and fail the check of
    // the flight below. Nine frames of 10 units are about 90, the way left to the opponent.
    while (hit() && flight < 60) {
        frame();
        flight++;
    }
    EXPECT_NEAR(flight, 9, 2);
    EXPECT_LT(BtlCharApi_GetHp(1), health);
    // The task stays in the list for some frames after its hit, so the list is checked later than
    // the health.
    frames(12);
    EXPECT_EQ(count(kKindKiBlast), 0);
}

TEST_F(KiEffects, OneCanBeReflectedAgainAndAgainButDeflectedOnlyOnce)
{
    begin();
    EftKiReq blast = request();
    // At one unit a frame it covers at most 20 before the first turn and can't reach the opponent
    // by itself.
    blast.speed = 1.0_r;
    EftKiBlast_Fire(&blast);
    frames(20);
    struct Turn {
        u32 contact;
        i32 owner; // then
    };
    // Two reflections hand the blast to fighter 1 and back to 0, and the deflection gives it to 1.
    // The last reflection changes nothing, so the owner stays 1.
    for (const Turn &turn :
         {Turn{kContactReflected, 1}, {kContactReflected, 0}, {kContactDeflected, 1}, {kContactReflected, 1}}) {
        // The blast stays in the list of fighter 0, who fired it, even while its hit record names
        // the other one as owner.
        BtlTask *task = first(kKindKiBlast);
        ASSERT_TRUE(task);
        task->tag |= turn.contact;
        // Each turn begins at the same place, whatever way the blast went in the turn before.
        task->position = {50.0_r, -15.0_r, 0.0_r, 1.0_r};
        frames(2);
        ASSERT_TRUE(hit());
        EXPECT_EQ(hit()->owner, turn.owner);
    }
}

TEST_F(KiEffects, NoneComesOutOfAListOfOtherThings)
{
    giveModels(BtlKiBlastRecord::kObject);
    begin();
    const EftKiReq blast = request();
    EftKiBlast_Fire(&blast);
    // Checked without running a frame: the request is refused at once, not made and then dropped.
    EXPECT_EQ(count(kKindKiBlast), 0);
}

TEST_F(KiEffects, NoObjectsOrBombsComeOutOfAListOfBlasts)
{
    begin();
    const EftKiReq thrown = request();
    EftKiObj_Create(&thrown);
    EftKiBomb_Fire(&thrown);
    // Thrown objects are listed with the blasts and bombs with the charged ones, so these are the
    // lists in which a wrongly made one would turn up.
    EXPECT_EQ(count(kKindKiBlast), 0);
    EXPECT_EQ(count(kKindChargedKiBlast), 0);
}

TEST_F(KiEffects, AnObjectBreaksWhereItHits)
{
    constexpr i32 kPieceFrames = 15;
    giveModels(BtlKiBlastRecord::kObject);
    begin();
    const EftKiReq object = request();
    EftKiObj_Create(&object);
    frames(2);
    ASSERT_TRUE(hit());
    // The contact ends the hit, but the task lives on for its pieces. It is still listed after 16
    // frames and gone after the 17th.
    first(kKindKiBlast)->tag |= kContactGuard;
    frames(kPieceFrames + 1);
    EXPECT_EQ(count(kKindKiBlast), 1);
    EXPECT_FALSE(hit());
    frame();
    EXPECT_EQ(count(kKindKiBlast), 0);
}

TEST_F(KiEffects, InTeamBattlesAnObjectStandsStillOnlyWithItsThrower)
{
    const struct {
        i32 isTeamBattle, frozen;
        bool flies;
    } cases[] = {{0, 0, false}, {0, 1, false}, {1, 0, false}, {1, 1, true}};
    giveModels(BtlKiBlastRecord::kObject);
    begin();
    const EftKiReq object = request();
    EftKiObj_Create(&object);
    // The same object goes through all four rows. Where it stands still it has no hit record, and
    // the last row proves that it was held and not ended.
    for (const auto &[isTeamBattle, frozen, flies] : cases) {
        sTagLocal = isTeamBattle;
        BtlChar_Get(frozen)->freezeFrames = 1;
        frame();
        EXPECT_EQ(hit() != nullptr, flies) << isTeamBattle << frozen;
        // Thawed again, so that the next row has one frozen fighter and not two.
        BtlChar_Get(frozen)->freezeFrames = 0;
    }
}

// Also while the fight stands still, and whatever else is drawn then.
TEST_F(KiEffects, PiecesOfAnObjectKeepTheirPicture)
{
    giveModels(BtlKiBlastRecord::kObject);
    begin();
    const EftKiReq object = request();
    EftKiObj_Create(&object);
    const EftImpactReq blow{{50.0_r, -15.0_r, 0.0_r, 1.0_r}, {1.0_r, 0.0_r, 0.0_r, 1.0_r}, 2, 0, 0};
    // The blow draws its own effect at the place where the object is about to break, so the pieces
    // have to select their texture themselves.
    EftImpact_SpawnHit(&blow);
    frames(2);
    first(kKindKiBlast)->tag |= kContactGuard;
    frames(3);
    const Screenshot moving = draw();
    EXPECT_GT(countLitPixels(moving), 100u);
    Battle_GetWork()->flags |= BattleWork::kPaused;
    frame();
    // The pieces are drawn again in the paused frame and must look exactly as before. A texture
    // left over from something else would show here.
    EXPECT_EQ(draw().difference(moving, 0), 0);
}

TEST_F(KiEffects, BombsBounceComeToRestAndExplode)
{
    giveModels(BtlKiBlastRecord::kBomb);
    begin();
    EftKiReq bomb = request();
    bomb.direction = {-1.0_r, 0.0_r, 0.0_r, 0.0_r}; // away from him
    bomb.speed = 4.0_r;
    bomb.frames = 20;
    EftKiBomb_Fire(&bomb);
    // A single request makes two bombs.
    EXPECT_EQ(count(kKindChargedKiBlast), 2);
    i32 alive = 0;
    float widest = 0;
    // Runs until both bombs have left the list. The limit of 400 keeps a bomb that never ends from
    // hanging the test, and the check against 300 then fails.
    while (count(kKindChargedKiBlast) && alive < 400) {
        frame();
        alive++;
        if (hit())
            widest = std::max(widest, float(EftHit_GetRadius(hit())));
    }
    EXPECT_EQ(widest, 28);
    // It lives longer than 35 frames, so the 20 of the request can't be its whole life.
    EXPECT_GT(alive, 20 + 15);
    EXPECT_LT(alive, 300); // before its life is over
}

TEST_F(KiEffects, ADiscIsHeldThrownAndFadesAway)
{
    begin();
    BtlChar *fighter = BtlChar_Get(0);
    BtlChar_SetFlag(fighter, kFlagChargesBlast);
    const EftHeldReq held{{1.0_r, 0.0_r, 0.0_r, 0.0_r}, 0, kRightHand, 0, 1.0_r};
    EftKiReq disc = request();
    // Thrown slowly and away from the opponent, so that its own frames end it and not a contact.
    disc.direction = {-1.0_r, 0.0_r, 0.0_r, 0.0_r};
    disc.frames = 45;
    disc.speed = 1.0_r;
    EftDisc_Throw(&disc); // none is held yet: a new one flies at once
    frame();
    ASSERT_TRUE(hit());
    EXPECT_EQ(hit()->blast->frames, 45);

    EftDisc_SpawnHeld(&held, 0);
    frames(10);
    // The one record is that of the disc already flying. A held disc can't hit yet.
    EXPECT_EQ(EftHit_GetList()->count, 1);
    disc.frames = 30;
    // Now a disc is held, so this call releases it.
    EftDisc_Throw(&disc);
    frame();
    ASSERT_EQ(EftHit_GetList()->count, 2);
    EXPECT_EQ(EftHit_GetList()->records[1].blast->frames, 30); // each has its own
    // The second disc was asked for 30 frames: it still hits in its 29th and is gone in the 30th.
    // The first is then in its 41st of 45 and remains.
    frames(28);
    EXPECT_EQ(EftHit_GetList()->count, 2);
    frame();
    EXPECT_EQ(EftHit_GetList()->count, 1);
}

// A square disc, whose picture has a palette for each colour.
static void giveLook(DiscLook *look)
{
    constexpr Vec4 kFull = {128.0_r, 128.0_r, 128.0_r, 128.0_r};
    // Offset of the triangles, behind the header and one group. The vertices follow after both
    // triangles, which is the last number in the header.
    constexpr u32 kTriangles = sizeof(EftMeshModel) + sizeof(EftMeshModel::Group);
    constexpr EftMeshModel::Triangle kSquare[] = {{{0, 1, 2}, 0}, {{1, 2, 3}, 0}};

    const Canvas white(64, 64, {255, 255, 255});
    TextureSet textures;
    textures.add(writeSmallTexture(white));
    // One picture with two palettes that turn every colour into red or into green, so the palette
    // chosen decides what is seen.
    for (const Colour colour : {Colour{255, 0, 0}, Colour{0, 255, 0}})
        textures.add(writeSmallPalette(white, [=](Colour) { return colour; }));
    Bytes mesh;
    mesh.u32s({0, 1, kTriangles, kTriangles + u32{sizeof kSquare}}).put(EftMeshModel::Group{2, 0, 0, 0}).put(kSquare);
    // Gives the corners (-3, -3), (-3, 3), (3, -3) and (3, 3) in y and z. The triangles 0-1-2 and
    // 1-2-3 share the diagonal from 1 to 2 and fill the square.
    for (const Real y : {-3.0_r, 3.0_r})
        for (const Real z : {-3.0_r, 3.0_r})
            mesh.put(EftMeshModel::Vertex{{0.0_r, y, z, 1.0_r}, kFull, {0.5_r, 0.5_r, 1.0_r, 0.0_r}});
    EftTexSet_Load(&look->textures, static_cast<u8 *>(loadSample(textures.write())));
    EftMesh_Init(&look->mesh, static_cast<u8 *>(loadSample(mesh)));
    EftMesh_SetTex(&look->mesh, look->textures.entries);
}

TEST_F(KiEffects, EachDiscHasItsOwnColour)
{
    constexpr i32 kColours[] = {2, 4}; // by fighter

    begin();
    // Set after begin and before any disc is spawned. The mesh takes its textures from the set
    // loaded just before it.
    giveLook(&gEftDisc->thrown);
    frame();
    for (const i32 fighter : {0, 1}) {
        BtlChar_SetFlag(BtlChar_Get(fighter), kFlagChargesBlast);
        const EftHeldReq held{{1.0_r, 0.0_r, 0.0_r, 0.0_r}, fighter, kRightHand, kColours[fighter], 1.0_r};
        EftDisc_SpawnHeld(&held, 0);
    }
    frames(10);
    const Screenshot picture = draw();
    u32 red = 0, green = 0;
    for (u32 i = 0; i < Screenshot::kWidth * Screenshot::kHeight; i++) {
        const u32 pixel = picture.at(i % Screenshot::kWidth, i / Screenshot::kWidth);
        // Red is the lowest byte of a pixel and green the next. If both discs used one palette,
        // one of the two counts would stay near zero.
        red += (pixel & 0xFF) > 100;
        green += (pixel >> 8 & 0xFF) > 100;
    }
    EXPECT_GT(red, 50u);
    EXPECT_GT(green, 50u);
}

TEST_F(KiEffects, KiShines)
{
    begin();
    frame();
    EXPECT_EQ(countLitPixels(draw()), 0u);
    BtlChar_SetFlag(BtlChar_Get(0), kFlagChargesBlast);
    const EftHeldReq held{{1.0_r, 0.0_r, 0.0_r, 0.0_r}, 0, kRightHand, 0, 1.0_r};
    EftBlastCharge_Start(&held);
    frames(2);
    const u32 inHand = countLitPixels(draw());
    EXPECT_GT(inHand, 20u);

    EftKiReq blast = request();
    EftKiBlast_Fire(&blast);
    blast.type = BtlKiBlastRecord::kChargedBall;
    blast.speed = 20.0_r;
    EftKiBlast_Fire(&blast);
    frames(4);
    const u32 inFlight = countLitPixels(draw());
    EXPECT_GT(inFlight, 3 * inHand);

    EftCharge_Start(0);
    frames(2);
    // The charge has to add more light than the glow in the hand did, on top of what is flying.
    EXPECT_GT(countLitPixels(draw()), inFlight + inHand);
}

TEST_F(KiEffects, AFighterDrawsInSixTimesWithBothHands)
{
    constexpr i32 kMost = 6, kAbsorbEntry = 11;
    std::vector<Bytes> effects(kAbsorbEntry);
    // The first entry has one bit for each kind of effect that the pack replaces, here the bit of
    // kKindAbsorb. The emitters stand in the eleventh entry, index 10.
    effects.front() = writeArchive({Bytes().u32s({1 << kKindAbsorb})});
    effects.back() =
        writeArchive(EmitterSet(5).addBall(kAtFire, EftEmitRec::kRidesOnShot, {{255, 255, 255}, 5}).write());
    BtlObj_Get(0)->files.effectPack = static_cast<u8 *>(loadSample(writeArchive(effects)));
    begin();
    EftAbsorb_StartHands(0, 1.0_r);
    frames(3);
    const u32 one = countLitPixels(draw());
    EXPECT_GT(one, 20u);
    // Six more calls after the first make seven, and the list stops at six. Both hands together
    // count as one effect.
    for (i32 i = 1; i <= kMost; i++)
        EftAbsorb_StartHands(0, 1.0_r);
    EXPECT_EQ(count(kKindAbsorb), kMost);
}

TEST_F(KiEffects, AFighterHasOneChargeAtATime)
{
    begin();
    EftCharge_Start(0);
    EftCharge_Start(0);
    EXPECT_EQ(count(kKindCharge), 1);
    frames(3);
    // Stopping lets the charge run out: it is active for nine more frames and gets inactive in the
    // tenth. Then a new one can start.
    EftCharge_Stop(0);
    frames(9);
    EXPECT_TRUE(EftCharge_IsActive(0));
    frame(); // the set's tenth
    EXPECT_FALSE(EftCharge_IsActive(0));
    EftCharge_Start(0);
    EXPECT_EQ(count(kKindCharge), 1);
}

} // namespace
