/*
 * Letters two lines, each centred on its own x but standing on the same row of its 256 by 64
 * picture, and packs them in the order of the calls.
 */
#include "tests/disc/hud/caption.h"

#include "tests/disc/hud/drawing.h"
#include "tests/disc/texture.h"

Bytes writeCaptionPictures()
{
    constexpr Colour kWhite = {255, 255, 255}, kInk = {28, 60, 110}, kGold = {255, 208, 84};
    const auto write = [](float x, float size, std::u16string_view text, Colour colour) {
        return HudDrawing(256, 64).text(x, 38, size, text, colour, kInk, 2).finish();
    };
    return TextureSet()
        .addSmall(write(180, 30, u"Klexane", kGold))
        .addSmall(write(120, 20, u"Press START button", kWhite))
        .place()
        .write();
}
