/*
 * Updates the battle display's node trees and draws them if the frame's Shown allows it. Hud_Draw
 * picks the way by mode: a demo runs only the caption, a replay goes by gHud->replayMode, and a
 * battle by whether it is a tag-team one. Both sides share the nodes of the team, gauge, prompt
 * and combo trees, so a side must be selected before each run of such a tree.
 */
#include "battle/game.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/hud.h"
#include "gs/placement/placement.h"
#include "hud/combo.h"
#include "hud/gauges/gauges.h"
#include "hud/hud.h"
#include "hud/node.h"
#include "hud/notices.h"
#include "hud/passes.h"
#include "hud/prompts.h"
#include "hud/team.h"
#include "menus/port_screen.h"
#include "sys/math/matrix_stack.h"

namespace {

// Of replays.
constexpr i32 kCaptionOnly = 0, kEverything = 1, kNothing = 2;

struct Shown {
    bool team = false;
    bool gauges = false;  // with the timer
    bool isDrawn = false; // otherwise the groups are only brought up to date
};

void run(HudNode *root, const Shown &shown)
{
    HudNode_Update(root);
    if (shown.isDrawn)
        HudNode_Draw(root, 0);
}

void runGauges(const Shown &shown)
{
    for (i32 side = 0; side < 2 && shown.team; side++) {
        HudTeam_SelectSide(side);
        run(gHud->teamRoot, shown);
    }
    for (i32 side = 0; side < 2 && shown.gauges; side++) {
        HudGfx_ClearAlpha();
        HudGauge_SelectSide(side);
        run(gHud->gaugeRoot, shown);
    }
}

void runPrompts(const Shown &shown)
{
    const i32 views = Battle_IsSplitScreen() ? 2 : 1;
    for (i32 side = 0; side < views; side++) {
        HudPrompt_SelectSide(side);
        run(gHud->promptRoot, shown);
    }
    if (shown.isDrawn)
        HudPrompt_DrawNames();
}

void runCombos(const Shown &shown)
{
    for (i32 side = 0; side < 2; side++) {
        HudCombo_SelectSide(side);
        run(gHud->comboRoot, shown);
    }
    if (shown.isDrawn)
        HudCombo_DrawText();
}

void runGroups(const Shown &shown)
{
    const u8 groups = gHud->showFlags;
    if (groups & HudWork::kGauges)
        runGauges(shown);
    // The timer needs its own flag and the gauges' permission, so a tag-team battle hides it even
    // with kTimer set.
    if (groups & HudWork::kTimer && shown.gauges)
        run(gHud->timerRoot, shown);
    if (groups & HudWork::kPrompts)
        runPrompts(shown);
    if (groups & HudWork::kCombo)
        runCombos(shown);
    if (groups & HudWork::kNotices)
        run(gHud->noticeRoot, shown);
}

void runReplay()
{
    const i32 mode = gHud->replayMode;
    if (mode < kCaptionOnly || mode > kNothing)
        return;
    // Hud_PreUpdate turns the mark on in mode 1. This must come before runGroups, which runs the
    // notices.
    if (!(gHud->showFlags & HudWork::kGauges))
        HudNotice_ShowReplayMark(0);
    // Modes 0 and 2 still update the groups without drawing them, so their state keeps up with the
    // replay. Mode 0 then draws the caption alone, mode 2 nothing.
    runGroups({.team = true, .gauges = true, .isDrawn = mode == kEverything});
    run(gHud->captionRoot, {.isDrawn = mode == kCaptionOnly});
}

void runBattle()
{
    // Tag-team battles have a display of their own.
    const bool isTag = TagBattle_Active();
    // Story mode loses only the team panels. Tag-team battles keep the prompts, combos and
    // notices.
    runGroups({.team = !isTag && Battle_GetMode() != kModeStory, .gauges = !isTag, .isDrawn = true});
}

} // namespace

bool Hud_ShowsGauges()
{
    if (Battle_GetMode() == kModeDemo || (BtlGame_IsReplay() && gHud->replayMode != kEverything))
        return false;
    return gHud->showFlags & HudWork::kGauges;
}

void Hud_Draw()
{
    Vu0Cur_ResetStack();
    Vu0Cur_LoadIdentity();
    HudGfx_SetEnv();
    Port_GsMarker(kMarkerHudMiddle);
    if (Battle_GetMode() == kModeDemo)
        run(gHud->captionRoot, {.isDrawn = true});
    else if (BtlGame_IsReplay())
        runReplay();
    else
        runBattle();
    PortQvo_SparSign();
    TagBattle_DrawRoster();
    Hud_ClearTexMarks();
}
