/*
 * Decides whether a texture has lettering to draw anew, going from size over a hash of samples to
 * a hash of all pixels. The hashes of one texture are kept in sTexHash, known by address and size,
 * so MenuText_NewTexture must be called before other pixels at the same address are looked at. The
 * MenuText methods lock sLock themselves, while label_could_be and texture_hash leave that to
 * their callers.
 */
#include "text/drawing/texture_probe.h"

#include "core/fnv_hash.h"
#include "text/drawing/font_sheets.h"
#include "text/fonts/menu_fonts.h"
#include "text/labels/label_list.h"
#include "text/labels/label_preparation.h"
#include "text/menu_text.h"
#include "text/pixel_hash.h"

#include <algorithm>
#include <optional>

namespace {

struct Probe {
    const u8 *pixels;
    i32 width, height;
    // Empty until first asked for, so a texture that fails the quick look never pays for the full
    // hash.
    std::optional<u64> full, sampled;
};
Probe sTexHash;

Probe *probe(const u8 *pixels, i32 width, i32 height)
{
    if (sTexHash.pixels != pixels || sTexHash.width != width || sTexHash.height != height)
        sTexHash = {pixels, width, height, {}, {}};
    return &sTexHash;
}

bool hasBattleLabel(i32 width, i32 height)
{
    return std::ranges::any_of(LabelList_Get(), [=](const MenuTextLabel &label) {
        return label.font_face && label.width == width && label.height == height;
    });
}

// Asked before the lock is taken, so that nobody waits while no font is chosen.
bool anyFontChosen()
{
    return MenuFonts_DrawLabels() || sText.uses[kSharedFontRole].choice;
}

bool isRedrawnSheet(u32 texture, u32 palette)
{
    return sText.uses[kSharedFontRole].choice && FontSheets_IsShared(texture, palette);
}

} // namespace

bool label_could_be(const u8 *pixels, i32 width, i32 height, bool battleOnly)
{
    std::optional<u64> &sampled = probe(pixels, width, height)->sampled;
    if (!sampled)
        sampled = PixelHash_OfSamples(reinterpret_cast<const u32 *>(pixels), width, height);
    return std::ranges::any_of(LabelList_Get(), [&](const MenuTextLabel &label) {
        // A label whose quick is 0 passes by its size alone, and the full hash has to decide.
        return label.width == width && label.height == height && (label.font_face || !battleOnly) &&
               (label.quick == 0 || label.quick == *sampled);
    });
}

u64 texture_hash(const u8 *pixels, i32 width, i32 height)
{
    std::optional<u64> &full = probe(pixels, width, height)->full;
    // Four bytes a pixel, multiplied in 64 bits so that large sizes can't overflow.
    if (!full)
        full = FnvHash_Of(pixels, static_cast<u64>(width) * static_cast<u64>(height) * 4);
    return *full;
}

void MenuText_NewTexture()
{
    const std::lock_guard lock(sLock);
    sTexHash = {};
}

i32 MenuText_MayHaveBattleTexture(i32 width, i32 height, i32 paletted)
{
    if (width < 1 || height < 1 || !paletted)
        return 0;
    const std::lock_guard lock(sLock);
    return hasBattleLabel(width, height);
}

i32 MenuText_IsBattleTexture(const u8 *pixels, i32 width, i32 height, i32 paletted)
{
    if (!paletted || !pixels || width < 1 || height < 1)
        return 0;
    const std::lock_guard lock(sLock);
    // The size is compared before any pixel is read, and only labels of the battle count here.
    if (!hasBattleLabel(width, height) || !label_could_be(pixels, width, height, true))
        return 0;
    const u64 hash = texture_hash(pixels, width, height);
    return std::ranges::any_of(LabelList_Get(), [=](const MenuTextLabel &label) {
        return label.font_face && label.width == width && label.height == height && label.hash == hash;
    });
}

i32 MenuText_WantsTexture(i32 width, i32 height, i32 paletted, u32 tbp0, u32 cbp)
{
    if (!anyFontChosen())
        return 0;
    const std::lock_guard lock(sLock);
    // A sheet is known by tbp0 and cbp, lettering so far by its size alone, so a yes may still
    // turn out to have no label.
    return isRedrawnSheet(tbp0, cbp) || (paletted && MenuFonts_DrawLabels() && LabelList_IsSize(width, height));
}

// Changes with everything that a texture's new picture depends on.
u32 MenuText_TexKey(i32 width, i32 height, i32 paletted, u32 tbp0, u32 cbp, i32 rasterScale)
{
    // The products wrap at 32 bits. The factors are odd, so two different values of one input
    // never give the same product.
    u32 key = paletted ? gCatalogEpoch * 0x9E3779B9 : 0;
    if (!anyFontChosen())
        return key;
    const std::lock_guard lock(sLock);
    const auto choice = [](MenuFontRole role) { return static_cast<u32>(sText.uses[role].choice.load()); };
    const u32 scale = static_cast<u32>(rasterScale);
    // The conditions are those of MenuText_WantsTexture. A texture that no font touches keeps its
    // key when a font or the scale changes.
    if (paletted && MenuFonts_DrawLabels() && LabelList_IsSize(width, height))
        key ^= choice(kMenuFontRole) * 0x85EBCA6B ^ choice(kBattleFontRole) * 0x27D4EB2D ^ scale * 0x9E3779B9;
    if (isRedrawnSheet(tbp0, cbp))
        key ^= FontSheets_Generation() * 0x165667B1 ^ choice(kSharedFontRole) * 0xC2B2AE35 ^ scale * 0x27D4EB2D;
    return key;
}
