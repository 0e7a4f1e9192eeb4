/*
 * Asks for the same numbered picture before and after an archive appears in the folder that
 * KLW_DATA names, so an early failure must not be remembered.
 */
#include "text/labels/menu_labels.h"

#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/texture.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>

namespace {

TEST(LanguageArt, ComesFromTheEuropeanDisc)
{
    const TestFolder data;
    setenv("KLW_DATA", data.path().c_str(), 1);
    u8 *pixels = nullptr;
    i32 width = 0, height = 0;
    EXPECT_FALSE(MenuLabels_LanguageArtAvailable());
    EXPECT_FALSE(MenuLabels_LanguageArtPixels(512, &pixels, &width, &height));

    TextureSet pictures;
    pictures.addEmpty().add(writeMenuTexture(Canvas(256, 512, {20, 40, 60})));
    pictures.addEmpty().addEmpty().addEmpty().add(writeMenuTexture(Canvas(128, 64)));
    const Bytes file = packAsItIs(writeArchive({pictures.write()}));
    data.write("zuq3eu0/00001.bin", {reinterpret_cast<const char *>(file.data()), file.size()});
    EXPECT_TRUE(MenuLabels_LanguageArtAvailable());
    ASSERT_TRUE(MenuLabels_LanguageArtPixels(512, &pixels, &width, &height));
    // The caller owns the pixels and frees them with free(). The owner keeps its own copy of the
    // pointer, because the later calls get &pixels again.
    const std::unique_ptr<u8, void (*)(void *)> owner(pixels, std::free);
    EXPECT_EQ(width, 256);
    EXPECT_EQ(height, 512);
    // With four bytes per pixel, 4 * 256 * 512 - 2 is the third byte of the last pixel, its blue,
    // which the canvas set to 60.
    EXPECT_EQ(pixels[4 * 256 * 512 - 2], 60);

    EXPECT_FALSE(MenuLabels_LanguageArtPixels(514, &pixels, &width, &height)) << "it isn't the picture that is known";
    EXPECT_FALSE(MenuLabels_LanguageArtPixels(515, &pixels, &width, &height));
}

} // namespace
