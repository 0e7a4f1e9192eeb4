/*
 * Checks which fonts are offered for the menu, the shared and the battle lettering, and how a
 * choice among them is kept. Each test fills the fixture's strings as it needs, puts them on disk
 * with write(), and only then asks the MenuText functions. A font is known in two ways: by its
 * choice, which is its place in the offered list with "Original" at 0, and by its id, which is
 * what gets saved. While the list of labels or the language is still awaited, the choice stays 0
 * but the id is already remembered.
 */
#include "text/menu_text.h"

#include "core/settings.h"
#include "tests/platform/threads.h"
#include "tests/text/menu_text_files.h"
#include "text/disc_names.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class MenuFonts : public MenuTextFiles {
protected:
    // A font is chosen while the list of labels is being made, and no new one comes of it.
    void chooseWithOldList()
    {
        const i32 id = MenuText_FontId(2);
        // The key is taken while "Original" is in effect, so that the last check can show that the
        // same texture gets another key with another font.
        const u32 key = MenuText_TexKey(256, 64, 1, 0, 0, 2);
        MenuText_SetFontId(id);
        EXPECT_EQ(MenuText_GetFont(), 0);
        EXPECT_EQ(MenuText_FontIdToSave(), id) << "the player's wish is kept while the list is being made";

        // Choice 0 counts as false, so the condition holds only once a font has come into effect.
        comesTrue([] {
            MenuText_Poll();
            return MenuText_GetFont();
        });
        EXPECT_EQ(MenuText_GetFont(), 2);
        EXPECT_EQ(MenuText_FontIdToSave(), id);
        EXPECT_NE(MenuText_TexKey(256, 64, 1, 0, 0, 2), key);
    }
};

std::vector<std::string> namesFor(i32 role)
{
    std::vector<std::string> names;
    // Choice 0 is asked for too, so "Original" leads the names, and the others keep the order of
    // the list.
    for (i32 choice = 0; choice < MenuText_FontCount(); choice++)
        if (MenuText_FontAvailable(choice, role))
            names.push_back(MenuText_FontName(choice));
    return names;
}

TEST_F(MenuFonts, FontsAreOfferedForWhatTheListSays)
{
    // The third column adds up roles: 1 is the menu, 4 the battle, and a row without the column
    // serves the menu and the shared font. An empty column, 0, 8 and 1x are refused, as are rows
    // without a name. A file must not lead out of the folder, so a leading slash, a colon, a
    // backslash or a part that is just ".." drops the row, whereas "a.." is a plain file name.
    fonts = "# a comment\tno font\n"
            "a.ttf\tTwo columns\n"
            "b.ttf\tBattle only\t4 \r\n"
            "c.ttf\tWindows\r\n"
            "no name\n"
            "d.ttf\t\n"
            "d.ttf\tEight\t8\n"
            "d.ttf\tNothing\t0\n"
            "d.ttf\tLetter\t1x\n"
            "d.ttf\tEmpty\t\n"
            "../d.ttf\tOutside\n"
            "/d.ttf\tOutside\n"
            "a/../../d.ttf\tOutside\n"
            "c:d.ttf\tOutside\n"
            "a\\d.ttf\tOutside\n"
            "..\tOutside\n"
            "a..\tDots\t1\n";
    write();
    EXPECT_THAT(namesFor(kMenuFontRole), ElementsAre("Original", "Two columns", "Windows", "Dots"));
    EXPECT_THAT(namesFor(kSharedFontRole), ElementsAre("Original", "Two columns", "Windows"));
    EXPECT_THAT(namesFor(kBattleFontRole), ElementsAre("Original", "Battle only"));
    // Four rows are kept and "Original" makes five, so choices run from 0 to 4, and both -1 and 5
    // get the name of choice 0.
    EXPECT_EQ(MenuText_FontCount(), 5);
    EXPECT_STREQ(MenuText_FontName(-1), "Original");
    EXPECT_STREQ(MenuText_FontName(5), "Original");
    EXPECT_FALSE(MenuText_FontAvailable(1, 3));
}

TEST_F(MenuFonts, AFontIsFoundAgainByItsId)
{
    fonts = "a.ttf\tFirst\na.ttf\tSecond\nserif.ttf\tSerif\t3\n";
    write();
    const i32 id = MenuText_FontId(3);
    EXPECT_GT(id, 0);
    EXPECT_EQ(MenuText_FontChoice(id), 3);
    // Rows 1 and 2 share a file, and the id of the second leads back to choice 1, the first row
    // with that file.
    EXPECT_EQ(MenuText_FontChoice(MenuText_FontId(2)), 1);
    EXPECT_EQ(MenuText_FontChoice(0), 0);
    EXPECT_EQ(MenuText_FirstFontId(kMenuFontRole), MenuText_FontId(1));
    EXPECT_EQ(MenuText_FirstFontId(kBattleFontRole), 0);

    MenuText_SetSharedFontId(id);
    EXPECT_EQ(MenuText_GetSharedFont(), 3);
    // An id that belongs to no font in the list ends at choice 0 and doesn't leave the former font
    // in place.
    MenuText_SetSharedFontId(id + 1);
    EXPECT_EQ(MenuText_GetSharedFont(), 0);
}

TEST_F(MenuFonts, AFontThatCanNotBeUsedIsReportedOnceAndNoLongerOffered)
{
    fonts = "bad.ttf\tBad\t7\nserif.ttf\tSerif\t7\n";
    folder.write("fonts/bad.ttf", "no font");
    write();
    testing::internal::CaptureStderr();
    MenuText_SetSharedFont(1);
    char path[1024];
    EXPECT_FALSE(MenuText_FontFile(1, path, sizeof(path)));
    const std::string messages = testing::internal::GetCapturedStderr();
    EXPECT_THAT(messages, HasSubstr("klw: font \"Bad\" (" + (folder / "fonts/bad.ttf") +
                                    ") is not used: the file is too short. The setting is back on \"Original\".\n"));
    // The first and the last place of the words are the same, so the message came once, although
    // the font was both set and asked for its file.
    EXPECT_EQ(messages.find("is not used"), messages.rfind("is not used"));
    EXPECT_EQ(MenuText_GetSharedFont(), 0);
    EXPECT_THAT(namesFor(kSharedFontRole), ElementsAre("Original", "Serif"));
    // Serif is still choice 2: a font that is dropped keeps its number, so the choices behind it
    // don't move.
    EXPECT_TRUE(MenuText_FontFile(2, path, sizeof(path)));
    EXPECT_EQ(path, folder / "fonts/serif.ttf");
    EXPECT_FALSE(MenuText_FontFile(2, path, 5));
}

// The data of these tests has no menus to find lettering in.
TEST_F(MenuFonts, WithoutLabelsOnlyTheSharedFontCanBeChosen)
{
    setenv("KLW_PAD_REC", "/dev/null", 1); // the list is tried to be made at once
    write();
    // This has to follow write(), which would put the list back.
    std::filesystem::remove(folder / "texts/labels.tsv");
    EXPECT_THAT(namesFor(kMenuFontRole), ElementsAre("Original"));
    EXPECT_THAT(namesFor(kBattleFontRole), ElementsAre("Original"));
    EXPECT_THAT(namesFor(kSharedFontRole), ElementsAre("Original", "Sans", "Serif"));
    // With no list to wait for, the wish isn't kept either: the id to save is 0, unlike in
    // chooseWithOldList().
    MenuText_SetFontId(MenuText_FontId(1));
    EXPECT_EQ(MenuText_GetFont(), 0);
    EXPECT_EQ(MenuText_FontIdToSave(), 0);
}

TEST_F(MenuFonts, AnOlderListIsUsedWhenNoNewOneCanBeMade)
{
    setenv("KLW_TEST_LABELS_SLOW", "50", 1);
    add(plainLabel(), "Versus");
    // The text "v13" must stand in the fixture's list, or replace() throws; a new version of the
    // list needs a change here.
    list.replace(list.find("v13"), 3, "v12");
    write();
    chooseWithOldList();
}

TEST_F(MenuFonts, AListIsOldWhenTheDiscsNamesWereReadLater)
{
    setenv("KLW_TEST_LABELS_SLOW", "50", 1);
    add(plainLabel(), "Versus");
    write();
    // Both files have just been written, so the times are set by hand: one second is enough to
    // make the list the older one.
    const auto named = std::filesystem::last_write_time(Disc_NamesPath());
    std::filesystem::last_write_time(folder / "texts/labels.tsv", named - std::chrono::seconds(1));
    chooseWithOldList();
}

// Two languages, and the player hasn't chosen yet.
TEST_F(MenuFonts, FontsWaitForTheLanguage)
{
    unsetenv("KLW_MENU_LANG");
    add(plainLabel(), "Versus", "Gegen");
    write();
    const i32 id = MenuText_FontId(1);
    // The saved ids are what counts once the language is known. The shared font becomes 1 below
    // without a call that sets it, and the battle font stays 0 because no id was saved for it.
    Port_SettingSave("menu_font_id", id);
    Port_SettingSave("text_font_id", id);
    MenuText_SetFontId(id);
    EXPECT_EQ(MenuText_GetFont(), 0);
    EXPECT_EQ(MenuText_FontIdToSave(), id);
    EXPECT_FALSE(MenuText_MayHaveBattleTexture(256, 64, 1)) << "asked for each texture of the language screen";

    Port_SettingTextSave("menu_lang", "de");
    MenuText_BootLanguageChosen();
    EXPECT_EQ(MenuText_GetFont(), 1);
    EXPECT_EQ(MenuText_GetSharedFont(), 1);
    EXPECT_EQ(MenuText_GetBattleFont(), 0);
}

} // namespace
