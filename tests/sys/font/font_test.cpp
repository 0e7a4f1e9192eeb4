/*
 * Prints texts through the font queue and checks the sprites that come out of a flush. The fixture
 * starts the game without a display and opens the clip to the whole screen; print() then queues a
 * text and flush() turns the packets back into positions, colours and texels. Measuring,
 * alignment, shadows, clipping, tags and button icons are compared with those sprites. Style,
 * cursor, queue and icon animation are state that outlasts a single call, so the order of calls
 * within a test matters.
 */
#include "sys/font/font.h"

#include "main/game_main.h"
#include "sys/dma.h"
#include "sys/font/glyph.h"
#include "sys/font/tags.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "tests/disc/font.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <string>

namespace {

// Register numbers of a GIF tag, four bits each with the first in the lowest. read() relies on
// this order when it picks its six values.
constexpr u64 kSpriteRegisters = kGsTex0_1 | kGsRgbaq << 4 | kGsUv << 8 | kGsXyz2 << 12 | kGsUv << 16 | kGsXyz2 << 20;

// What a flush draws, in screen pixels and texels.
struct Sprite {
    i32 left, top, right, bottom;
    u32 colour;
    i32 u, v;
    u32 image;
};

class Fonts : public testing::Test {
protected:
    Fonts()
    {
        // Set beforehand, so that it is already in place when Game_Init runs.
        setenv("KLW_GS", "none", 1);
        Game_Init();
        Font_SetClip(0, 0, 512, 448);
    }

    static std::vector<Sprite> flush()
    {
        // Resetting first puts only this flush into the buffer, and the two positions of the write
        // pointer enclose exactly what it wrote.
        Dma_ResetBuffers();
        const auto *at = reinterpret_cast<const u64 *>(gDmaCur.get());
        Font_FlushAll();
        const auto *end = reinterpret_cast<const u64 *>(gDmaCur.get());
        std::vector<Sprite> sprites;
        for (; at < end; at += 2) {
            // The second word must name the sprite registers, and the top bits of the first must
            // say six registers in list form. The low 15 bits then give the number of sprites,
            // each six words long.
            if (at[1] != kSpriteRegisters || at[0] >> 58 != (6 << 2 | 1))
                continue;
            const u64 count = at[0] & 0x7FFF;
            for (u64 i = 0; i < count; i++)
                sprites.push_back(read(at + 2 + i * 6));
        }
        return sprites;
    }

    static std::vector<Sprite> print(i32 x, i32 y, const char16_t *text)
    {
        // Texts are read when they are drawn, from memory that the game can address.
        static char16_t copy[256];
        const std::u16string_view view(text);
        // The terminator is copied too, so a text can have 255 characters at most. The buffer is
        // shared by all calls, which works because each call flushes before it returns.
        std::copy_n(view.data(), view.size() + 1, copy);
        Font_PrintAt(x, y, copy);
        return flush();
    }

    static i32 width(char16_t code)
    {
        const FontSlot *slot;
        return Font_FindGlyph(code, &slot)->width;
    }

private:
    static Sprite read(const u64 *values)
    {
        const auto pixel = [](u64 value, u32 shift, i32 origin) {
            return (static_cast<i32>(value >> shift & 0xFFFF) - origin) / 16;
        };
        // The first position is the top left corner and the second the bottom right one. The image
        // is the texture's base address, the low 14 bits of TEX0.
        return {pixel(values[3], 0, kScreenX),
                pixel(values[3], 16, kScreenY),
                pixel(values[5], 0, kScreenX),
                pixel(values[5], 16, kScreenY),
                static_cast<u32>(values[1]),
                static_cast<i32>(values[2] & 0xFFFF) / 16,
                static_cast<i32>(values[2] >> 16 & 0xFFFF) / 16,
                static_cast<u32>(values[0] & 0x3FFF)};
    }
};

i32 rightEdge(const std::vector<Sprite> &sprites, i32 top)
{
    // Stays -1 if no sprite begins at that height.
    i32 edge = -1;
    for (const Sprite &sprite : sprites)
        edge = sprite.top == top ? std::max(edge, sprite.right) : edge;
    return edge;
}

TEST_F(Fonts, EachLineIsAlignedByItself)
{
    const i32 line = Font_GetLineHeight();
    const i32 first = width('W') * 3, second = width('i');
    struct Case {
        i32 align;
        i32 left[2];
    };
    for (const Case &c : {Case{kFontLeft, {300, 300}}, Case{kFontRight, {300 - first, 300 - second}},
                          Case{kFontCentre, {300 - first / 2, 300 - second / 2}}}) {
        Font_SetAlign(c.align);
        const std::vector<Sprite> sprites = print(300, 50, u"WWW\ni");
        // Three W and one i: the line break gives no sprite, so index 3 is the second line.
        ASSERT_EQ(sprites.size(), 4u);
        EXPECT_EQ(sprites[0].left, c.left[0]);
        EXPECT_EQ(sprites[0].top, 50);
        EXPECT_EQ(sprites[3].left, c.left[1]);
        EXPECT_EQ(sprites[3].top, 50 + line);
        EXPECT_EQ(rightEdge(sprites, 50), c.left[0] + first);
    }
}

TEST_F(Fonts, MeasuresWhatItDraws)
{
    static const char16_t kText[] = u"Measure\nme";
    // The width of a text is that of its widest line, here the first.
    EXPECT_EQ(Font_GetWidth(kText), print(0, 0, u"Measure").back().right);
    EXPECT_EQ(Font_GetWidthAscii("Measure"), Font_GetWidth(kText));
    EXPECT_EQ(Font_GetHeight(kText), 2 * Font_GetLineHeight());

    const i32 plain = Font_GetWidth(kText);
    Font_SetSpacing(3, 5);
    // Spacing lies between letters only: seven letters have six gaps. In the same way, two lines
    // add a single gap of 5 to the height.
    EXPECT_EQ(Font_GetWidth(kText), plain + 6 * 3);
    EXPECT_EQ(Font_GetHeight(kText), 2 * Font_GetLineHeight() + 5);
    EXPECT_EQ(print(0, 0, kText).back().top, Font_GetLineHeight() + 5);

    Font_SetSpacing(0, 0);
    Font_SetFlags(FontStyle::kFirstLineOnly);
    EXPECT_EQ(print(0, 0, u"ab\ncd").size(), 2u);
    EXPECT_EQ(Font_GetWidth(u"a\nWWW"), width('a'));
}

TEST_F(Fonts, LettersThatAreMissingAreNamedOnce)
{
    testing::internal::CaptureStderr();
    // The byte order mark is skipped without a message, and the second Ł is not reported again.
    print(0, 0, u"\uFEFFŁódź\nŁ");
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "klw: the game's font has no \"Ł\" (U+0141): it is left out of texts\n"
              "klw: the game's font has no \"ź\" (U+017A): it is left out of texts\n");
}

TEST_F(Fonts, FitsATextIntoAWidth)
{
    static const char16_t kText[] = u"A text that may be too wide";
    const i32 whole = Font_GetWidth(kText);
    // The fitted text must be narrower than the limit, not equal to it, hence the one pixel more.
    // The scale does not rise above 1 to fill the space.
    EXPECT_EQ(Font_FitScale(kText, whole + 1), 1.0_r);
    const Real scale = Font_FitScale(kText, whole * 9 / 10);
    const auto widthAt = [](Real s) { return Font_MeasureWidthEx(Ref(kText).address(), kFontText, s); };
    EXPECT_LT(widthAt(scale), whole * 9 / 10);
    // A hundredth more is already too wide, so the result is not needlessly small.
    EXPECT_GE(widthAt(scale + 0.01_r), whole * 9 / 10);
}

TEST_F(Fonts, ShadowsLieBehindTheLetter)
{
    Font_SetShadowOffset(3, 2);
    Font_SetShadowColor(0x80000000);
    // Number of shadow sprites for modes 0 to 4. They come before the letter, which has to be last
    // to lie on top.
    const u32 counts[] = {0, 1, 8, 4, 0};
    for (i32 mode = 0; mode < 5; mode++) {
        Font_SetShadowMode(mode);
        const std::vector<Sprite> sprites = print(100, 100, u"A");
        ASSERT_EQ(sprites.size(), counts[mode] + 1) << mode;
        EXPECT_EQ(sprites.back().left, 100);
        EXPECT_EQ(sprites.back().colour, 0x80FFFFFFu);
        EXPECT_EQ(sprites[0].colour, counts[mode] ? 0x80000000u : 0x80FFFFFFu);
    }
    Font_SetShadowMode(1);
    const Sprite shadow = print(100, 100, u"A")[0];
    EXPECT_EQ(shadow.left, 103);
    EXPECT_EQ(shadow.top, 102);
}

TEST_F(Fonts, LettersOutsideTheClipAreLeftOutButTakeTheirPlace)
{
    Font_SetClip(110, 0, 200, 448);
    // The first W ends at 100 and is left out, but the A still starts there.
    const std::vector<Sprite> sprites = print(100 - width('W'), 50, u"WAWWWWWWWWWWWW");
    ASSERT_FALSE(sprites.empty());
    EXPECT_GT(sprites.front().right, 110);
    // An A wider than 10 reaches past 110 and is drawn whole, although it starts outside the clip.
    // A narrower one is left out, and the next W comes first.
    EXPECT_EQ(sprites.front().left, 100 + (width('A') > 10 ? 0 : width('A')));
    EXPECT_LT(sprites.back().left, 200);
}

// The battle behind a result menu is.
TEST_F(Fonts, WhatIsDrawnAfterATextIsNotCutLikeIt)
{
    Font_SetClip(100, 40, 300, 60);
    Font_PutCharAt(110, 45, 'W');
    Dma_ResetBuffers();
    const auto *at = reinterpret_cast<const u64 *>(gDmaCur.get());
    Font_FlushAll();
    u64 scissor = 0;
    for (; at < reinterpret_cast<const u64 *>(gDmaCur.get()); at += 2)
        scissor = at[1] == kGsScissor_1 ? at[0] : scissor;
    EXPECT_EQ(scissor, kGfxScreenScissor);
}

TEST_F(Fonts, NumbersAndCharacters)
{
    // Recognises digits by where their glyphs lie in the font texture, and skips sprites that
    // match none.
    const auto digits = [](const std::vector<Sprite> &sprites) {
        std::string text;
        for (const Sprite &sprite : sprites) {
            for (char digit = '0'; digit <= '9'; digit++) {
                const FontSlot *slot;
                const FontGlyph *glyph = Font_FindGlyph(static_cast<u32>(digit), &slot);
                if (glyph->u == sprite.u && glyph->v == sprite.v)
                    text += digit;
            }
        }
        return text;
    };
    // The last argument is the least number of digits, filled up with zeros; 0 adds none.
    Font_PrintNumAt(10, 10, 7, 3);
    EXPECT_EQ(digits(flush()), "007");
    Font_PrintNumAt(10, 10, 1234, 0);
    EXPECT_EQ(digits(flush()), "1234");

    // A no-break space is as wide as a plain one.
    const std::vector<Sprite> spaces = print(0, 0, u"\u00A0A");
    EXPECT_EQ(spaces.back().left, width(' '));
    EXPECT_EQ(print(0, 0, u"\u3042").size(), 0u);

    // The cursor moves on, and a line break brings it home.
    Font_SetHome(20, 30);
    Font_PutChar('W');
    Font_PrintAscii("ab");
    i32 x, y;
    Font_GetCursor(&x, &y);
    EXPECT_EQ(x, 20 + width('W') + width('a') + width('b'));
    Font_PutChar('\n');
    Font_GetCursor(&x, &y);
    EXPECT_EQ(x, 20);
    EXPECT_EQ(y, 30 + Font_GetLineHeight());
    flush();
    // The flush also takes the cursor back to its home line.
    Font_GetCursor(&x, &y);
    EXPECT_EQ(y, 30);
}

TEST_F(Fonts, ADamagedOneIsRefused)
{
    const Bytes good = writeFont(12);
    // The unchanged font has to be accepted first. Otherwise the refusals below could come from
    // something other than the changed field.
    Font_SetFont(2, static_cast<FontFile *>(loadSample(good)));
    for (const u32 field : {offsetof(FontFile, texture), offsetof(FontFile, glyphs), offsetof(FontFile, glyphCount)}) {
        for (const u32 value : {good.size(), 0x7FFFFFF0u, 0xFFFFFFF0u}) {
            auto *font = static_cast<FontFile *>(loadSample(Bytes(good).set(field, value)));
            EXPECT_EXIT(Font_SetFont(2, font), testing::ExitedWithCode(2), "it is damaged") << field << " " << value;
        }
    }
}

TEST_F(Fonts, APartOfTheQueueCanBeDrawn)
{
    Font_PrintAsciiAt(0, 0, "before");
    const i32 count = Font_GetCmdCount();
    // Draws the entries from this number on and keeps the earlier ones. Nothing has been added
    // yet, so the queue stays as it is.
    Font_Flush(count);
    EXPECT_EQ(Font_GetCmdCount(), count);
    Font_PrintAsciiAt(0, 0, "x");
    Font_Flush(count);
    EXPECT_EQ(Font_GetCmdCount(), count);
    // The x is gone after the partial flush, and the six letters of "before" are still waiting.
    EXPECT_EQ(flush().size(), 6u);
}

TEST_F(Fonts, QueueAndStacksKeepWhatFits)
{
    for (i32 i = 0; i < 200; i++)
        Font_PrintAsciiAt(0, 0, "x");
    // The queue holds 120 entries, and further texts are dropped.
    EXPECT_EQ(Font_GetCmdCount(), 120);
    EXPECT_EQ(flush().size(), 120u);

    // Popping an empty stack must do nothing, and must not upset the count for the pushes that
    // follow.
    Font_PopStyle();
    for (u32 level = 0; level < 8; level++) {
        Font_SetColor(level);
        Font_PushStyle();
    }
    Font_SetColor(100);
    for (u32 level = 8; level-- > 0;) {
        Font_PopStyle();
        // Five styles fit. The pushes of levels 5 to 7 store nothing but are still counted, so
        // their pops leave the colour at 100, and the fourth pop restores level 4.
        EXPECT_EQ(Font_GetColor(), level < 5 ? level : 100u);
    }
    Font_PopStyle();
    EXPECT_EQ(Font_GetColor(), 0u);
}

TEST_F(Fonts, ATagColoursTheTextBehindIt)
{
    const std::vector<Sprite> sprites = print(0, 0, u"a<col=40112233>b<col=end>c");
    ASSERT_EQ(sprites.size(), 3u);
    EXPECT_EQ(sprites[0].colour, 0x80FFFFFFu);
    // A tag gives alpha, red, green, blue, while the sprite has red in its lowest byte: 40112233
    // becomes 40332211.
    EXPECT_EQ(sprites[1].colour, 0x40332211u);
    EXPECT_EQ(sprites[2].colour, 0x80FFFFFFu);
    EXPECT_EQ(sprites[2].left, width('a') + width('b'));
}

TEST_F(Fonts, WhatIsNoTagIsText)
{
    // A tag that cannot be read is printed letter by letter, so there are as many sprites as
    // characters. One lower-case digit is enough to spoil a colour.
    for (const char16_t *text : {u"<pat=X>", u"<col=4011223a>", u"<col=>", u"<pad>", u"<"})
        EXPECT_EQ(print(0, 0, text).size(), std::u16string_view(text).size());
}

// Separates the two kinds of sprite: images from here on are icons, and letters lie below.
constexpr u32 kFirstIcon = 0x3838 + 64;

TEST_F(Fonts, ATagShowsButtons)
{
    // Icons are 32 texels at three quarters of their size.
    const std::vector<Sprite> sprites = print(10, 100, u"<pad=OLRZ>a");
    // O gives one icon, L and R together give one, and Z gives none and takes no place. The third
    // sprite is the letter a.
    ASSERT_EQ(sprites.size(), 3u);
    EXPECT_GE(sprites[0].image, kFirstIcon);
    EXPECT_EQ(sprites[0].left, 10);
    EXPECT_EQ(sprites[0].top, 100 - 6);
    // 10 + 32 * 3/4 = 34.
    EXPECT_EQ(sprites[0].right, 34);
    EXPECT_EQ(sprites[0].colour, 0x80808080u);
    EXPECT_EQ(sprites[1].left, 34);
    EXPECT_NE(sprites[1].image, print(0, 0, u"<pad=L>")[0].image); // both directions are an icon of their own
    EXPECT_EQ(sprites[2].left, 58);

    // Only 31 codes belong to a tag. What follows is text, here two letters and ">".
    Font_SetClip(0, 0, 2000, 448);
    const std::vector<Sprite> many = print(0, 0, (u"<pad=" + std::u16string(33, u'O') + u">").c_str());
    ASSERT_EQ(many.size(), 34u);
    EXPECT_GE(many[30].image, kFirstIcon);
    EXPECT_LT(many[31].image, kFirstIcon);
}

TEST_F(Fonts, ASequenceShowsTheListOfTheController)
{
    static const char16_t kTag[] = u"<seq=O,XX,,T>a";
    // One list per controller type, separated by commas, plus the letter a behind the tag. The
    // third list is empty and leaves only the letter.
    const u32 counts[] = {2, 3, 1, 2};
    for (i32 type = 0; type < 4; type++) {
        FontIcon_SetPadType(type);
        EXPECT_EQ(print(0, 0, kTag).size(), counts[type]) << type;
    }
}

TEST_F(Fonts, IconsMoveInTurn)
{
    // X shows each of its two frames for 4 counts. In a sequence, the second one waits for the first.
    FontIcon_SetPadType(0);
    // The count is shared by all icons, so it must start from zero for the patterns below.
    FontIcon_ResetAnim();
    std::string alone, first, second;
    for (i32 i = 0; i < 17; i++) {
        // The second frame lies further right in the texture, so a u other than 0 tells it apart.
        alone += print(0, 0, u"<pad=X>")[0].u ? '2' : '1';
        const std::vector<Sprite> both = print(0, 0, u"<seq=XX,,,>");
        first += both[0].u ? '2' : '1';
        second += both[1].u ? '2' : '1';
        // Each pass moves the animation on by one count; drawing alone does not.
        FontIcon_Tick(2);
    }
    EXPECT_EQ(alone, "11112222111122221");
    // The two icons share a cycle of 16 counts. The first plays for 8 and then holds its last
    // frame, while the second waits for 8 and then plays. The 17th pass shows the start of the
    // next cycle.
    EXPECT_EQ(first, "11112222222222221");
    EXPECT_EQ(second, "11111111111122221");
}

TEST_F(Fonts, EveryFlushSendsTheIconsAgain)
{
    const auto bytes = [](const char16_t *text) {
        print(0, 0, text);
        // flush() resets the buffer first, so this is the size of one print alone.
        return Dma_GetUsedSize();
    };
    const i32 size = bytes(u"<pad=X>");
    // A flush without icons in between must not make the next one believe that they are still
    // loaded.
    Font_PrintAsciiAt(0, 0, "no tags here");
    flush();
    EXPECT_EQ(bytes(u"<pad=X>"), size);
}

TEST_F(Fonts, AnIconWithoutDurationsStandsStill)
{
    // Aligned, because the bytes are read through a FontIconDef pointer and a byte array could
    // otherwise start at an odd address.
    alignas(2) static const u8 kDefinition[] = {0, 32, 32, 0, 2, 0, 0, 0};
    FontIcon_Tick(2);
    EXPECT_EQ(FontIcon_GetFrame(0, reinterpret_cast<const FontIconDef *>(kDefinition), 0, 0), 0);
}

} // namespace
