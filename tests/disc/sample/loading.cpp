// The three loading screens. Their files must fit the game's small buffers.
#include "tests/disc/byte_pairs.h"
#include "tests/disc/sample.h"
#include "tests/disc/texture.h"

namespace {

// Draws the pictures of three loading screens from a few flat shapes and one simple figure. Each
// writer collects canvases of 128 x 128 in a texture set, in a fixed order, and packs it; the
// objects at the end register the writers under their file numbers. Two of the screens share the
// same pair of animation steps.
constexpr Colour kSkin = {240, 200, 150};
constexpr Colour kCloth = {220, 90, 40};
constexpr Colour kDark = {60, 40, 30};
constexpr Colour kStone = {190, 190, 200};
constexpr Colour kGreen = {120, 200, 90};

// The feet stay at 127 whatever headY is, so a lower head makes the figure crouch instead of sink.
// The head comes last and covers the top of the body.
void drawFigure(Canvas *canvas, i32 left, i32 headY)
{
    const float middle = static_cast<float>(left) + 32;
    canvas->fill(left + 18, headY + 14, left + 46, 110, kCloth);
    canvas->fill(left + 18, 110, left + 28, 127, kDark).fill(left + 36, 110, left + 46, 127, kDark);
    canvas->disc(middle, static_cast<float>(headY), 16, kSkin);
}

// Two steps of an animation, side by side.
Canvas twoFigures()
{
    Canvas canvas(128, 128);
    drawFigure(&canvas, 0, 30);
    drawFigure(&canvas, 64, 44);
    return canvas;
}

Bytes writeStackScreen()
{
    Canvas other(128, 128);
    other.fill(0, 0, 23, 17, kStone).fill(32, 0, 55, 8, kGreen);
    other.fill(8, 100, 120, 128, kDark);
    const Bytes textures = TextureSet().addSmall(other).addSmall(twoFigures()).write();
    // The size at the start thus claims 16 bytes more than the textures have.
    return pack(textures).set(0, textures.size() + 16); // some of the disc's files are shorter than they say
}

Bytes writeCounterScreen()
{
    Canvas down(128, 128), up(128, 128), digits(128, 128);
    drawFigure(&down, 32, 50);
    drawFigure(&up, 32, 24);
    for (char16_t i = 0; i < 10; i++) {
        const char16_t digit = u'0' + i;
        // Eight digits fit in a row, 16 apart: 7 is at x 113, and 8 starts the second row at x 1,
        // 28 lower.
        digits.text(static_cast<float>(i % 8 * 16 + 1), static_cast<float>(i / 8 * 28 + 23), 22, {&digit, 1}, kStone,
                    true);
    }
    digits.disc(33, 95, 30, kCloth);
    return pack(TextureSet().addSmall(down).addSmall(up).addSmall(digits).write());
}

Bytes writeFieldScreen()
{
    Canvas items(128, 128);
    drawFigure(&items, 0, 30);
    items.disc(96, 40, 20, kGreen).disc(96, 96, 24, kStone);
    return pack(TextureSet().addSmall(twoFigures()).addSmall(items).write());
}

const SampleFile stackScreen(961, writeStackScreen);
const SampleFile counterScreen(962, writeCounterScreen);
const SampleFile fieldScreen(963, writeFieldScreen);

} // namespace
