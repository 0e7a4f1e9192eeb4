/*
 * Reads a numbered PNG, repairs it where its number asks for that, and turns its alpha into the
 * GS's. Artwork_Read runs the steps in a fixed order: the repairs compare and scale ordinary
 * alpha, up to 255, so the conversion has to come last. Logo and emblem both go through the halo
 * removal, a flood fill that other code can call too.
 */
#include "gs/texture/port/port_artwork.h"

#include "core/files/png.h"
#include "core/files/program_files.h"

#include <algorithm>
#include <cmath>
#include <stb_image.h>
#include <string>
#include <vector>

namespace {

constexpr u32 kLongestSide = 8192;
constexpr i32 kWindowPanel = 11;
constexpr i32 kLogos[] = {27, 31};

// Indexed by picture number. The extra name at the end is the emblem's, which is cut from the same
// file as the logos 27 and 31.
constexpr const char *kQvoNames[kArtworkFiles + 1] = {
    "bg",
    "crest",
    "hosts_mic_wave",
    "hosts_binoculars",
    "hosts_arms_crossed",
    "hosts_puzzled",
    "hosts_cheer",
    "hosts_thumbs_up",
    "kit_sel",
    "kit_bar",
    "kit_dialog",
    "kit_window",
    "kit_gold",
    "kit_steel",
    "btn_cross",
    "btn_square",
    "btn_triangle",
    "btn_leftright",
    "btn_circle",
    "btn_start",
    "tag_hud_preview",
    "tag_hud_faces",
    "kit_bar_compact",
    "kit_sel_compact",
    "radar",
    "tag_team_art",
    "tag_team_icon",
    "tag_team_logo",
    "tag_team_buttons_en",
    "tag_team_buttons_es",
    "tag_team_buttons_pt",
    "tag_team_logo",
    "discord",
    "btn_xbox_a",
    "btn_xbox_b",
    "btn_xbox_x",
    "btn_xbox_y",
    "btn_xbox_menu",
    "tag_team_logo",
};

struct Colour {
    i32 r, g, b, a;

    explicit Colour(u32 word)
        : r(static_cast<i32>(word & 0xFF)), g(static_cast<i32>(word >> 8 & 0xFF)),
          b(static_cast<i32>(word >> 16 & 0xFF)), a(static_cast<i32>(word >> 24))
    {
    }
    i32 brightest() const { return std::max({r, g, b}); }
    // The channels may lie up to 24 apart, so slightly tinted greys still count.
    bool isGrey() const { return brightest() - std::min({r, g, b}) <= 24; }
};

void clearAlpha(u32 *pixel)
{
    *pixel &= 0xFFFFFF;
}

Artwork readFile(const char *name)
{
    Artwork artwork;
    const std::optional<std::string> content =
        ProgramFile_Read(std::string("qvo/ui/") + name + ".png", &artwork.source);
    // The size is checked before decoding, so an oversized picture never gets its memory. The
    // source is returned even without pixels, for the caller's message.
    if (!content || !Png_Fits(content->data(), content->size(), kLongestSide))
        return artwork;
    int width = 0, height = 0, channels = 0;
    // Asking for 4 channels gives red, green, blue and alpha whatever the file holds. A failed
    // decode gives null, which leaves the picture without words.
    stbi_uc *pixels = stbi_load_from_memory(reinterpret_cast<const stbi_uc *>(content->data()),
                                            static_cast<int>(content->size()), &width, &height, &channels, 4);
    artwork.pixels = Pixels(pixels, width, height);
    return artwork;
}

// The light letters at the logo's right end belong to another picture.
void cleanLogo(Pixels *logo)
{
    qvo_remove_outer_halo(logo);
    for (i32 y = 0; y < logo->height; y++) {
        // In a logo 2168 wide this starts at column 620; other sizes scale with it. Greys brighter
        // than 159 to the right of that are cleared.
        for (i32 x = logo->width * 620 / 2168; x < logo->width; x++) {
            u32 &pixel = logo->words[static_cast<u32>(y * logo->width + x)];
            const Colour colour(pixel);
            if (colour.brightest() > 159 && colour.isGrey())
                clearAlpha(&pixel);
        }
    }
}

// How much of a pixel of the logo lies inside the emblem. Its right half ends at an ellipse.
float emblemCoverage(float x, float y)
{
    if (x <= 0)
        return 1;
    const float distance = std::sqrt(1.0604905e-5f * x * x + 1.0828004e-6f * x * y + 9.913911e-6f * y * y);
    // Softens the cut: whole up to a distance of 1.007, gone from 1.014 on, and a straight ramp
    // between them.
    return std::clamp((1.014f - distance) / 0.007f, 0.0f, 1.0f);
}

Pixels cutEmblem(const Pixels &logo)
{
    // Measured in a logo of this size.
    constexpr i32 kWidth = 2168, kHeight = 725;
    constexpr i32 kLeast = 16;
    // Tiny logos would round to an emblem with hardly any pixels, so they give none.
    if (logo.width < kLeast || logo.height < kLeast)
        return {};
    // Adding half the divisor rounds to the nearest pixel: a logo of 1084 x 362 gives an emblem of
    // 338 x 344.
    Pixels emblem((logo.width * 676 + kWidth / 2) / kWidth, (logo.height * 689 + kHeight / 2) / kHeight);
    if (!emblem.words)
        return {};
    const i32 top = (logo.height * 8 + kHeight / 2) / kHeight;
    u32 *out = emblem.words.get();
    for (i32 row = 0; row < emblem.height; row++) {
        const i32 y = std::min(top + row, logo.height - 1);
        for (i32 x = 0; x < emblem.width; x++) {
            // The centre of the pixel is scaled to the measured logo and then taken relative to
            // the ellipse's centre, so the same constants serve any resolution.
            const float coverage =
                emblemCoverage((static_cast<float>(x) + 0.5f) * kWidth / static_cast<float>(logo.width) - 354.892f,
                               (static_cast<float>(y) + 0.5f) * kHeight / static_cast<float>(logo.height) - 347.878f);
            const u32 pixel = logo.words[static_cast<u32>(y * logo.width + x)];
            const auto alpha = static_cast<u32>(static_cast<float>(pixel >> 24) * coverage + 0.5f);
            *out++ = (pixel & 0xFFFFFF) | alpha << 24;
        }
    }
    // Comes after the cut, because the pixels that the cut made clear are starting points for the
    // fill.
    qvo_remove_outer_halo(&emblem);
    return emblem;
}

// The panel's petrol is a little darker on the GS.
void deepenPanel(Pixels *panel)
{
    for (u32 i = 0; i < panel->count(); i++) {
        const Colour c(panel->words[i]);
        // Only fully opaque pixels with little red and with green and blue close together are
        // changed. They all become red 27, green 86, blue 92.
        if (c.a == 255 && c.r <= 59 && c.g >= 60 && c.g <= 125 && c.b >= c.g - 10 && c.b <= c.g + 15)
            panel->words[i] = 0xFF5C561B;
    }
}

} // namespace

void Artwork_ToGsAlpha(Pixels *pixels)
{
    for (u32 i = 0; i < pixels->count(); i++) {
        u32 &pixel = pixels->words[i];
        // Rounds so that 255 becomes 128, 0 stays 0 and 1 stays 1: a faint pixel doesn't vanish. A
        // second call would halve the alpha again.
        pixel = (pixel & 0xFFFFFF) | ((pixel >> 24) * 128 + 127) / 255 << 24;
    }
}

void qvo_remove_outer_halo(Pixels *pixels)
{
    const i32 width = pixels->width, height = pixels->height;
    std::vector<bool> reached(pixels->count());
    std::vector<i32> open;
    const auto isClear = [&](i32 i) { return pixels->words[static_cast<u32>(i)] >> 24 < 128; };
    const auto isLight = [&](i32 i) {
        const Colour colour(pixels->words[static_cast<u32>(i)]);
        return colour.brightest() >= 80 && colour.isGrey();
    };
    // Marks a pixel as it is pushed, so each one enters the open list at most once and the fill
    // ends.
    const auto reach = [&](i32 i) {
        if (!reached[static_cast<u32>(i)])
            open.push_back(i);
        reached[static_cast<u32>(i)] = true;
    };
    // The fill starts from every pixel below half alpha, wherever it lies, and from light ones on
    // the border.
    for (i32 i = 0; i < width * height; i++) {
        const i32 x = i % width, y = i / width;
        const bool border = x == 0 || y == 0 || x == width - 1 || y == height - 1;
        if (isClear(i) || (border && isLight(i)))
            reach(i);
    }
    while (!open.empty()) {
        const i32 i = open.back(), x = i % width, y = i / width;
        open.pop_back();
        const auto spread = [&](i32 to) {
            if (isClear(to) || isLight(to))
                reach(to);
        };
        if (x + 1 < width)
            spread(i + 1);
        if (y > 0)
            spread(i - width);
        if (x > 0)
            spread(i - 1);
        if (y + 1 < height)
            spread(i + width);
    }
    // Clearing waits until the fill is over and keeps the colour. Reached pixels with a little
    // alpha lose it too.
    for (u32 i = 0; i < pixels->count(); i++) {
        if (reached[i])
            clearAlpha(&pixels->words[i]);
    }
}

// The number indexes the names unchecked, so it must be from 0 to kArtworkEmblem.
Artwork Artwork_Read(i32 number)
{
    Artwork artwork = readFile(kQvoNames[number]);
    Pixels &pixels = artwork.pixels;
    if (!pixels.words)
        return artwork;
    if (std::ranges::count(kLogos, number))
        cleanLogo(&pixels);
    if (number == kArtworkEmblem)
        pixels = cutEmblem(pixels);
    if (number == kWindowPanel)
        deepenPanel(&pixels);
    // Asked again, since cutting the emblem can leave no pixels.
    if (pixels.words)
        Artwork_ToGsAlpha(&pixels);
    return artwork;
}
