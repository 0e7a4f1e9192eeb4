#include "battle/control.h"
#include "core/input/pad_record.h"
#include "tests/random/random_fight.h"

namespace {

// Whoever never lacks ki fires one shot after the other.
class RandomShots : public RandomFight {
protected:
    Pad drawPad(const Pad &last) override
    {
        constexpr u32 kButtons[] = {kPadTriangle, kPadTriangle, kPadTriangle, kPadCircle};
        if (frame_ % kCycle >= kCharge)
            return last.buttons == kPadL2 ? Pad(kPadL2 | draw_.any(kButtons), 0, last.y) : last;
        return Pad(kPadL2, 0, static_cast<float>(draw_.between(-1, 1)));
    }

    void prepareFrame(i32 frame) override
    {
        for (i32 actor = 0; actor < 2; actor++) {
            if (frame % kCycle == 0)
                BtlCtrl_SetMaxPower(actor, draw_.chance(40)); // which the strongest technique needs
            BtlGauge &own = gauge(actor);
            own.health = own.maxHealth;
            own.ki = own.maxKi;
            own.blast = own.maxBlast;
        }
    }

private:
    static constexpr i32 kCycle = 45, kCharge = 5; // frames
};

TEST_F(RandomShots, DISABLED_OfShots)
{
    begin({.stage = drawStage(), .first = drawTeam(1), .second = drawTeam(1)});
    watch(true);
}

} // namespace
