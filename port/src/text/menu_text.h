// The menu text renderer: the game's lettering drawn again in a font that the player chose.
#pragma once

#include "sys/types.h"

struct FontGlyph;

void MenuText_Poll();

// The glyphs of a sheet that the game has in GS memory, so that it can be drawn again in another font.
void MenuText_RegisterGlyphs(i32 image, i32 clut, const FontGlyph *glyphs, i32 count, i32 lineHeight);
i32 MenuText_IsSharedTexture(u32 tbp0, u32 cbp);
i32 MenuText_RasterScale(i32 scale);
u32 MenuText_TexKey(i32 width, i32 height, i32 paletted, u32 tbp0, u32 cbp, i32 rasterScale);
i32 MenuText_WantsTexture(i32 width, i32 height, i32 paletted, u32 tbp0, u32 cbp);
i32 MenuText_MayHaveBattleTexture(i32 width, i32 height, i32 paletted);
void MenuText_NewTexture();
i32 MenuText_IsBattleTexture(const u8 *pixels, i32 width, i32 height, i32 paletted);

// New RGBA pictures, the caller's to free, or none.
u8 *MenuText_RenderGlyphs(const u8 *pixels, i32 width, i32 height, u32 tbp0, u32 cbp, i32 rasterScale, i32 *outWidth,
                          i32 *outHeight);
u8 *MenuText_Render(const u8 *pixels, i32 width, i32 height, i32 paletted, i32 rasterScale, i32 *outWidth,
                    i32 *outHeight);

// out: the cell's x, y, width and height in the shared texture, the glyph's top and bottom, the texture's size.
i32 MenuText_MapGlyph(u32 tbp0, u32 cbp, i32 width, i32 height, float u0, float v0, float u1, float v1, float out[8]);

// Fonts of menus, battle and shared text, by place in the list or by the number that the settings store.
void MenuText_SetFontId(i32 id);
void MenuText_SetBattleFontId(i32 id);
void MenuText_SetSharedFontId(i32 id);
void MenuText_SetFont(i32 choice);
void MenuText_SetBattleFont(i32 choice);
void MenuText_SetSharedFont(i32 choice);
i32 MenuText_GetFont();
i32 MenuText_GetBattleFont();
i32 MenuText_GetSharedFont();
i32 MenuText_FontId(i32 choice);
i32 MenuText_FontIdToSave();
i32 MenuText_BattleFontIdToSave();
