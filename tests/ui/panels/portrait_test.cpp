/*
 * Draws fighters on a canvas, packs them into the bytes of a menu texture, and checks what is read
 * back. drawFighter makes the figure and write() the file. Portrait_Decode turns that into a
 * picture, from which Portrait_Look finds the head, the face and a colour. Damaged files must give
 * a picture without pixels.
 */
#include "tests/disc/byte_pairs.h"
#include "tests/disc/canvas.h"
#include "tests/disc/texture.h"
#include "tests/ui/overlay.h"
#include "ui/panels.h"
#include "ui/panels/portrait.h"

namespace {

constexpr Colour kSkin = {230, 180, 140, 255}, kSuit = {40, 60, 220, 255};

// A figure in blue whose face is at the place; so are his hands, farther down and larger.
Canvas drawFighter(float x, float y)
{
    Canvas canvas(kPortraitWidth, kPortraitHeight);
    canvas.fill(60, 40, 200, 512, kSuit);
    // For a face at 120, 108 this runs from 105 to 136 across and from 80 to 135 down.
    canvas.fill(static_cast<i32>(x) - 15, static_cast<i32>(y) - 28, static_cast<i32>(x) + 16, static_cast<i32>(y) + 27,
                kSkin);
    return canvas.fill(70, 300, 190, 360, kSkin);
}

std::string write(const Canvas &canvas)
{
    const Bytes file = pack(TextureSet().add(writeMenuTexture(canvas)).write(32));
    return {reinterpret_cast<const char *>(file.data()), file.size()};
}

TEST(Portraits, ComeOutAsTheyWereDrawnAndShowWhereTheFaceIs)
{
    const Canvas drawn = drawFighter(120, 108);
    const RgbaPicture portrait = Portrait_Decode(write(drawn));
    ASSERT_TRUE(portrait.pixels);
    for (u32 i = 0; i < kPortraitWidth * kPortraitHeight; i++) {
        const Colour &colour = drawn.pixels()[i];
        // Red is in the lowest byte and alpha in the highest, so the skin's 230, 180, 140 reads
        // 0x8CB4E6.
        const u32 pixel = portrait.pixels[i], rgb = static_cast<u32>(colour.r | colour.g << 8 | colour.b << 16);
        ASSERT_EQ(pixel >> 24, colour.a) << i % kPortraitWidth << ", " << i / kPortraitWidth;
        // Where a pixel is fully transparent, its colour may differ.
        ASSERT_TRUE(!colour.a || (pixel & 0xFFFFFF) == rgb) << i % kPortraitWidth << ", " << i / kPortraitWidth;
    }
    const PortraitLook look = Portrait_Look(portrait);
    EXPECT_EQ(look.headX, 60);
    EXPECT_EQ(look.headY, 44);
    EXPECT_EQ(look.headSize, 140);
    EXPECT_NEAR(look.faceX, 120, 1);
    EXPECT_NEAR(look.faceY, 108, 1);
    // The colour has to come from the suit, not the skin: its blue is 220 / 255, about 0.86, and
    // its red 40 / 255, about 0.16.
    EXPECT_GT(look.colour[2], 0.8F);
    EXPECT_LT(look.colour[0], 0.2F);
}

TEST(Portraits, AnEmptyOneHasItsFaceWhereMostHaveIt)
{
    const PortraitLook look = Portrait_Look(Picture_New(kPortraitWidth, kPortraitHeight));
    EXPECT_EQ(look.headX, 58);
    EXPECT_EQ(look.headSize, 140);
    EXPECT_EQ(look.faceX, 128);
    EXPECT_EQ(look.faceY, 81);
}

TEST(Portraits, DamagedFilesHaveNone)
{
    const std::string file = write(drawFighter(120, 108));
    // Cuts the file to nothing, to just under and exactly 8 bytes, to half, and to one byte short.
    for (const std::size_t size : {std::size_t{0}, std::size_t{7}, std::size_t{8}, file.size() / 2, file.size() - 1})
        EXPECT_FALSE(Portrait_Decode(file.substr(0, size)).pixels) << size;
    std::string elsewhere = file;
    elsewhere[2] = 1; // less than it unpacks to
    EXPECT_FALSE(Portrait_Decode(elsewhere).pixels);
}

} // namespace
