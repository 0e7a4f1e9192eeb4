// Text in the game's own fonts: queued anywhere during a frame, drawn when the owner of the frame flushes the queue.
//
// Texts are 16-bit strings, or 8-bit ones for the Ascii calls; codes 10 and 13 break lines. Places are pixels of the
// 512 x 448 screen.
#pragma once

#include "core/real.h"
#include "platform/types.h"
#include "sys/font/style.h"

struct FontFile;

struct FontCursor {
    i32 homeX, homeY;
    i32 x, y;
};

enum FontCmdKind : u32 {
    kFontText = 0,
    kFontAscii = 1,
    kFontChar = 2,
    kFontAsciiChar = 3,
    kFontNumber = 4,
};

struct FontCmd {
    u32 kind;
    u32 text; // the string's address, the character or the number
    i16 x, y;
    i16 lineX; // where following lines begin
    i16 digits;
    Real scaleX, scaleY;
    u16 spacing, lineSpacing;
    u32 colour, colour2;
    i32 shadowMode;
    u32 shadowColour;
    u16 shadowX, shadowY;
    FontClip clip;
    u32 userFlags;
    i32 align;
    u32 flags;
    Ref<FontBeginCallback> begin;
    Ref<FontTagCallback> tag;
    i32 iconBase;
    Ref<void> tagArgument;
};
static_assert(sizeof(FontCmd) == 84);

void Font_Init(i32 unused);
void Font_InitEx(FontFile *font, i32 commands);
void Font_Term();
void Font_SetFont(i32 slot, FontFile *font);
void Font_SetEnabled(i32 on);
i32 Font_IsEnabled();

void Font_Print(const char16_t *text);
void Font_PrintAt(i32 x, i32 y, const char16_t *text);
void Font_PrintAscii(const char *text);
void Font_PrintAsciiAt(i32 x, i32 y, const char *text);
void Font_PutChar(u32 code);
void Font_PutCharAt(i32 x, i32 y, u32 code);
void Font_PutAsciiChar(u32 code);
void Font_PutAsciiCharAt(i32 x, i32 y, u32 code);

// As many digits as the number has when 0 are asked for.
void Font_PrintNum(i32 number, i32 digits);
void Font_PrintNumAt(i32 x, i32 y, i32 number, i32 digits);

void Font_AddCmd(u32 text, i32 digits, u32 kind);
void Font_AddCmdAt(i32 x, i32 y, u32 text, i32 digits, u32 kind);
FontCmd *Font_NewCmd(u32 text, i32 digits, i32 x, i32 y, i32 lineX, u32 kind);

// Never null: what does not fit goes to a command that is not drawn.
FontCmd *Font_AllocCmd();

void Font_Flush(i32 first);
void Font_FlushAll();
i32 Font_GetCmdCount();
void Font_SetCmdCount(i32 count);

void Font_SetHome(i32 x, i32 y);
void Font_GetHome(i32 *x, i32 *y);
void Font_SetCursor(i32 x, i32 y);
void Font_GetCursor(i32 *x, i32 *y);
void Font_SetCursorState(const FontCursor *cursor);
void Font_Home();
void Font_NewLine();
void Font_PushCursor();
void Font_PopCursor();

i32 Font_GetWidth(const char16_t *text);
i32 Font_GetWidthAscii(const char *text);
i32 Font_MeasureWidthEx(u32 text, u32 kind, Real factor);

// The largest factor, in steps of 0.01, at which the text is narrower than the limit.
Real Font_FitScale(const char16_t *text, i32 limit);
i32 Font_GetHeight(const char16_t *text);
i32 Font_GetHeightAscii(const char *text);
i32 Font_CountLines(const char16_t *text);
i32 Font_CountLinesAscii(const char *text);
i32 Font_CountLinesEx(u32 text, u32 kind);
i32 Font_GetLineHeight();
i32 Font_GetGlyphHeight();
i32 Font_CountDigits(i32 number);
i32 Font_Pow10(i32 n);
