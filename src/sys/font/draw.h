// Drawing queued texts: one packet of sprites for the whole queue, a new one only where the menu part changes.
#pragma once

#include "platform/types.h"

struct FontCmd;

void Font_DrawCommands(FontCmd *commands, i32 first, i32 end);

// Draws one character at a place; returns how far it moves the pen.
i32 Font_DrawGlyph(u64 **cursor, const FontCmd *command, i32 x, i32 y, u32 code);
i32 Font_DrawCharNow(u64 **cursor, const FontCmd *command, i32 x, i32 y, u32 code);

// Whether the GS can address a rectangle of screen pixels.
bool Font_IsInGsRange(i32 left, i32 top, i32 right, i32 bottom);

// The digit of a number command, from the most significant, as a character.
u32 Font_DigitAt(const FontCmd *command, i32 index);
i32 Font_LineStep(const FontCmd *command);

// The menu part that was in force when the command was queued.
i32 Font_CmdPart(i32 index);
