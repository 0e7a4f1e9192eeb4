// The story mode: sagas of chapters, each of them a battle with a script.
//
// The way goes from the saga select over the chapter menu to the battle, then over its result to the card. A saga that
// is completed for the first time has an outro.
#pragma once

#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "platform/types.h"

#include <span>

struct FlashPlayer;

// Progress steps beside kStepStory, the saga select.
constexpr i32 kStepEnding = 3;
constexpr i32 kStepChapterMenu = 7;
constexpr i32 kStepChapterResult = 8;
constexpr i32 kStepSagaOutro = 9;
constexpr i32 kStepStorySave = 10;

constexpr i32 kSagas = 8;
constexpr i32 kEnding = 8; // follows the sagas in the save and in the list
constexpr i32 kChapters = 48;

struct StorySaga {
    i32 chapters;
    i32 voices; // the file of its guides' first line

    // Where their lines in the chapter menu and in the outro begin.
    i32 chapterLines, outroLines;

    i32 pictures; // the first chapter's file
    i32 music, outroMusic;
    i32 ambience; // 0 for none
    i32 resultSheet;
};
extern const StorySaga kStorySagas[kSagas];

// In the flags of a saga's record. The ending has only the first two.
constexpr u32 kSagaOpen = 0x01;
constexpr u32 kSagaIsNew = 0x02;
constexpr u32 kSagaCompleted = 0x04;
constexpr u32 kSagaGuideMet = 0x08;
constexpr u32 kSagaOutroSeen = 0x10;
constexpr u32 kSagaHasNews = 0x40;

// The masks of chapters in a saga's record.
enum SagaMask : i32 {
    kUnlocked = 0,
    kCleared = 1,
    kNew = 2,
};

// What ballFlags hold beside the balls.
constexpr u32 kStoryVisited = 0x80;
constexpr u32 kStoryCompletionTold = 0x100;
constexpr u32 kStorySagaOpened = 0x200; // and not announced yet

// A chapter's script, 0 to 47, and the way back.
i32 ModeMenu_GetLine(i32 saga, i32 chapter);
void HistResult_SplitEpisode(i32 script, i32 *saga, i32 *chapter);

bool Story_IsSagaCleared(i32 saga);

// What the story's screens share.

// A saga's own file. It belongs to the caller.
u8 *Story_LoadSaga(i32 saga);

// The pictures of single slots of an animation.
struct StoryPicture {
    u8 slot;
    ScreenPicture picture;
};
void Story_BindPictures(const u8 *archive, std::span<const StoryPicture> pictures, Ref<TexRecord> *textures);

void Story_PlayAmbience(i32 saga, i32 music);
ScreenTurn Story_GetTurn(u32 flags, i32 *leaveCountdown);

// The chapter's name, on a clip with a sheet of the names.
void Story_SetTitle(FlashPlayer *player, const char *clip, i32 chapter);
