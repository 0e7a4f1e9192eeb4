/*
 * Runs the Sim's menu with its three plates: a new run, the records and the help. SimTop_Input
 * passes the pad to the handler of the current state; choosePlate enters a state, and close()
 * returns from the records or the help to the plates. The handlers change only gSimTop, the
 * animation's labels and the guide's step, while SimTop_Draw turns cursor, top and page into
 * pictures. Opening the menu already resets the run in gProgress, whichever plate is chosen later.
 */
#include "modes/sim/top.h"

#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/ultimate/foes.h"
#include "modes/ultimate/screens.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

Ref<SimTopWork> gSimTop;

namespace {

constexpr i32 kPlates = 3;

// The bitmaps without an entry show the fighters of the records.
constexpr ScreenPicture kPictures[SimTopWork::kTextures] = {
    {2, 0},  {2, 1},  {2, 2},  {2, 3},  {2, 4},  {2, 5},  {2, 6},  {2, 7}, {2, 8}, {2, 9},
    {2, 10}, {2, 11}, {2, 12}, {2, 13}, {2, 14}, {2, 18}, {2, 19}, {5, 0}, {5, 1}, {5, 3},
};

// Steps 1 to 3 belong to the plates in order, 4 and 5 to the wait without input. Step 1 is also
// the greeting.
constexpr UbTalkStep kLines[] = {{1, 17, 0}, {2, 18, 0}, {3, 19, 0}, {4, 20, 0}, {5, 21, 0}, {}};

FlashPlayer *player()
{
    return &gSimTop->screen.player;
}

void jump(const char *label)
{
    Flash_GotoLabel(player(), label, 1);
}

void beginRun()
{
    SimProgress *sim = &gProgress->sim;
    *sim = {};
    sim->simHealth = 100;
    // An empty slot is -1, not 0, so the reset above is not enough and has to come first.
    std::ranges::fill(sim->simItems, -1);
    gProgress->ub.members = 1;
    gProgress->ub.costLimit = 0;
}

void moveCursor(i32 step)
{
    constexpr i32 gSimTopPlateVoice[kPlates] = {1, 2, 3};
    SimTopWork *work = gSimTop;
    SimTop_ClipGoto(player(), kSimTopPlates, "fl_off_start");
    // Adding kPlates keeps the remainder from going negative: from 0 a step of -1 gives (0 - 1 +
    // 3) % 3 = 2, the last plate. The clip calls around it read the cursor, hence off before and
    // on after.
    work->cursor = (work->cursor + step + kPlates) % kPlates;
    SimTop_ClipGoto(player(), kSimTopPlates, "fl_on_start");
    Screen_PlaySound(kScreenMove);
    work->screen.talk.step = gSimTopPlateVoice[work->cursor];
}

void choosePlate()
{
    SimTopWork *work = gSimTop;
    Voice_StopWithLip();
    Screen_PlaySound(kScreenConfirm);
    // The plates stand in the order of SimTopState, so the cursor serves as the state: 1 is the
    // records, 2 the help. Plate 0 equals kSimTopPlates and leaves the menu for the new run.
    work->state = work->cursor;
    if (work->state == kSimTopPlates)
        return UbScreen_Leave(&work->screen);
    work->page = 0;
    jump(work->state == kSimTopHelp ? "fl_asobikata_plate_in" : "fl_senreki_plate_in");
}

void idle()
{
    constexpr i32 kIdleFrames = 3600;
    constexpr i32 gSimTopIdleVoice[] = {4, 5};
    UbScreen *screen = &gSimTop->screen;
    // Counts calls without a key. At 3600 it starts again from 0 and the guide speaks step 4 or 5.
    if (++screen->idleFrames < kIdleFrames)
        return;
    screen->idleFrames = 0;
    screen->talk.step = gSimTopIdleVoice[Rand_Range(2)];
}

// Takes one key per call, the direction before the buttons. Each key ends at the reset below,
// whereas idle() returns past it and lets the count grow.
void usePlates(i32 *result)
{
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp) {
        moveCursor(-1);
    } else if (pad.gameRepeat & kGameDown) {
        moveCursor(1);
    } else if (pad.gamePressed & kGameCross) {
        choosePlate();
    } else if (pad.gamePressed & kGameTriangle) {
        UbScreen_Cancel(result);
        jump("fl_sim_plate_cansel");
    } else {
        return idle();
    }
    gSimTop->screen.idleFrames = 0;
}

void close(const char *label, ScreenSound sound)
{
    gSimTop->state = kSimTopPlates;
    jump(label);
    Screen_PlaySound(sound);
}

void useRecords()
{
    SimTopWork *work = gSimTop;
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp && work->top > 0) {
        work->top--;
        // The row that drops out at the bottom. From top 3 the list moves to 2 and shows records 2
        // to 6, so record 7 slides away.
        work->sliding = work->top + SimTopWork::kRows;
        jump("fl_senreki_plate_down");
        Screen_PlaySound(kScreenMove);
    } else if (pad.gameRepeat & kGameDown && work->top < SimTopWork::kLastTop) {
        work->top++;
        // The row that drops out above: from top 2 the list shows 3 to 7, and record 2 slides
        // away.
        work->sliding = work->top - 1;
        jump("fl_senreki_plate_up");
        Screen_PlaySound(kScreenMove);
    } else if (pad.gamePressed & kGameTriangle) {
        close("fl_senreki_plate_cansel", kScreenCancel);
    }
}

void readHelp()
{
    const PadState &pad = gPad[0];
    if (pad.gamePressed & kGameTriangle)
        return close("fl_asobikata_plate_cansel", kScreenCancel);
    // Right also pages on while held, cross only when pressed. There is no way back a page, and
    // going on from the last one closes the help.
    if (!(pad.gameRepeat & kGameRight) && !(pad.gamePressed & kGameCross))
        return;
    if (gSimTop->page == SimTopWork::kLastPage)
        return close("fl_asobikata_plate_cansel", kScreenConfirm);
    gSimTop->page++;
    Screen_PlaySound(kScreenConfirm);
}

} // namespace

i32 SimTop_Run(i32 member)
{
    SimTop_Init(member);
    const i32 result = UbScreen_Run(&gSimTop->screen, {SimTop_Update, SimTop_UpdateVoice, SimTop_Draw, SimTop_Input});
    SimTop_Term();
    return result;
}

void SimTop_Init(i32 member)
{
    gSimTop = Heap_New<SimTopWork>();
    SimTopWork *work = gSimTop;
    UbScreen_Init(&work->screen, member);
    const u8 *sprites = work->screen.sprites;
    // Fills the first 20 of the 26 slots. The last six are set by drawRecord, which puts the
    // fighters' faces there.
    Screen_BindPictures(sprites, kPictures, std::size(kPictures), work->textures);
    UbScreen_Play(&work->screen, 1, 4, work->textures);
    work->faces = Archive_GetEntry(sprites, 7);
    work->help = Archive_GetEntry<const TextTable>(sprites, 8);
    work->screen.lipTable = Archive_GetEntry(sprites, 9);
    IconWin_Init(Archive_GetEntry(sprites, 6), Archive_BindTextures(sprites, 3));
    IconWin_Open();
    TextBox_Init(&work->helpBox, work->help, 0);
    TextBox_SetSpacing(&work->helpBox, 0, 4);
    beginRun();
}

void SimTop_Term()
{
    IconWin_Term();
    // The screen is part of gSimTop and has to be ended before the memory is freed.
    UbScreen_Term(&gSimTop->screen);
    Heap_Free(gSimTop);
    gSimTop = nullptr;
}

void SimTop_Update()
{
    UbScreen_Update(&gSimTop->screen);
}

void SimTop_UpdateVoice()
{
    UbTalk_Update(&gSimTop->screen.talk, kLines, gSimTop->screen.lipTable);
}

void SimTop_Input(i32 *result)
{
    SimTopWork *work = gSimTop;
    // The animation decides when the pad counts. Until its flag is set, neither keys nor idle time
    // are looked at.
    if (!(player()->flags & FlashPlayer::kPad))
        return;
    // The first plate is lit and the greeting begins only now, when the menu first takes input.
    if (UbScreen_IsFirstInput(&work->screen)) {
        SimTop_ClipGoto(player(), kSimTopPlates, "fl_on_start");
        work->screen.talk.step = 1;
    }
    if (work->state == kSimTopPlates)
        usePlates(result);
    else if (work->state == kSimTopRecords)
        useRecords();
    else
        readHelp();
}

void SimTop_ClipGoto(FlashPlayer *player, i32 state, const char *label)
{
    // In the plates state the clip follows the cursor, counted from 1; any other state means the
    // first clip.
    const i32 plate = state == kSimTopPlates ? gSimTop->cursor + 1 : 1;
    Clip_Goto(player, nullptr, Clip_Number("mc_sim_plate%02d", plate).text, label);
}

void SimTop_ShowStar(const char *row, i32 visible)
{
    Clip_Show(player(), row, "mc_icon_star", visible);
}
