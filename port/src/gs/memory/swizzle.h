// Where the pixels of a page lie: each table gives the place, counted in pixels of its format, for y and x in the page.
#pragma once

#include "gs/memory/memory.h"

template <u32 kWidth, u32 kHeight>
struct GsPageTable {
    u16 rows[kHeight][kWidth];

    constexpr const u16 *operator[](u32 y) const { return rows[y]; }
};

extern const GsPageTable<64, 32> sIn32;
extern const GsPageTable<64, 64> sIn16;
extern const GsPageTable<64, 64> sIn16S;
extern const GsPageTable<128, 64> sIn8;
extern const GsPageTable<128, 128> sIn4;

// Where a colour of a large palette lies, and the colour that lies at a place: the middle two of each four rows of
// eight are exchanged.
constexpr u32 Gs_ClutPlace(u32 index)
{
    return (index & ~24u) | (index & 8) << 1 | (index & 16) >> 1;
}

struct GsPageShape {
    u32 width; // pixels in a page
    u32 height;
    u32 columns; // pages side by side in the buffer
};

// Buffers of 32 and 16 bits have at least one column of pages, those of 8 and 4 bits have half as many as their width
// says, even none: then all rows lie on the same pages.
constexpr GsPageShape Gs_PageShape(u32 psm, u32 width)
{
    switch (Gs_IsDepthFormat(psm) ? psm & 0xF : psm) {
    case kGsCt16:
    case kGsCt16S:
        return {64, 64, width ? width : 1};
    case kGsT8:
        return {128, 64, width / 2};
    case kGsT4:
        return {128, 128, width / 2};
    default:
        return {64, 32, width ? width : 1};
    }
}

// Where a pixel lies in GS memory, counted in pixels of its format. `exchanged` is for depth formats: which bits of the
// place in the page are inverted.
template <u32 kWidth, u32 kHeight>
constexpr u32 Gs_PixelPlace(const GsPageTable<kWidth, kHeight> &table, u32 base, u32 pageColumns, u32 x, u32 y,
                            u32 exchanged = 0)
{
    constexpr u32 kPerPage = kWidth * kHeight;
    const u32 page = y / kHeight * pageColumns + x / kWidth;
    const u32 inPage = table[y % kHeight][x % kWidth] ^ exchanged;
    return (base * (kPerPage / kGsBlocksPerPage) + page * kPerPage + inPage) % (kPerPage * kGsPages);
}

// Calls each(first, last) for the pages under every row of pages that the rectangle touches. Page numbers are not
// wrapped yet.
template <class Each>
void Gs_ForEachPageRow(u32 base, u32 width, u32 psm, u32 x, u32 y, u32 columns, u32 rows, Each each)
{
    if (!columns || !rows)
        return;
    const GsPageShape shape = Gs_PageShape(psm, width);
    const u32 left = x / shape.width;
    const u32 right = (x + columns - 1) / shape.width;
    for (u32 row = y / shape.height; row <= (y + rows - 1) / shape.height; row++) {
        const u32 start = base + row * shape.columns * kGsBlocksPerPage;
        // A buffer that begins inside a page has its own pages across two.
        each(start / kGsBlocksPerPage + left, (start + kGsBlocksPerPage - 1) / kGsBlocksPerPage + right);
    }
}
