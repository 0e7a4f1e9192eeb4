// The 2D kit of the port's own screens: pictures of the online menus' atlas, plates, quads, texts and button prompts.
//
// Places are on a page of 512 x 448 that keeps 4:3 on every display. Colours have red in the low byte; alpha 128 is
// full. Everything is drawn at once.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct PsPoint {
    Real x, y;
};

// Two corners, on the page, on the screen or as fractions of a picture.
struct PsBox {
    Real x0, y0, x1, y1;
};

constexpr u32 kPsNeutral = 0x808080;
constexpr PsBox kPsWhole = {0.0_r, 0.0_r, 1.0_r, 1.0_r};

// A page's units are narrower than they are tall.
constexpr Real kPsNarrow = 0.857_r;

void Ps_PageSet();
void Ps_SetShift(Real shift);
void Ps_Align(i32 align); // 0 left, 1 centre, 2 right
i32 Ps_AlignNow();
Real Ps_X(Real x);
Real Ps_Y(Real y);
Real Ps_Left();
u32 Ps_Uv(Real fraction);

void Ps_SpriteScreenFiltered(i32 picture, const PsBox &screen, const PsBox &uv, u32 colour, i32 alpha, bool filter);
void Ps_SpriteScreen(i32 picture, const PsBox &screen, const PsBox &uv, u32 colour, i32 alpha);
void Ps_Sprite(i32 picture, const PsBox &page, const PsBox &uv, u32 colour, i32 alpha);
Real Ps_PicW(i32 picture);
Real Ps_PicH(i32 picture);
Real Ps_WidthAt(i32 picture, Real height); // on the page
void Ps_Stand(i32 picture, Real x, Real y, Real height, i32 alpha);
void Ps_Icon(i32 picture, Real x, Real y, Real height, i32 alpha);
void Ps_Pill(i32 picture, const PsBox &box, i32 alpha);
void Ps_Panel(i32 picture, const PsBox &box, i32 alpha);
void Ps_ScreenQuad(const PsPoint corners[4], const u32 colours[4]);
void Ps_Quad(const PsPoint corners[4], const u32 colours[4]);
void Ps_Rect(const PsBox &box, u32 top, u32 bottom);
void Ps_Disc(Real x, Real y, Real radius, u32 centre, u32 edge);

// Copies and appends the translation of a text. Return the characters written.
i32 Ps_Copy(char *out, const char *text, i32 size);
i32 Ps_Cat(char *out, const char *text, i32 size);
i32 Ps_Len(const char *text);

// A text that is too wide is squeezed, but not beyond reading.
constexpr Real kPsNarrowest = 0.6_r;

Real Ps_TextWidth(const char *text, Real size);
Real Ps_DrawnWidth(const char *text, Real size); // by Ps_Text, which enlarges some texts
Real Ps_TextTop(Real baseline, Real size);
Real Ps_MsgWidth(const char *text, Real size);
Real Ps_MsgWidthLiteral(const char *text, Real size);

struct PsTextColours {
    u32 top, bottom, outline;
};

// bands 0 draws the line's outline in the flat colour, others its letters from the top colour to the bottom one.
struct PsLineStyle {
    Real size, scaleX;
    u32 top, bottom, flat;
    i32 bands;
    i32 alpha;
};
Real Ps_Line(i32 line, Real x, Real baseline, const PsLineStyle &style);

void Ps_TextExOuterXY(Real x, Real y, const char *text, Real sizeX, Real sizeY, Real maxWidth,
                      const PsTextColours &colours, u32 glow, Real glowDistance);
void Ps_TextExOuter(Real x, Real y, const char *text, Real size, Real maxWidth, const PsTextColours &colours, u32 glow,
                    Real glowDistance);
void Ps_TextEx(Real x, Real y, const char *text, Real size, Real maxWidth, const PsTextColours &colours);
void Ps_Text(Real x, Real y, const char *text, Real size, Real maxWidth, i32 scheme);
void Ps_TextRaw(Real x, Real y, const char *text, Real size, Real maxWidth, i32 scheme);
void Ps_Heading(Real x, Real y, const char *text, Real size, Real maxWidth, i32 alpha);
void Ps_MsgDraw(Real x, Real y, const char *text, Real size, i32 alpha, bool literal);
void Ps_Msg(Real x, Real y, const char *text, Real size, i32 alpha);
void Ps_MsgLiteral(Real x, Real y, const char *text, Real size, i32 alpha);

// Controller buttons by their position.
i32 Ps_ButtonPic(i32 position);
Real Ps_ButtonW(i32 position, Real height);
void Ps_Button(i32 position, Real x, Real y, Real height);

// Up to six prompts in a bar at the bottom. They end at the right and get smaller where they don't fit.
void Ps_PromptsClear();
void Ps_Prompt(i32 position, const char *label);
void Ps_PromptsDrawIn(Real left, Real right);
void Ps_PromptsDrawAt(Real right);
void Ps_PromptsDraw();

constexpr u32 Ps_Rgba(i32 r, i32 g, i32 b, i32 a)
{
    return static_cast<u32>(r | g << 8 | b << 16 | a << 24);
}
constexpr u32 Ps_Tint(u32 colour)
{
    return colour >> 1 & 0x7F7F7F;
}
u32 Ps_Mix(u32 from, u32 to, Real part);

// The first pad moves a cursor through `count` entries; 1 when it did.
i32 Ps_Move(i32 *cursor, i32 count);
i32 Ps_Down(); // 1 down, -1 up
i32 Ps_Side(); // 1 right, -1 left
constexpr i32 Ps_Wrap(i32 value, i32 low, i32 high)
{
    return value < low ? high : value > high ? low : value;
}
