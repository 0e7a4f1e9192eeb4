// The battle's display: gauges, timer, prompts and notices.
//
// Each group is a module with a tree of nodes (hud/node.h), whose sprites (hud/sprites.h) are set every frame.
// Animations advance while a group is drawn, and their random numbers are the game's, so Hud_Draw runs in every frame
// of a battle.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct HudNode;
struct Ramp;
struct TexSet;

struct HudWork {
    static constexpr u8 kGauges = 1, kTimer = 2, kNotices = 4, kCombo = 8, kPrompts = 16, kAll = 31;

    Ref<HudNode> gaugeRoot, timerRoot, teamRoot, noticeRoot, comboRoot, promptRoot, captionRoot;
    Ref<TexSet> texSetMain, texSetNotice, texSetCombo, texSetPrompt, texSetCaption;
    u8 showFlags;
    i32 replayMode; // 0 only the caption, 1 as in a fight, 2 nothing
    i32 actors[2];  // whom the sides show
    i32 isTaskDone; // the lesson's, in the last frame that ran
};

extern Ref<HudWork> gHud; // null outside battles

void Hud_Init();
void Hud_Term();
void Hud_Reset();
void Hud_PreUpdate();
void Hud_Draw();
void Hud_SlideOut(Real seconds);
void Hud_SlideIn(Real seconds);
void Hud_SetReplayMode(i32 mode); // 1 also shows the replay mark

// Groups of the display, 1 to show.
void Hud_ShowAll(i32 on);
void Hud_ShowGauges(i32 on);
void Hud_ShowTimer(i32 on);
void Hud_ShowNotice(i32 on);
void Hud_ShowCombo(i32 on);
void Hud_ShowPrompt(i32 on);

bool Hud_ShowsGauges(); // demonstrations never do, and replays only when their viewer wants it

// Lets the next sprites send their pictures to graphics memory again.
void Hud_ClearTexMarks();

// For the modules.
bool Hud_IsPaused();
i32 Hud_GetActor(i32 side); // a tag battle shows whom the view or each half follows, and one view his target

// To the gauges: how his stats are changed, and how far his ki must recover.
void Hud_FeedStats(i32 side, i32 actor);

// BtlText_DrawEntryName finds the names of his skills.
void Hud_SelectNames(i32 side);

// Stands still while the battle is paused. Returns 1 in a frame in which the ramp arrives.
i32 HudRamp_Step(Ramp *ramp);

// For a ramp that has arrived at 0 or 1: to the other end.
void HudRamp_SwingBack(Ramp *ramp, Real seconds);
i32 HudRamp_GetAlpha(const Ramp *ramp); // solid at 1

// Whether a side is drawn at the left.
bool Hud_IsLeft(i32 side);
