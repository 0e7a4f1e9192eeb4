/*
 * Turns an entry of an effect pack into tables that can be read by type and record.
 * EftEmit_LoadSet checks the set's sizes, notes where each part's records and textures begin,
 * allocates the texture sets and then walks the entries that follow. If there is no pack or the
 * check fails, the bind stays on an empty set, so bind->set can still be read and EftEmit_ForEach
 * visits nothing.
 */
#include "effects/shots/emitters/set.h"

#include "battle/scene.h"
#include "effects/kind.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/files/file.h"

// For effects whose set the disc lacks.
static const EftEmitSet gEmptySet{};

enum TextureSize : i32 { kFor32, kFor16, kFor8, kFor4 };

static TextureSize getTextureSize(i32 type)
{
    switch (type) {
    case kEmitLightRays:
        return kFor4;
    case kEmitQuads:
        return kFor8;
    case kEmitParticles:
    case kEmitRings:
    case kEmitLightning:
    case kEmitLinks:
    case kEmitBillboards:
    case kEmitRibbons:
    case kEmitChains:
        return kFor16;
    default:
        return kFor32;
    }
}

static bool hasColours(i32 type)
{
    return type != kEmitLightRays && type != kEmitSprites;
}

static const EftEmitPart *getParts(const EftEmitSet *set)
{
    return reinterpret_cast<const EftEmitPart *>(set + 1);
}

static bool isSound(const EftEmitSet *set)
{
    const u32 room = set ? File_GetRoom(set) : 0;
    // The header must fit before set->parts may be read; a null set has a room of 0 and stops
    // here. 2 parts and 3 records need 64 + 64 + 192 = 320 bytes.
    if (room < sizeof(EftEmitSet) ||
        room < sizeof(EftEmitSet) + set->parts * sizeof(EftEmitPart) + set->records * sizeof(EftEmitRec))
        return false;
    i32 records = 0, textureSets = 0;
    for (const EftEmitPart *part = getParts(set); part < getParts(set) + set->parts; part++) {
        if (part->type >= kEmitTypes)
            return false;
        records += part->records;
        if (part->type != kEmitRay)
            textureSets += part->textureSets;
    }
    // These sums bound the indices made later: into the set's own records and into the arrays of
    // kEmitRecords in the bind and the state.
    return records <= set->records && records <= kEmitRecords && textureSets <= kEmitTextureSets;
}

static void indexParts(EftEmitBind *bind)
{
    const EftEmitSet *set = bind->set;
    const EftEmitPart *parts = getParts(set);
    const EftEmitRec *records = reinterpret_cast<const EftEmitRec *>(parts + set->parts);
    u8 record = 0, pair = 0;
    for (const EftEmitPart *part = parts; part < parts + set->parts; part++) {
        i32 *textureSets = &bind->textureSets[getTextureSize(part->type)];
        // With 2 rays, then 3 particle records, then 1 ring, firstRecord is 0, 2 and 5, but
        // firstPair is 0, 0 and 3, as rays have no definitions.
        bind->parts[part->type] = {part, records + record, record, pair, static_cast<u8>(*textureSets), 0};
        record += part->records;
        if (part->type == kEmitRay)
            continue;
        pair += part->records;
        *textureSets += part->textureSets;
    }
}

template <class Visit>
static void forTextures(EftEmitBind *bind, Visit visit)
{
    visit(bind->textures32, kFor32);
    visit(bind->textures16, kFor16);
    visit(bind->textures8, kFor8);
    visit(bind->textures4, kFor4);
}

static void allocTextures(EftEmitBind *bind)
{
    forTextures(bind, [=](auto &sets, TextureSize size) {
        // Needs the totals that indexParts left; a size without sets stays null.
        if (const i32 count = bind->textureSets[size])
            sets = EftKind_New<std::remove_pointer_t<decltype(sets.get())>>(static_cast<u32>(count));
    });
}

static void loadTextures(EftEmitBind *bind, TextureSize size, i32 index, u8 *pack)
{
    forTextures(bind, [=](auto &sets, TextureSize kind) {
        if (kind == size)
            EftTexSet_Load(&sets[index], pack);
    });
}

// Entries must be taken in exactly the pack's order. For a set at entry 10 with one part of
// particles, 1 texture set and 2 records, 11 is the texture, 12 and 13 are the first record's
// definition and colours, 14 and 15 the second's.
static void bindEntries(EftEmitBind *bind, const void *pack, i32 entry)
{
    i32 textureSets[4] = {}, pair = 0;
    const EftEmitPart *parts = getParts(bind->set);
    for (const EftEmitPart *part = parts; part < parts + bind->set->parts; part++) {
        if (part->type == kEmitRay)
            continue;
        const TextureSize size = getTextureSize(part->type);
        for (i32 i = 0; i < part->textureSets; i++)
            loadTextures(bind, size, textureSets[size]++, Pack_Find(pack, ++entry));
        for (i32 i = 0; i < part->records; i++, pair++) {
            u8 *definition = Pack_Find(pack, ++entry);
            if (hasColours(part->type))
                bind->colours[pair] = Pack_Find(pack, ++entry);
            const bool isWhole = bind->colours[pair] || !hasColours(part->type);
            // A definition whose colours are missing isn't used either, so null here covers both
            // cases.
            bind->definitions[pair] = isWhole ? definition : nullptr;
        }
    }
}

void EftEmit_LoadSet(EftShotSlot *owner, EftEmitBind *bind, const void *pack, EftEmitSource source, i32 entry)
{
    *bind = {};
    bind->owner = owner;
    bind->set = &gEmptySet;
    if (source == kEmitFromCommonPack)
        pack = gCommonRes->commonEffects;
    if (!pack)
        return;
    const auto *set = Pack_Find<EftEmitSet>(pack, entry);
    if (!isSound(set)) {
        File_LeaveOut(pack, "an effect");
        return;
    }
    bind->set = set;
    indexParts(bind);
    allocTextures(bind);
    bindEntries(bind, pack, entry);
}

void EftEmit_FreeSet(EftEmitBind *bind)
{
    // Frees no memory: definitions, colours and textures keep their pointers, but no part leads to
    // them any more.
    bind->set = &gEmptySet;
    for (EftEmitBind::Part &part : bind->parts)
        part = {};
}

void EftEmit_BeginFrame(EftEmitBind *bind)
{
    forTextures(bind, [=](auto &sets, TextureSize size) {
        for (i32 i = 0; i < bind->textureSets[size]; i++)
            sets[i].kept = 0;
    });
}

void EftEmit_InitState(const EftEmitBind *bind, EftEmitState *state)
{
    EftEmit_ForEach(bind, [&](i32 type, i32 i) {
        // The sizes are indexed across the whole set, i only within the part.
        state->sizes[bind->parts[type].firstRecord + i] = EftEmit_GetRecord(bind, type, i)->size.start;
    });
    state->width = {bind->set->width.start, 0.0_r};
    state->speedCurve = {bind->set->speedCurve.start, 0.0_r};
}

const EftEmitRec *EftEmit_GetRecord(const EftEmitBind *bind, i32 type, i32 record)
{
    return bind->parts[type].records + record;
}
