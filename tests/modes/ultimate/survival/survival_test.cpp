/*
 * Checks survival from both ends: the pool of foes that the selection sets up, and the record,
 * reward and sounds of the result screen. finishRun pretends that a run has just ended and opens
 * its result, so no foe has to be fought. The save stays as it is between the runs of one test,
 * which is how a first reward and a better score are told from later ones.
 */
#include "modes/ultimate/survival/result.h"
#include "modes/ultimate/survival/select.h"

#include "battle/result.h"
#include "battle/work.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"
#include "tests/menus/clips_fixture.h"
#include "tests/menus/played_sounds.h"

#include <algorithm>
#include <bit>
#include <set>
#include <string>

namespace {

class Survival : public WithClips {
protected:
    Survival() { Screen_LoadArchive(kSlotUltimate, kUbArchive); }

    static void finishRun(i32 course, i32 beaten)
    {
        BattleResult *battle = BattleResult_GetPtr();
        // A survival run ends with the player's defeat, so the records must not depend on a win.
        battle->flags = BattleResult::kSide1Won;
        battle->knockOuts = beaten;
        // The seconds repeat the number of beaten foes, so the time in a record tells which run it
        // came from.
        battle->clock.seconds = static_cast<u16>(beaten);
        gProgress->subMenuPosition = course;
        SurvResult_Init(3);
    }
};

TEST_F(Survival, SendsFiftyFoesInTheCoursesOrder)
{
    SurvSel_Init(2);
    SurvSel_SetupBattle();
    const BattlePool &pool = *Battle_GetPool();
    EXPECT_EQ(Battle_GetMode(), kModePool);
    EXPECT_EQ(pool.count, kSurvivalFoes);
    const SurvCourseRow &course = gSurvSel->courses[0];
    // The course holds rows of the foe table. The pool must have their characters in the same
    // order.
    for (i32 i = 0; i < kSurvivalFoes; i++)
        EXPECT_EQ(pool.members[i].character, gSurvSel->foes[course.foes[i]].character) << i;
    EXPECT_EQ(BattleSide_GetMemberCount(0), 1);
    EXPECT_EQ(BattleSide_GetControl(0), BattleSide::kHuman);
}

TEST_F(Survival, DrawsAnybodyFromThePool)
{
    SurvSel_Init(2);
    // The second course leaves its foes open. More than five different ones show that the draw
    // varies, and kAny itself must never get into the pool.
    gSurvSel->menu.cursor = 1;
    SurvSel_SetupBattle();
    const BattlePool &pool = *Battle_GetPool();
    std::set<i32> seen;
    for (i32 i = 0; i < kSurvivalFoes; i++)
        seen.insert(pool.members[i].character);
    EXPECT_GT(seen.size(), 5u);
    EXPECT_FALSE(seen.contains(kAny));
}

TEST_F(Survival, TenBeatenFoesAreRewardedOnce)
{
    constexpr i32 kItem = 106;
    finishRun(1, 9);
    EXPECT_EQ(gSurvResult->result.reward, ResultScreen::kNoReward);
    EXPECT_EQ(gSaveData->survivalBest[1].beaten, 9) << "a lost run counts, too";
    SurvResult_Term();
    finishRun(1, 10);
    EXPECT_EQ(gSurvResult->result.reward, kItem);
    EXPECT_TRUE(gSaveData->itemFlags[kItem] & 1);
    EXPECT_EQ(gSaveData->survivalBest[1].beaten, 10);
    EXPECT_EQ(gSaveData->survivalBest[1].best[3], 10);
    // Ends the screen but not the save, so the next run meets the record of 10.
    SurvResult_Term();
    finishRun(1, 5);
    EXPECT_EQ(gSurvResult->result.reward, ResultScreen::kNoReward);
    EXPECT_EQ(gSaveData->survivalBest[1].beaten, 10) << "only a better score is stored";
}

TEST_F(Survival, TheRewardSoundsInPlaceOfTheButton)
{
    constexpr i32 kConverted = 4;
    const struct {
        i32 beaten;
        PlayedSounds sounds;
    } cases[] = {{9, {{1, 1}}}, {10, {{2, 6}}}};
    for (const auto &c : cases) {
        finishRun(1, c.beaten);
        ResultScreen &result = gSurvResult->result;
        // Puts the screen straight at the end of the conversion and opens the pad, so that one
        // cross is enough and no page has to be played.
        result.phase = kResultConversion;
        result.conversion = kConverted;
        result.screen.player.flags |= FlashPlayer::kPad;
        gPad[0].gamePressed = kGameCross;
        EXPECT_EQ(soundsOf([] { SurvResult_Input(nullptr); }), c.sounds) << c.beaten;
        SurvResult_Term();
    }
}

TEST_F(Survival, TheSampleNamesWhateverABattleCanBring)
{
    constexpr i32 kBonusTexts = 32;
    // The first pass rates a battle in which nothing was done, the second one in which all
    // counters of side 0 are at their highest. Together they give the bonuses to look for.
    BattleResult_Finish();
    u64 bonuses = BattleResult_GetEventSummary(); // some are for what hasn't happened
    std::ranges::fill(Battle_GetEventWork()->sides[0].accumulated, ~u64{0});
    BattleResult_Finish();
    bonuses |= BattleResult_GetEventSummary();
    // Makes sure that the loop below has enough names to check.
    EXPECT_GT(std::popcount(bonuses), 30);

    // Needed for the texts only, which come with the result screen. The bonuses were collected
    // before, because this call writes into the battle's result.
    finishRun(0, 1);
    for (i32 bonus = 0; bonus < UbScoreSheet::kBonuses; bonus++) {
        if (!(bonuses >> bonus & 1))
            continue;
        const std::u16string name = TextTable_GetLine(gSurvResult->result.texts, kBonusTexts + bonus);
        EXPECT_EQ(name.find(u"Bonus"), std::u16string::npos) << bonus;
    }
}

} // namespace
