/*
 * Reads a fighter's skill list, a text of marked lines, and draws its pages, rows, descriptions
 * and scroll bar. Nothing parsed is kept: counting, drawing and finding the lit name each walk the
 * text through forEachLine, so they agree on the numbers of pages and entries. The page, cursor
 * and top row come from the state in gBtlMenu. BtlText_CountEntries has to run again when the list
 * or the type of pad changes, because the scroll bar relies on its counts. Names by entry number
 * come from a second list, which BtlText_FindEntry walks on its own.
 */
#include "hud/menu/text_list.h"

#include "battle/fighter.h"
#include "hud/menu/battle_menu.h"
#include "hud/queries.h"
#include "modes/save/save_data.h"
#include "sys/font/font.h"
#include "sys/font/glyph.h"
#include "sys/font/tags.h"
#include "sys/gfx/registers.h"

#include <algorithm>
#include <iterator>

namespace {

enum LineKind : char16_t { kPage = '$', kEntry = '*', kDescription = '#', kNote = '%', kEnd = '@' };

// A line holds one character that is skipped, the condition for the pad, perhaps a lock, the kind,
// and then the text.
struct ListLine {
    char16_t kind;
    const char16_t *text; // behind the kind
    i32 page;             // from 0, in the order of the list
    i32 entry;            // of the page; of a description, the one that it is about
    bool isLocked;
};

const char16_t *nextLine(const char16_t *text)
{
    while (*text && !Font_IsNewline(*text))
        text++;
    // Stays on the final null instead of stepping over it, which is what ends the loops that call
    // this.
    return *text ? text + 1 : text;
}

bool isForPad(char16_t condition, i32 padType)
{
    constexpr char16_t kFirst = '1';
    constexpr u8 kPads[] = {1, 2, 0, 4, 0, 0, 7, 8, 0, 0, 0, 0, 0, 0, 0, 0, 0, 11, 0, 13, 14, 15};

    // A character below '1' wraps round to a huge number, so the one comparison refuses both ends.
    const u32 index = static_cast<u32>(condition - kFirst);
    // Each entry is a mask with one bit for each type of pad, and a 0 suits none of them.
    return index < std::size(kPads) && kPads[index] >> padType & 1;
}

bool isDigit(char16_t letter)
{
    return letter >= '0' && letter <= '9';
}

bool isUnlocked(i32 character)
{
    constexpr i32 kBits = 64, kAlternateForm = 86;
    constexpr i32 kCharacters = kBits * static_cast<i32>(std::size(SaveData{}.charUnlock));

    // Asked before the save data, since this one depends on the fighter whose list is shown and
    // not on what has been unlocked.
    if (character == kAlternateForm)
        return !BtlCtrl_UsesCommonTables(gBtlMenu->listActor);
    // Numbers beyond the saved bits count as unlocked, and testing that first keeps the index
    // within the array. Within it, 70 would be bit 6 of word 1.
    return character >= kCharacters || gSaveData->charUnlock[character / kBits] >> character % kBits & 1;
}

// "&" and three digits before the kind: only for those who have the character. -1 for everybody.
i32 takeLock(const char16_t **text)
{
    const char16_t *at = *text;
    // Tested from left to right, so a text that ends early fails at its null before anything
    // behind it is read.
    if (at[0] != '&' || !isDigit(at[1]) || !isDigit(at[2]) || !isDigit(at[3]))
        return -1;
    *text += 4;
    // "&012" gives 12. The caller's pointer now stands on the kind.
    return (at[1] - '0') * 100 + (at[2] - '0') * 10 + at[3] - '0';
}

// Visits the lines for the pad. Lines before the first page, and those of pages that have no room, are left out.
template <class Visit>
void forEachLine(const char16_t *list, i32 padType, Visit visit)
{
    if (!list || !*list)
        return;
    // One record serves the whole walk, which is how a description comes to carry the page and
    // entry of the line that it follows.
    ListLine line{.kind = 0, .text = nullptr, .page = -1, .entry = -1, .isLocked = false};
    for (const char16_t *at = list + 1; *at; at = nextLine(at)) {
        // Lines for other pads are dropped before anything is counted, so the same entry may have
        // another number with another type of pad.
        if (Font_IsNewline(*at) || !isForPad(at[1], padType))
            continue;
        line.text = at + 2;
        const i32 character = takeLock(&line.text);
        // Locked lines are visited like the others; the drawing only dims them.
        line.isLocked = character >= 0 && !isUnlocked(character);
        line.kind = *line.text;
        if (line.kind == kEnd || !line.kind)
            return;
        line.text++;
        if (line.kind == kPage) {
            if (*line.text < '1' || *line.text > '9')
                continue;
            line.page++;
            // Until the page's first entry comes, its lines carry -1, which no cursor matches.
            line.entry = -1;
        } else if (line.kind == kEntry) {
            line.entry++;
        }
        // Visitors use the page as an index into the list state, so it must stay below kPages.
        if (line.page >= 0 && line.page < BtlSkillListState::kPages)
            visit(line);
    }
}

BtlSkillListState &listState()
{
    // The same choice as in PauseMenu_SkillListFunc, so the list that is drawn is the one that the
    // pad moves.
    return gBtlMenu->lists[gBtlMenu->pad == 1];
}

// The name follows the icons. Damaged lines may be too short for them.
const char16_t *nameOf(const ListLine &line)
{
    constexpr i32 kIcons = 3;

    const char16_t *name = line.text;
    for (i32 i = 0; i < kIcons && *name && !Font_IsNewline(*name); i++)
        name++;
    return name;
}

struct RowColours {
    i32 text[3], shadow[3];
};

void setColours(const RowColours &colours, bool isLocked)
{
    // Halves the colour and leaves the opacity alone: 255 becomes 127.
    const auto dimmed = [=](i32 value) { return isLocked ? value / 2 : value; };
    const auto &[text, shadow] = colours;
    Font_SetColorRGBA(dimmed(text[0]), dimmed(text[1]), dimmed(text[2]), 128);
    Font_SetShadowColorRGBA(dimmed(shadow[0]), dimmed(shadow[1]), dimmed(shadow[2]), 64);
}

// As narrow as `measured`, which may begin before the text, has to be.
void printFitted(i32 x, i32 y, const char16_t *text, const char16_t *measured, i32 width)
{
    // Text that fits keeps its full width; only wider text is squeezed. The scale goes back to 1
    // afterwards, so that the next text isn't squeezed along.
    if (Font_GetWidth(measured) > width)
        Font_SetScaleXY(Font_FitScale(measured, width), 1.0_r);
    Font_PrintAt(x, y, text);
    Font_SetScaleXY(1.0_r, 1.0_r);
}

void clipTo(u64 **cursor, const MenuBox &box)
{
    // The font's clip and the scissor among the drawing commands are set together, so that letters
    // and pictures end at the same edges.
    Font_SetClip(box.left, box.top, box.right, box.bottom);
    BtlText_PutScissor(cursor, box);
}

constexpr MenuBox kWholeScreen = {0, 0, kScreenWidth - 1, kScreenHeight - 1};

void beginList(u64 **cursor, const MenuBox &clip)
{
    // Goes with the pop in endList(), so the caller's font style comes back unchanged.
    Font_PushStyle();
    Font_SetFlags(FontStyle::kFirstLineOnly);
    Font_SetScaleXY(1.0_r, 1.0_r);
    Font_SetShadowMode(2);
    Font_SetColorRGBA(255, 255, 255, 128);
    Font_SetShadowColorRGBA(0, 16, 16, 64);
    clipTo(cursor, clip);
}

void endList(u64 **cursor)
{
    Font_PopStyle();
    BtlText_PutScissor(cursor, kWholeScreen);
}

void drawPageTitle(u64 **cursor, const MenuBox &box, const char16_t *page)
{
    constexpr i32 kIcons[] = {8, 9, 10, 11, 12, 13, 14, 14};
    constexpr i32 kHeight = 32, kAbove = 40;

    const u32 number = static_cast<u32>(*page - '1');
    // '1' to '8' have icons of their own. '9' gives index 8, behind the table, and falls back to
    // the first page icon.
    const i32 icon = number < std::size(kIcons) ? kIcons[number] : kMenuPageIcons;
    // The title stands above the box, where the list's clip would cut it off. The clip returns
    // before the rows follow.
    clipTo(cursor, kWholeScreen);
    Font_SetColorRGBA(255, 255, 255, 128);
    Font_SetShadowColorRGBA(86, 61, 57, 128);
    Font_PrintAt(box.left + 30, box.top - 34, page + 1);
    BtlMenu_PutPart(cursor, box.left, box.top - kAbove, 20 * Font_GetGlyphHeight(), kHeight, icon);
    clipTo(cursor, box);
}

void drawRow(u64 **cursor, const MenuBox &box, i32 y, const ListLine &line, bool isLit)
{
    constexpr RowColours kPlain = {{255, 255, 255}, {32, 43, 94}}, kLit = {{255, 247, 15}, {28, 32, 21}};
    constexpr i32 kIconSize = 32, kIconsWidth = 68;

    BtlMenu_PutPart(cursor, box.left - 1, y, 20 * Font_GetGlyphHeight() - 2, 31, isLit ? kMenuLitRow : kMenuPlainRow);
    const char16_t *name = nameOf(line);
    // The name starts three characters in only if all three icon characters exist. A damaged line
    // keeps its background, and the characters read below are never missing.
    if (name != line.text + 3)
        return;
    setColours(isLit ? kLit : kPlain, line.isLocked);
    // The disc's names are made for rows that count two of the icon characters, too.
    printFitted(box.left + 15, y + 3, name, line.text + 1, box.right - box.left - kIconsWidth);

    const auto putIcon = [&](i32 fromRight, i32 picture) {
        BtlMenu_PutPart(cursor, box.right - fromRight, y - 5, kIconSize, kIconSize, picture);
    };
    if (line.text[0] > '0')
        putIcon(53, kMenuMark);
    // '1' is the first picture and '3' the one two places on; '0' draws none.
    if (line.text[1] > '0')
        putIcon(32, kMenuKiBars + line.text[1] - '1');
    // Uses the same place as the bars above, so it covers them if a line has both.
    if (line.text[2] > '0')
        putIcon(32, kMenuStocks + line.text[2] - '1');
}

} // namespace

void BtlText_DrawList(u64 **cursor, const MenuBox &box)
{
    const BtlSkillListState &list = listState();
    const BtlSkillListState::Page &page = list.pages[list.page];
    beginList(cursor, box);
    forEachLine(gBtlMenu->skillList, gBtlMenu->padType, [&](const ListLine &line) {
        if (line.page != list.page)
            return;
        // Counted from the top row: with a top of 3, entry 5 lies two rows below the edge of the
        // box. Rows that are only partly inside are drawn too, and the clip cuts them.
        const i32 y = box.top + (line.entry - page.top) * kMenuRowHeight;
        if (line.kind == kPage)
            drawPageTitle(cursor, box, line.text);
        else if (line.kind == kEntry && box.top < y + 32 && y < box.bottom)
            drawRow(cursor, box, y, line, line.entry == page.cursor);
    });
    endList(cursor);
}

const char16_t *BtlText_FindLitName()
{
    const BtlSkillListState &list = listState();
    // Stays null when the list is empty or no entry lies under the cursor.
    const char16_t *name = nullptr;
    forEachLine(gBtlMenu->skillList, gBtlMenu->padType, [&](const ListLine &line) {
        if (line.kind == kEntry && line.page == list.page && line.entry == list.pages[list.page].cursor)
            name = nameOf(line);
    });
    return name;
}

static i32 drawExplanation(i32 x, i32 y, const char16_t *text, bool isLocked)
{
    constexpr i32 kTallIcons = 48, kIconPads = 1, kNormalIcon = 32;

    // Only the second colour is dimmed for a locked line. It is set back to 128 after printing, or
    // it would carry over to later texts.
    const i32 strength = isLocked ? 64 : 128;
    Font_SetColorRGBA(255, 255, 255, 128);
    Font_SetShadowColorRGBA(0, 16, 16, 64);
    Font_SetColor2RGBA(strength, strength, strength, 128);
    Font_PrintAt(x, y, text);
    Font_SetColor2RGBA(128, 128, 128, 128);
    // The result is how far the next line moves down: 48 for pad type 1 if the text has a tag
    // larger than 32, otherwise one row.
    const bool isTall = gBtlMenu->padType == kIconPads && FontIcon_GetPadTagSize(text) > kNormalIcon;
    return isTall ? kTallIcons : kMenuRowHeight;
}

void BtlText_DrawDescription(u64 **cursor, const MenuBox &box)
{
    constexpr RowColours kBlue = {{170, 215, 255}, {43, 54, 64}}, kRed = {{239, 89, 89}, {64, 17, 0}};
    constexpr i32 kMargin = 7, kLeft = 15;

    const BtlSkillListState &list = listState();
    i32 y = box.top;
    beginList(cursor, {box.left, box.top - kMargin, box.right, box.bottom + kMargin});
    forEachLine(gBtlMenu->skillList, gBtlMenu->padType, [&](const ListLine &line) {
        // A description carries the number of the entry before it, so this leaves just the lines
        // about the lit row.
        if (line.page != list.page || line.entry != list.pages[list.page].cursor)
            return;
        if (line.kind == kDescription) {
            y += drawExplanation(box.left + kLeft, y, line.text, line.isLocked);
        } else if (line.kind == kNote && (line.text[0] == '0' || line.text[0] == '1')) {
            // The first character chooses the colour and isn't printed, hence the + 1. Notes that
            // begin with anything but '0' or '1' are left out above.
            setColours(line.text[0] == '1' ? kRed : kBlue, line.isLocked);
            printFitted(box.left + kLeft, y + 3, line.text + 1, line.text + 1, box.right - box.left - 2 * kLeft);
            y += kMenuRowHeight;
        }
    });
    endList(cursor);
}

// Both halves are the upper one. They may overlap, so that no gap stays between them.
static void drawBar(u64 **cursor, i32 x, i32 top, i32 bottom, i32 width, i32 overlap, i32 picture)
{
    // Neither half may be longer than the bar: with a length of 40 and an overlap of 27, 20 + 27
    // is cut to 40.
    const i32 length = bottom - top, half = std::min(length / 2 + overlap, length);
    BtlMenu_PutPart(cursor, x, top, width, half, picture);
    // The negative height turns the picture upside down and draws it from the bottom edge upwards.
    BtlMenu_PutPart(cursor, x, bottom, width, -half, picture);
}

void BtlText_DrawScrollBar(u64 **cursor, i32 x, i32 top, i32 bottom)
{
    constexpr i32 kInset = 2, kShownRows = 7;

    const BtlSkillListState &list = listState();
    const BtlSkillListState::Page &page = list.pages[list.page];
    i32 thumbTop = top + kInset, thumbBottom = bottom - kInset;
    if (page.entries > kShownRows) {
        // The thumb follows the cursor, not the top row, so six rows are added for its own length.
        // With 14 entries and 200 of room, a row is 10: on the last entry the thumb reaches from
        // 130 to 200, exactly the end. Up to seven entries, it fills the track.
        const Real row = Real(bottom - top - 2 * kInset) / Real(page.entries + kShownRows - 1);
        thumbTop += i32(row * Real(page.cursor));
        thumbBottom = thumbTop + i32(row * Real(kShownRows));
    }
    drawBar(cursor, x, top, bottom, 9, 0, kMenuScrollTrack);
    drawBar(cursor, x + kInset, thumbTop, thumbBottom, 5, 27, kMenuScrollThumb);
}

void BtlText_CountEntries()
{
    BtlSkillListState &list = listState();
    // Cleared first, because a missing list has no lines to visit and must end with 0 pages, which
    // PauseMenu_SkillListFunc checks before it divides.
    list.pageCount = 0;
    for (BtlSkillListState::Page &page : list.pages)
        page.entries = 0;
    forEachLine(gBtlMenu->skillList, gBtlMenu->padType, [&](const ListLine &line) {
        // The last line visited decides. A page's own line has entry -1 and so counts 0, and each
        // entry after it raises the number by one.
        list.pageCount = line.page + 1;
        list.pages[line.page].entries = line.entry + 1;
    });
}

const char16_t *BtlText_FindEntry(i32 entry)
{
    const char16_t *list = gBtlMenu->nameList;
    if (!list || !*list || entry < 0)
        return nullptr;
    // Counts entries through the whole list, across its pages and for every type of pad.
    for (const char16_t *at = list + 1; *at; at = nextLine(at)) {
        if (Font_IsNewline(*at) || !at[1])
            continue;
        const char16_t *text = at + 2;
        // Only steps over the lock: a name is found whether or not the character is unlocked.
        takeLock(&text);
        if (*text == kEnd)
            return nullptr;
        // Only entries lower the count, since && stops before it for other lines. Entry 0 is the
        // first one in the list.
        if (*text == kEntry && entry-- == 0)
            return nameOf({.kind = kEntry, .text = text + 1, .page = 0, .entry = 0, .isLocked = false});
    }
    return nullptr;
}

void BtlText_DrawEntryName(i32 x, i32 y, i32 entry, i32 align, Real alpha)
{
    const char16_t *name = BtlText_FindEntry(entry);
    if (!name)
        return;
    const i32 first = Font_GetCmdCount();
    Font_PushStyle();
    Font_SetFlags(FontStyle::kFirstLineOnly);
    Font_SetScale(0.9_r);
    Font_SetScaleXY(0.95_r, 1.0_r);
    // An alpha of 1 is 128 for the text and 64 for its shadow; 0.5 gives 64 and 32.
    Font_SetColorRGBA(255, 255, 255, i32(alpha * 128.0_r));
    Font_SetShadowMode(2);
    Font_SetShadowColorRGBA(32, 32, 255, i32(alpha * 64.0_r));
    // 0 is left and 1 is right; any other number centres the name.
    Font_SetAlign(align == 0 ? kFontLeft : align == 1 ? kFontRight : kFontCentre);
    Font_PrintAt(x, y, name);
    Font_PopStyle();
    Font_Flush(first);
}
