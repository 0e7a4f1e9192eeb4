/*
 * Keeps up to 24 portraits as textures, found by their path. The first request for a path reads
 * and decodes the file, has its look worked out and uploads three versions of it in one texture;
 * later requests only renew the time of use. An entry gives way to a new path only after it has
 * been idle for a while. The place of a face comes from the player's list if it has one, else from
 * the look.
 */
#include "ui/panels/art.h"

#include "core/environment.h"
#include "platform/file.h"
#include "text/cut.h"
#include "ui/overlay/pictures.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>
#include <optional>
#include <sstream>
#include <stb_image_write.h>

namespace {

Art sArt[24];

// Free entries count as -1 and so come before any used one. Null means that all entries were used
// in the last two seconds; the caller gets no portrait then and may ask again.
Art *findFree(double now)
{
    constexpr double kIdle = 2; // seconds: no picture on its way to the screen shows it any more
    Art *oldest = std::ranges::min_element(sArt, {}, [](const Art &art) { return art.path[0] ? art.lastUsed : -1; });
    return !oldest->path[0] || now - oldest->lastUsed > kIdle ? oldest : nullptr;
}

ImTextureID makeTexture(const RgbaPicture &portrait)
{
    constexpr u32 kPixels = kPortraitWidth * kPortraitHeight;
    RgbaPicture bands = Picture_New(kPortraitWidth, kPortraitHeight * kArtBands);
    u32 *out = bands.pixels.get();
    for (u32 i = 0; i < kPixels; i++) {
        const u32 pixel = portrait.pixels[i], alpha = pixel & 0xFF000000;
        // The weights add up to 256, so white stays 255 and no sum leaves the byte. Pure red gives
        // 77 * 255 / 256 = 76.
        const u32 grey = (77 * (pixel & 0xFF) + 150 * (pixel >> 8 & 0xFF) + 29 * (pixel >> 16 & 0xFF)) / 256;
        out[kArtColour * kPixels + i] = pixel;
        // The multiplication repeats the grey in all three colour channels: 0x4C becomes 0x4C4C4C.
        out[kArtGrey * kPixels + i] = alpha | grey * 0x010101;
        out[kArtOutline * kPixels + i] = alpha | 0xFFFFFF;
    }
    i32 width, height;
    u8 *pixels = bands.release(&width, &height);
    return Ui_Texture(pixels, width, height);
}

// KLX_PORTRAIT_DUMP: a folder that gets the portraits.
void dump(const Art &art, const RgbaPicture &portrait)
{
    const char *folder = Port_GetTestEnv("KLX_PORTRAIT_DUMP");
    if (!folder)
        return;
    char path[512];
    // The number is the entry's index, so the portrait must be an element of sArt, and a reused
    // entry overwrites its earlier picture.
    std::snprintf(path, sizeof(path), "%s/portrait-%02d.png", folder, static_cast<i32>(&art - sArt));
    stbi_write_png(path, kPortraitWidth, kPortraitHeight, 4, portrait.pixels.get(), kPortraitWidth * 4);
    const PortraitLook &look = art.look;
    std::fprintf(stderr, "portrait crop: %s face=%.1f,%.1f head=%.1f,%.1f,%.1f dump=%s\n", art.path, look.faceX,
                 look.faceY, look.headX, look.headY, look.headSize, path);
}

void load(Art *art)
{
    const std::optional<std::string> file = File_ReadWhole(art->path);
    const RgbaPicture portrait = file ? Portrait_Decode(*file) : RgbaPicture();
    // The path stays in the entry without a texture, so art_get finds it next time and doesn't
    // read the file again.
    if (!portrait.pixels) {
        std::fprintf(stderr, "klw: fight panels: no portrait in %s\n", art->path);
        return;
    }
    art->look = Portrait_Look(portrait);
    dump(*art, portrait);
    art->texture = makeTexture(portrait);
}

struct OwnFace {
    i32 x, y; // both 0: none
};
using OwnFaces = std::array<OwnFace, 256>;

OwnFaces readFaces()
{
    OwnFaces faces{};
    const std::optional<std::string> file = File_ReadWhole("bars/faces.txt");
    if (!file)
        return faces;
    i32 count = 0;
    std::istringstream lines(*file);
    for (std::string line; std::getline(lines, line);) {
        u32 character, x, y;
        std::istringstream numbers(line);
        // The numbers are unsigned: a negative one wraps to a huge value and fails the range
        // checks. Such lines, and those without three numbers, are skipped; of two lines for one
        // character the later wins.
        if (!(numbers >> character >> x >> y) || character >= faces.size() || x >= kPortraitWidth ||
            y >= kPortraitHeight)
            continue;
        faces[character] = {static_cast<i32>(x), static_cast<i32>(y)};
        count++;
    }
    std::fprintf(stderr, "klw: fight panels: %d faces from bars/faces.txt\n", count);
    return faces;
}

} // namespace

const Art *art_get(const char *path, double now)
{
    if (!path || !path[0])
        return nullptr;
    Art *art = std::ranges::find_if(sArt, [&](const Art &known) { return std::strcmp(known.path, path) == 0; });
    if (art == std::end(sArt)) {
        art = findFree(now);
        if (!art)
            return nullptr;
        // The old texture has to go before the entry is cleared, as its handle is kept only there.
        Ui_TextureFree(art->texture);
        *art = {};
        Text_Copy(art->path, sizeof(art->path), path);
        load(art);
    }
    // Unreadable portraits are renewed too, so they keep their entry while they are asked for.
    art->lastUsed = now;
    return art->texture != ImTextureID_Invalid ? art : nullptr;
}

ImVec2 face_point(const Art &art, i32 character)
{
    // Read once, at the first call; later changes to the file have no effect until the next start.
    static const OwnFaces own = readFaces();
    if (character >= 0 && character < static_cast<i32>(own.size())) {
        const OwnFace &face = own[static_cast<u32>(character)];
        if (face.x || face.y)
            return {static_cast<float>(face.x), static_cast<float>(face.y)};
    }
    return {art.look.faceX, art.look.faceY};
}

// Leaves the result untouched when it returns 0. The costume plays no part, as the path already
// names the picture.
i32 FightPanels_Art(const char *path, i32 character, i32, FightPanelsArt *out)
{
    const Art *art = art_get(path, ImGui::GetTime());
    if (!art)
        return 0;
    const ImVec2 face = face_point(*art, character);
    *out = {art->texture, art->look.headX, art->look.headY, art->look.headSize, face.x, face.y};
    return 1;
}
