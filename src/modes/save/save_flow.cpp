// The dialogues that write: the progress, a new game and a replay.
#include "menus/voice.h"
#include "modes/save/card_pages.h"
#include "sys/progress.h"

namespace {

bool isNewGame()
{
    return gMcFlow->type == kFlowNewSave;
}

bool isReplay()
{
    return gMcFlow->type == kFlowReplaySave;
}

// If saving fails, the player gets the old progress back.
void startNewGame()
{
    if (gMcFlow->keepsProgress)
        return;
    gMcFlow->loadBuf = *gSaveData;
    gMcFlow->keepsProgress = 1;
    Save_SetDefaults(gSaveData);
    SndOpt_Apply();
}

// The record may have changed since the player agreed, so its sum is made last.
i32 writeFile()
{
    const McCardFile *request = &gMcFlow->saveRequest;
    if (isReplay())
        return McCard_WriteSave(0, &gMcFlow->replayOut, sizeof(ReplayFile), request);
    McCard_Checksum(gSaveData, sizeof(SaveData), 1);
    return McCard_WriteSave(0, gSaveData, sizeof(SaveData), request);
}

i32 createSave()
{
    return McCard_CreateSave(0, &gMcFlow->saveRequest);
}

i32 formatCard()
{
    return McCard_Format(0);
}

void judgeCard()
{
    const McCardPort &card = gMcCardPort[0];
    if (!McFlow_HasCard() || McFlow_HasFatalError()) {
        McFlow_GoTo(kStepNoCard);
    } else if (isNewGame() || isReplay() || card.syncResult == 0) {
        if (!card.formatted)
            McFlow_GoTo(kStepAskFormat);
    } else if (gProgress->flags & ProgressRecord::kNoCard) {
        gProgress->flags &= ~ProgressRecord::kNoCard;
    } else if (McFlow_Probe()) {
        McFlow_GoTo(kStepAskNewCard);
    }
}

void checkCard()
{
    const McFlowWait wait = McFlow_Wait();
    if (wait == kWaitPolled)
        judgeCard();
    if (wait != kWaitOver)
        return;

    // When files are missing, there must be room for all of them.
    const i32 clusters = isReplay() ? 159 : 60;
    const McCardPort &card = gMcCardPort[0];
    if (McCard_CheckFiles(0, &gMcFlow->saveRequest))
        McFlow_GoTo(kStepMeasure);
    else if (!McFlow_HasCard())
        McFlow_GoTo(kStepNoCard);
    else if (!card.formatted)
        McFlow_GoTo(kStepAskFormat);
    else if (McFlow_HasFatalError())
        McFlow_GoTo(kStepNoCard);
    else if (card.syncResult < 0)
        McFlow_GoTo(card.freeKb > clusters ? kStepFindSave : kStepNoSpace);
}

void measure()
{
    const McCardPort &card = gMcCardPort[0];
    if (McCard_CalcNeed(0, &gMcFlow->saveRequest, isReplay())) {
        const bool complete = card.sizeOrNeed < 1;
        McFlow_GoTo(complete ? kStepAskOverwrite : card.sizeOrNeed > card.freeKb ? kStepNoSpace : kStepAskComplete);
    } else if (card.syncResult < 0) {
        McFlow_GoTo(kStepNoCard);
    }
}

void write()
{
    if (isNewGame())
        startNewGame();
    if (!McFlow_Perform(writeFile, kStepWritten, kStepWriteFailed))
        return;
    if (isReplay())
        McFlow_CopySlotInfo(gMcFlow->slot, &gMcFlow->replayOut.head);
    else
        sMcAskFirst = 0;
}

void ask(i32 yes, i32 stop)
{
    if (isReplay())
        McFlow_AskOrRefuse(yes);
    else
        McFlow_AskWithCard(yes, stop);
}

// What these dialogues have in common. `stop` asks whether to go on without having saved.
void updateSaving(i32 stop)
{
    switch (gMcFlow->step) {
    case kStepCheckCard:
        checkCard();
        break;
    case kStepMeasure:
        measure();
        break;
    case kStepFindSave:
        if (McCard_FindSave(0, &gMcFlow->saveRequest))
            McFlow_GoTo(kStepCreate);
        else if (gMcCardPort[0].syncResult < 0)
            McFlow_GoTo(kStepNoCard);
        break;
    case kStepAskOverwrite:
        ask(kStepWrite, stop);
        break;
    case kStepAskComplete:
        ask(kStepComplete, stop);
        break;
    case kStepAskFormat:
        ask(kStepFormat, stop);
        break;
    case kStepFormat:
        McFlow_Perform(formatCard, kStepFormatted, kStepFormatFailed);
        break;
    case kStepFormatted:
        if (McFlow_Probe() && McFlow_IsTimeUp())
            McFlow_GoTo(kStepCreate);
        break;
    case kStepCreate:
    case kStepComplete:
        if (McFlow_Perform(createSave, kStepWrite, kStepWriteFailed))
            gMcFlow->timer = 0; // the page has been there long enough
        break;
    case kStepWrite:
        write();
        break;
    case kStepWritten:
        if (McFlow_IsConfirmed() || McFlow_IsTimeUp())
            McFlow_Succeed();
        break;
    case kStepWriteFailed:
    case kStepFormatFailed:
    case kStepNoCard:
    case kStepNoSpace:
        McFlow_ConfirmAndGo(stop);
        break;
    }
}

} // namespace

void McFlow_UpdateSave()
{
    switch (gMcFlow->step) {
    case kStepAskSave:
    case kStepAskSaveOptions:
        McFlow_AskAndGo(kStepCheckCard, kStepAskStopSaving);
        break;
    case kStepAskNewCard:
        if (McFlow_AskAndGo(kStepCheckCard, kStepAskStopSaving) == kAnswerYes)
            McCard_Probe(0); // now the card is known
        break;
    case kStepAskStopSaving:
        McFlow_AskAndGo(kStepClose, gMcFlow->firstStep);
        break;
    default:
        updateSaving(kStepAskStopSaving);
    }
}

void McFlow_UpdateNewSave()
{
    switch (gMcFlow->step) {
    case kStepAskRestart:
        McFlow_AskAndGo(kStepAskCreate, kStepClose);
        break;
    case kStepAskCreate:
        McFlow_AskAndGo(kStepCheckCard, kStepAskUnsaved);
        break;
    case kStepAskUnsaved:
        if (McFlow_AskAndGo(kStepClose, kStepClose) == kAnswerYes) {
            startNewGame();
            sMcAskFirst = 1;
            gMcFlow->flags |= McFlowWork::kSucceeded;
        }
        break;
    default:
        updateSaving(kStepAskUnsaved);
    }
}

void McFlow_UpdateReplaySave()
{
    if (gMcFlow->step == kStepAskSave)
        McFlow_AskOrRefuse(kStepCheckCard);
    else if (!McFlow_StopReplay())
        updateSaving(kStepAskStopSaving);
}
