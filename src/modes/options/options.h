// The options: pages for the memory card, the screen, the sound and the controllers.
//
// Whatever the player changes is changed in the save record at once. On the way out the screen offers to save it.
#pragma once

#include "core/ref.h"
#include "menus/guide.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;
struct TextTable;

// What the player is doing. The rows of the pages bear the numbers of what they lead to.
enum OptionMode : i32 {
    kOptionSaved = -2, // the way out after the question whether to save
    kOptionOpening = -1,
    kOptionTop = 0,
    kOptionCard = 1,
    kOptionScreen = 2,
    kOptionSound = 3,
    kOptionController = 4,
    kOptionExit = 5,
    kOptionFadeOut = 6,
    kOptionScreenType = 7, // the camera's, in battle
    kOptionShake = 8,
    kOptionPosition = 9,
    kOptionResetScreen = 10,
    kOptionResetPosition = 11,
    kOptionStereo = 12,
    kOptionVolumes = 13,
    kOptionSongs = 14,
    kOptionVoices = 15,
    kOptionResetSound = 16,
    kOptionLayout = 17, // whose; the choice itself is another mode
    kOptionVibration = 18,
    kOptionResetController = 19,
    kOptionVibrationChoice = 20,
    kOptionLayoutChoice = 21,
    kOptionKeys = 22,
    kOptionTagHud = 23, // only a row
    kOptionModes = 23,
};

enum OptionPage : i32 {
    kPageTop,
    kPageScreen,
    kPageSound,
    kPageController,
};

constexpr i32 kOptionButtons = 8;
constexpr i32 kDefaultLayout[kOptionButtons] = {2, 1, 0, 3, 4, 5, 6, 7}; // an action for each button

struct OptionWork {
    static constexpr i32 kTextures = 51;
    static constexpr i32 kShownSongs = 6;

    Ref<u8> resource;
    FlashPlayer movie;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[kTextures];
    i32 cursor; // the lit row
    i32 mode;
    i32 page;
    i32 shownMusicVolume, shownEffectVolume; // as they were last confirmed
    i32 bgmIndex, bgmFirst, bgmEnd;          // in the album: the lit song and those to be seen
    i32 bgmScrollIn;
    i32 selection;     // the lit choice of an editor
    i32 selectTextSet; // what the choices are called
    i32 player;
    i32 transitionPage; // whose rows go out while the top page comes in
    i32 pickerKind;     // what a player chooses: 0 vibration, 1 the layout
    i32 posXAtEntry, posYAtEntry;
    i32 typeChoice, typePrevious;
    i32 resetStep;
    i32 keyIndex; // the button that is edited
    i32 keyMarkX, keyMarkY;
    i32 heldAction; // what the button did before; -1 while it isn't being changed
    i32 valueAtEntry;
    i32 keyCursor;
    i32 keyEditing;
    i32 crossHeld;
    i32 cardBusy;
    i32 firstLineDone;
    i32 changed;
    Ref<i32> bgmIds;
    i32 bgmCount;
    Ref<const TextTable> dialogMessages;
    MenuGuide guide;
};
extern Ref<OptionWork> gOption;

i32 Option_Run(i32 part);
i32 Option_Init(i32 part);
void Option_Term();

// 0 when the screen is over.
i32 Option_Input();
void Option_Draw();
