// The world tournament: its menu, the choice of the entrants, and the bracket that they fight through.
//
// What the three screens share.
#pragma once

#include "platform/types.h"

struct GridCell;

constexpr i32 kTournaments = 5;
constexpr i32 kTourVoices = 34259;
constexpr i32 kNoTourLine = -1;
constexpr i32 kTourArchive = 2;

enum TourEntry : i32 {
    kByInvitation = 0, // only these tournaments give prizes
    kFreeEntry = 1,
};

enum TourPrize : i32 {
    kPrizeWinnerMoney = 0,
    kPrizeRunnerUpMoney = 1,
    kPrizeItem = 2, // counted from 0
    kPrizeFighter = 3,
    kPrizeSecondFighter = 4,
    kPrizeStage = 5,
};

// As the archives have it: by prize and difficulty. Negative for none.
struct TourPrizeTable {
    struct {
        i32 unused[4];
        i32 prizes[7][3];
    } tournaments[kTournaments];
};
static_assert(sizeof(TourPrizeTable) == 500);

// A cell with a fighter that every disc has, at random. The first cell when there is none.
i32 Tour_DrawCell(const GridCell *cells, i32 count);
i32 Tour_DrawForm(const GridCell *cell);
