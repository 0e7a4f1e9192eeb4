/*
 * Holds the frame loop, the drawing and the guides' talk that the solo and team selects share;
 * each select adds its own picker through the callbacks in UltimateSelectSteps. A select calls
 * Init, sets up its picker, shows the first face, then calls Run and finally Term. In each frame
 * the loaders and the animation move on, the picker and the talk are updated, everything is drawn,
 * and input comes last. Backing out is left to the input callback, which starts the fade and
 * writes 0, while a finished choice goes through the farewell first.
 */
#include "modes/ultimate/select/screen.h"

#include "gs/placement/placement.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/select/item_panel.h"
#include "menus/select/stage_picker.h"
#include "menus/windows.h"
#include "sys/files/archive.h"
#include "sys/flash/draw.h"
#include "sys/font/font.h"
#include "sys/screen/color_fade.h"

// Slot 9 of the reel pictures is empty here. The team select fills it in a copy of its own when
// the cost is limited, so this shared table stays as it is for the solo select.
const PickerParts kUltimatePickerParts = {
    .reelPictures = {{6, 0}, {7, 1}, {6, 1}, {9, 0}, {7, 2},  {7, 4}, {7, 3}, {8, 0}, {}, {}, {10, 0}, {}, {},
                     {},     {},     {},     {},     {10, 1}, {},     {},     {},     {}, {}, {},      {}},
    .panelPictures =
        {{12, 1}, {16, 1}, {14, 0}, {13, 1}, {10, 1}, {14, 1}, {15, 0}, {13, 0}, {15, 1}, {12, 0}, {16, 0}},
    .reel = {11},
    .panel = {17},
    .grid = 30,
    .icons = 27,
    .names = 28,
    .forms = 29,
    .costumeNames = 0,
};

namespace {

constexpr i32 kAnimation = 31, kBackground = 32;
constexpr i32 kFaceBitmap = 17;
// Slots 5 to 7 stay empty for the pictures of the team's cost limit, and slot 17 for the face that
// is loaded while the screen runs.
constexpr ScreenPicture kPictures[kUltimateSelectPictures] = {
    {33, 0}, {33, 1}, {34, 0}, {34, 1}, {34, 3}, {},      {},      {}, {1, 0}, {2, 0},
    {},      {33, 2}, {33, 3}, {33, 4}, {34, 5}, {34, 6}, {34, 8}, {}, {2, 2}, {},
};

// Values of the talk's step. At 0 no step is under way, and input may pass.
enum TalkStep : i32 {
    kFarewell = 1,
    kSaid = 2,
};

void greet(UltimateSelect *select)
{
    UbScreen *screen = &select->screen;
    if (select->greeted || !Screen_HasCome(screen->player))
        return;
    select->greeted = 1;
    UbTalk_Say(&screen->talk, select->talk->greeting, select->talk->guide, screen->lipTable);
}

// The rows lead from kFarewell over kSaid back to 0, and only then does a finished select leave.
// They are built anew in each call from select->talk, so a screen can still swap its talk right
// before UltimateSelect_Finish.
void updateTalk(UltimateSelect *select)
{
    UbScreen *screen = &select->screen;
    const SelectTalk &talk = *select->talk;
    const UbTalkStep steps[] = {{kFarewell, talk.farewell, kSaid, talk.guide}, {kSaid, UbTalk::kNoLine, 0}, {}};
    UbTalk_Update(&screen->talk, steps, screen->lipTable);
    if (!select->finished || screen->talk.step)
        return;
    // Cleared so that UbScreen_Leave is called once and not again in each frame of the fade.
    select->finished = 0;
    UbScreen_Leave(screen);
}

void takeTurn(UltimateSelect *select, const UltimateSelectSteps &steps, i32 *result)
{
    UbScreen *screen = &select->screen;
    const ScreenTurn turn = Screen_GetTurn(screen->flags, &screen->countdown);
    // A talk step holds back input, so further presses during the farewell can't change or repeat
    // the choice.
    if (turn == kTurnPlayer && !screen->talk.step && screen->player.flags & FlashPlayer::kPad)
        steps.input(result);
}

void animateGuides(UltimateSelect *select)
{
    UbScreen *screen = &select->screen;
    UbGuide_Animate(&screen->player, &screen->guide, 0, screen->talk.guide == 0);
    UbGuide_Animate(&screen->player, &select->secondGuide, 1, screen->talk.guide == 1);
}

void showFighter(UltimateSelect *select, FighterPicker *picker)
{
    FlashPlayer *player = &select->screen.player;
    FacePicture_Show(&select->loaders.faces[0], player, "mc_single_chara_l");
    Picker_ShowNames(picker, player);
    Picker_Prepare(picker, 0, true);
}

} // namespace

// The talk is kept by reference and read again in later frames, so it has to outlive the screen.
// UbScreen_Init comes first because the pictures, windows and texts are all taken from the sprites
// it provides.
void UltimateSelect_Init(UltimateSelect *select, i32 member, const SelectTalk *talk)
{
    UbScreen *screen = &select->screen;
    UbScreen_Init(screen, member);
    UbGuide_Init(&select->secondGuide);
    select->talk = talk;
    const u8 *sprites = screen->sprites;
    Screen_BindPictures(sprites, kPictures, kUltimateSelectPictures, select->textures);
    UbScreen_Play(screen, kAnimation, kBackground, select->textures);
    screen->lipTable = Archive_GetEntry(sprites, 26);
    ItemPanel_Init(Archive_GetEntry(sprites, 22), 0);
    ItemHelp_Init(Archive_GetEntry(sprites, 24));
    MsgWin_Init(Archive_GetEntry(sprites, 23), Archive_GetEntry<const TextTable>(sprites, 25), 1);
    MsgWin_Open();
    Loaders_Init(&select->loaders, 1, false);
}

void UltimateSelect_Term(UltimateSelect *select)
{
    ItemHelp_Term();
    MsgWin_Term();
    ItemPanel_Term(0);
    Loaders_Term(&select->loaders);
    // Last, because the windows above were set up with data from this screen's sprites.
    UbScreen_Term(&select->screen);
}

void UltimateSelect_ShowFirstFace(UltimateSelect *select, const FighterPicker &picker)
{
    FacePicture_Load(&select->loaders, 0, Picker_GetCursorFighter(&picker), &select->textures[kFaceBitmap]);
}

i32 UltimateSelect_Run(UltimateSelect *select, const UltimateSelectSteps &steps)
{
    i32 result = 1;
    Music_PlayForSelect(nullptr, 0);
    Screen_FadeIn();
    // Waiting for the loaders as well means that no load is still under way when the caller goes
    // on to Term.
    while (!ColorFade_IsOutDone() || !Loaders_AreIdle(&select->loaders)) {
        Screen_BeginFrame();
        Loaders_Update(&select->loaders);
        Flash_Advance(&select->screen.player);
        ItemPanel_Update(0);
        steps.update();
        greet(select);
        updateTalk(select);
        steps.draw();
        Font_FlushAll();
        Screen_EndFrame();
        takeTurn(select, steps, &result);
    }
    return result;
}

// Leaves the result at 1. Input comes at the end of a frame, so the farewell begins with the next
// frame's updateTalk.
void UltimateSelect_Finish(UltimateSelect *select)
{
    select->finished = 1;
    select->screen.talk.step = kFarewell;
}

void UltimateSelect_Draw(UltimateSelect *select, i32 menuPage, FighterPicker *picker, FlashPlayer *teamPlate)
{
    Port_MenuPage(menuPage);
    Screen_DrawBackground(select->screen.background);
    animateGuides(select);
    showFighter(select, picker);

    Flash_PortPortraits(select->textures[kFaceBitmap], nullptr);
    Flash_Draw(&select->screen.player);
    if (teamPlate)
        Flash_Draw(teamPlate);
    Flash_Draw(&picker->reel.player);
    // Puts out the text queued so far before the panel and the windows are drawn, rather than
    // after them at the end of the frame.
    Font_FlushAll();
    Flash_Draw(&picker->panel.player);
    MsgWin_Draw(select->screen.talk.line);
    Flash_PortPortraits(nullptr, nullptr);
    ItemPanel_Draw(0);
    ItemHelp_Draw(picker->helpItem);
    Port_MenuPage(0);
}
