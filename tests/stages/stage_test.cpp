/*
 * Checks a stage from its file to its picture: start places, collision, breakable objects,
 * culling, shadows, ways, animations and damaged files. Most tests use the sample's green, which
 * the fixture has already set up; others write a small file, load it and call StgModel_InitStage
 * again. Results stay in globals, such as the last hit of a trace or the marks of the last
 * culling, so they are read right after the call that makes them. Heights are negative, as y
 * points down.
 */
#include "stages/stage.h"

#include "battle/work.h"
#include "stages/breakables/breakables.h"
#include "stages/file/info.h"
#include "stages/ground.h"
#include "stages/model.h"
#include "stages/model/animated.h"
#include "stages/model/frustum.h"
#include "stages/navigation.h"
#include "stages/shadow.h"
#include "stages/trace.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/vu1_node.h"
#include "sys/memory.h"
#include "tests/disc/archive.h"
#include "tests/disc/draw.h"
#include "tests/disc/stage.h"
#include "tests/disc/stage_ways.h"
#include "tests/models/model_scene.h"
#include "tests/stages/stage_scene.h"
#include "tests/sys/game_picture.h"

#include <cmath>

namespace {

constexpr Vec4 kAcross = {80.0_r, 0.0_r, 0.0_r, 1.0_r};
constexpr i32 kColumn = 0, kBall = 1; // on the column at (110, 110)

Vec4 at(float x, float y, float z)
{
    return {Real(x), Real(y), Real(z), 1.0_r};
}

// Returns a true value if something lies between the two points. The details of the hit are then
// in StgCol_GetHit until the next trace.
i32 trace(const Vec4 &from, const Vec4 &to)
{
    const ColSeg way = {from, to};
    return StgCol_TraceSegment(&way);
}

class Stage : public StageScene {};

TEST_F(Stage, AFileThatCallsItselfReadyIsNot)
{
    u32 *const entries = reinterpret_cast<u32 *>(gCommonRes->stage.get());
    entries[2] = entries[3]; // it lacks the lists
    // An address that isn't null but points to no list, so the check below shows that the set-up
    // clears it.
    gBtlStage->info = Ref<StgInfo>::at(1);
    StgModel_InitStage();
    EXPECT_FALSE(gBtlStage->info);
}

TEST_F(Stage, FightersBeginOnTheGroundAndFaceEachOther)
{
    for (const i32 place : {0, 1, 2}) { // the third one shares the first place
        Vec4 position, rotation;
        BtlStage_GetStartPlace(place, &position, &rotation, 0);
        EXPECT_EQ(float(position.y), 0);
        EXPECT_EQ(float(position.z), place == 1 ? 30 : -30);
        // The cosine is 1 for a look towards positive z and -1 for the other way. The fighter at
        // -30 thus looks towards the one at 30, and the other way round.
        const float lookZ = std::cos(float(rotation.y));
        EXPECT_NEAR(lookZ, place == 1 ? -1 : 1, 1e-4) << place;
    }
    EXPECT_EQ(float(BtlStage_GetInnerRadius()), 400);
}

TEST_F(Stage, LinesStopAtTheGroundTheWallAndWhatStandsThere)
{
    EXPECT_TRUE(trace(at(10, -50, 10), at(10, 50, 10)));
    EXPECT_NEAR(float(StgCol_GetHit()->point.y), 0, 1e-3);
    // -1 means the stage itself, not one of its objects.
    EXPECT_EQ(StgCol_GetHit()->object, -1);
    EXPECT_FALSE(trace(at(10, 50, 10), at(10, -50, 10))) << "from below it is open";
    EXPECT_FALSE(trace(at(0, -10, 0), at(90, -10, 0)));
    EXPECT_TRUE(trace(at(0, -10, 0), at(450, -10, 0)));
    // The wall stands at 425, a little outside the radius of 400 in which one fights.
    EXPECT_NEAR(float(StgCol_GetHit()->point.x), 425, 1);
    EXPECT_TRUE(trace(at(90, -20, 110), at(130, -20, 110)));
    EXPECT_EQ(StgCol_GetHit()->object, kColumn);

    const Vec4 from = at(0, -20, 110), eye = at(200, -20, 110);
    // The result is the share of the way that is free: the column is met at 103 of 200.
    EXPECT_NEAR(float(SpecCamera_StageRay(&from, &eye)), 103.0 / 200, 0.01);
    Vec4 avoided = eye;
    SpecCamera_AvoidStage(&avoided, &from);
    // The camera is put slightly before the hit at 103, so that it doesn't stand in the column's
    // surface.
    EXPECT_NEAR(float(avoided.x), 101, 1);
}

TEST_F(Stage, ABrokenColumnTakesDownWhatStandsOnItAndLeavesTheWayFree)
{
    BtlStage_DestroyObj(-1, kColumn, &kAcross);
    EXPECT_TRUE(BtlStage_IsObjBroken(kColumn));
    EXPECT_TRUE(BtlStage_IsObjBroken(kBall));
    EXPECT_FALSE(trace(at(90, -20, 110), at(130, -20, 110)));

    const StgObjState &column = gBtlStage->objects[kColumn];
    // A reference, so it shows where the piece is after each update.
    const Mtx &piece = column.pieces[0]->node->placing;
    // One update passes before the start height is taken, so the measured path begins with the
    // pieces already set loose.
    BtlStage_Update();
    const float start = float(piece.row[3].y);
    float highest = start, lowest = start;
    i32 steps = 0;
    for (; column.state & StgObjState::kFalling; steps++) {
        BtlStage_Update();
        // The smaller y is the higher one, so the minimum finds the top of the flight and the
        // maximum the lowest point.
        highest = std::min(highest, float(piece.row[3].y));
        lowest = std::max(lowest, float(piece.row[3].y));
    }
    // The loop ends when the falling flag is cleared, which takes exactly this many updates.
    EXPECT_EQ(steps, 73);
    EXPECT_LT(highest, start - 1) << "pieces fly up first";
    EXPECT_GT(lowest, start + 10);

    // A reset brings back the objects and also their collision, which the trace shows.
    BtlStage_Reset();
    EXPECT_FALSE(BtlStage_IsObjBroken(kBall));
    EXPECT_TRUE(trace(at(90, -20, 110), at(130, -20, 110)));
}

TEST_F(Stage, PartsNeedNotBelongToASet)
{
    constexpr i32 kGreen = 1525;
    u8 *file = static_cast<u8 *>(File_LoadSync(kGreen, nullptr));
    // The file's second word leads to the record; its two lowest bits are not part of the offset.
    auto *record = reinterpret_cast<BtlStageRecord *>(file + (Mem_ReadU32(file + 4) & ~3u));
    u32 *words = reinterpret_cast<u32 *>(record);
    // The file is changed before it is set up, while its references are still offsets in words
    // from the record. Without sets and nodes, the column's piece can only be found through the
    // cell and the object that name it.
    record->partSetCount = record->nodeCount = 0;
    const auto *column = reinterpret_cast<StgObjState *>(words + record->objects.address()) + kColumn;
    const auto *cell = reinterpret_cast<StgCell *>(words + record->cells.address());
    // Makes the column's first piece the first part of the outermost cell.
    words[cell->parts.address()] = words[column->pieces.address()];
    gCommonRes->stage = file;
    StgModel_InitStage();
    StgPart *standing = gBtlStage->cells->parts[0];
    // Parts without this flag count as hidden, so the culling would leave the mark unset.
    standing->flags |= StgPart::kShown;
    StgModel_Cull(lookFrom({0, -14, -300}, {0, -14, 0}));
    EXPECT_TRUE(gBtlStage->marks[standing->chunks[0]->mark]);

    BtlStage_DestroyObj(-1, kColumn, &kAcross);
    const Mtx &piece = gBtlStage->objects[kColumn].pieces[0]->node->placing;
    BtlStage_Update();
    const float start = float(piece.row[3].y);
    for (i32 i = 0; i < 10; i++)
        BtlStage_Update();
    // The piece moves although it belongs to no set.
    EXPECT_NE(float(piece.row[3].y), start);
}

// Visits the parts of a cell and then those of the cells below it. A child that is null ends that
// branch.
template <class Visit>
void forParts(const StgCell *cell, const Visit &visit)
{
    if (!cell)
        return;
    std::for_each_n(cell->parts.get(), cell->count, visit);
    for (const StgCell *below : cell->children)
        forParts(below, visit);
}

TEST_F(Stage, WhatIsSeenIsDrawnWhateverCubeItLiesIn)
{
    constexpr i32 kViews = 1000;
    Draw draw(1);
    const auto place = [&draw] {
        // The values in braces are taken from left to right, so the same draws give the same
        // places.
        return ModelPoint{draw.between(-300.f, 300.f), draw.between(-100.f, -1.f), draw.between(-300.f, 300.f)};
    };
    i32 seen = 0, missing = 0;
    for (i32 i = 0; i < kViews; i++) {
        const View *view = lookFrom(place(), place());
        StgModel_Cull(view);
        StgFrustum frustum;
        StgFrustum_Build(view, &frustum);
        forParts(gBtlStage->cells, [&](const StgPart *part) {
            // Each part is tested against the view by itself, while the culling goes through the
            // cells. A part that reaches out of its cell would be missing if the cell alone
            // decided.
            if (!(part->flags & StgPart::kShown) || StgFrustum_TestPart(*part, frustum) == kStgOutside)
                return;
            seen++;
            missing += !gBtlStage->marks[part->chunks[0]->mark];
        });
    }
    // Guards against a test that passes because no part was in view.
    EXPECT_GT(seen, kViews);
    EXPECT_EQ(missing, 0);
}

TEST_F(Stage, AFighterCannotBeThrownThroughAWall)
{
    BtlObj *object = create(0, 0);
    const Vec4 inside = at(380, -20, 0), outside = at(520, -20, 0);
    const auto place = [=](const Vec4 &position) {
        // The matrices are derived from the position, so they have to be computed again after each
        // move.
        object->placement.position = position;
        BtlObjXf_Update(object);
        BtlObjPose_CalcMatrices(object);
    };
    // The first round inside the wall gives the collision a place to come from; the second is then
    // a jump of 140 units past the wall at 425.
    place(inside);
    BtlObjBody_Update(object, 0);
    BtlObjBody_Reset(object);
    StgCol_UpdateFighter(object, 1, 1);
    StgGround_UpdateFighter(object);
    EXPECT_EQ(float(object->work->ground.point.y), 0);
    EXPECT_FALSE(object->work->contact & BtlCharWork::kTouchesStage);

    place(outside);
    StgCol_UpdateFighter(object, 1, 1);
    EXPECT_TRUE(object->work->contact & BtlCharWork::kTouchesStage);
    // He is put back to the inner side of the wall, not merely stopped where he landed.
    EXPECT_LT(float(object->placement.position.x), 426);
}

TEST_F(Stage, ShadowsFadeWithTheHeight)
{
    constexpr i32 kMost = 64;
    ColTri triangles[kMost];
    const auto strength = [&](float height) {
        // Up is negative, so a height of 20 puts the feet at -20 and the head at -38.
        const Real feet = Real(-height), head = Real(-height - 18);
        const ColBox box = {{Real(-4.0f), head, Real(-4.0f)}, {Real(4.0f), feet, Real(4.0f)}};
        const i32 count = StgShadow_Collect(-1, &box, kMost, triangles);
        EXPECT_GT(count, 0);
        // The strength belongs to the latest collection, so it is read before the next one.
        return float(StgShadow_GetOut()->strength);
    };
    EXPECT_EQ(strength(0), 1);
    EXPECT_EQ(strength(20), 1);
    // Up to 20 the shadow is full; at 35 half of it is left.
    EXPECT_NEAR(strength(35), 0.5f, 1e-4);
}

class StagePicture : public StageScene, public testing::WithParamInterface<bool> {
protected:
    StagePicture() : StageScene(GetParam()) {}
};

INSTANTIATE_TEST_SUITE_P(Drawn, StagePicture, testing::Bool(),
                         [](const auto &info) { return info.param ? "ByACard" : "BySoftware"; });

// The ground lies below, up to the camera's feet, and the sky above.
TEST_P(StagePicture, ShowsTheGreenUnderTheSky)
{
    const View *view = lookFrom({0, -14, -300}, {0, -14, 0});
    const Screenshot picture = drawGameFrame([=] {
        Gfx_AddDefaultEnv();
        StgModel_Cull(view);
        StgModel_Draw(view);
    });
    for (u32 x = 0; x < Screenshot::kWidth; x += 32) {
        const u32 sky = picture.at(x, 20), ground = picture.at(x, Screenshot::kHeight - 1);
        // Blue lies in bits 16 to 23 and green in bits 8 to 15: the sky is bluer than it is green,
        // and the ground the reverse.
        EXPECT_GT(sky >> 16 & 0xFF, sky >> 8 & 0xFF) << x;
        EXPECT_GT(ground >> 8 & 0xFF, ground >> 16 & 0xFF) << x;
    }
    const u8 *marks = gBtlStage->marks;
    // Marks are 1 for what is to be drawn. With the camera at the edge looking inwards, less than
    // three quarters may be set.
    EXPECT_LT(std::count(marks, marks + gBtlStage->markCount, 1), gBtlStage->markCount * 3 / 4)
        << "what lies behind the camera isn't drawn";
}

// A row of places, of which the last is reached only through the others.
const std::vector<StageWay> kRow = {{{0, 0, 0}, {1}}, {{100, 0, 0}, {0, 2}}, {{200, 0, 0}, {1, 3}}, {{300, 0, 0}, {2}}};

TEST_F(Stage, WaysLeadFromPlaceToPlace)
{
    std::vector<Bytes> members(24);
    // All 24 members are empty, and StgNav_Init has to manage with that. The ways come with the
    // second file and are taken up by StgNav_Rebind.
    loadStageFile(writeArchive(members)); // the battle may begin on a stage without any
    StgNav_Init();
    members[kWaysMember - 1] = writeWays(kRow);
    loadStageFile(writeArchive(members));
    StgNav_Rebind();
    const Vec4 from = at(10, 0, 5), to = at(320, 0, 5);
    StgNavPath path;
    StgNav_FindPath(&from, &to, &path);
    ASSERT_EQ(path.count, 5);
    // The path runs backwards, from the goal at 320 over the places to the one nearest the start.
    // The start at 10 is not part of it.
    const float expected[] = {320, 300, 200, 100, 0};
    for (i32 i = 0; i < path.count; i++)
        EXPECT_EQ(float(path.points[i].x), expected[i]);
    StgNav_Term();
}

// An object with one animation of two nodes, for 6 frames.
Bytes writeAnimated(i32 nodeSize)
{
    constexpr u32 kTextures = 32, kModel = 64, kNodes = 16, kTracks = 576;
    Bytes table;
    table.zeros(608).set(8, i32{3}).set(16, kTextures).set(20, kModel).set(24, kTracks).set(kModel, kNodes);
    // The first node begins with the distance to the next one, normally the size of a node, where
    // the second is marked as the last. A wrong nodeSize therefore leads the walk away from that
    // mark.
    table.set(kModel + kNodes, nodeSize).set(kModel + kNodes + sizeof(Vu1Node) + offsetof(Vu1Node, isLast), i32{1});
    table.set(kTracks + offsetof(Vu1NodeTrack, frames), u16{6});

    StgObjDef object{};
    object.animation = 1;
    StageWriter writer;
    writer.list(kInfoObjects, 1, Bytes().put(object));
    writer.member(9, table);
    return writer.write({});
}

TEST_F(Stage, WhatMovesAllTheTimeBeginsAnew)
{
    loadStageFile(writeAnimated(sizeof(Vu1Node)));
    StgModel_InitStage();
    auto *object = StgInfo_Get<StgObjDef>(kInfoObjects);
    object->animationTime = 3.0_r;
    // An update adds 2 to the time, and 6 frames are over at 7. It then starts at 0 and does not
    // carry the rest over: 3, 5, 0, 2.
    for (const float time : {5, 0, 2}) {
        StgModel_UpdateAnims();
        EXPECT_EQ(float(object->animationTime), time);
    }
    // A distance of 0 would stay on the first node forever, and the large one leaves the file. In
    // both cases the time stays 0, so the animation isn't played.
    for (const i32 damaged : {0, 0x7FFFFFF0}) {
        loadStageFile(writeAnimated(damaged));
        StgModel_InitStage();
        StgModel_UpdateAnims();
        EXPECT_EQ(float(StgInfo_Get<StgObjDef>(kInfoObjects)->animationTime), 0);
    }
}

TEST_F(Stage, TexturesChangeWhenTheirPeriodIsOver)
{
    const StageNet net = {{{{0, 0, 0}}, {{9, 0, 0}}}, {{{0, 0, 9}}, {{9, 0, 9}}}};
    for (const bool loops : {true, false}) {
        StageWriter writer;
        const std::vector<i32> pictures = {writer.texture(Canvas(64, 64)), writer.texture(Canvas(64, 64)),
                                           writer.texture(Canvas(64, 64))};
        writer.animate(pictures, loops ? StgTextureAnimation::kLoops : 0, 1);
        writer.scenery(pictures[0], net, StgLayer::kCutOut);
        loadStageFile(writer.write({}));
        StgModel_InitStage();
        const StgGroup &group = gBtlStage->layers[StgLayer::kCutOut].groups[0];
        // A looping animation goes 0, 1, 2, 0, 1; the other one turns round at its end: 0, 1, 2,
        // 1, 0.
        for (const i32 picture : {0, 1, 2, loops ? 0 : 1, loops ? 1 : 0}) {
            for (i32 frame = 0; frame < 8; frame++) {
                // The field holds more than the picture's number, so it is masked. It is checked
                // before the update, so each picture has to stay for exactly 8 frames.
                EXPECT_EQ(group.current & StgGroup::kTexture, picture) << frame;
                BtlStage_Update();
            }
        }
    }
}

TEST_F(Stage, ADamagedFileEndsTheProgramWithItsName)
{
    StageWriter writer;
    writer.solid(writer.texture(Canvas(64, 64)), {{{{0, 0, 0}}, {{9, 0, 0}}}, {{{0, 0, 9}}, {{9, 0, 9}}}});
    const Bytes sound = writer.write({});
    const u32 record = Mem_ReadU32(sound.data() + 4);
    // This offset is counted in words from the record, hence the 4.
    const u32 textures = 4 * Mem_ReadU32(sound.data() + record + offsetof(BtlStageRecord, textureOffset));
    loadStageFile(sound);
    // The undamaged file has to pass first; then each ending below is due to the one value that
    // was changed.
    StgModel_InitStage();

    // Each entry changes a copy in one place: zones that begin at the end of the file, no marks,
    // and no textures.
    const Bytes damaged[] = {
        Bytes(sound).set(record + offsetof(BtlStageRecord, zones), sound.size()),
        Bytes(sound).set(record + offsetof(BtlStageRecord, markCount), i32{0}),
        Bytes(sound).set(record + textures, u32{0}), // how many there are
    };
    for (const Bytes &file : damaged) {
        loadStageFile(file);
        // The call runs in a process of its own, so the exit with code 2 doesn't end the tests,
        // and its error output has to contain the word.
        EXPECT_EXIT(StgModel_InitStage(), testing::ExitedWithCode(2), "damaged");
    }
}

} // namespace
