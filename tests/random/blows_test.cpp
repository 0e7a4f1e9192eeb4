#include "actions/action.h"
#include "actions/ids.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "core/input/pad_record.h"
#include "stages/stage.h"
#include "sys/math/vector.h"
#include "tests/random/random_fight.h"
#include "watch/selftests/scene_tools.h"

#include <algorithm>

namespace {

// Whoever is always near his opponent strikes, and goes on as he likes.
class RandomBlows : public RandomFight {
protected:
    Pad drawPad(const Pad &last) override
    {
        constexpr u32 kButtons[] = {kPadSquare,   kPadSquare, kPadSquare, kPadSquare,
                                    kPadTriangle, kPadCircle, kPadCross};
        constexpr float kDirections[] = {-1, 0, 0, 0, 1};
        if (frame_ % kRound == 0 || frame_ % kRound > kPresses)
            return {};
        if (draw_.chance(75)) // some blows want to be held
            return last;
        if (last.buttons)
            return Pad(0, last.x, last.y);
        return Pad(draw_.any(kButtons), draw_.any(kDirections), draw_.any(kDirections));
    }

    void prepareFrame(i32 frame) override
    {
        for (i32 actor = 0; actor < 2; actor++) {
            BtlGauge &own = gauge(actor);
            own.health = std::max(own.health, own.maxHealth / 2);
            own.ki = own.maxKi;
        }
        const i32 step = frame % kRound;
        if (step > 1 || !isAtLeisure(0) || !isAtLeisure(1))
            return;
        if (step == 0) // what moves in this frame goes through walls
            return meet();
        attack(fighter(0));
        if (draw_.chance(30)) // both at once
            attack(fighter(1));
    }

private:
    static constexpr i32 kRound = 45, kPresses = 25; // frames

    // Players come to most attacks only in the midst of others, and rarely.
    void attack(BtlChar *attacker)
    {
        struct Range {
            i32 first, last;
        };
        constexpr Range kActions[] = {
            {kActionRush, kActionDashStrikeAhead},        {kActionAttack, kActionLastAttack},
            {kActionAttack, kActionLastAttack},           {kActionGrabDash, kActionStandingGrab},
            {kActionQuickBeam, kActionQuickLongBeam + 2}, {kActionRushSuperFollow, kActionRushSuperFollow + 2}};

        const Range &range = draw_.any(kActions);
        const i32 action = draw_.between(range.first, range.last);
        BtlAct_PrepareAttack(attacker, action);
        BtlAct_Request(attacker, action);
    }

    static bool isAtLeisure(i32 actor) { return fighter(actor)->action < kActionStepBack; }

    // The second one comes to the first, from the middle of the stage.
    static void meet()
    {
        constexpr Real kDistance = 10.0_r;

        const Vec4 place = Scene_Position(0);
        Vec4 way = {-place.x, 0.0_r, -place.z, 0.0_r}, beside;
        Vec3_Normalize(&way, &way);
        Vec3_ScaleAdd(&beside, &way, &place, kDistance);
        Vec4 ground = beside;
        BtlStage_PutOnGround(&ground);
        beside.y = std::min(beside.y, ground.y);
        Scene_Place(1, beside);
    }
};

TEST_F(RandomBlows, DISABLED_OfBlows)
{
    begin({.stage = drawStage(), .first = drawTeam(1), .second = drawTeam(1)});
    watch(true);
}

} // namespace
