/*
 * Runs the menu of replays, from which one slot is chosen to load or to save to. ReplayMenu_Run
 * updates, draws, checks for leaving, then reads the pad and watches the card, until the countdown
 * for leaving has ended. Work on the card is left to a flow: starting one takes the menu out of
 * its idle state, and the callbacks set in ReplayMenu_Init decide what follows. Input and card
 * watching rest while a flow runs. All of this shares gReplayMenu, which exists from
 * ReplayMenu_Init to ReplayMenu_Term.
 */
#include "modes/data_center/replay_menu.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/duel_screen.h"
#include "modes/data_center/data_center.h"
#include "modes/save/card_flow.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

#include <iterator>

Ref<ReplayMenuWork> gReplayMenu;

namespace {

// Taken from the array itself, so the cursor's range follows when the number of replays changes.
constexpr i32 kSlots = static_cast<i32>(std::size(decltype(ProgressRecord::replays){}));

// Entries of the menu's file.
enum Entry : i32 {
    kBackground = 1,
    kChipSets = 2,
    kAnimation = 3,
    kPictures = 4,
    kDialog = 5,
};

// The state given here is not idle, which keeps input and card watching away until something sets
// it back.
void startFlow(ReplayMenuState state, McFlowKind flow)
{
    gReplayMenu->state = state;
    Dialog_SetLayout(1);
    McFlow_Start(flow);
}

void moveCursor(i32 step)
{
    const i32 cursor = gReplayMenu->cursor + step;
    // The list doesn't wrap: a step beyond either end does nothing and makes no sound.
    if (cursor < 0 || cursor >= kSlots)
        return;
    gReplayMenu->cursor = cursor;
    Screen_PlaySound(kScreenMove);
    // Has to follow the change of the cursor, as it looks at the slot the cursor is on.
    ReplayMenu_RefreshSlot();
    Flash_GotoLabel(&gReplayMenu->player, "fl_next_file", 1);
}

void confirm()
{
    const bool isUsed = gProgress->replays[gReplayMenu->cursor].flags & ReplaySlot::kUsed;
    // An empty slot can be saved to but not loaded from.
    if (!ReplayMenu_IsSaving() && !isUsed)
        return Screen_PlaySound(kScreenRefused);
    McFlow_SetSlot(gReplayMenu->cursor);
    startFlow(kReplayWorks, ReplayMenu_IsSaving() ? kFlowReplaySave : kFlowReplayLoad);
    ReplayMenu_ConfirmPlate();
    Screen_PlaySound(kScreenConfirm);
}

void cancel()
{
    Screen_PlaySound(kScreenCancel);
    // A replay not yet saved would be lost by leaving, so a question comes first and its callbacks
    // decide. Otherwise the menu leaves at once, with step 0.
    if (ReplayMenu_IsSaving())
        return startFlow(kReplayAsks, kFlowReplayAsk);
    gReplayMenu->flags |= ReplayMenuWork::kLeaving;
    gReplayMenu->nextStep = 0;
}

bool acceptsInput()
{
    const ReplayMenuWork *menu = gReplayMenu;
    return menu->player.flags & FlashPlayer::kPad && !(menu->flags & ReplayMenuWork::kLeaving) &&
           !(gProgress->flags & ProgressRecord::kInputHeld) && menu->flowStep == 0 && menu->state == kReplayIdle;
}

} // namespace

// Leaving is checked before input, so a cancel takes effect in the next frame, after one more
// update and draw.
i32 ReplayMenu_Run(i32 member)
{
    i32 step = 0;
    ReplayMenu_Init(member);
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        ReplayMenu_Update();
        ReplayMenu_Draw();
        Screen_EndFrame();
        if (ReplayMenu_CheckLeave(&step))
            break;
        ReplayMenu_Input();
        ReplayMenu_WatchCard();
    }
    // Waits until the transfers to the graphics hardware have ended, as the textures they may read
    // are freed next.
    sceGsSyncPath(0, 0);
    ReplayMenu_Term();
    Dma_ResetBuffers();
    // Cleared only at the end, because ReplayMenu_IsSaving reads this flag and the choice of the
    // next step depends on it.
    gProgress->replayFlags &= ~ProgressRecord::kReplayWaits;
    return step;
}

void ReplayMenu_Init(i32 member)
{
    constexpr i32 kLeaveFrames = 30;
    DuelScreen_LearnNames(); // of those who fight in the replays, for players who don't see their faces
    gReplayMenu = Heap_New<ReplayMenuWork>();
    ReplayMenuWork *menu = gReplayMenu;
    menu->sprites = Screen_Unpack(kSlotDataCenter, member);
    u8 *sprites = menu->sprites;
    menu->background = Archive_BindTextures(sprites, kBackground);
    menu->chipTable = Archive_GetEntry(sprites, kChipSets);
    for (i32 i = 0; i < ReplayMenuWork::kPictures; i++)
        menu->textures[i] = Archive_GetTexture(sprites, kPictures, i);
    // Only the first nine textures are filled by now. Those of the chips are set in the same array
    // when the menu is drawn.
    Flash_Create(&menu->player, Archive_GetEntry(sprites, kAnimation), menu->textures);
    Flash_Play(&menu->player, 1);
    Dialog_Init(Archive_GetEntry(sprites, kDialog), nullptr, 0);
    McFlow_Init(1);
    ReplayMenu_SetCallbacks();
    Progress_ClearTeams();
    menu->leaveCount = kLeaveFrames;
    // ReplayMenu_CheckLeave stores the cursor, so the menu opens again on the slot where it was
    // left.
    menu->cursor = gProgress->replayCursor;
}

void ReplayMenu_Term()
{
    Dialog_Term();
    McFlow_Term();
    // The player goes before the sprites, which hold its animation and pictures, and the work goes
    // last, as it holds the pointer to them.
    Flash_Destroy(&gReplayMenu->player);
    Heap_Free(gReplayMenu->sprites);
    Heap_Free(gReplayMenu);
    gReplayMenu = nullptr;
}

void ReplayMenu_Update()
{
    Flash_Advance(&gReplayMenu->player);
    // What follows happens once, in the first frame. No slot is known before the scan, so the menu
    // starts with the sign for no data, and with the plate lit only for saving, which needs no
    // used slot.
    if (gReplayMenu->flags & ReplayMenuWork::kStarted)
        return;
    gReplayMenu->flags |= ReplayMenuWork::kStarted;
    Progress_ClearTeams();
    ReplayMenu_PlayNoData("fl_no_data_in");
    ReplayMenu_LightPlate(ReplayMenu_IsSaving());
    startFlow(kReplayScans, kFlowReplayScan);
}

void ReplayMenu_Input()
{
    // Ends the wait for the question once its dialog has closed. ReplayMenu_CheckLeave holds back
    // the leaving as long as this state lasts.
    if (gReplayMenu->state == kReplayAsks && Dialog_IsClosed())
        gReplayMenu->state = kReplayIdle;
    if (!acceptsInput())
        return;
    const PadState &pad = gPad[0];
    // Moving repeats while the button is held, confirm and cancel need a new press. Up wins over
    // down.
    if (pad.gameRepeat & (kGameUp | kGameDown))
        moveCursor(pad.gameRepeat & kGameUp ? -1 : 1);
    else if (pad.gamePressed & kGameCross)
        confirm();
    else if (pad.gamePressed & kGameTriangle)
        cancel();
}

void ReplayMenu_WatchCard()
{
    constexpr i32 kUsable = 1, kNone = 2;
    ReplayMenuWork *menu = gReplayMenu;
    if (menu->state != kReplayIdle || menu->flags & ReplayMenuWork::kLeaving || menu->flowStep)
        return;
    const i32 card = McFlow_PollCard();
    const bool isScanned = menu->flags & ReplayMenuWork::kScanned;
    if (card == kUsable && !isScanned) {
        // Set before the scan, so that the same card isn't scanned again when the menu is next
        // idle.
        menu->flags |= ReplayMenuWork::kScanned;
        startFlow(kReplayScans, kFlowReplayScan);
    } else if (card == kNone && isScanned) {
        Progress_ClearTeams();
        // Comes after the clearing so that the slot is shown as it is now, without waiting for the
        // player to answer.
        ReplayMenu_RefreshSlot();
        startFlow(kReplayCardGone, kFlowReplayRemoved);
    }
}

i32 ReplayMenu_CheckLeave(i32 *step)
{
    ReplayMenuWork *menu = gReplayMenu;
    if (!(menu->flags & ReplayMenuWork::kLeaving) || menu->state == kReplayAsks)
        return 0;
    if (!(menu->flags & ReplayMenuWork::kFading)) {
        menu->flags |= ReplayMenuWork::kFading;
        Flash_GotoLabel(&menu->player, "fl_list_out", 1);
        Screen_FadeOut();
    }
    if (ColorFade_IsFadingOut())
        Bgm_FadeOutStep();
    // The fade starts in the first call and the count runs along with it: from 30, the call that
    // finds 1 is the thirtieth, and that one leaves.
    if (menu->leaveCount-- != 1)
        return 0;
    *step = menu->nextStep;
    gProgress->replayCursor = menu->cursor;
    return 1;
}

i32 ReplayMenu_IsSaving()
{
    return gProgress->replayFlags & ProgressRecord::kReplayWaits;
}
