// What stands beside a picture that is narrower than the window: a border, and fighters in it.
#include "core/settings.h"
#include "text/picture.h"
#include "ui/frame/pieces.h"
#include "ui/overlay/pictures.h"
#include "ui/panels.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

// The order counts: the setting is clamped to these bounds and compared by rank.
enum SideBars : i32 { kBlack, kBorder, kFighters };

struct BarPicture {
    ImTextureID texture;
    i32 width, height;
};

// Also serves for rows, with left as the top and right as the bottom.
struct Span {
    float left, right;
};

u32 shade(float red, float green, float blue)
{
    // Red is in the lowest byte. Fractions are cut off: 0.5 gives 127.
    const auto byte = [](float part) { return static_cast<u32>(std::clamp(part, 0.0F, 1.0F) * 255); };
    return byte(red) | byte(green) << 8 | byte(blue) << 16 | 0xFF000000;
}

// Night blue with faint diagonal bands, darker towards both ends.
u32 fillPixel(i32 x, i32 y, i32 height)
{
    const float down = static_cast<float>(y) / static_cast<float>(height);
    // From 0.55 at the top and bottom to 1 in the middle.
    const float light = 0.55F + 0.45F * std::sin(down * 3.14159F);
    const float band = (x + y) / 24 % 2 ? 1.0F : 0.86F;
    return shade(0.07F * light * band, 0.10F * light * band, 0.22F * light * band);
}

// A round golden rail between two dark grooves.
u32 trimPixel(i32 x, i32 width)
{
    // 0 at the middle, almost 1 at both edges. With a width of 34, columns 5 to 28 are rail and
    // the rest groove.
    const float across = std::abs(2 * (static_cast<float>(x) + 0.5F) / static_cast<float>(width) - 1);
    if (across > 0.72F)
        return shade(0.05F, 0.05F, 0.08F);
    const float light = std::sqrt(1 - across * across);
    return shade(0.74F * light, 0.55F * light, 0.26F * light);
}

BarPicture drawn(i32 width, bool isTrim)
{
    constexpr i32 kHeight = 720;
    RgbaPicture picture = Picture_New(width, kHeight);
    for (i32 i = 0; i < width * kHeight; i++)
        picture.pixels[static_cast<u32>(i)] =
            isTrim ? trimPixel(i % width, width) : fillPixel(i % width, i / width, kHeight);
    BarPicture bar{};
    // The picture gives up its pixels here and must not be used for them afterwards.
    u8 *pixels = picture.release(&bar.width, &bar.height);
    bar.texture = Ui_Texture(pixels, bar.width, bar.height);
    return bar;
}

// Players may have made their own.
BarPicture load(const char *path, i32 width, bool isTrim)
{
    // The width and isTrim matter only for the drawn substitute; a file keeps its own size.
    BarPicture bar{};
    bar.texture = Ui_PngTexture(path, &bar.width, &bar.height);
    if (bar.texture == ImTextureID_Invalid)
        return drawn(width, isTrim);
    std::fprintf(stderr, "klw: side bars: %s, %d x %d\n", path, bar.width, bar.height);
    return bar;
}

// A strip at the left and its mirror image at the right. `from` is where in the picture the left one begins.
void drawBoth(const BarPicture &bar, Span left, Span right, Span rows, float from = 0)
{
    ImDrawList *list = ImGui::GetBackgroundDrawList();
    // The picture's right edge lies against the game on both sides, so a larger `from` cuts away
    // the outer part.
    list->AddImage(bar.texture, {left.left, rows.left}, {left.right, rows.right}, {from, 0}, {1, 1});
    list->AddImage(bar.texture, {right.left, rows.left}, {right.right, rows.right}, {1, 0}, {from, 1});
}

} // namespace

i32 Bars_Chosen()
{
    return std::clamp<i32>(Port_Setting("side_bars", kBlack), kBlack, kFighters);
}

bool Bars_Due(u64)
{
    return Bars_Chosen() > kBlack && Overlay_GamePicture() && Overlay_GamePicture().x > 0;
}

void bars_draw(u64)
{
    // Loaded at the first draw and kept, so files changed later aren't noticed.
    static const BarPicture trim = load("bars/trim.png", 34, true), fill = load("bars/fill.png", 126, false);
    if (trim.texture == ImTextureID_Invalid || fill.texture == ImTextureID_Invalid)
        return;

    const GamePicture game = Overlay_GamePicture();
    const float margin = game.x, right = game.right();
    // Keeps the trim's proportions at the game's height: 34 by 720 becomes 51 wide at 1080.
    const float edge = game.height * static_cast<float>(trim.width) / static_cast<float>(trim.height);
    const Span rows{game.y, game.bottom()};
    // The trim is wider than the margin, so its outer part is cut. With 30 pixels for a trim of
    // 51, the picture is used from 1 - 30 / 51 = 0.41 on.
    if (edge > margin)
        return drawBoth(trim, {0, margin}, {right, right + margin}, rows, 1 - margin / edge);

    const float half = edge / 2, middle = (rows.left + rows.right) / 2;
    // The width is tested first because FightPanels_Draw draws as it answers. When it returns
    // false, the plain border below takes over.
    if (edge < margin && Bars_Chosen() >= kFighters &&
        FightPanels_Draw(ImGui::GetBackgroundDrawList(), margin, right, rows.left, rows.right, margin, half)) {
        // At half the width the trim would look squeezed over the full height, so it is drawn
        // twice, one above the other, each half as high.
        for (const Span part : {Span{rows.left, middle}, Span{middle, rows.right}})
            drawBoth(trim, {margin - half, margin}, {right, right + half}, part);
        return;
    }
    drawBoth(trim, {margin - edge, margin}, {right, right + edge}, rows);
    if (edge < margin)
        drawBoth(fill, {0, margin - edge}, {right + edge, right + margin}, rows);
}
