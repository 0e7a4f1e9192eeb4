// Flat pictures of the menus and the loading screen.
#pragma once

#include "platform/types.h"

struct TexSet;

struct SpriteRec {
    static constexpr i32 kShown = 1;
    static constexpr i32 kEnd = 2;
    static constexpr i32 kUntextured = 4;

    i32 flags;
    i32 x0, y0, x1, y1;
    i32 u0, v0, u1, v1;
    i32 texture;
    i32 r, g, b, a; // a = 0x80 is opaque
};
static_assert(sizeof(SpriteRec) == 56);

// A picture of the whole screen: eight records, four above four.
void Sprite_DrawPicture(const TexSet *set, i32 x, i32 y, i32 alpha);

// Right after it, at 0, 0: the columns at its left and right edge, each drawn as wide as the picture.
void Sprite_DrawBeside(const TexSet *set);

// Draws nothing when the first record is transparent. The set may be missing.
void Sprite_DrawList(const TexSet *set, i32 x, i32 y, const SpriteRec *list);

void Sprite_SetScissor(i32 x0, i32 x1, i32 y0, i32 y1);

// Unpacks a file into the buffer, or into a new block of the game heap, also one that is empty. The size may be left
// out. Ends the program when the file is damaged: no screen works without its sprites.
void *Sprite_Unpack(const void *packed, void *buffer, i32 *size);

// A packed disc file, unpacked into a new block of the game heap.
u8 *Sprite_LoadFile(i32 file);

inline i32 Sprite_ConvY(i32 y)
{
    return y;
}
