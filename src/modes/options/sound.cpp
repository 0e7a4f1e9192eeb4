// The volumes, and the song of the main menu.
#include "core/settings.h"
#include "menus/windows.h"
#include "modes/options/parts.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"

namespace {

// Joins a level in the save record, which changes at once, with the last confirmed level in the
// work record and the plate that shows it.
struct Volume {
    i32 SaveData::*level;
    i32 OptionWork::*shown;
    i32 plate;
};
constexpr Volume kVolumes[] = {
    {&SaveData::musicVolume, &OptionWork::shownMusicVolume, kPlateMusicVolume},
    {&SaveData::effectVolume, &OptionWork::shownEffectVolume, kPlateEffectVolume},
};

// The argument stays 64 whatever the level is. It is called again after the levels in the save
// record have been written.
void applyMusicVolume()
{
    constexpr i32 kUsual = 64;
    Bgm_SetVolume(kUsual);
}

void chooseVolume(i32 volume)
{
    // Must come before the selection changes, or the old plate would stay lit.
    Option_Dim(kVolumes[gOption->selection].plate);
    gOption->selection = volume;
    Option_Light(kVolumes[volume].plate);
    Screen_PlaySound(kScreenMove);
}

// The sound of the move plays at the new volume.
void turn(const Volume &volume, i32 step)
{
    constexpr i32 kLevels = 10;
    i32 &level = gSaveData->*volume.level;
    // Which clip the plate stands for follows from the level, so the old one is dimmed before the
    // change and the new one lit after it.
    Option_Dim(volume.plate);
    // Goes round at both ends: 0 down gives (0 - 1 + 10) % 10 = 9, and 9 up gives 0. Adding
    // kLevels keeps the remainder from being negative.
    level = (level + step + kLevels) % kLevels;
    Option_Light(volume.plate);
    applyMusicVolume();
    Screen_PlaySound(kScreenMove);
}

// Confirms one volume and stays in the editor. The level becomes the one that a later cancel
// returns to.
void keep(const Volume &volume)
{
    const i32 level = gSaveData->*volume.level;
    i32 &shown = gOption->*volume.shown;
    Option_MarkIf(shown != level);
    shown = level;
    Option_Press(volume.plate);
    Screen_PlaySound(kScreenConfirm);
}

// Takes back what wasn't confirmed: 9 confirmed and then turned to 6 is 9 again. The plates are
// dimmed first, while the levels still name the lit clips.
void closeVolumes()
{
    for (const Volume &volume : kVolumes) {
        Option_Dim(volume.plate);
        gSaveData->*volume.level = gOption->*volume.shown;
    }
    applyMusicVolume();
    Option_GotoLabel("fl_value_out");
    Option_Return();
    Screen_PlaySound(kScreenCancel);
    Option_SpeakRow();
}

void moveSong(i32 step)
{
    OptionWork *option = gOption;
    const i32 song = option->bgmIndex + step;
    // The list doesn't go round, and an empty album never gets past this line.
    if (song < 0 || song >= option->bgmCount)
        return;
    Option_Dim(kPlateSong);
    option->bgmIndex = song;
    if (song < option->bgmFirst || song >= option->bgmEnd) {
        // Keeps the song that leaves the view, so it is read before the window moves. With songs 0
        // to 5 shown, going down from 5 keeps song 0, and the window becomes 1 to 6.
        option->bgmScrollIn = step < 0 ? option->bgmEnd - 1 : option->bgmFirst;
        option->bgmFirst += step;
        option->bgmEnd += step;
        Option_GotoLabel(step < 0 ? "fl_bgm_down" : "fl_bgm_up");
    }
    Option_Light(kPlateSong);
    Screen_PlaySound(kScreenMove);
}

// Stores the song's file as the main menu's and plays it, but leaves the list open so that others
// can be tried.
void playSong()
{
    if (!gOption->bgmCount)
        return;
    const i32 file = Bgm_GetFile(gOption->bgmIds[gOption->bgmIndex]);
    Option_Press(kPlateSong);
    Port_SettingSave("main_menu_bgm", file);
    Port_SettingsWrite();
    Bgm_Play(file);
    Screen_PlaySound(kScreenConfirm);
}

void closeSongs()
{
    MsgWin_Open();
    Option_GotoLabel("fl_bgm_cansel");
    Option_Return();
    // Only the music of this screen comes back; the song that was chosen stays in the settings.
    Bgm_Play(kMusicOfOptions);
    Screen_PlaySound(kScreenCancel);
    Option_SpeakRow();
}

} // namespace

void Option_OpenVolumes()
{
    gOption->selection = 0;
    gOption->selectTextSet = kTextsVolumes;
    for (const Volume &volume : kVolumes)
        gOption->*volume.shown = gSaveData->*volume.level;
    Option_GotoLabel("fl_value_in");
    Option_Light(kPlateMusicVolume);
    Option_Dim(kPlateEffectVolume);
}

// One action per frame, the first that matches. Left and right repeat while held, whereas changing
// between the two volumes takes a new press.
void Option_InputVolumes()
{
    const PadState &pad = gPad[0];
    const Volume &volume = kVolumes[gOption->selection];
    if (pad.gamePressed & kGameUp && gOption->selection)
        chooseVolume(0);
    else if (pad.gamePressed & kGameDown && !gOption->selection)
        chooseVolume(1);
    else if (pad.gamePressed & kGameTriangle)
        closeVolumes();
    else if (pad.gameRepeat & kGameLeft)
        turn(volume, -1);
    else if (pad.gameRepeat & kGameRight)
        turn(volume, 1);
    else if (pad.gamePressed & kGameCross)
        keep(volume);
}

// The index and window aren't touched, so the list opens where it was left. It is silent until a
// song is chosen.
void Option_OpenSongs()
{
    MsgWin_Close();
    Option_GotoLabel("fl_bgm_in");
    Option_Light(kPlateSong);
    Bgm_Stop();
}

void Option_InputSongs()
{
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp)
        moveSong(-1);
    else if (pad.gameRepeat & kGameDown)
        moveSong(1);
    else if (pad.gamePressed & kGameCross)
        playSong();
    else if (pad.gamePressed & kGameTriangle)
        closeSongs();
}
