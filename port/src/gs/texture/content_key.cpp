/*
 * Turns a context's TEX0 into a request whose key follows the memory behind the texture and the
 * options that alter its look. ContentKey_Describe first compares page generations with those of
 * the last request and returns that one if nothing moved. Otherwise it fills the fields,
 * contentKey mixes hashes of the pages, the palette and the options, and the result is kept for
 * the next call. ContentKey_Forget must run when generations no longer vouch for contents.
 */
#include "gs/texture/content_key.h"

#include "core/environment.h"
#include "core/files/profile.h"
#include "core/fnv_hash.h"
#include "gs/chain.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/memory/memory.h"
#include "gs/memory/swizzle.h"
#include "gs/placement/aspect.h"
#include "gs/texture/cache.h"
#include "gs/texture/packs/packs.h"
#include "text/labels/menu_labels.h"
#include "text/menu_text.h"
#include "ui/mods.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr u64 kPaletteLoad = 7ull << 61;
constexpr i32 kLargestSide = 1024;

// The same texture looks different with these on, so it gets an entry of its own.
constexpr u32 kSharedFontKey = 0xB007F017;
constexpr u32 kLookKey = 0x70017000;
constexpr u32 kPackKey = 0x5BD1E995;

// A slot holds one palette, and another that falls on the same slot replaces it. The tag is stored
// plus 1 so that a zeroed slot matches nothing.
struct PaletteHash {
    u32 tagPlus1;
    u32 generations[2]; // of the two pages that a palette can lie on
    u32 hash;
};
PaletteHash sPaletteHashes[1024];

u32 paletteHash(const GsTexRequest &r)
{
    const u32 base = r.tex0.clutBase;
    const u32 tag = base << 5 | static_cast<u32>(r.tex0.clutPsm) << 1 | (r.bits == 8);
    const u32 page = base / kGsBlocksPerPage;
    const u32 first = gGsPageGen[page], second = gGsPageGen[(page + 1) % kGsPages];
    PaletteHash &known = sPaletteHashes[tag * 0x9E3779B1 >> 22];
    if (known.tagPlus1 == tag + 1 && known.generations[0] == first && known.generations[1] == second)
        return known.hash;

    const u32 columns = r.bits == 8 ? 16 : 8;
    const u32 count = r.bits == 8 ? 256 : 16;
    // The words are hashed in the order they lie, without the reordering that Texture_ReadPalette
    // does for 8 bits: a fixed order is enough to tell palettes apart.
    u32 hash = kFnv32Start;
    for (u32 k = 0; k < count; k++)
        hash = FnvHash_AddWord(hash, Gs_VramRead(base, 1, r.tex0.clutPsm, k % columns, k / columns));
    known = {tag + 1, {first, second}, hash};
    return hash;
}

// Pages are not wrapped at the end of memory yet.
struct PageRange {
    u32 first, last;
};

// As many pages as the texture's rows have bytes, and one more.
PageRange linearPages(const GsTexRequest &r)
{
    // Texels of 24 bits lie in 32-bit words. A texture of 256 by 256 with 8 bits in a buffer 256
    // wide has 65536 bytes, so the range runs from first to first + 8; the extra page covers a
    // base in the middle of a page.
    const u32 texelBits = r.bits == 24 ? 32 : static_cast<u32>(r.bits);
    const u32 rowTexels = r.tex0.width ? r.tex0.width * 64 : 64;
    const u32 bytes = rowTexels * static_cast<u32>(r.height) * texelBits / 8;
    const u32 first = r.tex0.base / kGsBlocksPerPage;
    return {first, first + (bytes + 8191) / 8192};
}

// Rows of pages are as wide as the buffer, so a low texture reaches further than that.
template <class Each>
void forEachPageBeyond(const GsTexRequest &r, PageRange linear, Each each)
{
    Gs_ForEachPageRow(r.tex0.base, r.tex0.width, r.tex0.psm, 0, 0, static_cast<u32>(r.width),
                      static_cast<u32>(r.height), [&](u32 first, u32 last) {
                          // Starts behind the linear range, so that no page of that range is added
                          // twice.
                          for (u32 page = std::max(first, linear.last + 1); page <= last; page++)
                              each(page);
                      });
}

u32 pagesHash(const GsTexRequest &r)
{
    const PageRange linear = linearPages(r);
    u32 hash = 0;
    // The page's distance from the first one goes in and each step builds on the one before, so
    // the order of the pages counts too.
    const auto add = [&](u32 page) { hash = FnvHash_Add32(hash, Gs_PageHash(page)) + page - linear.first; };
    for (u32 page = linear.first; page <= linear.last; page++)
        add(page);
    forEachPageBeyond(r, linear, add);
    return hash;
}

u32 contentKey(const GsTexRequest &r)
{
    u32 key = pagesHash(r);
    if (r.paletted)
        key = FnvHash_Add32(key, paletteHash(r)) ^ MenuLabels_ArtKey();
    key ^= MenuText_TexKey(r.width, r.height, r.paletted, r.tex0.base, r.tex0.clutBase, r.rasterScale);
    if (r.sharedFont)
        key ^= kSharedFontKey;
    // The strength is mixed in, so a change of strength leads to another entry instead of the
    // picture made for the old one.
    if (r.shading)
        key ^= kLookKey + static_cast<u32>(r.shading) * 0x9E3779B1;
    if (sTexPackOn && TexPack_Count() > 0)
        key ^= kPackKey;
    return key;
}

// The last request, and the pages whose generations would have grown if its memory had changed.
struct LastRequest {
    GsTexRequest request;
    u32 frame;
    i32 toon;
    PageRange pages;
    u64 generations;
    bool known;
};
LastRequest sLastRequest;

// Generations grow when a page changes, so an equal sum means that none of these did. It is 64
// bits wide so that adding many 32-bit counters can't wrap.
u64 generationSum(PageRange pages, u32 clutPage)
{
    u64 sum = gGsPageGen[clutPage] + u64{gGsPageGen[(clutPage + 1) % kGsPages]};
    for (u32 page = pages.first; page <= pages.last; page++)
        sum += gGsPageGen[page % kGsPages];
    return sum;
}

// sToonWanted can change within a frame, and options count from the next frame on, hence both
// checks. The sum comes last because it has to walk the pages.
bool isLastRequest(u64 word)
{
    const LastRequest &last = sLastRequest;
    return last.known && last.request.word == word && last.frame == gGsFrame && last.toon == sToonWanted &&
           last.generations == generationSum(last.pages, last.request.tex0.clutBase / kGsBlocksPerPage);
}

void keepRequest(const GsTexRequest &r)
{
    PageRange pages = linearPages(r);
    // The walk has its own copy of the range, so widening pages doesn't move its start. The kept
    // range may include pages that the texture doesn't touch; a write there only costs a new
    // description.
    forEachPageBeyond(r, pages, [&](u32 page) { pages.last = std::max(pages.last, page); });
    sLastRequest = {r, gGsFrame, sToonWanted, pages, generationSum(pages, r.tex0.clutBase / kGsBlocksPerPage), true};
}

} // namespace

const GsTexRequest &ContentKey_Describe(i32 context)
{
    static const bool hasBrazilianData = Port_GetEnv("KLX_PTBR_ROOT") != nullptr;
    const u64 word = gGs.tex0[context] & ~kPaletteLoad;
    if (isLastRequest(word))
        return sLastRequest.request;
    GsTexRequest r;
    r.word = word;
    r.tex0 = std::bit_cast<GsTex0>(r.word);
    r.width = std::min(1 << r.tex0.log2Width, kLargestSide);
    r.height = std::min(1 << r.tex0.log2Height, kLargestSide);
    r.bits = static_cast<i32>(Gs_PsmBits(r.tex0.psm));
    r.paletted = r.bits <= 8;
    r.brazilian = hasBrazilianData && r.paletted && gPortMenuMode;
    r.sharedFont = Port_GameProfileMenuActive() && MenuText_IsSharedTexture(r.tex0.base, r.tex0.clutBase);
    r.rasterScale = MenuText_RasterScale(static_cast<i32>(std::ceil(gsScale)));
    r.shading = sToonWanted ? std::max(Mods_Look()->shading, 0) : 0;
    // Must come after the other fields, since the key is made from them.
    r.key = contentKey(r);
    keepRequest(r);
    return sLastRequest.request;
}

void ContentKey_Forget()
{
    Gs_ForgetPageHashes();
    for (PaletteHash &known : sPaletteHashes)
        known = {};
    // Otherwise a sum that happens to be equal after the rollback would pass for unchanged memory.
    sLastRequest.known = false;
}
