// The pages of the dialogues around the memory card, and what their steps do with them.
#pragma once

#include "modes/save/card_flow_work.h"

struct McPage {
    McFlowStep step;
    bool isNeeded; // also by players who want no pages
    u8 choices;
    u8 message; // in the texts of the dialog
    u8 replayMessage;
};

// Null for the steps around the pages.
const McPage *McFlow_FindPage(i32 step);
void McFlow_OpenWindow();
void McFlow_DrawPage();

// Enters a step: two seconds for those that wait, and no answer yet for those that ask.
void McFlow_GoTo(i32 step);

constexpr i32 kAnswerYes = 1;
constexpr i32 kAnswerNo = -2;

// For a step that asks: the answer, or 0. Yes takes a moment, in which the plate flashes.
i32 McFlow_Ask();
i32 McFlow_AskAndGo(i32 yes, i32 no);

// For questions that make no sense without a card.
i32 McFlow_AskWithCard(i32 yes, i32 no);

// For a step that tells something: whether the player has read it.
i32 McFlow_IsConfirmed();
void McFlow_ConfirmAndGo(i32 step);

// For a step that waits. The card is asked meanwhile. What it answers counts only without pages, when nothing else is
// waited for; with them, what the step does next finds out by itself.
enum McFlowWait : i32 {
    kWaitRuns,
    kWaitPolled,
    kWaitOver,
};
McFlowWait McFlow_Wait();

// The same for a step that performs a card task after the wait. Returns 1 when the task is done.
i32 McFlow_Perform(i32 (*task)(), i32 done, i32 failed);

i32 McFlow_IsTimeUp();
void McFlow_Succeed();

i32 McFlow_HasCard();
i32 McFlow_HasFatalError();

// Returns 1 while the card can be used; without one it goes to the page that says so.
i32 McFlow_Probe();
