/*
 * Makes the pictures of a main menu item out of letters found on a made-up disc, and checks the
 * step that turns such a picture into palette indices. The fixture writes a LabelDisc and the
 * catalogue belonging to it into one folder, so the texts and the lettering in the textures agree.
 * From there one test goes through MenuLabels_MainItem() with the whole folder, and another hands
 * archives and names to ItemLettering_Pictures() itself. Missing archives, names or letters must
 * end in a refusal with a message.
 */
#include "text/labels/item_lettering.h"

#include "tests/text/labels/label_disc.h"
#include "text/disc_names.h"
#include "text/labels/menu_labels.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

using testing::HasSubstr;

// How many pixels of a picture are covered.
i32 ink(const u8 *picture)
{
    i32 count = 0;
    // A pixel has four bytes with its alpha last; the bound of 200 leaves out the faint pixels at
    // the edges of letters.
    for (i32 i = 0; i < kItemWidth * kItemHeight; i++)
        count += picture[4 * i + 3] > 200;
    return count;
}

class ItemLettering : public testing::Test {
protected:
    ItemLettering()
    {
        setenv("KLW_MENU_FONT", (folder / "texts").c_str(), 1);
        folder.write("texts/translations/labels/en.json", writeCatalog("en", disc.labels));
        disc.write(folder);
    }

    // Both members are ready before the constructor's body runs, which needs the folder for its
    // paths and the disc for its labels.
    TestFolder folder;
    LabelDisc disc;
};

TEST_F(ItemLettering, WritesThePortsEntryInTheLettersOfTheMenu)
{
    u8 *images[2] = {};
    ASSERT_TRUE(MenuLabels_MainItem(folder.path().c_str(), images));
    // The pictures come as raw pointers that the caller must free, so they are taken over at once.
    const std::unique_ptr<u8, Free> plain(images[0]), lit(images[1]);
    EXPECT_GT(ink(plain.get()), 1000);
    EXPECT_GT(ink(lit.get()), 1000);
    EXPECT_NE(std::memcmp(plain.get(), lit.get(), 4 * kItemWidth * kItemHeight), 0);

    std::filesystem::remove(folder / "zuq3us1/00449.bin");
    testing::internal::CaptureStderr();
    EXPECT_FALSE(MenuLabels_MainItem(folder.path().c_str(), images));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("was not made from the disc ("));
}

TEST_F(ItemLettering, WritesAnyNameForTheGamesOwnData)
{
    std::filesystem::rename(folder / "zuq3us1", folder / "zuq4us1");
    MlWork work;
    // All archives have to be in the same work before a picture is made from it.
    for (const i32 file : kItemArchives)
        ASSERT_EQ(MenuWork_ReadOwn(&work, folder.path().c_str(), file), 0);

    // The rows are places in the names that LabelDisc draws: Haven is stage 0, Mill 3 and Tide 4,
    // and likewise World Tour is entry 2. A change of order there has to be followed here.
    const char *const stages[] = {"Haven", "Mill", "Tide"};
    const i32 stageRows[] = {0, 3, 4};
    const char *const entries[] = {"World Tour", "Net Battle", "Training"};
    const i32 entryRows[] = {2, 4, 6};
    const DiscNames stageNames = {stages, stageRows}, menuNames = {entries, entryRows};
    MlItemPictures pictures;
    // M and v are only in the stages' names, and h in none.
    ASSERT_TRUE(ItemLettering_Pictures(&work, stageNames, menuNames, "Moving north", &pictures));
    EXPECT_GT(ink(pictures[0].get()), 800);
    EXPECT_GT(ink(pictures[1].get()), 800);

    testing::internal::CaptureStderr();
    // The three calls fail at different steps, and the messages below come in the same order:
    // letters that can't be put together, no menu names, no stage names.
    EXPECT_FALSE(ItemLettering_Pictures(&work, stageNames, menuNames, "Quiz", &pictures));
    EXPECT_FALSE(ItemLettering_Pictures(&work, stageNames, {}, "North", &pictures));
    EXPECT_FALSE(ItemLettering_Pictures(&work, {}, menuNames, "North", &pictures));
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "klx lettering: compose unavailable 0\nklx lettering: menu unavailable 0\n"
              "klx lettering: stage unavailable\n");
    // The pictures made above are gone, so a failed call leaves no old result behind.
    EXPECT_FALSE(pictures[0]);
}

TEST(ItemPixels, AreTheNearestColours)
{
    std::vector<u8> picture(4 * kItemWidth * kItemHeight), indices(kItemWidth * kItemHeight), palette(1024, 100);
    const auto set = [](std::vector<u8> &pixels, u32 place, std::initializer_list<u8> colour) {
        std::ranges::copy(colour, &pixels[4 * place]);
    };
    set(palette, 3, {0, 0, 0, 0});
    set(palette, 5, {9, 9, 9, 0});
    set(palette, 8, {250, 0, 0, 128});
    set(palette, 40, {0, 250, 0, 128});
    set(picture, 0, {200, 10, 10, 255});
    set(picture, 1, {0, 255, 0, 250});
    set(picture, 2, {9, 9, 9, 0}); // clear pixels have no colour
    MenuLabels_ItemPixels(picture.data(), palette.data(), indices.data());
    // The palette is stored with bits 3 and 4 of the index swapped: place 8 (01000) is index 16
    // (10000), and place 40 (101000) is index 48 (110000).
    EXPECT_EQ(indices[0], 16);
    EXPECT_EQ(indices[1], 48);
    // Place 5 has the very colour of the pixel, yet the first clear place wins, and 3 is the same
    // after the swap.
    EXPECT_EQ(indices[2], 3);
}

} // namespace
