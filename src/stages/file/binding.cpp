#include "stages/file/binding.h"

#include "stages/file/info.h"
#include "stages/path.h"
#include "sys/collision/mesh.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/gfx/texture_set.h"

#include <cstring>
#include <span>

Ref<StgFxRes> gBtlStageFxRes;

namespace {

// Offsets count units from a base: words in the record, bytes elsewhere.
class Binder {
public:
    Binder(void *base, u32 unit) : base_(base), unit_(unit), room_(StgFile_GetRoom(base)) {}

    template <class T>
    std::span<T> list(Ref<T> *items, i32 count) const
    {
        const u64 offset = u64{items->address()} * unit_;
        if (count > 0 && offset + static_cast<u64>(count) * sizeof(T) > room_)
            File_Refuse(base_);
        *items = Ref<T>::at(base_.address() + static_cast<u32>(offset));
        return {items->get(), count > 0 ? static_cast<std::size_t>(count) : 0};
    }

    template <class T>
    T &one(Ref<T> *item) const
    {
        return list(item, 1).front();
    }

    // 0 and -1 stand for nothing.
    template <class T>
    T *maybe(Ref<T> *item) const
    {
        constexpr u32 kNothing = 0xFFFFFFFF;
        if (item->address() == kNothing)
            *item = nullptr;
        return *item ? &one(item) : nullptr;
    }

    // A place in a list of so many.
    void check(i32 number, i32 count) const
    {
        if (number >= count)
            File_Refuse(base_);
    }

private:
    Ref<void> base_;
    u32 unit_;
    u32 room_;
};

void bindLayer(const Binder &binder, const BtlStageRecord &stage, StgLayer *layer)
{
    const i32 pictures = static_cast<i32>(stage.textures->count);
    for (StgGroup &group : binder.list(&layer->groups, layer->count)) {
        if (group.count)
            binder.check(group.texture, pictures);
        if (const StgTextureAnimation *animation = binder.maybe(&group.animation)) {
            auto textures = Ref<i32>::at(animation->textures);
            for (const i32 texture : binder.list(&textures, animation->count))
                binder.check(texture & StgGroup::kTexture, pictures);
            binder.check(group.current & StgGroup::kTexture, pictures);
        }
        for (StgChunk &chunk : binder.list(&group.chunks, group.count)) {
            binder.check(chunk.mark, stage.markCount);
            binder.one(&chunk.packet);
            binder.one(&chunk.matrix);
        }
    }
}

void bindPart(const Binder &binder, const BtlStageRecord &stage, StgPart *part)
{
    binder.maybe(&part->node);
    for (Ref<StgChunk> &chunk : binder.list(&part->chunks, part->count))
        binder.check(binder.one(&chunk).mark, stage.markCount);
}

void bindZone(const Binder &binder, StgZone *zone)
{
    binder.one(&zone->mesh);
    binder.list(&zone->neighbours, zone->neighbourCount);
    binder.list(&zone->unused16, 0);
    for (StgObjMesh &object : binder.list(&zone->objectMeshes, zone->objectMeshCount))
        binder.one(&object.mesh);
}

void bindObject(const Binder &binder, StgObjState *object)
{
    for (Ref<StgPart> &piece : binder.list(&object->pieces, object->pieceCount))
        binder.maybe(&piece);
    for (StgObjState::Look &look : object->looks) {
        binder.maybe(&look.whole);
        binder.maybe(&look.broken);
    }
}

void bindTextures(const Binder &binder, BtlStageRecord *stage)
{
    auto set = Ref<TexSet>::at(stage->textureOffset);
    Res_RelocateOffsets(&stage->textures, stage->base, &binder.one(&set));
}

void bindCells(const Binder &binder, StgCell *cell)
{
    while (cell) {
        binder.maybe(&cell->unused0);
        if (cell->parts) {
            for (Ref<StgPart> &part : binder.list(&cell->parts, cell->count))
                binder.maybe(&part);
        }
        for (i32 i = 0; i < 7; i++)
            bindCells(binder, binder.maybe(&cell->children[i]));
        cell = binder.maybe(&cell->children[7]);
    }
}

// Which of an entry's numbers are heights and depths: the file counts them the other way round.
struct InfoList {
    u32 size;
    i32 turned[4]; // offsets; 0 for none
};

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
    {1, {}},
    {1, {}},
};

void turn(Real *value)
{
    *value = -*value;
}

void bindFxRes(StgFxRes *res)
{
    const Binder binder(res, 1);
    for (StgFxRes::List &list : res->lists) {
        for (StgFxRes::Place &place : binder.list(&list.places, list.count)) {
            turn(&place.position.y);
            turn(&place.position.z);
        }
    }
}

void bindPaths(StgPathTable *table)
{
    if (table->isBound)
        return;
    table->isBound = 1;
    const Binder binder(table, 1);
    for (StgPath &path : binder.list(&table->paths, table->count))
        binder.list(&path.points, path.pointCount);
}

} // namespace

u8 *StgFile_GetMember(i32 member)
{
    const Ref<u8> file = gCommonRes->stage;
    if (!file)
        return nullptr;
    const u32 begin = Mem_ReadU32(file + 4 * member), end = Mem_ReadU32(file + 4 * member + 4);
    return begin == end ? nullptr : Archive_GetEntry(file, member);
}

u32 StgFile_GetRoom(const void *data)
{
    // The largest stages lie outside the heap.
    const u64 offset = Ref(static_cast<const u8 *>(data)).address() - u64{gCommonRes->stage.address()};
    const auto size = static_cast<u32>(gCommonRes->stageSize);
    return gCommonRes->stage && offset < size ? size - static_cast<u32>(offset) : File_GetRoom(data);
}

void BtlStage_Relocate(void *base)
{
    BtlStageRecord *stage = gBtlStage;
    if (!stage)
        return;
    stage->base = static_cast<u8 *>(base);
    const Binder binder(base, 4);
    bindTextures(binder, stage);
    for (StgTimer &timer : binder.list(&stage->timers, stage->timerCount))
        binder.list(&timer.unused4, 0);
    for (StgLayer &layer : binder.list(&stage->layers, stage->layerCount))
        bindLayer(binder, *stage, &layer);
    for (StgPartSet &set : binder.list(&stage->partSets, stage->partSetCount)) {
        for (StgPart &part : binder.list(&set.parts, set.count))
            bindPart(binder, *stage, &part);
    }
    binder.list(&stage->marks, stage->markCount);
    for (StgNode &node : binder.list(&stage->nodes, stage->nodeCount))
        binder.list(&node.keys, node.keyCount);
    for (StgZone &zone : binder.list(&stage->zones, stage->zoneCount))
        bindZone(binder, &zone);
    binder.one(&stage->limits);
    for (StgObjState &object : binder.list(&stage->objects, stage->objectCount))
        bindObject(binder, &object);
    bindCells(binder, &binder.one(&stage->cells));
}

void BtlStage_BindData(BtlStageRecord *stage, StgInfo *info)
{
    if (!info)
        return;
    stage->info = info;
    const Binder binder(info, 1);
    for (i32 i = 0; i < kInfoLists; i++) {
        const InfoList &row = kLists[i];
        StgInfo::List &list = info->lists[i];
        if (list.count > 0 && u64{row.size} * static_cast<u32>(list.count) > StgFile_GetRoom(info))
            File_Refuse(info);
        const auto bytes = binder.list(&list.items, std::max(list.count, 0) * static_cast<i32>(row.size));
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
    if (stage->info)
        return;
    gBtlStageFxRes = nullptr;
    gStgPaths = nullptr;
    if (!gCommonRes->stage)
        return;
    BtlStage_BindData(stage, reinterpret_cast<StgInfo *>(StgFile_GetMember(2)));

    auto *res = reinterpret_cast<StgFxRes *>(StgFile_GetMember(19));
    if (res && !std::memcmp(res->magic, "MEF0", 4)) {
        bindFxRes(res);
        gBtlStageFxRes = res;
    }
    if (auto *paths = reinterpret_cast<StgPathTable *>(StgFile_GetMember(24))) {
        bindPaths(paths);
        gStgPaths = paths;
    }
}

void StgOfsTable_Relocate(StgOfsTable *table)
{
    if (table->isBound)
        return;
    table->isBound = 1;
    const Binder binder(table, 1);
    for (i32 i = 0; i < table->count; i++)
        binder.one(&table->entries[i]);
}

u8 *StgOfsTable_Get(const StgOfsTable *table, i32 index)
{
    return index < table->count ? table->entries[index].get() : nullptr;
}

i32 StgOfsTable_GetCount(const StgOfsTable *table)
{
    return table->count;
}
