/*
 * Turns the offsets of a loaded stage into pointers and checks that what they name is there.
 * BtlStage_Relocate does it for the stage's record: textures and animations first, since the
 * layers are checked against them, then parts, zones, objects and cells. BtlStage_BindFile does it
 * for lists in the stage's pack and also flips the sign of heights and depths. An optional list
 * that is broken gets left out alone, while the record's parts share one binder. The data is
 * changed in place, so it must be bound just once after loading.
 */
#include "stages/file/binding.h"

#include "stages/file/info.h"
#include "stages/path.h"
#include "sys/collision/mesh.h"
#include "sys/files/archive.h"
#include "sys/files/binder.h"
#include "sys/files/common.h"
#include "sys/gfx/texture_set.h"
#include "sys/gfx/vu1_packets.h"

#include <algorithm>
#include <cstring>

Ref<StgFxRes> gBtlStageFxRes;

namespace {

constexpr i32 kDeepest = 1000; // of trees, for the game's stack

void bindPolygon(Binder &binder, const ColMesh &mesh, i32 number)
{
    // A mesh counts its places in units of 4 bytes. The product is 64 bits wide, so a huge number
    // can't wrap round to a small offset that looks right.
    for (const ColPoly &polygon : binder.list<ColPoly>(mesh.polygons * 4ull, number, 1))
        for (const u32 vertex : polygon.vertex)
            binder.list<Vec4>(mesh.vertices * 4ull, vertex, 1);
}

// Like all who walk the tree it calls itself only for what lies to the left, so only that counts as depth.
void bindNode(Binder &binder, const ColMesh &mesh, i32 number, i32 depth)
{
    for (;;) {
        const auto found = binder.list<ColNode>(mesh.nodes * 4ull, number, 1);
        if (found.empty() || ColNode_IsEmptyLeaf(&found[0]))
            return;
        const ColNode &node = found[0];
        // In a leaf, left is the number of a polygon and not of a node.
        if (ColNode_IsLeaf(&node))
            return bindPolygon(binder, mesh, node.left);
        if (!binder.check(depth, kDeepest))
            return;
        bindNode(binder, mesh, node.left, depth + 1);
        number = node.right;
    }
}

void bindMesh(Binder &binder, Ref<ColMesh> *place)
{
    const ColMesh *mesh = binder.maybe(place);
    // An empty mesh has no root, so node 0 must not be asked for.
    if (mesh && mesh->count > 0)
        bindNode(binder, *mesh, 0, 0);
}

// Without its pictures an animation stands still.
void bindAnimation(i32 pictures, StgTextureAnimation *animation)
{
    // A binder of its own keeps a broken animation from spoiling the stage's. It needs
    // gBtlStage->base, which BtlStage_Relocate sets before it comes here.
    Binder binder(gBtlStage->base, 4);
    for (const i32 texture : binder.list(&animation->textures, animation->count))
        binder.check(texture & StgGroup::kTexture, pictures);
    if (binder.isSound())
        return;
    File_LeaveOut(animation, "an animation of its textures");
    animation->count = 0;
}

void bindAnimation(i32 pictures, StgGroup *group)
{
    const StgTextureAnimation *animation = group->animation;
    const auto *first = gBtlStage->animations.get(), *end = first + gBtlStage->animationCount;
    // Compares addresses, so a pointer into the middle of an entry doesn't count as listed. The
    // animations must be bound by now.
    const bool isListed = std::find_if(first, end, [=](const auto &listed) { return &listed == animation; }) != end;
    if ((group->current & StgGroup::kTexture) >= pictures)
        group->current = isListed && animation->count ? static_cast<u16>(animation->textures[0]) : group->texture;
    if (isListed)
        return;
    File_LeaveOut(gBtlStage, "an animation of its textures");
    // The group keeps the picture it shows now and merely stops changing.
    group->texture = group->current & StgGroup::kTexture;
    group->animation = nullptr;
}

// Only the layers that are named here read all of it.
void bindLayer(Binder &binder, i32 pictures, i32 marks, StgLayer::Kind kind, StgLayer *layer)
{
    const bool isCutOut = kind == StgLayer::kCutOut;
    for (StgGroup &group : binder.list(&layer->groups, layer->count)) {
        if (isCutOut && binder.maybe(&group.animation))
            bindAnimation(pictures, &group);
        // A group without chunks draws nothing, so its picture may be missing. An animated one is
        // judged by the picture it shows now.
        if (group.count)
            binder.check(isCutOut && group.animation ? group.current & StgGroup::kTexture : group.texture, pictures);
        for (StgChunk &chunk : binder.list(&group.chunks, group.count)) {
            binder.check(chunk.mark, marks);
            // The packet is bound before its contents are looked at. Extra chunks of the cut-out
            // layer may do without one.
            if (!isCutOut || !chunk.isExtra)
                binder.check(binder.one(&chunk.packet) && Vu1Pkt_IsMesh(chunk.packet));
            if (kind == StgLayer::kDebris)
                binder.one(&chunk.matrix);
        }
    }
}

void bindPart(Binder &binder, i32 marks, StgPart *part)
{
    if (StgNode *node = binder.maybe(&part->node))
        binder.list(&node->keys, node->keyCount);
    for (Ref<StgChunk> &chunk : binder.list(&part->chunks, part->count)) {
        // The mark is read only once the chunk itself is known to be there.
        if (binder.one(&chunk))
            binder.check(chunk->mark, marks);
    }
}

// Cells and breaking objects may name parts that no set of the stage holds.
void bindPart(Binder &binder, i32 marks, Ref<StgPart> *place)
{
    if (StgPart *part = binder.maybe(place))
        bindPart(binder, marks, part);
}

void bindZone(Binder &binder, StgZone *zone)
{
    bindMesh(binder, &zone->mesh);
    binder.list(&zone->neighbours, zone->neighbourCount);
    binder.list(&zone->unused16, 0); // turned, but not checked
    for (StgObjMesh &object : binder.list(&zone->objectMeshes, zone->objectMeshCount))
        bindMesh(binder, &object.mesh);
}

void bindObject(Binder &binder, i32 marks, StgObjState *object)
{
    for (Ref<StgPart> &piece : binder.list(&object->pieces, object->pieceCount))
        bindPart(binder, marks, &piece);
    for (StgObjState::Look &look : object->looks) {
        bindPart(binder, marks, &look.whole);
        bindPart(binder, marks, &look.broken);
    }
}

// Returns how many there are. Nobody has seen yet whether a disc's sets count from the stage's record, as all else
// there does, or from themselves. Their pictures' records lie behind them, which tells the two apart.
i32 bindTextures(Binder &binder, BtlStageRecord *stage)
{
    auto set = Ref<TexSet>::at(stage->textureOffset);
    if (binder.one(&set)) {
        // If the set lies at 0x1000 and its records 0x80 behind it, the offset is 0x80 when
        // counted from the set, but 0x1080 from the stage's record. Only the first is below
        // 0x1000.
        const bool countsFromItself = set->recordOffset < stage->textureOffset;
        Res_RelocateOffsets(&stage->textures, countsFromItself ? static_cast<void *>(set) : stage->base, set);
    }
    // Comes before the count is read, which means nothing if the set wasn't found.
    binder.need();
    return static_cast<i32>(set->count);
}

void bindCells(Binder &binder, i32 marks, StgCell *cell, i32 depth)
{
    // The eighth child is handled by this loop and not by a call, so only the way through the
    // first seven adds to the depth.
    while (cell && binder.check(depth, kDeepest)) {
        binder.list(&cell->unused0, 0);
        // A cell without parts may still carry a count, which would make the list below look
        // broken.
        if (!cell->parts)
            cell->count = 0;
        for (Ref<StgPart> &part : binder.list(&cell->parts, cell->count))
            bindPart(binder, marks, &part);
        for (i32 i = 0; i < 7; i++)
            bindCells(binder, marks, binder.maybe(&cell->children[i]), depth + 1);
        cell = binder.maybe(&cell->children[7]);
    }
}

// Which of an entry's numbers are heights and depths: the file counts them the other way round.
struct InfoList {
    u32 size;
    i32 turned[4]; // offsets; 0 for none
};

// The rows follow the order of the lists in StgInfo. Each gives the bytes per entry and where in
// an entry the numbers to turn are, so an entry's first number can't be named.
constexpr InfoList kLists[kInfoLists] = {
    {64, {0x24, 0x28}},
    {16, {8}},
    {32, {4, 8, 0x14, 0x18}},
    {16, {4, 8}},
    {32, {4, 8, 0x14, 0x18}},
    {32, {4, 8, 0x14, 0x18}},
    {32, {4, 8, 0x14, 0x18}},
    {16, {}},
    {1, {}},
    {1, {}},
    {32, {4, 8}},
    {24, {4, 8}},
    {1, {}},
    {4, {}},
    {1, {}},
    {8, {}},
    {3, {}},
    {1, {}},
    {0, {}}, // nobody reads it
    {1, {}},
};

void turn(Real *value)
{
    *value = -*value;
}

// Turns places as it goes, so a list that proves broken may be half turned. The caller must drop
// it then.
bool bindFxRes(StgFxRes *res)
{
    Binder binder(res);
    for (StgFxRes::List &list : res->lists) {
        for (StgFxRes::Place &place : binder.list(&list.places, list.count)) {
            turn(&place.position.y);
            turn(&place.position.z);
        }
    }
    return binder.isSound();
}

bool bindPaths(StgPathTable *table)
{
    Binder binder(table);
    for (StgPath &path : binder.list(&table->paths, table->count))
        binder.list(&path.points, path.pointCount);
    return binder.isSound();
}

} // namespace

u8 *StgFile_GetMember(i32 member)
{
    return Pack_Find(gCommonRes->stage, member);
}

void BtlStage_Relocate(void *base)
{
    BtlStageRecord *stage = gBtlStage;
    if (!stage)
        return;
    Binder binder(base, 4);
    const auto marks = binder.list(&stage->marks, stage->markCount);
    // Cleared before anything is bound, so that the check at the end can tell whether binding has
    // written here.
    std::ranges::fill(marks, u8{0});
    stage->base = static_cast<u8 *>(base);
    const i32 pictures = bindTextures(binder, stage), markCount = stage->markCount;
    for (StgTextureAnimation &animation : binder.list(&stage->animations, stage->animationCount)) {
        if (binder.check(static_cast<void *>(&animation) >= stage + 1)) // it would write there in every frame
            bindAnimation(pictures, &animation);
    }
    binder.need();
    // A layer's kind is its place in the list, nothing stored in it.
    i32 kind = 0;
    for (StgLayer &layer : binder.list(&stage->layers, stage->layerCount))
        bindLayer(binder, pictures, markCount, static_cast<StgLayer::Kind>(kind++), &layer);
    // Only the first set is bound, even if the stage has more.
    for (StgPartSet &always : binder.list(&stage->partSets, std::min(stage->partSetCount, 1))) {
        for (StgPart &part : binder.list(&always.parts, always.count))
            bindPart(binder, markCount, &part);
    }
    for (StgZone &zone : binder.list(&stage->zones, stage->zoneCount))
        bindZone(binder, &zone);
    binder.one(&stage->limits);
    for (StgObjState &object : binder.list(&stage->objects, stage->objectCount))
        bindObject(binder, markCount, &object);
    bindCells(binder, markCount, binder.one(&stage->cells), 0);
    // Binding writes pointers into the records, so a mark that is no longer 0 shows that a record
    // overlaps the marks.
    binder.check(std::ranges::all_of(marks, [](u8 mark) { return mark == 0; })); // no record lies there
    binder.need();
}

void BtlStage_BindData(BtlStageRecord *stage, StgInfo *info)
{
    if (!info)
        return;
    stage->info = info;
    for (i32 i = 0; i < kInfoLists; i++) {
        const InfoList &row = kLists[i];
        StgInfo::List &list = info->lists[i];
        // Worked out in 64 bits, so a large count can't overflow. A negative one counts as none.
        const i64 size = i64{std::max(list.count, 0)} * row.size;
        // Each list gets its own binder, so one that is broken costs only itself.
        const auto bytes = Binder(info).list(&list.items, size);
        if (size > 0 && bytes.data() < reinterpret_cast<u8 *>(info + 1)) { // none, or where the lists themselves are
            File_LeaveOut(info, "a list of its places, lights or colours");
            list.count = 0;
            continue;
        }
        // Two entries of the first list take 128 bytes, and the numbers at 0x24, 0x28, 0x64 and
        // 0x68 are turned. A row of size 0 has no bytes, so the loop with its step of 0 never
        // starts.
        for (std::size_t entry = 0; entry < bytes.size(); entry += row.size) {
            for (const i32 offset : row.turned) {
                if (offset)
                    turn(reinterpret_cast<Real *>(&bytes[entry + static_cast<std::size_t>(offset)]));
            }
        }
    }
}

void BtlStage_BindFile(BtlStageRecord *stage)
{
    // Both are cleared first, so a stage without these lists doesn't go on with those of the stage
    // before.
    gBtlStageFxRes = nullptr;
    gStgPaths = nullptr;
    if (!gCommonRes->stage)
        return;
    BtlStage_BindData(stage, Pack_Find<StgInfo>(gCommonRes->stage, 2));

    auto *res = reinterpret_cast<StgFxRes *>(StgFile_GetMember(19));
    if (res && !std::memcmp(res->magic, "MEF0", 4)) {
        // The pointer is published only after everything in the list has been bound, so whoever
        // finds it set can use it whole.
        if (bindFxRes(res))
            gBtlStageFxRes = res;
        else
            File_LeaveOut(res, "its list of smoke, steam and geysers");
    }
    if (auto *paths = reinterpret_cast<StgPathTable *>(StgFile_GetMember(24))) {
        if (bindPaths(paths))
            gStgPaths = paths;
        else
            File_LeaveOut(paths, "its list of paths");
    }
}
