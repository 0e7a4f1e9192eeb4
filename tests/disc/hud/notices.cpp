/*
 * Draws the banners, a strip of light and a replay mark, and writes them as one TextureSet. Each
 * picture becomes a Texture whose record gets its image and palette places by hand, so place()
 * isn't called here. The banners overlap in one image place, while the palettes follow one
 * another.
 */
#include "tests/disc/hud/notices.h"

#include "tests/disc/hud/drawing.h"
#include "tests/disc/texture.h"

#include <cmath>

namespace {

constexpr u32 kWidth = 512, kHeight = 128;
constexpr Colour kInk = {16, 24, 52}, kWhite = {255, 255, 255}, kGold = {255, 208, 84}, kRed = {255, 96, 72},
                 kBlue = {150, 200, 255};

// Two of them share a picture.
struct Word {
    std::u16string_view text;
    Colour colour;
};

Canvas drawWord(const Word &word)
{
    return HudDrawing(kWidth, kHeight).text(256, 88, 68, word.text, word.colour, kInk, 4).finish();
}

Canvas drawWords(const Word &upper, const Word &lower)
{
    HudDrawing picture(kWidth, kHeight);
    for (float line = 48; const Word &word : {upper, lower}) {
        picture.text(256, line, 46, word.text, word.colour, kInk, 3.5f);
        line += 64;
    }
    return picture.finish();
}

// Beams of light, which flicker from one row to the next and are dark at the ends.
Canvas drawLight()
{
    constexpr i32 kRows = 3, kRowHeight = 42, kBeam = 8;
    Canvas picture(kWidth, kHeight, {0, 0, 0});
    // Three rows of 42 fill 126 of the 128 lines, and the last two stay black.
    for (i32 row = 0; row < kRows; row++) {
        for (i32 x = 0; x < static_cast<i32>(kWidth); x += kBeam) {
            const float along = std::sin(static_cast<float>(x + kBeam / 2) / kWidth * 3.14159f);
            // The remainder lies between 0 and 119, so the level is at most 249 and fits a byte.
            // For the beam at x = 256, along is nearly 1 and 32 * 53 % 120 = 16, which gives 145
            // in the first row and 182 in the second.
            const u8 level = static_cast<u8>(along * static_cast<float>(130 + (x / kBeam * 53 + row * 37) % 120));
            picture.fill(x, row * kRowHeight, x + kBeam, (row + 1) * kRowHeight, {level, level, level});
        }
    }
    return picture;
}

Canvas drawReplayMark()
{
    return HudDrawing(128, 64).text(64, 38, 20, u"▶ Replay", kWhite, kInk).finish();
}

} // namespace

Bytes writeNoticePictures()
{
    const Canvas banners[] = {
        drawWord({u"Ready?", kWhite}),
        drawWord({u"Fight!", kGold}),
        drawWord({u"Knockout!", kRed}),
        drawWords({u"Well done!", kGold}, {u"Flawless Knockout!", kRed}),
        drawWords({u"Out of the Ring!", kRed}, {u"Time's up!", kWhite}),
        drawWord({u"You win!", kGold}),
        drawWord({u"You lose", kBlue}),
    };
    constexpr i32 kBlocks = 128; // of a banner. They share a place, since one shows at a time.
    TextureSet set;
    i32 clut = 0;
    const auto add = [&](const Canvas &picture, i32 place) {
        Texture texture = writeSmallTexture(picture);
        texture.record.imagePlace = place;
        texture.record.clutPlace = clut;
        // Moves on by what this record reports, so that banners which share an image place still
        // keep palettes of their own.
        clut += static_cast<i32>(texture.record.clutAdvance);
        set.add(texture);
    };
    for (const Canvas &banner : banners)
        add(banner, 0);
    add(drawLight(), kBlocks);
    add(drawReplayMark(), 2 * kBlocks);
    return set.write();
}
