// The progress record, and the step machine that runs everything outside a battle.
//
// The step says what runs next. Each mode moves it, so modes hand over to one another by writing a step.
#pragma once

#include "battle/setup.h"
#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

enum ProgressStep : i32 {
    kStepTitle = 1,
    kStepOpening = 2,
    kStepMainMenu = 4,
    kStepStory = 6,
    kStepSimSelect = 21,
    kStepTourMenu = 33,
    kStepTourEntry = 34,
    kStepTourBracket = 35,
    kStepDuelMenu = 38,
    kStepDuelSelect = 39,
    kStepDuelTeamSelect = 40,
    kStepDuelLast = 41,
    kStepTraining = 44,
    kStepTrainingSelect = 45,
    kStepDataCenter = 53,
    kStepPasswords = 54,
    kStepStoredCharacters = 55,
    kStepReplays = 56,
    kStepReference = 60,
    kStepOptions = 62,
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
    ItemSet items;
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
};

// What the chapter awards, by difficulty; written by its battle's script.
struct StoryRewards {
    i32 points[3];
    i32 items[3]; // -1 for none, as below
    i32 characters[3];
    i32 stages[3];
    i32 chapters[3]; // to open
};
static_assert(sizeof(StoryRewards) == 60);

struct BracketEntrant {
    static constexpr u16 kHuman = 0x01;
    static constexpr u16 kBeaten = 0x02;
    static constexpr u16 kChampion = 0x04;
    static constexpr u16 kFighting = 0x08; // in the current match
    static constexpr u16 kHasItems = 0x20;

    u16 flags;
    i32 fighter;
    i32 costume;
    i32 player;   // in the order of entry
    i32 position; // on the bracket: 0 to 15 at the start, 32 for the winner of all
    Real health;  // in percent, after his last battle
    ItemSet items;
};
static_assert(sizeof(BracketEntrant) == 40);

struct BracketMatch {
    static constexpr u16 kPlayed = 0x01;
    static constexpr u16 kLastOfRound = 0x02;
    static constexpr u16 kWinnerIsFirst = 0x04; // in the next match
    static constexpr u16 kWinnerIsSecond = 0x08;
    static constexpr u16 kAgainstChampion = 0x10;

    u16 flags;
    u16 entrants[2];
    u16 next;
    u16 winnerPosition;
    u16 versus; // the animations played before and after it
    u16 view;
    u16 victory;
};
static_assert(sizeof(BracketMatch) == 16);

struct TournamentProgress {
    i32 entry; // 0 by invitation, 1 free
    i32 tournament;
    i32 difficulty;
    i32 humans;
    i32 round;
    i32 match;
    BracketEntrant entrants[17];
    BracketMatch matches[16];
};
static_assert(sizeof(TournamentProgress) == 960);

struct TrainingProgress {
    u32 flags;
    i32 cursors[5]; // the menu's, its class and a lesson for each class
};

// The ladder, the courses and the missions.
struct UbProgress {
    u32 flags;
    i32 place; // on the ladder, or the course
    i32 missionPage;
    i32 members;
    i32 costLimit; // 0 none, 1 to 3
};

struct SimProgress {
    i32 simDay;
    i32 simLevel;
    i32 simAttack;
    i32 simDefence;
    i32 simHealth;
    i32 simScore; // in hundreds
    i32 simItems[3];
    i32 simItemNext;
    i32 simRecoverWait;
    u32 simButtonsOff;
};

struct ProgressRecord {
    static constexpr u32 kUnsaved = 0x01;    // asks for saving when the player leaves the menu
    static constexpr u32 kNoCard = 0x04;     // the player goes on without one; the next one is welcome
    static constexpr u32 kSaveLoaded = 0x08; // or begun at the title
    static constexpr u32 kTournamentRuns = 0x10;
    static constexpr u32 kTournamentTalked = 0x20;
    static constexpr u32 kFirstRun = 0x40;
    static constexpr u32 kInputHeld = 0x100; // menus only draw, and the dialog does not answer
    static constexpr u32 kLoading = 0x4000;

    static constexpr u32 kReplayWaits = 1; // in the flags of replays: the last battle's can be saved

    i32 reserved0;
    i32 menuArchives; // the first one's disc file
    Ref<u8> packedBuffer;
    Ref<u8> unpackedBuffer;
    Ref<u8> spriteBuffer;
    u32 flags;
    i32 step;
    i32 previousStep;  // whose screen ran last
    i32 loadingScreen; // the kind shown last, plus 1
    i32 lastAttract;
    i32 attractCount;
    i32 mainMenuEntry; // chosen last

    // What follows lasts for one visit of the menus.
    i32 reserved48;
    i32 subMenu;
    i32 subMenuPosition;
    StoryRewards rewards;
    TournamentProgress tournament;
    i32 lesson; // that is practised: 0 to 37
    i32 lessonExtra;
    TeamPick teams[2][5];
    i32 duelOpponent; // 0 the computer, 1 a second player, 2 two computers
    i32 duelKind;     // 0 a single battle, 1 teams, 2 teams with a limit of cost
    i32 stageCell;    // of the fighter selects
    i32 music;
    i32 duelPoints;
    StoryProgress story;
    TrainingProgress training;
    SimProgress sim;
    i32 reserved1672;
    u32 replayFlags;
    i32 reserved1680[3];
    ReplaySlot replays[7];
    UbProgress ub;
    i32 dataCenterPlate; // chosen last; -1 when the mode is entered
    i32 dataCenterVisits;
    i32 replayCursor;
    i32 evoPlate;
    i32 reserved2036[2];
};
static_assert(sizeof(ProgressRecord) == 2044);
static_assert(offsetof(ProgressRecord, step) == 24);
static_assert(offsetof(ProgressRecord, reserved48) == 48);
static_assert(offsetof(ProgressRecord, teams) == 1088);
static_assert(offsetof(ProgressRecord, duelOpponent) == 1568);
static_assert(offsetof(ProgressRecord, duelPoints) == 1584);
static_assert(offsetof(ProgressRecord, replayFlags) == 1676);
static_assert(offsetof(ProgressRecord, replays) == 1692);

extern Ref<ProgressRecord> gProgress;

// Archives that modes have loaded: MenuArchiveSlot says whose.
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
