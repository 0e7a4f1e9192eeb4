/*
 * Collects print calls as commands and draws them together at a flush. Each call freezes the
 * current style and a position in a FontCmd; calls without a position use the cursor and move it
 * past the text, so that the next one continues there. Font_Flush hands the commands to
 * Font_DrawCommands, drops them and sends the cursor home. Font_InitEx must come first, as it
 * creates the queue. A command keeps only the address of a string, which has to stay unchanged
 * until the flush.
 */
#include "sys/font/font.h"

#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/font/draw.h"
#include "sys/font/glyph.h"
#include "sys/font/stack.h"
#include "text/catalogues/ui_text.h"
#include "ui/accessibility.h"

#include <algorithm>

namespace {

constexpr i32 kCapacity = 120;

Ref<FontCmd> gFontCmds;
i32 gFontCmdCount;
i32 gFontCmdMax;
i8 sFontPart[kCapacity]; // the menu part in force when the command was queued
// Taken by commands that no longer fit. Callers can fill it as usual, and it is not drawn.
FontCmd sUndrawnCmd;

FontCursor gFontCursor;
FontStack<FontCursor> gFontCursorStack;
i32 gFontReady;
i32 gFontEnabled;

FontFile *bootFont(i32 entry)
{
    return Pack_Find<FontFile>(gCommonRes->bootFile, entry);
}

u32 translated(const char16_t *text)
{
    return Ref(UiText_TranslateString(text)).address();
}

// These parts of a wide menu are read from afar: their texts grow where there is room.
bool isReadablePart(i32 part)
{
    return part == kPartFooterOff || part == kPartFooterOn;
}

// Enlarged footer texts are recorded at the left edge, full-screen and top-band ones in the
// middle. Other parts stay as they are.
i8 recordedPart(i32 part)
{
    if (isReadablePart(part))
        return kPartLeftEdge;
    return static_cast<i8>(part == kPartFullScreen || part == kPartTopBand ? kPartMiddle : part);
}

void enlargeForWideMenu(FontCmd *command)
{
    const Real scale = Port_MenuReadableScale();
    command->scaleX *= scale;
    command->scaleY *= scale;
    // The page aspect is in thousandths, and 4:3 corresponds to 512 units: 1778 gives 682.
    if (scale > 1.0_r)
        command->clip.x1 = static_cast<u16>(i32(Real(Port_PageAspectMilli()) * 512.0_r / 1333.3333_r));
}

// Moves the cursor past a character. False when the command ends with it.
bool advanceChar(const FontCmd *command, u32 code)
{
    if (!Font_IsNewline(code)) {
        gFontCursor.x += code ? Font_MeasureChar(command, code) : 0;
        return code != 0;
    }
    gFontCursor.x = gFontCursor.homeX;
    gFontCursor.y += Font_LineStep(command);
    // Even when the command stops here, the cursor has already gone to the next line.
    return !(command->flags & FontStyle::kFirstLineOnly);
}

// Windows write their texts also while they are closed and wait beside the picture.
bool isBesidePicture(const FontCmd &command)
{
    const FontClip &clip = command.clip;
    if (command.y >= clip.y1)
        return true;
    if (command.y < clip.y0 &&
        command.y + Font_CountLinesEx(command.text, command.kind) * Font_LineStep(&command) <= clip.y0)
        return true;
    // A start inside the clip counts as visible at once; only otherwise is the text measured. With
    // x 520, right alignment and width 100 the text begins at 420 and still shows before an edge
    // at 511.
    if (clip.x0 <= command.x && command.x < clip.x1)
        return false;
    const i32 width = Font_MeasureWidthEx(command.text, command.kind, 1.0_r);
    const i32 left = command.x - width * command.align / 2;
    return left + width <= clip.x0 || left >= clip.x1;
}

// To where the next character would stand.
void advanceCursor(const FontCmd *command)
{
    if (command->kind == kFontNumber) {
        for (i32 i = 0; i < command->digits; i++)
            advanceChar(command, Font_DigitAt(command, i));
    } else if (command->kind >= kFontChar) {
        // Here text holds the character code itself, not an address.
        advanceChar(command, command->text);
    } else {
        u32 at = command->text;
        while (advanceChar(command, Font_ReadChar(command->kind, at)))
            at += Font_CharSize(command->kind);
    }
}

} // namespace

void Font_Init(i32)
{
    Font_InitEx(nullptr, kCapacity);
}

void Font_InitEx(FontFile *font, i32 commands)
{
    gFontReady = gFontEnabled = 1;
    gFontCursor = {16, 16, 16, 16};
    FontStyle_Init();
    gFontSlots = Heap_New<FontSlot>(kFontSlots);
    gFontCursorStack.init();
    // sFontPart has a fixed size, so a larger request is cut to 120.
    gFontCmdMax = std::min(commands, kCapacity);
    gFontCmds = Heap_New<FontCmd>(static_cast<u32>(gFontCmdMax));
    gFontCmdCount = 0;
    Font_SetFont(0, font ? font : bootFont(1));
    Font_SetFont(1, bootFont(2));
}

void Font_Term()
{
    Heap_Free(gFontSlots);
    Heap_Free(gFontCmds);
    gFontCursorStack.term();
    FontStyle_Term();
    gFontReady = gFontEnabled = 0;
}

void Font_SetEnabled(i32 on)
{
    // Before Font_InitEx and after Font_Term the font cannot be switched on.
    if (gFontReady)
        gFontEnabled = on;
}

i32 Font_IsEnabled()
{
    return gFontEnabled;
}

FontCmd *Font_AllocCmd()
{
    if (gFontCmdCount >= gFontCmdMax)
        return &sUndrawnCmd;
    sFontPart[gFontCmdCount] = recordedPart(Port_MenuPartNow());
    return gFontCmds + gFontCmdCount++;
}

i32 Font_CmdPart(i32 index)
{
    return sFontPart[index];
}

FontCmd *Font_NewCmd(u32 text, i32 digits, i32 x, i32 y, i32 lineX, u32 kind)
{
    const FontStyle &style = gFontStyle;
    FontCmd *command = Font_AllocCmd();
    *command = {
        .kind = kind,
        .text = text,
        .x = static_cast<i16>(x),
        .y = static_cast<i16>(y),
        .lineX = static_cast<i16>(lineX),
        .digits = static_cast<i16>(digits),
        .scaleX = style.scaleX * style.scale,
        .scaleY = style.scaleY * style.scale,
        .spacing = static_cast<u16>(style.spacing),
        .lineSpacing = static_cast<u16>(style.lineSpacing),
        .colour = style.colour,
        .colour2 = style.colour2,
        .shadowMode = style.shadowMode,
        .shadowColour = style.shadowColour,
        .shadowX = style.shadowX,
        .shadowY = style.shadowY,
        .clip = style.clip,
        .userFlags = style.userFlags,
        .align = style.align,
        .flags = style.flags,
        .begin = style.begin,
        .tag = style.tag,
        .iconBase = -1,
        .tagArgument = style.tagArgument,
    };
    // Enlarging comes before the visibility test below, because it can change the right edge of
    // the clip.
    if (isReadablePart(Port_MenuPartNow()))
        enlargeForWideMenu(command);
    // isBesidePicture reads the text through its address, so the kind has to be tested first:
    // numbers and single characters keep their value there.
    if (kind == kFontText && !isBesidePicture(*command))
        PortA11y_FontText(kind, text, style.flags);
    return command;
}

// The cursor moves by the finished command, so the scales frozen in it count. A command that found
// no room moves it just the same.
void Font_AddCmd(u32 text, i32 digits, u32 kind)
{
    advanceCursor(Font_NewCmd(text, digits, gFontCursor.x, gFontCursor.y, gFontCursor.homeX, kind));
}

// Leaves the cursor alone, and x also serves as the start of further lines.
void Font_AddCmdAt(i32 x, i32 y, u32 text, i32 digits, u32 kind)
{
    Font_NewCmd(text, digits, x, y, x, kind);
}

void Font_Print(const char16_t *text)
{
    Font_AddCmd(translated(text), 0, kFontText);
}

void Font_PrintAt(i32 x, i32 y, const char16_t *text)
{
    Font_AddCmdAt(x, y, translated(text), 0, kFontText);
}

void Font_PrintAscii(const char *text)
{
    Font_AddCmd(Ref(text).address(), 0, kFontAscii);
}

void Font_PrintAsciiAt(i32 x, i32 y, const char *text)
{
    Font_AddCmdAt(x, y, Ref(text).address(), 0, kFontAscii);
}

void Font_PutChar(u32 code)
{
    Font_AddCmd(code, 0, kFontChar);
}

void Font_PutCharAt(i32 x, i32 y, u32 code)
{
    Font_AddCmdAt(x, y, code, 0, kFontChar);
}

void Font_PutAsciiChar(u32 code)
{
    Font_AddCmd(code, 0, kFontAsciiChar);
}

void Font_PutAsciiCharAt(i32 x, i32 y, u32 code)
{
    Font_AddCmdAt(x, y, code, 0, kFontAsciiChar);
}

void Font_PrintNum(i32 number, i32 digits)
{
    // Zero digits asks for as many as the number has: 1234 takes four.
    Font_AddCmd(static_cast<u32>(number), digits ? digits : Font_CountDigits(number), kFontNumber);
}

void Font_PrintNumAt(i32 x, i32 y, i32 number, i32 digits)
{
    Font_AddCmdAt(x, y, static_cast<u32>(number), digits ? digits : Font_CountDigits(number), kFontNumber);
}

// A disabled font keeps its queue; the next flush that may draw shows it.
void Font_Flush(i32 first)
{
    // With ten commands and first at 7, commands 7 to 9 are drawn and 0 to 6 stay queued, so a
    // caller can flush just its own texts. When nothing is queued from first on, the cursor does
    // not go home.
    if (!gFontReady || !gFontEnabled || first >= gFontCmdCount)
        return;
    Font_DrawCommands(gFontCmds, first, gFontCmdCount);
    Font_Home();
    gFontCmdCount = first;
}

void Font_FlushAll()
{
    Font_Flush(0);
}

i32 Font_GetCmdCount()
{
    return gFontCmdCount;
}

// Lowering the count discards the newest commands undrawn. The count is taken unchecked and must
// stay between 0 and gFontCmdMax.
void Font_SetCmdCount(i32 count)
{
    gFontCmdCount = count;
}

void Font_SetHome(i32 x, i32 y)
{
    gFontCursor = {x, y, x, y};
}

void Font_GetHome(i32 *x, i32 *y)
{
    *x = gFontCursor.homeX;
    *y = gFontCursor.homeY;
}

void Font_SetCursor(i32 x, i32 y)
{
    gFontCursor.x = x;
    gFontCursor.y = y;
}

void Font_GetCursor(i32 *x, i32 *y)
{
    *x = gFontCursor.x;
    *y = gFontCursor.y;
}

void Font_SetCursorState(const FontCursor *cursor)
{
    gFontCursor = *cursor;
}

void Font_Home()
{
    gFontCursor.x = gFontCursor.homeX;
    gFontCursor.y = gFontCursor.homeY;
}

void Font_NewLine()
{
    gFontCursor.x = gFontCursor.homeX;
    gFontCursor.y += i32(gFontStyle.scaleY * gFontStyle.scale * Real(gFontStyle.lineSpacing + gFontLineHeight));
}

void Font_PushCursor()
{
    gFontCursorStack.push(gFontCursor);
}

// An empty stack, or a level beyond those kept, leaves the cursor as it is.
void Font_PopCursor()
{
    gFontCursorStack.pop(&gFontCursor);
}
