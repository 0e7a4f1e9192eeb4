// The software rasteriser's pictures of the scenes, looked at where a pixel means something.
#include "tests/gs/scenes.h"

#include "tests/gs/scene_parts.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <map>

namespace {

// Red goes into the low byte, as Screenshot holds it: colour(16, 32, 64) is 0x402010. Nothing is
// masked, so a channel above 255 would run into the next one.
constexpr u32 colour(u32 red, u32 green, u32 blue)
{
    return red | green << 8 | blue << 16;
}

constexpr u32 kPureRed = colour(255, 0, 0);
constexpr u32 kPureGreen = colour(0, 255, 0);
constexpr u32 kPureBlue = colour(0, 0, 255);
constexpr u32 kPureWhite = colour(255, 255, 255);

struct Spot {
    const char *scene;
    u32 x, y;
    // Compared as a whole word without a tolerance, so it has to be exact to the last bit.
    u32 expected;
    const char *meaning;
};
// A sum in a position is the corner of one part of the picture plus the place within it. The
// blending bars fit a colour of 255, 192, 0 on a ground of 64, 128, 192, with fractions cut off:
// half way, red is 64 + 191 / 2 = 159. Where half the colour is taken away, red would be 64 - 127
// and stays at 0.
constexpr Spot kSpots[] = {
    {"shapes", 32, 32, kPureRed, "a sprite's first corner belongs to it"},
    {"shapes", 31, 32, colour(16, 32, 64), "nothing to the left of it"},
    {"shapes", 175, 70, kPureGreen, "its last column"},
    {"shapes", 176, 70, colour(16, 32, 64), "its second corner does not belong to it"},
    {"shapes", 130, 100, kPureBlue, "corners in reverse"},
    {"shapes", 511, 447, kPureWhite, "cut at the screen's edge"},
    {"shapes", 259, 33, kPureWhite, "a point"},
    {"shapes", 300, 128, kPureRed, "a line"},
    {"shapes", 224, 300, kPureWhite, "a line strip's last line"},
    {"triangles", 128, 150, colour(77, 89, 89), "colours run between the corners"},
    {"triangles", 384, 150, kPureBlue, "a flat triangle has its last corner's colour"},
    {"triangles", 96, 240, kPureGreen, "a strip goes on from its last edge"},
    {"triangles", 384, 336, kPureWhite, "a fan's triangles share the first corner"},
    {"triangles", 300, 336, colour(32, 32, 255), "a fan's left corner"},
    {"wrapping", 4 + 60, 4 + 60, colour(0x80, 0x80, 0x80), "the texture's last corner"},
    {"wrapping", 4 + 70, 4 + 2, colour(0xC0, 0, 0), "repeats"},
    {"wrapping", 132 + 100, 4 + 2, colour(0, 0xC0, 0), "the last column goes on"},
    {"wrapping regions", 4 + 100, 4 + 10, colour(0, 0xC0, 0), "the region's last column goes on"},
    {"wrapping regions", 132 + 29, 4 + 13, colour(0xF0, 0xF0, 0), "a part of the texture repeats"},
    {"perspective", 258, 200, colour(0, 0, 0xC0), "far rows show more of the texture than near ones"},
    {"texture functions", 100, 10, colour(0, 0xC0, 0), "0x80 leaves the texture's colour"},
    {"texture functions", 10, 128 + 120, kPureBlue, "more brightens it, but not beyond the greatest"},
    {"texture functions", 128 + 10, 10, colour(0xC0, 0, 0), "the texture as it is"},
    {"texture functions", 256 + 10, 10, colour(0xE0, 0x80, 0x80), "alpha lights up"},
    {"blending", 8, 64, colour(0x40, 0x80, 0xC0), "what all the bars are drawn on"},
    {"blending", 48, 64, colour(159, 160, 96), "half way"},
    {"blending", 128, 64, colour(191, 224, 192), "half the colour added"},
    {"blending", 208, 64, colour(0, 32, 192), "taken away"},
    {"blending", 288, 64, colour(255, 255, 192), "all of it added"},
    {"blending", 368, 64, colour(32, 64, 96), "darkened"},
    {"blending", 448, 64, colour(207, 176, 48), "three quarters of the way"},
    {"alpha test", 256 + 64, 64, kPureWhite, "the disc's middle is opaque enough"},
    {"alpha test", 256 + 64, 64 + 56, colour(0x60, 0x60, 0x60), "further out it isn't"},
    {"alpha test", 256 + 64, 128 + 64, colour(0x60, 0x60, 0x60), "the other way round"},
    {"alpha test", 256 + 64, 128 + 64 + 56, kPureWhite, "the other way round"},
    {"depth", 100, 100, kPureRed, "nothing in front"},
    {"depth", 200, 224, kPureBlue, "blue rises towards the left"},
    {"depth", 320, 224, kPureRed, "red rises towards the right"},
    {"depth", 256, 20, kPureGreen, "equal depths don't pass GREATER"},
    {"scissor", 96, 64, kPureBlue, "first pixel inside"},
    {"scissor", 95, 64, colour(0x60, 0x60, 0x60), "left of it"},
    {"scissor", 415, 319, colour(0x55, 0xB6, 0x0C), "last pixel inside"},
    {"scissor", 415, 320, colour(0x60, 0x60, 0x60), "below it"},
    {"write masks", 64, 64, colour(0x20, 0xFF, 0xFF), "red is kept"},
    {"write masks", 320, 64, colour(0xFF, 0xFF, 0x80), "blue is kept"},
    {"write masks", 448, 64, kPureWhite, "alpha is kept"},
    {"glow", 200, 170, colour(0xE0, 0xC8, 0xB0), "a sprite and half the light of the background"},
    {"glow", 325, 250, colour(0x70, 0x70, 0x70), "half its own light beside it"},
    {"other frame", 130, 114, kPureBlue, "the other frame's corner"},
    {"other frame", 256, 120, colour(0xFA, 0x09, 0x05), "the tip of its triangle"},
    {"other frame", 127, 112, colour(0x60, 0x60, 0x60), "around it"},
    {"vector unit", 256, 224, colour(255, 128, 0), "the fan's centre"},
    {"vector unit", 100, 224, colour(0xBB, 0xA2, 0), "towards its left corner"},
    {"vector unit", 400, 150, 0, "its gap"},
};

// Each scene is drawn once.
const Screenshot &pictureOf(const char *name)
{
    // Tests hold references to these pictures while others are added, which std::map allows: its
    // elements don't move. The keys are strings, so equal names from different tables find the
    // same picture.
    static std::map<std::string, Screenshot> pictures;
    const auto known = pictures.find(name);
    return known != pictures.end() ? known->second : pictures.emplace(name, drawInSoftware(scene(name))).first->second;
}

TEST(Scenes, PixelsThatMeanSomething)
{
    for (const Spot &spot : kSpots)
        EXPECT_EQ(pictureOf(spot.scene).at(spot.x, spot.y), spot.expected)
            << spot.scene << " at " << spot.x << ", " << spot.y << ": " << spot.meaning;
}

// Each entry in its place, from every kind of palette and of indices.
TEST(Scenes, Palettes)
{
    struct Case {
        const char *scene;
        u32 x, y;
        u32 entries;
        u32 bits; // that the palette keeps of a channel
    };
    // 0xF8 leaves a channel its upper five bits: 0xC7 would show as 0xC0.
    const Case cases[] = {
        {"palettes", 0, 0, 256, 0xFF},
        {"palettes", 128, 0, 256, 0xF8},
        {"palettes", 256, 0, 256, 0xF8},
        {"palettes", 0, 128, 16, 0xFF},
        {"palettes", 128, 128, 16, 0xF8},
        {"palettes", 256, 128, 16, 0xF8},
        {"high byte textures", 0, 0, 256, 0xFF},
        {"high byte textures", 128, 0, 16, 0xFF},
        {"high byte textures", 256, 0, 16, 0xFF},
    };
    for (const Case &c : cases) {
        const Screenshot &picture = pictureOf(c.scene);
        // A palette fills a square of 128 pixels row by row, as 16 by 16 cells of 8 pixels or 4 by
        // 4 cells of 32. The middle of each cell is looked at: entry 37 of 256 is in column 5, row
        // 2, at 5 * 8 + 4 = 44, 2 * 8 + 4 = 20 from the corner.
        const u32 side = c.entries == 256 ? 16 : 4;
        for (u32 i = 0; i < c.entries; i++) {
            const u32 size = 128 / side;
            EXPECT_EQ(picture.at(c.x + i % side * size + size / 2, c.y + i / side * size + size / 2),
                      paletteColour(i, c.entries) & colour(c.bits, c.bits, c.bits))
                << c.scene << " at " << c.x << ", " << c.y << ": entry " << i;
        }
    }
}

TEST(Scenes, DirectFormatsShowTheSamePicture)
{
    const Screenshot &picture = pictureOf("textures");
    const Canvas canvas = testPicture();
    for (u32 format = 0; format < 4; format++) {
        const u32 bits = format < 2 ? 0xFF : 0xF8;
        // Counted, so that a broken format gives one message instead of up to 8192.
        u32 wrong = 0;
        for (u32 y = 0; y < 64; y++) {
            for (u32 x = 0; x < 64; x++) {
                const Colour c = canvas.at(x, y);
                const u32 expected = colour(c.r & bits, c.g & bits, c.b & bits);
                // Each format has a strip 128 pixels wide, with the picture in its own size above
                // and doubled below. Texel 10, 5 of format 2 is looked for at 256 + 32 + 10 = 298,
                // 37 and at 256 + 21 = 277, 138.
                wrong += picture.at(format * 128 + 32 + x, 32 + y) != expected;
                wrong += picture.at(format * 128 + x * 2 + 1, 128 + y * 2) != expected;
            }
        }
        EXPECT_EQ(wrong, 0u) << "format " << format;
    }
}

TEST(Scenes, TwoTrianglesCoverWhatASpriteCovers)
{
    // The same picture stands in both halves, 224 rows apart. As it is translucent, a pixel on the
    // triangles' shared edge that is drawn twice or left out shows up as a difference.
    const Screenshot &picture = pictureOf("translucent");
    u32 wrong = 0;
    for (u32 y = 0; y < 224; y++)
        for (u32 x = 0; x < Screenshot::kWidth; x++)
            wrong += picture.at(x, y) != picture.at(x, y + 224);
    EXPECT_EQ(wrong, 0u);
    // Two empty halves would be equal too, so something has to stand out from the corner.
    EXPECT_NE(picture.at(100, 50), picture.at(0, 0));
}

TEST(Scenes, LinesHaveNoGaps)
{
    // 50 neighbouring pixels of one row; the column in the message tells where a gap is.
    for (u32 x = 256; x <= 305; x++)
        EXPECT_EQ(pictureOf("shapes").at(x, 208), kPureWhite) << x;
}

// For a look at the pictures: KLEXANE_PICTURES=/some/folder
TEST(Scenes, WritePictures)
{
    const char *const folder = std::getenv("KLEXANE_PICTURES");
    if (!folder)
        GTEST_SKIP() << "KLEXANE_PICTURES names no folder";
    // Goes through the whole table, also the scenes that no test above looks at. The name becomes
    // the file name as it is, so "alpha test" gives a file with a space in its name.
    for (const Scene &scene : scenes())
        pictureOf(scene.name).savePng(std::string(folder) + "/" + scene.name + ".png");
}

} // namespace
