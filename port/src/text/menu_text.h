// The menu text renderer: the game's lettering drawn again in fonts that the player chose.
//
// Texts are UTF-8. Pictures that are returned are RGBA and the caller's to free; null means that there is none, and the
// game keeps its own lettering. Any thread may call.
#pragma once

#include "platform/types.h"

struct FontGlyph;

// Once a frame: starts what is made in the background and takes what is done.
void MenuText_Poll();

// Reads the translations and applies the fonts in the settings, which had to wait for the language.
void MenuText_BootLanguageChosen();

// The installed fonts. A choice is a place in their list, and 0, "Original", the game's own lettering. The settings
// keep a font's id instead, which stays the same when the list changes.
enum MenuFontRole { kMenuFontRole, kSharedFontRole, kBattleFontRole };

i32 MenuText_FontCount(); // with "Original"
const char *MenuText_FontName(i32 choice);
i32 MenuText_FontId(i32 choice);
i32 MenuText_FontChoice(i32 id);
i32 MenuText_FontAvailable(i32 choice, i32 role);
i32 MenuText_FirstFontId(i32 role);
i32 MenuText_FontFile(i32 choice, char *path, i32 size);

// The fonts in use: of the menus' lettering, of the battle's, and of dialogues and other texts.
i32 MenuText_GetFont();
i32 MenuText_GetBattleFont();
i32 MenuText_GetSharedFont();
void MenuText_SetFont(i32 choice);
void MenuText_SetBattleFont(i32 choice);
void MenuText_SetSharedFont(i32 choice);
void MenuText_SetFontId(i32 id);
void MenuText_SetBattleFontId(i32 id);
void MenuText_SetSharedFontId(i32 id);

// What the player asked for, even while it can't be used yet.
i32 MenuText_FontIdToSave();
i32 MenuText_BattleFontIdToSave();

// For the texture cache. Textures are its decoded pixels, with the console's alpha (128 is opaque); lettering is always
// in textures with a palette.
i32 MenuText_RasterScale(i32 scale);
u32 MenuText_TexKey(i32 width, i32 height, i32 paletted, u32 tbp0, u32 cbp, i32 rasterScale);
i32 MenuText_WantsTexture(i32 width, i32 height, i32 paletted, u32 tbp0, u32 cbp);
i32 MenuText_MayHaveBattleTexture(i32 width, i32 height, i32 paletted);
void MenuText_NewTexture(); // before the first question about new pixels
i32 MenuText_IsBattleTexture(const u8 *pixels, i32 width, i32 height, i32 paletted);
u8 *MenuText_Render(const u8 *pixels, i32 width, i32 height, i32 paletted, i32 rasterScale, i32 *outWidth,
                    i32 *outHeight);

// The game's text font. Its sheets get taller when they are drawn again, so each letter gets a new place.
struct MenuGlyphCell {
    float x, y, width, height;    // in the new sheet, in pixels of the old one
    float extraAbove, extraBelow; // rows that the old letter did not have
    i32 sheetWidth, sheetHeight;
};

void MenuText_RegisterGlyphs(i32 image, i32 clut, const FontGlyph *glyphs, i32 count, i32 lineHeight);
i32 MenuText_IsSharedTexture(u32 tbp0, u32 cbp);
u8 *MenuText_RenderGlyphs(const u8 *pixels, i32 width, i32 height, u32 tbp0, u32 cbp, i32 rasterScale, i32 *outWidth,
                          i32 *outHeight);

// The letter that a sprite with these texture coordinates shows. Returns 0 when there is none.
i32 MenuText_MapGlyph(u32 tbp0, u32 cbp, i32 width, i32 height, float left, float top, float right, float bottom,
                      MenuGlyphCell *out);

// Song and stage names in the style of the game's.
u8 *MenuText_RenderSong(const char *text, i32 selected, i32 scale, i32 *width, i32 *height);
u8 *MenuText_RenderStage(const char *text, i32 scale, i32 *width, i32 *height);

// Texts of the port's own screens, in the menus' font (0) or that of dialogues (1), or in another when the player has
// chosen none. The generation grows when one of the two changes: pictures made before are out of date then.
i32 MenuText_LineGeneration();

// The size is that of capital letters, in pixels; the pad is blank on every side. Both return the text's width, 0 when
// it can't be shown.
i32 MenuText_LineMeasure(i32 font, const char *text, i32 size, i32 pad, i32 *width, i32 *height, i32 *baseline);
i32 MenuText_HeadingMeasure(const char *text, i32 *capHeight, i32 *width, i32 *height, i32 *baseline, i32 *margin);

// How much of each pixel is covered, a byte each.
u8 *MenuText_LineRender(i32 font, const char *text, i32 size, i32 pad, i32 *width, i32 *height, i32 *baseline);
u8 *MenuText_HeadingRender(const char *text, i32 *width, i32 *height);

// The lettering of the port's entry in the main menu, as indices into the palette of a menu texture's record.
struct TexRecord;
i32 Port_MainItemLabel(const TexRecord *texture, i32 picture, u8 *indices);
