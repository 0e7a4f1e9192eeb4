/*
 * Keeps items in tabs, each with its own rows, cursor and top row, and shows one page of the
 * current tab on the numbered plates of a Flash movie. ItemList_Init clears everything, so it
 * comes before ItemList_Add fills the tabs. ItemList_Input then moves the cursor, and
 * ItemList_Draw puts the rows on the plates. The style gives the layout, and a function of the
 * caller decides how each item looks. Plates are found by cursor minus top, so a row must be
 * dimmed before either changes.
 */
#include "modes/customise/item_list.h"

#include "main/progress.h"
#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

constexpr u8 kUnseen = 0x02; // of an item's flags in the save
constexpr const char *kRowClip = "mc_list_plate_%d", *kTabClip = "mc_tab_btn_%d";

bool step(ItemList *list, i32 by)
{
    i32 &cursor = list->cursors[list->tab], &top = list->tops[list->tab];
    const i32 next = cursor + by, page = list->style->page;
    // The cursor stops at both ends and doesn't wrap.
    if (next < 0 || next >= list->counts[list->tab])
        return false;
    ItemList_SendRow(list, "fl_off_start");
    cursor = next;
    if (cursor < top || cursor >= top + page) {
        // The row that scrolls out is kept for the extra plate. With a page of 5 and top 0, going
        // from row 4 to 5 makes row 0 leave and top 1. With top 3, going from row 3 to 2 makes row
        // 7 leave and top 2.
        list->leaving = by < 0 ? top + page - 1 : top;
        top += by;
        Flash_GotoLabel(list->player, by < 0 ? "fl_list_down" : "fl_list_up", 1);
    }
    return true;
}

bool pageUp(ItemList *list)
{
    i32 &cursor = list->cursors[list->tab], &top = list->tops[list->tab];
    const i32 page = list->style->page;
    if (cursor == 0)
        return false;
    ItemList_SendRow(list, "fl_off_start");
    list->leaving = top;
    cursor -= page;
    top -= page;
    // Less than a page from the start, the list goes right to the top: with a page of 5, cursor 7
    // and top 4 become 2 and -1, then 0 and 0. In the other case top can't be negative, since the
    // cursor is at most page - 1 below it.
    if (cursor < page)
        cursor = top = 0;
    return true;
}

bool pageDown(ItemList *list)
{
    i32 &cursor = list->cursors[list->tab], &top = list->tops[list->tab];
    const i32 page = list->style->page, count = list->counts[list->tab];
    // True for an empty tab as well, where 0 is compared with -1.
    if (cursor >= count - 1)
        return false;
    ItemList_SendRow(list, "fl_off_start");
    list->leaving = top + page - 1;
    cursor += page;
    top += page;
    // Near the end the cursor jumps to the last row and the last full page is shown. With 12 rows,
    // a page of 5 and an end of 5, cursor 3 becomes 8, then 11 with top 7. A list shorter than a
    // page keeps top 0.
    if (cursor >= count - list->style->end) {
        cursor = count - 1;
        top = std::max(0, count - page);
    }
    return true;
}

bool turnTab(ItemList *list, i32 by)
{
    const i32 tabs = list->style->tabs;
    // Tabs from this number on can't be left or reached by turning. The caller sets them directly.
    if (list->tab >= tabs)
        return false;
    ItemList_Light(list, false);
    list->tab = (list->tab + by + tabs) % tabs;
    ItemList_SendTab(list, "fl_on_start");
    return true;
}

// `row` is counted from the top of the list.
i32 getRow(const ItemList *list, i32 row)
{
    // Places behind the last row give kNone, so a short list leaves its other plates empty.
    return row < list->counts[list->tab] ? list->rows[list->tab][row] : ItemList::kNone;
}

void drawTabs(ItemList *list)
{
    constexpr i32 kIcon = 64, kTextWidth = 256, kTextHeight = 32;
    constexpr Real kDim = 0.4_r;
    const i32 turned = list->style->tabs;
    for (i32 tab = 0; tab < kItemTabs; tab++) {
        const ClipName name = Clip_Number(kTabClip, tab);
        // The tabs that can be turned to and the others form two groups. The group of the current
        // tab is bright and the other one dim.
        Clip_SetColor(list->player, nullptr, name.text, (tab < turned) == (list->tab < turned) ? 1.0_r : kDim);
        Clip_SetText(list->player, name.text, "mc_icon_tab", {tab * kIcon, 0, kIcon, kIcon});
        Clip_Show(list->player, name.text, "mc_font_new_tab", false);
    }
    Clip_SetCell(list->player, nullptr, "mc_tab_text", {0, list->tab * kTextHeight, kTextWidth, kTextHeight});
}

void drawArrow(FlashPlayer *player, const char *name, i32 column, bool on)
{
    constexpr const char *kArrows = "mc_menu_yajirusi";
    constexpr i32 kSize = 32;
    Clip_Show(player, kArrows, name, on);
    Clip_SetCell(player, kArrows, name, {column * kSize, kSize, kSize, kSize});
}

void drawBar(ItemList *list)
{
    constexpr Real kRow = 32.0_r;
    const ItemListStyle &style = *list->style;
    const i32 top = list->tops[list->tab], count = list->counts[list->tab];
    // At least a page, so that a short or empty list gets a full bar and no division by 0.
    const Real rows(std::max(count, style.page));
    const FlashClipRef bar = Clip_Find(list->player, nullptr, "mc_scroll_bar_point");
    Flash_ClipSetScale(list->player, &bar, 1.0_r, style.barFactor * Real(style.page) / rows);
    // The length is the page's share of the rows and the offset that of the top. With 20 rows, a
    // page of 5, top 10 and a factor of 1, the bar has a quarter of its length and starts 16 down.
    Flash_ClipSetOffset(list->player, &bar, 0, i32(style.barFactor * kRow * Real(top) / rows));
    drawArrow(list->player, "mc_menu_yajirusi_up", 0, top > 0);
    drawArrow(list->player, "mc_menu_yajirusi_down", 1, top + style.page < count);
}

void drawRow(ItemList *list, i32 place, ItemLook (*look)(i32 item))
{
    const ItemListStyle &style = *list->style;
    // The place after the page is the extra plate for the row that scrolls out.
    const bool isLeaving = place == style.page;
    const i32 item = getRow(list, isLeaving ? list->leaving : list->tops[list->tab] + place);
    const ClipName name = Clip_Number(kRowClip, style.firstPlate + place);
    const FlashClipRef plate = Clip_Find(list->player, nullptr, name.text);
    Flash_ClipSetFlags(list->player, &plate, kFlashClipChildrenAdvance, style.childrenAdvance);
    // The first and last plates and the extra one can stick out while the list moves, so they are
    // cut to the window.
    if (place == 0 || place >= style.page - 1)
        Clip_SetWindow(list->player, &plate, &style.window);
    constexpr ItemLook kEmpty = {.plate = 7, .isKnown = true, .isDim = false, .isNew = false};
    // The caller's function isn't asked about a place without an item, so it needn't handle
    // negative numbers.
    ItemPlate_Draw(list->player, name.text, item, item < 0 ? kEmpty : look(item), &list->names[place]);
}

} // namespace

void ItemList_Init(ItemList *list, FlashPlayer *player, const ItemListStyle *style, const TextTable *names)
{
    *list = {};
    list->player = player;
    list->style = style;
    // One box more than the page has rows, for the row that scrolls out.
    for (i32 i = 0; i <= style->page; i++) {
        TextBox_Init(&list->names[i], names, 6);
        TextBox_SetDeferred(&list->names[i], 1);
        TextBox_SetRect(&list->names[i], 0, 512, style->window.top, style->textBottom);
    }
}

void ItemList_Add(ItemList *list, i32 item, bool all)
{
    // Rows stand in the order in which they are added, as nothing sorts them later.
    const auto add = [=](i32 tab) { list->rows[tab][list->counts[tab]++] = item; };
    if (all)
        add(kTabAll);
    add(kTabFirstKind + ItemTbl_Get()[item].kind);
}

i32 ItemList_GetItem(const ItemList *list)
{
    return getRow(list, list->cursors[list->tab]);
}

bool ItemList_Input(ItemList *list, const PadState *pad)
{
    const u32 buttons = pad->gameRepeat;
    bool moves = false;
    if (buttons & (kGameL1 | kGameR1))
        moves = buttons & kGameL1 ? pageUp(list) : pageDown(list);
    else if (buttons & (kGameUp | kGameDown))
        moves = step(list, buttons & kGameUp ? -1 : 1);
    else if (buttons & (kGameLeft | kGameRight))
        moves = turnTab(list, buttons & kGameLeft ? -1 : 1);
    else
        return false;
    // The old row was dimmed by the function that moved the cursor, and the new one is lit here.
    // At an end of the list nothing changes and nothing sounds.
    if (moves) {
        ItemList_SendRow(list, "fl_on_start");
        Screen_PlaySound(kScreenMove);
    }
    return true;
}

void ItemList_SendRow(ItemList *list, const char *label)
{
    // The place on the page, not in the list: with cursor 7 and top 4 it is the fourth plate.
    const i32 place = list->cursors[list->tab] - list->tops[list->tab];
    Clip_Goto(list->player, nullptr, Clip_Number(kRowClip, list->style->firstPlate + place).text, label);
}

void ItemList_SendTab(ItemList *list, const char *label)
{
    Clip_Goto(list->player, nullptr, Clip_Number(kTabClip, list->tab).text, label);
}

void ItemList_Light(ItemList *list, bool on)
{
    const char *label = on ? "fl_on_start" : "fl_off_start";
    ItemList_SendRow(list, label);
    ItemList_SendTab(list, label);
}

void ItemList_DrawTabs(ItemList *list)
{
    drawTabs(list);
    drawBar(list);
}

void ItemList_Draw(ItemList *list, ItemLook (*look)(i32 item))
{
    ItemList_DrawTabs(list);
    for (i32 place = 0; place <= list->style->page; place++)
        drawRow(list, place, look);
}

void ItemPlate_Draw(FlashPlayer *player, const char *plate, i32 item, const ItemLook &look, TextBox *box)
{
    // The line after those of all items, shown in place of a name that isn't known.
    constexpr i32 kUnknownName = SaveData::kItems;
    constexpr Real kDim = 0.4_r;
    Clip_SetColor(player, nullptr, plate, look.isDim ? kDim : 1.0_r);
    Clip_SetTex(player, plate, "mc_list_plate_off", look.plate);
    Clip_Show(player, plate, "mc_font_new", look.isNew);
    ItemIcons_Set(player, plate, item);
    if (!look.isKnown)
        Clip_Show(player, plate, "mc_icon_item_cost", false);
    Clip_SetLine(player, plate, "mc_dammy_text", look.isKnown ? item : kUnknownName, box);
}

bool Item_IsNew(i32 item)
{
    return gSaveData->itemFlags[item] & kUnseen;
}

void Item_SetSeen(i32 item)
{
    // Leaves early so that the save isn't marked as changed for nothing.
    if (!Item_IsNew(item))
        return;
    gSaveData->itemFlags[item] &= static_cast<u8>(~kUnseen);
    gProgress->flags |= ProgressRecord::kUnsaved;
}

bool Item_IsListed(i32 item)
{
    // An item needs 0x40 and neither of the other two bits: 0x40 is listed, 0x41 and 0x44 are not.
    constexpr u32 kNever = 0x01 | 0x04, kListed = 0x40;
    const ItemTblEntry &entry = ItemTbl_Get()[item];
    return (entry.classes & (kNever | kListed)) == kListed && entry.kind <= ItemTblEntry::kAi;
}
