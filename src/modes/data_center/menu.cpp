/*
 * Runs the data center's menu frame by frame: update, draw, check for leaving, then input. All
 * state sits in one DcMenuWork that DcMenu_Run owns and hands to the other functions. Input never
 * ends the loop itself; it sets kLeaving and exitStep, and DcMenu_CheckLeave then waits for the
 * save step and the fade. The guide's speech is a chain in which the line just spoken decides the
 * next one. The plate is kept in gProgress, so a later visit can begin with it.
 */
#include "modes/data_center/menu.h"

#include "console/console.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/data_center/save_step.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

// Points to a local of DcMenu_Run, so it is null whenever that loop is not running.
Ref<const DcMenuWork> gDcMenu;

namespace {

constexpr const char *kPlateClip = "mc_menu_plate_%d";
constexpr u32 kVisited = 0x01; // in the save's flags

// Rows of the guide's texts. The greetings follow one another and the remarks are drawn from at
// random, so both ranges must stay unbroken. Lines from 11 on belong to the plates.
enum Line : i32 {
    kFirstGreeting = 0,
    kLastGreeting = 4,
    kWelcomeBack = 5,
    kFirstRemark = 6,
    kLastRemark = 9,
    kIntroduction = 10,
};

struct Plate {
    i32 step;
    i32 words; // row of the strip
    i32 line;  // what it is for
    i32 more;  // the first of three lines after that
};
// In the order on screen, as DcMenuWork::plate is the index. The strip has another order: the
// second plate takes row 2, which begins at 64.
constexpr Plate kPlates[] = {
    {kStepPasswords, 0, 11, 12},
    {kStepStoredCharacters, 2, 22, 23},
    {kStepReplays, 1, 15, 16},
};
constexpr i32 kPlateCount = 3;

constexpr ScreenPicture kPictures[16] = {
    {11, 0}, {11, 1}, {11, 2}, {11, 3}, {11, 4}, {11, 5}, {11, 6}, {7, 0},
    {7, 1},  {7, 3},  {10, 0}, {8, 0},  {10, 1}, {10, 2}, {10, 3}, {8, 1},
};

// Works on the plate that is current at the time of the call, so a plate must get its "off" label
// before menu->plate changes.
void sendPlate(DcMenuWork *menu, const char *label)
{
    Clip_Goto(&menu->player, nullptr, Clip_Number(kPlateClip, menu->plate + 1).text, label);
}

void movePlate(DcMenuWork *menu, i32 step)
{
    sendPlate(menu, "fl_off_start");
    // The added count keeps the sum from going negative: up from plate 0 gives (0 - 1 + 3) % 3 =
    // 2.
    menu->plate = (menu->plate + step + kPlateCount) % kPlateCount;
    sendPlate(menu, "fl_on_start");
    MenuGuide_Say(&menu->guide, kPlates[menu->plate].line);
    Screen_PlaySound(kScreenMove);
}

// Only notes the choice. The loop goes on until DcMenu_CheckLeave has seen the fade through, and
// DcMenu_Run then returns exitStep.
void confirm(DcMenuWork *menu)
{
    sendPlate(menu, "fl_ok");
    sendPlate(menu, "fl_on_loop");
    menu->exitStep = kPlates[menu->plate].step;
    menu->flags |= DcMenuWork::kLeaving;
    Screen_PlaySound(kScreenConfirm);
    MsgWin_Close();
}

void cancel(DcMenuWork *menu)
{
    menu->exitStep = 0;
    menu->flags |= DcMenuWork::kLeaving;
    Screen_PlaySound(kScreenCancel);
    // Only the way out of the data center starts a save, and only if something has changed.
    // DcMenu_CheckLeave holds back the fade until it is done.
    if (gProgress->flags & ProgressRecord::kUnsaved)
        DcSave_Start();
}

// On the way back from another screen the guide goes on with its plate.
void start(DcMenuWork *menu)
{
    menu->flags |= DcMenuWork::kStarted;
    menu->visits = gProgress->dataCenterVisits;
    // The flag must be read before the next line sets it, or nobody would hear the first greeting.
    menu->guide.line = gSaveData->dcFlags & kVisited ? kWelcomeBack : kFirstGreeting;
    gSaveData->dcFlags |= kVisited;
    // A negative plate means that there is none to go back to, so the greeting stays.
    if (gProgress->dataCenterPlate < 0)
        return;
    menu->plate = gProgress->dataCenterPlate;
    menu->guide.line = kPlates[menu->plate].line;
}

// She has more to say to those who come often.
i32 drawRemark(i32 visits)
{
    constexpr i32 kFewVisits = 6, kRemarks = 4;
    if (visits < kFewVisits)
        return kFirstRemark;
    return kFirstRemark + static_cast<i32>(Rand_Range(static_cast<u32>(std::min(visits - kFewVisits + 2, kRemarks))));
}

bool isDescription(i32 line)
{
    return std::ranges::find(kPlates, line, &Plate::line) != std::end(kPlates);
}

i32 getNextLine(const DcMenuWork *menu)
{
    const i32 line = menu->guide.line;
    if (isDescription(line))
        return std::ranges::find(kPlates, line, &Plate::line)->more + static_cast<i32>(Rand_Range(3));
    if (line == kIntroduction)
        return kPlates[menu->plate].line;
    if (line == kWelcomeBack)
        return drawRemark(menu->visits);
    if (line == kLastGreeting || (kFirstRemark <= line && line <= kLastRemark))
        return kIntroduction;
    return kFirstGreeting <= line && line < kLastGreeting ? line + 1 : MenuGuide::kNoLine;
}

} // namespace

i32 DcMenu_Run(i32 member)
{
    DcMenuWork menu;
    DcMenu_Init(&menu, member);
    gDcMenu = &menu;
    Screen_FadeIn();
    for (;;) {
        Screen_BeginFrame();
        DcMenu_Update(&menu);
        DcMenu_Draw(&menu);
        Screen_EndFrame();
        // Checked before the input, so a choice made in this frame starts to take effect in the
        // next one.
        if (DcMenu_CheckLeave(&menu))
            break;
        DcMenu_Input(&menu);
    }
    gProgress->dataCenterPlate = menu.plate;
    gDcMenu = nullptr;
    // Waits for the drawing under way to end, because DcMenu_Term frees the sprites that it may
    // still read.
    sceGsSyncPath(0, 0);
    DcMenu_Term(&menu);
    Dma_ResetBuffers();
    return menu.exitStep;
}

void DcMenu_Init(DcMenuWork *menu, i32 member)
{
    *menu = {};
    // Everything below takes its entries from this block, so it is unpacked first and DcMenu_Term
    // frees it last.
    menu->sprites = Screen_Unpack(kSlotDataCenter, member);
    u8 *sprites = menu->sprites;
    menu->background = Archive_BindTextures(sprites, 6);
    Screen_BindPictures(sprites, kPictures, 16, menu->textures);
    Flash_Create(&menu->player, Archive_GetEntry(sprites, 5), menu->textures);
    Flash_Play(&menu->player, 1);
    Dc_InitGuide(&menu->guide, Archive_GetEntry(sprites, 1));
    IconWin_Init(Archive_GetEntry(sprites, 3), Archive_BindTextures(sprites, 9));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 2), Archive_GetEntry<const TextTable>(sprites, 4), 1);
    MsgWin_Open();
    DcSave_Init(Archive_GetEntry(sprites, 12));
}

void DcMenu_Term(DcMenuWork *menu)
{
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&menu->player);
    DcSave_Term();
    Heap_Free(menu->sprites);
}

void DcMenu_Update(DcMenuWork *menu)
{
    Flash_Advance(&menu->player);
    if (!(menu->flags & DcMenuWork::kStarted))
        start(menu);
    // The plate is lit and the first line spoken once, as soon as the animation raises kPad.
    // DcMenu_Input waits for the same flag.
    if (menu->flags & DcMenuWork::kGreeted || !(menu->player.flags & FlashPlayer::kPad))
        return;
    menu->flags |= DcMenuWork::kGreeted;
    sendPlate(menu, "fl_on_start");
    MenuGuide_Say(&menu->guide, menu->guide.line);
}

void DcMenu_Draw(DcMenuWork *menu)
{
    constexpr i32 kWidth = 512, kHeight = 32;
    FlashPlayer *player = &menu->player;
    MenuGuide_Animate(&menu->guide, player, DcSave_IsStarted());
    Dc_ScrollSky(player, &menu->sky);
    for (i32 i = 0; i < kPlateCount; i++)
        Clip_SetText(player, Clip_Number(kPlateClip, i + 1).text, "mc_menu_text",
                     {0, kPlates[i].words * kHeight, kWidth, kHeight});

    Port_MenuPage(kPageDataCenter);
    Screen_DrawBackground(menu->background);
    IconWin_Draw();
    Flash_Draw(player);
    MsgWin_Draw(menu->guide.line);
    // The save step moves on here, once a frame, even while DcMenu_Input ignores the pad on its
    // account.
    DcSave_Update();
    Port_MenuPage(0);
}

void DcMenu_Input(DcMenuWork *menu)
{
    const PadState &pad = gPad[0];
    const bool isBlocked = menu->flags & DcMenuWork::kLeaving || gProgress->flags & ProgressRecord::kInputHeld;
    if (!(menu->player.flags & FlashPlayer::kPad) || isBlocked || DcSave_GetState())
        return;
    if (pad.gameRepeat & kGameUp)
        movePlate(menu, -1);
    else if (pad.gameRepeat & kGameDown)
        movePlate(menu, 1);
    else if (pad.gamePressed & kGameCross)
        confirm(menu);
    else if (pad.gamePressed & kGameTriangle)
        cancel(menu);
    DcMenu_UpdateVoice(menu);
}

// Goes on when the voice has ended or when Cross skips the line. A plate's description cannot be
// skipped, since Cross then only confirms the plate.
void DcMenu_UpdateVoice(DcMenuWork *menu)
{
    const bool skips = gPad[0].gamePressed & kGameCross && !isDescription(menu->guide.line);
    if (!skips && !Voice_IsStopped(0))
        return;
    const i32 next = getNextLine(menu);
    if (next == MenuGuide::kNoLine)
        return;
    if (skips)
        Screen_PlaySound(kScreenConfirm);
    MenuGuide_Say(&menu->guide, next);
}

// Leaving has stages over several frames: the voice fades while a save is unfinished, then the
// closing animation starts once, guarded by kFading, and from then on each call returns what
// Dc_FadeOut says.
i32 DcMenu_CheckLeave(DcMenuWork *menu)
{
    if (!(menu->flags & DcMenuWork::kLeaving))
        return 0;
    if (menu->flags & DcMenuWork::kFading)
        return Dc_FadeOut();
    if (!DcSave_IsDone()) {
        Voice_FadeOutStep(0);
        return 0;
    }
    menu->flags |= DcMenuWork::kFading;
    Flash_GotoLabel(&menu->player, "fl_out", 1);
    IconWin_Close();
    MsgWin_Close();
    return Dc_FadeOut();
}
