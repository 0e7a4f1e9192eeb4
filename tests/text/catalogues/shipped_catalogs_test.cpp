// The catalogues that come with the program.
#include "text/catalogues/catalog_folder.h"
#include "text/catalogues/port_catalog.h"
#include "text/labels/label_catalog.h"
#include "text/labels/sheets.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

// Anything on stderr fails the test, so a shipped file may not hold even one entry that the
// readers refuse, although such an entry wouldn't fail the read.
TEST(ShippedCatalogs, CanBeUsedInEveryLanguage)
{
    const std::string folder = Catalog_ShippedFolder();
    i32 lines = 0;
    for (const std::string locale : {"en", "es", "pt-BR"}) {
        LabelCatalog labels;
        PortCatalog port;
        testing::internal::CaptureStderr();
        EXPECT_TRUE(labels.read(folder + "/labels/" + locale + ".json", locale));
        EXPECT_TRUE(port.read(folder + "/port/" + locale + ".json", locale));
        EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
        EXPECT_STREQ(labels.original("main-6/1/3"), "Mirovane Talvesh Online");
        // The English file must not carry this text, while each translation must.
        EXPECT_EQ(port.text("quit/confirm") != nullptr, locale != "en");
        lines += port.lineCount();
    }
    // The sum over the three languages guards against files that can be read but hold hardly any
    // lines.
    EXPECT_GT(lines, 100);
}

// Otherwise a label would show its text in one language and keep the disc's lettering in another.
TEST(ShippedCatalogs, HaveTheSameLabelsInEveryLanguage)
{
    const std::string folder = Catalog_ShippedFolder() + "/labels/";
    LabelCatalog english, spanish, portuguese;
    ASSERT_TRUE(english.read(folder + "en.json", "en"));
    ASSERT_TRUE(spanish.read(folder + "es.json", "es"));
    ASSERT_TRUE(portuguese.read(folder + "pt-BR.json", "pt-BR"));
    for (const LabelSheet &sheet : Label_Sheets()) {
        // Checked on its own because EXPECT_STREQ takes two null pointers as equal, so a group
        // missing in all three files would pass the comparisons below.
        EXPECT_TRUE(english.group(sheet.name)) << "no font can be chosen without " << sheet.name;
        EXPECT_STREQ(spanish.group(sheet.name), english.group(sheet.name));
        EXPECT_STREQ(portuguese.group(sheet.name), english.group(sheet.name));
    }
    EXPECT_STREQ(spanish.text("main-5/0/3"), spanish.text("main-6/0/3"));
}

// In wide pictures the letters grow and the plates don't.
TEST(ShippedCatalogs, HaveNamesThatFitThePlatesOfTheMainMenu)
{
    constexpr i32 kLongest = 20, kEntries = 11;
    constexpr i32 kCovered = 4; // by a name of the port's own
    for (const std::string locale : {"es", "pt-BR"}) {
        LabelCatalog labels;
        ASSERT_TRUE(labels.read(Catalog_ShippedFolder() + "/labels/" + locale + ".json", locale));
        for (i32 entry = 0; entry < kEntries; entry++) {
            if (entry == kCovered)
                continue;
            // Eight entries go to a picture, so entry 10, the last one, is "main-6/1/2".
            const std::string id = "main-6/" + std::to_string(entry / 8) + "/" + std::to_string(entry % 8);
            const std::string text = labels.text(id.c_str());
            // Counts characters and not bytes, by skipping the UTF-8 continuation bytes, whose top
            // bits are 10. "Opções" has 8 bytes but counts as 6.
            const auto letters = std::ranges::count_if(text, [](char c) { return (c & 0xC0) != 0x80; });
            EXPECT_LE(letters, kLongest) << locale << ": " << text;
        }
    }
}

} // namespace
