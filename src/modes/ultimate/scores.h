// How the battles of the ultimate modes are scored: the score sheet, its rank, and the records in the save.
//
// Points are shown times 100.
#pragma once

#include "battle/sequence.h"
#include "core/real.h"
#include "platform/types.h"

struct FlashPlayer;

enum UbScoreKind : i32 {
    kScoreSim,
    kScoreMission,
    kScoreSurvival,
    kScoreCourse, // and the ladder
};

enum UbOutcome : i32 {
    kUbWon,
    kUbNotWon,
    kUbAborted,
};

struct UbScoreLine {
    i32 key;  // what was measured, or the bonus
    i32 rest; // points that are still to count
    i32 points;
};

struct UbScoreSheet {
    static constexpr i32 kFixedLines = 4;
    static constexpr i32 kBonuses = 48;
    static constexpr i32 kPageLines = 3;

    i32 total;        // counted so far
    i32 totalAtStart; // of the conversion
    i32 converted;
    UbScoreLine fixed[kFixedLines]; // health, hits of the best combo, its damage, beaten foes (survival only)
    UbScoreLine bonuses[kBonuses];
    i32 pageLines[kPageLines]; // the bonuses shown
    i32 fixedCount;
    i32 bonusCount;
    BtlClock clock;
    i32 rank; // 0 to 4

    i32 lineCount() const { return fixedCount + bonusCount; }
};

// Points by key.
struct UbPointsRow {
    i32 health, hits, damage, beaten, bonus;
    i32 unused;
};
static_assert(sizeof(UbPointsRow) == 24);

// Returns an UbOutcome. `pages` gets the number of pages of bonuses.
i32 UbScore_Fill(i32 kind, UbScoreSheet *sheet, i32 *pages);
void UbScore_CalcPoints(const UbPointsRow *table, UbScoreSheet *sheet);

// Returns the sum and writes the rank.
i32 UbScore_CalcRank(i32 kind, UbScoreSheet *sheet);

// Each returns 1 when nothing is left to count. `which`: 0 a fixed line, 1 a bonus.
i32 UbScore_CountLine(UbScoreSheet *sheet, i32 which, i32 index, i32 step);
i32 UbScore_ConvertStep(UbScoreSheet *sheet, i32 step);
i32 UbScore_Transfer(i32 *source, i32 *target, i32 step, Real factor);

void UbScore_SetPage(UbScoreSheet *sheet, i32 page); // from 1
void UbScore_PlateGoto(FlashPlayer *player, i32 plate, i32 on);

// In the save. The latter three return 1 when the score is a new best one.
void UbScore_AddRanking(i32 score, i32 character, i32 completed);
i32 UbScore_SaveMissionBest(i32 mission, i32 score, const UbScoreSheet *sheet);
i32 UbScore_SaveSurvivalBest(i32 course, i32 score, const UbScoreSheet *sheet);
i32 UbScore_SaveLadderBest(i32 course, i32 score, const UbScoreSheet *sheet);

enum UbReward : i32 {
    kRewardSim,
    kRewardMissions50,
    kRewardMissions100,
    kRewardSurvival,
    kRewardLadder,
    kRewardCourses,
};
i32 UbScore_GetRewardItem(i32 reward);
