// The caption of the fighter selects: a costume's number, its name and how many there are.
#pragma once

#include "core/real.h"
#include "platform/types.h"
#include "sys/flash/clip.h"

struct TextBox;

constexpr i32 kCostumeNameSize = 128;

struct CostumeCaption {
    u32 key; // the text box that asked for it
    u32 stamp;
    i32 number;
    i32 count;
    char name[kCostumeNameSize];
};

// The name must lie in the box's text table; others get a numbered name.
void KlxCostume_AttachCaption(FlashPlayer *player, const FlashClipRef *clip, i32 number, i32 count,
                              const char16_t *name, const TextBox *box);
void KlxCostume_DrawCaption(void *caption, FlashDrawState *clip);

// Centred at x, from the top colour to the bottom one.
void KlxCostume_Line(const char *text, Real x, Real y, Real size, Real maxWidth, u32 top, u32 bottom, i32 alpha);
void KlxCostume_FixArrows(FlashPlayer *player);
