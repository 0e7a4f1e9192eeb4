/*
 * Runs the wish screen, from loading its files to the save that follows. Qorin_Run draws each
 * frame first and lets Qorin_Update act afterwards. The update waits for the scene to be ready,
 * has the greeting spoken, and then calls the handler of the current step: list, confirm or get.
 * The handlers share gQorin, where the first place plus the cursor names the chosen wish. Once no
 * more wishes are allowed or left, a farewell is spoken and the scene is asked to leave; its end
 * closes the screen.
 */
#include "modes/wish/wish.h"

#include "console/console.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/modes.h"
#include "modes/save/card_flow.h"
#include "modes/save/flow_screen.h"
#include "modes/save/save_data.h"
#include "modes/wish/confirm.h"
#include "modes/wish/scene.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"

#include <algorithm>

Ref<QorinWork> gQorin;

namespace {

constexpr i32 kArchive = 24, kMember = 2, kDialog = 10;
constexpr i32 kMusic = 2106;
constexpr i32 kVoices = 34231;
constexpr u32 kAllBalls = 0x7F;

// The kinds' wishes follow one another in a single table: rows 0 to 3, 4 to 10 and 11 to 14.
constexpr QorinKind kKinds[] = {
    {0, 4, 1, {0, 2}, {4, 5}, 7},
    {4, 7, 3, {8, 9}, {12, 13}, 15},
    {11, 4, 1, {0, 2}, {4, 5}, 7},
};

constexpr ScreenPicture kPictures[8] = {{4, 0}, {4, 1}, {4, 2}, {}, {4, 3}, {4, 4}, {4, 5}, {4, 6}};

// Out of a hundred, the kinds before the last one. The last one comes only to those who have seen the story's end.
i32 drawKind()
{
    constexpr i32 kEnding = 8;
    const i32 number = static_cast<i32>(Rand_Range(100));
    if (!(gSaveData->sagas[kEnding].flags & 1))
        return number < 50 ? 0 : 1;
    // Numbers 0 to 39 give kind 0, 40 to 59 kind 1, and the rest kind 2.
    return number < 40 ? 0 : number < 60 ? 1 : 2;
}

void speak(i32 line)
{
    gQorin->line = line;
    Voice_PlayWithSubtitle(nullptr, kVoices, line);
}

void speakOneOf(const i32 (&lines)[2])
{
    speak(lines[Rand_Range(2)]);
}

bool isOver()
{
    const QorinKind &kind = Qorin_GetKind();
    const QorinWishRow *wishes = gQorin->wishes;
    // Money never counts as owned, so a list that offers it ends by the number of wishes granted.
    return gQorin->granted == kind.allowed || std::all_of(wishes, wishes + kind.wishes, Qorin_IsOwned);
}

void sayFarewell()
{
    speak(Qorin_GetKind().farewell);
    Flash_GotoLabel(&gQorin->player, "fl_out", 1);
    gQorin->step = QorinWork::kFarewell;
}

const QorinWishRow &chosenWish()
{
    // The sum may pass the end and is wrapped by Qorin_GetWish: of 4 wishes, first 3 and cursor 3
    // give place 2.
    return Qorin_GetWish(gQorin->first + gQorin->cursor);
}

void updateList()
{
    const PadState &pad = gPad[0];
    // Asked before the pad is read, so if everything is owned from the start, the farewell comes
    // without a choice.
    if (isOver()) {
        sayFarewell();
    } else if (pad.gameRepeat & kGameUp) {
        Qorin_MoveCursor(-1);
    } else if (pad.gameRepeat & kGameDown) {
        Qorin_MoveCursor(1);
    } else if (pad.gamePressed & kGameCross) {
        gQorin->step = QorinWork::kConfirm;
        Qorin_SendPlate("fl_ok");
        QorinCfm_Open(chosenWish());
        Screen_PlaySound(kScreenConfirm);
    }
}

void updateConfirm()
{
    const QorinAnswer answer = QorinCfm_Update();
    if (answer == kAnswerNone)
        return;
    QorinCfm_Close();
    gQorin->step = QorinWork::kList;
    if (answer == kAnswerCancel)
        return Qorin_SendPlate("fl_on_start");
    gQorin->step = QorinWork::kGet;
    // The cursor has not moved since the window opened, so chosenWish() still gives the wish that
    // was confirmed.
    gQorin->granted++;
    Qorin_ShowGranted(chosenWish());
    GetWin_Open();
    speakOneOf(Qorin_GetKind().answers);
    Qorin_Grant(chosenWish());
}

void updateGet()
{
    if (!(gPad[0].gamePressed & (kGameCross | kGameTriangle)))
        return;
    Screen_PlaySound(kScreenConfirm);
    // One press may bring a second character into the same window. The next press then finds that
    // one owned, gets 0 here and closes the window.
    if (Qorin_GrantCompanion(chosenWish()))
        return;
    GetWin_Close();
    gQorin->step = QorinWork::kList;
    if (isOver())
        sayFarewell();
    else
        Qorin_SendPlate("fl_on_start");
}

// The list comes when he has spoken, or at once when the player confirms.
void showList()
{
    if (!(gQorin->flags & QorinWork::kListBegun) && Screen_IsHeard()) {
        gQorin->flags |= QorinWork::kListBegun;
        Flash_Play(&gQorin->player, 1);
    }
    // Lights the first plate once, when the player raises kPad, the flag Qorin_Update also waits
    // for before it lets a handler read the pad.
    if (gQorin->player.flags & FlashPlayer::kPad && !(gQorin->flags & QorinWork::kCursorLit)) {
        gQorin->flags |= QorinWork::kCursorLit;
        Qorin_SendPlate("fl_on_start");
    }
}

void leave()
{
    constexpr i32 kPause = 40;
    // Works in two stages. While the pause is -1 it waits for the farewell to be heard, then
    // closes the windows and sets the pause to 40. The count then runs down, and the 41st call
    // from there asks the scene to leave. The cleared line keeps the first stage from running
    // twice.
    if (gQorin->pause >= 0) {
        if (gQorin->pause-- == 0)
            QorinScene_SetState(kSceneLeaves);
        return;
    }
    if (gQorin->line == QorinWork::kNoLine || !Screen_IsHeard())
        return;
    MsgWin_Close();
    IconWin_Close();
    gQorin->line = QorinWork::kNoLine;
    gQorin->pause = kPause;
}

// The picture is dark already.
void leaveSave(void *, u32)
{
    ColorFade_StartOut(0, 0, 0, kLeaveFrames);
}

void greet()
{
    gQorin->flags |= QorinWork::kGreeted;
    speakOneOf(Qorin_GetKind().greetings);
}

// Whoever wishes for what there isn't gets no money.
const QorinWishRow *readWishes(const u8 *sprites)
{
    const QorinKind &kind = Qorin_GetKind();
    auto *wishes = Archive_GetEntry<QorinWishRow>(sprites, 2);
    // The last row is looked up before any is read, so a table too short for the kind is refused:
    // kind 2 needs row 14.
    if (!Archive_FindRow(wishes, kind.firstWish + kind.wishes - 1))
        File_Refuse(sprites);
    wishes += kind.firstWish;
    for (i32 i = 0; i < kind.wishes; i++) {
        // Owning and granting use the type as an index without a check, so a bad row is replaced
        // before the list can offer it.
        if (Qorin_IsSound(wishes[i]))
            continue;
        File_LeaveOut(sprites, "a wish");
        wishes[i] = {0, kWishMoney};
    }
    return wishes;
}

} // namespace

void Qorin_Main()
{
    Screen_LoadArchive(kSlotWishes, kArchive);
    Bgm_Play(kMusic);
    Pad_SetRepeat(20, 1);
    Qorin_Run(kMember);
    Adx_StopAll();
    Pad_SetRepeat(40, 3);
    sceGsSyncPath(0, 0);
    FlowScreen_Init(kSlotWishes, kMember, kDialog);
    McFlow_SetDoneCb(kFlowDone, leaveSave, nullptr);
    McFlow_SetDoneCb(kFlowFailed, leaveSave, nullptr);
    FlowScreen_Run(kFlowSave);
    Adx_StopAll();
    gProgress->step = kStepMainMenu;
    // Waits for the transfers to the graphics chip to end, so the archive is not freed while they
    // may still read it.
    sceGsSyncPath(0, 0);
    Screen_FreeArchive(kSlotWishes);
}

const QorinKind &Qorin_GetKind()
{
    return kKinds[gQorin->kind];
}

void Qorin_Run(i32 member)
{
    constexpr i32 kBlanksPerFrame = 2;
    Qorin_Init(member);
    Port_MenuScene3D(1);
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        Flash_Advance(&gQorin->player);
        Qorin_Draw();
        ColorFade_Draw();
        Gfx_EndFrame(kBlanksPerFrame);
        Dma_Flush();
        if (QorinScene_GetState() == kSceneOver)
            gQorin->flags |= kScreenLeaving;
        const ScreenTurn turn = Screen_GetTurn(gQorin->flags, &gQorin->leaveCountdown);
        if (turn == kTurnOver)
            break;
        if (turn == kTurnPlayer)
            Qorin_Update();
    }
    Port_MenuScene3D(0);
    Qorin_Term();
    Dma_ResetBuffers();
}

void Qorin_Init(i32 member)
{
    gQorin = Heap_New<QorinWork>();
    QorinWork *work = gQorin;
    work->sprites = Screen_Unpack(kSlotWishes, member);
    const u8 *sprites = work->sprites;
    Screen_BindPictures(sprites, kPictures, 8, work->textures);
    Flash_Create(&work->player, Archive_GetEntry(sprites, 3), work->textures);
    IconWin_Init(Archive_GetEntry(sprites, 8), Archive_BindTextures(sprites, 5));
    MsgWin_Init(Archive_GetEntry(sprites, 9), Archive_GetEntry<const TextTable>(sprites, 1), 0);
    QorinCfm_Init(Archive_GetEntry(sprites, 6));
    GetWin_Init(Archive_GetEntry(sprites, 11), 0);
    work->items = Archive_GetEntry<const ItemTblEntry>(sprites, 7);
    for (TextBox &box : work->boxes) {
        TextBox_Init(&box, Archive_GetEntry<const TextTable>(sprites, 13), 2);
        TextBox_SetRect(&box, 0, 512, 106, 286);
    }
    work->line = QorinWork::kNoLine;
    work->pause = -1;
    // The kind must be drawn before the next two calls, as both the wishes and the scene depend on
    // it.
    work->kind = drawKind();
    work->wishes = readWishes(sprites);
    QorinScene_Init(work->kind);
    // The balls are spent on entering, whether or not a wish is then granted.
    gSaveData->ballFlags &= ~kAllBalls;
}

void Qorin_Term()
{
    QorinScene_Term();
    GetWin_Term();
    QorinCfm_Term();
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&gQorin->player);
    // The windows and the player were built from entries in this block, so it goes after them.
    Heap_Free(gQorin->sprites);
    Heap_Free(gQorin);
    gQorin = nullptr;
}

void Qorin_Update()
{
    if (gQorin->step == QorinWork::kFarewell)
        return leave();
    if (QorinScene_GetState() != kSceneReady || GetWin_IsAnimating())
        return;
    if (!(gQorin->flags & QorinWork::kGreeted))
        return greet();
    if (gQorin->granted == 0)
        showList();
    if (!(gQorin->player.flags & FlashPlayer::kPad))
        return;
    // In the order of QorinWork::Step. kFarewell needs no entry, as it has returned above.
    constexpr void (*kSteps[])() = {updateList, updateConfirm, updateGet};
    kSteps[gQorin->step]();
}
