/*
 * Checks which entries of a port catalogue are taken, which are dropped and which make the whole
 * file fail. Each test writes a JSON file into its own folder, reads it into a catalogue and then
 * asks for lines by their English text or for built-in texts by id. A refused entry leaves the
 * read successful, so the tests look at the lookups and at stderr as well as at the result.
 */
#include "text/catalogues/port_catalog.h"

#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"

#include <gtest/gtest.h>

namespace {

class PortTexts : public testing::Test {
protected:
    bool read(const CatalogLabels &labels)
    {
        return catalog.read(folder.write("es.json", writeCatalog("es", labels)), "es");
    }

    TestFolder folder;
    PortCatalog catalog;
};

// A translation goes wherever its English line goes, also to printf.
TEST_F(PortTexts, TranslationsKeepWhatThePortFillsIn)
{
    // `used` says whether the translation may replace the English line. Where the English has
    // directives, their types, sizes and order must agree: "%s de %d" can't stand in for "%d of
    // %s". Named fields in braces may change places, but none may be missing. Where the English
    // has no directive, a bare percent sign is plain text, so "50%más" passes there and fails
    // beside a "%d".
    struct Case {
        const char *english;
        const char *text;
        bool used;
    };
    const Case cases[] = {
        {"Save", "Guardar", true},
        {"%d of %s", "%d de %s", true},
        {"%d of %s", "%s de %d", false},
        {"%d of %d", "%d", false},
        {"%d", "%s", false},
        {"%+d points", "%-d puntos", true},
        {"%d points", "%99999999999d puntos", false},
        {"%d points", "%.9d puntos", false},
        {"%d:%02d", "%d.%02d", true},
        {"%d:%02d", "%d.%d", true},
        {"%d:%02d", "%02d.%d", false},
        {"%d points", "%ld puntos", false},
        {"%lu bytes", "%u bytes", false},
        {"%lu bytes", "%lu octetos", true},
        {"100%% of %d", "%d: todo", true},
        {"Save", "Guardar %d", false},
        {"Half", "50%más", true},
        {"%d points", "%d puntos, 50%más", false},
        {"%d points", "%n puntos", false},
        {"Game speed", "Velocidad (%)", true},
        {"Game speed", "Velocidad en %", true},
        {"Surely", "Al 100% seguro", true},
        {"%d points", "%d puntos (%)", false},
        {"Save", "Guardar 100%%", true},
        {"100% done", "Listo al 100 %", true},
        {"100% done", "%s al 100 %", false},
        {"{name} from {region}", "De {region}: {name}", true},
        {"{name} from {region}", "De {region}", false},
        {"a { b", "a", true},
        {"\"quoted\"\nline", "línea", true},
    };
    // The same catalogue object is read again for each case, so a read has to forget the lines
    // before it: "%d of %s" is accepted once and then expected to be absent.
    for (const Case &c : cases) {
        testing::internal::CaptureStderr();
        ASSERT_TRUE(read({{"qvo/line/1", {c.english, c.text}}}));
        const std::string errors = testing::internal::GetCapturedStderr();
        const char *line = catalog.line(c.english);
        EXPECT_EQ(line != nullptr, c.used) << c.english << " -> " << c.text;
        // A refusal must leave a message on stderr, and an accepted line must leave none.
        EXPECT_EQ(errors.empty(), c.used) << errors;
        if (line) {
            EXPECT_STREQ(line, c.text);
        }
    }
}

TEST_F(PortTexts, SomeEntriesAreIgnored)
{
    ASSERT_TRUE(read({{"qvo/0", {"", "Nothing"}},
                      {"qvo/1", {"Same", "Same"}},
                      {"qvo/2", {"Empty", ""}},
                      {"qvo/3", {"Long", std::string(1024, 'a')}},
                      {"qvo/4", {"Fits", std::string(1023, 'a')}},
                      {"qvo/5", {"Twice", "uno"}},
                      {"qvo/6", {"Twice", "dos"}},
                      {"qvo/wrap-fix/1", {"Wrapped", "Cortada"}}}));
    // Only "Fits" and "Twice" remain. 1023 characters are accepted and 1024 are not. "Twice"
    // counts once, and its later entry wins because the labels are written in the order of their
    // ids.
    EXPECT_EQ(catalog.lineCount(), 2);
    EXPECT_STREQ(catalog.line("Twice"), "dos");
    EXPECT_NE(catalog.line("Fits"), nullptr);
}

TEST_F(PortTexts, BuiltInTextsAreTakenForTheirExactEnglish)
{
    testing::internal::CaptureStderr();
    ASSERT_TRUE(
        read({{"region/EU", {"Europe", "Europa"}}, {"region/AS", {"Asia.", "Asia"}}, {"region/XX", {"X", "Y"}}}));
    // Only the wrong English of region/AS is reported; the unknown id region/XX is dropped without
    // a word.
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "klw: translation of region/AS not used: its \"original\" isn't the English text\n");
    EXPECT_STREQ(catalog.text("region/EU"), "Europa");
    EXPECT_EQ(catalog.text("region/AS"), nullptr);
    EXPECT_EQ(catalog.text("region/XX"), nullptr);

    PortCatalog english;
    ASSERT_TRUE(english.read(folder.write("en.json", writeCatalog("en", {{"region/EU", {"Europe", "the Continent"}},
                                                                         {"region/AF", {"Africa", "the South"}}})),
                             "en"));
    // Filling only closes gaps: region/EU keeps its Spanish text, while region/AF, which the
    // Spanish file lacks, takes the English catalogue's wording.
    catalog.fillTexts(english);
    EXPECT_STREQ(catalog.text("region/EU"), "Europa");
    EXPECT_STREQ(catalog.text("region/AF"), "the South");
}

TEST_F(PortTexts, HoldUpTo2048Lines)
{
    CatalogLabels labels;
    // The loop runs to 2048 inclusive and so makes 2049 labels. The one too many is dropped and
    // the read still succeeds.
    for (i32 i = 0; i <= 2048; i++)
        labels["qvo/" + std::to_string(i)] = {"line " + std::to_string(i), "a"};
    ASSERT_TRUE(read(labels));
    EXPECT_EQ(catalog.lineCount(), 2048);
}

TEST_F(PortTexts, MayBeEmptyButNotIncomplete)
{
    EXPECT_TRUE(read({}));
    // The object is left open so that each case can close it in its own way: without labels,
    // without an original, or with an empty label.
    const std::string head = R"({"schema_version": 1, "locale": "es")";
    EXPECT_FALSE(catalog.read(folder.write("es.json", head + "}"), "es"));
    EXPECT_FALSE(catalog.read(folder.write("es.json", head + R"(, "labels": {"qvo/1": {"text": "a"}}})"), "es"));
    EXPECT_FALSE(catalog.read(folder.write("es.json", head + R"(, "labels": {"qvo/1": {}}})"), "es"));
}

} // namespace
