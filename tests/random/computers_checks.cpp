// Computers that play, and don't do the same for ever.
#include "actions/ids.h"
#include "ai/manager.h"
#include "battle/fighter.h"
#include "tests/random/watch.h"

namespace {

bool isComputer(const BtlChar &fighter)
{
    return fighter.aiDriven && BtlCharApi_GetHp(fighter.objectId) > 0;
}

const FightCheck still("stands still as a computer", 30,
                       [](const BtlChar &fighter) { return isComputer(fighter) && fighter.action == kActionNeutral; });

const FightCheck repeats("carries out one command for ever", 30, [](const BtlChar &fighter) {
    static BtlAiSeqState last[10];
    const BtlAiSeqState &now = BtlAi_ActorWork(fighter.actor)->seq;
    BtlAiSeqState &before = last[fighter.actor];
    const bool isSame = now.depth && now.top() == before.top() && now.stage == before.stage;
    before = now;
    return isComputer(fighter) && isSame;
});

} // namespace
