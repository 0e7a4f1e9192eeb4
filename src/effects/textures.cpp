/*
 * Gives effects' textures their places in GS memory for one frame and sends them there. Reserving
 * puts a record into a queue and moves a cursor for images and one for palettes; uploading walks
 * the queue in the same order. Uploading doesn't empty the queue, so EftVram_Reset has to come
 * before the next frame's reservations. Nothing here may be called before EftVram_Init, apart from
 * binding a set.
 */
#include "effects/textures.h"

#include "core/environment.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <utility>

// In blocks of GS memory.
static constexpr u32 kFirstClut = 0x2A00, kFirstImage = 0x2B00, kEnd = 0x4000;

struct EftVramUpload {
    enum Kind : u32 { kImage = 1, kClut = 2, kBoth = 3 };

    Ref<const TexRecord> record;
    // Places in blocks; each counts only if `kind` has its bit.
    u32 image, clut;
    u32 kind;
};

struct EftVram {
    u32 count; // of uploads in this frame
    u32 imageCursor, clutCursor;
};

static Ref<EftVram> gEftVram;
static EftVramUpload sEftUploads[2048];

void EftVram_Init()
{
    gEftVram = Heap_New<EftVram>();
    EftVram_Reset();
}

void EftVram_Term()
{
    Heap_Free(gEftVram);
    gEftVram = nullptr;
}

void EftVram_Reset()
{
    *gEftVram = {0, kFirstImage, kFirstClut};
}

// What a texture itself says of TEX0: everything but the places and how its colours are used.
static u64 getFormat(const TexRecord *record)
{
    // Clears bits 0 to 13, the image's place, and bits 34 to 50, which hold the use of alpha, the
    // function and the palette's place. getUse and EftVram_ClutBits fill the same bits, so the
    // mask and their shifts must agree.
    return record->tex0 & 0xFFF80003FFFFC000;
}

static u64 getUse(i32 alpha, i32 function)
{
    return static_cast<u64>(alpha) << 34 | static_cast<u64>(function) << 35;
}

static u32 take(u32 *cursor, u32 size)
{
    // Returns the old place: a size of 0x40 at 0x2B00 gives 0x2B00 and leaves the cursor at
    // 0x2B40.
    return std::exchange(*cursor, *cursor + size);
}

// Null without a texture, and when there is no room in the frame's queue or in GS memory: what lay behind the end would
// go into the frame buffers. Palettes that find no room among the others lie among the images.
static const EftVramUpload *reserve(const TexRecord *record, EftVramUpload::Kind kind)
{
    if (!record)
        return nullptr;
    EftVramUpload *end = sEftUploads + gEftVram->count;
    // The kind must match too, so a record reserved once whole and once as an image only takes two
    // places.
    const EftVramUpload *earlier = std::find_if(
        sEftUploads, end, [=](const EftVramUpload &upload) { return upload.kind == kind && upload.record == record; });
    if (earlier != end)
        return earlier;
    const auto sizeOf = [=](EftVramUpload::Kind part, u32 advance) {
        // A part that isn't asked for takes no room. The limit keeps a huge advance from wrapping
        // the cursor around, so that the test against kEnd still catches it.
        return kind & part ? std::min(advance, kEnd) : 0;
    };
    const u32 clutSize = sizeOf(EftVramUpload::kClut, record->clutAdvance);
    // Works on a copy, so that a texture that finds no room leaves the cursors as they were for
    // smaller ones.
    EftVram next = *gEftVram;
    const u32 image = take(&next.imageCursor, sizeOf(EftVramUpload::kImage, record->imageAdvance));
    // A palette of 8 blocks at 0x2AF8 ends at 0x2B00 and still fits. At 0x2AFC it would end at
    // 0x2B04, so it goes behind the image.
    const bool isAmongCluts = next.clutCursor + clutSize <= kFirstImage;
    const u32 clut = take(isAmongCluts ? &next.clutCursor : &next.imageCursor, clutSize);
    if (end == std::end(sEftUploads) || next.imageCursor > kEnd)
        return nullptr;
    next.count++;
    *gEftVram = next;
    *end = {record, image, clut, kind};
    return end;
}

u64 EftVram_AddTex(const EftTex *texture, i32 alpha, i32 function)
{
    const EftVramUpload *upload = reserve(texture->record, EftVramUpload::kBoth);
    if (!upload)
        return 0;
    return getFormat(texture->record) | getUse(alpha, function) | upload->image | EftVram_ClutBits(upload->clut);
}

u64 EftVram_AddImage(const EftTex *texture, i32 alpha, i32 function)
{
    const EftVramUpload *upload = reserve(texture->record, EftVramUpload::kImage);
    return upload ? getFormat(texture->record) | getUse(alpha, function) | upload->image : 0;
}

u32 EftVram_AddClut(const EftTex *texture)
{
    const EftVramUpload *upload = reserve(texture->record, EftVramUpload::kClut);
    // 0 can't be mistaken for a place, since the first palette lies at 0x2A00.
    return upload ? upload->clut : 0;
}

u64 EftVram_AddPair(const EftTex *image, const EftTex *clut)
{
    const u64 tex0 = EftVram_AddImage(image, 1, 0);
    // If the palette finds no room, the result is 0, but the image stays in the queue and is sent.
    const u32 place = tex0 ? EftVram_AddClut(clut) : 0;
    return place ? tex0 | EftVram_ClutBits(place) : 0;
}

u64 EftVram_Keep(EftTex *entries, u32 *kept, i32 index, const EftTex *image, const EftTex *clut)
{
    // The bit is set even when the pair found no room, so the entry then stays 0 and isn't tried
    // again in this frame.
    const u32 bit = 1u << (index & 31);
    if (!(*kept & bit))
        entries[index].tex0 = EftVram_AddPair(image, clut);
    *kept |= bit;
    return entries[index].tex0;
}

i32 EftTexSet_Bind(EftTex *entries, i32 most, u8 *pack)
{
    if (!pack)
        return 0;
    Ref<TexSet> set;
    Res_RelocateOffsets(&set, pack, reinterpret_cast<TexSet *>(pack));
    const i32 count = static_cast<i32>(std::min(set->count, static_cast<u32>(most)));
    // The entries point at records inside the pack, so it must stay in memory as long as the set
    // is used.
    for (i32 i = 0; i < count; i++)
        entries[i] = {set->records[i].tex0, &set->records[i]};
    return count;
}

static void trace()
{
    static u32 mostUploads, mostImages, mostCluts, frames;

    const EftVram &vram = *gEftVram;
    const bool isTest = Port_GetEnv("KLX_RENDER_TEST");
    if (isTest && Port_GetEnv("KLX_TEST_EFFECT_CAPACITY") &&
        (vram.imageCursor > mostImages || vram.clutCursor > mostCluts)) {
        mostImages = std::max(mostImages, vram.imageCursor);
        mostCluts = std::max(mostCluts, vram.clutCursor);
        std::fprintf(stderr, "effect capacity: count=%u image_end=%x clut_end=%x palette_overlap=%d address_wrap=%d\n",
                     vram.count, vram.imageCursor, vram.clutCursor, vram.clutCursor > kFirstImage,
                     vram.imageCursor > kEnd);
    }
    if (isTest && Port_GetEnv("KLX_TAG_RENDER_AUDIT") && ++frames % 60 == 0)
        std::fprintf(stderr, "tag vram audit: count=%u image=%x clut=%x\n", vram.count, vram.imageCursor,
                     vram.clutCursor);
    // Reports only a new peak, not each frame.
    if (vram.count > mostUploads) {
        mostUploads = vram.count;
        if (mostUploads > 128 && Port_GetEnv("KLX_VFX_TRACE"))
            std::printf("tag vram: upload high-water=%u capacity=%zu\n", mostUploads, std::size(sEftUploads));
    }
}

void EftVram_UploadAll()
{
    trace();
    for (u32 i = 0; i < gEftVram->count; i++) {
        const EftVramUpload &upload = sEftUploads[i];
        const i32 image = upload.kind & EftVramUpload::kImage ? static_cast<i32>(upload.image) : -1;
        // -1 stands for the part that this upload leaves out.
        const i32 clut = upload.kind & EftVramUpload::kClut ? static_cast<i32>(upload.clut) : -1;
        Tex_Upload(upload.record, image, clut);
    }
}

i32 Klx_TestEffectUploadQueue()
{
    constexpr u32 kTextures = 200;
    static TexRecord records[kTextures];
    static EftTex textures[kTextures];

    // The test throws away what the frame has reserved, here and at its end, so it must not run
    // between reserving and uploading.
    EftVram_Reset();
    for (u32 i = 0; i < kTextures; i++) {
        records[i] = {};
        records[i].imageAdvance = records[i].clutAdvance = 1;
        textures[i] = {0, &records[i]};
        EftVram_AddTex(&textures[i], 1, 0);
    }
    i32 failures = gEftVram->count != kTextures;
    for (u32 i = 0; i < kTextures; i++)
        failures += sEftUploads[i].record != &records[i];
    const EftVram before = *gEftVram;
    // Reserving the same 200 records again must find each one in the queue and move neither the
    // count nor the cursors.
    for (EftTex &texture : textures)
        EftVram_AddTex(&texture, 1, 0);
    failures += gEftVram->count != kTextures || gEftVram->imageCursor != before.imageCursor ||
                gEftVram->clutCursor != before.clutCursor;
    EftVram_Reset();
    return failures;
}
