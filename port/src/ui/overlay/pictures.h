// Pictures and texts for the overlay's draw lists.
#pragma once

#include "platform/types.h"

#include <imgui.h>
#include <string_view>

// Of 8-bit red, green, blue and alpha. The pixels come from malloc and are freed in every case. 0 when it fails.
ImTextureID Ui_Texture(u8 *pixels, i32 width, i32 height);
void Ui_TextureFree(ImTextureID texture);

// From a PNG file, and from what one holds; 0 when there is none.
ImTextureID Ui_PngTexture(const char *path, i32 *width, i32 *height);
ImTextureID Ui_DecodedPng(std::string_view file, i32 *width, i32 *height);

// Where the game's picture stands in the window. It counts as false while there is none.
struct GamePicture {
    float x, y, width, height;

    explicit operator bool() const { return width > 0 && height > 0; }
    float right() const { return x + width; }
    float bottom() const { return y + height; }
};
GamePicture Overlay_GamePicture();

// The library ends the program over letters that are too small, or too large for its texture. These draw nothing then:
// use them for every text whose size is computed.
ImVec2 Ui_TextSize(ImFont *font, float size, const char *text, float wrap = 0);
void Ui_Text(ImDrawList *list, ImFont *font, float size, ImVec2 at, ImU32 colour, const char *text, float wrap = 0);

// With eight copies behind it, `distance` away.
void Ui_OutlinedText(ImDrawList *list, ImFont *font, float size, ImVec2 at, ImU32 colour, ImU32 outline, float distance,
                     const char *text, float wrap = 0);
