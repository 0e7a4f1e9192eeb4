/*
 * Draws rings, stick positions and an arrow, each on a small canvas, and packs them into one
 * TextureSet. The calls fix the order: gold ring, stick at rest, five pushed sticks, arrow, blue
 * ring.
 */
#include "tests/disc/hud/prompts.h"

#include "tests/disc/hud/drawing.h"
#include "tests/disc/texture.h"

#include <cmath>

namespace {

constexpr float kMiddle = 32;
constexpr Colour kInk = {16, 24, 52}, kWhite = {255, 255, 255}, kGold = {255, 208, 84};

Canvas drawRing(Colour colour)
{
    const auto faint = [colour](u8 alpha) { return Colour{colour.r, colour.g, colour.b, alpha}; };
    return HudDrawing(64, 64)
        .disc(kMiddle, kMiddle, 18, faint(70))
        .disc(kMiddle, kMiddle, 16, faint(120))
        .disc(kMiddle, kMiddle, 14, faint(200))
        .finish();
}

// Seen from above, in the middle or pushed away from it.
Canvas drawStick(float way, float eighths)
{
    // An eighth is 45 degrees, clockwise from up: with a way of 10, two eighths give x = 42, y =
    // 32, which is to the right. At way 0 the angle doesn't matter.
    const float angle = eighths * 0.785398f;
    const float x = kMiddle + way * std::sin(angle), y = kMiddle - way * std::cos(angle);
    return HudDrawing(64, 64)
        .disc(kMiddle, kMiddle, 19, kWhite)
        .disc(kMiddle, kMiddle, 17.5f, kInk)
        .disc(x, y, 11, kWhite)
        .disc(x, y, 9.5f, {110, 130, 170})
        .disc(x, y, 6, {140, 160, 200})
        .finish();
}

Canvas drawArrow()
{
    return HudDrawing(64, 32).text(kMiddle, 23, 22, u"▼", kGold, kInk).finish();
}

} // namespace

Bytes writePromptPictures()
{
    constexpr float kWay = 10;
    TextureSet set;
    set.addSmall(drawRing(kGold)).addSmall(drawStick(0, 0));
    // From up, round by the right, to down; no picture leans left.
    for (i32 eighths = 0; eighths <= 4; eighths++)
        set.addSmall(drawStick(kWay, static_cast<float>(eighths)));
    return set.addSmall(drawArrow()).addSmall(drawRing({130, 220, 255})).place().write();
}
