// The window that says what the player has got.
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/belongings.h"
#include "sound/sound.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "sys/heap.h"

#include <cstdlib>
#include <iterator>

// The one window; the functions below use it as it is, so they may only run between GetWin_Init
// and GetWin_Term.
Ref<GetWin> gGetWin;

namespace {

constexpr i32 kNone = -1;

struct Kind {
    i32 kind;
    i32 added; // to the value, for its text
    i32 box2;
    i32 sound;
};
constexpr Kind kKinds[] = {{0, 0, 1, 7}, {1, 56, 3, 7},          {kGotItem, 0, 2, 6}, {kGotMoney, 0, 0, 6},
                           {7, 0, 3, 7}, {kGotChapter, 8, 4, 8}, {9, 91, 4, 8}};

// How each kind looks, by the kind that is shown: items have three.
struct Look {
    i32 titleTexture, titleRow;
    ClipCell icon;
};
constexpr i32 kFirstItemLook = 3;
// Indexed by the kind that GetWin_Setup leaves in the window. Only the icon that is 128 wide
// counts as large.
constexpr Look kLooks[] = {
    {0, 0, {64, 0, 64, 64}},     {0, 64, {128, 0, 64, 64}}, {0, 0, {}},
    {0, 128, {192, 0, 64, 64}},  {0, 128, {0, 64, 64, 64}}, {0, 128, {64, 64, 64, 64}},
    {0, 192, {128, 64, 64, 64}}, {1, 0, {0, 0, 64, 64}},    {1, 64, {0, 0, 128, 128}},
    {1, 128, {192, 64, 64, 64}},
};

i32 sagaOf(i32 chapter)
{
    // Each number is the first chapter after a saga: chapter 3 is no longer below 3 but below 7,
    // so it gives saga 1. From 48 on the chapter itself comes back.
    constexpr i32 kEnds[] = {3, 7, 14, 19, 35, 40, 44, 48};
    for (i32 saga = 0; saga < static_cast<i32>(std::size(kEnds)); saga++) {
        if (chapter < kEnds[saga])
            return saga;
    }
    return chapter;
}

void play(const char *label)
{
    Flash_GotoLabel(&gGetWin->player, label, 1);
}

void playWithSound(const char *label)
{
    play(label);
    Snd_PlaySe(kSndFrontEnd, gGetWin->sound);
}

void drawTitleAndIcon(FlashPlayer *player)
{
    const Look &look = kLooks[gGetWin->kind];
    const bool large = look.icon.width > 64;
    const char *shown = large ? "mc_icon_get_2_loop" : "mc_icon_get_1_loop";
    const char *hidden = large ? "mc_icon_get_1_loop" : "mc_icon_get_2_loop";
    Clip_SetCell(player, nullptr, "title_get", {0, look.titleRow, 512, 64}, look.titleTexture);
    Clip_SetCell(player, nullptr, shown, look.icon);
    Clip_Show(player, nullptr, shown, true);
    Clip_Show(player, nullptr, hidden, false);
}

void drawMoney(FlashPlayer *player)
{
    constexpr const char *kDigit = "mc_pay_num_%d";
    constexpr i32 kDigits = 7;
    if (gGetWin->kind == kGotMoney)
        return Num_Draw(player, kDigit, 0, kDigits, gGetWin->value, 32, 32, kZerosHidden);
    // The digits are clips of the same movie whatever the kind, so they have to be hidden when no
    // money is shown.
    for (i32 i = 0; i < kDigits; i++)
        Clip_Show(player, nullptr, Clip_Number(kDigit, i).text, false);
}

} // namespace

void GetWin_Init(const void *resource, i32 layout)
{
    constexpr ScreenPicture kPictures[13] = {{1, 0}, {1, 3}, {1, 2}, {},     {},     {2, 1}, {2, 0},
                                             {4, 0}, {2, 2}, {3, 1}, {3, 2}, {3, 0}, {1, 1}};
    // Boxes 3 and 4 share a table, since a chapter shows its saga and its own line at once and
    // each needs a box.
    constexpr i32 kTables[5] = {8, 7, 9, 11, 11};

    gGetWin = Heap_New<GetWin>();
    GetWin *window = gGetWin;
    Screen_BindPictures(resource, kPictures, 13, window->textures);
    window->items = Archive_GetEntry<const ItemTblEntry>(resource, 10);
    for (i32 i = 0; i < 5; i++) {
        TextBox *box = &window->boxes[i];
        TextBox_Init(box, Archive_GetEntry<const TextTable>(resource, kTables[i]), 0);
        TextBox_SetDeferred(box, 1);
        TextBox_SetAlign(box, kFontCentre);
        TextBox_SetPos(box, 256, 0);
    }
    TextBox_SetColor(&window->boxes[1], 0xFFFF0080);
    Flash_Create(&window->player, Archive_GetEntry(resource, layout == 1 ? 5 : 6), window->textures);
    Flash_Play(&window->player, 1);
}

void GetWin_Term()
{
    // The player is part of the window's memory, so it is destroyed before that is freed.
    Flash_Destroy(&gGetWin->player);
    Heap_Free(gGetWin);
    gGetWin = nullptr;
}

void GetWin_Setup(i32 kind, i32 value)
{
    GetWin *window = gGetWin;
    value = std::abs(value);
    // Set afresh each time, so nothing is left from the thing shown before; only the sound stays
    // as it was when the kind is not in the table.
    window->kind = kind;
    window->line1 = kNone;
    window->box1 = 0;
    window->box2 = 0;
    window->value = value;
    window->twoLines = kind == kGotChapter;
    for (const Kind &known : kKinds) {
        if (known.kind != kind)
            continue;
        window->value = value + known.added;
        window->box2 = known.box2;
        window->sound = known.sound;
    }

    if (kind == 0) {
        // Kind 0 uses its value twice: for the first line from box 0 and for the second from box
        // 1.
        window->line1 = value;
    } else if (kind == kGotChapter) {
        window->line1 = sagaOf(value);
        window->box1 = 3;
    } else if (kind == kGotItem) {
        const i32 itemKind = window->items[value].kind;
        // Item kinds 0, 1 and from 2 on become looks 3, 4 and 5. This replaces kGotItem, so
        // drawing can no longer ask for it.
        window->kind = kFirstItemLook + (itemKind < 2 ? itemKind : 2);
    }
}

void GetWin_Open()
{
    playWithSound("fl_get_in");
}

void GetWin_Next()
{
    playWithSound("fl_next_get");
}

void GetWin_Close()
{
    play("fl_get_out");
}

i32 GetWin_IsAnimating()
{
    return gGetWin->player.triggers & 1;
}

void GetWin_Draw()
{
    GetWin *window = gGetWin;
    FlashPlayer *player = &window->player;
    // The movie moves on first, since the clips changed below are those that its new frame has
    // placed.
    Flash_Advance(player);
    drawTitleAndIcon(player);
    drawMoney(player);
    Clip_Show(player, nullptr, "mc_battle_text_base", window->kind == kGotChapter);
    Clip_Show(player, nullptr, "mc_text_base_1", window->line1 != kNone);
    Clip_SetLine(player, nullptr, "mc_dammy_text_1", window->line1, &window->boxes[window->box1]);
    Flash_Draw(player);

    // The second line is drawn with the next frame's animation.
    TextBox *box = &window->boxes[window->box2];
    // A chapter's second line is shifted by 12. The offset must be set before Clip_SetLine and is
    // cleared again after it.
    if (window->twoLines)
        TextBox_SetLineOffsets(box, 12, 0, 0, 0, 0);
    Clip_Show(player, nullptr, "mc_text_base_2", !window->twoLines);
    // Money has no text here; its digits come from drawMoney.
    Clip_SetLine(player, nullptr, "mc_dammy_text_2", window->kind == kGotMoney ? kNone : window->value, box);
    TextBox_SetLineOffsets(box, 0, 0, 0, 0, 0);
    Font_FlushAll();
}

void GetWinList_Add(GetWinList *list, i32 kind, i32 value)
{
    list->things[list->count++] = {kind, value};
}

void GetWinList_ShowNext(GetWinList *list)
{
    const GetWinList::Thing &thing = list->things[list->shown];
    GetWin_Setup(thing.kind, thing.value);
    // The first thing opens the window, later ones change it. The caller makes sure that there is
    // one left to show.
    if (list->shown++ == 0)
        GetWin_Open();
    else
        GetWin_Next();
}

void GetWinList_Give(GetWinList *list, i32 kind, i32 number)
{
    // Indexed by kind, so only 0, 1 and 2 may be given here. A thing whose gain function returns
    // false does not get into the list.
    constexpr bool (*kGain[])(i32) = {Save_GainCharacter, Save_GainStage, Save_GainItem};
    if (kGain[kind](number))
        GetWinList_Add(list, kind, number);
}
