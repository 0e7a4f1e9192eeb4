#include "modes/save/card_pages.h"

#include "sound/sound.h"
#include "sys/pads/pad.h"
#include "sys/screen/dialog.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kPageFrames = 120;
constexpr i32 kAnswerFrames = 12;
constexpr i32 kCursorNo = 1;

constexpr McPage kPages[] = {
    {kStepAskRestart, kWayAsks, 1, 3, 0},       {kStepAskLoad, kWayAsks, 1, 4, 54},
    {kStepCheckCard, kWayPolls, 0, 5, 40},      {kStepCheckToLoad, kWayPolls, 0, 5, 40},
    {kStepCheckAtBoot, kWayPolls, 0, 5, 0},     {kStepFindSave, kWayShort, 0, 5, 40},
    {kStepAskNoCard, kWayTrouble, 1, 6, 0},     {kStepAskNoSpace, kWayTrouble, 1, 7, 0},
    {kStepAskUnsaved, kWayTrouble, 1, 8, 0},    {kStepAskCreate, kWayAsks, 1, 9, 0},
    {kStepCreate, kWayPolls, 0, 10, 44},        {kStepAskSave, kWayAsks, 1, 13, 47},
    {kStepAskOverwrite, kWayAsks, 1, 14, 48},   {kStepAskNewCard, kWayTrouble, 1, 15, 0},
    {kStepWrite, kWayPolls, 0, 16, 50},         {kStepWritten, kWayResult, 0, 17, 51},
    {kStepWriteFailed, kWayTrouble, 0, 18, 52}, {kStepAskStopSaving, kWayTrouble, 1, 19, 19},
    {kStepRead, kWayPolls, 0, 20, 55},          {kStepHaveRead, kWayResult, 0, 21, 56},
    {kStepReadFailed, kWayTrouble, 0, 22, 57},  {kStepAskStopLoading, kWayTrouble, 1, 23, 23},
    {kStepAskFormat, kWayTrouble, 1, 24, 24},   {kStepFormat, kWayTrouble, 0, 25, 25},
    {kStepFormatted, kWayTrouble, 0, 26, 26},   {kStepFormatFailed, kWayTrouble, 0, 27, 27},
    {kStepNoCard, kWayTrouble, 0, 28, 28},      {kStepNoSave, kWayTrouble, 0, 29, 58},
    {kStepDamaged, kWayTrouble, 0, 30, 59},     {kStepNoSpace, kWayTrouble, 0, 31, 60},
    {kStepMeasure, kWayShort, 0, 5, 40},        {kStepAskSaveOptions, kWayAsks, 1, 32, 0},
    {kStepAskComplete, kWayAsks, 1, 14, 48},    {kStepComplete, kWayPolls, 0, 16, 50},
    {kStepScanSlot, kWayShort, 0, 0, 40},       {kStepNextSlot, kWayShort, 0, 0, 40},
    {kStepAskLeave, kWayTrouble, 1, 0, 61},
};

i32 getMessage(const McPage &page)
{
    const i32 type = gMcFlow->type;
    if (type < kFlowReplaySave)
        return page.message;
    // To the player, reading the heads of all replays is one look at the card.
    const bool scans = type == kFlowReplayScan || type == kFlowReplayRemoved;
    return scans && page.step == kStepRead ? 40 : page.replayMessage;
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
        Dialog_SetCursor(kCursorNo);
}

i32 McFlow_Ask()
{
    McFlowWork *flow = gMcFlow;
    if (!flow->answer) {
        flow->answer = Dialog_Input(0);
        flow->timer = kAnswerFrames;
    }
    if (flow->answer == kAnswerYes && flow->timer-- > 0)
        return 0;
    return flow->answer;
}

i32 McFlow_AskAndGo(i32 yes, i32 no)
{
    const i32 answer = McFlow_Ask();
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
    constexpr i32 kMenuSounds = 1, kConfirmSound = 1;
    if (!Dialog_IsOpen() || !(gPad[0].gamePressed & kGameCross))
        return 0;
    Snd_PlaySe(kMenuSounds, kConfirmSound);
    return 1;
}

void McFlow_ConfirmAndGo(i32 step)
{
    if (McFlow_IsConfirmed())
        McFlow_GoTo(step);
}

McFlowWait McFlow_Wait()
{
    const i32 left = gMcFlow->timer--;
    if (left <= 0)
        return kWaitOver;
    return McCard_GetInfo(0) && left == 1 ? kWaitPolled : kWaitRuns;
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
    return gMcFlow->timer-- <= 0;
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
