// Training: free practice, and lessons in three classes. A lesson has a few pages to read and mostly a short battle to
// try them in.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/picture.h"
#include "menus/text_box.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

constexpr i32 kTrainClasses = 3, kTrainRows = 15, kTrainPages = 30;
constexpr i32 kTrainShownRows = 3;

// A lesson in the disc's list.
struct TrainLesson {
    static constexpr u8 kGoal = 0x01;
    static constexpr u8 kBattle = 0x02;
    static constexpr u8 kLast = 0x04; // of its class

    u16 id; // also the line of its title
    u8 pageCount;
    u8 flags;
    i32 firstPage;
    i32 line; // that the guide says
    u8 stage;
    u8 music;
    u8 player;
    u8 computer;
};
static_assert(sizeof(TrainLesson) == 16);

enum TrainLevel : i32 {
    kTrainLevelTop = 0,
    kTrainLevelClasses = 1,
    kTrainLevelLessons = 2,
    kTrainLevelChosen = 3, // the guide wishes luck
    kTrainLevelPages = 4,
    kTrainLevelCleared = 5,
};

enum TrainResult : i32 {
    kTrainBack = 0,
    kTrainBattle = 1,
    kTrainPractice = 45,
};

// In the flags of the progress record: what the player comes back from.
enum TrainProgressFlag : u32 {
    kTrainHasGoal = 0x01,
    kTrainHasBattle = 0x02,
    kTrainNewlyCleared = 0x04,
    kTrainRepeated = 0x08,
    kTrainPractised = 0x10,
};

struct TrainWork {
    static constexpr u32 kPageLoading = 0x02;
    static constexpr u32 kLeaving = 0x08;
    static constexpr u32 kFading = 0x10;
    static constexpr u32 kEntered = 0x20;
    static constexpr u32 kGreeted = 0x40;
    static constexpr u32 kIdleLine = 0x80;
    static constexpr u32 kMarked = 0x200;

    // Text boxes of titles: the visible rows, the one that rolls away, and the chosen one.
    static constexpr i32 kRolling = 3, kChosen = 4, kTitles = 5;

    Ref<u8> sprites;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[34];
    i32 blinks[2];
    i32 talks[2];
    TextBox titles[kTitles];
    i32 poses[2];
    Ref<const TextTable> topMessages;
    Ref<const TextTable> lessonMessages;
    Ref<const TextTable> titleTexts;
    Ref<const TextTable> pageTexts;
    Ref<const u8> lipTables[2];
    Real clouds;
    MenuPicture pagePicture;
    i32 result;
    i32 line; // -1 for none
    i32 page;
    i32 topCursor;
    i32 classCursor;
    i32 savedRows[kTrainClasses];
    i32 level;
    i32 topRow;
    i32 rowCursor; // among the visible rows
    i32 rollingRow;
    i32 chosenRow;
    i32 idleFrames;
    Real pageAlpha;
    u32 flags;
    i32 pages[kTrainClasses][kTrainRows][kTrainPages];
    i32 rowLessons[kTrainClasses][kTrainRows];
    i32 rowLines[kTrainClasses][kTrainRows];
    i32 rowPageCounts[kTrainClasses][kTrainRows];
    i32 rowCounts[kTrainClasses];
    i32 pageCount; // of the chosen lesson
};
extern Ref<TrainWork> gTrain;

i32 Train_Run(i32 member); // a TrainResult
void Train_Init(i32 member);
void Train_Term();
void Train_Update();
void Train_Draw();
void Train_Input();
i32 Train_CheckLeave(); // 1 when the screen is dark
void Train_Leave(i32 result);

// 1 when all lessons are cleared; a class without lessons is.
i32 Train_IsClassCleared(i32 number);
i32 Train_IsAllCleared();
