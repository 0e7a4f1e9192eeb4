/*
 * Checks the TrueType reader against FreeType on real fonts, and its refusals on fonts and
 * outlines with known damage. FaceOfFont opens one file with both and compares glyph numbers,
 * metrics and drawn letters. DamagedFont keeps the bytes of a font in memory, changes a few,
 * writes them out and asks Face_Read for its reason. The FaceOutlines tests need no font file:
 * simple() and composite() build glyph data byte by byte, and areSound() joins it with an index
 * and hands both to Face_OutlinesAreSound.
 */
#include "text/fonts/face.h"

#include "platform/file.h"
#include "text/fonts/face_outline.h"

#include "tests/run/folder.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <functional>

namespace {

using testing::HasSubstr;

constexpr const char *kSans = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
constexpr const char *kSerif = "/usr/share/fonts/truetype/dejavu/DejaVuSerif-Bold.ttf";
constexpr const char *kNarrow = "/usr/share/fonts/truetype/liberation/LiberationSansNarrow-Bold.ttf";

class OtherFace {
public:
    explicit OtherFace(const char *path)
    {
        FT_Init_FreeType(&library_);
        FT_New_Face(library_, path, 0, &face);
        FT_Select_Charmap(face, FT_ENCODING_UNICODE);
    }
    // This also frees the faces opened with the library, so face needs no call of its own.
    ~OtherFace() { FT_Done_FreeType(library_); }

    FT_Face face;

private:
    FT_Library library_;
};

class FaceOfFont : public testing::TestWithParam<const char *> {
protected:
    FaceOfFont() : other(GetParam()) { EXPECT_STREQ(Face_Read(&face, GetParam()), nullptr); }

    MenuFace face;
    OtherFace other;
};
INSTANTIATE_TEST_SUITE_P(Debian, FaceOfFont, testing::Values(kSans, kSerif, kNarrow));

TEST_P(FaceOfFont, HasTheMetricsThatOthersRead)
{
    // Covers the first two planes of Unicode; a character that the font lacks is glyph 0 on both
    // sides.
    for (u32 character = 1; character < 0x20000; character++)
        ASSERT_EQ(static_cast<u32>(face_glyph(face, character)), FT_Get_Char_Index(other.face, character)) << character;

    const std::string_view letters = "AVAToHgj.,xW";
    // Glyph 0 stands for missing characters, so the first letter is compared for its kerning
    // against that one.
    i32 before = 0, kerned = 0;
    for (const char letter : letters) {
        const i32 glyph = face_glyph(face, static_cast<u8>(letter));
        FT_Load_Glyph(other.face, static_cast<u32>(glyph), FT_LOAD_NO_SCALE);
        EXPECT_EQ(Face_Advance(face, glyph), other.face->glyph->metrics.horiAdvance) << letter;
        FT_Vector kerning;
        FT_Get_Kerning(other.face, static_cast<u32>(before), static_cast<u32>(glyph), FT_KERNING_UNSCALED, &kerning);
        EXPECT_EQ(Face_Kerning(face, before, glyph), kerning.x) << letter;
        kerned += kerning.x != 0;
        before = glyph;
    }
    // Guards against a comparison in which neither side found any kerning.
    EXPECT_GT(kerned, 3);

    FT_Load_Char(other.face, 'H', FT_LOAD_NO_SCALE);
    EXPECT_EQ(face.capHeight, other.face->glyph->metrics.height);
    EXPECT_EQ(Face_Line(face).ascender, other.face->ascender);
    EXPECT_EQ(Face_Line(face).descender, other.face->descender);
}

// Both rasterisers measure the area that a letter covers of a pixel.
TEST_P(FaceOfFont, DrawsTheLettersThatOthersDraw)
{
    constexpr i32 kSize = 128; // both keep every point exactly then
    FT_Set_Pixel_Sizes(other.face, 0, kSize);
    const float scale = static_cast<float>(kSize) / static_cast<float>(face.unitsPerEm);
    for (const char32_t letter : U"Hg&ÁçS@") {
        // The loop runs over the whole array, including the null at the end of the literal.
        if (!letter)
            break;
        FT_Load_Char(other.face, letter, FT_LOAD_NO_HINTING | FT_LOAD_RENDER);
        const FT_Bitmap &expected = other.face->glyph->bitmap;
        const GlyphBitmap drawn = face_bitmap(face, face_glyph(face, letter), scale, scale, 0, 0);
        ASSERT_EQ(drawn.width, static_cast<i32>(expected.width)) << u32{letter};
        ASSERT_EQ(drawn.height, static_cast<i32>(expected.rows)) << u32{letter};
        EXPECT_EQ(drawn.x, other.face->glyph->bitmap_left);
        // FreeType counts the top upwards from the baseline and GlyphBitmap downwards, hence the
        // sign.
        EXPECT_EQ(drawn.y, -other.face->glyph->bitmap_top);
        i32 most = 0, sum = 0;
        for (i32 y = 0; y < drawn.height; y++) {
            for (i32 x = 0; x < drawn.width; x++) {
                const i32 difference = std::abs(drawn.coverage[static_cast<u32>(y * drawn.width + x)] -
                                                expected.buffer[y * expected.pitch + x]);
                most = std::max(most, difference);
                sum += difference;
            }
        }
        // Ours draws curves as lines that are up to a third of a pixel off.
        EXPECT_LE(most, 255 / 2) << u32{letter};
        EXPECT_LE(sum, 3 * drawn.width * drawn.height) << u32{letter};
    }
}

// A font with something wrong in it.
class DamagedFont : public testing::Test {
protected:
    DamagedFont() : font(*File_ReadWhole(kNarrow)) {}

    std::size_t table(const char *tag) const
    {
        // The search begins after the 12 bytes of the file header. A record is tag, checksum,
        // offset and length, so the table's offset stands 8 bytes in.
        const std::size_t record = font.find(tag, 12);
        return static_cast<std::size_t>(number(record + 8));
    }
    std::size_t record(const char *tag) const { return font.find(tag, 12); }

    u32 number(std::size_t at) const
    {
        u32 value;
        // Copied because the position need not be aligned, then swapped because fonts store the
        // high byte first.
        std::memcpy(&value, &font[at], sizeof(value));
        return __builtin_bswap32(value);
    }
    void put16(std::size_t at, u32 value)
    {
        font[at] = static_cast<char>(value >> 8);
        font[at + 1] = static_cast<char>(value);
    }

    std::string reason() const
    {
        MenuFace face;
        const char *reason = Face_Read(&face, folder.write("font.ttf", font).c_str());
        // A refused font must leave no data in the face, and an accepted one must have some.
        EXPECT_EQ(face.data.empty(), reason != nullptr);
        return reason ? reason : "";
    }

    TestFolder folder;
    std::string font;
};

TEST_F(DamagedFont, IsRefusedWithItsReason)
{
    const std::string whole = font;
    // The numbers added to a table's start pick single fields: head + 18 is the units per em, at
    // least 16 in a valid font; head + 50 is the index format, 0 or 1; hhea + 34 is the number of
    // widths, maxp + 4 that of glyphs and cmap + 2 that of character maps.
    const struct {
        std::function<void()> damage;
        const char *reason;
    } cases[] = {
        {[] {}, ""},
        {[&] { font.resize(8); }, "the file is too short"},
        {[&] { font.replace(0, 4, "true"); }, ""},
        {[&] { font.replace(0, 4, "OTTO"); }, "not a TrueType font"},
        {[&] { font.replace(0, 4, "ttcf"); }, "not a TrueType font"},
        {[&] { put16(4, 0); }, "the table directory is damaged"},
        {[&] { font.resize(100); }, "the table directory is damaged"},
        {[&] { font.resize(font.size() / 2); }, "a table lies outside the file"},
        {[&] { font.replace(record("prep"), 4, "fvar"); }, "a variable font"},
        {[&] { font.replace(record("glyf"), 4, "CFF "); }, "a table a TrueType font needs is missing"},
        {[&] { put16(table("head") + 18, 15); }, "the font header is damaged"},
        {[&] { put16(table("head") + 50, 2); }, "the font header is damaged"},
        {[&] { put16(table("hhea") + 34, 0); }, "the glyph widths are damaged"},
        {[&] { put16(table("maxp") + 4, 65535); }, "the glyph widths are damaged"},
        {[&] { put16(table("loca") + 6, 0xFFFF); }, "the glyph index points outside the glyphs"},
        {[&] { put16(table("glyf"), 200); }, "a glyph's outline is damaged"},
        {[&] { put16(table("cmap") + 2, 9999); }, "the character map is damaged"},
        {[&] { put16(table("cmap") + 2, 0); }, "no Unicode character map"},
    };
    for (const auto &c : cases) {
        // Damage is done in place, so each case has to start from the whole font again.
        font = whole;
        c.damage();
        EXPECT_THAT(reason(), testing::StartsWith(c.reason)) << c.reason;
        // An empty prefix matches any text, so this line is what proves that the cases without a
        // reason were accepted.
        EXPECT_EQ(reason().empty(), !*c.reason) << c.reason;
    }
}

TEST(Face, RefusesWhatTheRendererCanNotDraw)
{
    const TestFolder folder;
    const std::string noH = folder / "no-h.ttf";
    // The subset keeps a and b, which leaves a readable font without an H. The fonttools command
    // has to be installed.
    const std::string command = "fonttools subset --text=ab --output-file=" + noH + " " + kNarrow + " 2>/dev/null";
    ASSERT_EQ(std::system(command.c_str()), 0);
    // One byte more than the 16777216 that 16 MB are. The content is no font either, so the reason
    // shows that size is judged first.
    folder.write("large.ttf", std::string((16 << 20) + 1, 'x'));
    const struct {
        std::string path;
        const char *reason;
    } cases[] = {
        {noH, "it has no capital H to take the letter height from"},
        {"/usr/share/fonts/opentype/inter/Inter-Regular.otf", "not a TrueType font"},
        {"/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf", "a table a TrueType font needs is missing"},
        {folder / "large.ttf", "the file is larger than 16 MB"},
        {folder / "nothing.ttf", "the file cannot be opened"},
    };
    for (const auto &[path, expected] : cases) {
        MenuFace face;
        const char *reason = Face_Read(&face, path.c_str());
        EXPECT_THAT(reason ? reason : "", HasSubstr(expected)) << path;
    }
}

using Glyph = std::vector<u8>;

Glyph simple(std::initializer_list<u8> lastPoints, std::initializer_list<u8> flagsAndCoordinates)
{
    // The header is ten bytes: the number of contours, then a bounding box left at zero. The last
    // point of each contour follows in two bytes each.
    Glyph glyph = {0, static_cast<u8>(lastPoints.size()), 0, 0, 0, 0, 0, 0, 0, 0};
    for (const u8 point : lastPoints)
        glyph.insert(glyph.end(), {0, point});
    glyph.insert(glyph.end(), {0, 0}); // no instructions
    glyph.insert(glyph.end(), flagsAndCoordinates);
    return glyph;
}

Glyph composite(std::initializer_list<u8> components)
{
    constexpr u8 kOffsets = 0x02, kMore = 0x20;
    // A contour count of -1 marks a glyph made of others. Each component takes six bytes: flags,
    // glyph number and two offsets of one byte.
    Glyph glyph = {0xFF, 0xFF, 0, 0, 0, 0, 0, 0, 0, 0};
    for (const u8 component : components)
        glyph.insert(glyph.end(), {0, kOffsets | kMore, 0, component, 0, 0});
    // The last component starts 6 bytes before the end, so its low flag byte is at size - 5.
    // Without kMore there it would announce another component. The list must not be empty, or this
    // would hit the header.
    glyph[glyph.size() - 5] = kOffsets;
    return glyph;
}

bool areSound(const std::vector<Glyph> &glyphs)
{
    std::vector<u8> data, index;
    const auto note = [&] {
        const u32 offset = static_cast<u32>(data.size());
        // The upper two bytes of each offset stay zero, so the glyphs together have to stay below
        // 65536 bytes.
        index.insert(index.end(), {0, 0, static_cast<u8>(offset >> 8), static_cast<u8>(offset)});
    };
    for (const Glyph &glyph : glyphs) {
        note();
        data.insert(data.end(), glyph.begin(), glyph.end());
    }
    // The index has one entry more than there are glyphs, since a glyph ends where the next
    // begins. Two equal entries, as for {} below, are an empty glyph.
    note();
    return Face_OutlinesAreSound({data.data(), index.data(), true, static_cast<u32>(glyphs.size())});
}

TEST(FaceOutlines, OfSimpleGlyphsEndWhereTheirDataEnds)
{
    // Bits 0x10 and 0x20 say that x and y stay the same and take no bytes. With kByteX set, 0x10
    // is the sign instead and one byte of x is read.
    constexpr u8 kOn = 0x31, kOff = 0x30, kRepeat = 0x08, kByteX = 0x02; // neither has coordinates otherwise
    EXPECT_TRUE(areSound({{}, simple({2}, {kOn, kOn, kOn})}));
    EXPECT_TRUE(areSound({simple({2}, {kOn | kRepeat, 2})}));
    EXPECT_TRUE(areSound({simple({2}, {kOn | kRepeat, 200})})) << "a run ends with the points";
    EXPECT_FALSE(areSound({simple({2}, {kOn, kOn})}));
    EXPECT_FALSE(areSound({simple({2}, {kOn, kOn | kRepeat})}));
    EXPECT_TRUE(areSound({simple({1}, {kOn, kOn | kByteX, 9})}));
    // Both points want a byte of x, and there is just one.
    EXPECT_FALSE(areSound({simple({1}, {kOn | kByteX, kOn | kByteX, 9})}));
    EXPECT_FALSE(areSound({simple({1, 1}, {kOn, kOn})})) << "a contour without points";
    EXPECT_TRUE(areSound({simple({1, 2}, {kOn, kOn, kOn})}));
    EXPECT_FALSE(areSound({simple({1, 2}, {kOn, kOn, kOff})})) << "a contour of one point beside the outline";
    // One byte short of the header.
    EXPECT_FALSE(areSound({Glyph(9)}));
}

TEST(FaceOutlines, OfGlyphsMadeOfGlyphsEnd)
{
    const Glyph letter = simple({0}, {0x31});
    EXPECT_TRUE(areSound({letter, letter, composite({0, 1})}));
    EXPECT_FALSE(areSound({letter, composite({1})})) << "made of itself";
    EXPECT_FALSE(areSound({composite({1}), composite({0})}));
    EXPECT_FALSE(areSound({letter, composite({2})})) << "there is no such glyph";

    // However they are ordered, five levels are the most.
    EXPECT_TRUE(areSound({letter, composite({0}), composite({1}), composite({2}), composite({3})}));
    // The letter is the first level, so four composites above it are accepted and a fifth is not.
    // The reversed lists below name glyphs that come later, so depth cannot be taken from earlier
    // entries alone.
    EXPECT_FALSE(areSound({letter, composite({0}), composite({1}), composite({2}), composite({3}), composite({4})}));
    EXPECT_TRUE(areSound({composite({1}), composite({2}), composite({3}), composite({4}), letter}));
    EXPECT_FALSE(areSound({composite({1}), composite({2}), composite({3}), composite({4}), composite({5}), letter}));
}

} // namespace
