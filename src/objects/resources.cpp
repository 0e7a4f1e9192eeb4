/*
 * Loads the model, motion and extra files of battle objects into slots that are found by key. A
 * request takes a free slot, sets ids and sizes and queues the reads. With fixed slots, keys 0 and
 * 1 have lasting buffers and the ordinary slots start at key 2; without them the ordinary ones
 * start at 0. A reload reads the new model into spare storage while the slot keeps its old one;
 * pendingKey lets only one run at a time, until a commit swaps the records or a drop forgets it.
 */
#include "objects/resources.h"

#include "battle/tag.h"
#include "core/memory_map.h"
#include "menus/roster.h"
#include "objects/files/character_files.h"
#include "objects/work.h"
#include "sys/files/file.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <span>
#include <utility>

// In tag-team battles the fighters from the third on wait here for their new files.
static BtlResFiles sTagReloadFiles;
// One bit for each kind that was staged. The commit swaps just these, so a kept file stays in its
// slot.
static u32 sTagReloadMask;
static i32 sTagReloadSlot = -1;

namespace {

enum ReloadedFile : u32 { kModel = 1, kMotion = 2, kExtra = 4 };

// The largest files of the disc.
constexpr i32 kModelSize = 946176, kMotionSize = 1443840, kExtraSize = 870400;

struct FileKind {
    BtlResFile BtlResFiles::*file;
    i32 size;
    u32 bit;
};
constexpr FileKind kKinds[] = {{&BtlResFiles::model, kModelSize, kModel},
                               {&BtlResFiles::motion, kMotionSize, kMotion},
                               {&BtlResFiles::extra, kExtraSize, kExtra}};

BtlResWork *resources()
{
    return &gBtlObjWork->resources;
}

// Other negative ids end up as kNone with size 0: -5 becomes -1. kKeep leaves both the id and the
// size alone.
void setId(BtlResFile *file, i32 id)
{
    if (id == BtlResFile::kKeep)
        return;
    file->id = std::max(id, BtlResFile::kNone);
    file->size = id >= 0 ? File_GetSize(id) : 0;
}

void setIds(BtlResFiles *files, i32 model, i32 motion, i32 extra)
{
    setId(&files->model, model);
    setId(&files->motion, motion);
    setId(&files->extra, extra);
}

void freeFile(BtlResFile *file)
{
    if (!file->data)
        return;
    Heap_Free(file->data);
    file->data = nullptr;
    file->size = 0;
    file->id = BtlResFile::kNone;
}

void freeFiles(BtlResFiles *files)
{
    for (const FileKind &kind : kKinds)
        freeFile(&(files->*kind.file));
}

// Into the buffer that the file has.
void loadInPlace(BtlResFile *file)
{
    if (file->id >= 0)
        file->data = static_cast<u8 *>(File_Request(file->id, file->data));
}

// Into a buffer of its own. In tag-team battles all buffers of a kind have one size, so that they are used again when
// fighters change.
void loadFresh(BtlResFile *file, i32 usualSize)
{
    // Freeing resets the id to kNone, so it is saved first and set again afterwards, which also
    // brings back the size.
    const i32 id = file->id;
    freeFile(file);
    setId(file, id);
    if (id < 0)
        return;
    // A model of 500000 bytes still gets a buffer of 946176. In other battles data is null at this
    // point, and the request is made without a buffer.
    if (TagBattle_Active() && file->size <= Heap_GetTotalSize()) // the request refuses what is larger
        file->data = static_cast<u8 *>(Port_GameBigAlloc(std::max(file->size, usualSize)));
    file->data = static_cast<u8 *>(File_Request(id, file->data));
}

// The buffer field is left out on purpose: each staging record goes on owning the block it was
// given, wherever the data pointers wander, and BtlRes_Term frees each block once through it.
void swapFiles(BtlResFile *a, BtlResFile *b)
{
    std::swap(a->data, b->data);
    std::swap(a->size, b->size);
    std::swap(a->id, b->id);
}

Ref<u8> allocBuffer(i32 size)
{
    void *buffer = Heap_Alloc(size, 64, 0, kHeapAnyRegion);
    return static_cast<u8 *>(std::memset(buffer, 0, static_cast<u32>(size)));
}

void initFixedSlots(BtlResWork *work)
{
    for (BtlResFile &file : work->staging) {
        file.buffer = allocBuffer(kModelSize);
        file.id = BtlResFile::kNone;
    }
    // Three model buffers serve two slots. The third is the spare for reloads; after a commit the
    // spare is the block that the reloaded slot used before.
    work->pendingSource = &work->staging[2];
    work->pendingSource->data = work->pendingSource->buffer;
    for (i32 key = 0; key < 2; key++) {
        BtlResSlot *slot = &work->fixed[key];
        slot->key = key;
        setIds(slot, BtlResFile::kNone, BtlResFile::kNone, BtlResFile::kNone);
        slot->model.data = work->staging[key].buffer;
        slot->motion.data = allocBuffer(kMotionSize);
        slot->extra.data = allocBuffer(kExtraSize);
    }
}

// Takes the first free slot in array order, so on a fresh work the keys go out in rising order.
BtlResSlot *takeSlot(std::span<BtlResSlot> slots)
{
    const auto isFree = [](const BtlResSlot &slot) { return !(slot.use & BtlResSlot::kTaken); };
    const auto found = std::find_if(slots.begin(), slots.end(), isFree);
    if (found == slots.end())
        return nullptr;
    found->use |= BtlResSlot::kTaken;
    return &*found;
}

BtlResSlot *findSlot(std::span<BtlResSlot> slots, i32 key)
{
    const auto found = std::find_if(slots.begin(), slots.end(), [key](const BtlResSlot &s) { return s.key == key; });
    return found == slots.end() ? nullptr : &*found;
}

void discardTagReload()
{
    freeFiles(&sTagReloadFiles);
    sTagReloadFiles = {};
    sTagReloadSlot = -1;
    sTagReloadMask = 0;
}

void stageTagReload(i32 key, const i32 (&ids)[3])
{
    // A model id with kNone for the other two means that only the model changes: {700, -1, -1}
    // gives mask 1, and motion and extra stay. {700, 800, -99} gives mask 3. With {-1, -1, -1} all
    // three are staged empty, mask 7, and the commit takes the slot's files away.
    const bool onlyModel = ids[0] >= 0 && ids[1] == BtlResFile::kNone && ids[2] == BtlResFile::kNone;
    // Releases what an earlier reload left here before buffers of the same sizes are asked for
    // again.
    discardTagReload();
    for (u32 i = 0; i < std::size(kKinds); i++) {
        if (ids[i] == BtlResFile::kKeep || (onlyModel && i > 0))
            continue;
        BtlResFile *file = &(sTagReloadFiles.*kKinds[i].file);
        file->id = std::max(ids[i], BtlResFile::kNone);
        loadFresh(file, kKinds[i].size);
        sTagReloadMask |= kKinds[i].bit;
    }
    sTagReloadSlot = key;
}

// False when no staged set belongs to the pending key, which tells the caller to swap the fixed
// slots' model instead. After the swap the old files lie in sTagReloadFiles and stay allocated
// until the next discard.
bool commitTagReload()
{
    if (sTagReloadSlot < 0 || sTagReloadSlot != resources()->pendingKey)
        return false;
    BtlResSlot *slot = BtlRes_GetSlot(sTagReloadSlot);
    for (const FileKind &kind : kKinds) {
        if (sTagReloadMask & kind.bit)
            swapFiles(&(slot->*kind.file), &(sTagReloadFiles.*kind.file));
    }
    sTagReloadSlot = -1;
    sTagReloadMask = 0;
    return true;
}

} // namespace

void BtlRes_Init(i32 withFixed)
{
    discardTagReload();
    // This forgets all pointers without freeing them, so an earlier work must have gone through
    // BtlRes_Term.
    BtlResWork *work = resources();
    *work = {};
    work->hasFixed = withFixed != 0;
    work->pendingKey = -1;
    if (withFixed)
        initFixedSlots(work);
    for (i32 i = 0; i < BtlResWork::kSlots; i++)
        work->slots[i].key = withFixed ? i + 2 : i;
}

void BtlRes_Term()
{
    discardTagReload();
    BtlResWork *work = resources();
    for (const BtlResSlot &slot : work->slots)
        BtlRes_Free(slot.key);
    // The fixed slots' models are not freed here, because their data points into the staging
    // buffers that the next loop frees.
    for (const BtlResSlot &slot : work->fixed) {
        Heap_Free(slot.motion.data);
        Heap_Free(slot.extra.data);
    }
    for (const BtlResFile &file : work->staging)
        Heap_Free(file.buffer);
}

// Sides 0 and 1 load into the fixed slots, later ones into ordinary slots. Only the model depends
// on costume and form; motion and extra are found by adding the character's number to a base.
i32 BtlObj_RequestCharaModel(i32 side, i32 character, i32 costume, i32 alternateForm)
{
    return BtlRes_Request(side < 2, Klx_ModelFile(character, costume, alternateForm), kFirstMotionFile + character,
                          kFirstExtraFile + character);
}

i32 BtlRes_Request(i32 fixed, i32 model, i32 motion, i32 extra)
{
    BtlResWork *work = resources();
    BtlResSlot *slot = fixed ? takeSlot(work->fixed) : takeSlot(work->slots);
    if (!slot)
        return -1;
    setIds(slot, model, motion, extra);
    for (const FileKind &kind : kKinds) {
        BtlResFile *file = &(slot->*kind.file);
        // Fixed slots read over their lasting buffers; ordinary ones give up what they hold and
        // get new memory.
        fixed ? loadInPlace(file) : loadFresh(file, kind.size);
    }
    // BtlRes_Reload turns down a slot above key 1 that lacks this mark.
    if (!fixed)
        slot->use |= BtlResSlot::kQueued;
    return slot->key;
}

BtlResSlot *BtlRes_GetSlot(i32 key)
{
    BtlResWork *work = resources();
    // Without fixed slots both of their keys are still 0, and a search for key 0 would wrongly
    // find one of them.
    if (BtlResSlot *slot = work->hasFixed ? findSlot(work->fixed, key) : nullptr)
        return slot;
    return findSlot(work->slots, key);
}

// Searches the ordinary slots only. The fixed ones keep their buffers until BtlRes_Term.
void BtlRes_Free(i32 key)
{
    BtlResSlot *slot = findSlot(resources()->slots, key);
    if (!slot)
        return;
    freeFiles(slot);
    slot->use = 0;
}

void BtlRes_Reload(i32 key, i32 model, i32 motion, i32 extra)
{
    BtlResWork *work = resources();
    BtlResSlot *slot = BtlRes_GetSlot(key);
    // There is one spare model buffer and one staged set, so a second reload has to wait for the
    // commit or the drop. A call that is turned down changes nothing.
    if (work->pendingKey >= 0 || !slot)
        return;
    if (TagBattle_Active() && key > 1) {
        if (!(slot->use & BtlResSlot::kQueued))
            return;
        stageTagReload(key, {model, motion, extra});
    } else if (key <= 1) {
        setId(work->pendingSource, model);
        loadInPlace(work->pendingSource);
        // With a model alone, such as 700, -1, -1, the fighter keeps his motion and extra.
        // Otherwise these are read straight over the ones in use, since only the model has a spare
        // buffer.
        if (motion != BtlResFile::kNone || extra != BtlResFile::kNone || model == BtlResFile::kNone) {
            setIds(slot, BtlResFile::kKeep, motion, extra);
            loadInPlace(&slot->motion);
            loadInPlace(&slot->extra);
        }
    } else {
        return;
    }
    work->pendingKey = key;
}

// Nothing here waits for the reads, so the caller must know that they are done. Without a pending
// reload it changes no slot and still returns 1.
i32 BtlRes_CommitReload()
{
    BtlResWork *work = resources();
    if (!commitTagReload() && work->pendingKey >= 0)
        swapFiles(&BtlRes_GetSlot(work->pendingKey)->model, work->pendingSource);
    work->pendingKey = -1;
    return 1;
}

void BtlRes_DropReload()
{
    discardTagReload();
    resources()->pendingKey = -1;
}

void BtlRes_LoadSingle(i32 fresh, BtlResFiles *files, i32 model)
{
    if (model <= 0)
        return;
    if (fresh)
        *files = {};
    // Motion and extra are overwritten without being freed, so the record must not own either of
    // them.
    files->motion = files->extra = {nullptr, 0, BtlResFile::kNone, nullptr};
    setId(&files->model, model);
    if (fresh)
        loadFresh(&files->model, kModelSize);
    else
        loadInPlace(&files->model);
}

void BtlRes_FreeSingle(BtlResFiles *files)
{
    freeFiles(files);
    *files = {};
}
