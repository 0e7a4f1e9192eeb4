/*
 * Tests how menu languages are found, listed, chosen and loaded. The fixture lays out two places
 * in a fresh folder: the program's own directory, which is made the working directory, and a
 * "texts" folder for the player's catalogues. The tests then steer the code through environment
 * variables, settings and files. A successful load lasts for the rest of the process, so each test
 * that loads a language must begin with none loaded.
 */
#include "text/catalogues/translations.h"

#include "core/settings.h"

#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Every test starts without a catalogue that came with the program.
class Translations : public testing::Test {
protected:
    Translations()
    {
        // The directory has to exist before it can become the working directory. The "texts"
        // folder isn't made here; tests that write catalogues create it, and one test puts a file
        // in its place.
        std::filesystem::create_directories(folder / "program");
        std::filesystem::current_path(folder / "program");
        setenv("KLW_MENU_FONT", texts().c_str(), 1);
        unsetenv("KLW_MENU_LANG"); // the choice of the game's data has set it
        // The program's English labels are the one catalogue that is there from the start, with
        // order 0. That is why the lists below begin with "en" though no test had to write it.
        folder.write("program/translations/labels/en.json", writeCatalog("en", neededLabels(), "English", 0));
    }
    // The body runs before the members are destroyed, so the process has left the test's folder by
    // the time `folder` goes away.
    ~Translations() override { std::filesystem::current_path("/"); }

    std::string texts() const { return folder / "texts"; }
    void write(const std::string &kind, const std::string &locale, const CatalogLabels &labels,
               const std::string &name = "Language", int order = 1)
    {
        folder.write("texts/translations/" + kind + "/" + locale + ".json", writeCatalog(locale, labels, name, order));
    }
    // Gives each language as "locale name" in the order of the list, so that one comparison covers
    // codes, names and sorting.
    std::vector<std::string> languages()
    {
        MenuLanguageOption options[8];
        const i32 count = MenuTranslation_Available(options, std::size(options));
        std::vector<std::string> names;
        for (i32 i = 0; i < count; i++)
            names.push_back(std::string(options[i].locale) + " " + options[i].name);
        return names;
    }
    // Gives "loaded" or the reason for the failure, so a failed expectation shows the message
    // itself.
    std::string load()
    {
        char message[240] = "";
        return MenuTranslation_Load(texts().c_str(), message, sizeof(message)) ? "loaded" : message;
    }

    TestFolder folder;
};

TEST_F(Translations, ListsEveryLanguageThatHasACatalogue)
{
    const CatalogLabels labels = {{"qvo/1", {"a", "b"}}};
    write("labels", "fr", labels, "Français", 2);
    write("labels", "de", labels, "Deutsch", 2);
    write("ui", "it", labels, "Italiano", 1);
    write("ui", "fr", labels, "again", 0);
    write("port", "pt-BR", labels, "Português", 3);
    write("labels", "EN", labels);
    write("labels", "spanish", labels);
    write("labels", "nl", labels, "");
    folder.write("texts/translations/labels/da.json", "{");
    // Languages are sorted by their order number; German and French share number 2 and still have
    // a fixed place. The labels catalogue of "fr" decides its name and number, so "again" with 0
    // has no effect. A code in the wrong form, an empty name or broken JSON keeps a language out.
    EXPECT_THAT(languages(), ElementsAre("en English", "it Italiano", "de Deutsch", "fr Français", "pt-BR Português"));

    MenuLanguageOption one[1];
    // With room for one entry the result is 1, the number written and not the number found.
    EXPECT_EQ(MenuTranslation_List(texts().c_str(), one, 1), 1);
    EXPECT_EQ(MenuTranslation_List(nullptr, one, 1), 0);
}

// The catalogues of the game's texts are large, so their end is never looked at.
TEST_F(Translations, TheHeadOfATextCatalogueIsEnoughForTheList)
{
    const std::string head = R"({"schema_version": 1, "locale": "it", "name": "Italiano", )";
    // The broken part comes after "labels" begins, so the language is listed all the same.
    folder.write("texts/translations/ui/it.json", head + R"("labels": { broken)");
    // In this file "labels" starts only after 4096 spaces, and the head names "it" instead of
    // "fr". It is not listed.
    folder.write("texts/translations/ui/fr.json", head + std::string(4096, ' ') + R"("labels": {}})");
    EXPECT_THAT(languages(), ElementsAre("en English", "it Italiano"));
}

TEST_F(Translations, CataloguesMoveToTheirPlace)
{
    folder.write("texts/es.json", writeCatalog("es", neededLabels(), "old"));
    folder.write("texts/translations/es.json", writeCatalog("es", neededLabels(), "newer"));
    folder.write("texts/translations/notes.json", "mine");
    write("labels", "en", neededLabels(), "My English");
    // Of the two stray Spanish files the one in "translations" is used and moved away, while the
    // one directly in "texts" stays where it is. The player's own English catalogue takes
    // precedence over the program's.
    EXPECT_THAT(languages(), ElementsAre("en My English", "es newer"));
    EXPECT_TRUE(folder.has("texts/es.json"));
    EXPECT_TRUE(folder.has("texts/translations/notes.json"));
    EXPECT_FALSE(folder.has("texts/translations/es.json"));
}

TEST_F(Translations, ALanguageIsLoadedOnce)
{
    // Before anything is loaded, lookups give null and not an English text.
    EXPECT_EQ(MenuTranslation_Text("main-6/0/0"), nullptr);
    EXPECT_EQ(MenuTranslation_PortText("region/EU"), nullptr);
    EXPECT_EQ(MenuTranslation_StageNames(), nullptr);

    CatalogLabels labels = neededLabels();
    labels["main-6/0/0"].text = "Historia";
    write("labels", "es", labels);
    write("port", "es", {{"qvo/1", {"Save", "Guardar"}}, {"region/EU", {"Europe", "Europa"}}});
    write("port", "en", {{"region/AF", {"Africa", "the South"}}, {"qvo/1", {"Load", "Fetch"}}});
    setenv("KLW_MENU_LANG", "es", 1);
    EXPECT_EQ(MenuTranslation_Ensure(), 1);
    EXPECT_STREQ(MenuTranslation_Locale(), "es");
    EXPECT_STREQ(MenuTranslation_Text("main-6/0/0"), "Historia");
    EXPECT_STREQ(MenuTranslation_Original("main-6/0/0"), "main-6 0");
    // The label has no text of its own, so its original is shown. Index 4 is the label
    // "stage/1/0".
    EXPECT_STREQ(MenuTranslation_StageNames()[4], "stage 4");
    EXPECT_STREQ(MenuTranslation_PortText("region/EU"), "Europa");
    // Built-in texts that the Spanish file lacks come from the English catalogue, but its lines
    // don't: "Load" has no translation although the English file gives one.
    EXPECT_STREQ(MenuTranslation_PortText("region/AF"), "the South");
    EXPECT_EQ(MenuTranslation_PortText("region/AS"), nullptr);
    EXPECT_EQ(MenuTranslation_Line("Load"), nullptr);

    char text[5] = "old";
    EXPECT_EQ(Port_TrLine("Nothing", text, sizeof(text)), 0);
    // When no translation is found the buffer must stay untouched, so a caller may put the English
    // text there first.
    EXPECT_STREQ(text, "old");
    EXPECT_EQ(Port_TrLine("Save", text, sizeof(text)), 1);
    // Five bytes hold four letters and the terminator. A shortened translation still counts as
    // found, but a buffer of size 0 gives 0.
    EXPECT_STREQ(text, "Guar");
    EXPECT_EQ(Port_TrLine("Save", text, 0), 0);

    setenv("KLW_MENU_LANG", "en", 1);
    EXPECT_EQ(load(), "loaded");
    // The second call reports success without changing anything: the language loaded first stays.
    EXPECT_STREQ(MenuTranslation_Locale(), "es");
}

TEST_F(Translations, ALanguageWithoutLabelsShowsEnglishOnes)
{
    write("port", "pt-BR", {{"qvo/1", {"Save", "Salvar"}}});
    // The file exists but isn't a valid catalogue. That is reported and doesn't stop the load: the
    // labels then come from the program's English file, the lines still from the Portuguese one.
    folder.write("texts/translations/labels/pt-BR.json", "{}");
    setenv("KLW_MENU_LANG", "pt-BR", 1);
    testing::internal::CaptureStderr();
    EXPECT_EQ(load(), "loaded");
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                HasSubstr("labels/pt-BR.json is not a valid catalog and is left out: it has no \"schema_version\""));
    EXPECT_STREQ(MenuTranslation_Locale(), "pt-BR");
    EXPECT_STREQ(MenuTranslation_Text("song/0/0"), "song 0");
    EXPECT_STREQ(MenuTranslation_Line("Save"), "Salvar");
}

TEST_F(Translations, ACatalogueInAnotherEncodingIsNamed)
{
    write("labels", "es", neededLabels());
    write("port", "es", {{"qvo/1", {"Year", "A\xF1o"}}}); // as Windows writes "Año"
    setenv("KLW_MENU_LANG", "es", 1);
    testing::internal::CaptureStderr();
    EXPECT_EQ(load(), "loaded");
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_THAT(errors, HasSubstr("port/es.json isn't UTF-8 (line "));
    // Only the file with the wrong bytes may be named, so that a translator knows which one to
    // convert.
    EXPECT_EQ(errors.find("labels/es.json"), errors.npos);
}

TEST_F(Translations, ThePortugueseLinesComeFromTheProgram)
{
    write("port", "pt-BR", {{"qvo/1", {"Save", "old"}}});
    // For this language the program's own port file is taken even though the player's folder has
    // one.
    folder.write("program/translations/port/pt-BR.json", writeCatalog("pt-BR", {{"qvo/1", {"Save", "Salvar"}}}));
    setenv("KLW_MENU_LANG", "pt-BR", 1);
    EXPECT_EQ(load(), "loaded");
    EXPECT_STREQ(MenuTranslation_Line("Save"), "Salvar");
}

TEST_F(Translations, AFailedLoadSaysWhyAndMayBeTriedAgain)
{
    setenv("KLW_MENU_LANG", "../en", 1);
    EXPECT_EQ(load(), "invalid menu language code");
    setenv("KLW_MENU_LANG", "es", 1);
    // With a plain file under that name, the folder for the catalogues can't be made.
    folder.write("texts", "a file in the folder's place");
    EXPECT_EQ(load(), texts() + " can't be written to");
    std::filesystem::remove(texts());
    EXPECT_EQ(load(), texts() + "/translations/labels/es.json is missing or is not a valid label catalog");
    EXPECT_EQ(MenuTranslation_Locale(), nullptr);
    // The message buffer may be null when its size is 0.
    EXPECT_EQ(MenuTranslation_Load("", nullptr, 0), 0);
    write("labels", "es", neededLabels());
    // A failure isn't remembered as the one load of the process, so a catalogue added later still
    // gets its turn.
    EXPECT_EQ(load(), "loaded");
}

TEST_F(Translations, ThePlayerIsAskedUntilALanguageIsChosen)
{
    EXPECT_EQ(MenuTranslation_BootPending(), 0); // there is only one
    write("labels", "es", neededLabels());
    EXPECT_EQ(MenuTranslation_BootPending(), 1);
    // Each of these variables alone must suppress the question, so each is removed again before
    // the next is tried.
    for (const char *name : {"KLW_MENU_LANG", "KLW_NET_SESSION", "KLW_PAD_PLAY", "KLW_PAD_TABLE", "KLW_SYNCTEST"}) {
        setenv(name, "es", 1);
        EXPECT_EQ(MenuTranslation_BootPending(), 0) << name;
        unsetenv(name);
    }

    Port_SettingTextSave("menu_lang", "es");
    EXPECT_EQ(MenuTranslation_BootPending(), 0);
    // A saved language counts only while it has a catalogue, so "xx" brings the question back.
    Port_SettingTextSave("menu_lang", "xx");
    EXPECT_EQ(MenuTranslation_BootPending(), 1);
    Port_SettingTextSave("menu_lang", "es");
    // This setting asks even though a valid language is saved.
    Port_SettingSave("language_prompt_always", 1);
    EXPECT_EQ(MenuTranslation_BootPending(), 1);

    // An empty choice doesn't settle the question. A real one does for this run, even with the
    // setting above still on, and is saved for later.
    MenuTranslation_SaveChoice("");
    EXPECT_EQ(MenuTranslation_BootPending(), 1);
    MenuTranslation_SaveChoice("en");
    EXPECT_EQ(MenuTranslation_BootPending(), 0);
    char locale[16];
    Port_SettingText("menu_lang", "", locale, sizeof(locale));
    EXPECT_STREQ(locale, "en");
}

TEST_F(Translations, TheNativeLabelListIsTheOneOfTheProgram)
{
    char path[100] = "";
    EXPECT_EQ(MenuTranslation_NativeLabelsPath(path, sizeof(path)), 0);
    setenv("KLX_PTBR_ROOT", "x", 1);
    EXPECT_EQ(MenuTranslation_NativeLabelsPath(path, sizeof(path)), 1);
    EXPECT_STREQ(path, "translations/labels/pt-BR-native.tsv");
    // The path has 36 characters, so a buffer of 36 lacks room for the terminator. The result is 0
    // and not a shortened path.
    EXPECT_EQ(MenuTranslation_NativeLabelsPath(path, 36), 0);
}

} // namespace
