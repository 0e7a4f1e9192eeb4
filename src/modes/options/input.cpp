// The player's way through the pages of the options.
#include "menus/clips.h"
#include "modes/options/hud_editor.h"
#include "modes/options/parts.h"
#include "modes/save/card_flow.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"

#include <algorithm>
#include <span>

namespace {

constexpr i32 kSilent = -1;

// The mode serves twice: as the cursor's value while the row is lit, and as the mode that is
// entered when it is confirmed.
struct Row {
    i32 mode;
    i32 line;
    void (*open)(); // null for those that begin with a question, or end the screen
};

struct Page {
    i32 plates;
    i32 transition; // how the top page names it while its rows go out
    std::span<const Row> rows;
};

void openPage();

constexpr Row kTopRows[] = {
    {kOptionCard, 1, Option_OpenChoice}, {kOptionScreen, 2, openPage}, {kOptionSound, 3, openPage},
    {kOptionController, 4, openPage},    {kOptionExit, 5, nullptr},
};
constexpr Row kScreenRows[] = {
    {kOptionScreenType, 7, Option_OpenScreenType},
    {kOptionShake, 8, Option_OpenChoice},
    {kOptionPosition, 9, Option_OpenPosition},
    {kOptionTagHud, kSilent, TagHudEditor_Open},
    {kOptionResetScreen, 10, nullptr},
};
constexpr Row kSoundRows[] = {
    {kOptionStereo, 11, Option_OpenChoice}, {kOptionVolumes, 13, Option_OpenVolumes},
    {kOptionSongs, 17, Option_OpenSongs},   {kOptionVoices, 18, Option_OpenChoice},
    {kOptionResetSound, 10, nullptr},
};
constexpr Row kControllerRows[] = {
    {kOptionLayout, 23, Option_OpenPlayers},
    {kOptionVibration, 24, Option_OpenPlayers},
    {kOptionResetController, 10, nullptr},
};

// Indexed by gOption->page. The last row of each page is the one shown on the bottom plate.
constexpr Page kPages[] = {
    {kPlateTop, 0, kTopRows},
    {kPlateScreen, 1, kScreenRows},
    {kPlateSound, 3, kSoundRows},
    {kPlateController, 4, kControllerRows},
};

const Page &page()
{
    return kPages[gOption->page];
}

// The cursor must be the mode of a row on the current page. Otherwise the search ends past the
// last row and the result is invalid, which is why page and cursor are always changed together.
const Row &row()
{
    return *std::ranges::find(page().rows, gOption->cursor, &Row::mode);
}

i32 plateOfRow()
{
    return gOption->cursor == page().rows.back().mode ? kPlateBottom : page().plates;
}

void lightRow(i32 cursor)
{
    gOption->cursor = cursor;
    Option_Light(plateOfRow());
}

// Page 1 belongs to mode 2 and to row 2 of the top page, and so on.
i32 modeOf(i32 page)
{
    return page == kPageTop ? kOptionTop : page + 1;
}

// The old plate is found through the page and the cursor, so it is dimmed before either changes.
// The row is spoken last, once both are new.
void switchPage(i32 page, i32 cursor)
{
    Option_GotoLabel("fl_menu_change");
    Option_Dim(plateOfRow());
    gOption->page = page;
    gOption->mode = modeOf(page);
    lightRow(cursor);
    Option_SpeakRow();
}

void openPage()
{
    // The reverse of modeOf(): row 2 of the top page opens page 1.
    const i32 page = gOption->cursor - 1;
    gOption->transitionPage = 0;
    switchPage(page, kPages[page].rows.front().mode);
}

void moveTo(i32 cursor, ScreenSound sound)
{
    Option_Dim(plateOfRow());
    lightRow(cursor);
    Screen_PlaySound(sound);
    Option_SpeakRow();
    // Keeps Option_Browse from speaking the row a second time once the voice stops.
    gOption->firstLineDone = 1;
}

void move(i32 step)
{
    const std::span<const Row> rows = page().rows;
    const i32 count = static_cast<i32>(rows.size()), now = static_cast<i32>(&row() - rows.data());
    // The row's index is its distance from the first. Adding the count lets the cursor wrap: on
    // the top page with 5 rows, up from row 0 gives (0 - 1 + 5) % 5 = 4, the exit.
    moveTo(rows[static_cast<std::size_t>((now + step + count) % count)].mode, kScreenMove);
}

// The exit row stands at the bottom, like those that reset a page, so that plate shows the press.
void confirm()
{
    // Refers to the constant table, so it still names the confirmed row after open() has changed
    // the page and the cursor.
    const Row &chosen = row();
    // The HUD editor keeps the page's mode and presses no plate. Option_Input diverts to it while
    // it is open, and afterwards browsing goes on at the same row.
    if (chosen.mode != kOptionTagHud) {
        Option_Press(plateOfRow());
        // Set before open() is called, since the choice and player pickers read the mode to learn
        // what they are for.
        gOption->mode = chosen.mode;
    }
    if (!gOption->firstLineDone && chosen.mode == kOptionCard)
        Option_SpeakRow();
    gOption->firstLineDone = 1;
    if (chosen.open)
        chosen.open();
    if (chosen.open || chosen.mode == kOptionExit)
        Screen_PlaySound(kScreenConfirm); // questions have a sound of their own
}

void goBack()
{
    if (gOption->page != kPageTop) {
        // Has to be read before switchPage() makes the top page current.
        gOption->transitionPage = page().transition;
        // A page's mode is also the number of its row on the top page, so the cursor returns to
        // the row that opened it: page 2 has mode 3 and returns to row 3.
        switchPage(kPageTop, gOption->mode);
        Screen_PlaySound(kScreenCancel);
    } else if (gOption->cursor != kOptionExit) {
        // On the top page, the first triangle only moves to the exit row; the next one leaves.
        moveTo(kOptionExit, kScreenCancel);
    } else {
        gOption->mode = kOptionExit;
        Screen_PlaySound(kScreenCancel);
        if (!gOption->changed)
            Option_SpeakRow();
    }
}

void greet()
{
    Option_Light(kPlateTop);
    gOption->mode = kOptionTop;
    Option_Speak(gOption->guide.line);
}

void fadeOut()
{
    Screen_FadeOut();
    gOption->mode = kOptionFadeOut;
}

// Without changes the screen fades out at once. Otherwise the options are saved first, and the
// mode set beforehand has fadeOut() as its handler, so the fade follows when input resumes there.
void leave()
{
    if (!gOption->changed)
        return fadeOut();
    gOption->mode = kOptionSaved;
    Option_StartCard(kFlowSaveOptions);
}

void fadeSound()
{
    if (!ColorFade_IsFadingOut())
        return;
    Voice_FadeOutStep(0);
    Bgm_FadeOutStep();
}

constexpr i32 kFirstMode = kOptionSaved;
// Indexed by the mode less kFirstMode, so the order must follow the modes exactly. A mode added
// without a handler would shift the later ones or leave a null pointer at the end.
constexpr void (*kInput[kOptionModes - kFirstMode])() = {
    fadeOut,
    greet,
    Option_Browse,
    Option_InputChoice, // the memory card
    Option_Browse,
    Option_Browse,
    Option_Browse,
    leave,
    fadeSound,
    Option_InputScreenType,
    Option_InputChoice,
    Option_InputPosition,
    Option_UpdateReset,
    Option_UpdateReset,
    Option_InputChoice,
    Option_InputVolumes,
    Option_InputSongs,
    Option_InputChoice,
    Option_UpdateReset,
    Option_InputPlayers,
    Option_InputPlayers,
    Option_UpdateReset,
    Option_InputPlayerChoice,
    Option_InputPlayerChoice,
    Option_InputKeys,
};

// The number in a plate's name.
i32 numberOf(i32 plate)
{
    const OptionWork *option = gOption;
    const u32 player = static_cast<u32>(option->player), flags = gSaveData->optFlags;
    switch (plate) {
    case kPlateTop:
        return option->cursor;
    case kPlateScreen:
        // The subtraction makes the rows of a page count from 1, so mode 7 has plate 1. The HUD
        // editor's mode doesn't fit this count and gets its number directly.
        return option->cursor == kOptionTagHud ? 4 : option->cursor - 6;
    case kPlateSound:
        return option->cursor - 11;
    case kPlateController:
        return option->cursor - 16;
    case kPlateChoice:
        return option->selection + 1;
    case kPlateVibration:
        // The two settings number their states the opposite way: vibration has 3 for on and 4 for
        // off, the layout 4 for the player's own and 3 for the default.
        return flags & SaveData::kVibration << player ? 3 : 4;
    case kPlateLayout:
        return flags & SaveData::kOwnLayout << player ? 4 : 3;
    case kPlateSong:
        return option->bgmIndex - option->bgmFirst + 1;
    case kPlateMusicVolume:
        return gSaveData->musicVolume;
    case kPlateEffectVolume:
        return gSaveData->effectVolume;
    default:
        return 1;
    }
}

constexpr const char *kRowPlate = "mc_menu_plate_%d", *kSelectPlate = "mc_select_plate_%d";

// By OptionPlate.
constexpr const char *kPlateNames[] = {
    kRowPlate,    kRowPlate,    kRowPlate,         "mc_bottom_plate_%d",  kSelectPlate,
    kSelectPlate, kSelectPlate, "mc_bgm_plate_%d", "mc_vol_plate_bgm_%d", "mc_vol_plate_se_%d",
    kRowPlate,
};

} // namespace

// Returns 1 while the screen has to go on and 0 once the final fade is complete. Until the movie
// sets its pad flag, presses in the pages are ignored.
i32 Option_Input()
{
    if (TagHudEditor_IsOpen()) {
        TagHudEditor_Input();
        return 1;
    }
    if (!(gOption->movie.flags & FlashPlayer::kPad))
        return 1;
    Option_PlayTest();
    kInput[gOption->mode - kFirstMode]();
    return gOption->mode != kOptionFadeOut || !ColorFade_IsOutDone();
}

void Option_Browse()
{
    // The first row is spoken only after the greeting has ended, and not at all if the player has
    // already moved or confirmed.
    if (!gOption->firstLineDone && Voice_IsStopped(0)) {
        Option_SpeakRow();
        gOption->firstLineDone = 1;
    }
    if (gOption->cursor == kOptionTagHud)
        Voice_FadeOutStep(0); // its text has no voice

    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp)
        move(-1);
    else if (pad.gameRepeat & kGameDown)
        move(1);
    else if (pad.gamePressed & kGameCross)
        confirm();
    else if (pad.gamePressed & kGameTriangle)
        goBack();
}

// The pickers leave the cursor alone, so the page's mode and the light on the row are all that
// must be restored.
void Option_Return()
{
    gOption->mode = modeOf(gOption->page);
    lightRow(gOption->cursor);
}

void Option_SpeakRow()
{
    const i32 line = row().line;
    if (line != kSilent)
        Option_Speak(line);
}

// The plate's number comes from the state at the time of the call. Callers therefore dim a plate
// before they change the cursor, selection, player or flag behind it, and light the new one
// afterwards.
void Option_PlateGoto(i32 plate, const char *label)
{
    Clip_Goto(&gOption->movie, nullptr, Clip_Number(kPlateNames[plate], numberOf(plate)).text, label);
}

void Option_Light(i32 plate)
{
    Option_PlateGoto(plate, "fl_on_start");
}

void Option_Dim(i32 plate)
{
    Option_PlateGoto(plate, "fl_off_start");
}

void Option_Press(i32 plate)
{
    Option_PlateGoto(plate, "fl_ok");
}

// Goes through the numbers 1 to 4 directly, since numberOf() would only find the plates that match
// the present state, and others may still be lit from the last picker.
void Option_DimPickers()
{
    for (i32 plate = 1; plate <= 4; plate++)
        Clip_Goto(&gOption->movie, nullptr, Clip_Number(kSelectPlate, plate).text, "fl_off_start");
}
