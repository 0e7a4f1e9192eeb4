// What the fighter selects of the ultimate modes share, be it for one fighter or for a team: their archive, two guides
// and the way out.
#pragma once

#include "core/ref.h"
#include "menus/select/loaders.h"
#include "menus/select/picker.h"
#include "modes/ultimate/loop.h"
#include "platform/types.h"

struct TexRecord;

constexpr i32 kUltimateSelectPictures = 20;

// What the guides say in one mode.
struct SelectTalk {
    i32 guide;
    i32 greeting, farewell; // voice lines
};

struct UltimateSelect {
    UbScreen screen;
    UbGuide secondGuide;
    Ref<const SelectTalk> talk;
    Ref<TexRecord> textures[kUltimateSelectPictures];
    SelectLoaders loaders;
    i32 greeted;
    i32 finished; // the guide has the last word
};

extern const PickerParts kUltimatePickerParts;

// Loads the member and opens its windows. The screen sets up its pickers next, and then shows the first face.
void UltimateSelect_Init(UltimateSelect *select, i32 member, const SelectTalk *talk);
void UltimateSelect_Term(UltimateSelect *select);
void UltimateSelect_ShowFirstFace(UltimateSelect *select, const FighterPicker &picker);

struct UltimateSelectSteps {
    void (*update)();
    void (*draw)();
    void (*input)(i32 *result);
};

// Until the picture has faded out. The result is 1 unless the input writes another.
i32 UltimateSelect_Run(UltimateSelect *select, const UltimateSelectSteps &steps);

// The choice is made: the guide says a word, then the screen ends.
void UltimateSelect_Finish(UltimateSelect *select);

// Everything. A team has a plate of its own, which it prepares before.
void UltimateSelect_Draw(UltimateSelect *select, i32 menuPage, FighterPicker *picker, FlashPlayer *teamPlate);
