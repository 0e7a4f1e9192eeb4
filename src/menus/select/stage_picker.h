// The stage and the music of a battle, as the fighter select and the team select let the player choose them after the
// fighters: a grid of stages, with the music beside it.
#pragma once

#include "core/ref.h"
#include "menus/select/grids.h"
#include "platform/types.h"

struct FlashPlayer;
struct PadState;
struct SelectLoaders;
struct TexRecord;

enum StagePickerEvent : i32 {
    kStageNothing,
    kStageMoved, // to another one; its picture is on its way
    kStageBack,
    kStageChosen,
};

struct StagePicker {
    static constexpr i32 kMusicColumn = kStageColumns;

    Ref<FlashPlayer> player; // the screen's main animation
    Ref<Ref<TexRecord>> textures;
    Ref<SelectLoaders> loaders;
    Ref<const u8> icons;
    i32 stageNames, songNames; // so many have theirs on the disc's sheets

    i32 column, row;
    i32 ids[kStageColumns];
    i32 stage;       // under the cursor, in the end the chosen one
    i32 listOpen;    // of music
    i32 moving;      // from a scroll until the animation signals its end
    i32 musicCursor; // places in the list
    i32 musicChoice;
    i32 open;
    i32 covers; // the faces are masked, also until the animation has closed it

    i32 stageCount, musicCount, rows;
    Ref<i32> stages, music;
};

constexpr i32 kStageNameSheets = 6, kSongNameSheets = 4; // entries of the select's archive
constexpr i32 kStageNameRows = 4, kSongNameRows = 8;     // of a sheet

// The list holds stages that the player has added or exchanged.
extern i32 sPortStagesAdded;

// Takes the lists from the select's archive and the cursors from the progress record; loads the first picture and
// starts the select's music.
void StagePicker_Init(StagePicker *picker, const void *sprites, FlashPlayer *player, Ref<TexRecord> *textures,
                      SelectLoaders *loaders);
void StagePicker_Term();
void StagePicker_Update(StagePicker *picker); // after the main animation has advanced

void StagePicker_Open(StagePicker *picker);
void StagePicker_Close(StagePicker *picker); // what its back button does, without the sound
StagePickerEvent StagePicker_Input(StagePicker *picker, const PadState *pad);
void StagePicker_GoTo(StagePicker *picker, i32 place); // in the list

// Before the main animation is drawn; StagePicture_Draw puts the stage's picture behind everything.
void StagePicker_Prepare(StagePicker *picker);

// The row under the cursor, on the chips.
void StagePicker_ShowRow(StagePicker *picker);

void StagePicker_Store(const StagePicker *picker); // the choice, in the progress record

// What plays on a select screen; without a list it is a battle theme.
void Music_PlayForSelect(const i32 *music, i32 count);

// What the battle gets. The random stage and the random music are drawn here, in this order.
i32 StagePicker_DrawStage(StagePicker *picker);
i32 StagePicker_DrawMusic(const StagePicker *picker);
