// The three small games that the Sim's fighter is invited to, and what they share.
//
// An event's script calls a game in every frame until it is over.
#pragma once

#include "platform/types.h"

#include <span>

struct SimDayWork;

enum SimGameTurn : i32 {
    kSimPlaying,
    kSimWon,
    kSimLost,
};

// By the player's rank.
struct SimGameRow {
    i32 size;  // cards, rocks or swaps
    i32 speed; // or the seconds to memorise
    i32 score; // on a win, in points
    i32 win, loss;
};
extern const SimGameRow gSimCardRanks[5], gSimRockRanks[5], gSimTiboRanks[5];

constexpr i32 kSimTextMemorise = 161, kSimTextShoot = 189, kSimTextFollow = 202;

// Quiet for the game's own sounds; back to the board's music.
void SimGame_Begin(i32 message, i32 command);
void SimGame_RestoreMusic();
void SimGame_ShowOutcome(i32 wonCommand, bool won);
void SimGame_End(i32 wonCommand); // once the outcome is told

// A phase is over when the game says so, when the animation has signalled it, or after some frames.
struct SimGamePhase {
    bool (*play)() = nullptr;
    u32 trigger = 0;
    i32 frames = 0;
    void (*then)() = nullptr;
};
bool SimGame_Run(i32 player, std::span<const SimGamePhase> phases); // true when the last one is over

SimGameTurn SimCards_Play(SimDayWork *work);
SimGameTurn SimRocks_Play(SimDayWork *work);
SimGameTurn SimTibo_Play(SimDayWork *work);

// What the animations show; nothing while their game doesn't run.
void SimCards_Draw();
void SimRocks_Draw();
void SimTibo_Draw();

// Cards: the numbers are to be picked in ascending order.
i32 SimCards_Count();
void SimCards_SendChosen(const char *label);
void SimCards_Deal(i32 count);
i32 SimCards_MoveCursor(i32 right); // -1 when there is nowhere to go
void SimCards_Select();
void SimCards_Unselect();
extern i32 gSimCardShown[10], gSimCardOrder[10], gSimCardNext;
extern u32 gSimCardPicked, gSimCardWrong;

// Rocks.
void SimRocks_Burst();
void SimRocks_Renew();
extern i32 gSimRockX, gSimRockSpeed, gSimRockLeft, gSimRockHits;

// The shuffle: five figures, one of whom is to be followed.
void SimTibo_Close();
void SimTibo_SendChosen(const char *label);
i32 SimTibo_Swap(i32 left, i32 right); // 1 when they have changed places
void SimTibo_CursorOn();
void SimTibo_CursorOff();
extern i32 gSimTiboTarget, gSimTiboSpeed;
