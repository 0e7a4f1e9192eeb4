/*
 * Checks how new names are written with letters cut from pictures of old ones. The first half
 * draws whole sheets of stage and song names, hands them over as texture records together with a
 * catalogue that says what they read, and asks for composed names. The second half calls the
 * cutting itself on a single sheet, where plain blocks stand for letters and the expected edges
 * can be counted.
 */
#include "text/lettering/name_font.h"

#include "core/memory_map.h"
#include "sys/gfx/texture_set.h"
#include "text/disc_names.h"
#include "text/lettering/name_lettering.h"

#include "tests/disc/lettering.h"
#include "tests/disc/texture.h"
#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <vector>

namespace {

using testing::HasSubstr;

constexpr LetteringStyle kStageStyle = {26, {244, 239, 137}, {210, 104, 75}, {44, 21, 27}};
constexpr LetteringStyle kSongStyle = {18, {203, 203, 203}, {203, 203, 203}, {70, 0, 89}};

std::string stageName(i32 i)
{
    // No stage has a J or a small p, and no song has an R. The tests of letters lent between the
    // styles depend on this, and on Q being in neither list.
    constexpr const char *kNames[] = {"Haven", "Iron Gate", "Elm", "Mill", "Tide", "Dune", "Pier", "River Bend"};
    return kNames[i % std::size(kNames)];
}

std::string songName(i32 i)
{
    constexpr const char *kNames[] = {"Home", "Jump", "Time", "Dream"};
    return kNames[i % std::size(kNames)];
}

Canvas drawSheet(i32 firstName, i32 rowHeight, std::string (*nameOf)(i32), const LetteringStyle &style)
{
    Canvas sheet(kSheetWidth, kSheetHeight);
    for (i32 row = 0; row < kSheetHeight / rowHeight; row++) {
        const std::string name = nameOf(firstName + row);
        const std::u16string text(name.begin(), name.end());
        // Names in rows of 64 stand in the middle, others begin at x 8. The baseline is at 11/16
        // of the row: 44 of 64, or 22 of 32.
        const float x = rowHeight == 64 ? (kSheetWidth - letteringWidth(text, style)) / 2 : 8;
        drawLettering(&sheet, x, static_cast<float>(row * rowHeight + rowHeight * 11 / 16), text, style);
    }
    return sheet;
}

// A texture set as the selection screens have it.
struct Sheets {
    Sheets(i32 count, i32 rowHeight, std::string (*nameOf)(i32), const LetteringStyle &style)
    {
        TextureSet set;
        // Each texture goes on where the last one ended: at rows of 64, texture 2 begins with name
        // 2 * 256 / 64 = 8.
        for (i32 i = 0; i < count; i++)
            set.add(writeMenuTexture(drawSheet(i * kSheetHeight / rowHeight, rowHeight, nameOf, style)));
        // The small canvas at the end is no sheet of names. It keeps the record after the last
        // sheet valid, for the test that starts one record too late.
        const Bytes file = set.add(Canvas(64, 64)).write();
        auto *bound = static_cast<TexSet *>(Port_LowAlloc(file.size()));
        std::memcpy(static_cast<void *>(bound), file.data(), file.size());
        Ref<TexSet> holder;
        // Turns the offsets in the file into references to the copy itself, so the copy has to
        // stay in place as long as the records are used.
        Res_RelocateOffsets(&holder, bound, bound);
        records = holder->records;
    }

    const TexRecord *records;
};

struct Free {
    void operator()(u8 *pixels) const { std::free(pixels); }
};

struct Picture {
    std::unique_ptr<u8, Free> pixels;
    i32 width = 0, height = 0;

    // The columns between which something opaque stands.
    std::pair<i32, i32> extent() const
    {
        i32 left = width, right = 0;
        for (i32 i = 0; i < width * height; i++) {
            // Alpha goes up to 255 here, so this passes over the soft edges of the letters.
            if (pixels.get()[4 * i + 3] < 250)
                continue;
            left = std::min(left, i % width);
            right = std::max(right, i % width);
        }
        return {left, right};
    }
    i32 inkWidth() const { return extent().second - extent().first; }
};

// Style 0 writes like the stages, 1 like the songs and 2 like the highlighted songs. The pixels
// are null if the name can't be written.
Picture compose(i32 style, const std::string &text)
{
    Picture picture;
    picture.pixels.reset(NameFont_Compose(style, text.c_str(), &picture.width, &picture.height));
    return picture;
}

class NameFont : public testing::Test {
protected:
    NameFont()
    {
        // The keys follow the order in which the sheets were drawn: name 35 is stage/8/3, at four
        // to a texture, and song 23 is song/2/7, at eight.
        for (i32 i = 0; i < 36; i++)
            labels["stage/" + std::to_string(i / 4) + "/" + std::to_string(i % 4)].original = stageName(i);
        for (i32 i = 0; i < 24; i++)
            labels["song/" + std::to_string(i / 8) + "/" + std::to_string(i % 8)].original = songName(i);
    }

    // The catalogue and the environment must be in place first, since the sheets may be read
    // within the last call. There are no highlighted songs.
    void give()
    {
        folder.write("translations/labels/en.json", writeCatalog("en", labels));
        setenv("KLW_MENU_FONT", folder.path().c_str(), 1);
        Port_NameFontSheets(stages.records, songs.records, nullptr);
    }

    TestFolder folder;
    CatalogLabels labels = neededLabels();
    Sheets stages{9, 64, stageName, kStageStyle};
    Sheets songs{3, 32, songName, kSongStyle};
};

TEST_F(NameFont, WritesNewNamesInTheLettersOfTheOldOnes)
{
    EXPECT_FALSE(NameFont_Ready());
    EXPECT_EQ(compose(0, "Haven").pixels, nullptr);
    // Seen from the second record, the ninth is the small canvas and not a sheet.
    Port_NameFontSheets(stages.records + 1, songs.records, nullptr); // one is missing
    EXPECT_FALSE(NameFont_Ready());
    give();
    EXPECT_TRUE(NameFont_Ready());

    const Picture name = compose(0, "Timed Haven");
    ASSERT_NE(name.pixels, nullptr);
    EXPECT_EQ(name.width, 512);
    EXPECT_EQ(name.height, 64);
    const auto [left, right] = name.extent();
    EXPECT_NEAR(left + right, 512, 6); // in the middle, like the disc's
    EXPECT_EQ(compose(0, "  Timed Haven ").extent(), name.extent());
    // The letters are the same in both names, so the difference is the width of one space. A
    // second space must add about as much again.
    const i32 space = compose(0, "Dune Mill").inkWidth() - compose(0, "DuneMill").inkWidth();
    EXPECT_NEAR(compose(0, "Dune  Mill").inkWidth() - compose(0, "Dune Mill").inkWidth(), space, 4);

    // Of these characters only the & is unknown, and it makes the whole name fail instead of
    // leaving a gap.
    EXPECT_EQ(compose(0, "Timed Haven & more").pixels, nullptr);
    EXPECT_EQ(compose(0, "Ñ").pixels, nullptr);
    EXPECT_EQ(compose(0, "  ").pixels, nullptr);
    EXPECT_EQ(compose(3, "Mill").pixels, nullptr);
    // A long name gets a wider picture. The limit is 128 characters, and one more is refused.
    EXPECT_GT(compose(0, std::string(128, 'i')).width, 512);
    EXPECT_EQ(compose(0, std::string(129, 'i')).pixels, nullptr);
}

TEST_F(NameFont, StylesLendOneAnotherLetters)
{
    give();
    // Before NameFont_Ready() is asked, no letter is reported, although the sheets have been
    // given.
    EXPECT_FALSE(NameFont_Has(0, 'J'));
    ASSERT_TRUE(NameFont_Ready());
    EXPECT_TRUE(NameFont_Has(0, 'J')); // only songs have it
    EXPECT_TRUE(NameFont_Has(1, 'R')); // only stages have it
    EXPECT_FALSE(NameFont_Has(0, 'Q'));
    // Borrowed letters take the size of the style that uses them. The first numbers of the two
    // styles, 26 and 18, have a ratio of 1.44, which leaves room above 5/4.
    EXPECT_GT(compose(0, "Jump").inkWidth(), compose(1, "Jump").inkWidth() * 5 / 4);

    // Without highlighted names, the others do.
    EXPECT_TRUE(NameFont_Has(2, 'J'));
    const Picture song = compose(2, "Time");
    EXPECT_EQ(song.height, 32);
    EXPECT_LT(song.extent().first, 16);
}

TEST_F(NameFont, NamesThatDoNotFitThePicturesTeachNothing)
{
    // The picture says "Mill", so the number of letters doesn't fit. This one name of 36 spoils
    // the stage style, while the songs can still be used.
    labels["stage/8/3"].original = "Another";
    give();
    EXPECT_TRUE(NameFont_Ready());
    EXPECT_EQ(compose(0, "Mill").pixels, nullptr);
    EXPECT_NE(compose(1, "Home").pixels, nullptr);
}

TEST_F(NameFont, ReportsWhatItHasLearned)
{
    setenv("KLW_NAMEFONT_TEST", "River Mill|Quiet", 1);
    setenv("KLW_NAMEFONT_OUT", folder.path().c_str(), 1);
    setenv("KLW_NAMEFONT_DISC", "7", 1);
    testing::internal::CaptureStderr();
    give();
    const std::string report = testing::internal::GetCapturedStderr();
    EXPECT_THAT(report, HasSubstr("klw: name font: stage: ok, 36 of 36 names cut, "));
    EXPECT_THAT(report, HasSubstr("klw: name font: stage from the other size: Jp\n"));
    // Only the Q is named, because the t of "Quiet", which no song has, is lent by the stages.
    EXPECT_THAT(report, HasSubstr("klw: name font: song \"Quiet\": not drawn, no letter for: Q "));
    EXPECT_THAT(report, HasSubstr("klw: name font: song_lit: NOT USABLE, 0 of 24 names cut, 0 characters"));
    for (const char *file : {"stage.ppm", "disc_cut.ppm", "disc_orig.ppm"})
        EXPECT_TRUE(folder.read(file).starts_with("P6\n512 64\n255\n")) << file;
}

// Pictures of names whose letters are plain blocks.
class Lettering : public testing::Test {
protected:
    Lettering()
    {
        lettering.sheetCounts[0] = 1;
        lettering.sheets[0][0] = static_cast<u8 *>(std::calloc(kSheetBytes, 1));
        block(0, 0, 512, 64, 10); // the outline
    }
    ~Lettering() override { Lettering_Clear(&lettering); }

    // Right and bottom are exclusive, and each name begins 64 rows below the last. An alpha of 128
    // is the console's full opacity.
    void block(i32 left, i32 top, i32 right, i32 bottom, u8 light, i32 name = 0)
    {
        for (i32 y = top + 64 * name; y < bottom + 64 * name; y++) {
            for (i32 x = left; x < right; x++) {
                const u8 pixel[] = {light, light, light, 128};
                std::copy_n(pixel, 4, &lettering.sheets[0][0][4 * (y * kSheetWidth + x)]);
            }
        }
    }
    i32 build(const char *name) { return style_build(&lettering, 0, &name, 1, 64); }

    NameLettering lettering{};
};

TEST_F(Lettering, APieceAboveAnotherBelongsToTheSameLetter)
{
    block(100, 10, 104, 14, 210);
    block(100, 18, 104, 40, 210);
    block(110, 18, 118, 40, 210);
    block(112, 50, 114, 51, 210); // a speck
    // The dot and the stem share columns 100 to 103, so they count as one letter, 4 wide, from row
    // 10 to row 39. That makes two letters, which fits "in" but not "inn".
    ASSERT_TRUE(build("in"));
    const NameFontGlyph &i = lettering.styles[0].glyphs[+'i'];
    EXPECT_EQ(i.advance, 4);
    EXPECT_EQ(i.coreTop, 10);
    EXPECT_EQ(i.coreBottom, 39);
    EXPECT_FALSE(build("inn"));
    EXPECT_FALSE(build("i\xC3"));
}

TEST_F(Lettering, LettersThatTouchComeApartWhereTheyAreBrightest)
{
    block(100, 10, 110, 40, 210);
    block(110, 30, 112, 32, 150); // 70 percent of the letters' ink
    block(112, 10, 122, 40, 210);
    ASSERT_TRUE(build("ab"));
    EXPECT_EQ(lettering.styles[0].glyphs[+'b'].coreBottom, 39);

    // Against a background of 10, the bridge now has (209 - 10) / (210 - 10) = 99.5 percent of the
    // letters' ink, too much to be told from a letter.
    block(110, 30, 112, 32, 209);
    EXPECT_FALSE(build("ab"));
}

TEST_F(Lettering, NamesMayStandInAnyRows)
{
    block(0, 0, 512, 64, 10, 3);
    block(100, 10, 110, 40, 210, 3);
    block(50, 10, 55, 40, 210, 0);
    const u8 *sheet = lettering.sheets[0][0];
    const char *const names[] = {"b", "a"};
    // One sheet has the rows 0 to 3, so row 4 is outside it.
    const i32 missing[] = {3, 4};
    EXPECT_FALSE(LetteringStyle_BuildRows(&lettering, 0, {names, missing}, 64));
    // Row 1 exists, but nothing is drawn there.
    const i32 empty[] = {3, 1};
    EXPECT_FALSE(LetteringStyle_BuildRows(&lettering, 0, {names, empty}, 64));
    const std::vector<const char *> manyNames(37, "a");
    const std::vector<i32> manyRows(37);
    EXPECT_FALSE(LetteringStyle_BuildRows(&lettering, 0, {manyNames, manyRows}, 64)); // nine sheets have room for 36
    EXPECT_EQ(lettering.sheets[0][0], sheet);                                         // for another attempt

    const i32 rows[] = {3, 0};
    ASSERT_TRUE(LetteringStyle_BuildRows(&lettering, 0, {names, rows}, 64));
    EXPECT_EQ(lettering.styles[0].glyphs[+'b'].advance, 10);
    EXPECT_EQ(lettering.styles[0].glyphs[+'a'].advance, 5);
    // After success the rows stand in the order of the names: "a", second in the list, came from
    // row 0 and is now in row 1. Its block covers x 52 and y 20.
    EXPECT_EQ(Lettering_Row(&lettering, 0, 1, 64)[4 * (20 * kSheetWidth + 52)], 210);
}

} // namespace
