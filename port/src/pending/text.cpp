// Until the menu text renderer is built: the game keeps its own lettering.
#include "text/menu_labels.h"
#include "text/menu_text.h"
#include "text/translations.h"
#include "text/ui_text.h"

#include <algorithm>

#define PENDING __attribute__((weak))

PENDING i32 Port_TrLine(const char *, char *, i32)
{
    return 0;
}

PENDING void MenuText_Poll() {}

PENDING i32 MenuText_IsSharedTexture(u32, u32)
{
    return 0;
}

PENDING void MenuText_RegisterGlyphs(i32, i32, const FontGlyph *, i32, i32) {}

PENDING i32 MenuText_RasterScale(i32 scale)
{
    return std::clamp(scale, 2, 4);
}

PENDING u32 MenuText_TexKey(i32, i32, i32, u32, u32, i32)
{
    return 0;
}

PENDING i32 MenuText_WantsTexture(i32, i32, i32, u32, u32)
{
    return 0;
}

PENDING i32 MenuText_MayHaveBattleTexture(i32, i32, i32)
{
    return 0;
}

PENDING void MenuText_NewTexture() {}

PENDING i32 MenuText_IsBattleTexture(const u8 *, i32, i32, i32)
{
    return 0;
}

PENDING u8 *MenuText_RenderGlyphs(const u8 *, i32, i32, u32, u32, i32, i32 *, i32 *)
{
    return nullptr;
}

PENDING u8 *MenuText_Render(const u8 *, i32, i32, i32, i32, i32 *, i32 *)
{
    return nullptr;
}

PENDING i32 MenuText_MapGlyph(u32, u32, i32, i32, float, float, float, float, float[8])
{
    return 0;
}

PENDING void MenuText_SetFontId(i32) {}
PENDING void MenuText_SetBattleFontId(i32) {}
PENDING void MenuText_SetSharedFontId(i32) {}
PENDING void MenuText_SetFont(i32) {}
PENDING void MenuText_SetBattleFont(i32) {}
PENDING void MenuText_SetSharedFont(i32) {}

PENDING i32 MenuText_GetFont()
{
    return 0;
}

PENDING i32 MenuText_GetBattleFont()
{
    return 0;
}

PENDING i32 MenuText_GetSharedFont()
{
    return 0;
}

PENDING i32 MenuText_FontId(i32)
{
    return 0;
}

PENDING i32 MenuText_FontIdToSave()
{
    return 0;
}

PENDING i32 MenuText_BattleFontIdToSave()
{
    return 0;
}

PENDING u32 MenuLabels_ArtKey()
{
    return 0;
}

PENDING void MenuLabels_ArtSwap(u8 *, i32, i32) {}

PENDING i32 MenuLabels_KlxMainItem(const char *, const char *, u8 *[2])
{
    return 0;
}

PENDING i32 MenuLabels_LanguageArtPixels(i32, u8 **, i32 *, i32 *)
{
    return 0;
}

PENDING const char16_t *UiText_TranslateString(const char16_t *text)
{
    return text;
}

PENDING const char16_t *UiText_TranslateLine(const void *, i32, const char16_t *line)
{
    return line;
}
