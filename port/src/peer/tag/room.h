// A tag-team room: who sits where and in which team, with which fighter, by which rules, and what the room is doing.
//
// The coordinator and every member hold one, and the same changes lead to the same room. A refused change changes
// nothing. Game and network threads use these functions at once, each on rooms of its own.
#pragma once

#include "peer/tag/options.h"
#include "peer/tag/results.h"
#include "peer/tag_room.h"

constexpr i32 kTtSeats = 10;
constexpr i32 kTtTeamSize = 5; // at most
constexpr i32 kTtItems = 8;
constexpr u32 kTtBattleRules = 64; // words of them, from 0 on
constexpr u32 kTtLastDifficulty = 4;

struct TtSeat {
    u32 member; // 0 for an empty seat
    char name[20];
    u16 items[kTtItems];
    i32 character; // -1 for none
    i32 costume;
    u32 isConfirmed;
    u32 isLoaded;
    u32 isArmed;
    u32 isCpu;
    u32 difficulty;
    u32 team;
    i32 lobbyIndex; // where he sat before the selection moved the seats together
    u32 hasEnded;
};

struct TtRoom {
    u32 epoch;    // commands name the one that they were made for
    u32 revision; // counts every change
    u32 host;
    i32 phase; // TagRoomPhase
    i32 teamSize;
    i32 time;
    i32 inputDelay;
    i32 seatCount;
    u32 stage;
    u32 music;
    u32 isArenaChosen;
    i32 resultChoice;
    u32 isFreeForAll;
    u32 seed;
    u32 battleRules;
    u32 optionsHash;
    TtOptions options;
    u64 fingerprint; // of the game's data; all members have the same
    u64 loadDigest;  // of the battle that they load
    TtSeat seats[kTtSeats];
};

// What comes after the battle.
enum TtResultChoice : i32 { kTtUndecided = -1, kTtRematch, kTtSelectAgain, kTtEnd };

void Tt_Open(TtRoom *room, u32 member, const char *name, i32 teamSize, u64 fingerprint);

// The host's changes.
TtResult Tt_SetOptions(TtRoom *room, u32 member, u32 epoch, const TtOptions *options);
TtResult Tt_SetTeams(TtRoom *room, u32 member, u32 epoch, i32 left, i32 right);
TtResult Tt_SetMode(TtRoom *room, u32 member, u32 epoch, u32 isFreeForAll);
TtResult Tt_SetSlot(TtRoom *room, u32 member, u32 epoch, i32 seat, u32 isCpu, u32 difficulty);
TtResult Tt_SetBattleRules(TtRoom *room, u32 member, u32 epoch, u32 rules);
TtResult Tt_MovePlayer(TtRoom *room, u32 member, u32 epoch, i32 from, i32 to);
TtResult Tt_FillCPU(TtRoom *room, u32 member, u32 epoch, u32 difficulty);
TtResult Tt_BeginSelect(TtRoom *room, u32 member, u32 epoch);
TtResult Tt_CancelSelect(TtRoom *room, u32 member, u32 epoch);
TtResult Tt_SetArena(TtRoom *room, u32 member, u32 epoch, u32 stage, u32 music, u32 isChosen);
TtResult Tt_BeginLoad(TtRoom *room, u32 member, u32 epoch, u64 digest);
TtResult Tt_Arm(TtRoom *room, u32 member, u32 epoch);
TtResult Tt_Start(TtRoom *room, u32 member, u32 epoch);

// Every member's.
TtResult Tt_Join(TtRoom *room, u32 member, const char *name, u64 fingerprint);
TtResult Tt_Leave(TtRoom *room, u32 member);
TtResult Tt_ChooseSeat(TtRoom *room, u32 member, u32 epoch, i32 seat, i32 character, i32 costume); // -1 withdraws
TtResult Tt_ChooseItems(TtRoom *room, u32 member, u32 epoch, i32 seat, i32 character, i32 costume, const u16 *items);
TtResult Tt_Loaded(TtRoom *room, u32 member, u32 epoch, u64 digest);
TtResult Tt_ArmAck(TtRoom *room, u32 member, u32 epoch);

// After a battle, the seats stay where they are. The computer takes those of players who have gone, a bit for each.
void Tt_AfterBattle(TtRoom *room, TtResultChoice choice, u32 gone);

i32 Tt_Count(const TtRoom *room);
i32 Tt_Seat(const TtRoom *room, u32 member); // or -1
i32 Tt_Humans(const TtRoom *room);
i32 Tt_TeamCount(const TtRoom *room, i32 team, i32 occupiedOnly);
i32 Tt_Turn(const TtRoom *room, i32 team); // the seat that chooses now, or -1
u64 Tt_LoadDigest(const TtRoom *room);
