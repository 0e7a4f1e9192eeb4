// The catalogues that come with the program.
#include "text/catalogues/catalog_folder.h"
#include "text/catalogues/port_catalog.h"
#include "text/labels/label_catalog.h"

#include <gtest/gtest.h>

namespace {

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
        EXPECT_EQ(port.text("quit/confirm") != nullptr, locale != "en");
        lines += port.lineCount();
    }
    EXPECT_GT(lines, 100);
}

} // namespace
