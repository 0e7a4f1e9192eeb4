/*
 * Checks the table of battle objects from creation to the picture on the screen: ids, what a
 * fighter owns, models that are refused, glow, and the memory given back at the end. Objects are
 * made from a slot's files or from a pack written here. Destroyed ones stay in the table until it
 * is rebuilt, and drawing needs an update and a visibility pass first.
 */
#include "models/draw.h"
#include "objects/model_instance.h"
#include "objects/record_pools.h"
#include "objects/resources.h"
#include "objects/visibility.h"
#include "sys/dma.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "tests/disc/archive.h"
#include "tests/disc/model.h"
#include "tests/models/model_scene.h"
#include "tests/objects/object_scene.h"
#include "tests/sys/game_data.h"
#include "tests/sys/game_picture.h"

namespace {

using Objects = ObjectScene;

TEST_F(Objects, IdsComeBackAfterThoseThatWereNeverTaken)
{
    const BtlResSlot *files = BtlRes_GetSlot(load(2, 0));
    const auto createOther = [files] { return BtlObj_Create(3, files, 1); };
    EXPECT_EQ(createOther(), 0);
    EXPECT_EQ(createOther(), 1);
    EXPECT_EQ(createOther(), 2);
    // Taken with three objects alive. At the end there are three again, so an equal count shows
    // that the destroyed one gave its nodes back.
    const i32 nodes = BtlObjPool_CountFreeNodes();

    EXPECT_EQ(BtlObj_Destroy(1), 1);
    EXPECT_FALSE(BtlObj_Get(1)->isLive); // until the next frame
    BtlObj_RebuildTable();
    EXPECT_EQ(BtlObj_Get(1), nullptr);
    // The id is no longer in use, which is answered with 0 and does no more.
    EXPECT_EQ(BtlObj_Destroy(1), 0);
    // Id 1 is free again, but ids that were not used yet go first.
    EXPECT_EQ(createOther(), 3);
    EXPECT_EQ(BtlObjPool_CountFreeNodes(), nodes);
}

TEST_F(Objects, OnlyFightersHaveWhatFightersNeed)
{
    const BtlObj *fighter = create(0, 5);
    EXPECT_EQ(fighter->character, 5);
    EXPECT_TRUE(fighter->work && fighter->files.parameters && fighter->files.motions[0] && fighter->files.bodyTable);
    // The work belongs to the side and not to the character, and there is one for side 0 and one
    // for side 1.
    EXPECT_EQ(create(1, 0)->work, BtlObj_GetCharaWork(1));
    EXPECT_EQ(create(2, 0)->work, nullptr); // the third one of a duel
}

// A pack with a model in entry 3, and its textures in entry 12.
BtlResFiles modelFiles(const Bytes &model, bool hasTextures)
{
    std::vector<Bytes> entries(12);
    // The list counts from 0 and the pack from 1, so index 2 is entry 3 and index 11 is entry 12.
    entries[2] = model;
    if (hasTextures)
        entries[11] = writeModelTextures({Canvas(64, 64)}, {});
    BtlResFiles files{};
    files.model.data = static_cast<u8 *>(loadSample(writeArchive(entries)));
    return files;
}

TEST_F(Objects, AnUnsoundModelMakesNone)
{
    // Hides the fixture's create, since these packs have no slot and go to BtlObj_Create directly.
    const auto create = [](const BtlResFiles &files) { return BtlObj_Create(3, &files, 1); };
    // Two balls make two parts, so the first part must have a link to the second. Clearing that
    // link is one of the damages below.
    const Bytes sound = ModelWriter().ball(0, {0, 0, 0}, 1).ball(1, {0, 0, 0}, 1).write();
    constexpr u32 kFirstPart = sizeof(ModelHeader) + 8;
    EXPECT_EQ(create(modelFiles({}, true)), -1);
    EXPECT_EQ(create(modelFiles(sound, false)), -1);
    EXPECT_EQ(create(modelFiles(Bytes(sound).set(kFirstPart, 0), true)), -1); // no next part
    EXPECT_EQ(create(modelFiles(Bytes(sound).set(kFirstPart + offsetof(ModelPart, node), u16{121}), true)), -1);
    EXPECT_EQ(BtlObj_CreateChara(77), -1);
    // A refused model must not leave a half-made object in the table. The sound one at the end
    // shows that the pack itself is not the reason for the refusals.
    EXPECT_EQ(BtlObj_GetCount(), 0);
    EXPECT_GE(create(modelFiles(sound, true)), 0);
}

TEST_F(Objects, FightersLookDifferent)
{
    const auto draw = [](i32 side, i32 character) {
        BtlObj *fighter = create(side, character);
        BtlObjAnim_PlayAuto(fighter, 0, 2);
        // The pose has to be there before the visibility pass, and the camera has to be set before
        // it too, as that pass decides what is drawn for a view.
        BtlObj_UpdateAll();
        lookFrom({0, -10, -24}, {0, -9, 0});
        BtlObj_UpdateVisibility(0);
        BtlObj_FinishVisibility(0);
        const Screenshot picture = drawGameFrame([] {
            Gfx_AddDefaultEnv();
            // Clears the picture first. The area is centred on 2048: 1792 + 512 / 2 and 1824 + 448
            // / 2.
            Dma_AddFillRect(1792, 1824, 512, 448, 0x80000000);
            BtlObjDraw_Draw();
        });
        // Otherwise the first fighter would also be in the second picture.
        BtlObj_Destroy(fighter->id);
        return picture;
    };
    const Screenshot nobody, sailor = draw(0, 0), blacksmith = draw(1, 23);
    EXPECT_GT(sailor.difference(nobody, 8), 0.04);
    EXPECT_GT(blacksmith.difference(sailor, 8), 0.04);
}

TEST_F(Objects, GlowFadesWithTheDistance)
{
    BtlObj *object = create(0, 0);
    object->model->flags |= ModelHeader::kGlows;
    object->bounds = {{0.0_r, -1.0_r, 0.0_r}, {0.0_r, 0.0_r, 0.0_r}};
    const struct {
        // The glow falls evenly by 128 over 100 units: at 80 it is 128 * (130 - 80) / 100 = 64. At
        // 0 the view's flag has to go as well.
        float distance, glow;
    } cases[] = {{30, 128}, {80, 64}, {130, 0}};
    for (const auto &[distance, glow] : cases) {
        lookFrom({0, 0, -distance}, {0, 0, 0});
        BtlObj_UpdateVisibility(0);
        EXPECT_EQ(object->views[0].glowAlpha, Real(glow)) << distance;
        EXPECT_EQ((object->views[0].flags & BtlObj::kGlows) != 0, glow > 0) << distance;
    }
    // The camera stands at z = -30 and looks away from the object at 0.
    lookFrom({0, 0, -30}, {0, 0, -60});
    BtlObj_UpdateVisibility(0);
    EXPECT_EQ(BtlObjVis_GetList(0)->count, 0); // behind the camera
}

TEST(ObjectMemory, IsGivenBack)
{
    startGameWithPictures();
    const i32 before = Heap_GetUsedSize();
    // The second round shows that everything can be set up again after the end and that nothing
    // adds up from battle to battle.
    for (i32 battle = 0; battle < 2; battle++) {
        BtlObj_Init(1);
        BtlObj_RequestCharaModel(0, 73, 0, 0);
        BtlObj_RequestCharaModel(2, 0, 0, 0);
        while (!File_UpdateRequests())
            ;
        // Side 0 has the fixed key 0, and the first request without a fixed slot gets key 2.
        // Neither object is destroyed by hand, so BtlObj_Term has to release both with their
        // files.
        BtlObj_CreateChara(0);
        BtlObj_CreateChara(2);
        BtlObj_Term();
        EXPECT_EQ(Heap_GetUsedSize(), before);
        EXPECT_EQ(BtlObj_Get(0), nullptr);
    }
}

} // namespace
