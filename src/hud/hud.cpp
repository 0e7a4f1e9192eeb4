/*
 * Sets up the battle's display and passes resets, slides and the end of a battle on to its
 * modules. Hud_Init creates the shared record gHud and binds the picture sets that the modules are
 * given; most functions here use gHud without checking it, so they may run only between Hud_Init
 * and Hud_Term. The record also holds which groups are shown, as bits changed through one helper.
 * The rest are small services for the modules: pause, names, sides and ramps that run between 0
 * and 1.
 */
#include "hud/hud.h"

#include "battle/work.h"
#include "hud/caption.h"
#include "hud/combo.h"
#include "hud/gauges/gauges.h"
#include "hud/menu/battle_menu.h"
#include "hud/notices.h"
#include "hud/pictures.h"
#include "hud/prompts.h"
#include "hud/queries.h"
#include "hud/sprites.h"
#include "hud/team.h"
#include "hud/timer.h"
#include "net/session.h"
#include "objects/object.h"
#include "sys/heap.h"
#include "sys/ramp.h"

Ref<HudWork> gHud;

void Hud_Init()
{
    // The record and its sets must exist first, since the modules get their sets, and the places
    // for their roots, from it.
    gHud = Heap_New<HudWork>();
    gHud->texSetMain = HudRes_Bind(1, kHudPictures);
    gHud->texSetPrompt = HudRes_Bind(2, 9);
    gHud->texSetCaption = HudRes_Bind(3, 2);
    gHud->texSetNotice = HudRes_Bind(4, 9);
    gHud->texSetCombo = HudRes_Bind(5, 8);

    HudGauge_Init(&gHud->gaugeRoot, gHud->texSetMain);
    HudTimer_Init(&gHud->timerRoot, gHud->texSetMain);
    HudTeam_Init(&gHud->teamRoot, gHud->texSetMain);
    HudNotice_Init(&gHud->noticeRoot, gHud->texSetNotice);
    HudCombo_Init(&gHud->comboRoot, gHud->texSetCombo);
    HudPrompt_Init(&gHud->promptRoot, gHud->texSetPrompt);
    HudCaption_Init(&gHud->captionRoot, gHud->texSetCaption);
}

void Hud_Term()
{
    // The tag gauges go first: they pass through HudGauge_Term one by one and then put back the
    // main record, which the next call ends. gHud is freed last.
    HudGauge_TagTerm();
    HudGauge_Term();
    HudTimer_Term();
    HudTeam_Term();
    HudNotice_Term();
    HudCombo_Term();
    HudPrompt_Term();
    HudCaption_Term();
    Heap_Free(gHud);
    gHud = nullptr;
}

void Hud_Reset()
{
    // Drops the fighters' records instead of resetting them; they are made anew when next drawn.
    HudGauge_TagTerm();
    HudGauge_Reset();
    HudTeam_Reset();
    HudCombo_Reset();
    HudNotice_Reset();
    HudTimer_Reset();
    HudPrompt_Reset();
    // After a reset all groups are hidden until they are asked for again.
    Hud_ShowAll(0);
}

// Notices and the caption take no part in the slides.
void Hud_SlideOut(Real seconds)
{
    HudGauge_SlideOut(seconds);
    HudTeam_SlideOut(seconds);
    HudTimer_SlideOut(seconds);
    HudPrompt_SlideOut(seconds);
    HudCombo_SlideOut(seconds);
}

void Hud_SlideIn(Real seconds)
{
    HudGauge_SlideIn(seconds);
    HudTeam_SlideIn(seconds);
    HudTimer_SlideIn(seconds);
    HudPrompt_SlideIn(seconds);
    HudCombo_SlideIn(seconds);
}

void Hud_SetReplayMode(i32 mode)
{
    gHud->replayMode = mode;
}

static void show(u8 groups, i32 on)
{
    // Only the lowest bit of on counts, so 2 hides like 0. Other groups keep their bits: hiding
    // the timer turns 31 into 29.
    gHud->showFlags = static_cast<u8>(on & 1 ? gHud->showFlags | groups : gHud->showFlags & ~groups);
}

void Hud_ShowAll(i32 on)
{
    show(HudWork::kAll, on);
}

void Hud_ShowGauges(i32 on)
{
    show(HudWork::kGauges, on);
}

void Hud_ShowTimer(i32 on)
{
    show(HudWork::kTimer, on);
}

void Hud_ShowNotice(i32 on)
{
    show(HudWork::kNotices, on);
}

void Hud_ShowCombo(i32 on)
{
    show(HudWork::kCombo, on);
}

void Hud_ShowPrompt(i32 on)
{
    show(HudWork::kPrompts, on);
}

void Hud_ClearTexMarks()
{
    HudRes_ClearMarks(gHud->texSetMain);
    HudRes_ClearMarks(gHud->texSetNotice);
    HudRes_ClearMarks(gHud->texSetCombo);
    HudRes_ClearMarks(gHud->texSetPrompt);
    HudRes_ClearMarks(gHud->texSetCaption);
}

bool Hud_IsPaused()
{
    return gBattleWork.flags & BattleWork::kPaused;
}

i32 Hud_GetActor(i32 side)
{
    return gHud->actors[side];
}

void Hud_SelectNames(i32 side)
{
    const BtlObj *object = BtlCtrl_GetObj(Hud_GetActor(side));
    // Without a fighter object the list is set to null, so the previous fighter's list isn't kept.
    BtlMenu_SetNameList(object ? object->files.skillList : nullptr);
}

i32 HudRamp_Step(Ramp *ramp)
{
    // In a pause the ramp isn't stepped, and the result is 0 even if it stands at its end.
    return !Hud_IsPaused() && Ramp_Step(ramp);
}

void HudRamp_SwingBack(Ramp *ramp, Real seconds)
{
    // Anything but 0 counts as up, so a ramp stopped at 0.4 would jump to 1 before falling.
    const bool wasUp = ramp->value != 0.0_r;
    Ramp_Start(ramp, seconds, wasUp ? 1.0_r : 0.0_r, wasUp ? 0.0_r : 1.0_r);
}

i32 HudRamp_GetAlpha(const Ramp *ramp)
{
    return i32(ramp->value * 128.0_r);
}

bool Hud_IsLeft(i32 side)
{
    // Port_HudSwap gives the number of the side at the left: with 0 it is side 0, with 1 the sides
    // have changed places.
    return side == Port_HudSwap();
}
