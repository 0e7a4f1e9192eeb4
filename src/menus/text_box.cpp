/*
 * Turns the settings of a text box into a record that draws its text over a clip of an animation.
 * Setup fills the box; attaching reads its flags, takes a default where a flag isn't raised, and
 * hands the clip a callback with the box's own draw record. When the animation is drawn, the
 * callback adds the clip's position and colours to that record and prints it. The record lives
 * inside the box, so the box has to outlive the attachment. Drawing changes the record in place,
 * so a text drawn twice from one attachment would be moved and tinted twice.
 */
#include "menus/text_box.h"

#include "sys/files/archive.h"
#include "sys/flash/timeline.h"
#include "sys/font/font.h"
#include "sys/gfx/frame.h"
#include "text/catalogues/ui_text.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kMostLines = 5;
constexpr TextColour kWhite = {255, 255, 255, 128};
constexpr TextColour kGrey = {32, 32, 32, 64};
constexpr TextRect kScreen = {0, 0, 511, 447};
constexpr u32 kYellow = 0xFFFF0080;

struct Preset {
    i32 align;
    i32 x;
    i32 maxWidth; // 0 for none
    u32 colour;   // 0 for white
};
// TextBox_Init picks a row by the preset's number, and kMessagePreset names row 5, so a row put in
// before the others would renumber them.
constexpr Preset kPresets[] = {
    {kFontLeft, 0, 0, 0},         {kFontRight, 256, 225, 0}, {kFontLeft, 0, 225, 0}, {kFontRight, 256, 212, kYellow},
    {kFontLeft, 0, 212, kYellow}, {kFontLeft, 0, 0, 0},      {kFontLeft, 0, 352, 0},
};
constexpr i32 kMessagePreset = 5;

// Shrinks and never enlarges: a text 300 wide with a limit of 225 gets 0.75, one 150 wide gets 1.
Real fit(i32 size, i32 limit)
{
    return size > limit ? Real(limit) / Real(size) : 1.0_r;
}

// Scales the opacity alone: white's 128 at an alpha of 0.5 becomes 64.
TextColour fade(TextColour colour, Real alpha)
{
    colour.a = static_cast<u8>(i32(alpha * Real(colour.a)));
    return colour;
}

// The sum is clamped after the addition, not the product before it: 200 times 1.5 less 100 gives
// 200, though the product of 300 wouldn't fit in a byte.
u8 transform(u8 value, const FlashCxform &colour, i32 component)
{
    return static_cast<u8>(std::clamp(i32(Real(value) * colour.multiply[component]) + colour.add[component], 0, 255));
}

void transform(TextColour *colour, const FlashCxform &by)
{
    *colour = {transform(colour->r, by, 0), transform(colour->g, by, 1), transform(colour->b, by, 2),
               transform(colour->a, by, 3)};
}

void print(const TextBoxDraw &draw)
{
    // The style is saved around the settings, so that they end with this text.
    Font_PushStyle();
    Font_SetAlign(draw.align);
    Font_SetScaleXY(draw.scaleX, draw.scaleY);
    Font_SetColorRGBA(draw.colour.r, draw.colour.g, draw.colour.b, draw.colour.a);
    Font_SetShadowMode(2);
    Font_SetShadowOffset(1, 2);
    Font_SetShadowColorRGBA(draw.shadow.r, draw.shadow.g, draw.shadow.b, draw.shadow.a);
    Font_SetClip(draw.clip.left, draw.clip.top, draw.clip.right, draw.clip.bottom);
    Font_SetSpacing(draw.spacing, draw.lineSpacing);
    Font_PrintAt(draw.x, draw.y, draw.text);
    Font_PopStyle();
}

} // namespace

void TextBox_Init(TextBox *box, const TextTable *table, i32 preset)
{
    // Preset 0 and numbers outside the table take row 0, so the index stays in range.
    const bool known = 0 < preset && preset < static_cast<i32>(std::size(kPresets));
    const Preset &chosen = kPresets[known ? preset : 0];
    *box = {};
    box->table = table;
    box->draw.align = chosen.align;
    box->x = chosen.x;
    // A width of 0 must not reach the setter: it would raise the flag and scale the text down to
    // nothing.
    if (chosen.maxWidth)
        TextBox_SetMaxWidth(box, chosen.maxWidth);
    if (chosen.colour)
        TextBox_SetColor(box, chosen.colour);
    // Messages wait for a later flush. They also move down by their number of lines, 32 for one
    // line, 20 for two, 10 for three, so that short ones don't stick to the top.
    if (preset == kMessagePreset) {
        TextBox_SetDeferred(box, 1);
        TextBox_SetLineOffsets(box, 32, 20, 10, 0, 0);
    }
}

void TextBox_SetAlign(TextBox *box, i32 align)
{
    box->draw.align = align;
}

void TextBox_SetPos(TextBox *box, i32 x, i32 y)
{
    box->x = x;
    box->y = y;
}

void TextBox_SetColor(TextBox *box, u32 rgba)
{
    box->flags |= TextBox::kColour;
    // The bytes are taken from the top down: 0xFFFF0080 becomes red 255, green 255, blue 0, alpha
    // 128.
    box->colour = {static_cast<u8>(rgba >> 24), static_cast<u8>(rgba >> 16), static_cast<u8>(rgba >> 8),
                   static_cast<u8>(rgba)};
}

void TextBox_SetDeferred(TextBox *box, i32 deferred)
{
    box->draw.deferred = deferred;
}

// The two horizontal edges come first here, while TextRect holds left, top, right, bottom.
void TextBox_SetRect(TextBox *box, i32 left, i32 right, i32 top, i32 bottom)
{
    box->flags |= TextBox::kClip;
    box->clip = {left, top, right, bottom};
}

void TextBox_SetMaxWidth(TextBox *box, i32 width)
{
    box->flags |= TextBox::kMaxWidth;
    box->maxWidth = width;
}

void TextBox_SetMaxSize(TextBox *box, i32 width, i32 height)
{
    TextBox_SetMaxWidth(box, width);
    box->flags |= TextBox::kMaxHeight;
    box->maxHeight = height;
}

void TextBox_SetLineOffsets(TextBox *box, i32 one, i32 two, i32 three, i32 four, i32 five)
{
    const i32 offsets[kMostLines] = {one, two, three, four, five};
    box->flags |= TextBox::kLineOffsets;
    std::copy_n(offsets, kMostLines, box->lineOffsets);
}

void TextBox_SetSpacing(TextBox *box, i32 characters, i32 lines)
{
    box->flags |= TextBox::kSpacing;
    box->spacing = characters;
    box->lineSpacing = lines;
}

const char16_t *TextTable_GetLine(const TextTable *table, i32 line)
{
    return Archive_GetEntry<const char16_t>(table, line + 1);
}

void TextBox_AttachLine(FlashPlayer *player, const FlashClipRef *clip, i32 dx, i32 dy, i32 line, TextBox *box)
{
    const char16_t *text = nullptr;
    // With a negative line or clip index the text stays null, which TextBox_AttachString takes as
    // an order to detach.
    if (line >= 0 && clip->index >= 0)
        text = UiText_TranslateLine(box->table, line, TextTable_GetLine(box->table, line));
    TextBox_AttachString(player, clip, dx, dy, text, box);
}

void TextBox_AttachString(FlashPlayer *player, const FlashClipRef *clip, i32 dx, i32 dy, const char16_t *text,
                          TextBox *box)
{
    if (!text || clip->index < 0) {
        // Clearing the callback keeps the text of an earlier frame from being drawn on.
        Flash_ClipSetDrawOver(player, clip, nullptr, nullptr);
        return;
    }
    const u32 flags = box->flags;
    TextBoxDraw &draw = box->draw;
    draw.text = text;
    draw.scaleX = flags & TextBox::kMaxWidth ? fit(Font_GetWidth(text), box->maxWidth) : 1.0_r;
    draw.scaleY = flags & TextBox::kMaxHeight ? fit(Font_GetHeight(text), box->maxHeight) : 1.0_r;

    const i32 lines = Font_CountLines(text);
    // The offsets cover one to five lines, so three lines use lineOffsets[2]. Other counts get no
    // offset, which also keeps the index inside the array.
    const bool offset = flags & TextBox::kLineOffsets && 1 <= lines && lines <= kMostLines;
    draw.x = dx + box->x;
    draw.y = dy + (offset ? box->lineOffsets[lines - 1] : 0) + box->y;

    // The clip's alpha goes into both colours now; the colour transform in TextBox_DrawClip comes
    // on top of it.
    const Real alpha = Flash_ClipGetAlpha(player, clip);
    draw.colour = fade(flags & TextBox::kColour ? box->colour : kWhite, alpha);
    draw.shadow = fade(flags & TextBox::kShadow ? box->shadow : kGrey, alpha);
    draw.clip = flags & TextBox::kClip ? box->clip : kScreen;
    draw.spacing = flags & TextBox::kSpacing ? box->spacing : 0;
    draw.lineSpacing = flags & TextBox::kSpacing ? box->lineSpacing : 0;
    Flash_ClipSetDrawOver(player, clip, TextBox_DrawClip, &draw);
}

void TextBox_DrawClip(void *argument, FlashDrawState *clip)
{
    auto *draw = static_cast<TextBoxDraw *>(argument);
    if (clip) {
        // Of the clip's matrix the translation alone counts: the text follows the clip's movement
        // but not its scale or rotation.
        draw->x = i32(Real(draw->x) + clip->matrix.tx);
        draw->y = i32(Real(draw->y) + clip->matrix.ty);
        transform(&draw->colour, clip->colour);
        transform(&draw->shadow, clip->colour);
    }
    // A text that has faded out completely is neither printed nor flushed.
    if (draw->colour.a == 0)
        return;
    print(*draw);
    if (draw->deferred)
        return;
    Font_FlushAll();
    Gfx_AddDefaultEnv();
}
