// Texts, headings and button prompts of the port's own screens.
#include "sys/gfx/port_kit.h"

#include "core/input/mapping.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "menus/screen_texts.h"
#include "menus/text_lines.h"
#include "text/cut.h"

#include <algorithm>
#include <cstring>

namespace {

// Text sizes are multiples of this height. Ps_TextWidth and the drawing functions share it and the
// line share below, so change them together or measured and drawn widths part.
constexpr Real kLetterHeight = 27.5_r; // of a text of size 1, in page units
constexpr Real kLineShare = 0.49_r;
constexpr Real kMessageSize = 11.5_r;

struct Prompt {
    i32 position;
    // Only the pointer is kept, so the label has to live until the prompts are drawn.
    const char *label;
};
constexpr i32 kMaxPrompts = 6;
Prompt sPsPrompts[kMaxPrompts];
i32 sPsPromptCount;

// Lengths come in thousandths of the line's size, so the callers divide by 1000.
Real fact(i32 line, TextLineFact which)
{
    return Real(PortQvo_TextInfo(line, which));
}

// x is the left edge, the middle or the right edge, as Ps_Align says: a text 100 wide at 256
// starts at 256, 206 or 156.
Real alignedX(Real x, Real width)
{
    if (Ps_AlignNow() == 2)
        return x - width;
    return Ps_AlignNow() == 1 ? x - width * 0.5_r : x;
}

// A limit of 0 or less means none. A text 300 wide gets 0.8 for a limit of 240. For 150 it stops
// at 0.6 and is still 180 wide, so it runs over.
Real squeeze(Real width, Real maxWidth)
{
    if (maxWidth <= 0.0_r || width <= maxWidth)
        return 1.0_r;
    return std::max(maxWidth / width, kPsNarrowest);
}

Real messageWidth(i32 thousandths, Real size)
{
    return size * (Real(thousandths) / 1000.0_r * kMessageSize) * kPsNarrow * Port_MenuTextNarrow();
}

// The online menus' small print, and everything where a display leaves room to read from afar.
void enlarge(Real *y, Real *sizeX, Real *sizeY)
{
    // y moves up by a share of the old height, so this has to come before the sizes grow. At size
    // 1 the first case adds 5.5 units of height and lifts the text by 2.75, which keeps its middle
    // in place.
    const auto grow = [=](Real part) {
        *y += *sizeY * -27.5_r * part;
        *sizeX *= 1.2_r;
        *sizeY *= 1.2_r;
    };
    if (!gPortMenuMode)
        return;
    if (Port_UpdateMenuScreen() == kPageHub && *sizeY < 0.85_r)
        grow(0.1_r);
    // Can follow the first case, and the text is then 1.44 times as large.
    if (Port_MenusWide() && Port_PageAspectMilli() >= 2000)
        grow(0.08_r);
}

} // namespace

i32 Ps_Len(const char *text)
{
    return static_cast<i32>(std::strlen(text));
}

// `size` is the whole buffer with the closing zero and has to be at least 1. The move also works
// when the text lies in the buffer that is written.
i32 Ps_Copy(char *out, const char *text, i32 size)
{
    const std::string_view fitting = Text_Fit(PortText_Line(text), static_cast<u32>(size - 1));
    std::memmove(out, fitting.data(), fitting.size());
    out[fitting.size()] = 0;
    return static_cast<i32>(fitting.size());
}

// Returns only what was added, not the whole length. With 5 characters in a buffer of 16, up to 10
// more fit before the closing zero.
i32 Ps_Cat(char *out, const char *text, i32 size)
{
    const i32 used = static_cast<i32>(strnlen(out, static_cast<u32>(size - 1)));
    return Ps_Copy(out + used, text, size - used);
}

Real Ps_TextWidth(const char *text, Real size)
{
    const Real part = Real(PortQvo_TextMeasure(text, kLineNormal)) / 1000.0_r;
    return size * (part * kLetterHeight) * kLineShare * kPsNarrow * Port_MenuTextNarrow();
}

// Repeats the enlarging that Ps_TextExOuterXY does, with a y that nobody needs. Squeezing to a
// maximum width is not counted.
Real Ps_DrawnWidth(const char *text, Real size)
{
    Real y = 0.0_r, height = size;
    enlarge(&y, &size, &height);
    return Ps_TextWidth(text, size);
}

// About half a letter height above the baseline: 86.3 for a baseline of 100 at size 1. It is not
// the y that Ps_Text takes, which lies 0.744 of the height above the baseline.
Real Ps_TextTop(Real baseline, Real size)
{
    return baseline + size * -27.5_r * 0.499_r;
}

Real Ps_MsgWidth(const char *text, Real size)
{
    return messageWidth(PortQvo_TextMeasure(text, kLineSmall), size);
}

Real Ps_MsgWidthLiteral(const char *text, Real size)
{
    return messageWidth(PortQvo_TextMeasureLiteral(text, kLineSmall), size);
}

// A line's picture holds the letters in its upper half and their outline in the lower.
Real Ps_Line(i32 line, Real x, Real baseline, const PsLineStyle &style)
{
    const Real unit = style.size / 1000.0_r;
    const Real unitX = unit * style.scaleX * kPsNarrow * Port_MenuTextNarrow();
    // The picture has a margin around the letters. Taking it off puts the first letter at x, not
    // the picture's edge.
    const Real left = x - unitX * fact(line, kLineMargin);
    const Real right = left + unitX * fact(line, kLinePictureWidth);
    const Real top = baseline - unit * fact(line, kLineBaseline);
    const Real height = unit * fact(line, kLinePictureHeight);
    // Both halves are laid over the same box, so letters drawn at the same place fit their
    // outline. Ps_Tint halves the colour because 0x80 is full brightness for a picture.
    if (style.bands == 0)
        Ps_Sprite(line, {left, top, right, top + height}, {0.0_r, 0.5_r, 1.0_r, 1.0_r}, Ps_Tint(style.flat),
                  style.alpha);
    const Real bands(style.bands);
    for (i32 i = 0; i < style.bands; i++) {
        const Real from(i), to(i + 1);
        const PsBox box = {left, top + height * from / bands, right, top + height * to / bands};
        // Each band has the colour of its middle: three bands take it at 1/6, 1/2 and 5/6 of the
        // way from top to bottom.
        const u32 colour = Ps_Mix(style.top, style.bottom, (from + 0.5_r) / bands);
        Ps_Sprite(line, box, {0.0_r, 0.5_r * from / bands, 1.0_r, 0.5_r * to / bands}, Ps_Tint(colour), style.alpha);
    }
    return height;
}

void Ps_TextExOuterXY(Real x, Real y, const char *text, Real sizeX, Real sizeY, Real maxWidth,
                      const PsTextColours &colours, u32 glow, Real glowDistance)
{
    // The diagonal steps are shortened to 0.707, so that all eight copies lie equally far from the
    // text.
    constexpr Real kSlant = 0.707_r;
    static const PsPoint kDirections[8] = {{-1.0_r, 0.0_r},    {1.0_r, 0.0_r},    {0.0_r, -1.0_r},   {0.0_r, 1.0_r},
                                           {-kSlant, -kSlant}, {kSlant, -kSlant}, {-kSlant, kSlant}, {kSlant, kSlant}};
    // Comes before any measuring, since width, squeezing and baseline all depend on the enlarged
    // sizes.
    enlarge(&y, &sizeX, &sizeY);
    if (!*text)
        return;
    const i32 line = PortQvo_TextId(text, kLineNormal);
    if (line < 0)
        return;

    const Real part = fact(line, kLineWidth) / 1000.0_r;
    const Real width = sizeX * (part * kLetterHeight) * kLineShare * kPsNarrow * Port_MenuTextNarrow();
    Real scaleX = squeeze(width, maxWidth);
    // Aligned by the squeezed width, before scaleX takes on another meaning below.
    x = alignedX(x, width * scaleX);
    if (sizeX != sizeY)
        scaleX = sizeX * scaleX / sizeY;

    // The top colour's alpha holds for the glow, the outline and the letters. The top bytes of the
    // other colours have no effect.
    const i32 alpha = static_cast<i32>(colours.top >> 24);
    const Real baseline = y + sizeY * kLetterHeight * 0.744_r;
    PsLineStyle style = {sizeY * kLetterHeight * kLineShare, scaleX, colours.top, colours.bottom, glow, 0, alpha};
    // Drawn from back to front: the glow as eight shifted outlines, then the outline itself, then
    // the letters in three bands.
    if (glowDistance > 0.0_r) {
        for (const PsPoint &d : kDirections)
            Ps_Line(line, x + glowDistance * d.x, baseline + glowDistance * d.y, style);
    }
    style.flat = colours.outline;
    Ps_Line(line, x, baseline, style);
    style.bands = 3;
    Ps_Line(line, x, baseline, style);
}

void Ps_TextExOuter(Real x, Real y, const char *text, Real size, Real maxWidth, const PsTextColours &colours, u32 glow,
                    Real glowDistance)
{
    Ps_TextExOuterXY(x, y, text, size, size, maxWidth, colours, glow, glowDistance);
}

void Ps_TextEx(Real x, Real y, const char *text, Real size, Real maxWidth, const PsTextColours &colours)
{
    Ps_TextExOuter(x, y, text, size, maxWidth, colours, 0, 0.0_r);
}

void Ps_Text(Real x, Real y, const char *text, Real size, Real maxWidth, i32 scheme)
{
    // Alpha is in the top byte and red in the lowest: 0x80FFD8E4 is red 0xE4, green 0xD8 and blue
    // 0xFF at full alpha.
    static constexpr PsTextColours kUsual = {0x80FFFFFF, 0x80FFD8E4, 0x80641440};
    static constexpr PsTextColours kSchemes[] = {
        kUsual,
        {0x80B8ECFF, 0x803094FF, 0x8008245C},
        kUsual,
        {0x80FFFCD0, 0x80FFE070, 0x80502808},
        {0x80D4C8C8, 0x80AC9898, 0x80443030},
        {0x80C0FFD8, 0x8050E860, 0x80104008},
        {0x8007182B, 0x8007182B, 0x80A2EBFF}, // on a lit plate
    };
    // Numbers outside the table get the usual colours.
    const bool known = scheme >= 0 && scheme < static_cast<i32>(std::size(kSchemes));
    Ps_TextEx(x, y, text, size, maxWidth, known ? kSchemes[scheme] : kUsual);
}

void Ps_TextRaw(Real x, Real y, const char *text, Real size, Real maxWidth, i32 scheme)
{
    // The switch is global. Ps_Text looks up and draws its line before it returns, so the switch
    // can go back to 0 right away; it does so whatever it was before.
    PortOnline_Raw(1);
    Ps_Text(x, y, text, size, maxWidth, scheme);
    PortOnline_Raw(0);
}

// A heading's picture is drawn whole and in its own colours, without bands or a separate outline.
// It follows Ps_Align and the maximum width like other texts, but is never enlarged.
void Ps_Heading(Real x, Real y, const char *text, Real size, Real maxWidth, i32 alpha)
{
    const i32 line = PortQvo_TextId(text, kLineHeading);
    if (line < 0)
        return;
    const Real letters = size * kLetterHeight, lineSize = letters * kLineShare, unit = lineSize / 1000.0_r;
    const Real width = lineSize * (fact(line, kLineWidth) / 1000.0_r) * kPsNarrow * Port_MenuTextNarrow();
    const Real scale = squeeze(width, maxWidth);
    const Real unitX = unit * scale * kPsNarrow * Port_MenuTextNarrow();
    const Real left = alignedX(x, width * scale) - unitX * fact(line, kLineMargin);
    const Real top = y + letters * 0.744_r - unit * fact(line, kLineBaseline);
    const PsBox box = {left, top, left + unitX * fact(line, kLinePictureWidth),
                       top + unit * fact(line, kLinePictureHeight)};
    Ps_Sprite(line, box, kPsWhole, 0x7F7F7F, alpha);
}

// x is always the left edge: alignment, enlarging and a maximum width play no part here. The
// outline goes first in the shadow colour, then the letters in a single white band over it.
void Ps_MsgDraw(Real x, Real y, const char *text, Real size, i32 alpha, bool literal)
{
    const i32 line = literal ? PortQvo_TextIdLiteral(text, kLineSmall) : PortQvo_TextId(text, kLineSmall);
    if (line < 0)
        return;
    constexpr u32 kShadow = 0x281410, kWhite = 0xFFFFFFFF;
    const Real baseline = y + size * 18.25_r, lineSize = size * kMessageSize;
    Ps_Line(line, x, baseline, {lineSize, 1.0_r, 0, 0, kShadow, 0, alpha});
    Ps_Line(line, x, baseline, {lineSize, 1.0_r, kWhite, kWhite, 0, 1, alpha});
}

void Ps_Msg(Real x, Real y, const char *text, Real size, i32 alpha)
{
    Ps_MsgDraw(x, y, text, size, alpha, false);
}

void Ps_MsgLiteral(Real x, Real y, const char *text, Real size, i32 alpha)
{
    Ps_MsgDraw(x, y, text, size, alpha, true);
}

// Positions outside 0 to 7 get picture 14, as do 5 and 6 in both tables.
i32 Ps_ButtonPic(i32 position)
{
    constexpr i32 kOther = 14;
    static constexpr i32 kXbox[8] = {33, 35, 36, 17, 34, 14, 14, 37};
    static constexpr i32 kConsole[8] = {14, 15, 16, 17, 18, 14, 14, 19};
    if (position < 0 || position > 7)
        return kOther;
    return (PortInput_XboxGlyphs(0) ? kXbox : kConsole)[position];
}

Real Ps_ButtonW(i32 position, Real height)
{
    return Ps_WidthAt(Ps_ButtonPic(position), height);
}

void Ps_Button(i32 position, Real x, Real y, Real height)
{
    Ps_Icon(Ps_ButtonPic(position), x, y, height, 128);
}

// Drawing doesn't empty the list, so call this before a new set of prompts.
void Ps_PromptsClear()
{
    sPsPromptCount = 0;
}

void Ps_Prompt(i32 position, const char *label)
{
    // A seventh prompt is dropped.
    if (sPsPromptCount < kMaxPrompts)
        sPsPrompts[sPsPromptCount++] = {position, label};
}

void Ps_PromptsDrawIn(Real left, Real right)
{
    constexpr Real kHeight = 19.0_r, kMiddle = 425.0_r, kGap = 16.0_r, kLabelGap = 5.0_r;
    constexpr Real kBaseline = 430.75_r, kAscent = 18.25_r;
    const auto widthOf = [](const Prompt &prompt) {
        // The gap after the label also holds the space between button and label. Of its 16 units 5
        // go there, and 11 are left before the next button or the right end.
        return Ps_ButtonW(prompt.position, kHeight) + Ps_MsgWidth(prompt.label, 1.0_r) + kGap;
    };
    Real width = 0.0_r;
    for (i32 i = 0; i < sPsPromptCount; i++)
        width += widthOf(sPsPrompts[i]);
    // Everything shrinks by the same factor: prompts 500 wide in a room of 446 are drawn at 0.892.
    const Real room = right - left, size = width > room ? room / width : 1.0_r;

    left = right - width * size;
    for (i32 i = 0; i < sPsPromptCount; i++) {
        const Prompt &prompt = sPsPrompts[i];
        const Real button = Ps_ButtonW(prompt.position, kHeight) * size;
        Ps_Button(prompt.position, left + button * 0.5_r, kMiddle, kHeight * size);
        // Ps_MsgDraw adds 18.25 times the size to y. Taking the same off here keeps the baseline
        // at 430.75 at every size.
        Ps_Msg(left + button + kLabelGap * size, kBaseline - kAscent * size, prompt.label, size, 128);
        left += widthOf(prompt) * size;
    }
}

void Ps_PromptsDrawAt(Real right)
{
    constexpr Real kMargin = 24.0_r;
    // Starts from the screen's edge, not the page's, so a wide display has room for longer prompts
    // before they shrink.
    Ps_PromptsDrawIn(Ps_Left() + kMargin, right);
}

void Ps_PromptsDraw()
{
    Ps_PromptsDrawAt(470.0_r);
}
