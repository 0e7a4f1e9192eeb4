/*
 * Draws single labels with menu_text_row and measures where their letters land, then checks
 * distances() against a plain search over all sites. ink() reduces a drawn row to the rectangle of
 * its bright, fully covered pixels. Most tests change a property of a label and compare such
 * rectangles in output pixels, so label units are multiplied by the scale, which is 4 unless
 * given. DrawsEveryStyle compares raw pixels instead, since a style need not move the letters.
 */
#include "text/drawing/label_row.h"

#include "text/drawing/distance.h"
#include "text/fonts/menu_fonts.h"

#include "tests/text/menu_text_files.h"

#include <cmath>
#include <optional>

namespace {

class LabelRow : public testing::Test {
protected:
    LabelRow() { Face_Read(&face, kSansBold); }

    // Where a row has pixels that its letters cover more than others, in its own rectangle.
    struct Ink {
        i32 left, top, right, bottom;
        i32 width() const { return right - left + 1; }
    };
    std::optional<Ink> ink(const MenuTextLabel &label, i32 scale = 4)
    {
        MenuTextRow row;
        if (!menu_text_row(face, label, scale, &row))
            return std::nullopt;
        Ink ink = {INT32_MAX, INT32_MAX, -1, -1};
        for (i32 y = 0; y < row.height; y++) {
            for (i32 x = 0; x < row.width; x++) {
                const u32 pixel = row.pixels[static_cast<u32>(y * row.width + x)];
                EXPECT_LE(pixel >> 24, 127);
                // The black outline can reach the full 127 as well, so the low colour byte has to
                // be at least 160 before a pixel counts as part of a letter.
                if (pixel >> 24 < 127 || (pixel & 0xFF) < 160)
                    continue;
                ink = {std::min(ink.left, row.x + x), std::min(ink.top, row.y + y), std::max(ink.right, row.x + x),
                       std::max(ink.bottom, row.y + y)};
            }
        }
        EXPECT_GE(ink.right, 0);
        return ink;
    }

    // White on black, so that the letters can be told from their outline.
    static MenuTextLabel whiteLabel(const std::string &text)
    {
        MenuTextLabel label = plainLabel(text);
        label.bottom = 0xFFFFFF;
        label.outline = label.outline_bottom = 0;
        return label;
    }

    MenuFace face;
};

TEST_F(LabelRow, StandsWhereTheLabelSays)
{
    MenuTextLabel label = whiteLabel("HIH");
    for (const i32 scale : {1, 2, 4}) {
        // In label units the letters start at 4, stand on 24 and are 16 high; at scale 4 that is
        // left 16, bottom 96 and top 32.
        const Ink at = *ink(label, scale);
        EXPECT_NEAR(at.left, 4 * scale, 1);
        EXPECT_NEAR(at.bottom + 1, 24 * scale, 1);
        EXPECT_NEAR(at.top, (24 - 16) * scale, 1);
    }
    label.center = 1;
    const Ink centred = *ink(label);
    // left + right + 1 is twice the middle, so it is compared with the whole row width, and the 8
    // allows the middle to be 4 pixels off.
    EXPECT_NEAR(centred.left + centred.right + 1, 4 * label.row_width, 8);
}

TEST_F(LabelRow, TakesTheWidthOfTheOldLettering)
{
    MenuTextLabel label = whiteLabel("Options");
    for (const i32 width : {60, 150}) {
        label.art_width = width;
        EXPECT_NEAR(ink(label)->width(), 4 * width, 2);
    }
    label.width_milli = 1200;
    // art_width is still 150 from the loop, and 1200 thousandths of it are 180.
    EXPECT_NEAR(ink(label)->width(), 4 * 180, 2);
}

TEST_F(LabelRow, ShrinksATextThatIsTooLong)
{
    const MenuTextLabel label = whiteLabel("HHHHHHHHHHHHHHHHHHHHHHHHHHHHHH");
    const Ink at = *ink(label);
    // 256 less 8 on either side is 240, or 960 pixels at scale 4.
    EXPECT_NEAR(at.width(), 4 * (256 - 2 * (4 + 4)), 8);
    EXPECT_LT(at.bottom - at.top, 4 * 16 / 2 + 1);
    EXPECT_LT(at.bottom, 4 * 24 - 8) << "the baseline moves towards the middle";
}

TEST_F(LabelRow, LeansItalicLettersToTheRight)
{
    MenuTextLabel label = whiteLabel("I");
    const i32 upright = ink(label)->width();
    label.italic = 1;
    // A slant of 0.22 over a capital 64 pixels high moves its top by about 14 pixels.
    EXPECT_NEAR(ink(label)->width() - upright, 0.22 * 4 * 16, 2);
}

TEST_F(LabelRow, RefusesDamagedTexts)
{
    // Besides blanks and a tab these are a sequence cut short, a wrong second byte, an overlong
    // slash, a surrogate, a lone continuation byte, a code beyond U+10FFFF, and a well-formed
    // character that the font lacks.
    for (const char *text :
         {"", " ", "a\tb", "\xC3", "\xC3(", "\xC0\xAF", "\xED\xA0\x80", "\x80", "\xF5\x80\x80\x80", "中"})
        EXPECT_FALSE(ink(plainLabel(text))) << text;
    EXPECT_EQ(ink(whiteLabel("A中B"))->width(), ink(whiteLabel("AB"))->width()) << "what the font lacks is left out";
    MenuTextLabel label = whiteLabel("A");
    label.margin = 127;
    EXPECT_FALSE(ink(label)) << "no room";
}

TEST_F(LabelRow, DrawsEveryStyle)
{
    // Each thing that a style can have changes the picture, in both fonts.
    sText.uses[2].face = face;
    const struct {
        i32 MenuTextLabel::*field;
        i32 value;
    } styles[] = {
        {&MenuTextLabel::shadow, 1},         {&MenuTextLabel::shadow, 2},           {&MenuTextLabel::shadow, 3},
        {&MenuTextLabel::outer_milli, 2000}, {&MenuTextLabel::outline_milli, 1000}, {&MenuTextLabel::has_middle, 1},
        {&MenuTextLabel::mid_gradient, 1},   {&MenuTextLabel::depth_milli, 3000},   {&MenuTextLabel::bevel_milli, 1000},
        {&MenuTextLabel::top, 0xFF0000},     {&MenuTextLabel::outline, 0xFF0000},
    };
    for (const i32 battle : {0, 1}) {
        MenuTextLabel plain = plainLabel("Versus");
        plain.font_face = battle;
        MenuTextRow before;
        ASSERT_TRUE(menu_text_row(face, plain, 2, &before));
        // Each style starts from a copy of the plain label, so one field alone accounts for the
        // difference.
        for (const auto &[field, value] : styles) {
            MenuTextLabel label = plain;
            label.*field = value;
            MenuTextRow row;
            ASSERT_TRUE(menu_text_row(face, label, 2, &row));
            EXPECT_NE(row.pixels, before.pixels) << battle << " " << value;
        }
    }
}

TEST(Distance, IsThatOfTheNearestPixel)
{
    constexpr i32 kWidth = 23, kHeight = 17;
    std::vector<float> squares(kWidth * kHeight, kNoSite);
    // With no site at all the start value comes through, as its root.
    EXPECT_EQ(distances(squares, kWidth, kHeight)[0], std::sqrt(kNoSite));
    // own is added to the squared distance: at (5, 3) the site's 0.25 beats 1 + 1 from its
    // neighbour, so the result is 0.5.
    const struct {
        i32 x, y;
        float own;
    } sites[] = {{0, 0, 0}, {5, 3, 0.25f}, {6, 3, 1}, {22, 16, 0.5f}, {9, 12, 0}};
    for (const auto &[x, y, own] : sites)
        squares[static_cast<u32>(y * kWidth + x)] = own;
    const std::vector<float> found = distances(squares, kWidth, kHeight);
    for (i32 y = 0; y < kHeight; y++) {
        for (i32 x = 0; x < kWidth; x++) {
            float nearest = kNoSite;
            for (const auto &site : sites)
                nearest = std::min(
                    nearest, static_cast<float>((x - site.x) * (x - site.x) + (y - site.y) * (y - site.y)) + site.own);
            ASSERT_NEAR(found[static_cast<u32>(y * kWidth + x)], std::sqrt(nearest), 1e-4) << x << " " << y;
        }
    }
}

} // namespace
