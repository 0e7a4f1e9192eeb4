// Tags inside game texts: icons of controller buttons, colours, one special glyph.
//
// The style's callbacks lead here, so every text that is drawn knows them. What the tags are called, and which icons
// there are, comes from the disc.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct FontCmd;
struct TexSet;

// One icon; the durations of its frames follow the record, a byte each.
struct FontIconDef {
    u8 record;
    u8 cellSize;
    u8 advance;
    u8 unused;
    u16 frameCount;

    const u8 *durations() const { return reinterpret_cast<const u8 *>(this + 1); }
};
static_assert(sizeof(FontIconDef) == 6);

struct FontIconSeq {
    char16_t codes[4];
    i32 count;
};
static_assert(sizeof(FontIconSeq) == 12);

struct FontIconEntry {
    Ref<FontIconSeq> sequence; // none ends a table
    Ref<FontIconDef> icon;
    Real scale;
};
static_assert(sizeof(FontIconEntry) == 12);

void FontIcon_Init();
void FontIcon_SetPadType(i32 type);
TexSet *FontIcon_GetRes();
const FontIconDef *FontIcon_GetDefs();

void FontIcon_ResetAnim();

// Once a frame. In frames of a single vertical blank the animation runs at half speed.
void FontIcon_Tick(i32 blanks);

// The icons' place in GS memory is used by others between flushes, so each flush sends them again.
void FontIcon_StartFlush();
i32 FontIcon_Begin(i32 base);
void FontIcon_Upload(i32 base);

void FontTag_Handle(u64 **cursor, FontCmd *command, const FontCmd *queued, i32 *penX, i32 *penY,
                    const char16_t **position, i32 iconBase, i32 one);

void FontIcon_PutSprite(u64 **cursor, const FontIconDef *icon, i32 frame, i32 x, i32 y, Real scale, u32 colour,
                        i32 iconBase);

// The entry for the codes at the start of a list: the longest that matches.
const FontIconEntry *FontIcon_Find(const char16_t *codes, i32 type);
i32 FontIcon_GetMaxSize(const char16_t *codes, i32 type);
i32 FontIcon_GetTotalLength(const char16_t *codes, i32 type);
i32 FontIcon_GetAnimLength(const FontIconEntry *entry);
i32 FontIcon_GetFrame(i32 unused, const FontIconDef *icon, i32 period, i32 start);
i32 FontIcon_GetPadTagSize(const char16_t *tag);
bool FontIcon_IsOnScreen(i32 x0, i32 y0, i32 x1, i32 y1);

bool FontTag_Match(const char16_t *text, const char16_t *name, i32 count);

// True when the count was reached before the terminator.
bool FontTag_CopyArg(const char16_t **position, char16_t *out, i32 count, char16_t terminator);
void FontTag_ToAscii(const char16_t *text, char *out, i32 count);

// Landmarks of the battle's text drawing.
