// The tournament's bracket: sixteen fighters knock one another out in four rounds, and the winner meets the champion.
//
// Between its screens a tournament lives in the progress record: a match that a player takes part in is a battle, and
// the screen that follows goes on with its result.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "main/progress.h"
#include "menus/picture.h"
#include "menus/select/grids.h"
#include "menus/text_box.h"
#include "menus/windows.h"
#include "modes/tournament/guides.h"
#include "modes/tournament/tournament.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

constexpr i32 kBracketPlaces = 16;
constexpr i32 kBracketEntrants = kBracketPlaces + 1; // with the champion, who is the last
constexpr i32 kBracketMatches = 16;
constexpr i32 kChampionRound = 4;
constexpr i32 kResultFaces[2] = {6, 5}; // where the result's pictures have the faces

enum BracketMovie : i32 {
    kMovieBracket,
    kMovieVersus,
    kMovieVictory,
    kMovieGuide,
    kMovieResult,
    kMovieTitle,
    kBracketMovies,
};

enum BracketLoader : i32 {
    kFacesIdle,
    kFacesRequested,
    kFacesLoading,
    kFacesLoaded,
};

// How strong the computer's fighters are, by difficulty and round.
struct BracketBattle {
    i32 level;
    u16 items[8]; // counted from 0; 0xFFFF for none
};
struct BracketBattles {
    BracketBattle battles[3][5];
};
static_assert(sizeof(BracketBattles) == 300);

struct BracketWork {
    static constexpr u32 kTakesInput = 0x04;
    static constexpr u32 kMessageHidden = 0x08;
    static constexpr u32 kVictoryRuns = 0x20;
    static constexpr u32 kVersusRuns = 0x40;
    static constexpr u32 kEnding = 0x80;
    static constexpr u32 kFacesShown = 0x200;
    static constexpr u32 kScrolls = 0x400;
    static constexpr u32 kRunnerUp = 0x1000;
    static constexpr u32 kPlayersOut = 0x4000;
    static constexpr u32 kWinnerTalks = 0x40000;
    static constexpr u32 kAnnounced = 0x80000; // the music waits for the announcement's end

    Ref<u8> sprites;
    MenuPicture faces[2];
    Ref<const u8> chips;
    Ref<const u8> lipTable;
    Ref<const TextTable> messages;
    FlashPlayer players[kBracketMovies];
    Ref<TexSet> guideFaces[2]; // that take turns
    Ref<TexRecord> bracketTextures[26];
    Ref<TexRecord> versusTextures[6];
    Ref<TexRecord> victoryTextures[6];
    Ref<TexRecord> guideTextures[9];
    Ref<TexRecord> resultTextures[12];
    Ref<TexRecord> titleTextures[38];
    u32 flags;
    i32 line;
    i32 winnerSlot; // of the current match
    i32 result;     // 1 when a battle follows
    TourGuides guides;
    i32 cellCount;
    GridCell cells[GridCell::kRoom];
    i32 leaveCountdown;
    i32 talkStarted;
    i32 sequence; // of the guide's talk; 0 while he is silent
    i32 loader;
    i32 round;
    i32 match;
    i32 scrollStep;
    Real viewOffset; // -512 to 512
    BracketEntrant entrants[kBracketEntrants];
    BracketMatch matches[kBracketMatches];
    TextBox names[2], forms[2];
    Ref<const BracketBattles> battles;
    Ref<const TourPrizeTable> prizeTable;
    GetWinList prizes;
};
extern Ref<BracketWork> gBracket;

// 1 when the next match is set up, 0 when the tournament is over.
i32 Bracket_Run();
void Bracket_Init();
void Bracket_Term();
void Bracket_Update();
void Bracket_Input();

// A new tournament.
void Bracket_FillEntrants(BracketWork *bracket);
void Bracket_ShuffleEntrants(BracketWork *bracket);
void Bracket_InitMatches(BracketWork *bracket);

// Matches and their results.
BracketEntrant *Bracket_GetEntrant(BracketWork *bracket, i32 slot); // of the current match
void Bracket_ApplyResult(BracketWork *bracket);
i32 Bracket_IsPlayerOut(const BracketWork *bracket);
void Bracket_PlayCpuMatches(BracketWork *bracket);
void Bracket_PlayCpuMatch(BracketWork *bracket, BracketMatch *match);
void Bracket_MoveWinner(BracketWork *bracket, const BracketMatch *match, i32 slot); // into the next match
void Bracket_FindHumanMatch(BracketWork *bracket);                                  // from the current one on
void Bracket_NextMatch(BracketWork *bracket);

void Bracket_SetupBattle(BracketWork *bracket);
i32 Bracket_PickStage(i32 secondList);

// What the screen shows.
void Bracket_Load(BracketWork *bracket);
void Bracket_SetChipTex(BracketWork *bracket);
void Bracket_LoadImages(BracketWork *bracket);
void Bracket_UpdateImages(BracketWork *bracket);
void Bracket_StartVs(BracketWork *bracket);
void Bracket_StartWin(BracketWork *bracket);
void Bracket_SetTalker(BracketWork *bracket, i32 line);
void Bracket_ScrollOut(BracketWork *bracket);
i32 Bracket_GetViewX(i32 view);
void Bracket_SetupDraw(BracketWork *bracket);
void Bracket_Draw();

// What the guide says, as a sequence to start.
enum BracketTalk : i32 {
    kTalkBeforeMatch = 1,
    kTalkOpening = 51,
    kTalkRound = 101,
    kTalkAfterBattle = 151,
    kTalkDefeat = 201,
    kTalkVictory = 251,
    kTalkFreeVictory = 301,
    kTalkRunnerUp = 351,
};
void Bracket_UpdateSeq(BracketWork *bracket);
i32 Bracket_AwaitsConfirm(); // a picture stays until the player goes on

void Bracket_GivePrizes(BracketWork *bracket, i32 runnerUp);
i32 Bracket_DrawZephraBall(i32 tournament, i32 difficulty, i32 runnerUp); // -1 for none
void Bracket_OnSaveDone(void *, u32);
