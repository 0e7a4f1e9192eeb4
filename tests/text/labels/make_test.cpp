/*
 * Builds game discs in a temporary folder, runs the label maker on them and checks what comes out:
 * the list in memory, labels.tsv, labels.json and the message. A test first alters the disc,
 * writes it, then makes the labels and looks them up by their text. One fixture supplies its own
 * English catalogue, and the one derived from it leaves that out. The last tests need no disc:
 * they compare the table of sheets with itself and measure a row of pixels drawn by hand.
 */
#include "tests/disc/menu_art.h"
#include "tests/text/labels/label_disc.h"
#include "text/labels/label_list.h"
#include "text/labels/measure.h"
#include "text/labels/menu_labels.h"
#include "text/labels/sheets.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <set>

namespace {

using testing::HasSubstr;

class LabelMaker : public testing::Test {
protected:
    LabelMaker()
    {
        setenv("KLW_MENU_FONT", (folder / "texts").c_str(), 1);
        setenv("KLW_MENU_LANG", "en", 1);
    }

    // Writes the catalogue anew at each call, so changes to disc.labels count until then. Textures
    // count only if disc.write() came before.
    i32 make()
    {
        folder.write("texts/translations/labels/en.json", writeCatalog("en", disc.labels));
        return makeWithThoseThatAreThere();
    }

    // Leaves the catalogue in the folder as it is, or absent. The message is replaced each time,
    // on success too, where it tells the number of labels.
    i32 makeWithThoseThatAreThere()
    {
        char text[240] = "";
        const i32 result = MenuLabels_Make(folder.path().c_str(), (folder / "texts").c_str(), 1, text, sizeof(text));
        message = text;
        return result;
    }

    // Gives a label a text of its own, by which it is found again.
    void name(const std::string &id) { disc.labels[id].original = id; }

    // Returns a copy of the first label with this text. If there is none, all fields are zero, so
    // a width of 0 means that the label is missing.
    static MenuTextLabel read(const std::string &id)
    {
        const auto label = std::ranges::find(LabelList_Get(), id, &MenuTextLabel::text);
        return label == LabelList_Get().end() ? MenuTextLabel{} : *label;
    }

    TestFolder folder;
    LabelDisc disc;
    std::string message;
};

TEST_F(LabelMaker, ListsAllLabelsForTheRenderer)
{
    for (const char *id : {"replay-heading/0/0", "combo-red-digits/0/3", "history-action-normal/0/0", "song-random/0/0",
                           "versus-settings-normal/0/5"})
        name(id);
    // Two rows that begin at different places, and a button below them.
    disc.fileOf("versus-settings-normal").textures[0] =
        writeNames(256, 256, 32, {"Left", "Right", "", "", "", "Button"}, kPlainNames);
    disc.write(folder);
    // A labels.json that already exists must come through unchanged. DescribesTheLabelsForPeople
    // starts without one and gets it written.
    folder.write("texts/labels.json", "mine");
    ASSERT_EQ(make(), 0) << message;
    EXPECT_EQ(message, std::to_string(LabelList_Get().size()) + " labels");
    EXPECT_EQ(folder.read("texts/labels.json"), "mine");

    const MenuTextLabel endless = read("∞");
    EXPECT_EQ(endless.x, 64);
    EXPECT_EQ(endless.baseline, 38);
    EXPECT_EQ(endless.font_face, 1);
    const MenuTextLabel heading = read("replay-heading/0/0");
    EXPECT_EQ(heading.x, 9);
    // The row reaches from the lettering's left edge to the edge of the texture: 9 + 503 = 512.
    EXPECT_EQ(heading.row_width, 503);
    EXPECT_EQ(heading.bevel_light, 0xA86C5B);
    EXPECT_EQ(read("combo-red-digits/0/3").art_width, 24);
    const MenuTextLabel button = read("versus-settings-normal/0/5");
    // The button is name 5 in rows of 32 pixels: 5 * 32 = 160.
    EXPECT_EQ(button.y, 160);
    EXPECT_EQ(button.center, 1);

    const MenuTextLabel random = read("song-random/0/0"), song = read("Home");
    EXPECT_EQ(random.cap_height, song.cap_height);
    EXPECT_EQ(random.margin, 4);
    EXPECT_EQ(song.baseline, 22);
    EXPECT_EQ(LabelList_NameStyle(kStageName).baseline, 44);
    EXPECT_EQ(LabelList_NameStyle(kStageName).outline, 0x2C151B);
}

TEST_F(LabelMaker, TakesTheMainMenuWithThePortsOwnEntry)
{
    disc.write(folder);
    ASSERT_EQ(make(), 0) << message;
    const MenuTextLabel added = read("Mirovane Online"), above = read("Wish");
    // The added entry takes row 3 of the texture, 3 * 32 = 96. It shares the hash with the disc's
    // names because both are lettering of one texture.
    EXPECT_EQ(added.y, 96);
    EXPECT_EQ(added.hash, above.hash);
    EXPECT_NEAR(added.cap_height, above.cap_height, 1);
    EXPECT_GT(added.art_width, 3 * above.art_width);
}

TEST_F(LabelMaker, LeavesOutAnEntryThatCannotBeLettered)
{
    for (const char *group : {"main-5", "main-6"})
        disc.labels[std::string(group) + "/1/3"].original = "Quiz";
    disc.write(folder);
    ASSERT_EQ(make(), 0) << message;
    // Making the list still succeeds. Only this entry is absent, and its neighbour in the same
    // texture stays.
    EXPECT_EQ(read("Quiz").width, 0);
    EXPECT_EQ(read("Wish").width, 512);
}

TEST_F(LabelMaker, DescribesTheLabelsForPeople)
{
    // Each character needs another kind of escape. The last is U+1F600, beyond 16 bits, so it
    // becomes two surrogates: 0xF600 remains after taking off 0x10000, its upper ten bits 0x3D
    // give d83d and its lower ten 0x200 give de00.
    disc.labels["replay-heading/0/0"].original = "\"ß\\\xF0\x9F\x98\x80";
    disc.write(folder);
    ASSERT_EQ(make(), 0) << message;
    const std::string text = folder.read("texts/labels.json");
    EXPECT_THAT(text, HasSubstr("    \"purple\": {\n"
                                "      \"top\": [203, 203, 203],\n"
                                "      \"bottom\": [203, 203, 203],\n"
                                "      \"outline\": [70, 0, 89]\n"
                                "    },\n"));
    EXPECT_THAT(text, HasSubstr("\"outline_width\": 1.5,"));
    EXPECT_THAT(text, HasSubstr(R"("original": "\"\u00df\\\ud83d\ude00",)"));
}

TEST_F(LabelMaker, SaysWhatIsWrongWithTheDisc)
{
    // A disc of its own, so that the textures of the fixture's disc stay whole for the next step.
    // make() still takes the catalogue from the fixture's disc.
    LabelDisc narrow;
    narrow.fileOf("options-normal").textures[0] = writeNames(256, 64, 32, {"Left"}, kPlainNames);
    narrow.write(folder);
    EXPECT_EQ(make(), -1);
    EXPECT_EQ(message, "options-normal: the texture in the menu archive is not the sheet of labels it should be");

    // The sheets keep a valid form here, but their pictures all say something else than the
    // catalogue, so no letters can be learned from them.
    for (const char *strip : {"stage", "song", "song-highlighted", "main-5", "main-6"}) {
        for (auto &[number, texture] : disc.fileOf(strip).textures)
            texture = writeNames(512, 64, 32, {"Other"}, kPlainNames);
    }
    disc.write(folder);
    EXPECT_EQ(make(), -1);
    EXPECT_EQ(message, "the lettering of the menus was not recognised");

    // A missing file gives 1, whereas a disc with the wrong content gives -1. None of the three
    // attempts may leave a list behind.
    std::filesystem::remove(folder / "zuq3us1/00472.bin");
    EXPECT_EQ(make(), 1);
    EXPECT_THAT(message, HasSubstr("00472.bin is missing"));
    EXPECT_FALSE(folder.has("texts/labels.tsv"));
}

TEST_F(LabelMaker, NeedsATranslationForEachSheet)
{
    disc.labels.erase("win-counter/0/0");
    disc.labels.erase("title-normal/0/0");
    disc.labels.erase("title-normal/0/1");
    // This sheet gets its label back with nothing but the original text, which is enough. Only
    // title-normal, which lost both labels, is reported.
    disc.labels["win-counter/0/0"].original = "wins";
    disc.write(folder);
    EXPECT_EQ(make(), -1);
    EXPECT_EQ(message, "translation labels are missing for title-normal");
}

// With the catalogue that comes with the program.
class ShippedLabels : public LabelMaker {
protected:
    // Draws the main menu with the names that the program itself knows, because the catalogue in
    // use isn't the one made for the disc. No catalogue is written to the folder.
    ShippedLabels()
    {
        for (const char *strip : {"main-5", "main-6"}) {
            const auto write = [](std::span<const std::u16string_view> entries, u32 height) {
                std::vector<std::string> names;
                // Each UTF-16 unit becomes one char, which is right for ASCII names only.
                for (const std::u16string_view entry : entries)
                    names.emplace_back(entry.begin(), entry.end());
                return writeNames(512, height, 32, names, kPlainNames);
            };
            // The first texture has room for 256 / 32 = 8 names. The last name is the port's own
            // and isn't drawn, since the disc doesn't have it.
            constexpr i32 kFirst = 8, kOwn = 1;
            disc.fileOf(strip).textures = {{0, write({kMenuName, kFirst}, 256)},
                                           {1, write({kMenuName + kFirst, kMenuNames - kFirst - kOwn}, 128)}};
        }
        disc.write(folder);
        setenv("KLW_DATA", folder.path().c_str(), 1);
    }
};

TEST_F(ShippedLabels, KeepTheLetteringThatOnlyTheDiscKnows)
{
    ASSERT_EQ(makeWithThoseThatAreThere(), 0) << message;
    const std::string list = folder.read("texts/labels.tsv");
    std::vector<std::string> kept;
    for (const LabelSheet &sheet : Label_Sheets()) {
        // The tab before and the slash after make the match exact: "song" isn't found in a line
        // for "song-highlighted". A sheet without a single line keeps the disc's pictures.
        if (list.find("\t" + std::string(sheet.name) + "/") == list.npos)
            kept.emplace_back(sheet.name);
    }
    // The first referees are characters of the game.
    EXPECT_THAT(kept, testing::ElementsAre("song", "song-highlighted", "practice-normal", "practice-selected",
                                           "training-controller-normal", "training-controller-selected",
                                           "versus-referee-normal", "versus-referee-selected"));
    EXPECT_THAT(list, testing::Not(HasSubstr("\tstage/0/")));
    EXPECT_THAT(list, HasSubstr("\tstage/8/3")) << "the random stage";
}

TEST_F(ShippedLabels, TakeTheNamesThatWereReadFromTheDisc)
{
    // The numbers count names from 0 across the textures of a strip. Stage 6, at four names of 64
    // pixels each, is row 2 of texture 1, so its y is 128.
    folder.write("names.txt", "stage\t1\tIron Gate\nstage\t6\tOlive Shore\nsong\t9\tJump\n");
    ASSERT_EQ(makeWithThoseThatAreThere(), 0) << message;
    EXPECT_EQ(read("Iron Gate").y, 64);
    EXPECT_EQ(read("Olive Shore").y, 128);
    EXPECT_EQ(std::ranges::count(LabelList_Get(), "Jump", &MenuTextLabel::text), 2) << "plain and highlighted";
    // A stage that names.txt doesn't list is still left out, though others of its texture are in.
    EXPECT_THAT(folder.read("texts/labels.tsv"), testing::Not(HasSubstr("\tstage/0/0")));
}

TEST(LabelSheets, HaveATextureEach)
{
    // insert() reports false for a place that is already in the set, so two sheets that point to
    // the same texture and palette are found by name.
    std::set<std::array<i32, 6>> places;
    for (const LabelSheet &sheet : Label_Sheets()) {
        const std::array<i32, 6> place = {sheet.archive, sheet.member,  sheet.details.outer,
                                          sheet.inner,   sheet.texture, sheet.details.palette};
        EXPECT_TRUE(places.insert(place).second) << sheet.name;
    }
}

// Pixels with the console's alpha.
constexpr u32 kInk = 0x80FFFFFF, kBack = 0x80202020, kClear = 0;

TEST(LabelMeasure, TailsDoNotCount)
{
    constexpr i32 kWidth = 32, kHeight = 32;
    std::vector<u32> pixels(kWidth * kHeight, kBack);
    const auto fill = [&](i32 left, i32 top, i32 right, i32 bottom, u32 colour) {
        for (i32 y = top; y < bottom; y++)
            std::fill(&pixels[y * kWidth + left], &pixels[y * kWidth + right], colour);
    };
    fill(5, 10, 15, 20, kInk);
    // The body has 10 pixels of ink in each row, and the tail has 3, less than 10 / 3. So the
    // baseline is 20, just below the body, and not 24, and the height is 20 - 10 = 10.
    fill(7, 20, 10, 24, kInk); // narrower than a third of the fullest row
    MenuTextLabel label{};
    ASSERT_TRUE(ml_row_style(pixels, kWidth, 0, 0, &label));
    EXPECT_EQ(label.cap_height, 10);
    EXPECT_EQ(label.baseline, 20);
    EXPECT_EQ(label.margin, 5);
    EXPECT_EQ(label.art_width, 10);

    // With another background, less is lettering.
    EXPECT_FALSE(ml_row_style(pixels, kWidth, 0xF0F0F0, 0, &label));

    // Where everything is transparent there is nothing to measure.
    fill(0, 0, kWidth, kHeight, kClear);
    EXPECT_FALSE(ml_row_style(pixels, kWidth, 0, 0, &label));
    // Fills in 257 different opaque colours, one more than a byte can number.
    for (u32 i = 0; i < 257; i++)
        pixels[i] = 0x80000000 | i;
    EXPECT_FALSE(ml_row_style(pixels, kWidth, 0, 0, &label)) << "a picture";
}

} // namespace
