// The tournament menu: how to enter, which tournament, how hard, and how many players.
//
// A clock of 24 hours passes on with every tournament. Its hour says which one sends an invitation.
#pragma once

#include "core/ref.h"
#include "menus/picture.h"
#include "modes/tournament/tournament.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;
struct TextTable;

enum TourMenuStage : i32 {
    kChoosesEntry,
    kChoosesTournament,
    kReadsExplanation,
    kChoosesDifficulty,
    kChoosesEntrants,
};

struct TourMenuWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kGreeted = 0x08;
    static constexpr u32 kInvited = 0x10; // on this visit

    Ref<u8> sprites;
    MenuPicture card;
    Ref<const TextTable> messages;
    Ref<const u8> lipTable;
    FlashPlayer player;
    FlashPlayer cardPlayer;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[31];
    Ref<TexRecord> cardTextures[6];
    u32 flags;
    i32 entry;
    i32 tournament;
    i32 difficulty;
    i32 entrants; // but one
    i32 leaveCountdown;
    i32 shipFrame, shipTimer;
    i32 stage;
    i32 invitation; // the tournament that it came from
    i32 sequence;   // of what the guide says; 0 while the player chooses
    i32 line;
    i32 blink, talk;
    Ref<const TourPrizeTable> prizes;
};
extern Ref<TourMenuWork> gTourMenu;

// 1 when a tournament was chosen; it then stands in the progress record.
i32 TourMenu_Run(i32 member);
void TourMenu_Init(i32 member);
void TourMenu_Term();
void TourMenu_CheckInvite();
void TourMenu_Update();
void TourMenu_UpdateSeq();
void TourMenu_Input(i32 *result);
void TourMenu_Draw();

// For the screen's own files.

// What the guide says, as a sequence to start.
enum TourMenuTalk : i32 {
    kTalkIntroduction = 1,
    kTalkInvitation = 51,
    kTalkAboutInvitations = 101,
    kTalkExplanation = 151,
    kTalkExplanationLeft = 401,
    kTalkFarewell = 451,
};

// In the save's tournament flags, above a bit for each tournament that has sent the invitation.
constexpr u32 kTourInvitations = 0x1F;
constexpr u32 kTourIntroduced = 0x20;
constexpr u32 kTourInvitationExplained = 0x40;

enum TourPlate : i32 {
    kNoPlate = -1,
    kEntryPlate,
    kTournamentPlate,
    kTitlePlate,
    kDifficultyPlate,
};

void TourMenu_Speak(i32 line);
void TourMenu_BeginChoice();                                      // once the guide has said what was to say
void TourMenu_ClipGoto(i32 player, i32 plate, const char *label); // 0 the menu's, 1 the invitation's
