// Disc files that are sound, though the sample has none like them: each loads, and the rest of it plays.
#include "effects/mesh.h"
#include "stages/effects/scroll.h"
#include "stages/effects/surfaces/block.h"
#include "stages/file/info.h"
#include "sys/collision/mesh.h"
#include "sys/gfx/texture_set.h"
#include "sys/memory.h"
#include "tests/run/changed_files.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <csignal>
#include <cstring>
#include <functional>

namespace {

// As a number of words, either lies far beyond the end of a stage's file. Code that follows such
// an address instead of leaving it alone gives itself away.
constexpr u32 kJunk = 0x7FFFFFF5, kNone = 0xFFFFFFFF;

// A file begins with 32-bit numbers, and number n, at byte 4 * n, tells how many bytes from the
// start its entry lies. The result points into the string itself: writing through it changes the
// file, and it is void once the string grows.
template <class T>
T *findEntry(std::string &file, u32 entry)
{
    return reinterpret_cast<T *>(file.data() + Mem_ReadU32(file.data() + 4 * entry));
}

// A stage's record. Addresses in it are numbers of words from its start.
struct StageFile {
    // Keeps a reference to the string, so changes go straight into the content that the test
    // writes back. The record is entry 1 of the file.
    explicit StageFile(std::string &content) : file(content), record(findEntry<BtlStageRecord>(content, 1)) {}

    // Address 10 is 40 bytes behind the start of the record, whatever T is.
    template <class T>
    T *at(const Ref<T> &place) const
    {
        return reinterpret_cast<T *>(reinterpret_cast<u32 *>(record) + place.address());
    }

    // Behind all the rest. What was found before lies elsewhere then.
    template <class T>
    Ref<T> add(const std::vector<T> &items)
    {
        // The address has to count from the record and not from the start of the file. With a
        // record at byte 48 and a file of 100 bytes, the file is first filled up to 112, and the
        // new items get address (112 - 48) / 4 = 16.
        const u32 start = Mem_ReadU32(file.data() + 4);
        file.resize((file.size() + 15) / 16 * 16);
        const auto place = Ref<T>::at(static_cast<u32>(file.size() - start) / 4);
        file.append(reinterpret_cast<const char *>(items.data()), items.size() * sizeof(T));
        // Growing may move the string's memory, so the record is looked up again. Pointers that at
        // gave out earlier are void, while addresses stay good.
        record = findEntry<BtlStageRecord>(file, 1);
        return place;
    }

    template <class Change>
    void forGroups(StgLayer::Kind kind, Change change) const
    {
        StgLayer &layer = at(record->layers)[kind];
        std::for_each_n(at(layer.groups), layer.count, change);
    }

    std::string &file;
    BtlStageRecord *record;
};

// Puts junk into the fields that the game is meant to ignore. Counts such as the 9 nodes are not
// zero, so a loader that did read the lists would go astray.
void fillWhatNobodyReads(std::string &content)
{
    const StageFile stage(content);
    for (const StgLayer::Kind kind : {StgLayer::kBackground, StgLayer::kSolid}) {
        stage.forGroups(kind, [&](StgGroup &group) {
            group.animation = Ref<StgTextureAnimation>::at(kJunk);
            std::for_each_n(stage.at(group.chunks), group.count,
                            [](StgChunk &chunk) { chunk.matrix = Ref<Mtx>::at(kNone); });
        });
    }
    stage.record->nodeCount = 9;
    stage.record->nodes = Ref<StgNode>::at(kJunk);
    stage.at(stage.record->partSets)[1].parts = Ref<StgPart>::at(kJunk);
    stage.at(stage.record->zones)->unused16 = Ref<u8>::at(kJunk);
    stage.at(stage.record->cells)->unused0 = Ref<u8>::at(kJunk);
    findEntry<StgInfo>(content, 2)->lists[kInfoUnused] = {9, Ref<u8>::at(kJunk)};
}

// Turns the ground into something that changes its pictures.
void animateGround(std::string &content, u32 pictures)
{
    // The caller gives the address of the list of pictures, which may be junk. The 2 in the
    // animation is the number of pictures in that list, matching the {0, 1} that the callers add.
    StageFile stage(content);
    const auto animation =
        stage.add<StgTextureAnimation>({{StgTextureAnimation::kLoops, 2, Ref<i32>::at(pictures), 0.0_r, 1.0_r}});
    stage.record->animationCount = 1;
    stage.record->animations = animation;
    StgLayer *layers = stage.at(stage.record->layers);
    // The ground lies in the solid layer, where the field animation is not read. Trading places
    // with the cut-out layer brings its groups to where it is.
    std::swap(layers[StgLayer::kSolid], layers[StgLayer::kCutOut]);
    stage.forGroups(StgLayer::kCutOut, [=](StgGroup &group) {
        group.animation = animation;
        group.current = 0xFFFF;
    });
}

void animateWithoutOwnPictures(std::string &content)
{
    // The list is added first and passed on as an address, which stays valid when animateGround
    // makes the file longer. A pointer would not.
    animateGround(content, StageFile(content).add<i32>({0, 1}).address());
    StageFile(content).forGroups(StgLayer::kCutOut, [](StgGroup &group) { group.texture = 0xFFFF; });
}

void animateWithoutStage(std::string &content)
{
    animateGround(content, StageFile(content).add<i32>({0, 1}).address());
    StageFile stage(content);
    // The groups still name the animation, but the stage now claims to have none. The game has to
    // notice this, leave the animation out and play on.
    stage.record->animationCount = 0;
    stage.forGroups(StgLayer::kCutOut, [](StgGroup &group) {
        group.texture = 0xFFFF;
        group.current = 0;
    });
}

// Each step but the last has nothing on its other side.
void deepenGround(std::string &content, bool leansLeft)
{
    // Puts a chain of 500 nodes above the old tree, to see that a very deep tree is followed to
    // its end. Nodes 0 to 499 are the chain, 500 is the old root, and the last node is an empty
    // leaf for the other sides. A tree of n leaves has 2n - 1 nodes, so with 3 leaves the old ones
    // are 500 to 504 and the empty one is 505.
    constexpr i32 kSteps = 500;
    StageFile stage(content);
    // Copied, because stage.add below may move the file. For the same reason the old nodes are
    // only read before that call.
    const ColMesh ground = *stage.at(stage.at(stage.record->zones)->mesh);
    const ColNode *old = stage.at(Ref<ColNode>::at(ground.nodes));
    const i32 count = 2 * ground.count - 1, nothing = kSteps + count;
    std::vector<ColNode> nodes;
    for (i32 i = 1; i <= kSteps; i++)
        nodes.push_back({old[0].bounds, leansLeft ? i : nothing, leansLeft ? nothing : i});
    for (i32 i = 0; i < count; i++) {
        // In a leaf, right is -1 and left is no node's number, so it is taken over as it is. In
        // other nodes both move up by the 500 in front of them.
        const bool isLeaf = old[i].right == -1;
        nodes.push_back(isLeaf ? old[i] : ColNode{old[i].bounds, old[i].left + kSteps, old[i].right + kSteps});
    }
    nodes.push_back({old[0].bounds, -1, -1});
    const u32 place = stage.add(nodes).address();
    // Looked up once more, since add may have moved everything.
    stage.at(stage.at(stage.record->zones)->mesh)->nodes = place;
}

// kNone in place of a mesh makes an object one that fighters pass through. The objects themselves
// stay in the list.
void letObjectsBePassed(std::string &content)
{
    const StageFile stage(content);
    const StgZone *zone = stage.at(stage.record->zones);
    std::for_each_n(stage.at(zone->objectMeshes), zone->objectMeshCount,
                    [](StgObjMesh &object) { object.mesh = Ref<ColMesh>::at(kNone); });
}

// Empties the lists for restarts and for the centre, so that a newcomer has to be placed without
// them.
void takePlaces(std::string &content)
{
    for (const StgInfoList list : {kInfoRestart, kInfoCentre})
        findEntry<StgInfo>(content, 2)->lists[list].count = 0;
}

// An offset of 0 means that there is no picture, so the junk in the sizes must not be used for
// copying or reserving memory.
void takePicture(std::string &content)
{
    const StageFile stage(content);
    const TexSet *set = stage.at(Ref<TexSet>::at(stage.record->textureOffset));
    TexRecord *picture = stage.at(Ref<TexRecord>::at(set->recordOffset));
    picture->imageOffset = picture->clutOffset = 0;
    picture->imageSize = picture->clutSize = kJunk;
}

void takeClouds(std::string &content)
{
    // The mesh follows directly on the head of the scroll entry. Its first group gets no
    // triangles, and with them a first index of -1 that must not be looked up.
    auto *clouds = reinterpret_cast<EftMeshModel *>(findEntry<StgScroll>(content, 7) + 1);
    clouds->groups[0].count = 0;
    clouds->groups[0].first = -1;
}

void hideFoam(std::string &content)
{
    SurfSet *set = &findEntry<SurfBlock>(content, 13)->set;
    // The field meshes counts bytes from the start of the set. The second mesh is hidden, so
    // neither its missing image nor its junk address of triangles may matter.
    SurfMesh &foam = reinterpret_cast<SurfMesh *>(reinterpret_cast<u8 *>(set) + set->meshes)[1];
    foam.flags |= SurfMesh::kHidden;
    foam.image = -1;
    foam.triangles = kJunk;
}

void empty(std::string &content)
{
    content.clear();
}

// Adds seven million zero bytes behind the content, which itself stays as it was.
void enlarge(std::string &content)
{
    content.resize(content.size() + 7'000'000);
}

// More than the arena of a fighter in a duel has room for.
void haveAllEffects(std::string &fighter)
{
    u32 place = 0;
    // Goes down three levels: entry 6 of the file, entry 1 of what lies there, and entry 1 again.
    // Each number counts from the start of its own block, so they add up to the place in the file.
    for (const u32 entry : {6, 1, 1})
        place += Mem_ReadU32(fighter.data() + place + entry * sizeof(u32));
    // Sets all 32 bits of the word there.
    std::memset(fighter.data() + place, 0xFF, sizeof(u32));
}

// A row changes all of its files in the same way and then plays once with them.
struct Unusual {
    const char *what;
    std::vector<i32> files;
    std::function<void(std::string &content)> change;
    // When this is empty, the log must not speak of damage at all.
    std::string leftOut = {};    // what the log says that the game goes on without
    std::string until = kPlayed; // the game says this
    std::map<std::string, std::string> environment = kBattle;
};

const std::vector<i32> kStage = {1524};
const std::map<std::string, std::string> kDuel = {{"KLW_DEMO", "1"}, {"KLW_AT", "60"}};

using UnusualFiles = ChangedFiles;

TEST_F(UnusualFiles, ArePlayed)
{
    const Unusual rows[] = {
        {"fields of a stage that nobody reads", kStage, fillWhatNobodyReads},
        {"textures that change, without a first one", kStage, animateWithoutOwnPictures},
        {"textures that change, without a list", kStage, [](auto &content) { animateGround(content, kJunk); },
         "an animation of its textures"},
        {"textures that change, though the stage has none that do", kStage, animateWithoutStage,
         "an animation of its textures"},
        {"a tree of the ground that leans to the right", kStage, [](auto &content) { deepenGround(content, false); }},
        {"one that leans to the left", kStage, [](auto &content) { deepenGround(content, true); }},
        {"objects that are in nobody's way", kStage, letObjectsBePassed},
        {"no places but the starts",
         kStage,
         takePlaces,
         {},
         "klw: tick 300 ", // a newcomer has come to the centre
         {{"KLW_TAG", "44"}, {"KLW_AT", "300"}}},
        {"no picture, of some size", kStage, takePicture},
        {"a group without triangles", kStage, takeClouds},
        {"a hidden surface without an image", kStage,
         [this](auto &content) {
             // Replaces the whole content by that of another stage. The usual content was put
             // aside before the change, so it still comes back afterwards.
             content = folder.read("gamedata/zuq4us1/01527.bin"); // a lake
             hideFoam(content);
         }},
        {"no sounds and voices", {330, 331, 332, 1425, 118807, 118839}, empty, {}, kPlayed, kDuel},
        {"no texts of a story",
         {623},
         empty,
         {},
         "klw: tick 3 ",
         {{"KLX_STORY_BATTLE_TEST", "0"}, {"KLW_DEMO", "1"}, {"KLW_AT", "3"}}},
        {"large common files", {2, 3, 4}, enlarge, {}, kPlayed, kDuel},
        {"fighters with all effects",
         {5405, 5437},
         haveAllEffects,
         {},
         "klw: tick 3 ",
         {{"KLW_SYNCTEST", "180"}, {"KLW_DEMO", "1"}, {"KLW_AT", "3"}}},
    };
    for (const Unusual &row : rows) {
        // The contents before the change, by path. The rows share one folder, so each has to put
        // back what it changed.
        std::map<std::string, std::string> usual;
        for (const i32 file : row.files) {
            const std::string path = "gamedata/" + keyOf(file);
            std::string content = usual[path] = folder.read(path);
            row.change(content);
            folder.write(path, content);
        }
        const ProgramRun run = start(row.environment, row.until);
        // The program was still running when its text came and was then killed from outside. A
        // crash or a refusal of the file would give another code.
        EXPECT_EQ(run.exitCode, -SIGKILL) << row.what << run.errors;
        // Compares two truths: the log is free of the word exactly when the row expects nothing to
        // be left out. A fault that goes unreported fails just like a needless report.
        EXPECT_EQ(run.errors.find("damaged") == std::string::npos, row.leftOut.empty()) << row.what << run.errors;
        EXPECT_THAT(run.errors, testing::HasSubstr(row.leftOut)) << row.what;
        EXPECT_THAT(run.errors, testing::Not(testing::HasSubstr("it ends differently"))) << row.what;
        // Reached after a failed row too, because EXPECT does not leave the test.
        for (const auto &[path, content] : usual)
            folder.write(path, content);
    }
}

} // namespace
