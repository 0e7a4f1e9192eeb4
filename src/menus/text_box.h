// Text boxes: texts that stand in the place of a clip of a menu's animation, and move and fade with it.
//
// Screens attach their boxes in every frame, before they draw the animation.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/clip.h"

// Texts of a menu archive: a count, then the offset of each.
struct TextTable;

struct TextColour {
    u8 r, g, b, a; // a = 128 is opaque
};

struct TextRect {
    i32 left, top, right, bottom;
};

// What the clip's callback draws. Attaching fills it; drawing changes it.
struct TextBoxDraw {
    i32 align;
    Ref<const char16_t> text;
    i32 x, y;
    Real scaleX, scaleY;
    TextColour colour;
    TextColour shadow;
    TextRect clip;
    i32 deferred; // the text waits for the screen's Font_FlushAll
    i32 spacing, lineSpacing;
};

struct TextBox {
    static constexpr u32 kClip = 0x01;
    static constexpr u32 kColour = 0x02;
    static constexpr u32 kShadow = 0x04;
    static constexpr u32 kMaxWidth = 0x08;
    static constexpr u32 kMaxHeight = 0x10;
    static constexpr u32 kLineOffsets = 0x20;
    static constexpr u32 kSpacing = 0x40;

    u32 flags;
    Ref<const TextTable> table;
    i32 x, y;
    i32 lineOffsets[5]; // for a text of one to five lines
    i32 maxWidth, maxHeight;
    TextColour colour;
    TextColour shadow;
    TextRect clip;
    i32 spacing, lineSpacing;
    TextBoxDraw draw;
};

void TextBox_Init(TextBox *box, const TextTable *table, i32 preset);
void TextBox_SetAlign(TextBox *box, i32 align);
void TextBox_SetPos(TextBox *box, i32 x, i32 y);
void TextBox_SetColor(TextBox *box, u32 rgba); // red in the top byte
void TextBox_SetDeferred(TextBox *box, i32 deferred);
void TextBox_SetRect(TextBox *box, i32 left, i32 right, i32 top, i32 bottom);
void TextBox_SetMaxWidth(TextBox *box, i32 width);
void TextBox_SetMaxSize(TextBox *box, i32 width, i32 height);
void TextBox_SetLineOffsets(TextBox *box, i32 one, i32 two, i32 three, i32 four, i32 five);
void TextBox_SetSpacing(TextBox *box, i32 characters, i32 lines);

// A negative line takes the text off the clip.
void TextBox_AttachLine(FlashPlayer *player, const FlashClipRef *clip, i32 dx, i32 dy, i32 line, TextBox *box);
void TextBox_AttachString(FlashPlayer *player, const FlashClipRef *clip, i32 dx, i32 dy, const char16_t *text,
                          TextBox *box);

// The clip's callback, with a TextBoxDraw. Without a clip the text stands where the box says.
void TextBox_DrawClip(void *draw, FlashDrawState *clip);

const char16_t *TextTable_GetLine(const TextTable *table, i32 line);
