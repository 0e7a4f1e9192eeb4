/*
 * Makes the GPU texture for a cache entry from one of three sources: a pack's replacement, a
 * version redrawn by the menu text renderer, or the game's own texels decoded from GS memory.
 * Picture_Make looks for the replacement first and skips decoding where nothing else needs the
 * pixels. Otherwise they are averaged, perhaps swapped, redrawn or shaded, and uploaded. A
 * replacement that can't go up yet leaves its number in the entry, so that pack_arrived can put it
 * in later.
 */
#include "gs/texture/picture.h"

#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/settings.h"
#include "gs/draw/statistics.h"
#include "gs/memory/memory.h"
#include "gs/placement/aspect.h"
#include "gs/texture/cache.h"
#include "gs/texture/content_key.h"
#include "gs/texture/decode.h"
#include "gs/texture/look_filter.h"
#include "gs/texture/packs/packs.h"
#include "gs/texture/pixels.h"
#include "platform/clock.h"
#include "text/labels/menu_labels.h"
#include "text/menu_text.h"
#include "ui/mods.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr i32 kOpaqueEverywhere = 255;

// A mean weighted by alpha, so that the colour of transparent texels doesn't count: red 200 with
// alpha 128 beside any colour with alpha 0 gives 200 / 255. Without any weight the result is
// white.
class AverageColour {
public:
    void add(u32 texel)
    {
        const double alpha = texel >> 24;
        weight_ += alpha;
        for (u32 i = 0; i < 3; i++)
            sums_[i] += alpha * (texel >> i * 8 & 0xFF);
    }

    void store(float out[3]) const
    {
        for (u32 i = 0; i < 3; i++)
            out[i] = weight_ > 0 ? static_cast<float>(sums_[i] / weight_ / 255) : 1;
    }

private:
    double sums_[3]{};
    double weight_ = 0;
};

void averageOf(const Pixels &pixels, float out[3])
{
    const i32 count = pixels.width * pixels.height;
    AverageColour average;
    // The step is rounded up, so at most 64 texels are sampled: 256 by 256 has a step of 1024, 10
    // by 10 a step of 2.
    for (i32 i = 0; i < count; i += (count + 63) / 64)
        average.add(pixels.words[static_cast<u32>(i)]);
    average.store(out);
}

// Leaves output null for decode to set; averageOfMemory needs only the palette and the place in
// memory.
GsTexDecodeJob decodeJob(const GsTexRequest &r)
{
    GsTexDecodeJob job{};
    job.tbp0 = r.tex0.base;
    job.tbw = r.tex0.width;
    job.psm = r.tex0.psm;
    job.width = r.width;
    job.height = r.height;
    if (r.paletted)
        Texture_ReadPalette(r.tex0.clutBase, r.tex0.clutPsm, r.bits, job.palette);
    return job;
}

Pixels decode(const GsTexRequest &r)
{
    Pixels pixels(r.width, r.height);
    // Without memory the words stay null, which Picture_Make checks for.
    if (pixels.words) {
        GsTexDecodeJob job = decodeJob(r);
        job.output = pixels.words.get();
        Texture_Decode(job);
    }
    return pixels;
}

// Without decoding the texture: a pack's picture stands in for it, but effects still light their surroundings.
void averageOfMemory(const GsTexRequest &r, float out[3])
{
    const GsTexDecodeJob job = decodeJob(r);
    const i32 columns = std::min(r.width, 8), rows = std::min(r.height, 8);
    AverageColour average;
    for (i32 j = 0; j < rows; j++) {
        for (i32 i = 0; i < columns; i++) {
            // Samples the middle of each field of a grid of up to 8 by 8: with a width of 64, x
            // runs 4, 12 and so on to 60. With a width of 4 it is each column once.
            const u32 x = static_cast<u32>((r.width / 2 + i * r.width) / columns);
            const u32 y = static_cast<u32>((r.height / 2 + j * r.height) / rows);
            const u32 value = Gs_VramRead(r.tex0.base, r.tex0.width, r.tex0.psm, x, y);
            average.add(r.paletted ? job.palette[value] : Gs_Expand(value, r.tex0.psm));
        }
    }
    average.store(out);
}

// The pack's picture, when it is loaded and can be uploaded now.
bool findReplacement(const GsTexRequest &r, GsTexCacheEntry *entry, TexPackImage *image)
{
    if (!sTexPackOn || TexPack_Count() <= 0)
        return false;
    const i32 index =
        TexPack_Lookup(r.tex0.base, r.tex0.width, r.tex0.psm, static_cast<u32>(r.width), static_cast<u32>(r.height),
                       r.tex0.hasAlpha, r.tex0.clutBase, r.tex0.clutPsm, &entry->packAlpha);
    const i32 state = index >= 0 ? TexPack_Get(index, image) : -1;
    if (state < 0)
        return false;
    // The budget is asked last, as it books the bytes when it agrees.
    if (state > 0 && sBackend->slots() >= image->levels && pack_budget_take(*image)) {
        gGpuTexReplaced++;
        return true;
    }
    // Still loading, or not to be uploaded in this frame: the game's own picture goes up for now,
    // and pack_arrived uses this number to replace it.
    entry->packIndex = index;
    return false;
}

// The menu text renderer's own version of the picture, when it has one.
bool drawAnew(const GsTexRequest &r, Pixels *pixels, GsTexCacheEntry *entry)
{
    const u64 start = Clock_Now();
    i32 width = 0, height = 0;
    i32 kind = kTexFontSheet;
    u8 *drawn = MenuText_RenderGlyphs(pixels->bytes(), r.width, r.height, r.tex0.base, r.tex0.clutBase, r.rasterScale,
                                      &width, &height);
    if (!drawn) {
        kind = kTexMenuLabel;
        drawn = MenuText_Render(pixels->bytes(), r.width, r.height, r.paletted, r.rasterScale, &width, &height);
    }
    if (Port_GetEnv("KLW_FONT_LOG"))
        std::fprintf(stderr, "font: frame %u: %ux%u %s %.3f ms\n", gGsFrame.load(), static_cast<u32>(r.width),
                     static_cast<u32>(r.height), drawn ? "drawn" : "left",
                     static_cast<double>(Clock_Now() - start) / 1e6);
    if (!drawn)
        return false;
    // Frees the old pixels, which both renderers read, so it can't come any earlier.
    pixels->words.reset(reinterpret_cast<u32 *>(drawn));
    pixels->width = width;
    pixels->height = height;
    entry->kind = kind;
    // Drops a replacement that is still on its way, or pack_arrived would later put it in place of
    // the redrawn picture.
    entry->packIndex = -1;
    return true;
}

void applyShading(i32 strength, Pixels *pixels)
{
    // The filter has a width of its own for the result, hence the second buffer. Without memory
    // for it the picture goes up unshaded.
    Pixels shaded(LookFilter_Width(pixels->width), pixels->height);
    if (!shaded.words)
        return;
    LookFilter_Apply(pixels->words.get(), pixels->width, pixels->height, strength, shaded.words.get());
    *pixels = std::move(shaded);
}

void dump(const Pixels &pixels)
{
    static u32 number;
    const char *folder = Port_GetEnv("KLW_TEX_DUMP");
    if (!folder)
        return;
    char path[512];
    // The file is bare RGBA without a header, so its name has to carry the size. The running
    // number keeps textures of the same frame apart.
    std::snprintf(path, sizeof path, "%s/tex_%05u_f%06u_%ux%u.rgba", folder, number++, gGsFrame.load(),
                  static_cast<u32>(pixels.width), static_cast<u32>(pixels.height));
    if (std::FILE *file = std::fopen(path, "wb")) {
        std::fwrite(pixels.words.get(), 4, static_cast<u32>(pixels.width * pixels.height), file);
        std::fclose(file);
    }
}

i32 upload(Pixels pixels, GsTexCacheEntry *entry)
{
    dump(pixels);
    const u32 width = static_cast<u32>(pixels.width), height = static_cast<u32>(pixels.height);
    const GsTexture texture = sBackend->tex_create(width, height, 0, 1);
    if (!texture)
        return 0;
    // release hands the pixels over with the call, and nothing here frees them afterwards. When
    // tex_create fails above, they still belong to the parameter and go with it.
    if (!sBackend->tex_upload(texture, 0, width, height, 0, pixels.words.release(), width * height * 4)) {
        sBackend->tex_destroy(texture);
        return 0;
    }
    entry->handle = texture;
    entry->width = pixels.width;
    entry->height = pixels.height;
    entry->bytes = u64{width} * height * 4;
    return 1;
}

i32 uploadReplacement(const TexPackImage &image, GsTexCacheEntry *entry)
{
    // A handle of 0 means failure, and the result says so, although the other fields are filled in
    // all the same.
    entry->handle = pack_texture(image);
    entry->kind = kTexPack;
    entry->width = static_cast<i32>(image.width);
    entry->height = static_cast<i32>(image.height);
    entry->bytes = Packs_Bytes(image);
    entry->alphaMax = entry->packAlpha;
    return entry->handle != 0;
}

} // namespace

i32 Picture_Make(const GsTexRequest &r, GsTexCacheEntry *entry)
{
    // alphaMax stays at 255 for everything but a pack's picture. packAlpha may be lowered by the
    // lookup and is kept for a replacement that comes later.
    entry->alphaMax = entry->packAlpha = kOpaqueEverywhere;
    entry->packIndex = -1;
    std::fill_n(entry->avgColour, 3, 1.0f);

    // Its pointers lead into the store's memory and last until the next TexPack_Get, so the
    // picture has to be uploaded within this call.
    TexPackImage image;
    const bool replaced = findReplacement(r, entry, &image);
    const bool offered = r.brazilian || r.sharedFont ||
                         MenuText_WantsTexture(r.width, r.height, r.paletted, r.tex0.base, r.tex0.clutBase);
    // The short way, without decoding. A texture that may hold battle text takes the long one even
    // with a replacement, since battleText is judged by the decoded pixels.
    if (replaced && !offered && !MenuText_MayHaveBattleTexture(r.width, r.height, r.paletted)) {
        if (!gPortMenuMode && Mods_Look()->energyLight > 0)
            averageOfMemory(r, entry->avgColour);
        return uploadReplacement(image, entry);
    }

    Pixels pixels = decode(r);
    // A replacement doesn't need the decoded pixels, so it can still go up.
    if (!pixels.words)
        return replaced && uploadReplacement(image, entry);
    // Before the swap and the redrawing, so the average is that of the game's own texels.
    averageOf(pixels, entry->avgColour);
    if (r.paletted && !replaced)
        MenuLabels_ArtSwap(pixels.bytes(), r.width, r.height);
    MenuText_NewTexture();
    entry->battleText = MenuText_IsBattleTexture(pixels.bytes(), r.width, r.height, r.paletted);

    // A replacement gives way to a redrawn picture only where the text renderer was offered the
    // texture.
    const bool anew = (!replaced || offered) && drawAnew(r, &pixels, entry);
    // For a shared font the replacement is passed over even when nothing was redrawn, and the
    // game's pixels go up.
    if (replaced && !r.sharedFont && !anew)
        return uploadReplacement(image, entry);
    if (r.shading && !anew)
        applyShading(r.shading, &pixels);
    return upload(std::move(pixels), entry);
}
