// Names of added stages and songs on the selection screens, in the lettering of the others.
#include "core/environment.h"
#include "core/files/content.h"
#include "text/lettering/name_font.h"
#include "text/menu_text.h"
#include "ui/frame/pieces.h"
#include "ui/name_strips.h"
#include "ui/overlay/pictures.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <string>
#include <utility>

i32 gUiNameReady, gUiNameIdx = -1, gUiNameX, gUiNameY, gUiNameW, gUiNameH;
i32 gUiStageChoice;
i32 gUiSongReady, gUiSongIdx = -1, gUiSongX, gUiSongY, gUiSongW, gUiSongH, gUiSongLit;

namespace {

enum NameKind : i32 { kStageName, kSongName, kLitSongName };

constexpr i32 kFineness = 4; // pictures in TrueType fonts are drawn this much larger

struct FontName {
    bool isUsed; // also when it couldn't be drawn: it isn't tried again
    NameKind kind;
    i32 font;
    std::string name;
    ImTextureID texture;
    float width, height;
};

struct Strip {
    float x, y, width, height; // in the window
};

// The player's font for menus. In place of the game's own lettering, which may lack letters, the first that will do.
i32 nameFont()
{
    if (const i32 font = MenuText_GetFont())
        return font;
    for (i32 font = 1; font < MenuText_FontCount(); font++) {
        if (MenuText_FontAvailable(font, kMenuFontRole))
            return font;
    }
    return 0;
}

void drawName(FontName *entry)
{
    i32 width = 0, height = 0;
    u8 *pixels = nullptr;
    if (!entry->font)
        pixels = NameFont_Compose(entry->kind, entry->name.c_str(), &width, &height);
    else if (entry->kind == kStageName)
        pixels = MenuText_RenderStage(entry->name.c_str(), kFineness, &width, &height);
    else
        pixels = MenuText_RenderSong(entry->name.c_str(), entry->kind == kLitSongName, kFineness, &width, &height);
    const float fineness = entry->font ? kFineness : 1;
    entry->texture = pixels ? Ui_Texture(pixels, width, height) : ImTextureID_Invalid;
    entry->width = static_cast<float>(width) / fineness;
    entry->height = static_cast<float>(height) / fineness;
}

// Null: draw it as plain text.
const FontName *font_name(NameKind kind, const char *name)
{
    static std::array<FontName, 12> cache;
    static u32 next = 0;
    const i32 font = nameFont();
    if (!font && !NameFont_Ready())
        return nullptr;
    FontName *entry = std::ranges::find_if(cache, [&](const FontName &known) {
        return known.isUsed && known.kind == kind && known.font == font && known.name == name;
    });
    if (entry == cache.end()) {
        entry = &cache[next++ % cache.size()];
        Ui_TextureFree(entry->texture);
        *entry = {true, kind, font, name, ImTextureID_Invalid, 0, 0};
        drawName(entry);
    }
    return entry->texture == ImTextureID_Invalid ? nullptr : entry;
}

void font_draw(const FontName &name, float x, float y, float scaleX, float scaleY, bool isCentred)
{
    constexpr float kLongest = 512;
    const float fit = std::min(kLongest / name.width, 1.0F);
    const float width = name.width * scaleX * fit, room = name.height * scaleY, height = room * fit;
    if (isCentred)
        x += (kLongest * scaleX - width) / 2;
    y += (room - height) / 2;
    ImGui::GetBackgroundDrawList()->AddImage(name.texture, {x, y}, {x + width, y + height});
}

void name_text(const char *text, const Strip &strip, bool isStage)
{
    ImFont *font = ImGui::GetFont();
    float size = strip.height * (isStage ? 0.42F : 0.72F);
    ImVec2 extent = Ui_TextSize(font, size, text);
    if (const float limit = 0.96F * strip.width; extent.x > limit) {
        size *= limit / extent.x;
        extent = Ui_TextSize(font, size, text);
    }
    const float x = strip.x + (isStage ? (strip.width - extent.x) / 2 : 0.15F * strip.height);
    Ui_OutlinedText(ImGui::GetBackgroundDrawList(), font, size, {x, strip.y + (strip.height - extent.y) / 2},
                    IM_COL32(255, 236, 170, 255), IM_COL32(40, 20, 0, 255), 1 + 0.07F * size, text);
}

Strip inWindow(i32 x, i32 y, i32 width, i32 height)
{
    const GamePicture game = Overlay_GamePicture();
    const float across = game.width / 512, down = game.height / 448;
    return {game.x + static_cast<float>(x) * across, game.y + static_cast<float>(y) * down,
            static_cast<float>(width) * across, static_cast<float>(height) * down};
}

} // namespace

bool Stage_NameDue(u64)
{
    return gUiNameIdx >= 0 && gUiNameIdx < PortStages_Count();
}

void Stage_NameDraw(u64)
{
    const char *name = PortStages_Name(gUiNameIdx);
    const Strip strip = inWindow(gUiNameX, gUiNameY, gUiNameW, gUiNameH);
    const float across = strip.width / 384, down = strip.height / 48;
    if (const FontName *picture = font_name(kStageName, name))
        font_draw(*picture, strip.x - 64 * across, strip.y - 12.5F * down, across, down, true);
    else
        name_text(name, strip, true);
}

bool Song_NameDue(u64)
{
    return gUiSongIdx >= 0 && gUiSongIdx < PortSongs_Count();
}

void Song_NameDraw(u64)
{
    const char *name = PortSongs_Name(gUiSongIdx);
    const Strip strip = inWindow(gUiSongX, gUiSongY, gUiSongW, gUiSongH);
    if (const FontName *picture = font_name(gUiSongLit ? kLitSongName : kSongName, name))
        font_draw(*picture, strip.x, strip.y, strip.width / 512, strip.height / 32, false);
    else
        name_text(name, strip, false);
}

void Port_SongDebug(i32 state, i32 song, i32 x, i32 y, i32 textX, i32 textY)
{
    static std::array<i32, 6> last;
    const std::array<i32, 6> values = {state, song, x, y, textX, textY};
    if (!Port_GetEnv("KLW_SONG_DEBUG") || std::exchange(last, values) == values)
        return;
    std::fprintf(stderr,
                 "song name: menu state %d, added song %d, parent at %d,%d, clip offset %d,%d -> drawn at %d,%d\n",
                 state, song, x, y, textX, textY, x + textX, y + textY);
}
