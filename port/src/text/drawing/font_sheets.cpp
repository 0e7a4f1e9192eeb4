/*
 * Redraws the game's shared font sheets with the player's font. MenuText_RegisterGlyphs() stores a
 * sheet's glyph table, MenuText_RenderGlyphs() measures the old capitals, lays out new cells and
 * draws them, and MenuText_MapGlyph() tells where an old cell lies in the new sheet. Both of the
 * latter take their cells from menu_text_shared_layout(), so that drawing and mapping agree. The
 * state in sShared belongs under sLock, which the MenuText_ functions here take and the
 * FontSheets_ ones don't. Its generation rises when a glyph table is replaced or its capitals are
 * measured.
 */
#include "text/drawing/font_sheets.h"

#include "sys/font/glyph.h"
#include "text/fonts/menu_fonts.h"
#include "text/menu_text.h"
#include "text/picture.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <optional>

namespace {

constexpr i32 kSheets = 7;
constexpr i32 kPages = 4; // pictures that share a sheet's pixels, told apart by their palettes
constexpr i32 kFirstPalette = 0x2A00;
// From one sheet's palette to the next: the first is at 0x2A00, the second at 0x2C08.
constexpr i32 kSheetBlocks = 520;
constexpr i32 kPaletteBlocks = 8; // before the picture

constexpr i32 kMostGlyphs = 65536;
constexpr i32 kMostLetterHeight = 64;
constexpr i32 kMostExtraRows = 64;
constexpr i32 kLargestSide = 1024;
constexpr i32 kTallestSheet = 4096;

constexpr u32 kCountsForHeight = 64; // alpha of a pixel that belongs to a letter
// Lower than the limit for height, so fainter pixels at a letter's edge count too.
constexpr u32 kCountsForLeft = 32;

struct Cell {
    i32 x, y;
    i32 width; // 0: the glyph isn't on this sheet
    // Includes extraAbove and extraBelow. All sizes are in pixels of the old sheet, before the
    // raster scale.
    i32 height;
    i32 extraAbove, extraBelow;
};

// Where the glyphs of a page are in its new sheet, and what that was worked out for.
struct SharedFontLayout {
    // This and the next four are what the cells depend on; when one differs, the layout is worked
    // out again.
    i32 choice;
    i32 letterHeight, baseline;
    i32 width, height; // of the old sheet
    i32 sheetHeight;
    std::vector<Cell> cells; // one for each glyph of the table
};

struct SharedFontSheet {
    i32 texture, palette; // places in GS memory
    std::vector<FontGlyph> table;
    // Height of the capitals: a guess from the table until measured is set, then that of the
    // visible pixels.
    i32 letterHeight;
    i32 baseline; // from a cell's top
    bool measured;
    SharedFontLayout layouts[kPages];
};

struct Sheets {
    SharedFontSheet sheets[kSheets];
    u32 generation;
};
Sheets &sShared = *new Sheets{};

struct Page {
    SharedFontSheet *sheet;
    i32 number;
};

// Without a sheet when the game has none there.
Page findPage(u32 texture, u32 palette)
{
    for (SharedFontSheet &sheet : sShared.sheets) {
        // The palettes of a sheet's pages follow one another: with the first at 0x2A00, 0x2A02 is
        // page 2.
        const i32 page = static_cast<i32>(palette) - sheet.palette;
        // A slot that was never registered has an empty table and must not match by its zeros.
        if (!sheet.table.empty() && sheet.texture == static_cast<i32>(texture) && page >= 0 && page < kPages)
            return {&sheet, page};
    }
    return {};
}

i32 pageOf(const FontGlyph &glyph)
{
    // High 1 and low 0 give page 2.
    return glyph.paletteHigh << 1 | glyph.paletteLow;
}

bool isInside(const FontGlyph &glyph, i32 width, i32 height)
{
    // Glyphs beyond the picture are left out, as reading them would run past the pixels.
    return glyph.u + glyph.width <= width && glyph.v + glyph.height <= height;
}

const MenuFace &sharedFace()
{
    return sText.uses[kSharedFontRole].face;
}

// The glyph that the player's font has for a letter.
struct NewGlyph {
    i32 index;
    GlyphBox box;
};

std::optional<NewGlyph> findGlyph(u32 character)
{
    NewGlyph glyph;
    glyph.index = face_glyph(sharedFace(), character);
    // Index 0 means that the font lacks the letter, and the old one is then kept.
    if (!glyph.index || !Face_Box(sharedFace(), glyph.index, &glyph.box))
        return std::nullopt;
    return glyph;
}

// Capitals of the new font get the height that the game's have on the sheet.
void measureCapitals(const u32 *pixels, i32 width, i32 height, Page page)
{
    SharedFontSheet &sheet = *page.sheet;
    // Only a page that shows an H can be measured. Until one is drawn, the sheet goes on with the
    // guess from its table.
    const auto letter = std::ranges::find_if(sheet.table, [=](const FontGlyph &glyph) {
        return glyph.code == 'H' && pageOf(glyph) == page.number && glyph.height && isInside(glyph, width, height);
    });
    if (letter == sheet.table.end())
        return;
    i32 top = -1, bottom = -1;
    for (i32 y = 0; y < letter->height; y++) {
        const u32 *row = pixels + (letter->v + y) * width + letter->u;
        if (std::none_of(row, row + letter->width, [](u32 pixel) { return pixel >> 24 >= kCountsForHeight; }))
            continue;
        if (top < 0)
            top = y;
        bottom = y;
    }
    // A blank H tells nothing, so the guess stays.
    if (top < 0)
        return;
    // Visible rows 3 to 14 give a height of 12 and a baseline of 15, just below the last row.
    sheet.letterHeight = bottom - top + 1;
    sheet.baseline = bottom + 1;
    sheet.measured = true;
    sShared.generation++;
}

// A letter of the new font may stand out above and below the old cell.
void growCell(const SharedFontSheet &sheet, const FontGlyph &old, Cell *cell)
{
    const std::optional<NewGlyph> glyph = findGlyph(old.code);
    // The old letter will be drawn here, and it fits the cell as it is.
    if (!glyph)
        return;
    const float scale = static_cast<float>(sheet.letterHeight) / static_cast<float>(sharedFace().capHeight);
    const float baseline = static_cast<float>(sheet.baseline);
    // The box counts upwards from the baseline, rows count downwards. With baseline 15, scale 0.02
    // and a box top of 900, the top is at 15 - 18 = -3, so three rows are added above.
    const i32 top = static_cast<i32>(std::floor(baseline - static_cast<float>(glyph->box.top) * scale));
    const i32 bottom = static_cast<i32>(std::ceil(baseline - static_cast<float>(glyph->box.bottom) * scale));
    cell->extraAbove = std::clamp(-top, 0, kMostExtraRows);
    cell->extraBelow = std::clamp(bottom - old.height, 0, kMostExtraRows);
    cell->height += cell->extraAbove + cell->extraBelow;
}

// Cells stand in rows, with a pixel around each so that none shines into another.
i32 packCells(Page page, i32 width, i32 height, std::vector<Cell> *cells)
{
    i32 x = 1, y = 1, tallest = 0, total = 1;
    for (std::size_t i = 0; i < cells->size(); i++) {
        const FontGlyph &glyph = page.sheet->table[i];
        // Cells passed over keep width 0, which drawSheet() and MenuText_MapGlyph() skip. The last
        // test drops glyphs that wouldn't fit even in an empty row.
        if (pageOf(glyph) != page.number || !glyph.width || !glyph.height || !isInside(glyph, width, height) ||
            glyph.width + 1 >= width)
            continue;
        Cell cell = {x, y, glyph.width, glyph.height, 0, 0};
        growCell(*page.sheet, glyph, &cell);
        // On a sheet 64 wide, cells of 20 begin at 1 and 23. A third at 45 would end at 65, so it
        // opens a new row.
        if (x + cell.width >= width) {
            cell.x = x = 1;
            // Two pixels: the one below the old row and the one above the new.
            cell.y = y += tallest + 2;
            tallest = 0;
        }
        x += cell.width + 2;
        tallest = std::max(tallest, cell.height);
        // The whole row counts up to its tallest cell, with the empty pixel below it.
        total = std::max(total, y + cell.height + 1);
        (*cells)[i] = cell;
    }
    return total;
}

// Null when the new sheet would be too tall.
const SharedFontLayout *menu_text_shared_layout(Page page, i32 width, i32 height)
{
    const SharedFontSheet &sheet = *page.sheet;
    SharedFontLayout &layout = page.sheet->layouts[page.number];
    const i32 choice = sText.uses[kSharedFontRole].choice;
    // The cells are reused while nothing they depend on has changed. The pointer returned leads
    // into sShared, so it is good only under sLock and until the next change.
    if (!layout.cells.empty() && layout.choice == choice && layout.letterHeight == sheet.letterHeight &&
        layout.baseline == sheet.baseline && layout.width == width && layout.height == height)
        return &layout;

    std::vector<Cell> cells(sheet.table.size());
    const i32 total = packCells(page, width, height, &cells);
    // Emptied first, so a layout that is too tall leaves no outdated cells behind.
    layout = {};
    if (total > kTallestSheet)
        return nullptr;
    // Rounded up to a power of two, 300 to 512 for example. The limit is one itself, so the result
    // stays within it.
    const i32 sheetHeight = static_cast<i32>(std::bit_ceil(static_cast<u32>(total)));
    layout = {choice, sheet.letterHeight, sheet.baseline, width, height, sheetHeight, std::move(cells)};
    return &layout;
}

// How the game drew a letter.
struct OldInk {
    u32 strongest = 0; // the pixel that covers most
    i32 left = -1;     // negative without a visible column
};

OldInk lookAt(const u32 *pixels, i32 stride, const FontGlyph &glyph)
{
    OldInk ink;
    for (i32 x = 0; x < glyph.width; x++) {
        for (i32 y = 0; y < glyph.height; y++) {
            const u32 pixel = pixels[(glyph.v + y) * stride + glyph.u + x];
            // Compares alpha alone; the first of equally strong pixels gives the colour.
            if (pixel >> 24 > ink.strongest >> 24)
                ink.strongest = pixel;
            // Columns are the outer loop, so the first hit is the leftmost.
            if (ink.left < 0 && pixel >> 24 >= kCountsForLeft)
                ink.left = x;
        }
    }
    return ink;
}

// Returns false when the old letter has to stay.
bool drawGlyph(const SharedFontSheet &sheet, const FontGlyph &old, const OldInk &ink, const Cell &cell, i32 scale,
               const PixelRect &target)
{
    const std::optional<NewGlyph> glyph = findGlyph(old.code);
    // Without a visible column there is neither a place nor a colour to draw with.
    if (!glyph || ink.left < 0)
        return false;
    const float scaleY = static_cast<float>(scale * sheet.letterHeight) / static_cast<float>(sharedFace().capHeight);
    const float room = static_cast<float>(scale * (cell.width - ink.left));
    // A wide letter is narrowed to end within its cell, but none is widened. In a cell of 12 with
    // ink from column 2, 10 pixels are left at scale 1.
    const float scaleX = std::min(scaleY, room / static_cast<float>(glyph->box.right - glyph->box.left));
    const GlyphBitmap bitmap = face_bitmap(sharedFace(), glyph->index, scaleX, scaleY, 0, 0);
    if (bitmap.coverage.empty())
        return false;

    // Cleared only after the last return of false, since the caller then draws the old letter into
    // this target.
    for (i32 y = 0; y < target.height; y++)
        std::fill_n(target.line(y), target.width, 0);
    // The new letter starts at the old one's left edge. The baseline moves down by the rows added
    // above.
    const i32 left = scale * ink.left, top = bitmap.y + scale * (sheet.baseline + cell.extraAbove);
    // Clipped to the cell, so no letter reaches into its neighbours.
    for (i32 y = std::max(0, -top); y < std::min(bitmap.height, target.height - top); y++) {
        for (i32 x = 0; x < std::min(bitmap.width, target.width - left); x++) {
            const u32 coverage = bitmap.coverage[static_cast<u32>(y * bitmap.width + x)];
            // The old letter's alpha is the most that the new one gets: 128 with coverage 255
            // stays 128, and with coverage 128 becomes 64.
            const u32 alpha = ((ink.strongest >> 24) * coverage + 127) / 255;
            target.line(top + y)[left + x] = (ink.strongest & 0xFFFFFF) | alpha << 24;
        }
    }
    return true;
}

RgbaPicture drawSheet(const u32 *pixels, i32 width, const SharedFontSheet &sheet, const SharedFontLayout &layout,
                      i32 scale)
{
    RgbaPicture picture = Picture_New(width * scale, layout.sheetHeight * scale);
    i32 drawn = 0;
    for (std::size_t i = 0; i < layout.cells.size(); i++) {
        const Cell &cell = layout.cells[i];
        const FontGlyph &glyph = sheet.table[i];
        if (!cell.width)
            continue;
        PixelRect target = {picture.pixels.get(), picture.width,      scale * cell.x,
                            scale * cell.y,       scale * cell.width, scale * cell.height};
        if (drawGlyph(sheet, glyph, lookAt(pixels, width, glyph), cell, scale, target)) {
            drawn++;
            continue;
        }
        // The old letter goes below the rows added above, at its old height, which keeps it level
        // with the new ones.
        target.y += scale * cell.extraAbove;
        target.height = scale * glyph.height;
        Picture_Enlarge(pixels + glyph.v * width + glyph.u, width, scale, target);
    }
    // When no letter could be replaced there is no picture, and MenuText_RenderGlyphs() returns
    // null.
    return drawn ? std::move(picture) : RgbaPicture{};
}

bool isSheetSize(i32 width, i32 height)
{
    return width >= 1 && width <= kLargestSide && height >= 1 && height <= kLargestSide;
}

} // namespace

bool FontSheets_IsShared(u32 texture, u32 palette)
{
    return findPage(texture, palette).sheet != nullptr;
}

u32 FontSheets_Generation()
{
    return sShared.generation;
}

void MenuText_RegisterGlyphs(i32 image, i32 clut, const FontGlyph *glyphs, i32 count, i32 lineHeight)
{
    // The division rounds, so the palette is checked against its slot again: 0x2C08 is slot 1, and
    // its picture must be at 0x2C10.
    const i32 slot = (clut - kFirstPalette) / kSheetBlocks;
    if (clut < kFirstPalette || slot >= kSheets || clut != kFirstPalette + slot * kSheetBlocks ||
        image != clut + kPaletteBlocks || !glyphs || count < 1 || count > kMostGlyphs || lineHeight < 1 ||
        lineHeight > kMostLetterHeight)
        return;

    const std::lock_guard lock(sLock);
    SharedFontSheet &sheet = sShared.sheets[slot];
    const std::size_t size = static_cast<std::size_t>(count);
    // The same table again changes nothing, so measurements and layouts survive.
    if (sheet.table.size() == size && !std::memcmp(sheet.table.data(), glyphs, size * sizeof(FontGlyph)))
        return;
    // A new table drops the old layouts and measurements with it.
    sheet = {image, clut, {glyphs, glyphs + count}, lineHeight, 0, false, {}};
    // The cell of the H stands in for its visible height until measureCapitals() has seen the
    // pixels; without an H, lineHeight does.
    const auto letter = std::ranges::find(sheet.table, u16{'H'}, &FontGlyph::code);
    if (letter != sheet.table.end() && letter->height)
        sheet.letterHeight = letter->height;
    sheet.baseline = sheet.letterHeight;
    sShared.generation++;
}

i32 MenuText_IsSharedTexture(u32 tbp0, u32 cbp)
{
    const std::lock_guard lock(sLock);
    return FontSheets_IsShared(tbp0, cbp);
}

u8 *MenuText_RenderGlyphs(const u8 *pixels, i32 width, i32 height, u32 tbp0, u32 cbp, i32 rasterScale, i32 *outWidth,
                          i32 *outHeight)
try {
    if (!MenuText_GetSharedFont())
        return nullptr;
    const std::lock_guard lock(sLock);
    // Asked again under the lock, since the font may have changed between the first test and here.
    if (!MenuText_GetSharedFont() || !isSheetSize(width, height) || rasterScale < 1 || rasterScale > 4 || !pixels ||
        !outWidth || !outHeight)
        return nullptr;
    const Page page = findPage(tbp0, cbp);
    if (!page.sheet)
        return nullptr;
    const u32 *old = reinterpret_cast<const u32 *>(pixels);
    // Has to come before the layout, which depends on the letter height and baseline found here.
    if (!page.sheet->measured)
        measureCapitals(old, width, height, page);
    const SharedFontLayout *layout = menu_text_shared_layout(page, width, height);
    if (!layout)
        return nullptr;
    RgbaPicture picture = drawSheet(old, width, *page.sheet, *layout, rasterScale);
    // release() hands the pixels to the caller and fills in the size.
    return picture.pixels ? picture.release(outWidth, outHeight) : nullptr;
} catch (const std::bad_alloc &) {
    return nullptr;
}

i32 MenuText_MapGlyph(u32 tbp0, u32 cbp, i32 width, i32 height, float left, float top, float right, float bottom,
                      MenuGlyphCell *out)
{
    if (!MenuText_GetSharedFont() || !isSheetSize(width, height) || !out)
        return 0;
    const std::lock_guard lock(sLock);
    const Page page = findPage(tbp0, cbp);
    // Works the layout out when it isn't there yet, so mapping doesn't depend on an earlier
    // drawing.
    const SharedFontLayout *layout =
        page.sheet && MenuText_GetSharedFont() ? menu_text_shared_layout(page, width, height) : nullptr;
    if (!layout)
        return 0;
    // Texture coordinates are floats, so a small difference is allowed. A sprite from 10.5 to 22.5
    // matches a glyph with u 10 and width 12.
    const auto same = [](float a, i32 b) { return std::abs(a - static_cast<float>(b)) <= 0.01f; };
    for (std::size_t i = 0; i < layout->cells.size(); i++) {
        const FontGlyph &glyph = page.sheet->table[i];
        const Cell &cell = layout->cells[i];
        // Sprites begin in the middle of a pixel.
        if (!cell.width || !same(left - 0.5f, glyph.u) || !same(top - 0.5f, glyph.v) ||
            !same(right - left, glyph.width) || !same(bottom - top, glyph.height))
            continue;
        *out = {static_cast<float>(cell.x),
                static_cast<float>(cell.y),
                static_cast<float>(cell.width),
                static_cast<float>(cell.height),
                static_cast<float>(cell.extraAbove),
                static_cast<float>(cell.extraBelow),
                layout->width,
                layout->sheetHeight};
        return 1;
    }
    return 0;
}
