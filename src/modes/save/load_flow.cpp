// The dialogues that read: the progress, at the start or when the player asks for it, and a replay.
#include "battle/replay.h"
#include "battle/work.h"
#include "main/progress.h"
#include "modes/save/card_pages.h"
#include "sound/options.h"

namespace {

i32 readProgressFile()
{
    return McCard_ReadFile(0, &gMcFlow->loadBuf, sizeof(SaveData), &gMcFlow->saveRequest);
}

i32 readReplayFile()
{
    return McCard_ReadFile(0, &gMcFlow->replayIn, sizeof(ReplayFile), &gMcFlow->saveRequest);
}

// Returns true once a whole and undamaged record has been read.
bool read(i32 (*task)(), void *record, i32 size)
{
    if (!McFlow_Perform(task, kStepHaveRead, kStepReadFailed))
        return false;
    if (gMcCardPort[0].readFlags == McCardPort::kReadWhole && !McCard_Checksum(record, size, 0))
        return true;
    McFlow_GoTo(kStepDamaged);
    return false;
}

bool readProgress()
{
    if (!read(readProgressFile, &gMcFlow->loadBuf, sizeof(SaveData)))
        return false;
    *gSaveData = gMcFlow->loadBuf;
    Save_Repair(gSaveData);
    SndOpt_Apply();
    sMcAskFirst = 0;
    return true;
}

void readReplay()
{
    if (!read(readReplayFile, &gMcFlow->replayIn, sizeof(ReplayFile)))
        return;
    Battle_ClearWork();
    if (!BattleReplay_Load(gMcFlow->replayIn.image, ReplayFile::kImageSize))
        McFlow_GoTo(kStepDamaged);
}

// The save stays as it is until the player has agreed to replace it.
void confirmBadSave(i32 next)
{
    if (!McFlow_IsConfirmed())
        return;
    sMcAskFirst = 1;
    McFlow_GoTo(next);
}

// A save without all of its files is a damaged one.
void findSave()
{
    const McCardPort &card = gMcCardPort[0];
    if (McCard_FindSave(0, &gMcFlow->saveRequest))
        McFlow_GoTo(card.syncResult ? kStepDamaged : kStepNoSave);
    else if (card.syncResult < 0)
        McFlow_GoTo(kStepNoCard);
}

void findSaveAtBoot()
{
    constexpr i32 kSaveClusters = 60; // a new save needs more
    const McCardPort &card = gMcCardPort[0];
    if (McCard_FindSave(0, &gMcFlow->saveRequest)) {
        const i32 next = card.syncResult ? kStepDamaged : kStepClose;
        McFlow_GoTo(card.freeKb > kSaveClusters ? next : kStepAskNoSpace);
    } else if (card.syncResult < 0) {
        McFlow_GoTo(kStepAskNoCard);
    }
}

// A card may come or go while the player thinks.
void watchCard()
{
    if (!McCard_GetInfo(0))
        return;
    const McCardPort &card = gMcCardPort[0];
    McCard_ResetStep();
    if (!McFlow_HasCard()) {
        if (gMcFlow->step != kStepAskNoCard)
            McFlow_GoTo(kStepAskNoCard);
    } else if (!card.formatted) {
        McFlow_GoTo(kStepClose);
    } else if (card.syncResult == kCardNew) {
        McFlow_GoTo(kStepCheckToLoad);
    }
}

// Returns true for a yes. There is nothing else to do, so the question stays.
bool agreeToGoOn()
{
    const i32 answer = McFlow_Ask();
    if (answer == kAnswerYes) {
        McFlow_GoTo(kStepClose);
        return true;
    }
    if (answer == kAnswerNo)
        gMcFlow->answer = 0;
    watchCard();
    return false;
}

// What the two that a player asks for have in common.
void updateLoading()
{
    switch (gMcFlow->step) {
    case kStepCheckToLoad:
        McFlow_CheckToLoad(kStepNoCard);
        break;
    case kStepFindSave:
        findSave();
        break;
    case kStepHaveRead:
        if (McFlow_IsConfirmed() || McFlow_IsTimeUp())
            McFlow_Succeed();
        break;
    }
}

} // namespace

void McFlow_CheckToLoad(i32 noCard)
{
    const McFlowWait wait = McFlow_Wait();
    if (wait == kWaitRuns)
        return;
    if (!McFlow_HasCard() || McFlow_HasFatalError())
        McFlow_GoTo(noCard);
    else if (wait == kWaitPolled)
        return;
    else if (gMcFlow->type == kFlowBootLoad && !gMcCardPort[0].formatted)
        McFlow_GoTo(kStepClose); // there is nothing to load, and saving will ask about it
    else if (McCard_CheckFiles(0, &gMcFlow->saveRequest))
        McFlow_GoTo(kStepRead);
    else if (gMcCardPort[0].syncResult < 0)
        McFlow_GoTo(McFlow_HasFatalError() ? noCard : kStepFindSave);
}

void McFlow_UpdateLoad()
{
    switch (gMcFlow->step) {
    case kStepAskLoad:
        McFlow_AskAndGo(kStepCheckToLoad, kStepAskStopLoading);
        break;
    case kStepRead:
        if (readProgress())
            Progress_ClearSession();
        break;
    case kStepReadFailed:
    case kStepDamaged:
        confirmBadSave(kStepAskStopLoading);
        break;
    case kStepNoCard:
    case kStepNoSave:
        McFlow_ConfirmAndGo(kStepAskStopLoading);
        break;
    case kStepAskStopLoading:
        McFlow_AskAndGo(kStepClose, kStepAskLoad);
        break;
    default:
        updateLoading();
    }
}

void McFlow_UpdateBootLoad()
{
    switch (gMcFlow->step) {
    case kStepCheckAtBoot:
    case kStepCheckToLoad:
        McFlow_CheckToLoad(kStepAskNoCard);
        break;
    case kStepFindSave:
        findSaveAtBoot();
        break;
    case kStepAskNoCard:
        if (agreeToGoOn())
            gProgress->flags |= ProgressRecord::kNoCard;
        break;
    case kStepAskNoSpace:
        agreeToGoOn();
        break;
    case kStepRead:
        if (readProgress())
            gProgress->flags |= ProgressRecord::kSaveLoaded;
        break;
    case kStepHaveRead:
        if (McFlow_IsTimeUp())
            McFlow_GoTo(kStepClose);
        break;
    case kStepReadFailed:
        confirmBadSave(kStepCheckAtBoot);
        break;
    case kStepDamaged:
        confirmBadSave(kStepAskStopLoading);
        break;
    case kStepAskStopLoading:
        McFlow_AskAndGo(kStepClose, kStepCheckAtBoot);
        break;
    }
}

void McFlow_UpdateReplayLoad()
{
    switch (gMcFlow->step) {
    case kStepAskLoad:
        McFlow_AskOrRefuse(kStepCheckToLoad);
        break;
    case kStepRead:
        readReplay();
        break;
    case kStepReadFailed:
    case kStepDamaged:
    case kStepNoSave:
        McFlow_ConfirmAndGo(kStepAskStopLoading);
        break;
    default:
        if (!McFlow_StopReplay())
            updateLoading();
    }
}
