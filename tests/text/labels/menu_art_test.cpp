/*
 * Loads the pictures of a European disc beside those of an American one and checks that decoded
 * textures are exchanged in place. A test alters either disc, decodes the American texture as the
 * game would show it, calls load() and then swaps. A texture is exchanged only if all its pixels
 * and its size are those of the American picture.
 */
#include "tests/text/labels/label_disc.h"
#include "text/archives/menu_texture.h"
#include "text/archives/menu_work.h"
#include "text/labels/menu_labels.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

namespace {

using testing::HasSubstr;

// swap() overwrites the words and tells whether the picture was known. Comparing two of them takes
// in the size as well.
struct Pixels {
    std::vector<u32> words;
    i32 width, height;

    i32 swap() { return MenuLabels_ArtSwap(reinterpret_cast<u8 *>(words.data()), width, height); }
    bool operator==(const Pixels &) const = default;
};

// As the texture cache has them.
Pixels decode(const Texture &texture)
{
    const Bytes file = TextureSet().add(texture).write();
    MlWork work;
    MlTexture out;
    EXPECT_EQ(ml_texture_palette(&work, {file.data(), file.size()}, 0, 0, &out), 1);
    // The pixels are copied, so the result outlives the work object that goes at the end of this
    // function.
    return {{out.pixels, out.pixels + out.width * out.height}, out.width, out.height};
}

class MenuArt : public testing::Test {
protected:
    // Writes both discs at each call, so changes to them count until then, and a file removed
    // earlier comes back.
    i32 load(i32 bank = 1)
    {
        usa.write(folder);
        european.write(folder, 1);
        char text[240] = "";
        const i32 count = MenuLabels_Art(folder.path().c_str(), bank, text, sizeof(text));
        message = text;
        return count;
    }

    TestFolder folder;
    LabelDisc usa, european;
    std::string message;
};

TEST_F(MenuArt, EuropeanPicturesTakeTheirPlace)
{
    const Texture spanish = writeNames(512, 64, 32, {"Izquierda", "Derecha"}, kPlainNames);
    european.fileOf("data-center-normal").textures[0] = spanish;
    Pixels picture = decode(usa.fileOf("data-center-normal").textures[0]);
    const Pixels original = picture;
    EXPECT_EQ(MenuLabels_ArtKey(), 0);
    EXPECT_FALSE(picture.swap());

    // The other texture of the file has another palette, in which the first one may be shown too.
    EXPECT_EQ(load(), 2) << message;
    EXPECT_EQ(message, "2 textures in 1 texture files");
    EXPECT_EQ(MenuLabels_ArtKey(), 0x41525431);
    EXPECT_TRUE(picture.swap());
    EXPECT_EQ(picture, decode(spanish));
    // The pixels are Spanish by now, and those aren't a picture to be replaced.
    EXPECT_FALSE(picture.swap());

    picture = original;
    // Changes a pixel of the first row only, so a comparison by samples from the middle would
    // still accept it.
    picture.words[0] ^= 1;
    EXPECT_FALSE(picture.swap()) << "only the middle row is the same";
    picture = original;
    picture.width = 511;
    EXPECT_FALSE(picture.swap());
}

TEST_F(MenuArt, ThePortsEntryStaysInTheMainMenu)
{
    // The disc's three names fill 3 * 32 = 96 rows. What lies below is the port's entry, which the
    // swap must leave as it finds it.
    constexpr i32 kDiscPixels = 512 * 96;
    const std::vector<std::string> entries = {"Personajes", "Opciones", "Deseo"};
    const Texture spanish = writeNames(512, 128, 32, entries, kPlainNames);
    european.fileOf("main-5").textures[1] = spanish;
    Pixels menu = decode(usa.fileOf("main-5").textures[1]);
    EXPECT_GT(load(), 0) << message;

    constexpr u32 kEntry = 0x80123456;
    std::fill(menu.words.begin() + kDiscPixels, menu.words.end(), kEntry);
    EXPECT_TRUE(menu.swap());
    Pixels expected = decode(spanish);
    std::fill(expected.words.begin() + kDiscPixels, expected.words.end(), kEntry);
    EXPECT_EQ(menu, expected);
}

TEST_F(MenuArt, NeedsBothDiscs)
{
    EXPECT_EQ(load(2), -1);
    EXPECT_THAT(message, HasSubstr("zuq3eu1/00007.bin is missing or cannot be read"));
    std::filesystem::remove(folder / "zuq3us1/00005.bin");
    // Calls the function directly, because load() would write the removed file again.
    char text[240] = "";
    EXPECT_EQ(MenuLabels_Art(folder.path().c_str(), 1, text, sizeof(text)), -1);
    EXPECT_THAT(text, HasSubstr("zuq3us1/00005.bin is missing"));
    EXPECT_EQ(MenuLabels_ArtKey(), 0);
}

} // namespace
