/*
 * Checks the cache that turns a text and a kind into a numbered line with a picture. Taking a line
 * gives its number or -1, and that number then leads to its pixels, its version and its measures,
 * which are in thousandths of 80 pixels. Whether a line may be replaced depends on the clock and
 * on gGsFrame, so the tests move both. The last test feeds damaged text straight to the measuring
 * and drawing functions.
 */
#include "menus/text_lines.h"

#include "gs/chain.h"
#include "tests/hostile/outside.h"
#include "tests/text/menu_text_files.h"
#include "text/menu_text.h"

#include <SDL3/SDL_timer.h>

#include <memory>

namespace {

class TextLineCache : public MenuTextFiles {
protected:
    TextLineCache() { write(); }

    static i32 take(const std::string &text, i32 kind = kLineNormal)
    {
        return PortQvo_TextIdLiteral(text.c_str(), kind);
    }
};

// Fetches the picture of a line and owns it; the pixels are released with std::free.
struct DrawnLine {
    explicit DrawnLine(i32 line) : pixels(QvoText_Pixels(line, &version, &width, &height), std::free) {}

    // Four bytes a pixel with alpha as the last: at width 10 the pixel (2, 1) has its alpha at 4 *
    // 12 + 3 = 51. Nothing checks the range, so x and y must lie inside the picture.
    u8 alpha(i32 x, i32 y) const { return pixels.get()[4 * (y * width + x) + 3]; }

    u32 version = 0;
    i32 width = 0, height = 0;
    // Has to stay the last member. Members are initialised in the order of their declaration, so
    // the call fills version, width and height after they were set to 0.
    std::unique_ptr<u8, void (*)(void *)> pixels;
};

TEST_F(TextLineCache, KeepsALineForEachTextAndKind)
{
    const i32 normal = take("Hello");
    EXPECT_GE(normal, kFirstTextLine);
    EXPECT_EQ(take("Hello"), normal);
    EXPECT_NE(take("Hello", kLineSmall), normal);
    EXPECT_NE(take("Hello", kLineHeading), normal);
    // An unknown kind and an empty text get no line.
    EXPECT_EQ(take("Hello", 3), -1);
    EXPECT_EQ(take(""), -1);

    // 127 bytes count, without half a character at their end.
    const std::string most(126, 'x');
    // 126 letters and the two bytes of é make 128, so é is dropped whole and both calls mean the
    // same line.
    EXPECT_EQ(take(most + "é and more"), take(most));
}

TEST_F(TextLineCache, MakesRoomOnlyForLinesThatNobodyShows)
{
    for (i32 i = 0; i < kTextLineCount; i++)
        EXPECT_EQ(take(std::to_string(i)), kFirstTextLine + i);
    EXPECT_EQ(take("one more"), -1);
    SDL_Delay(1001);
    EXPECT_EQ(take("one more"), -1); // no picture has passed
    EXPECT_EQ(take("0"), kFirstTextLine);
    gGsFrame += 3;
    EXPECT_EQ(take("0"), kFirstTextLine);
    EXPECT_EQ(take("one more"), kFirstTextLine + 1);
    EXPECT_EQ(take("1"), kFirstTextLine + 2);
}

TEST_F(TextLineCache, DrawsLettersAboveTheirOutline)
{
    const i32 line = take("I");
    const DrawnLine drawn(line);
    ASSERT_TRUE(drawn.pixels);
    EXPECT_EQ(drawn.version, QvoText_Version(line));
    EXPECT_EQ(PortQvo_TextInfo(line, kLinePictureWidth), drawn.width * 1000 / 80);
    // The picture holds two layers of equal height, the letters above and the outline below, so
    // the line is half as high as the picture.
    EXPECT_EQ(PortQvo_TextInfo(line, kLinePictureHeight), drawn.height / 2 * 1000 / 80);

    // A row 40 pixels above the baseline, which runs through the stem of the I. The loop then
    // looks for the stem's left edge.
    const i32 half = drawn.height / 2, y = PortQvo_TextInfo(line, kLineBaseline) * 80 / 1000 - 40;
    i32 left = 0;
    while (left < drawn.width && drawn.alpha(left, y) < 128)
        left++;
    ASSERT_LT(left, drawn.width);
    // The outline covers the pixel 3 to the left of the edge and has ended 5 to the left. The
    // letter layer is empty there already.
    EXPECT_EQ(drawn.alpha(left - 3, y + half), 128);
    EXPECT_EQ(drawn.alpha(left - 5, y + half), 0);
    EXPECT_EQ(drawn.alpha(left - 3, y), 0);
}

TEST_F(TextLineCache, MeasuresAgainAfterAChangeOfFont)
{
    const i32 line = take("Hello", kLineSmall);
    const u32 version = QvoText_Version(line);
    MenuText_SetSharedFont(2);
    EXPECT_EQ(take("Hello", kLineSmall), line);
    // The number stays valid through the change, so the higher version is the sign that its
    // picture has to be fetched again.
    EXPECT_GT(QvoText_Version(line), version);
    EXPECT_EQ(PortQvo_TextMeasureLiteral("Hello", kLineSmall), PortQvo_TextInfo(line, kLineWidth));
}

// Spanish lines may be longer than a picture of the usual size.
TEST_F(TextLineCache, ShowsLongLinesInSmallerLetters)
{
    const i32 width = PortQvo_TextMeasureLiteral("MMMMMMMMMM", kLineNormal);
    const std::string text(100, 'M');
    // Ten times the text should be ten times as wide, give or take a fifth of the width of ten
    // letters.
    EXPECT_NEAR(PortQvo_TextMeasureLiteral(text.c_str(), kLineNormal), 10 * width, width / 5);
    const i32 line = take(text);
    // The width reported is the full one, even though the picture is drawn with smaller letters.
    EXPECT_EQ(PortQvo_TextInfo(line, kLineWidth), PortQvo_TextMeasureLiteral(text.c_str(), kLineNormal));
    EXPECT_TRUE(DrawnLine(line).pixels);
}

// Other players' names and lines of chat.
TEST_F(TextLineCache, SurvivesWhateverOthersWrite)
{
    // Plain and accented letters, then wide characters, an emoji, a combining accent and a mark
    // that turns the direction, and last a text longer than the 127 bytes of a line.
    const std::string texts[] = {"Ann", "Quillán", "\u540D\u524D \U0001F600 e\u0301\u202E", std::string(130, 'W')};
    Outside outside;
    i32 drawn = 0;
    tryHostile(30, [&] {
        const std::string text = outside.change(outside.any(texts));
        i32 width = 0, height = 0, baseline = 0;
        for (const i32 kind : {kLineNormal, kLineSmall}) {
            PortQvo_TextMeasureLiteral(text.c_str(), kind);
            const std::unique_ptr<u8, void (*)(void *)> letters(
                MenuText_LineRender(kind, text.c_str(), 48, 4, &width, &height, &baseline), std::free);
            // Null is a valid answer to a damaged text. The count makes sure that not all of them
            // were refused.
            drawn += letters != nullptr;
        }
        std::free(MenuText_HeadingRender(text.c_str(), &width, &height));
    });
    EXPECT_GT(drawn, 0);
}

} // namespace
