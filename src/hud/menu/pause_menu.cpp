/*
 * Runs the battle's menu frame by frame, both as the pause menu and as the menu after the result,
 * and turns the picked item into the reason for which the battle ends. PauseMenu_Update fetches
 * the menu that the lists hold, lets BtlMenu_Update move it and then searches it for a result,
 * which leave() and reasonOf() translate. The functions for items work on gBtlMenu and the shared
 * submenus, and the HUD switch asks for closing through a static flag that the update reads.
 * PauseMenu_Init builds the lists, and PauseMenu_Term clears them again.
 */
#include "hud/menu/pause_menu.h"

#include "ai/manager.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "core/environment.h"
#include "core/pace.h"
#include "hud/menu/battle_menu.h"
#include "hud/menu/pause_levels.h"
#include "hud/menu/pause_lists.h"
#include "hud/menu/training.h"
#include "hud/queries.h"
#include "menus/port_screen.h"
#include "menus/roster.h"
#include "net/session.h"
#include "objects/object.h"
#include "peer/tag_room.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/font/tags.h"
#include "sys/pads/pad.h"
#include "ui/overlay.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

i32 gPauseMenuWhich;
// Only PauseMenu_Init puts this back to -1, so the pad that quit can still be asked for after a
// reset or PauseMenu_Term.
static i32 sRankedPauseQuitPad;
static i32 sHudPauseDismissRequested; // the menu closes at once, so that the player sees what he has switched

void PauseMenu_Init()
{
    sRankedPauseQuitPad = -1;
    sHudPauseDismissRequested = 0;
    Training_Init();
    PauseLevels_Bind();
    PauseLevels_Test();
    PauseLists_Build();
    BtlMenu_Init();
    gPortBtlMenuLive = 1;
}

void PauseMenu_Term()
{
    // The live flag goes down before anything is torn down, just as init raises it only when
    // everything stands.
    gPortBtlMenuLive = 0;
    BtlMenu_Term();
    PauseLists_Clear();
    sHudPauseDismissRequested = 0;
}

// The battle may go on as a replay, which has menus of its own.
void PauseMenu_Reset()
{
    // The lists come first, because the two resets below work on the menus that PauseLists_Get
    // finds in them.
    PauseLists_Build();
    BtlMenu_Reset(PauseMenu_GetMenu(0));
    BtlMenu_Reset(PauseMenu_GetMenu(1));
    gPauseMenuWhich = 0;
}

BtlMenuDef *PauseMenu_GetMenu(i32 which)
{
    return PauseLists_Get(which);
}

i32 PauseMenu_ConfirmedQuitPad()
{
    return sRankedPauseQuitPad;
}

BtlMenuDef *PauseMenu_PortConfirmBox()
{
    // Known by its shape alone: three items, the first with a negative text number. For any other
    // shape the caller gets null and has to bring its own box.
    const bool isBox = gPauseMenuConfirm.level.count == 3 && gPauseMenuConfirm.items[0].texts[0] < 0;
    return isBox ? &gPauseMenuConfirm.level : nullptr;
}

bool PauseMenu_IsHidden()
{
    // The result menu is drawn for everybody, whoever drives it; only the pause menu can be
    // hidden.
    return BtlPause_IsOthers() && !gPauseMenuWhich && gBattleWork.flags & BattleWork::kMenuShown;
}

void PauseMenu_Draw()
{
    if (!PauseMenu_IsHidden())
        BtlMenu_DrawAll();
}

static i32 close()
{
    gBattleWork.flags &= ~u64{BattleWork::kPaused};
    BtlMenu_ClearActive();
    Adx_ResumeSeVoice();
    return 0;
}

// A test that goes through the menu after a tournament's match on its own: back to the tournament, or out.
static void testTournament(BtlMenuDef *level, i32 pad)
{
    constexpr i32 kReport = 20, kConfirm = 60, kCapture = 42;
    static i32 frame;

    const char *choice = Port_GetTestEnv("KLX_TOURNAMENT_RESULT_MENU_TEST");
    if (!gPauseMenuWhich || !choice || !Port_NetTournamentResult() || pad < 0)
        return;
    // The counter runs only on frames that pass the checks above: frame 20 reports and asks for
    // the capture, frame 60 presses cross, and on the others the pad's presses are wiped.
    frame++;
    gPad[pad].gamePressed = frame == kConfirm ? u32{kGameCross} : 0;
    // A number other than 0 picks item 3, the exit. 0, or text that isn't a number, picks item 2,
    // the return.
    level->cursor = std::atoi(choice) ? 3 : 2;
    if (frame != kReport)
        return;
    std::printf("tournament native result: count=%d return=%04x exit=%04x winner-pad=%d\n", level->count,
                static_cast<u32>(level->items[2].texts[0]), static_cast<u32>(level->items[3].texts[0]), pad);
    gPortTagUiCaptureRequest = kCapture;
}

static void takeSkillList(i32 pad)
{
    // In a networked tag battle this is the local actor's list, whichever pad drives the menu.
    gBtlMenu->listActor = TagFusion_ViewActor(TagBattle_Network() ? TagBattle_LocalActor() : pad);
    const BtlObj *object = BtlCtrl_GetObj(gBtlMenu->listActor);
    BtlMenu_SetScript(object ? object->files.skillList.get() : nullptr);
}

static void leaveTagBattle()
{
    constexpr i32 kToTagMenu = 2;

    TagBattle_SetReturn(kToTagMenu);
    Port_TagClose();
    // Unlike close(), this takes kMenuShown down as well, since the battle ends here.
    gBattleWork.flags &= ~u64{BattleWork::kPaused | BattleWork::kMenuShown};
    BtlMenu_ClearActive();
    BattleResult_Set(BattleResult::kAborted, 0);
}

// Why the battle ends, as the menus that follow read it. 0 when it doesn't.
static u32 reasonOf(i32 result, i32 pad)
{
    constexpr u32 kToMainMenu = 0x8, kToDuelMenu = 0x80;
    constexpr struct {
        i32 result;
        u32 reason;
    } kReasons[] = {
        {kResultAgain, BattleResult::kFightAgain},
        {kResultSelection, 0x10},
        {kResultDuelMenu, kToDuelMenu},
        {kResultMainMenu, kToMainMenu},
        {16, 0x100},
        {17, 0x400},
        {18, 0x200},
        {kResultRematch, BattleResult::kFightAgain},
        {21, BattleResult::kSide1Given},
        {26, BattleResult::kSide1Given},
        {kResultSaveReplay, 0x1000},
        {kResultWatchReplay, BattleResult::kWatchAgain},
        {25, BattleResult::kWatchAgain},
    };

    // The requests below go out only if the choice came from this machine's own player, but the
    // reason is returned whoever chose.
    const bool isOwn = pad == Port_NetMe();
    if (result == kResultGiveUp)
        return pad ? BattleResult::kSide0Given : BattleResult::kSide1Given;
    // Has to come before the table, which would turn the same result into kFightAgain. After a
    // ranked match it asks for a new search instead, and the battle leaves by the main menu's
    // reason.
    if (result == kResultRematch && gPauseMenuWhich && Port_RankedActive()) {
        if (isOwn)
            Port_NetRequestRankedRequeue();
        return kToMainMenu;
    }
    if (result == kResultLeaveTournament && gPauseMenuWhich && Port_NetTournamentResult()) {
        if (isOwn)
            Port_NetRequestTournamentExit();
        return kToDuelMenu;
    }
    for (const auto &entry : kReasons)
        if (entry.result == result)
            return entry.reason;
    return 0;
}

static void leave(i32 result, i32 pad)
{
    Snd_PlaySe(kSndMenus, kScreenConfirm);
    // The three ways out are numbered in a row, 13 to 15, so a range is enough. Giving up is 20
    // and isn't recorded as a quit.
    const bool isQuit = result >= kResultSelection && result <= kResultMainMenu;
    if (!gPauseMenuWhich && pad >= 0 && isQuit && Port_RankedActive())
        sRankedPauseQuitPad = pad;
    // A networked tag battle takes any result as the way back to the tag menu. Elsewhere a result
    // without a reason gives 0, and the battle goes on.
    if (TagBattle_Network())
        leaveTagBattle();
    else if (const u32 reason = reasonOf(result, pad))
        BattleResult_Set(BattleResult::kAborted, reason);
}

i32 PauseMenu_Update(i32 pad, i32 which)
{
    // Set before the rest, since reasonOf(), leave() and PauseMenu_IsHidden() read the global and
    // not the argument.
    gPauseMenuWhich = which;
    PauseLists_SetPad(pad);
    Pad_HelpOut(pad);
    BtlMenuDef *level = PauseMenu_GetMenu(which);
    if (!level)
        return close();
    testTournament(level, pad);
    takeSkillList(pad);
    if (BtlMenu_Update(which, nullptr, level, pad))
        return close();
    // Asked after BtlMenu_Update, so a request made during it closes the menu in the same frame.
    // The reset keeps the menu from coming back half closed.
    if (!which && sHudPauseDismissRequested) {
        sHudPauseDismissRequested = 0;
        BtlMenu_Reset(level);
        return close();
    }
    BtlMenu_SetTop(level);
    // A result doesn't count as closing: the call still returns 1.
    if (const BtlMenuItem *item = BtlMenu_FindResult(level))
        leave(item->result, pad);
    return 1;
}

i32 PauseMenu_ConfirmFunc(const BtlMenuCallArgs *args)
{
    // kNo and kYes number stored values, whereas kNoItem is a row. Both values are cleared so that
    // an old answer isn't taken for a new one, and the cursor starts on "No".
    constexpr i32 kNo = 0, kYes = 1, kNoItem = 2;

    if (!args->isConfirmed)
        return 0;
    BtlMenu_SetValue(&gPauseMenuConfirm.level, kYes, 0);
    BtlMenu_SetValue(&gPauseMenuConfirm.level, kNo, 0);
    gPauseMenuConfirm.level.cursor = kNoItem;
    return 0;
}

static void turnPage(BtlSkillListState *list, i32 step)
{
    // Adding pageCount keeps the sum from going negative: from page 0 of 5, a step of -1 gives (0
    // - 1 + 5) % 5 = 4. The caller has ruled out a pageCount of 0.
    list->page = (list->page + step + list->pageCount) % list->pageCount;
    Snd_PlaySe(kSndMenus, kScreenMove);
}

static void moveInPage(BtlSkillListState::Page *page, i32 step)
{
    constexpr i32 kBelowTop = 6;

    // An empty page gives 0 here, not -1, so the clamp below has a valid range.
    const i32 last = std::max(page->entries - 1, 0), before = page->cursor;
    page->cursor = std::clamp(before + step, 0, last);
    // A step of 0 comes through here too and pulls back a cursor that lies behind the end of the
    // page, without a sound, since the player hasn't moved it.
    if (page->cursor != before) {
        if (step)
            Snd_PlaySe(kSndMenus, kScreenMove);
        FontIcon_ResetAnim();
    }
    // Keeps the cursor within seven rows from the top one. With the cursor on 9, a top of 0
    // becomes 3, while a top of 5 stays.
    page->top = std::clamp(page->top, std::max(page->cursor - kBelowTop, 0), page->cursor);
}

i32 PauseMenu_SkillListFunc(const BtlMenuCallArgs *args)
{
    const i32 pad = gBtlMenu->pad;
    if (args->level->state != BtlMenuDef::kOpen || pad < 0)
        return 0;
    BtlSkillListState &list = gBtlMenu->lists[pad == 1];
    if (!list.pageCount)
        return 0;
    const u32 buttons = gPad[pad].gameRepeat;
    // The page may date from a list that had more pages.
    list.page = std::min(list.page, list.pageCount - 1);
    if (buttons & (kGameLeft | kGameRight))
        turnPage(&list, buttons & kGameRight ? 1 : -1);
    // Up and down together cancel out to 0, whereas right wins over left.
    moveInPage(&list.pages[list.page], (buttons & kGameDown ? 1 : 0) - (buttons & kGameUp ? 1 : 0));
    return 0;
}

i32 PauseMenu_CpuLevelFunc(const BtlMenuCallArgs *args)
{
    constexpr i32 kOpponent = 1, kFirstResult = 2, kLastResult = 7;
    constexpr i32 kStandsStill = 1, kFirstLevel = 2; // items

    BtlMenuDef *levels = &gPauseMenuCpuLevel.level;
    if (args->isConfirmed) {
        for (i32 result = kFirstResult; result <= kLastResult; result++) {
            BtlMenu_SetValue(levels, result, 0);
            BtlMenu_SetPicked(levels, result, 0);
        }
        // The cursor opens on the level in force; setting 3, for example, is row 5.
        levels->cursor = CpuLevel_ToSetting(BtlAiMgr_GetLevel(kOpponent)) + kFirstLevel;
    }
    if (args->level->state == BtlMenuDef::kOpen) {
        const i32 cursor = levels->cursor;
        // No confirmation is needed: while the menu is open, the opponent follows the cursor. Row
        // 1 gives -1, and row 2 is setting 0.
        BtlAiMgr_SetLevel(kOpponent, cursor == kStandsStill ? -1 : CpuLevel_FromSetting(cursor - kFirstLevel));
    }
    return 0;
}

i32 PauseMenu_HudToggle(const BtlMenuCallArgs *args)
{
    if (!args->isConfirmed)
        return 1;
    // The switch is the host's. A frame that runs again must not flip it back.
    const bool isOwn = !Port_NetActive() || Port_NetSpectating() || gBtlMenu->pad == Port_NetMe();
    if (isOwn && !gPortResim)
        PortHud_Toggle();
    // Outside the condition above: the menu closes even where the switch isn't made, be it another
    // player's menu or a frame that runs again.
    sHudPauseDismissRequested = 1;
    Pad_ClaimHeld(gBtlMenu->pad);
    args->level->state = BtlMenuDef::kCloses;
    return 1;
}
