/*
 * Lets the player move the blocks of the tag team's HUD over a still battle. TagHudEditor_Open
 * copies their current places into working rectangles, and each input step then picks a block,
 * moves it or resets it there. Drawing shows these copies, and the settings see them only when
 * save() runs, so cancelling just closes the editor. While the open flag is set, Option_Input
 * sends its steps here instead of to the options pages. Environment variables can add scripted
 * presses, which are timed by the frames since opening.
 */
#include "modes/options/hud_editor.h"

#include "core/environment.h"
#include "core/settings.h"
#include "gs/placement/placement.h"
#include "menus/screen_texts.h"
#include "peer/tag_lobby.h"
#include "sys/gfx/port_kit.h"
#include "sys/pads/pad.h"

#include <cstdio>

namespace {

u8 sHudEditorOn;
i32 sHudEditorBlock;
// Since opening; the clock for the scripted presses.
i32 sHudEditorFrames;
i32 sHudMoveFrames; // that a direction has been held for
TagHudRect sHudEditorRects[kTagHudBlocks];
// Opening the editor again doesn't clear it.
u8 sHudVideoDone;

constexpr const char *sHudEditorNames[kTagHudBlocks] = {"Allies", "Targets", "Radar", "Team Score"};

// Buttons that a test or a recording presses, from one frame to another.
struct Press {
    // Both ends are included, so 35 to 44 is ten frames.
    i32 first, last;
    // Which of the pad's button words receives the press.
    u32 PadState::*buttons;
    u32 button;
};
constexpr auto kHeld = &PadState::gameHeld, kPressed = &PadState::gamePressed, kRepeated = &PadState::gameRepeat;

// Ten frames of a direction stay below the fast step, so right and then down each move their block
// by 10 * 2 = 20, unless the edge stops it.
constexpr Press kMoveTest[] = {
    {35, 44, kRepeated, kGameRight},
    {50, 50, kPressed, kGameR1},
    {55, 64, kRepeated, kGameDown},
    {90, 90, kPressed, kGameCross},
};
constexpr Press kHoldTest[] = {
    {35, 69, kHeld, kGameDpadRight},
    {80, 80, kPressed, kGameR1},
    {90, 99, kHeld, kGameL2 | kGameDown},
    {120, 120, kPressed, kGameCross},
};
constexpr Press kCancelTest[] = {{30, 30, kPressed, kGameTriangle}};
constexpr i32 kVideoEnd = 780;
constexpr Press kVideo[] = {
    {90, 109, kRepeated, kGameUp},    {150, 150, kPressed, kGameR1},
    {240, 254, kRepeated, kGameDown}, {330, 330, kPressed, kGameR1},
    {420, 434, kRepeated, kGameLeft}, {510, 510, kPressed, kGameR1},
    {600, 609, kRepeated, kGameDown}, {kVideoEnd, kVideoEnd, kPressed, kGameCross},
};

// Adds to the pad's state instead of replacing it, so real presses still count.
template <std::size_t count>
void play(const Press (&presses)[count])
{
    for (const Press &press : presses) {
        if (press.first <= sHudEditorFrames && sHudEditorFrames <= press.last)
            gPad[0].*press.buttons |= press.button;
    }
}

// Only the first letter of each variable is compared. The recording is marked done on the very
// frame whose scripted cross makes the editor save.
void playTest()
{
    const char *test = Port_GetEnv("KLX_HUD_EDITOR_TEST"), *menuTest = Port_GetEnv("KLX_HUD_MENU_TEST");
    if (test && *test == 'm')
        play(kMoveTest);
    if (test && *test == 's')
        play(kHoldTest);
    if (menuTest && *menuTest == 'v')
        play(kCancelTest);
    if (!Port_GetTestEnv("KLX_TAG_LONG_VIDEO"))
        return;
    play(kVideo);
    if (sHudEditorFrames == kVideoEnd)
        sHudVideoDone = 1;
}

// L1 and R1 together cancel out. Adding the number of blocks keeps the index from going negative,
// so L1 on block 0 leads to the last one.
bool chooseBlock(u32 pressed)
{
    const i32 step = (pressed & kGameR1 ? 1 : 0) - (pressed & kGameL1 ? 1 : 0);
    sHudEditorBlock = (sHudEditorBlock + step + kTagHudBlocks) % kTagHudBlocks;
    return step != 0;
}

// Slowly at first, for small corrections.
Real chooseStep(const PadState &pad)
{
    constexpr i32 kSlowFrames = 18;
    if (pad.gameHeld & kGameL2)
        return 8.0_r;
    // Holding a direction for 35 frames moves 17 frames at 2 and 18 at 4, which is 106 in all.
    return sHudMoveFrames >= kSlowFrames ? 4.0_r : 2.0_r;
}

void moveBlock(const PadState &pad)
{
    constexpr u32 kDirections = kGameLeft | kGameRight | kGameDown | kGameUp;
    constexpr u32 kDpadShift = 21;
    // Three sources count as a direction: the held bits, the repeat bits, and the held d-pad bits
    // shifted down onto the same places. The shift binds before the ORs.
    const u32 directions = (pad.gameHeld | pad.gameRepeat | pad.gameHeld >> kDpadShift) & kDirections;
    // Counted before the step is chosen, so the first frame of a hold counts as 1. One frame
    // without a direction starts it over.
    sHudMoveFrames = directions ? sHudMoveFrames + 1 : 0;

    const Real step = chooseStep(pad);
    TagHudRect &rect = sHudEditorRects[sHudEditorBlock];
    if (directions & kGameLeft)
        rect.x -= step;
    if (directions & kGameRight)
        rect.x += step;
    if (directions & kGameUp)
        rect.y -= step;
    if (directions & kGameDown)
        rect.y += step;
    // Runs after both axes have moved, so the edges are checked against the final place of this
    // frame.
    TagHud_KeepInside(&rect);
}

// Select puts back every block, square only the chosen one. Just the working rectangles change, so
// this too can be cancelled.
void reset(u32 pressed)
{
    for (i32 block = 0; block < kTagHudBlocks; block++) {
        if (pressed & kGameSelect || (pressed & kGameSquare && block == sHudEditorBlock))
            sHudEditorRects[block] = TagHud_GetFirstPlace(block);
    }
}

// Hands over all the places before the single write of the settings, then closes the editor.
void save()
{
    for (i32 block = 0; block < kTagHudBlocks; block++)
        TagHud_SavePlace(block, sHudEditorRects[block]);
    Port_SettingsWrite();
    sHudEditorOn = 0;
    if (Port_GetEnv("KLX_HUD_EDITOR_TEST"))
        std::fputs("tag hud editor: saved native settings\n", stderr);
}

// The outline lies just outside the block: for x = 100 its left line covers 98 to 99, leaving a
// gap of 1. The upright lines start below the top one and end above the bottom one, so no corner
// is drawn twice.
void drawFrame(const TagHudRect &r, u32 colour)
{
    const Real left = r.x - 2.0_r, right = r.x + r.width + 2.0_r, top = r.y - 2.0_r, bottom = r.y + r.height + 2.0_r;
    Ps_Rect({left, top, right, top + 1.0_r}, colour, colour);
    Ps_Rect({left, bottom - 1.0_r, right, bottom}, colour, colour);
    Ps_Rect({left, top + 1.0_r, left + 1.0_r, bottom - 1.0_r}, colour, colour);
    Ps_Rect({right - 1.0_r, top + 1.0_r, right, bottom - 1.0_r}, colour, colour);
}

void drawPanel()
{
    constexpr i32 kWindow = 11;
    char name[80];
    Ps_Copy(name, "L1 / R1: ", sizeof name);
    Ps_Cat(name, PortOnline_Text(TagHudEditor_GetBlock()), sizeof name);

    Ps_Panel(kWindow, {156.0_r, 352.0_r, 356.0_r, 395.0_r}, 120);
    Ps_Align(1);
    Ps_Text(256.0_r, 356.0_r, "Zuv Urav HUD", 0.65_r, 190.0_r, 2);
    Ps_Text(256.0_r, 378.0_r, name, 0.42_r, 190.0_r, 3);
    Ps_Text(256.0_r, 399.0_r, "D-PAD: MOVE | L2: FASTER | SELECT: RESET ALL", 0.4_r, 490.0_r, 0);
    Ps_Align(0);
}

void drawPrompts()
{
    constexpr i32 kCross = 0, kSquare = 1, kTriangle = 2;
    Ps_PromptsClear();
    Ps_Prompt(kCross, "Save");
    Ps_Prompt(kSquare, "Reset Panel");
    Ps_Prompt(kTriangle, "Cancel");
    Ps_PromptsDraw();
}

} // namespace

void TagHudEditor_Open()
{
    sHudEditorOn = 1;
    sHudEditorBlock = sHudEditorFrames = sHudMoveFrames = 0;
    Ps_PageSet();
    Ps_SetShift(0.0_r);
    // Loaded anew at each opening, which drops whatever a cancelled session left behind.
    for (i32 block = 0; block < kTagHudBlocks; block++)
        sHudEditorRects[block] = TagHud_GetPlace(block);
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fputs("tag hud editor: opened\n", stderr);
}

i32 TagHudEditor_IsOpen()
{
    return sHudEditorOn;
}

const char *TagHudEditor_GetBlock()
{
    return sHudEditorNames[sHudEditorBlock];
}

void TagHudEditor_Input()
{
    constexpr i32 kCaptureFrame = 30, kCapture = 41;
    // Counted up before use, so the first frame after opening is number 1.
    if (++sHudEditorFrames == kCaptureFrame)
        Port_TagUiCapture(kCapture);
    // Must come before the pad is evaluated, or scripted presses would be missed on their frame.
    playTest();

    const PadState &pad = gPad[0];
    const bool isOther = chooseBlock(pad.gamePressed);
    moveBlock(pad);
    // A direction held across the switch goes back to the slow step, so the newly chosen block
    // doesn't run off at full speed.
    if (isOther)
        sHudMoveFrames = 0;
    reset(pad.gamePressed);
    // Checked after moving and resetting, so a save includes what this same frame changed. It also
    // wins over triangle if both are pressed.
    if (pad.gamePressed & (kGameCross | kGameStart))
        save();
    else if (pad.gamePressed & kGameTriangle)
        sHudEditorOn = 0;
}

void TagHudEditor_Draw()
{
    constexpr u32 kChosen = Ps_Rgba(255, 211, 90, 128), kOther = Ps_Rgba(102, 157, 179, 85);
    Ps_PageSet();
    Ps_SetShift(0.0_r);
    Ps_Align(0);
    Port_MenuFill(1);
    TagHudPreview_DrawBattle();
    // Each block is followed by its own outline, over the battle picture. The panel and prompts
    // come last, so a block moved beneath them can't hide them.
    for (i32 block = 0; block < kTagHudBlocks; block++) {
        TagHudPreview_DrawBlock(block, sHudEditorRects[block]);
        drawFrame(sHudEditorRects[block], block == sHudEditorBlock ? kChosen : kOther);
    }
    drawPanel();
    drawPrompts();
    Port_MenuFill(0);
}

i32 TagHudEditor_RecordDone()
{
    return sHudVideoDone;
}
