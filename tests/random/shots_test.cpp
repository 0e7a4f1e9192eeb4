#include "actions/action.h"
#include "actions/ids.h"
#include "ai/data.h"
#include "battle/control.h"
#include "core/input/pad_record.h"
#include "effects/shots/manager.h"
#include "tests/random/random_fight.h"
#include "tests/random/watch.h"

namespace {

const FightCheck silent("uses a technique that fires nothing", 0, [](const BtlChar &fighter) {
    constexpr i32 kFrame = 4; // in which it has asked for its shot
    if (fighter.actionFrame != kFrame || !isBetween(fighter.action, kActionBeam, kActionQuickLongBeam + 2))
        return false;
    const i32 technique = BtlAct_GetCurrentClass(&fighter);
    const EftShotSlot *slot = EftShot_GetSlot(fighter.objectId, technique);
    return slot->pack && slot->parameters->shotKind >= 0 && EftShot_GetCurSlot(fighter.objectId) != technique;
});

// Whoever never lacks ki fires one shot after the other.
class RandomShots : public RandomFight {
protected:
    Pad drawPad(const Pad &last) override
    {
        constexpr u32 kButtons[] = {kPadTriangle, kPadTriangle, kPadTriangle, kPadCircle};
        if (frame_ % kCycle >= kCharge && last.buttons == kPadL2)
            return Pad(kPadL2 | draw_.any(kButtons), 0, last.y);
        if (frame_ % kCycle >= kCharge) // once more, since he may have had to wait for the other
            return draw_.chance(70) ? last : Pad(kPadL2, 0, last.y);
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
