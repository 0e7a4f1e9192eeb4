/*
 * Walks the player through a dialogue around the memory card, frame by frame. `McFlow_Start` picks
 * the kind's rules, its first step and how quiet it may be. `McFlow_Update` then handles opening
 * and closing, hands the steps between to the kind's own function, and at the end calls back with
 * how it went. What has to last between frames is in `gMcFlow`, which `McFlow_Init` must have made
 * before callbacks are set or a flow starts.
 */
#include "modes/save/card_flow.h"

#include "battle/replay.h"
#include "core/settings.h"
#include "main/progress.h"
#include "modes/save/card_pages.h"
#include "net/session.h"
#include "sound/options.h"
#include "sys/files/archive.h"
#include "sys/files/file.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/screen/dialog.h"
#include "ui/overlay.h"

#include <cstdio>
#include <cstring>

Ref<McFlowWork> gMcFlow;
i32 sMcAskFirst;
i32 sMcQuick;

namespace {

constexpr i32 kPicturesFile = 29; // from the first menu archive

constexpr u32 kDone = McFlowWork::kSucceeded, kRefused = McFlowWork::kRefused;

// The flow's type is the index, so the rows must stay in the order of `McFlowKind`. A 0 at the end
// means that the card isn't probed again on closing.
constexpr McFlowRules kRules[kFlowKinds] = {
    {kStepAskSave, McFlow_UpdateSave, kQuickSilent, true, false, 0},
    {kStepAskLoad, McFlow_UpdateLoad, kQuickAsks, false, false, 0},
    {kStepCheckAtBoot, McFlow_UpdateBootLoad, kQuickSilent, false, false, 0},
    {kStepAskCreate, McFlow_UpdateNewSave, kQuickSilent, true, false, 0},
    {kStepAskSaveOptions, McFlow_UpdateSave, kQuickSilent, true, false, 0},
    {kStepAskSave, McFlow_UpdateReplaySave, kQuickOff, false, true, kRefused},
    {kStepAskLoad, McFlow_UpdateReplayLoad, kQuickOff, false, true, kRefused},
    {kStepScanSlot, McFlow_UpdateReplayScan, kQuickSilent, false, true, kDone},
    {kStepAskLeave, McFlow_UpdateReplayAsk, kQuickOff, false, true, kRefused},
    {kStepNoCard, McFlow_UpdateReplayScan, kQuickOff, false, true, kDone},
};

// The overlay tells the player about saves without pages, but not about what he waits for.
void showSaving(i32 state)
{
    if (sMcQuick == kQuickSilent && McFlow_GetRules().savesProgress)
        Port_UiSaving(state);
}

void call(const McFlowWork::Callback &callback, u32 flags)
{
    if (callback.function)
        callback.function(callback.argument, flags);
}

// A new game replaces the progress before it is saved. If that fails, the player goes on with the old one.
void restoreProgress()
{
    if (!gMcFlow->keepsProgress)
        return;
    *gSaveData = gMcFlow->loadBuf;
    SndOpt_Apply();
}

void endFlow()
{
    McFlowWork *flow = gMcFlow;
    if (flow->type == kFlowBootLoad)
        flow->flags |= McFlowWork::kSucceeded; // the game goes on with or without a save
    const u32 flags = flow->flags;
    const i32 end = flags & McFlowWork::kSucceeded ? kFlowDone
                    : flags & McFlowWork::kRefused ? kFlowRefused
                                                   : kFlowFailed;
    flow->flags &= ~(McFlowWork::kSucceeded | McFlowWork::kRefused);
    flow->step = kStepNone;
    // Looks at `sMcQuick` as it was during the flow, so it comes before the reset.
    showSaving(0);
    sMcQuick = kQuickOff;
    McCard_ResetStep();
    if (end != kFlowDone)
        restoreProgress();
    // Comes last: the step is already none, so the callback may start the next flow without having
    // it overwritten. It must not call `McFlow_Term`, because `McFlow_Update` still reads
    // `gMcFlow` afterwards.
    call(McFlow_GetRules().isReplay ? flow->modeCb[flow->type][end] : flow->doneCb[end], flags);
}

// What the replay menu shows next is only right while the card is there.
void watchForRemoval()
{
    McFlowWork *flow = gMcFlow;
    const u32 end = McFlow_GetRules().needsCard;
    if (!(flow->flags & end))
        return;
    McCard_Probe(0);
    if (!McFlow_HasFatalError())
        return;
    // With the end cleared, later frames neither probe nor call back again. While the card is
    // still there, the probe is repeated, and waited for, in each frame until the dialog is
    // closed.
    flow->flags = (flow->flags & ~end) | McFlowWork::kCardRemoved;
    McFlow_CallModeRemoved();
}

void close()
{
    McFlowWork *flow = gMcFlow;
    watchForRemoval();
    if (sMcQuick != kQuickSilent && !Dialog_IsClosed())
        return;
    if (!(flow->flags & McFlowWork::kCardRemoved)) {
        endFlow();
        return;
    }
    flow->flags &= ~McFlowWork::kCardRemoved;
    // From here on the flow is a scan: it goes through opening again, starts at the step for a
    // missing card and ends through the scan's callbacks.
    McFlow_BecomeScan(kStepOpen);
    flow->firstStep = kStepNoCard;
}

void runStep()
{
    McFlowWork *flow = gMcFlow;
    switch (flow->step) {
    case kStepOpen:
        if (sMcQuick != kQuickSilent)
            McFlow_OpenWindow();
        McFlow_GoTo(flow->firstStep);
        break;
    case kStepClose:
        if (sMcQuick != kQuickSilent)
            Dialog_Start(kDialogClose);
        flow->step = kStepClosing;
        break;
    case kStepClosing:
        close();
        break;
    default:
        McFlow_GetRules().step();
    }
}

// Whether even a player who wants no pages has to see this one.
bool needsPage()
{
    const McPage *page = McFlow_FindPage(gMcFlow->step);
    // In a silent new game, the questions about overwriting and completing are shown even if their
    // pages aren't marked as needed.
    const bool replacesGame = gMcFlow->type == kFlowNewSave && sMcQuick == kQuickSilent &&
                              (gMcFlow->step == kStepAskOverwrite || gMcFlow->step == kStepAskComplete);
    return page && (page->isNeeded || replacesGame);
}

void showPagesAfterAll()
{
    // With `kQuickAsks` the window is open already, from `kStepOpen`. The overlay is told before
    // `sMcQuick` changes, as `showSaving` would do nothing afterwards.
    if (sMcQuick == kQuickSilent)
        McFlow_OpenWindow();
    showSaving(-1);
    sMcQuick = kQuickOff;
}

McQuick chooseQuick()
{
    const McFlowRules &rules = McFlow_GetRules();
    if (Port_NetActive() || !Port_Setting("save_quick", 1) || (rules.savesProgress && sMcAskFirst))
        return kQuickOff;
    // A new game is silent by its rules, but not when a save has been loaded: then the question
    // about restarting has to be seen.
    const bool restarts = gMcFlow->firstStep == kStepAskRestart;
    return restarts ? kQuickAsks : rules.quick;
}

// The card browser shows titles in the wide letters of Shift-JIS.
void putTitle(char *title, const char *text)
{
    // Takes only hyphens, digits and capitals: C becomes 0x8260 + 2 = 0x8262, stored high byte
    // first. Each letter needs two bytes, so 31 letters and the end fill 63 of the title's 68.
    for (; *text; text++) {
        const i32 code = *text == '-' ? 0x817C : *text <= '9' ? 0x824F + *text - '0' : 0x8260 + *text - 'A';
        *title++ = static_cast<char>(code >> 8);
        *title++ = static_cast<char>(code);
    }
    *title = 0;
}

void rememberBattle()
{
    const void *image = BattleReplay_GetBuffer(nullptr);
    ReplayFile *file = &gMcFlow->replayOut;
    std::memcpy(file->image, image, ReplayFile::kImageSize);
    const auto *setup = static_cast<const BattleSetup *>(image);
    for (i32 side = 0; side < 2; side++) {
        const BattleSide &team = setup->sides[side];
        for (i32 i = 0; i < 5; i++)
            file->head.fighters[side][i] = i < team.memberCount ? team.members[i].character : ReplaySlot::kNoFighter;
    }
    // The head's sum must be stored first, because the file's sum covers the bytes that hold it.
    McCard_Checksum(&file->head.checkHigh, ReplayHead::kCheckedSize, 1);
    McCard_Checksum(file, sizeof *file, 1);
}

} // namespace

void McFlow_Init(i32)
{
    gMcFlow = Heap_New<McFlowWork>();
    gMcFlow->picFile = File_LoadSync(gProgress->menuArchives + kPicturesFile, nullptr);
    gMcFlow->picPack = Sprite_Unpack(gMcFlow->picFile, nullptr, nullptr);
    rememberBattle();
}

void McFlow_Term()
{
    Heap_Free(gMcFlow->picPack);
    Heap_Free(gMcFlow->picFile);
    Heap_Free(gMcFlow);
    gMcFlow = nullptr;
}

void McFlow_SetDoneCb(i32 end, McFlowCallback *callback, void *argument)
{
    gMcFlow->doneCb[end] = {callback, argument};
}

void McFlow_SetModeCb(i32 kind, i32 end, McFlowCallback *callback, void *argument)
{
    gMcFlow->modeCb[kind][end] = {callback, argument};
}

void McFlow_SetSlot(i32 slot)
{
    gMcFlow->slot = slot;
}

void McFlow_Start(i32 kind)
{
    McFlowWork *flow = gMcFlow;
    const bool restarts = kind == kFlowNewSave && gProgress->flags & ProgressRecord::kSaveLoaded;
    flow->type = kind;
    flow->step = kStepOpen;
    flow->firstStep = restarts ? kStepAskRestart : McFlow_GetRules().first;
    // Otherwise a failing flow could restore what an earlier one had left in `loadBuf`.
    flow->keepsProgress = 0;
    flow->scanIndex = 0;
    McFlow_SetupRequest(McFlow_GetRules().isReplay, flow->slot);
    if (kind == kFlowReplayScan)
        Progress_ClearTeams();

    // Depends on the type and the first step, so both must be set by now.
    sMcQuick = chooseQuick();
    showSaving(1);
}

const McFlowRules &McFlow_GetRules()
{
    return kRules[gMcFlow->type];
}

i32 McFlow_Update()
{
    if (!gMcFlow || gMcFlow->step == kStepNone)
        return 0;
    if (sMcQuick != kQuickOff && needsPage())
        showPagesAfterAll();
    runStep();
    if (gMcFlow->step != kStepNone && sMcQuick != kQuickSilent)
        McFlow_DrawPage();
    return gMcFlow->step;
}

i32 McFlow_PollCard()
{
    if (!McCard_GetInfo(0))
        return 0;
    // `McCard_GetInfo` reports its end only once. The reset lets the next poll ask again and
    // leaves the card's answer as it is.
    McCard_ResetStep();
    return McFlow_HasCard() && !McFlow_HasFatalError() ? 1 : 2;
}

void McFlow_SetupRequest(i32 replay, i32 slot)
{
    struct Kind {
        const char *code;
        i32 icon, iconSize;
        u16 titleBreak;
    };
    // The break counts bytes: 24 are twelve letters and 28 are fourteen, which in both titles
    // reaches up to and with the second hyphen.
    constexpr Kind kKinds[] = {{"QXRA5", 1, 40090, 24}, {"QXRA5R", 2, 48778, 28}};
    const Kind &kind = kKinds[replay];

    char title[32] = "QXR-TALVESH-MIROVANE3";
    if (replay)
        std::snprintf(title, sizeof title, "QXR-MIROVANE3-REPLAY-%d", slot + 1);
    McCardFile *request = &gMcFlow->saveRequest;
    putTitle(request->title, title);
    request->titleBreak = kind.titleBreak;
    request->iconData = Archive_GetEntry(gMcFlow->picPack, kind.icon);
    request->iconSize = kind.iconSize;
    McCardFile_SetNames(request, kind.code, replay ? slot : -1, 0, replay);
}

void McFlow_BecomeScan(i32 step)
{
    gMcFlow->type = kFlowReplayScan;
    gMcFlow->scanIndex = 0;
    McFlow_GoTo(step);
}

void McFlow_CallModeRemoved()
{
    // The type picks the callback, so this has to come before `McFlow_BecomeScan` if the flow's
    // own kind is to be told.
    call(gMcFlow->modeCb[gMcFlow->type][kFlowCardRemoved], gMcFlow->flags);
}
