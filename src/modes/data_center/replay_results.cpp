// What the replay menu does when a dialogue around the memory card has ended.
#include "main/progress.h"
#include "modes/data_center/replay_menu.h"
#include "modes/save/card_flow.h"

namespace {

// After a battle its select screen follows.
void leave()
{
    gReplayMenu->flags |= ReplayMenuWork::kLeaving;
    gReplayMenu->nextStep = 0;
    // Still true after a successful save, as ReplayMenu_Run clears the flag only when its loop has
    // ended.
    if (ReplayMenu_IsSaving())
        gReplayMenu->nextStep = gProgress->duelKind ? kStepDuelTeamSelect : kStepDuelSelect;
}

// The default arguments let it serve as a callback and as a plain call.
void forgetReplays(void * = nullptr, u32 = 0)
{
    Progress_ClearTeams();
    ReplayMenu_RefreshSlot();
}

void goOn(void *, u32)
{
    gReplayMenu->state = kReplayIdle;
}

void showSlot(void *, u32)
{
    gReplayMenu->state = kReplayIdle;
    ReplayMenu_RefreshSlot();
}

void showReplays(void *, u32)
{
    // Tells ReplayMenu_WatchCard that this card has been read, so it starts no second scan.
    gReplayMenu->flags |= ReplayMenuWork::kScanned;
    showSlot(nullptr, 0);
}

void watch(void *, u32)
{
    constexpr i32 kReady = 1;
    // The state stays as it was, so no input gets in while the menu fades out.
    gReplayMenu->flags |= ReplayMenuWork::kLeaving;
    gReplayMenu->nextStep = kReady;
}

void leaveSaved(void *, u32)
{
    leave();
}

void leaveFailed(void *, u32)
{
    gReplayMenu->state = kReplayIdle;
    forgetReplays();
    leave();
}

void leaveUnsaved(void *, u32)
{
    // Also takes the state back to idle, without which ReplayMenu_CheckLeave would go on waiting
    // for the question.
    showSlot(nullptr, 0);
    leave();
}

void leaveWithoutCard(void *, u32)
{
    gReplayMenu->state = kReplayIdle;
    leave();
}

// What to call for each way a flow can end. When the player is asked about leaving, failure counts
// as consent and only a refusal keeps the menu open.
struct Ends {
    McFlowKind flow;
    McFlowCallback *done, *failed, *refused;
};
constexpr Ends kEnds[] = {
    {kFlowReplaySave, leaveSaved, leaveFailed, goOn},          {kFlowReplayLoad, watch, leaveFailed, goOn},
    {kFlowReplayScan, showReplays, leaveFailed, nullptr},      {kFlowReplayAsk, leaveUnsaved, leaveUnsaved, goOn},
    {kFlowReplayRemoved, showSlot, leaveWithoutCard, nullptr},
};

} // namespace

void ReplayMenu_SetCallbacks()
{
    for (const Ends &ends : kEnds) {
        McFlow_SetModeCb(ends.flow, kFlowDone, ends.done, nullptr);
        McFlow_SetModeCb(ends.flow, kFlowFailed, ends.failed, nullptr);
        McFlow_SetModeCb(ends.flow, kFlowRefused, ends.refused, nullptr);
        // The same for each flow: the slots are cleared, but neither the state nor the leaving is
        // touched.
        McFlow_SetModeCb(ends.flow, kFlowCardRemoved, forgetReplays, nullptr);
    }
}
