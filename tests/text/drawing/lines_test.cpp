// Texts of the port's own screens.
#include "text/menu_text.h"

#include "platform/file.h"

#include "tests/text/menu_text_files.h"

#include <algorithm>
#include <cstring>
#include <memory>

namespace {

struct TestLine {
    i32 textWidth, width, height, baseline;
};

// The defaults for size, pad and font lie within the limits, so a test names just what it is
// about. A refused text gives a textWidth of 0.
TestLine measure(const std::string &text, i32 size = 20, i32 pad = 0, i32 font = 0)
{
    TestLine line{};
    line.textWidth = MenuText_LineMeasure(font, text.c_str(), size, pad, &line.width, &line.height, &line.baseline);
    return line;
}

class TextLines : public MenuTextFiles {};

TEST_F(TextLines, StandOnTheirBaseline)
{
    write();
    const TestLine measured = measure("Hello", 40, 5);
    // The padding of 5 is added on both sides.
    EXPECT_EQ(measured.width, measured.textWidth + 10);

    TestLine line;
    const std::unique_ptr<u8, void (*)(void *)> image(
        MenuText_LineRender(0, "Hello", 40, 5, &line.width, &line.height, &line.baseline), std::free);
    ASSERT_TRUE(image);
    EXPECT_EQ(line.width, measured.width);
    EXPECT_EQ(line.height, measured.height);
    EXPECT_EQ(line.baseline, measured.baseline);
    // The picture has one byte of coverage per pixel, and a row has ink if a pixel reaches 128.
    const auto isBlank = [&](i32 y) {
        const u8 *row = image.get() + y * line.width;
        return std::all_of(row, row + line.width, [](u8 cover) { return cover < 128; });
    };
    EXPECT_TRUE(isBlank(line.baseline + 1));
    EXPECT_FALSE(isBlank(line.baseline - 1));
    // Size is the height of capitals, so at 40 the H still has ink 39 rows above the baseline.
    EXPECT_FALSE(isBlank(line.baseline - 39));
}

TEST_F(TextLines, ShowAQuestionMarkForWhatTheyCanNot)
{
    write();
    // A damaged sequence costs one question mark, and the b after it survives. The literals are
    // split because the b would otherwise be read as another digit of the hexadecimal escape.
    for (const char *text : {"a\xFF"
                             "b",
                             "a\xC3"
                             "b",
                             "a\tb", "a中b",
                             "a\xE0\x80\x80"
                             "b"})
        EXPECT_EQ(measure(text).textWidth, measure("a?b").textWidth) << text;
    EXPECT_LT(measure("AV").textWidth, measure("A").textWidth + measure("V").textWidth) << "kerning";
}

TEST_F(TextLines, HaveLimits)
{
    write();
    EXPECT_EQ(measure("a", 3).textWidth, 0);
    EXPECT_GT(measure("a", 4).textWidth, 0);
    EXPECT_GT(measure("a", 256, 64).textWidth, 0);
    EXPECT_EQ(measure("a", 257).textWidth, 0);
    EXPECT_EQ(measure("a", 20, 65).textWidth, 0);
    EXPECT_EQ(measure("").textWidth, 0);
    EXPECT_EQ(measure("a", 20, 0, 2).textWidth, 0);
    // Texts end after 160 characters, so one more adds nothing.
    EXPECT_EQ(measure(std::string(160, 'i'), 8).textWidth, measure(std::string(161, 'i'), 8).textWidth);
    // 160 letters pass 4096 once they average more than 25.6 pixels.
    EXPECT_EQ(measure(std::string(160, 'W'), 40).textWidth, 0) << "wider than 4096 pixels";
}

// Pictures would be as tall as the font says.
TEST_F(TextLines, AreNotDrawnWithAFontOfEndlessLines)
{
    std::string font = *File_ReadWhole(kSansBold);
    u32 lineMetrics;
    // A directory record holds tag, checksum, offset and length, four bytes each, so the table's
    // offset stands 8 bytes after the start of its tag.
    std::memcpy(&lineMetrics, &font[font.find("hhea") + 8], sizeof(lineMetrics));
    // The offset is stored with its high byte first, hence the swap. Four bytes into the table is
    // the ascender, which becomes 32767.
    font.replace(__builtin_bswap32(lineMetrics) + 4, 2, "\x7F\xFF");
    folder.write("fonts/tall.ttf", font);
    fonts = "tall.ttf\tTall\t1\n";
    write();
    EXPECT_GT(measure("a", 100).textWidth, 0);
    EXPECT_EQ(measure("a", 256).textWidth, 0);
}

TEST_F(TextLines, AlwaysFindAFont)
{
    fonts = "bad.ttf\tBad\t1\nserif.ttf\tSerif\t2\nsans.ttf\tSans\t2\n";
    folder.write("fonts/bad.ttf", "no font");
    write();
    // The first font listed cannot be read, so a later one has to serve.
    const i32 serif = measure("Hello").textWidth;
    EXPECT_GT(serif, 0);
    const i32 before = MenuText_LineGeneration();
    EXPECT_EQ(MenuText_LineGeneration(), before);
    MenuText_SetSharedFont(3);
    // The number stays the same between calls and grows when a font changes, so a caller can tell
    // that earlier measurements are out of date.
    EXPECT_GT(MenuText_LineGeneration(), before);
    // Font 1 follows the shared font, while font 0 keeps its own.
    EXPECT_NE(measure("Hello", 20, 0, 1).textWidth, serif);
    EXPECT_EQ(measure("Hello").textWidth, serif) << "the menus' font is another one";
}

TEST_F(TextLines, OfHeadingsWearTheStyleOfTheGame)
{
    write();
    i32 capHeight, width, height, baseline, margin;
    const i32 textWidth = MenuText_HeadingMeasure("Options", &capHeight, &width, &height, &baseline, &margin);
    EXPECT_EQ(textWidth, 4 * measure("Options", 22).textWidth);
    EXPECT_EQ(width, textWidth + 4 * 26);
    // Four times a line of size 22: capitals 88, margin 32, baseline 32 + 88 = 120, and 48 more
    // rows below it make 168.
    EXPECT_EQ((std::vector{capHeight, height, baseline, margin}), (std::vector{88, 168, 120, 32}));

    i32 drawnWidth, drawnHeight;
    const std::unique_ptr<u8, void (*)(void *)> pixels(MenuText_HeadingRender("Options", &drawnWidth, &drawnHeight),
                                                       std::free);
    ASSERT_TRUE(pixels);
    EXPECT_EQ(drawnWidth, width);
    EXPECT_EQ(drawnHeight, height);
    EXPECT_FALSE(
        MenuText_HeadingMeasure(std::string(100, 'W').c_str(), &capHeight, &width, &height, &baseline, &margin));
}

} // namespace
