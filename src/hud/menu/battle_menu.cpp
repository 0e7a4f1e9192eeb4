/*
 * Drives a tree of framed menus with one pad, a frame for each call of BtlMenu_Update. The call
 * goes down through the open sub-menus, and the deepest one animates or reads the pad. A level
 * goes from kOpens through kGrows to kOpen, then through kCloses and kShrinks back to kOpens,
 * ready for the next time. What an item calls is polled once a frame until it returns nonzero. Pad
 * and visibility lie in gBtlMenu, so BtlMenu_Init has to run before a menu is updated or reset.
 */
#include "hud/menu/battle_menu.h"

#include "battle/setup.h"
#include "hud/menu/drawing.h"
#include "hud/menu/text_list.h"
#include "hud/menu/texts.h"
#include "hud/sprites.h"
#include "sound/sound.h"
#include "sys/font/font.h"
#include "sys/font/tags.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

#include <algorithm>

Ref<BtlMenuWork> gBtlMenu;
i32 gPortBtlMenuLive;

void BtlMenu_Init()
{
    constexpr i32 kPictures = 7;

    gBtlMenu = Heap_New<BtlMenuWork>();
    gBtlMenu->isActive = 1;
    gBtlMenu->textures = HudRes_Bind(kPictures, kMenuPictures);
}

void BtlMenu_Term()
{
    Heap_Free(gBtlMenu);
    gBtlMenu = nullptr;
}

void BtlMenu_SetTop(BtlMenuDef *level)
{
    gBtlMenu->top = level;
}

void BtlMenu_SetActive()
{
    gBtlMenu->isActive = 1;
}

void BtlMenu_ClearActive()
{
    gBtlMenu->isActive = 0;
}

i32 BtlMenu_IsActive()
{
    return gBtlMenu->isActive;
}

void BtlMenu_SetScript(const u16 *list)
{
    gBtlMenu->skillList = reinterpret_cast<const char16_t *>(list);
}

const char16_t *BtlMenu_GetScript()
{
    return gBtlMenu->skillList;
}

void BtlMenu_SetNameList(const u16 *list)
{
    gBtlMenu->nameList = reinterpret_cast<const char16_t *>(list);
}

const char16_t *BtlMenu_GetNameList()
{
    return gBtlMenu->nameList;
}

void BtlMenu_Reset(BtlMenuDef *level)
{
    // The test covers the level alone; gBtlMenu must exist, as BtlMenu_ClearActive writes to it.
    if (!level)
        return;
    BtlMenu_ResetLevels(level);
    BtlMenu_ClearActive();
}

static i32 widestText(const BtlMenuDef *level)
{
    // 128 is the least width, which an empty level gets too. Negative texts stand for pictures and
    // don't count. Pad -1 measures the first pad's texts.
    i32 width = 128;
    for (i32 i = 0; i < level->count; i++) {
        const i32 text = level->items[i].texts[gBtlMenu->pad == 1];
        if (text >= 0)
            width = std::max(width, Font_GetWidth(BtlMenu_GetItemText(text)));
    }
    return width;
}

static i32 scaled(const BtlMenuDef *level, i32 size)
{
    return i32(Real(size) * level->scale);
}

i32 BtlMenu_GetWidth(const BtlMenuDef *level)
{
    if (!level)
        return 0;
    i32 width;
    if (BtlMenu_IsSkillList(level))
        width = 20 * Font_GetGlyphHeight();
    else if (BtlMenu_IsControls(level))
        width = 22 * Font_GetGlyphHeight();
    else
        width = widestText(level);
    // Borders aren't scaled: a width of 200 at scale 0.5 with borders of 10 gives 100 + 20 = 120.
    return scaled(level, width) + 2 * level->borderX;
}

i32 BtlMenu_GetHeight(const BtlMenuDef *level)
{
    if (!level)
        return 0;
    i32 height = kMenuRowHeight * level->count;
    if (BtlMenu_IsSkillList(level))
        height = 18 * Font_GetGlyphHeight();
    else if (BtlMenu_IsControls(level))
        height = 15 * Font_GetGlyphHeight();
    return scaled(level, height) + 2 * level->borderY;
}

// It grows out of its parent's box and shrinks back into it, or from and to nothing.
static void startResizing(BtlMenuDef *level, const BtlMenuDef *from, const BtlMenuDef *to)
{
    // A null `from` or `to` measures 0. The first step is taken here already: from 0 to 120 the
    // step is 20, this frame shows 20, and resize() goes on with 40, 60, 80, 100 and 120.
    const Real width(BtlMenu_GetWidth(from)), height(BtlMenu_GetHeight(from));
    level->widthStep = (Real(BtlMenu_GetWidth(to)) - width) / 6.0_r;
    level->heightStep = (Real(BtlMenu_GetHeight(to)) - height) / 6.0_r;
    level->width = width + level->widthStep;
    level->height = height + level->heightStep;
    level->steps = 1;
}

static bool resize(BtlMenuDef *level, const BtlMenuDef *to)
{
    constexpr i32 kSteps = 6;

    level->width = level->width + level->widthStep;
    level->height = level->height + level->heightStep;
    if (++level->steps != kSteps)
        return false;
    // The last step takes the target's size itself, so rounding in the steps leaves no error.
    level->width = Real(BtlMenu_GetWidth(to));
    level->height = Real(BtlMenu_GetHeight(to));
    return true;
}

static void toggle(BtlMenuDef *level, BtlMenuItem *item)
{
    constexpr i32 kLowByte = 0xFF;

    // Only the low byte flips, and the bits above it stay: 0x1201 becomes 0x1200 and then 0x1201
    // again.
    if (level->selection == BtlMenuDef::kEachAlone) {
        item->value = (item->value & ~kLowByte) | !(item->value & kLowByte);
        return;
    }
    // With kOne, confirming the chosen item again leaves it chosen. Otherwise a second press
    // clears it, so that none may be chosen. The others are cleared before a new one is set.
    const i32 value = level->selection == BtlMenuDef::kOne || !item->value;
    for (i32 i = 0; i < level->count; i++)
        if (value)
            level->items[i].value = 0;
    item->value = value;
}

static void confirm(i32 keepOpen, BtlMenuDef *level, i32 pad)
{
    BtlMenuItem *item = level->items + level->cursor;
    item->isPicked = 1;
    // isPending keeps the call polled over the frames; isConfirmed is seen by the first poll after
    // the press and then cleared.
    if (item->call)
        item->isPending = item->isConfirmed = 1;
    if (item->subMenu) {
        level->openItem = level->cursor;
        // The sub-menu gets its first update in this same frame, so no frame passes without it
        // starting to open.
        BtlMenu_Update(keepOpen, level, item->subMenu, pad);
    } else if (item->call) {
        return;
    } else if (item->kind == BtlMenuItem::kToggle) {
        toggle(level, item);
    } else if (item->kind == BtlMenuItem::kClose) {
        level->state = BtlMenuDef::kCloses;
    }
}

static void readPad(i32 keepOpen, BtlMenuDef *level, i32 pad)
{
    constexpr u32 kConfirm = kGameCross, kCancel = kGameTriangle;

    const u32 pressed = gPad[pad].gamePressed;
    const bool isTop = level == gBtlMenu->top;
    // A top level also closes with start, but not at all while keepOpen is set. A sub-menu closes
    // with cancel whatever keepOpen says.
    if (isTop ? !keepOpen && pressed & (kCancel | kGameStart) : pressed & kCancel) {
        level->state = BtlMenuDef::kCloses;
    } else if (level->count <= 0) {
        return;
    } else if (pressed & (kGameUp | kGameDown)) {
        // Down wins when both are pressed.
        BtlMenu_MoveCursor(level, pressed & kGameDown ? 1 : -1);
        if (!BtlMenu_IsSkillList(level) && !BtlMenu_IsControls(level))
            Snd_PlaySe(kSndMenus, kScreenMove);
    } else if (pressed & kConfirm) {
        confirm(keepOpen, level, pad);
    }
}

// 1 when it has closed.
static i32 step(i32 keepOpen, const BtlMenuDef *parent, BtlMenuDef *level, i32 pad)
{
    switch (level->state) {
    case BtlMenuDef::kOpens:
        Snd_PlaySe(kSndMenus, kScreenOpen);
        // A level without a parent grows from nothing, because a null level measures 0.
        startResizing(level, parent, level);
        level->state = BtlMenuDef::kGrows;
        break;
    case BtlMenuDef::kGrows:
        if (resize(level, level))
            level->state = BtlMenuDef::kOpen;
        break;
    case BtlMenuDef::kCloses:
        Snd_PlaySe(kSndMenus, kScreenClose);
        startResizing(level, level, parent);
        level->state = BtlMenuDef::kShrinks;
        break;
    case BtlMenuDef::kShrinks:
        if (!resize(level, parent))
            break;
        // Back to the first state, or the level couldn't open a second time.
        level->state = BtlMenuDef::kOpens;
        return 1;
    default:
        // Pad -1 would index before gPad; such a level still grows and shrinks.
        if (pad >= 0)
            readPad(keepOpen, level, pad);
    }
    return 0;
}

static i32 call(BtlMenuDef *level, BtlMenuItem *item)
{
    // The fourth value is true until the item has been called once; wasCalled isn't reset here.
    const BtlMenuCallArgs args = {level, item->result, item->argument, !item->wasCalled, item->isConfirmed};
    const i32 isDone = item->call.get()(&args);
    item->wasCalled = 1;
    item->isConfirmed = 0;
    if (isDone)
        item->isPending = 0;
    return isDone;
}

static bool isCalling(const BtlMenuItem *item)
{
    return item && item->isPending && item->call;
}

static void takePad(i32 pad)
{
    gBtlMenu->isActive = 1;
    gBtlMenu->pad = pad;
    gBtlMenu->padType = pad < 0 || Battle_GetMode() == kModeLesson ? 0 : Pad_GetLastStatus(pad);
    FontIcon_SetPadType(gBtlMenu->padType);
    BtlText_CountEntries();
}

i32 BtlMenu_Update(i32 keepOpen, const BtlMenuDef *parent, BtlMenuDef *level, i32 pad)
{
    takePad(pad);
    if (!BtlMenu_IsSkillList(level) && !BtlMenu_IsControls(level))
        BtlMenu_FixCursor(level);

    // While a sub-menu is open its parent neither animates nor reads the pad. The item that opened
    // it is still polled, before the sub-menu's own update.
    if (BtlMenuDef *sub = BtlMenu_GetOpenSub(level)) {
        BtlMenuItem *owner = level->items + level->openItem;
        if (isCalling(owner))
            call(level, owner);
        if (BtlMenu_Update(keepOpen, level, sub, pad)) {
            // Closing the sub-menu also ends the owner's call, even if that hasn't returned
            // nonzero yet.
            owner->isPending = 0;
            level->openItem = -1;
        }
        return 0;
    }
    level->openItem = -1;

    const auto current = [&] { return level->count > 0 ? level->items + level->cursor : nullptr; };
    // A pending call holds the level still: no input and no animation until it is done.
    if (!isCalling(current()) && step(keepOpen, parent, level, pad))
        return 1;
    // Looked up again, since step() may have moved the cursor or confirmed an item, whose call
    // then starts in this frame.
    BtlMenuItem *item = current();
    // The menu is hidden while the call works and shown again once it returns nonzero. takePad()
    // sets isActive anew at the start of an update, so this has to come last.
    if (isCalling(item) && !item->subMenu)
        gBtlMenu->isActive = call(level, item);
    return 0;
}
