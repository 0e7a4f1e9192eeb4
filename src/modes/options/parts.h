// What the files of the options share among themselves.
#pragma once

#include "menus/screen.h"
#include "modes/options/options.h"

constexpr i32 kMusicOfOptions = 2110; // the disc's file

// Plates that stand for a row or a value. Which clip that is follows from the work and save records.
enum OptionPlate : i32 {
    kPlateTop = 0,
    kPlateScreen = 1,
    kPlateSound = 2,
    kPlateBottom = 3,
    kPlateChoice = 4,
    kPlateVibration = 5,
    kPlateLayout = 6,
    kPlateSong = 7,
    kPlateMusicVolume = 8,
    kPlateEffectVolume = 9,
    kPlateController = 10,
};
void Option_PlateGoto(i32 plate, const char *label);
void Option_Light(i32 plate);
void Option_Dim(i32 plate);
void Option_Press(i32 plate);
void Option_DimPickers();

// What the plates of an editor are called.
enum OptionTexts : i32 {
    kTextsCard = 0,
    kTextsPlayers = 2,
    kTextsStereo = 3,
    kTextsShake = 4,
    kTextsVoices = 6,
    kTextsVolumes = 7,
};

void Option_GotoLabel(const char *label); // of the movie itself
void Option_Speak(i32 line);
void Option_MarkIf(bool isChanged);

// The pages. An editor goes back to its page, whose row is lit again.
void Option_Browse();
void Option_Return();
void Option_SpeakRow();

// The editors: what opens each, and its input.
void Option_OpenChoice();
void Option_InputChoice();
void Option_OpenScreenType();
void Option_InputScreenType();
void Option_OpenPosition();
void Option_InputPosition();
void Option_OpenVolumes();
void Option_InputVolumes();
void Option_OpenSongs();
void Option_InputSongs();
void Option_OpenPlayers();
void Option_InputPlayers();
void Option_InputPlayerChoice();
void Option_InputKeys();
void Option_UpdateReset();

i32 Option_SetKeyMark(i32 key);

// The layout that the controller page shows.
const i32 *Option_GetShownLayout();

void Option_StartCard(i32 flow); // one of the dialogues around the memory card
void Option_UpdateCard();        // which also draws it

// Tests and recordings that press buttons on their own.
void Option_PlayTest();
