/*
 * Redraws a 64 by 64 sheet of letters in a chosen font and checks both the new picture and the
 * lookup of its cells. The fixture registers the glyphs under an image and a palette number;
 * render() then fills newSheet from the sheet's pixels, while map() asks where a letter lies and
 * leaves the answer in cell. ink() reads newSheet inside that cell, so render() has to run first
 * with the same scale. Nothing is drawn or mapped until MenuText_SetSharedFont picks a font.
 */
#include "text/drawing/font_sheets.h"

#include "sys/font/glyph.h"
#include "text/menu_text.h"

#include "tests/text/menu_text_files.h"

#include <algorithm>
#include <memory>

namespace {

// Places lie 520 apart from 0x2A00 and this is the third, palette 11792; the image number is 8
// higher, 11800.
constexpr i32 kPalette = 0x2A00 + 520 * 2, kImage = kPalette + 8;
constexpr i32 kWidth = 64, kHeight = 64;

class FontSheets : public MenuTextFiles {
protected:
    FontSheets() : sheet(kWidth, kHeight, 0)
    {
        write();
        registerGlyphs();
    }

    void registerGlyphs() { MenuText_RegisterGlyphs(kImage, kPalette, glyphs.data(), std::ssize(glyphs), 12); }

    // A letter of the game is a filled box here.
    void fill(const FontGlyph &glyph, i32 top, i32 bottom)
    {
        // Leaves a blank column on either side, so a glyph 12 wide gets a box 10 wide.
        for (i32 y = top; y < bottom; y++)
            std::fill_n(&sheet.pixels[static_cast<u32>((glyph.v + y) * kWidth + glyph.u + 1)], glyph.width - 2,
                        0x80123456);
    }

    bool render(i32 scale, i32 page = 0)
    {
        i32 width, height;
        const std::unique_ptr<u8, void (*)(void *)> drawn(
            MenuText_RenderGlyphs(sheet.bytes(), kWidth, kHeight, kImage, kPalette + page, scale, &width, &height),
            std::free);
        if (!drawn)
            return false;
        const u32 *first = reinterpret_cast<const u32 *>(drawn.get());
        newSheet = TestTexture(width, height);
        newSheet.pixels.assign(first, first + width * height);
        return true;
    }

    i32 map(const FontGlyph &glyph, i32 page = 0)
    {
        // Both corners are shifted by half a pixel: u 1 and width 12 give 1.5 to 13.5.
        const float left = glyph.u + 0.5f, top = glyph.v + 0.5f;
        return MenuText_MapGlyph(kImage, kPalette + page, kWidth, kHeight, left, top, left + glyph.width,
                                 top + glyph.height, &cell);
    }

    // Visible pixels of a letter in the new sheet, with the rows where they begin and end in its cell.
    struct Ink {
        i32 top, bottom, count;
    };
    Ink ink(const FontGlyph &glyph, i32 scale)
    {
        EXPECT_TRUE(map(glyph));
        Ink ink = {INT32_MAX, 0, 0};
        for (i32 y = 0; y < static_cast<i32>(cell.height) * scale; y++) {
            for (i32 x = 0; x < static_cast<i32>(cell.width) * scale; x++) {
                const i32 column = static_cast<i32>(cell.x) * scale + x, line = static_cast<i32>(cell.y) * scale + y;
                if (newSheet.pixels[static_cast<u32>(line * newSheet.width + column)] >> 24 < 64)
                    continue;
                // y only grows, so y + 1 is the exclusive end of the ink so far. Without ink, top
                // stays INT32_MAX and bottom 0.
                ink = {std::min(ink.top, y), y + 1, ink.count + 1};
            }
        }
        return ink;
    }

    // Code, place and size, page. "H" has 10 rows of ink.
    std::vector<FontGlyph> glyphs = {
        {'H', 1, 12, 0, 1, 14, 0}, {'g', 14, 12, 0, 1, 14, 0},    {'i', 27, 6, 0, 1, 14, 0},
        {'x', 1, 10, 1, 1, 14, 0}, {0xE000, 40, 12, 0, 1, 14, 0}, {0x1EA4, 1, 12, 0, 17, 14, 0},
    };
    TestTexture sheet, newSheet{1, 1};
    MenuGlyphCell cell;
};

TEST_F(FontSheets, AreDrawnInTheChosenFont)
{
    for (const FontGlyph &glyph : glyphs)
        fill(glyph, 2, 12);
    EXPECT_FALSE(render(2));
    EXPECT_FALSE(map(glyphs[0]));
    MenuText_SetSharedFont(1);

    for (const i32 scale : {1, 4}) {
        ASSERT_TRUE(render(scale));
        EXPECT_EQ(newSheet.width, kWidth * scale);
        const Ink capital = ink(glyphs[0], scale);
        EXPECT_NEAR(capital.top, 2 * scale, 1);
        EXPECT_NEAR(capital.bottom, 12 * scale, 1) << "capitals are as high as they were, on the same line";
        EXPECT_GT(ink(glyphs[1], scale).bottom, 13 * scale) << "below the line";
        EXPECT_EQ(cell.sheetWidth, kWidth);
        EXPECT_EQ(cell.sheetHeight * scale, newSheet.height);
    }
    // The box from fill() is 10 by 10, which makes 40 * 40 = 1600 pixels at scale 4.
    EXPECT_EQ(ink(glyphs[4], 4).count, 10 * 4 * 10 * 4) << "the font lacks it, so the old one stays";
}

TEST_F(FontSheets, HaveRoomForAccents)
{
    for (const FontGlyph &glyph : glyphs)
        fill(glyph, 2, 12);
    MenuText_SetSharedFont(1);
    ASSERT_TRUE(render(4));
    ASSERT_TRUE(map(glyphs[5]));
    EXPECT_GT(cell.extraAbove, 0);
    EXPECT_EQ(cell.height, 14 + cell.extraAbove + cell.extraBelow);
    const Ink accented = ink(glyphs[5], 4);
    // The first extraAbove * 4 rows of the cell are the added room, and the accent has to reach
    // into them.
    EXPECT_LT(accented.top, 4 * static_cast<i32>(cell.extraAbove));
}

TEST_F(FontSheets, HaveTheGlyphsOfTheirPageOnly)
{
    for (const FontGlyph &glyph : glyphs)
        fill(glyph, 2, 12);
    MenuText_SetSharedFont(1);
    EXPECT_TRUE(map(glyphs[0], 0));
    // This letter has the same corner as H but is on page 1, so a match by corner alone would be
    // wrong.
    EXPECT_FALSE(map(glyphs[3], 0));
    EXPECT_TRUE(render(1, 1));
    EXPECT_TRUE(map(glyphs[3], 1));
    EXPECT_FALSE(map(glyphs[1], 1));
    EXPECT_FALSE(render(1, 2)) << "there is nothing to draw";
}

TEST_F(FontSheets, GetANewKeyWhenTheGameChangesThem)
{
    const auto key = [] { return MenuText_TexKey(kWidth, kHeight, 1, kImage, kPalette + 3, 2); };
    EXPECT_FALSE(MenuText_WantsTexture(kWidth, kHeight, 1, kImage, kPalette));
    MenuText_SetSharedFont(1);
    EXPECT_TRUE(MenuText_WantsTexture(kWidth, kHeight, 1, kImage, kPalette));
    const u32 before = key();
    registerGlyphs();
    // The key follows the content of the glyphs, not the act of registering: an equal list keeps
    // it, while one width going from 12 to 11 changes it.
    EXPECT_EQ(key(), before);
    glyphs[0].width = 11;
    registerGlyphs();
    const u32 changed = key();
    EXPECT_NE(changed, before);
    MenuText_SetSharedFont(2);
    EXPECT_NE(key(), changed);
}

TEST_F(FontSheets, LieAtSevenPlaces)
{
    // A palette 3 above the registered one still belongs to the sheet, 4 above does not; the image
    // number has to match exactly.
    EXPECT_TRUE(MenuText_IsSharedTexture(kImage, kPalette + 3));
    EXPECT_FALSE(MenuText_IsSharedTexture(kImage, kPalette + 4));
    EXPECT_FALSE(MenuText_IsSharedTexture(kImage + 1, kPalette));
    const auto isTaken = [&](i32 image, i32 palette, i32 count, i32 height) {
        MenuText_RegisterGlyphs(image, palette, glyphs.data(), count, height);
        return MenuText_IsSharedTexture(static_cast<u32>(image), static_cast<u32>(palette));
    };
    constexpr i32 kLast = 0x2A00 + 520 * 6;
    // An eighth place is refused, as are an image number off by one, an empty list and a height of
    // 65. The last call uses the seventh place with good values, which shows that the place itself
    // was not the obstacle.
    EXPECT_FALSE(isTaken(kLast + 520 + 8, kLast + 520, 1, 12));
    EXPECT_FALSE(isTaken(kLast + 9, kLast, 1, 12));
    EXPECT_FALSE(isTaken(kLast + 8, kLast, 0, 12));
    EXPECT_FALSE(isTaken(kLast + 8, kLast, 1, 65));
    EXPECT_TRUE(isTaken(kLast + 8, kLast, 1, 12));
}

} // namespace
