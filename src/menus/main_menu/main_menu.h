// The main menu: a carousel of the game's modes, with four guides who read out what each is.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;
struct TextTable;

enum MainMenuEntry : i32 {
    kEntryStory = 0,
    kEntryUltimate = 1,
    kEntryTournament = 2,
    kEntryDuel = 3,
    kEntryTagTeam = 4,
    kEntryCustomise = 5,
    kEntryTraining = 6,
    kEntryDataCenter = 7,
    kEntryCharacters = 8,
    kEntryOptions = 9,
    kEntryWish = 10,
    kEntryOnline = 11,
    kEntryNetBattle = 12, // the overlay's online window, for players who list it
};

constexpr i32 kMainMenuEntries = 13;
constexpr i32 kGuides = 4;

struct MainMenuWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kGreeted = 0x08;
    static constexpr i32 kNoVoice = -1;

    Ref<u8> sprites;
    Ref<const TextTable> messages;
    Ref<const u8> lipTable;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[50];
    u32 flags;
    i32 cursor; // which of the four plates in the middle
    i32 leaveCountdown;
    i32 voice; // the line that is spoken; its text is shown
    i32 entries[kMainMenuEntries];
    i32 entryCount;
    i32 first;    // on plate 1, as a place in `entries`
    i32 outgoing; // on plate 7, which a scroll takes out of sight
    i32 iconTimer;
    i32 iconFrame;
    i32 guide; // who speaks
    i32 blinks[kGuides];
    i32 talks[kGuides];
    Real clouds[2];
};
extern Ref<MainMenuWork> gMainMenu;

// 0 to go back to the title; 1 after it has written the progress step of the chosen mode.
i32 MainMenu_Run(i32 member);
void MainMenu_Init(i32 member);
void MainMenu_Term();
void MainMenu_Update();
void MainMenu_Draw();
void MainMenu_Input(i32 *result);
void MainMenu_StartBallLoops();
