/*
 * Checks how a battle's result becomes points, bonus pages, a rank and a place in the ranking.
 * UbScore_Fill copies the battle into a sheet and counts the pages, UbScore_CalcPoints prices the
 * sheet with a table, and UbScore_CalcRank adds it up. The fixture supplies a won battle and a
 * table with simple prices, so the expected points can be worked out by hand.
 */
#include "modes/ultimate/scores.h"

#include "battle/result.h"
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/screens.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

#include <vector>

namespace {

using testing::ElementsAre;

class UltimateScores : public WithClips {
protected:
    UltimateScores()
    {
        gProgress->subMenu = kUbEntryMissions;
        BattleResult_Clear();
        BattleResult &result = *BattleResult_GetPtr();
        result.flags = BattleResult::kSide0Won;
        result.teamHealth[0] = 50.7_r;
        result.bestComboHits[0] = 250;
        result.bestComboDamage[0] = 1000;
        // Row n is worth 8n for health, 10n for hits, 7n for damage and 60n for beaten foes. The
        // 250 hits above are past row 100 and so bring 1000.
        for (i32 row = 0; row <= 100; row++)
            points.push_back({8 * row, 10 * row, 7 * row, 60 * row, 30, 0});
    }

    UbScoreSheet sheet = {};
    // No valid number of pages, so a fill that forgets to set it is noticed.
    i32 pages = -1;
    std::vector<UbPointsRow> points;
};

TEST_F(UltimateScores, PriceWhatTheBattleWasLike)
{
    struct Case {
        Real health;
        i32 damage, beaten;
        i32 healthPoints, damagePoints, beatenPoints;
    };
    // The highest damage is worth nothing, and a number past the table counts as its last row.
    const Case cases[] = {{50.7_r, 1000, 3, 400, 7, 180},
                          {0.4_r, 999, 0, 8, 0, 0},
                          {0.0_r, 99989, 150, 0, 693, 6000},
                          {100.0_r, 99990, 100, 800, 0, 6000}};
    for (const Case &c : cases) {
        BattleResult &result = *BattleResult_GetPtr();
        result.teamHealth[0] = c.health;
        result.bestComboDamage[0] = c.damage;
        result.knockOuts = c.beaten;
        EXPECT_EQ(UbScore_Fill(kScoreSurvival, &sheet, &pages), kUbWon);
        UbScore_CalcPoints(points.data(), &sheet);
        EXPECT_EQ(sheet.fixed[0].points, c.healthPoints);
        EXPECT_EQ(sheet.fixed[1].points, 1000);
        EXPECT_EQ(sheet.fixed[2].points, c.damagePoints);
        EXPECT_EQ(sheet.fixed[3].points, c.beatenPoints);
    }
}

TEST_F(UltimateScores, ABattleThatWasLeftHasNone)
{
    // The fixture has also set the flag for a win; having left the battle takes precedence.
    BattleResult_GetPtr()->aborted = 1;
    EXPECT_EQ(UbScore_Fill(kScoreMission, &sheet, &pages), kUbAborted);
    EXPECT_EQ(pages, 0);
    EXPECT_EQ(sheet.lineCount(), 0);
}

TEST_F(UltimateScores, BonusesStandThreeToAPage)
{
    // Bits 1 to 6 are six bonuses and fill two pages.
    BattleResult_GetPtr()->eventSummary = 0x8000'0000'0000'007Eull; // the last one is no bonus
    UbScore_Fill(kScoreMission, &sheet, &pages);
    EXPECT_EQ(sheet.bonusCount, 6);
    EXPECT_EQ(pages, 2);
    // A seventh bonus begins a third page.
    BattleResult_GetPtr()->eventSummary |= 1ull << 47;
    UbScore_Fill(kScoreMission, &sheet, &pages);
    EXPECT_EQ(pages, 3);
    UbScore_SetPage(&sheet, 2);
    UbScore_SetPage(&sheet, 3);
    // Page 2 shows the bonuses 3, 4 and 5. Page 3 has only number 6, which replaces the first
    // line; the other two keep 4 and 5.
    EXPECT_THAT(sheet.pageLines, ElementsAre(6, 4, 5));
    EXPECT_EQ(sheet.bonuses[6].key, 47);
}

TEST_F(UltimateScores, RanksFollowTheSum)
{
    struct Case {
        i32 kind, sum, rank;
    };
    // The limits belong to the higher rank: 1599 is rank 1 and 1600 rank 2. The top rank is 0, not
    // 5, as the mission with 10000 shows.
    const Case cases[] = {{kScoreCourse, 0, 1},      {kScoreCourse, 1599, 1},   {kScoreCourse, 1600, 2},
                          {kScoreSim, 2800, 4},      {kScoreMission, 9999, 4},  {kScoreMission, 10000, 0},
                          {kScoreSurvival, 2099, 1}, {kScoreSurvival, 3200, 4}, {kScoreSurvival, 2500, 3}};
    for (const Case &c : cases) {
        sheet = {};
        sheet.fixedCount = 1;
        sheet.fixed[0].rest = c.sum;
        EXPECT_EQ(UbScore_CalcRank(c.kind, &sheet), c.sum);
        EXPECT_EQ(sheet.rank, c.rank) << c.sum;
    }
}

TEST_F(UltimateScores, TenPointsAreTooFewForATenth)
{
    for (const i32 step : {10, 11, 64, 100}) {
        sheet = {};
        sheet.total = step;
        EXPECT_EQ(UbScore_ConvertStep(&sheet, step), 0) << "the next step finds nothing and ends";
        // A tenth of one point less than the total: 10 gives 0, 11 gives 1, 64 gives 6, and 100
        // gives only 9.
        EXPECT_EQ(sheet.converted, (step - 1) / 10) << step;
        EXPECT_EQ(UbScore_ConvertStep(&sheet, step), 1);
    }
}

TEST_F(UltimateScores, TheRankingKeepsTheTenBest)
{
    for (i32 i = 0; i < 10; i++)
        UbScore_AddRanking(100 - 10 * i, i, 0);
    // The ranking is full with 100 down to 10. An equal of the last place doesn't get in.
    UbScore_AddRanking(10, 50, 1); // no better than the last one
    // 60 is also the score of character 4, so 51 goes behind him to index 5 and pushes out
    // character 9.
    UbScore_AddRanking(60, 51, 1); // after its equal
    std::vector<i32> characters;
    for (const RankingEntry &entry : gSaveData->ranking)
        characters.push_back(entry.value);
    EXPECT_THAT(characters, ElementsAre(0, 1, 2, 3, 4, 51, 5, 6, 7, 8));
    EXPECT_EQ(gSaveData->ranking[5].flag, 1);
}

} // namespace
