// How the player moves through the duel menu: its levels lie behind one another.
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/duel/duel.h"
#include "modes/duel/parts.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <utility>

namespace {

constexpr const char *kOn = "fl_on_start";
constexpr const char *kOff = "fl_off_start";
constexpr const char *kPressed = "fl_ok";

// Adding the count first keeps a step back from going negative: with 4 plates, (0 - 1 + 4) % 4 is
// 3.
i32 wrap(i32 value, i32 count)
{
    return (value + count) % count;
}

void play(const char *format, i32 number)
{
    Flash_GotoLabel(&gDuelMenu->player, Clip_Number(format, number).text, 1);
}

void enter(i32 level)
{
    gDuelMenu->level = level;
    DuelMenu_ClipGoto(level, kOn);
}

// Moves the cursor of the current level.
void moveTo(i32 *cursor, i32 value)
{
    // DuelMenu_ClipGoto finds the clip by the cursor's value, so the old clip must be turned off
    // before the value changes and the new one turned on after it. The cursor passed in must be
    // the one that belongs to the current level.
    DuelMenu_ClipGoto(gDuelMenu->level, kOff);
    *cursor = value;
    DuelMenu_ClipGoto(gDuelMenu->level, kOn);
    Screen_PlaySound(kScreenMove);
}

void describePlate()
{
    DuelMenu_Speak(0, gDuelMenu->plate + 1);
}

// Two players need two controllers.
bool refuse()
{
    if (gDuelMenu->plate != kDuelAgainstPlayer || !(gDuelMenu->flags & DuelMenuWork::kOnePad))
        return false;
    Screen_PlaySound(kScreenRefused);
    return true;
}

void start()
{
    // Does not leave at once: DuelMenu_UpdateStart speaks the confirmation first, and DuelMenu_Run
    // takes no input while startState is set. The result stays at the 1 it began with.
    DuelMenu_ClipGoto(gDuelMenu->level, kPressed);
    gDuelMenu->startState = kDuelStartSpeak;
    Screen_PlaySound(kScreenConfirm);
}

void leave(i32 *result, i32 value)
{
    *result = value;
    Flash_GotoLabel(&gDuelMenu->player, "fl_exit", 1);
    Screen_FadeOut();
}

void movePlate(i32 step)
{
    i32 plate = wrap(gDuelMenu->plate + step, kDuelPlates);
    // One more step in the same direction is enough, as a single plate is barred: from plate 0 the
    // cursor goes down to 2, and from 2 up to 0.
    if (plate == kDuelAgainstPlayer && gDuelMenu->flags & DuelMenuWork::kOnePad)
        plate = wrap(plate + step, kDuelPlates);
    moveTo(&gDuelMenu->plate, plate);
    describePlate();
}

void openSettings()
{
    IconWin_Close();
    // From here on the line is an index into the settings' messages instead of the voice lines, so
    // text and line have to change together.
    MsgWin_SetText(gDuelMenu->settingMessages);
    gDuelMenu->line = gDuelMenu->setting + kDuelSettingLines;
    Voice_StopWithLip();
    enter(kDuelLevelSettings);
}

void confirmPlate(i32 *)
{
    if (refuse())
        return;
    DuelMenu_ClipGoto(kDuelLevelPlates, kPressed);
    play("fl_mode_%d", gDuelMenu->plate + 1);
    Screen_PlaySound(kScreenConfirm);
    // The settings belong to no kind of battle, so this plate skips the level of kinds.
    if (gDuelMenu->plate == kDuelSettings)
        return openSettings();
    DuelMenu_DescribeKind();
    enter(kDuelLevelKinds);
}

void cancelPlate(i32 *result)
{
    leave(result, 0);
}

void moveKind(i32 step)
{
    // A network session has no tag-team entry, so the cursor goes round 3 kinds there and 4
    // otherwise.
    const i32 kinds = Port_NetSession() ? kDuelTagTeam : kDuelTagTeam + 1;
    moveTo(&gDuelMenu->kind, wrap(gDuelMenu->kind + step, kinds));
    DuelMenu_DescribeKind();
}

void confirmKind(i32 *result)
{
    if (refuse())
        return;
    if (gDuelMenu->kind == kDuelTagTeam) {
        Screen_PlaySound(kScreenConfirm);
        // The 2 keeps these results apart from 0 and 1: plate 2 gives 4.
        return leave(result, gDuelMenu->plate + 2);
    }
    // Single and team battles start from here, while a points battle first needs its limit.
    if (gDuelMenu->kind != kDuelPoints)
        return start();
    DuelMenu_ClipGoto(kDuelLevelKinds, kPressed);
    play("fl_dp_%d", gDuelMenu->plate + 1);
    Screen_PlaySound(kScreenConfirm);
    enter(kDuelLevelPoints);
}

void backToPlates()
{
    play("fl_mode_%d_cansel", gDuelMenu->plate + 1);
    enter(kDuelLevelPlates);
    describePlate();
}

void cancelKind(i32 *)
{
    DuelMenu_ClipGoto(kDuelLevelKinds, kOff);
    // Replaced after the entry was turned off, since the clip is found by the kind. The cursor
    // falls back to the kind kept in gProgress.
    if (gDuelMenu->kind == kDuelTagTeam)
        gDuelMenu->kind = gProgress->duelKind;
    backToPlates();
}

void movePoints(i32 step)
{
    constexpr i32 kLimits = 3;
    moveTo(&gDuelMenu->points, wrap(gDuelMenu->points + step, kLimits));
}

void confirmPoints(i32 *)
{
    if (!refuse())
        start();
}

void cancelPoints(i32 *)
{
    DuelMenu_ClipGoto(kDuelLevelPoints, kOff);
    play("fl_dp_%d_cansel", gDuelMenu->plate + 1);
    enter(kDuelLevelKinds);
}

void moveSetting(i32 step)
{
    moveTo(&gDuelMenu->setting, wrap(gDuelMenu->setting + step, kDuelSettingRows));
    // Setting 2 shows message 7.
    gDuelMenu->line = gDuelMenu->setting + kDuelSettingLines;
}

void sendOtherSide(const char *label)
{
    if (gDuelMenu->editedSetting != kDuelTransformation)
        return;
    // The cursor's own clip is reached through DuelMenu_ClipGoto; this finds the list of the side
    // that is not being edited, so that its chosen value changes its look as well.
    const i32 side = gDuelMenu->side ^ 1;
    const ClipName name = DuelMenu_NameListed(kDuelTransformation, side, gDuelMenu->values[side]);
    Clip_Goto(&gDuelMenu->player, nullptr, name.text, label);
}

void confirmSetting(i32 *)
{
    DuelMenu_ClipGoto(kDuelLevelSettings, kPressed);
    Screen_PlaySound(kScreenConfirm);
    // This row has no entry in kDuelRules, so it must turn off here, before DuelMenu_SetupValue
    // uses the setting as an index.
    if (gDuelMenu->setting == kDuelDefaults) {
        gDuelMenu->resetState = kDuelResetOpen;
        return;
    }
    // The values, the side and editedSetting must be in place before the level is entered, because
    // entering it lights the clip that they name.
    DuelMenu_SetupValue();
    gDuelMenu->editedSetting = gDuelMenu->setting;
    Flash_GotoLabel(&gDuelMenu->player, "fl_value", 1);
    enter(kDuelLevelValues);
    sendOtherSide(kPressed);
}

void cancelSettings(i32 *)
{
    DuelMenu_ClipGoto(kDuelLevelSettings, kOff);
    IconWin_Open();
    MsgWin_SetText(gDuelMenu->messages);
    backToPlates();
}

void moveValue(i32 step)
{
    // This changes the menu's copy; the save's rule stays as it is until confirmValue.
    i32 *value = &gDuelMenu->values[gDuelMenu->side];
    moveTo(value, wrap(*value + step, gDuelMenu->valueCount));
}

void switchSide()
{
    DuelMenu_ClipGoto(kDuelLevelValues, kPressed);
    gDuelMenu->side ^= 1;
    DuelMenu_ClipGoto(kDuelLevelValues, kOn);
    Screen_PlaySound(kScreenMove);
}

void closeValues()
{
    DuelMenu_ClipGoto(kDuelLevelValues, kOff);
    sendOtherSide(kOff);
    Flash_GotoLabel(&gDuelMenu->player, "fl_value_cansel", 1);
    enter(kDuelLevelSettings);
}

void confirmValue(i32 *)
{
    const i32 sides = gDuelMenu->editedSetting == kDuelTransformation ? 2 : 1;
    // Transformation writes two neighbouring rules, places 3 and 4; the other settings write one.
    // It has to come before closeValues, which leads back to the level of settings.
    std::copy_n(gDuelMenu->values, sides, DuelMenu_GetRules() + gDuelMenu->rule);
    closeValues();
    Screen_PlaySound(kScreenConfirm);
}

void cancelValue(i32 *)
{
    closeValues();
}

struct Level {
    void (*move)(i32 step);
    void (*confirm)(i32 *result);
    void (*cancel)(i32 *result);
};
// One row for each DuelLevel, in the same order, since the level is the index.
constexpr Level kLevels[] = {
    {movePlate, confirmPlate, cancelPlate},    {moveKind, confirmKind, cancelKind},
    {movePoints, confirmPoints, cancelPoints}, {moveSetting, confirmSetting, cancelSettings},
    {moveValue, confirmValue, cancelValue},
};

// On the port's own entry nobody speaks.
bool canIdle()
{
    const bool onTagTeam = gDuelMenu->level == kDuelLevelKinds && gDuelMenu->kind == kDuelTagTeam;
    // The levels of settings come after kDuelLevelPoints. An idle voice line there would overwrite
    // the line that chooses the setting's message.
    return gDuelMenu->level <= kDuelLevelPoints && !onTagTeam;
}

} // namespace

void DuelMenu_DescribeKind()
{
    if (gDuelMenu->kind != kDuelTagTeam)
        return DuelMenu_Speak(0, gDuelMenu->kind + kDuelKindLines);
    Voice_StopWithLip();
}

void DuelMenu_Input(i32 *result)
{
    DuelMenuWork *menu = gDuelMenu;
    if (!(menu->player.flags & FlashPlayer::kPad))
        return;
    if (!(menu->flags & DuelMenuWork::kInputBegun)) {
        menu->flags |= DuelMenuWork::kInputBegun;
        DuelMenu_ClipGoto(kDuelLevelPlates, kOn);
    }

    const PadState &pad = gPad[0];
    const Level &level = kLevels[menu->level];
    const bool hasSides = menu->level == kDuelLevelValues && menu->editedSetting == kDuelTransformation;
    // Taken out and set to 0 for the branches that act on a button; the last branch puts it back,
    // so the count goes on while nothing is pressed.
    const i32 idleFrames = std::exchange(menu->idleFrames, 0);
    // One action is taken per frame, and the earlier branch wins: up goes before down, and moving
    // before confirming.
    if (pad.gameRepeat & kGameUp) {
        level.move(-1);
    } else if (pad.gameRepeat & kGameDown) {
        level.move(1);
    } else if (hasSides && pad.gameRepeat & (kGameLeft | kGameRight)) {
        switchSide();
    } else if (pad.gamePressed & kGameCross) {
        level.confirm(result);
    } else if (pad.gamePressed & kGameTriangle) {
        level.cancel(result);
        Screen_PlaySound(kScreenCancel);
    } else {
        menu->idleFrames = idleFrames;
        if (canIdle())
            DuelMenu_Idle();
    }
}
