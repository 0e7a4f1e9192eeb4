// The list of replays on the card, and what else belongs to replays only.
#include "main/progress.h"
#include "modes/save/card_pages.h"

#include <algorithm>

namespace {

constexpr i32 kSlotFrames = 12; // the first slot alone takes as long as other pages

void scanSlot()
{
    McFlowWork *flow = gMcFlow;
    // The findings add up over all slots, so they are cleared at the first one alone.
    if (flow->scanIndex == 0)
        flow->flags &= ~(McFlowWork::kFoundReplay | McFlowWork::kFoundDamaged | McFlowWork::kFoundEmpty);
    McFlow_SetupRequest(1, flow->scanIndex);
    McFlow_GoTo(kStepCheckToLoad);
    // Has to follow McFlow_GoTo, which has just set the timer to its full length.
    if (flow->scanIndex > 0)
        flow->timer = kSlotFrames;
}

void scanNextSlot()
{
    // After the last slot scanIndex stays at kReplaySlots, one past the end, so a new scan has to
    // set it back to 0.
    if (++gMcFlow->scanIndex == McFlowWork::kReplaySlots)
        McFlow_Succeed();
    else
        scanSlot();
}

void noteDamage()
{
    McFlow_ClearSlotInfo(gMcFlow->scanIndex);
    gMcFlow->flags |= McFlowWork::kFoundDamaged;
}

// Reached when the files of a slot could not all be found. A finished search with a result other
// than 0 means that something of the replay is there, which counts as damage; 0 means an empty
// slot. Both go on to the next slot.
void findReplay()
{
    const McCardPort &card = gMcCardPort[0];
    if (!McCard_FindSave(0, &gMcFlow->saveRequest)) {
        if (card.syncResult < 0)
            McFlow_GoTo(kStepNoCard);
        return;
    }
    if (card.syncResult)
        noteDamage();
    else
        gMcFlow->flags |= McFlowWork::kFoundEmpty;
    McFlow_GoTo(kStepNextSlot);
}

i32 readHeadFile()
{
    ReplayHead *head = &gMcFlow->slotHead[gMcFlow->scanIndex];
    return McCard_ReadFile(0, head, sizeof *head, &gMcFlow->saveRequest);
}

void readHead()
{
    // Success and failure lead to the same step, so one unreadable file does not end the scan. The
    // step has changed by the time the head is judged, but scanIndex still names this slot until
    // scanNextSlot raises it.
    if (!McFlow_Perform(readHeadFile, kStepNextSlot, kStepNextSlot))
        return;
    ReplayHead *head = &gMcFlow->slotHead[gMcFlow->scanIndex];
    if (gMcCardPort[0].readFlags != McCardPort::kReadWhole ||
        McCard_Checksum(&head->checkHigh, ReplayHead::kCheckedSize, 0)) {
        noteDamage();
        return;
    }
    McFlow_CopySlotInfo(gMcFlow->scanIndex, head);
    gMcFlow->flags |= McFlowWork::kFoundReplay;
}

} // namespace

void McFlow_ClearSlotInfo(i32 slot)
{
    ReplaySlot *info = &gProgress->replays[slot];
    // The slot still counts as used: there is a file in it, but its fighters are not known.
    info->flags |= ReplaySlot::kUsed;
    for (auto &team : info->fighters)
        std::ranges::fill(team, ReplaySlot::kNoFighter);
}

// Also called after a replay was written, so the list is right without a new scan.
void McFlow_CopySlotInfo(i32 slot, const ReplayHead *head)
{
    ReplaySlot *info = &gProgress->replays[slot];
    info->flags |= ReplaySlot::kUsed;
    for (i32 side = 0; side < 2; side++)
        std::ranges::copy(head->fighters[side], info->fighters[side]);
}

i32 McFlow_AskOrRefuse(i32 yes)
{
    // If the card is missing, the answer is 0 and the flow is on kStepNoCard, so this does not
    // count as a refusal.
    const i32 answer = McFlow_AskWithCard(yes, kStepClose);
    if (answer == kAnswerNo)
        gMcFlow->flags |= McFlowWork::kRefused;
    return answer;
}

// Returns 1 if the step was one of those handled here; callers with steps of their own go on to
// them on 0.
i32 McFlow_StopReplay()
{
    McFlowWork *flow = gMcFlow;
    switch (flow->step) {
    case kStepNoCard:
        // The flag lets the mode hear of the removal once, not on each update of the page.
        // Confirming clears it for the next time.
        if (!(flow->flags & McFlowWork::kCardRemoved))
            McFlow_CallModeRemoved();
        flow->flags |= McFlowWork::kCardRemoved;
        if (McFlow_IsConfirmed()) {
            flow->flags &= ~McFlowWork::kCardRemoved;
            McFlow_GoTo(flow->type == kFlowReplayLoad ? kStepAskStopLoading : kStepAskStopSaving);
        }
        return 1;
    case kStepAskStopSaving:
    case kStepAskStopLoading:
        // Both answers close at first; a no then turns the flow into a scan, which has to come
        // after that.
        if (const i32 answer = McFlow_AskAndGo(kStepClose, kStepClose); answer == kAnswerNo)
            McFlow_BecomeScan(kStepScanSlot);
        else if (answer == kAnswerYes && flow->type == kFlowReplayAsk)
            flow->flags |= McFlowWork::kSucceeded;
        return 1;
    default:
        return 0;
    }
}

void McFlow_UpdateReplayScan()
{
    McFlowWork *flow = gMcFlow;
    switch (flow->step) {
    case kStepScanSlot:
        scanSlot();
        break;
    case kStepNextSlot:
        scanNextSlot();
        break;
    case kStepCheckToLoad:
        McFlow_CheckToLoad(kStepNoCard);
        // McFlow_CheckToLoad may just have entered kStepRead with the full wait, which is cut to
        // 12 here.
        if (flow->step == kStepRead)
            flow->timer = kSlotFrames;
        break;
    case kStepFindSave:
        findReplay();
        break;
    case kStepRead:
        readHead();
        break;
    case kStepNoCard:
        // The page cannot be confirmed before its time is up.
        if (McFlow_IsTimeUp())
            McFlow_ConfirmAndGo(gProgress->replayFlags & ProgressRecord::kReplayWaits ? kStepAskStopSaving
                                                                                      : kStepAskStopLoading);
        break;
    case kStepAskStopSaving:
    case kStepAskStopLoading:
        // scanSlot runs on the next update at the earliest, so the index is back at 0 in time.
        if (McFlow_AskAndGo(kStepClose, kStepScanSlot) == kAnswerNo)
            flow->scanIndex = 0;
        break;
    }
}

void McFlow_UpdateReplayAsk()
{
    if (gMcFlow->step != kStepAskLeave)
        McFlow_StopReplay();
    else if (McFlow_AskOrRefuse(kStepClose) == kAnswerYes)
        gMcFlow->flags |= McFlowWork::kSucceeded;
}
