/*
 * Ties the steps of the card dialogues to the pages they show and gives those dialogues their
 * common moves. McFlow_GoTo enters a step and resets its timer, its answer and the card step; the
 * dialogue then calls an asking, waiting or performing helper on each update until it reports a
 * result or goes to another step. The helpers share the timer in gMcFlow, so a step that wants
 * another length has to set it after McFlow_GoTo.
 */
#include "modes/save/card_pages.h"

#include "menus/screen.h"
#include "sys/screen/dialog.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kPageFrames = 120;
constexpr i32 kAnswerFrames = 12;
constexpr i32 kCursorNo = 1;

constexpr bool kOptional = false, kNeeded = true;
constexpr McPage kPages[] = {
    {kStepAskRestart, kOptional, 1, 3, 0},     {kStepAskLoad, kOptional, 1, 4, 54},
    {kStepCheckCard, kOptional, 0, 5, 40},     {kStepCheckToLoad, kOptional, 0, 5, 40},
    {kStepCheckAtBoot, kOptional, 0, 5, 0},    {kStepFindSave, kOptional, 0, 5, 40},
    {kStepAskNoCard, kNeeded, 1, 6, 0},        {kStepAskNoSpace, kNeeded, 1, 7, 0},
    {kStepAskUnsaved, kNeeded, 1, 8, 0},       {kStepAskCreate, kOptional, 1, 9, 0},
    {kStepCreate, kOptional, 0, 10, 44},       {kStepAskSave, kOptional, 1, 13, 47},
    {kStepAskOverwrite, kOptional, 1, 14, 48}, {kStepAskNewCard, kNeeded, 1, 15, 0},
    {kStepWrite, kOptional, 0, 16, 50},        {kStepWritten, kOptional, 0, 17, 51},
    {kStepWriteFailed, kNeeded, 0, 18, 52},    {kStepAskStopSaving, kNeeded, 1, 19, 19},
    {kStepRead, kOptional, 0, 20, 55},         {kStepHaveRead, kOptional, 0, 21, 56},
    {kStepReadFailed, kNeeded, 0, 22, 57},     {kStepAskStopLoading, kNeeded, 1, 23, 23},
    {kStepAskFormat, kNeeded, 1, 24, 24},      {kStepFormat, kNeeded, 0, 25, 25},
    {kStepFormatted, kNeeded, 0, 26, 26},      {kStepFormatFailed, kNeeded, 0, 27, 27},
    {kStepNoCard, kNeeded, 0, 28, 28},         {kStepNoSave, kNeeded, 0, 29, 58},
    {kStepDamaged, kNeeded, 0, 30, 59},        {kStepNoSpace, kNeeded, 0, 31, 60},
    {kStepMeasure, kOptional, 0, 5, 40},       {kStepAskSaveOptions, kOptional, 1, 32, 0},
    {kStepAskComplete, kOptional, 1, 14, 48},  {kStepComplete, kOptional, 0, 16, 50},
    {kStepScanSlot, kOptional, 0, 0, 40},      {kStepNextSlot, kOptional, 0, 0, 40},
    {kStepAskLeave, kNeeded, 1, 0, 61},
};

// While a replay flow runs, the second text column counts. For kStepRead that gives 20 for the
// progress, 55 for loading a replay and 40 during the scan, the same text as on the checks around
// it.
i32 getMessage(const McPage &page)
{
    const McFlowRules &rules = McFlow_GetRules();
    if (!rules.isReplay)
        return page.message;
    // To the player, reading the heads of all replays is one look at the card.
    return rules.step == McFlow_UpdateReplayScan && page.step == kStepRead ? 40 : page.replayMessage;
}

// On other questions the cursor stays where the last answer left it.
bool opensOnNo(i32 step)
{
    const bool stopsReplay = step == kStepAskStopSaving && McFlow_GetRules().isReplay;
    return stopsReplay || step == kStepAskOverwrite || step == kStepAskComplete || step == kStepAskStopLoading;
}

} // namespace

const McPage *McFlow_FindPage(i32 step)
{
    const McPage *page = std::ranges::find(kPages, step, &McPage::step);
    return page == std::end(kPages) ? nullptr : page;
}

void McFlow_OpenWindow()
{
    Dialog_SetLayout(1);
    Dialog_SetCursor(kCursorNo);
    Dialog_SetTitle(0);
    Dialog_Start(kDialogOpen);
    gMcFlow->answer = 0;
}

void McFlow_DrawPage()
{
    const McPage *page = McFlow_FindPage(gMcFlow->step);
    // A step without a page, such as kStepClose, keeps the last text and shows no choices.
    if (page)
        gMcFlow->msg = getMessage(*page);
    Dialog_SetChoices(page && page->choices);
    Dialog_SetMsg(gMcFlow->msg);
    Dialog_Draw(1);
}

void McFlow_GoTo(i32 step)
{
    gMcFlow->step = step;
    gMcFlow->timer = kPageFrames;
    gMcFlow->answer = 0;
    McCard_ResetStep();
    const McPage *page = McFlow_FindPage(step);
    if (page && page->choices)
        Dialog_SetCursor(opensOnNo(step) ? kCursorNo : gDialog->cursor);
}

i32 McFlow_Ask()
{
    McFlowWork *flow = gMcFlow;
    // The answer is kept until McFlow_GoTo or the caller clears it. With pages on, a yes sets the
    // timer to 12, so 12 calls return 0 and the 13th returns the yes; a no is returned at once.
    if (!flow->answer) {
        flow->answer = sMcQuick == kQuickSilent ? kAnswerYes : Dialog_Input(0);
        flow->timer = sMcQuick == kQuickOff ? kAnswerFrames : 0;
    }
    if (flow->answer == kAnswerYes && flow->timer-- > 0)
        return 0;
    return flow->answer;
}

i32 McFlow_AskAndGo(i32 yes, i32 no)
{
    const i32 answer = McFlow_Ask();
    // The step has already changed when the caller sees the answer.
    if (answer)
        McFlow_GoTo(answer == kAnswerYes ? yes : no);
    return answer;
}

i32 McFlow_AskWithCard(i32 yes, i32 no)
{
    return McFlow_Probe() ? McFlow_AskAndGo(yes, no) : 0;
}

i32 McFlow_IsConfirmed()
{
    return Dialog_IsOpen() && Screen_IsConfirmed();
}

void McFlow_ConfirmAndGo(i32 step)
{
    if (McFlow_IsConfirmed())
        McFlow_GoTo(step);
}

McFlowWait McFlow_Wait()
{
    const i32 left = gMcFlow->timer;
    if (left <= 0)
        return kWaitOver;
    // With pages, 120 calls return kWaitRuns before kWaitOver comes. Otherwise the first call asks
    // the card at once and returns kWaitPolled, and the next call finds the wait over.
    if (sMcQuick == kQuickOff) {
        gMcFlow->timer--;
        McCard_GetInfo(0);
        return kWaitRuns;
    }
    gMcFlow->timer = 0;
    McCard_GetInfoSync(0);
    return kWaitPolled;
}

i32 McFlow_Perform(i32 (*task)(), i32 done, i32 failed)
{
    const McFlowWait wait = McFlow_Wait();
    if (wait == kWaitRuns)
        return 0;
    if (wait == kWaitPolled) {
        if (McFlow_HasFatalError())
            McFlow_GoTo(failed);
        return 0;
    }
    // Called again on later updates until it returns nonzero or the card reports an error. The
    // done step is entered before the 1 is returned, so a caller can still go elsewhere.
    if (task()) {
        McFlow_GoTo(done);
        return 1;
    }
    if (gMcCardPort[0].syncResult < 0)
        McFlow_GoTo(failed);
    return 0;
}

i32 McFlow_IsTimeUp()
{
    constexpr i32 kShownFrames[] = {kPageFrames, 0, 30}; // by McQuick
    // Counts from kPageFrames, the value that McFlow_GoTo sets: with a limit of 30, the 31st call,
    // at timer 90, is the first to return true. Later calls stay true as the timer sinks below
    // zero.
    return kPageFrames - gMcFlow->timer-- >= kShownFrames[sMcQuick];
}

void McFlow_Succeed()
{
    gMcFlow->flags |= McFlowWork::kSucceeded;
    McFlow_GoTo(kStepClose);
}

i32 McFlow_HasCard()
{
    return gMcCardPort[0].cardType == McCardPort::kConsoleCard;
}

i32 McFlow_HasFatalError()
{
    return McCard_IsFatalError(gMcCardPort[0].syncResult);
}

i32 McFlow_Probe()
{
    McCard_Probe(0);
    if (!McFlow_HasFatalError())
        return 1;
    McFlow_GoTo(kStepNoCard);
    return 0;
}
