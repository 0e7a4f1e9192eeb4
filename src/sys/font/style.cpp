/*
 * Holds the one current style, gFontStyle. The setters change it field by field, and Font_NewCmd
 * copies it into each queued command, so a change affects only later texts. Push and pop save it
 * whole, callbacks included.
 */
#include "sys/font/style.h"

#include "sys/font/stack.h"

FontStyle gFontStyle;

static FontStack<FontStyle> gFontStyleStack;

void FontStyle_Init()
{
    // On the GS, 0x80 in a colour channel leaves the texture's brightness unchanged.
    constexpr u32 kNeutral = 0x80808080;
    // This also clears both callbacks, so they must be set after the font is started.
    gFontStyle = {};
    gFontStyle.scaleX = gFontStyle.scaleY = gFontStyle.scale = 1.0_r;
    gFontStyle.colour = 0x80FFFFFF;
    gFontStyle.colour2 = kNeutral;
    gFontStyle.shadowColour = kNeutral;
    gFontStyle.shadowX = 1;
    gFontStyle.shadowY = 2;
    gFontStyle.clip = {0, 0, 511, 447};
    gFontStyleStack.init();
}

void FontStyle_Term()
{
    gFontStyleStack.term();
}

void Font_SetStyle(const FontStyle *style)
{
    gFontStyle = *style;
}

const FontStyle *Font_GetStyle()
{
    return &gFontStyle;
}

void Font_PushStyle()
{
    gFontStyleStack.push(gFontStyle);
}

void Font_PopStyle()
{
    gFontStyleStack.pop(&gFontStyle);
}

void Font_SetScale(Real scale)
{
    gFontStyle.scale = scale;
}

void Font_SetScaleXY(Real x, Real y)
{
    gFontStyle.scaleX = x;
    gFontStyle.scaleY = y;
}

void Font_SetColor(u32 colour)
{
    gFontStyle.colour = colour;
}

// The components are packed without masking, so each must lie from 0 to 255 or it spills into its
// neighbours. 255, 0, 0, 128 gives 0x800000FF.
void Font_SetColorRGBA(i32 r, i32 g, i32 b, i32 a)
{
    gFontStyle.colour = Font_PackColour(r, g, b, a);
}

void Font_SetColor2RGBA(i32 r, i32 g, i32 b, i32 a)
{
    gFontStyle.colour2 = Font_PackColour(r, g, b, a);
}

void Font_SetSpacing(i32 characters, i32 lines)
{
    gFontStyle.spacing = characters;
    gFontStyle.lineSpacing = lines;
}

void Font_SetAlign(i32 align)
{
    gFontStyle.align = align;
}

void Font_SetFlags(u32 flags)
{
    gFontStyle.flags = flags;
}

void Font_SetShadowMode(i32 mode)
{
    gFontStyle.shadowMode = mode;
}

void Font_SetShadowColor(u32 colour)
{
    gFontStyle.shadowColour = colour;
}

void Font_SetShadowColorRGBA(i32 r, i32 g, i32 b, i32 a)
{
    gFontStyle.shadowColour = Font_PackColour(r, g, b, a);
}

void Font_SetShadowOffset(i32 dx, i32 dy)
{
    gFontStyle.shadowX = static_cast<u16>(dx);
    gFontStyle.shadowY = static_cast<u16>(dy);
}

void Font_SetClip(i32 x0, i32 y0, i32 x1, i32 y1)
{
    gFontStyle.clip = {static_cast<u16>(x0), static_cast<u16>(y0), static_cast<u16>(x1), static_cast<u16>(y1)};
}

void Font_SetBeginCallback(FontBeginCallback *callback)
{
    gFontStyle.begin = callback;
}

void Font_SetTagCallback(FontTagCallback *callback, void *argument)
{
    gFontStyle.tag = callback;
    // Only the pointer is kept, so what it points to must outlive the commands queued with it.
    gFontStyle.tagArgument = argument;
}

void Font_ChangeUserFlags(u32 keep, u32 set)
{
    // The first argument is a mask: flags 6 with keep 4 and set 1 become 5, and keep 0 replaces
    // them all.
    gFontStyle.userFlags = (gFontStyle.userFlags & keep) | set;
}
