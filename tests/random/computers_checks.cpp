// Players who are heard, and computers that play and don't do the same for ever.
#include "actions/ids.h"
#include "ai/manager.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/member.h"
#include "hud/menu/training.h"
#include "sys/math/vector.h"
#include "tests/random/watch.h"

namespace {

bool isComputer(const BtlChar &fighter)
{
    return fighter.aiDriven && BtlCharApi_GetHp(fighter.objectId) > 0;
}

const FightCheck still("stands still as a computer", 30,
                       [](const BtlChar &fighter) { return isComputer(fighter) && fighter.action == kActionNeutral; });

// In training a player may have taken over the opponent.
bool isPlayed(const BtlChar &fighter)
{
    const i32 trained = Training_ControlledActor();
    return !fighter.aiDriven && (trained < 0 || trained == fighter.actor);
}

const FightCheck deaf("ignores his player's buttons", 20, [](const BtlChar &fighter) {
    return isPlayed(fighter) && BtlCharApi_GetHp(fighter.objectId) > 0 && fighter.action == kActionNeutral;
});

// He dashes on until something else ends it.
bool dashesForNothing(const BtlChar &fighter)
{
    return fighter.action == kActionFreeDash && BtlMember_HasAbility(&fighter, kAbilityFreeDash);
}

const FightCheck repeats("carries out one command for ever", 30, [](const BtlChar &fighter) {
    static BtlAiSeqState last[10];
    const BtlAiSeqState &now = BtlAi_ActorWork(fighter.actor)->seq;
    BtlAiSeqState &before = last[fighter.actor];
    const bool isSame = now.depth && now.top() == before.top() && now.stage == before.stage;
    before = now;
    // Changes stop its time, and scenes move him themselves.
    return isComputer(fighter) && isSame && !BtlCharApi_AnyChanging() && fighter.action != kActionScriptMotion &&
           !dashesForNothing(fighter);
});

// Whatever he does, it must change something.
const FightCheck idle("gets nowhere as a computer", 45, [](const BtlChar &fighter) {
    constexpr Real kNear = 15.0_r;
    static struct {
        Vec4 place;
        i32 health, ki, blast;
    } last[10];
    auto &[place, health, ki, blast] = last[fighter.actor];
    const i32 newHealth = BtlCharApi_GetHp(fighter.objectId), newKi = BtlCharApi_GetKi(fighter.objectId);
    const bool spendsBlast = BtlCharApi_GetBlast(fighter.objectId) < blast;
    blast = BtlCharApi_GetBlast(fighter.objectId); // which also fills up by itself
    const bool isSame =
        !spendsBlast && Vec3_Dist(&fighter.pose.position, &place) < kNear && newHealth == health && newKi == ki;
    if (!isSame)
        last[fighter.actor] = {fighter.pose.position, newHealth, newKi, blast};
    const bool onlyRises = BtlChar_TestFlag(&fighter, kFlagAtCeiling); // as some drawn rules want it
    return isComputer(fighter) && !BtlChar_IsFrozen(&fighter) && isSame && !onlyRises;
});

} // namespace
