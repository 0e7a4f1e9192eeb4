/*
 * Runs the title screen and returns where the program goes next. Title_Run sets up the work, shows
 * the legal notice, loops until the screen has been left and frees everything. In a turn of the
 * loop the animation advances and is drawn, then the save dialogues run, and the pad is read if
 * the player has the turn and no dialogue is open. The phase goes from the opening to press start
 * to the plates. A choice, a finished dialogue or a long wait stores the result and begins the
 * leaving. The state is in gTitle, which exists between Title_Init and Title_Term.
 */
#include "menus/title/title.h"

#include "console/console.h"
#include "core/settings.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "modes/save/card_flow.h"
#include "net/session.h"
#include "sound/sound.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"
#include "ui/overlay.h"
#include "ui/renderer.h"

Ref<TitleWork> gTitle;

namespace {

constexpr i32 kArchive = 1;

constexpr i32 kSoundOpening = 55, kSoundStart = 56;

// The voices of the plates follow those of press start by this distance, so greeting 2 is later
// answered by voice 8.
constexpr i32 kGreetings = 6;
constexpr i32 kRareGreeting = 64;

constexpr i32 kPressStart = 1, kPlateUnderCursor = 2;
constexpr const char *kPressStartClip = "mc_press_start_plate";
constexpr const char *kPlateClip = "mc_menu_plate_%d";

constexpr ScreenPicture kPictures[26] = {{10, 0}, {10, 1}, {10, 2}, {7, 0}, {6, 0}, {9, 0}, {8, 0}, {9, 2}, {9, 1},
                                         {8, 1},  {3, 0},  {3, 1},  {3, 2}, {3, 3}, {3, 4}, {3, 5}, {3, 6}, {2, 4},
                                         {2, 0},  {2, 5},  {2, 1},  {2, 3}, {2, 2}, {5, 0}, {},     {}};

FlashPlayer *player()
{
    return &gTitle->player;
}

void gotoLabel(const char *label)
{
    Flash_GotoLabel(player(), label, 1);
}

void showLegalNotice()
{
    constexpr i32 kFrames = 301;
    Screen_FadeIn();
    for (i32 frame = 0; !ColorFade_IsOutDone();) {
        Screen_BeginFrame();
        Screen_DrawStill(gTitle->legalNotice);
        Screen_EndFrame();
        // The flag remembers that the fade-in has ended, and from then on the frames count. The
        // comparison is for equality, so the fade-out starts once, at frame 301, and the loop goes
        // on drawing until it is done.
        if (ColorFade_IsInDone())
            gTitle->flags |= TitleWork::kNoticeShown;
        if (gTitle->flags & TitleWork::kNoticeShown && ++frame == kFrames)
            Screen_FadeOut();
    }
}

void update()
{
    Flash_Advance(player());
    if (player()->sounds & 1)
        Snd_PlaySe(kSndFrontEnd, kSoundOpening);
}

void runTitle(i32 *result)
{
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        update();
        Title_Draw();
        gTitle->flowResult = McFlow_Update();
        Screen_EndFrame();
        const ScreenTurn turn = Screen_GetTurn(gTitle->flags, &gTitle->leaveCountdown);
        if (turn == kTurnOver)
            return;
        // While a dialogue runs, its button presses must not move the cursor or confirm a plate as
        // well.
        if (turn == kTurnPlayer && gTitle->flowResult == 0)
            Title_Input(result);
    }
}

void drawPlate(i32 plate, Real brightness)
{
    constexpr i32 kWidth = 512, kHeight = 32;
    const ClipName name = Clip_Number(kPlateClip, plate + 1);
    Clip_SetColor(player(), nullptr, name.text, brightness);
    Clip_SetText(player(), name.text, "mc_menu_text", {0, plate * kHeight, kWidth, kHeight});
}

// Doesn't end the loop itself: runTitle goes on drawing until Screen_GetTurn reports that the
// screen is over.
void leave(i32 *result, TitleResult value)
{
    *result = value;
    Screen_Leave(&gTitle->flags, &gTitle->leaveCountdown);
}

void greet()
{
    gTitle->flags |= TitleWork::kPressStartShown;
    gTitle->phase = kTitlePressStart;
    Title_ClipGoto(0, kPressStart, "fl_on_start");
    // One time in seven the rare voice replaces the greeting. The greeting itself stays as it was,
    // so openPlates still plays its partner.
    Voice_PlayWithSubtitle(nullptr, kFrontEndVoices, Rand_Range(7) == 0 ? kRareGreeting : gTitle->greeting);
}

void openPlates()
{
    gTitle->idleFrames = 0;
    gotoLabel("fl_menu_in");
    Title_ClipGoto(0, kPressStart, "fl_ok");
    Title_ClipGoto(0, kPlateUnderCursor, "fl_on_start");
    gTitle->phase = kTitlePlates;
    Voice_PlayWithSubtitle(nullptr, kFrontEndVoices, gTitle->greeting + kGreetings);
    Snd_PlaySe(kSndFrontEnd, kSoundStart);
}

void moveCursor(i32 step)
{
    gTitle->idleFrames = 0;
    const i32 count = gTitle->plateCount;
    if (count < 2)
        return;
    // Title_ClipGoto finds the plate through the cursor, so the old plate has to be switched off
    // before the cursor moves.
    Title_ClipGoto(0, kPlateUnderCursor, "fl_off_start");
    // Adding the count keeps the sum from going negative: from 0 up with two plates gives (0 - 1 +
    // 2) % 2 = 1.
    gTitle->cursor = (gTitle->cursor + step + count) % count;
    Title_ClipGoto(0, kPlateUnderCursor, "fl_on_start");
    Screen_PlaySound(kScreenMove);
}

void confirm(i32 *result)
{
    gTitle->idleFrames = 0;
    Title_ClipGoto(0, kPlateUnderCursor, "fl_ok");
    if (gTitle->cursor == 0) {
        // A new game leaves the title only when its dialogues are done. The callback gets the
        // result's address, a local of Title_Run that outlives the loop. The callbacks are set
        // before the flow starts.
        McFlow_SetDoneCb(kFlowDone, Title_OnCardDone, result);
        McFlow_SetDoneCb(kFlowFailed, Title_OnCardCancel, nullptr);
        McFlow_Start(kFlowNewSave);
    } else {
        leave(result, kTitleToMainMenu);
    }
    Screen_PlaySound(kScreenConfirm);
}

// Does one thing a frame, in the order of the tests, so triangle goes before a direction and a
// direction before cross. A frame without any of them counts as idle.
void choosePlate(i32 *result)
{
    const PadState &pad = gPad[0];
    if (pad.gamePressed & kGameTriangle) {
        gTitle->idleFrames = 0;
        Ui_QuitAsk();
    } else if (pad.gameRepeat & kGameUp) {
        moveCursor(-1);
    } else if (pad.gameRepeat & kGameDown) {
        moveCursor(1);
    } else if (pad.gamePressed & kGameCross) {
        confirm(result);
    } else {
        Title_Idle(result);
    }
}

} // namespace

i32 Title_Run(i32 member)
{
    i32 result = kTitleToMainMenu;
    Title_Init(member);
    if (!Port_Setting("skip_copyright", 0) || Port_NetFixedStart())
        showLegalNotice();
    runTitle(&result);
    // The next Title_Init sees this flag and offers to continue.
    if (result == kTitleToMainMenu)
        gProgress->flags |= ProgressRecord::kSaveLoaded;
    // Waits for the drawing to finish before Title_Term frees the textures that it may still read.
    sceGsSyncPath(0, 0);
    Title_Term();
    Dma_ResetBuffers();
    return result;
}

void Title_Init(i32 member)
{
    Screen_LoadArchive(kSlotTitle, kArchive);
    gTitle = Heap_New<TitleWork>();
    TitleWork *title = gTitle;
    title->sprites = Screen_Unpack(kSlotTitle, member);
    title->background = Archive_BindTextures(title->sprites, 1);
    title->legalNotice = Archive_BindTextures(title->sprites, 14);
    // The animation is created with these textures, so they are bound first.
    Screen_BindPictures(title->sprites, kPictures, 26, title->textures);
    Flash_Create(&title->player, Archive_GetEntry(title->sprites, 11), title->textures);
    Flash_Play(&title->player, 1);
    Dialog_Init(Archive_GetEntry(title->sprites, 12), nullptr, 0);
    McFlow_Init(1);

    const bool canContinue = gProgress->flags & ProgressRecord::kSaveLoaded;
    title->plateCount = canContinue ? 2 : 1;
    // Puts the cursor on the second plate when there is one, so that continuing is the first
    // choice.
    title->cursor = canContinue;
    title->greeting = static_cast<i32>(Rand_Range(kGreetings));
}

void Title_Term()
{
    // The dialogues and the animation use entries of the sprites and go before them. gTitle goes
    // last, since player() reads it.
    Dialog_Term();
    McFlow_Term();
    Flash_Destroy(player());
    Heap_Free(gTitle->sprites);
    Heap_Free(gTitle);
    gTitle = nullptr;
}

void Title_Draw()
{
    constexpr i32 kSky[4] = {0, 0, 512, 256};
    const Real speeds[2] = {-0.711111111_r, -1.066666667_r};

    Port_MenuPage(kPageTitle);
    Screen_DrawBackground(gTitle->background);
    for (i32 i = 0; i < 2; i++) {
        const FlashClipRef cloud = Clip_Find(player(), nullptr, Clip_Number("mc_kumo_%d", i + 1).text);
        FlashAnim_Scroll(player(), &cloud, kSky, &gTitle->clouds[i], nullptr, speeds[i], 0.0_r);
    }
    drawPlate(0, 1.0_r);
    // Without a save to continue, the second plate is dimmed; the cursor can't reach it, as
    // plateCount is 1.
    drawPlate(1, gTitle->plateCount == 2 ? 1.0_r : 0.5_r);
    Flash_Draw(player());
    Port_MenuPage(0);
}

void Title_Input(i32 *result)
{
    // Runs before the pad is read, so that the buttons it presses count in this same frame.
    Title_PlayTest();
    if (gPortOverlayOpen && !Port_NetActive())
        return;
    const bool start = gPad[0].gamePressed & kGameStart;
    if (gTitle->phase == kTitleOpening && start) {
        gotoLabel("fl_skip");
        gTitle->phase = kTitlePressStart;
        Screen_PlaySound(kScreenConfirm);
        // Returning here keeps the press that skips the opening from opening the plates too.
        return;
    }
    // Until the animation player raises this flag nothing below runs, the idle count included.
    if (!(player()->flags & FlashPlayer::kPad))
        return;
    // Happens once, whether the opening was skipped or ran to its end, and sets the phase that the
    // tests below read.
    if (!(gTitle->flags & TitleWork::kPressStartShown))
        greet();
    if (gTitle->phase == kTitlePlates)
        choosePlate(result);
    else if (start)
        openPlates();
    else
        Title_Idle(result);
}

void Title_Idle(i32 *result)
{
    constexpr i32 kPatience = 1800;
    // The count is compared before it rises, so 1800 idle calls pass and the next one acts.
    if (gTitle->idleFrames++ < kPatience)
        return;
    gTitle->idleFrames = 0;
    // Two battles, then the movie: the count goes 0, 1, 2, and at 2 the movie plays and it starts
    // again from 0.
    if (gProgress->attractCount > 1) {
        gProgress->attractCount = 0;
        leave(result, kTitleToMovie);
    } else {
        Demo_SetupBattle();
        gProgress->attractCount++;
        leave(result, kTitleToBattle);
    }
}

void Title_ClipGoto(i32, i32 kind, const char *label)
{
    if (kind == kPressStart)
        Clip_Goto(player(), nullptr, kPressStartClip, label);
    else if (kind == kPlateUnderCursor)
        Clip_Goto(player(), nullptr, Clip_Number(kPlateClip, gTitle->cursor + 1).text, label);
}

void Title_OnCardDone(void *result, u32)
{
    leave(static_cast<i32 *>(result), kTitleToMainMenu);
}

void Title_OnCardCancel(void *, u32)
{
    // Confirming had sent the plate to its chosen state. This brings it back, and the player stays
    // on the title.
    Title_ClipGoto(0, kPlateUnderCursor, "fl_on_start");
}
