// The dialogues that write: the progress, a new game and a replay.
#include "main/progress.h"
#include "modes/save/card_pages.h"
#include "sound/options.h"

namespace {

// What sets one dialogue that writes apart from the others.
struct Writer {
    // McFlow_Perform calls it on each update until it returns nonzero, so it has to bear being
    // repeated.
    i32 (*write)(); // a card task
    // Runs once after the write has finished, when the step is already kStepWritten.
    void (*written)();
    McFlowStep stop; // asks whether to go on without having saved
    i32 clusters;    // that all its files take
    bool isReplay;
    bool asksAboutNewCard;
};

// If saving fails, the player gets the old progress back.
void startNewGame()
{
    // writeNewGame comes here on each update of the write. Without this test the second call would
    // copy the new record over the old progress kept in loadBuf. It also lets the player go on
    // unsaved after a failed write without a second reset.
    if (gMcFlow->keepsProgress)
        return;
    gMcFlow->loadBuf = *gSaveData;
    gMcFlow->keepsProgress = 1;
    Save_SetDefaults(gSaveData);
    SndOpt_Apply();
}

// The record may have changed since the player agreed, so its sum is made last.
i32 writeProgress()
{
    // With 1 the sum is stored in the record; reading passes 0 to test it.
    McCard_Checksum(gSaveData, sizeof(SaveData), 1);
    return McCard_WriteSave(0, gSaveData, sizeof(SaveData), &gMcFlow->saveRequest);
}

i32 writeNewGame()
{
    startNewGame();
    return writeProgress();
}

void noteProgress()
{
    sMcAskFirst = 0;
}

i32 writeReplay()
{
    return McCard_WriteSave(0, &gMcFlow->replayOut, sizeof(ReplayFile), &gMcFlow->saveRequest);
}

void noteReplay()
{
    // Brings the list of replays in line with what now lies in the slot.
    McFlow_CopySlotInfo(gMcFlow->slot, &gMcFlow->replayOut.head);
}

constexpr Writer kProgress = {writeProgress, noteProgress, kStepAskStopSaving, 60, false, true};
constexpr Writer kNewGame = {writeNewGame, noteProgress, kStepAskUnsaved, 60, false, false};
constexpr Writer kReplay = {writeReplay, noteReplay, kStepAskStopSaving, 159, true, false};

i32 createSave()
{
    return McCard_CreateSave(0, &gMcFlow->saveRequest);
}

i32 formatCard()
{
    return McCard_Format(0);
}

// Runs when the card was polled without pages. If it goes to no other step, the timer is at 0 and
// the next update carries on with the files.
void judgeCard(const Writer &writer)
{
    const McCardPort &card = gMcCardPort[0];
    if (!McFlow_HasCard() || McFlow_HasFatalError()) {
        McFlow_GoTo(kStepNoCard);
    } else if (!writer.asksAboutNewCard || card.syncResult == 0) {
        if (!card.formatted)
            McFlow_GoTo(kStepAskFormat);
    } else if (gProgress->flags & ProgressRecord::kNoCard) {
        // The game was started without a card, so one that turns up now is accepted without the
        // question. The flag is used up by this, and a later new card is asked about.
        gProgress->flags &= ~ProgressRecord::kNoCard;
    } else if (McFlow_Probe()) {
        McFlow_GoTo(kStepAskNewCard);
    }
}

// When files are missing, there must be room for all of them. Data without them may still be good.
void completeFiles(const Writer &writer)
{
    // The free space has to be more than the need: with 60 clusters, 60 free is too little and 61
    // is enough.
    if (gMcCardPort[0].freeKb <= writer.clusters)
        McFlow_GoTo(kStepNoSpace);
    else
        McFlow_GoTo(McCard_HasData() ? kStepAskComplete : kStepFindSave);
}

void checkCard(const Writer &writer)
{
    const McFlowWait wait = McFlow_Wait();
    if (wait == kWaitPolled)
        judgeCard(writer);
    // Also ends the update after a poll, since judgeCard may have changed the step.
    if (wait != kWaitOver)
        return;

    const McCardPort &card = gMcCardPort[0];
    // While the check is still running, none of these cases applies and the step stays. Missing
    // and unformatted cards are sorted out first, so the error left at the end means that files
    // are missing.
    if (McCard_CheckFiles(0, &gMcFlow->saveRequest))
        McFlow_GoTo(kStepMeasure);
    else if (!McFlow_HasCard())
        McFlow_GoTo(kStepNoCard);
    else if (!card.formatted)
        McFlow_GoTo(kStepAskFormat);
    else if (McFlow_HasFatalError())
        McFlow_GoTo(kStepNoCard);
    else if (card.syncResult < 0)
        completeFiles(writer);
}

void measure(const Writer &writer)
{
    const McCardPort &card = gMcCardPort[0];
    if (McCard_CalcNeed(0, &gMcFlow->saveRequest, writer.isReplay)) {
        // A need below 1 means that no file is missing, so the save can be overwritten. Otherwise
        // the need may use up the free space exactly: 20 with 20 free goes on to kStepAskComplete,
        // 20 with 19 free to kStepNoSpace.
        const bool complete = card.sizeOrNeed < 1;
        McFlow_GoTo(complete ? kStepAskOverwrite : card.sizeOrNeed > card.freeKb ? kStepNoSpace : kStepAskComplete);
    } else if (card.syncResult < 0) {
        McFlow_GoTo(kStepNoCard);
    }
}

void ask(const Writer &writer, i32 yes)
{
    // A refused replay closes the flow and is marked as refused; the other dialogues go on to
    // their stop question.
    if (writer.isReplay)
        McFlow_AskOrRefuse(yes);
    else
        McFlow_AskWithCard(yes, writer.stop);
}

// What these dialogues have in common.
void updateSaving(const Writer &writer)
{
    switch (gMcFlow->step) {
    case kStepCheckCard:
        checkCard(writer);
        break;
    case kStepMeasure:
        measure(writer);
        break;
    case kStepFindSave:
        // Whether the search found something makes no difference here: once it has finished, the
        // files are created.
        if (McCard_FindSave(0, &gMcFlow->saveRequest))
            McFlow_GoTo(kStepCreate);
        else if (gMcCardPort[0].syncResult < 0)
            McFlow_GoTo(kStepNoCard);
        break;
    case kStepAskOverwrite:
        ask(writer, kStepWrite);
        break;
    case kStepAskComplete:
        ask(writer, kStepComplete);
        break;
    case kStepAskFormat:
        ask(writer, kStepFormat);
        break;
    case kStepFormat:
        McFlow_Perform(formatCard, kStepFormatted, kStepFormatFailed);
        break;
    case kStepFormatted:
        // The probe comes first: if the card is gone, it has already changed the step, and the
        // timer of the new page must not be counted down.
        if (McFlow_Probe() && McFlow_IsTimeUp())
            McFlow_GoTo(kStepCreate);
        break;
    case kStepCreate:
    case kStepComplete:
        // Has to follow the step change inside McFlow_Perform, which sets the full wait. With the
        // timer at 0 the write begins on the next update.
        if (McFlow_Perform(createSave, kStepWrite, kStepWriteFailed))
            gMcFlow->timer = 0; // the page has been there long enough
        break;
    case kStepWrite:
        if (McFlow_Perform(writer.write, kStepWritten, kStepWriteFailed))
            writer.written();
        break;
    case kStepWritten:
        if (McFlow_IsConfirmed() || McFlow_IsTimeUp())
            McFlow_Succeed();
        break;
    case kStepWriteFailed:
    case kStepFormatFailed:
    case kStepNoCard:
    case kStepNoSpace:
        McFlow_ConfirmAndGo(writer.stop);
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
        // Two different questions can lead into this dialogue, so a no goes back to firstStep and
        // not to a fixed one.
        McFlow_AskAndGo(kStepClose, gMcFlow->firstStep);
        break;
    default:
        updateSaving(kProgress);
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
        // Both answers close the flow, but a yes starts the new game without a save and counts as
        // success. sMcAskFirst is then 1, where a finished write sets it to 0.
        if (McFlow_AskAndGo(kStepClose, kStepClose) == kAnswerYes) {
            startNewGame();
            sMcAskFirst = 1;
            gMcFlow->flags |= McFlowWork::kSucceeded;
        }
        break;
    default:
        updateSaving(kNewGame);
    }
}

void McFlow_UpdateReplaySave()
{
    // McFlow_StopReplay takes kStepNoCard and kStepAskStopSaving before updateSaving can see them,
    // so the missing card is handled there for replays.
    if (gMcFlow->step == kStepAskSave)
        McFlow_AskOrRefuse(kStepCheckCard);
    else if (!McFlow_StopReplay())
        updateSaving(kReplay);
}
