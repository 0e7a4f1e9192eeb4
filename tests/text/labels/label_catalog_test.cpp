/*
 * Reads catalogues of labels and checks what they answer and when they are refused. A test changes
 * the map of labels, which starts with all that a catalogue needs, and read() writes it as a file
 * and loads it into the catalog member. Ids have the form group/texture/row, and the expectations
 * then look at single texts, joined groups, or the fault that is left after a refusal. The limits
 * are tested from both sides, just reached in one test and passed in another.
 */
#include "text/labels/label_catalog.h"

#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>

namespace {

using testing::HasSubstr;

class Labels : public testing::Test {
protected:
    bool read(const std::string &content)
    {
        // A fresh catalogue for each reading, so that neither texts nor a fault of the last one
        // can make a check pass.
        catalog = {};
        return catalog.read(folder.write("es.json", content), "es");
    }
    bool read() { return read(writeCatalog("es", labels)); }

    TestFolder folder;
    CatalogLabels labels = neededLabels();
    LabelCatalog catalog;
};

TEST_F(Labels, AnswerByIdByGroupAndByName)
{
    // A label holds the original, then the translation, then the id of a label to share the text
    // of. Without a translation, as in the third row, text() gives the original.
    labels["menu/0/0"] = {"First", "Primero"};
    labels["menu/0/2"] = {"Third"};
    labels["menu/1/5"] = {"Elsewhere"};
    labels["main-6/1/3"].text = "añadido";
    labels["main-6/0/1"].text = "uno";
    ASSERT_TRUE(read());
    EXPECT_STREQ(catalog.text("menu/0/0"), "Primero");
    EXPECT_STREQ(catalog.original("menu/0/0"), "First");
    EXPECT_STREQ(catalog.text("menu/0/2"), "Third");
    // Only texture 0 is joined: the missing row 1 leaves an empty place between the bars, and
    // menu/1/5 doesn't appear.
    EXPECT_STREQ(catalog.group("menu"), "First||Third");
    EXPECT_EQ(catalog.text("menu/0/1"), nullptr);
    EXPECT_EQ(catalog.group("men"), nullptr);
    // Stages stand four to a texture and songs eight, so stage 35 is stage/8/3 (4 * 8 + 3) and
    // song 8 is song/1/0.
    EXPECT_STREQ(catalog.stages[35], "stage 35");
    EXPECT_STREQ(catalog.songs[8], "song 8");
    EXPECT_EQ(catalog.mainMenu.entries, "main-6 0|uno|main-6 2|main-6 3|main-6 4|main-6 5|main-6 6|main-6 7|main-6 8|"
                                        "main-6 9|main-6 10");
    EXPECT_TRUE(catalog.mainMenuOriginal.entries.starts_with("main-6 0|main-6 1|"));
    // Row 3 of the second texture is the twelfth label, number 11. It is held apart from the
    // eleven entries before it.
    EXPECT_EQ(catalog.mainMenu.added, "añadido");
    EXPECT_EQ(catalog.mainMenuOriginal.added, "main-6 11");
}

TEST_F(Labels, ShareTextsThroughEightLinksAtMost)
{
    labels["chain/0/0"] = {"End", "Fin"};
    // Each label points to the one before, so chain/0/8 needs eight steps to reach "Fin".
    for (i32 i = 1; i <= 8; i++)
        labels["chain/0/" + std::to_string(i)] = {"Link", "", "chain/0/" + std::to_string(i - 1)};
    ASSERT_TRUE(read());
    EXPECT_STREQ(catalog.text("chain/0/8"), "Fin");

    // First a ninth link, then a label that points to itself, then one that points to a label that
    // isn't there.
    labels["chain/0/9"] = {"Link", "", "chain/0/8"};
    EXPECT_FALSE(read());
    labels["chain/0/9"].textFrom = "chain/0/9";
    EXPECT_FALSE(read());
    labels["chain/0/9"].textFrom = "chain/0/10";
    EXPECT_FALSE(read());
}

TEST_F(Labels, AreRefusedAsAWhole)
{
    struct Case {
        const char *fault;
        std::function<void(CatalogLabels &)> change;
    };
    const Case cases[] = {
        {"it lacks the label stage/8/3", [](CatalogLabels &l) { l.erase("stage/8/3"); }},
        {"it lacks the label song/2/7", [](CatalogLabels &l) { l.erase("song/2/7"); }},
        {"it lacks the label main-6/1/3", [](CatalogLabels &l) { l.erase("main-6/1/3"); }},
        {"it lacks the label win-counter/0/0", [](CatalogLabels &l) { l.erase("win-counter/0/0"); }},
        {"song/0/0 needs \"original\"", [](CatalogLabels &l) { l["song/0/0"].original = ""; }},
        {"song/0/0: a text is too long or has a", [](CatalogLabels &l) { l["song/0/0"].original = "a|b"; }},
        {"song/0/0: a text is too long or has a", [](CatalogLabels &l) { l["song/0/0"].text = "a|b"; }},
        {"song/0/0: a text is too long or has a",
         [](CatalogLabels &l) {
             // Labels that sort before and after the bad one share its text, but the fault must
             // name the one that holds it.
             l["song/0/0"].text = "a|b";
             l["a/0/0"] = l["z/0/0"] = {"a", "", "song/0/0"};
         }},
        {"it lacks the label stage/3/1",
         [](CatalogLabels &l) {
             // Of several missing labels the stage is the one reported, not the one that comes
             // first by name.
             for (const char *id : {"stage/3/1", "song/0/0", "main-6/0/0"})
                 l.erase(id);
         }},
        {"song/0/0: a text is too long", [](CatalogLabels &l) { l["song/0/0"].text = std::string(256, 'a'); }},
        {"song has no \"/\"", [](CatalogLabels &l) { l["song"] = {"a"}; }},
        {"it lacks the label group/0/0", [](CatalogLabels &l) { l["group/1/0"] = {"a"}; }},
        {"it lacks the label group/0/0", [](CatalogLabels &l) { l["group/0/40"] = {"a"}; }},
        {"the main menu's labels are too long together",
         [](CatalogLabels &l) {
             // Each text has the greatest length allowed for one, 255, but four of them make 1020
             // bytes before the other entries are added.
             for (i32 i = 0; i < 4; i++)
                 l["main-6/0/" + std::to_string(i)].text = std::string(255, 'a');
         }},
        {"there are too many groups of labels",
         [](CatalogLabels &l) {
             for (i32 i = 0; i < 155; i++)
                 l["group" + std::to_string(i) + "/0/0"] = {"a"};
         }},
        {"there are too many labels",
         [](CatalogLabels &l) {
             // The loop ends at 641 labels, one above the limit. They are in one group, so the
             // number of groups isn't what fails.
             for (i32 i = 0; l.size() <= 640; i++)
                 l["group/" + std::to_string(i) + "/0"] = {"a"};
         }},
    };
    for (const Case &c : cases) {
        // The labels start anew for each case, or the fault of an earlier case would be reported
        // again.
        labels = neededLabels();
        c.change(labels);
        EXPECT_FALSE(read()) << c.fault;
        EXPECT_THAT(catalog.fault, HasSubstr(c.fault));
    }
}

TEST_F(Labels, MayReachTheirLimits)
{
    // One group less than in the case that is refused, with texts of the full 255 bytes.
    for (i32 i = 0; i < 154; i++)
        labels["group" + std::to_string(i) + "/0/0"] = {std::string(255, 'a')};
    // Starts at 1 because group0/0/0 is there already; each round must add a new label for the
    // size to reach 640.
    for (i32 i = 1; labels.size() < 640; i++)
        labels["group0/0/" + std::to_string(i)] = {"a"};
    EXPECT_TRUE(read());
}

TEST_F(Labels, NeedAWellFormedFile)
{
    const std::string good = writeCatalog("es", labels);
    // Changes the first place where the old text stands. If it isn't found, replace() throws, so a
    // change in the form of the file can't go unnoticed.
    const auto with = [&](const std::string &old, const std::string &replacement) {
        std::string changed = good;
        changed.replace(changed.find(old), old.size(), replacement);
        return changed;
    };
    EXPECT_TRUE(read(good + " \r\n"));
    // Members that aren't known are skipped, with whatever is nested in them.
    EXPECT_TRUE(read(with("\"schema_version\": 1", "\"more\": [1, {}], \"schema_version\": 1 ")));
    EXPECT_FALSE(read(good + "x"));
    EXPECT_FALSE(read(with("\"es\"", "\"en\"")));
    EXPECT_FALSE(read(with("\"song/0/0\"", "\"song/0/1\"")));
    // Only the bare number 1 will do: "10" begins with it and 1.0 has the same value, but both are
    // refused.
    for (const char *version : {"\"1\"", "1.0", "10", "2", ""})
        EXPECT_FALSE(read(with("_version\": 1", std::string("_version\": ") + version))) << version;
    EXPECT_FALSE(read(with("\"schema_version\": 1, ", "")));
    EXPECT_FALSE(read(""));
    // Spaces at the end are fine in themselves, as seen above, so it is the size of more than 1
    // MiB that fails here.
    EXPECT_FALSE(read(good + std::string(1 << 20, ' ')));
    EXPECT_FALSE(catalog.read(folder / "none.json", "es"));
}

} // namespace
