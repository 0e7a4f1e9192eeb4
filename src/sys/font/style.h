// The text style: how everything that is queued from now on looks. Saved and restored whole.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct FontCmd;

// Edges x1 and y1 lie outside.
struct FontClip {
    u16 x0, y0, x1, y1;
};

// Gets a base in GS memory before a flush draws and returns how many blocks it has used there.
using FontBeginCallback = i32(i32 base);

// Called before each character of a 16-bit text. It may draw at the pen, move it, and move the text position past a
// tag. `queued` is the command as it was before its drawing began.
using FontTagCallback = void(u64 **cursor, FontCmd *command, const FontCmd *queued, i32 *penX, i32 *penY,
                             const char16_t **position, i32 iconBase, i32 one);

struct FontStyle {
    static constexpr u32 kFirstLineOnly = 1;

    Real scaleX, scaleY;
    Real scale;
    u32 colour; // red in the lowest byte; alpha 0x80 is full
    u32 colour2;
    i32 spacing;
    i32 lineSpacing;
    i32 align;
    u32 flags;
    i32 shadowMode;
    u32 shadowColour;
    u16 shadowX, shadowY;
    FontClip clip;
    u32 userFlags;
    Ref<FontBeginCallback> begin;
    Ref<FontTagCallback> tag;
    Ref<void> tagArgument;
};
static_assert(sizeof(FontStyle) == 18 * 4);

constexpr i32 kFontLeft = 0, kFontCentre = 1, kFontRight = 2;

extern FontStyle gFontStyle;

constexpr u32 Font_PackColour(i32 r, i32 g, i32 b, i32 a)
{
    return static_cast<u32>(r | g << 8 | b << 16 | a << 24);
}

void Font_SetStyle(const FontStyle *style);
const FontStyle *Font_GetStyle();
void Font_PushStyle();
void Font_PopStyle();

void Font_SetScale(Real scale);
void Font_SetScaleXY(Real x, Real y);
void Font_SetColor(u32 colour);
void Font_SetColorRGBA(i32 r, i32 g, i32 b, i32 a);
void Font_SetColor2RGBA(i32 r, i32 g, i32 b, i32 a);
void Font_SetSpacing(i32 characters, i32 lines);
void Font_SetAlign(i32 align);
void Font_SetFlags(u32 flags);
void Font_SetShadowMode(i32 mode);
void Font_SetShadowColor(u32 colour);
void Font_SetShadowColorRGBA(i32 r, i32 g, i32 b, i32 a);
void Font_SetShadowOffset(i32 dx, i32 dy);
void Font_SetClip(i32 x0, i32 y0, i32 x1, i32 y1);
void Font_SetBeginCallback(FontBeginCallback *callback);
void Font_SetTagCallback(FontTagCallback *callback, void *argument);
void Font_ChangeUserFlags(u32 keep, u32 set);

inline Real Font_GetScale()
{
    return gFontStyle.scale;
}
inline void Font_GetScaleXY(Real *x, Real *y)
{
    *x = gFontStyle.scaleX;
    *y = gFontStyle.scaleY;
}
inline u32 Font_GetColor()
{
    return gFontStyle.colour;
}
inline void Font_GetSpacing(i32 *characters, i32 *lines)
{
    *characters = gFontStyle.spacing;
    *lines = gFontStyle.lineSpacing;
}
inline i32 Font_GetAlign()
{
    return gFontStyle.align;
}
inline u32 Font_GetFlags()
{
    return gFontStyle.flags;
}
inline i32 Font_GetShadowMode()
{
    return gFontStyle.shadowMode;
}
inline u32 Font_GetShadowColor()
{
    return gFontStyle.shadowColour;
}
inline void Font_GetShadowOffset(i32 *dx, i32 *dy)
{
    *dx = gFontStyle.shadowX;
    *dy = gFontStyle.shadowY;
}
inline FontClip Font_GetClip()
{
    return gFontStyle.clip;
}
inline u32 Font_GetUserFlags()
{
    return gFontStyle.userFlags;
}

// Belongs to Font_Init and Font_Term.
void FontStyle_Init();
void FontStyle_Term();
