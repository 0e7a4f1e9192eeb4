// The progress record, and the step machine that runs everything outside a battle.
//
// The step says what runs next. Each mode moves it, so modes hand over to one another by writing a step.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

enum ProgressStep : i32 {
    kStepTitle = 1,
    kStepOpening = 2,
    kStepMainMenu = 4,
    kStepStory = 6,
    kStepDuelMenu = 38,
    kStepDuelSelect = 39,
    kStepDuelTeamSelect = 40,
    kStepDuelLast = 41,
    kStepTraining = 44,
    kStepTrainingSelect = 45,
    kStepReplays = 56,
    kStepPortScreen = 80,
};

// What a side chose for one member in the fighter selects.
struct TeamPick {
    i32 column, row;
    i32 form;
    i32 customColumn, customRow;
    i32 plate;
    i32 costume;
    i32 fighter;
    u16 items[8];
};
static_assert(sizeof(TeamPick) == 48);

struct ReplaySlot {
    static constexpr i32 kUsed = 1;
    static constexpr i32 kNoFighter = 164;

    i32 flags;
    i32 fighters[2][5];
};
static_assert(sizeof(ReplaySlot) == 44);

// The story chapter that is played.
struct StoryProgress {
    i32 saga, chapter;
    i32 difficulty; // 0 easy to 2 hard

    // What it awards, by difficulty; written by its battle's script.
    i32 points[3];
    i32 items[3]; // -1 for none, as below
    i32 characters[3];
    i32 stages[3];
    i32 chapters[3]; // to open
};
static_assert(sizeof(StoryProgress) == 72);

// The arrays named `modes` have room for the fields of the modes that keep something here.
struct ProgressRecord {
    static constexpr u32 kNoCard = 0x04;     // the player goes on without one; the next one is welcome
    static constexpr u32 kSaveLoaded = 0x08; // or begun at the title
    static constexpr u32 kTournamentRuns = 0x10;
    static constexpr u32 kTournamentTalked = 0x20;
    static constexpr u32 kFirstRun = 0x40;
    static constexpr u32 kInputHeld = 0x100; // menus only draw, and the dialog does not answer
    static constexpr u32 kLoading = 0x4000;

    static constexpr u32 kReplayWaits = 1; // in the flags of replays: the last battle's can be saved

    i32 modes0;
    i32 menuArchives; // the first one's disc file
    Ref<u8> packedBuffer;
    Ref<u8> unpackedBuffer;
    Ref<u8> spriteBuffer;
    u32 flags;
    i32 step;
    i32 modes28;
    i32 loadingScreen; // the kind shown last, plus 1
    i32 lastAttract;
    i32 attractCount;
    i32 mainMenuEntry; // chosen last

    // What follows lasts for one visit of the menus.
    i32 modes48;
    i32 subMenu;
    i32 subMenuPosition;
    StoryProgress story;
    i32 lesson; // that is practised: 0 to 37
    i32 modes136[238];
    TeamPick teams[2][5];
    i32 duelOpponent; // 1: a second player
    i32 duelKind;     // 0 a single battle
    i32 modes1576[2];
    i32 duelPoints;
    i32 modes1588[22];
    u32 replayFlags;
    i32 modes1680[3];
    ReplaySlot replays[7];
    i32 modes2000[11];
};
static_assert(sizeof(ProgressRecord) == 2044);
static_assert(offsetof(ProgressRecord, step) == 24);
static_assert(offsetof(ProgressRecord, modes48) == 48);
static_assert(offsetof(ProgressRecord, teams) == 1088);
static_assert(offsetof(ProgressRecord, duelOpponent) == 1568);
static_assert(offsetof(ProgressRecord, duelPoints) == 1584);
static_assert(offsetof(ProgressRecord, replayFlags) == 1676);
static_assert(offsetof(ProgressRecord, replays) == 1692);

extern Ref<ProgressRecord> gProgress;

// Archives that modes have loaded: gMenuArc[1] is that of the title and the main menu.
extern Ref<u8> gMenuArc[13];

void Progress_Init();
void Progress_ClearSession();
void Progress_ClearTeams();

// Returns when a battle is set up.
i32 Progress_Main(i32 mode);

// Turns the result of a battle that was left into the step that follows.
void Progress_ApplyResult();

// The player's choice, or the console's music when that is none.
i32 Progress_GetMenuMusic();
