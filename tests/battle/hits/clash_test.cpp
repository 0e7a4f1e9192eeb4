/*
 * Checks the scoring of a clash in which both give answers, and that two fighters who dash at each
 * other end up in a clash. The first test sets up one answered exchange by hand and has
 * BtlClash_UpdateExchange() count it; the second plays real frames with the same input on both
 * pads.
 */
#include "battle/hits/clash.h"

#include "actions/ids.h"
#include "battle/side.h"
#include "tests/battle/played_fight.h"
#include "tests/battle/two_fighters.h"

namespace {

class Exchange : public TwoFighters {
protected:
    static constexpr i32 kRight = 5, kWrong = -2; // answers
};

// The picture counts the points, and only those of a frame that has brought one.
TEST_F(Exchange, ShowsEachPoint)
{
    constexpr i32 kExchanges = 10, kLast = 6;

    // Between two players a right answer brings a point. A fighter with aiDriven set is judged by
    // the other's answer instead: he scores when that one is wrong, as in row 4, and gets nothing
    // when it is right, even with kRight of his own.
    const struct {
        i32 answer, itsAnswer;
        i32 aiDriven, itsAiDriven;
        i32 points, itsPoints;
    } cases[] = {
        {kRight, kWrong, 0, 0, 1, 0}, {kRight, kRight, 0, 0, 1, 1}, {kWrong, kWrong, 0, 0, 0, 0},
        {kRight, kRight, 0, 1, 1, 0}, {kWrong, kWrong, 0, 1, 0, 1}, {kRight, kRight, 1, 0, 0, 1},
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        BtlExchange exchange{};
        exchange.count = kLast;
        for (BtlChar *each : {fighter, other}) {
            each->action = kActionClashExchange;
            // Zeroed in each row, or the counters would carry the points of the row before.
            each->clashCount = each->combo.newHit = 0;
            BtlChar_SetHeldFlag(each, kFlagExchangeAnswered);
        }
        fighter->exchangeAnswer = row.answer;
        other->exchangeAnswer = row.itsAnswer;
        fighter->aiDriven = row.aiDriven;
        other->aiDriven = row.itsAiDriven;
        BtlClash_UpdateExchange(kExchanges, &exchange, fighter, other);
        EXPECT_EQ(fighter->clashCount, row.points);
        EXPECT_EQ(other->clashCount, row.itsPoints);
        EXPECT_EQ(BtlSide_IsComboHitNew(0), row.points);
        EXPECT_EQ(BtlSide_IsComboHitNew(1), row.itsPoints);
    }
}

TEST_F(PlayedFight, WhoDashIntoEachOtherClash)
{
    constexpr u32 kFastDash = kPadL2 | kPadCross;

    begin();
    for (i32 side = 0; side < 2; side++)
        gauge(side).ki = gauge(side).maxKi;
    standApart(300);
    play(1);
    // Both press in the same four frames, so they are under way together and meet within the 300.
    play(4, kFastDash, kFastDash);
    EXPECT_GE(playUntil(kActionClashBlows), 0);
    EXPECT_EQ(fighter(1)->action, kActionClashBlows);
}

} // namespace
