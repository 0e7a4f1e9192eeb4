/*
 * Follows the port's own pictures from PNG files, or from code that draws them, to the textures a
 * recording backend receives. The fixture makes a temporary folder the current directory, since
 * the files are looked up by relative paths; a test saves a picture there, asks qvo_texture for
 * its number and examines the recorded levels. gsWhite is the answer while there is no picture.
 * The last tests need no files and check the removal of backgrounds, the averaging of mipmaps and
 * the delayed release of textures.
 */
#include "gs/texture/port/port_pictures.h"

#include "gs/chain.h"
#include "gs/draw/settings.h"
#include "gs/texture/mipmaps.h"
#include "gs/texture/port/port_artwork.h"
#include "gs/texture/retired.h"
#include "tests/gs/recording_backend.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>
#include <stb_image_write.h>

#include <filesystem>
#include <string>
#include <string_view>

using testing::HasSubstr;

namespace {

// '.' is clear, '#' dark, 'o' light.
Pixels picture(std::initializer_list<std::string_view> rows)
{
    // The first row sets the width. The others must be as long, because the texels are written one
    // after another without regard to rows.
    Pixels pixels(static_cast<i32>(rows.begin()->size()), static_cast<i32>(rows.size()));
    u32 *out = pixels.words.get();
    for (const std::string_view row : rows) {
        for (const char c : row)
            *out++ = c == '#' ? 0xFF101010 : c == 'o' ? 0xFFE0E0E0 : 0x00FFFFFF;
    }
    return pixels;
}

void save(const std::string &path, const Pixels &pixels)
{
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    stbi_write_png(path.c_str(), pixels.width, pixels.height, 4, pixels.words.get(), pixels.width * 4);
}

class PortPictures : public testing::Test {
protected:
    // The folder is a member and thus exists before this body runs.
    PortPictures() { std::filesystem::current_path(folder.path()); }

    TestFolder folder;
    RecordingBackend backend;
};

TEST_F(PortPictures, ComeFromTheirFilesOnce)
{
    save("port/qvo/ui/crest.png", picture({"#o", ".o"}));
    const GsTexture crest = qvo_texture(1);
    ASSERT_NE(crest, gsWhite);
    const RecordedTexture &texture = backend.textures.at(crest);
    // Full alpha, 0xFF in the file, becomes 0x80 in the texture, while the colour stays.
    EXPECT_EQ(texture.pixel(0, 0), 0x80101010);
    EXPECT_EQ(texture.pixel(0, 1), 0x00FFFFFFu);
    EXPECT_EQ(texture.levels.size(), 2u);
    EXPECT_EQ(qvo_texture(1), crest);
}

TEST_F(PortPictures, AreWhiteWhenThereIsNone)
{
    testing::internal::CaptureStderr();
    EXPECT_EQ(qvo_texture(0), gsWhite);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("cannot read port/qvo/ui/bg.png"));
    // The file comes too late: the failed search above is remembered.
    save("qvo/ui/bg.png", picture({"#"}));
    EXPECT_EQ(qvo_texture(0), gsWhite); // files are looked for once
    for (const i32 unknown : {38, 53, 62, 255, 384, 511, 515, 543, 552})
        EXPECT_EQ(qvo_texture(unknown), gsWhite) << unknown;
}

TEST_F(PortPictures, WaitWhenTheFrameTakesNoMoreUploads)
{
    save("qvo/ui/bg.png", picture({"##", "##"}));
    // Unlike a missing file, a refused upload isn't remembered, so the second request succeeds.
    // With one slot the 2 x 2 picture gets one level instead of two.
    backend.slots = 0;
    EXPECT_EQ(qvo_texture(0), gsWhite);
    backend.slots = 1; // not enough for mipmaps
    EXPECT_EQ(backend.textures.at(qvo_texture(0)).levels.size(), 1u);
}

TEST_F(PortPictures, TheEmblemIsTheLogosRoundLeftPart)
{
    Pixels logo(2168, 725);
    std::fill_n(logo.words.get(), logo.count(), 0xFF3030C0);
    save("qvo/ui/tag_team_logo.png", logo);
    const RecordedTexture &emblem = backend.textures.at(qvo_texture(59));
    EXPECT_EQ(emblem.width, 676u);
    EXPECT_EQ(emblem.height, 689u);
    // The middle lies near (338, 344). The next point is 332 to the right of it and already clear,
    // and the one after that is about 386 away, towards the corner.
    EXPECT_EQ(emblem.pixel(340, 340) >> 24, 0x80u);
    EXPECT_EQ(emblem.pixel(670, 340) >> 24, 0u);
    EXPECT_EQ(emblem.pixel(600, 60) >> 24, 0u);
}

TEST_F(PortPictures, RankOrbsAreRoundWithTheirStars)
{
    // No file was saved for this number; the orb is drawn by code.
    const RecordedTexture &orb = backend.textures.at(qvo_texture(545));
    const auto red = [&](u32 x, u32 y) { return orb.pixel(x, y) & 0xFF; };
    const auto green = [&](u32 x, u32 y) { return orb.pixel(x, y) >> 8 & 0xFF; };
    EXPECT_EQ(orb.pixel(0, 0), 0u);
    EXPECT_EQ(orb.pixel(64, 64) >> 24, 0x80u);
    EXPECT_GT(red(64, 64), 3 * green(64, 64)); // the star
    EXPECT_LT(red(90, 90), 3 * green(90, 90)); // the gold beside it
}

TEST(PortArtwork, LosesTheLightBackgroundButNotTheEyes)
{
    Pixels pixels = picture({
        "ooooooo",
        "o#####o",
        "o#o#o#o",
        "o#####.",
        "oo.o#oo",
    });
    // Light texels go if they are connected to the edge. The two eyes are light as well, but dark
    // texels enclose them.
    qvo_remove_outer_halo(&pixels);
    std::string shape;
    for (u32 i = 0; i < pixels.count(); i++)
        shape += pixels.words[i] >> 24 ? '#' : '.';
    EXPECT_EQ(shape, "......."
                     ".#####."
                     ".#####."
                     ".#####."
                     "....#..");
}

TEST(Mipmaps, WhatIsClearDoesNotColourTheRest)
{
    RecordingBackend backend;
    Pixels pixels(4, 2);
    // In the left half two texels are red with alpha 0x80 and two are clear green. Alpha averages
    // to 0x40, but the colour is weighted by alpha and stays pure red. The right half is clear
    // throughout, so its colours count equally: 0x20 and 0x00 give 0x10.
    const u32 texels[] = {0x800000FF, 0x0000FF00, 0x00204060, 0x00204060, //
                          0x800000FF, 0x0000FF00, 0x00004060, 0x00004060};
    std::copy_n(texels, 8, pixels.words.get());
    const RecordedTexture &texture = backend.textures.at(qvo_upload(std::move(pixels)));
    ASSERT_EQ(texture.levels.size(), 3u);
    const auto *half = reinterpret_cast<const u32 *>(texture.levels[1].data());
    EXPECT_EQ(half[0], 0x400000FFu);
    EXPECT_EQ(half[1], 0x00104060u);
}

TEST(RetiredTextures, LiveOnForFourFrames)
{
    RecordingBackend backend;
    const GsTexture old = sBackend->tex_create(1, 1, 0, 1);
    Texture_Retire(old);
    gGsFrame += 3;
    EXPECT_TRUE(Texture_CanRetire());
    EXPECT_TRUE(backend.textures.contains(old));
    gGsFrame += 1;
    // Called for its side effect: it releases what was retired four frames ago. The same call
    // after three frames let the texture live.
    Texture_CanRetire();
    EXPECT_FALSE(backend.textures.contains(old));
}

} // namespace
