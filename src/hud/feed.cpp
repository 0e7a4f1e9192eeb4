// What the display is told of the fighters, before each frame of a battle.
#include "battle/game.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "battle/side.h"
#include "battle/tag.h"
#include "core/environment.h"
#include "hud/combo.h"
#include "hud/gauges/gauges.h"
#include "hud/hud.h"
#include "hud/notices.h"
#include "hud/prompts.h"
#include "hud/queries.h"
#include "hud/team.h"
#include "hud/timer.h"
#include "net/session.h"
#include "watch/pads/clash.h"

#include <algorithm>

namespace {

// A render test shows everything that there is.
bool isPreview()
{
    return Port_GetTestEnv("KLX_HUD_PREVIEW_CAPTURE");
}

// With one view of a tag-team battle, side 0 is the fighter being watched and side 1 his target,
// so actors[0] must be set first. Otherwise each side has its own view's fighter.
void chooseActors()
{
    const bool isWhole = TagBattle_Active() && !Battle_IsSplitScreen();
    gHud->actors[0] = isWhole ? TagBattle_ViewActor() : TagBattle_SplitViewActor(0);
    gHud->actors[1] = isWhole ? TagBattle_Target(gHud->actors[0]) : TagBattle_SplitViewActor(1);
}

void feedStatIcons(i32 side, i32 actor)
{
    if (isPreview()) {
        HudGauge_SetStatIcons(side, side ? 7 : 15, side ? 3 : 7);
        return;
    }
    // The place in this list is the icon's bit: attack 0, technique 1, defence 2, speed 3. With
    // attack raised and defence lowered, shown is 1 + 4 = 5 and positive is 1, so a bit set only
    // in shown means a lowered value.
    const i32 changes[] = {BtlCtrl_GetAttackMod(actor), BtlCtrl_GetTechniqueMod(actor), BtlCtrl_GetDefenceMod(actor),
                           BtlCtrl_GetSpeedMod(actor)};
    u32 shown = 0, positive = 0;
    for (i32 icon = 0; icon < 4; icon++) {
        shown |= u32{changes[icon] != 0} << icon;
        positive |= u32{changes[icon] > 0} << icon;
    }
    HudGauge_SetStatIcons(side, shown, positive);
}

void feedGauges(i32 side, i32 actor)
{
    HudGauge_SetHp(side, BtlSide_GetHp(actor));
    HudGauge_SetKi(side, BtlSide_GetKi(actor));
    Hud_FeedStats(side, actor);
    HudGauge_SetBlast(side, BtlSide_GetBlast(actor));
    HudGauge_SetMaxPower(side, BtlSide_GetMaxPower(actor));
    HudGauge_SetFighter(side, BtlCtrl_GetObj(actor));
}

// The side passed in is the one that dealt the damage; the shake goes to the other one. 999 shakes
// for 5 frames by 2, 1000 for 10 frames by 2, and 9999 for 15 frames by 3.
void shakeVictim(i32 side, i32 damage)
{
    if (damage >= 9999)
        HudGauge_ShakeHp(1 - side, 15, 3);
    else if (damage >= 1000)
        HudGauge_ShakeHp(1 - side, 10, 2);
    else
        HudGauge_ShakeHp(1 - side, 5, 2);
}

void feedCombo(i32 side, i32 actor)
{
    const i32 isNewHit = BtlSide_IsComboHitNew(actor);
    if (isNewHit == 1) {
        // A clash count other than zero takes the place of the combo's hits.
        const i32 clashes = BtlCtrl_GetClashCount(actor);
        HudCombo_SetHits(side, static_cast<u32>(clashes ? clashes : BtlSide_GetComboHits(actor)));
    }
    if (BtlCtrl_GetNewDamage(actor)) {
        const i32 damage = BtlSide_GetComboDamage(actor);
        // A negative value would hide the number, so it isn't passed on; the victim's gauge still
        // shakes.
        if (damage >= 0)
            HudCombo_SetDamage(side, damage, isNewHit);
        shakeVictim(side, damage);
    }
    // This comes last so that a combo that is over is hidden even if a hit was fed just above.
    if (!BtlSide_IsComboShown(actor)) {
        HudCombo_SetHits(side, 0);
        HudCombo_SetDamage(side, -1, isNewHit);
    }
}

// Unlike the combo's numbers, messages are fed during a pause too. Several may be due in one
// frame; they are then sent in the order below.
void feedMessages(i32 side, i32 actor)
{
    const i32 text = BtlCtrl_GetComboText(actor);
    if (text >= 0)
        HudCombo_SetText(side, text);
    if (BtlCtrl_IsMaxPowerNew(actor)) {
        HudCombo_SetMessage(side, 1);
        HudGauge_ShakeKi(side, 8, 2);
    }
    if (BtlCtrl_TestFlag71(actor))
        HudCombo_SetMessage(side, 0);
    if (BtlCtrl_IsLockOnNew(actor))
        HudCombo_SetMessage(side, 2);
    if (BtlCtrl_HitFirst(actor))
        HudCombo_SetMessage(side, 3);
    if (BtlCtrl_IsPromptAnswered(actor))
        HudCombo_SetMessage(side, 4);
}

void feedButton(i32 side, i32 actor)
{
    // Kinds 0 and 1 share the first row of four buttons. Icon 6 of kind 2 becomes button 4 * 1 + 2
    // = 6 in layout 6 / 4 = 1.
    constexpr u32 kRows[] = {0, 0, 1, 2}; // of prompts, by their kind
    constexpr u32 kMash = 12;

    i32 icon = 0, kind = 0, layout = 0;
    if (BtlCtrl_GetChangePrompt(actor, &icon, &kind, nullptr)) {
        HudPrompt_SetButton(side, 4 * kRows[kind] + static_cast<u32>(icon % 4), icon / 4);
        return;
    }
    const bool isFirstLayout = BtlCtrl_MustMashAlt(actor);
    // BtlCtrl_MustMash is asked only if the first test fails, so layout is still 0 after a
    // first-layout prompt and the last line below puts 1 in its place.
    if (!isFirstLayout && !BtlCtrl_MustMash(actor, &layout)) {
        HudPrompt_ClearButton(side);
        return;
    }
    // In a net battle only this machine's own side may show the single button in place of the mash
    // prompt.
    const bool isMine = !Port_NetActive() || Port_NetMe() == side;
    if (Port_ClashSquare() && isMine)
        HudPrompt_SetButton(side, 1, 0);
    else
        HudPrompt_SetButton(side, kMash, isFirstLayout ? 1 : layout);
}

// The kind of buttons chooses the picture: kind 3 shows the stick, icon 5, and the others the
// row's own icon, so row 4 gives 75. The slot is passed on only for kinds other than stick and
// hold, which get -1.
void offerTechnique(i32 side, i32 row, i32 buttons, i32 slot)
{
    constexpr i32 kFirstRow = 71, kStick = 5, kNoButtonKind = 3, kHold = 1;

    const bool isStick = buttons == kNoButtonKind;
    const i32 icon = isStick ? kStick : row + kFirstRow;
    HudPrompt_SetCommand(side, 1, &icon, &buttons, isStick || buttons == kHold ? -1 : slot);
}

// The buttons with a plus between them.
void offerSwitch(i32 side, const i32 icons[2], i32 count, i32 mode, i32 layout)
{
    constexpr i32 kPlus = 32, kAnimated = 2;
    constexpr i32 kDirections = 16, kDirectionsEnd = 20;
    constexpr i32 kKinds[] = {3, 2, 1};

    // The buttons go to places 0 and 2 around the plus. One button gives a length of 2 * 1 - 1 =
    // 1, which leaves the plus out; two give 3. The arrays have no room for a third button.
    i32 shown[3] = {0, kPlus, 0}, kinds[3] = {0, kAnimated, 0};
    for (i32 i = 0; i < count; i++) {
        const bool isDirection = icons[i] >= kDirections && icons[i] < kDirectionsEnd;
        // Directions have four pictures per layout: icon 17 in layout 1 becomes 21. Other icons
        // are the same in every layout.
        shown[2 * i] = isDirection ? icons[i] + 4 * layout : icons[i];
        kinds[2 * i] = isDirection ? kAnimated : kKinds[mode];
    }
    HudPrompt_SetCommand(side, static_cast<u32>(2 * count - 1), shown, kinds, -1);
}

// An accepted prompt goes before a technique, and a technique before a switch. With none of them
// the command is cleared, except during a pause, when the last one stays.
void feedCommand(i32 side, i32 actor)
{
    i32 row = 0, buttons = 0, slot = 0;
    i32 icons[2] = {}, count = 0, mode = 0, layout = 0;
    if (BtlCtrl_IsPromptAccepted(actor))
        HudPrompt_AcceptCommand(side);
    else if (BtlCtrl_GetTechPromptAlt(actor, &row, &buttons, &slot))
        offerTechnique(side, row, buttons, slot);
    else if (BtlCtrl_GetSwitchPrompt(actor, icons, &count, &mode, &layout, nullptr) && count > 0)
        offerSwitch(side, icons, count, mode, layout);
    else if (!Hud_IsPaused())
        HudPrompt_ClearCommand(side);
}

void feedTeam(i32 side, i32 actor)
{
    if (BtlCtrl_ChosePreviousMember(actor))
        HudTeam_StartFlipNext(side);
    if (BtlCtrl_ChoseNextMember(actor))
        HudTeam_StartFlipPrev(side);
    // The count includes the fighter in battle, so three alive leave two in reserve. Zero or less
    // is passed on as it is.
    const i32 alive = BtlSide_CountAlive(actor);
    HudTeam_SetReserveCount(side, alive > 0 ? alive - 1 : alive);
    HudTeam_SetSwitchGauge(side, BtlSide_GetSwitchGauge(actor));
    HudTeam_SetTargetHp(side, BtlSide_GetSwitchTargetHp(actor));
    HudTeam_SetTargetHpMax(side, BtlSide_GetSwitchTargetHpMax(actor));
    HudTeam_SetTarget(side, BtlSide_GetSwitchTarget(actor));
    const i32 isSwitching = BtlCtrl_IsSwitching(actor);
    HudGauge_SetSwitching(side, isSwitching);
    HudTeam_SetSwitching(side, isSwitching);
}

// The side is a place on the display, the actor the fighter shown there; setters take the first
// and battle queries the second.
void feedSide(i32 side)
{
    const i32 actor = Hud_GetActor(side);
    feedGauges(side, actor);
    // A preview must skip this, since feedCombo would hide the sample numbers whenever no combo is
    // on. A pause leaves the numbers as they were.
    if (!isPreview() && !Hud_IsPaused())
        feedCombo(side, actor);
    feedMessages(side, actor);
    feedButton(side, actor);
    feedCommand(side, actor);
    if (!BtlCtrl_StandsStill(actor))
        feedTeam(side, actor);
}

// What the fighter has done stays on his record while he or the battle stands still.
void announceTask()
{
    constexpr i32 kTaskDone = 8;

    if (Hud_IsPaused())
        return;
    // The notice appears only when the bit goes from clear to set. Returning early in a pause
    // keeps the old isTaskDone, so the end of a pause doesn't announce the same task again.
    const i32 isDone = BtlCtrl_TestProgressFrameBit();
    if (isDone && !gHud->isTaskDone)
        HudNotice_Show(kTaskDone);
    gHud->isTaskDone = isDone;
}

void showPreviewCombos()
{
    // The flag lasts as long as the program, so the sample numbers are set once and a later battle
    // doesn't get them again.
    static bool isDone;
    if (isDone)
        return;
    isDone = true;
    HudCombo_SetHits(0, 12);
    HudCombo_SetDamage(0, 4680, 0);
    HudCombo_SetHits(1, 8);
    HudCombo_SetDamage(1, 2340, 0);
}

} // namespace

void Hud_FeedStats(i32 side, i32 actor)
{
    // Only an exhausted fighter has a reserve mark, at the ki he must recover to; 0 stands for
    // none.
    HudGauge_SetKiReserve(side, BtlSide_IsExhausted(actor) ? BtlSide_GetKiRecoverTo(actor) : 0);
    feedStatIcons(side, actor);
}

void Hud_PreUpdate()
{
    // In this mode the timer's place shows the number of beaten opponents instead of the time
    // left.
    if (Battle_GetMode() == kModePool)
        HudTimer_SetCount(BtlCtrl_CountBeaten());
    else
        HudTimer_SetTime(BtlSeq_GetTimeLeft());
    HudNotice_ShowReplayMark(BtlGame_IsReplay() && gHud->replayMode == 1);
    chooseActors();
    for (i32 side = 0; side < 2; side++)
        feedSide(side);
    announceTask();
    if (isPreview())
        showPreviewCombos();
}
