/*
 * Plays practice fights with a pad that goes in rounds of 400 frames: start, then about a hundred
 * frames of menu presses, then ordinary play, so that the opponent's settings can change during a
 * fight.
 */
#include "battle/work.h"
#include "core/input/pad_record.h"
#include "main/progress.h"
#include "tests/random/random_fight.h"

namespace {

// Battles that don't end by themselves, with a menu of their own that says how the opponent behaves.
class RandomPractice : public RandomFight {
protected:
    Pad drawPad(const Pad &last) override
    {
        constexpr PadButton kMenuButtons[] = {kPadUp, kPadDown, kPadDown, kPadLeft, kPadRight, kPadCross, kPadCross};
        const i32 time = frame_ % kRound;
        // Triangle is down in one frame of four, so each press is a new one: at 100, 104 and 108
        // of a round, until kMenuShown is gone and the fixture's usual pad takes over.
        const Pad leave(time % 4 ? 0 : u32{kPadTriangle});
        if (time == 0)
            return Pad(kPadStart);
        if (time >= kInMenu)
            return gBattleWork.flags & BattleWork::kMenuShown ? leave : RandomFight::drawPad(last);
        return draw_.chance(40) ? Pad(draw_.any(kMenuButtons)) : Pad();
    }

private:
    static constexpr i32 kRound = 400, kInMenu = 100; // frames
};

TEST_F(RandomPractice, DISABLED_OfPractice)
{
    constexpr BattleMode kModes[] = {kModeTraining, kModeTraining, kModeLesson, kModeMission};
    constexpr i32 kFights = 3, kFramesEach = 1500, kLessons = 64;

    for (i32 i = 0; i < kFights && !HasFailure(); i++) {
        gProgress->lesson = draw_.between(0, kLessons - 1);
        begin({.mode = draw_.any(kModes), .stage = drawStage(), .first = drawTeam(1), .second = drawTeam(1)});
        watch(true, kFramesEach);
        end();
    }
}

} // namespace
