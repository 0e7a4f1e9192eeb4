// Who has won.
#include "battle/battle.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/replay.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "console/console.h"

using Result = BattleResult;

static i32 decide(u32 flags, u32 reason)
{
    // Both are overwritten, so decide(0, 0) takes a result back. The 1 lets the judges return the
    // call directly.
    BattleResult_GetPtr()->flags = flags;
    BattleResult_GetPtr()->reason = reason;
    return 1;
}

static u32 winOf(i32 team)
{
    // Callers often pass a comparison: winOf(health[1] > health[0]) is side 1 if that holds, else
    // side 0.
    return team == 0 ? Result::kSide0Won : Result::kSide1Won;
}

// -1: nobody.
static i32 decideForActor(i32 actor, u32 reason)
{
    TagBattle_SetWinningActor(actor);
    return decide(actor < 0 ? u32{Result::kDraw} : winOf(TagBattle_Team(actor)), reason);
}

struct Survivors {
    i32 count = 0;
    i32 last = -1;
    i32 best = -1; // with the most health; -1 when several have it
    i32 teams[2] = {};
    Real teamHealth[2] = {0.0_r, 0.0_r};
};

static Survivors countSurvivors()
{
    Survivors alive;
    i32 most = 0;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        const i32 health = BtlCharApi_GetHp(actor);
        if (health <= 0)
            continue;
        alive.count++;
        alive.last = actor;
        // Compared before the maximum is raised: healths of 50, 80 and 80 give best 0, 1 and then
        // -1, and a later 90 would be best again.
        if (health >= most)
            alive.best = health > most ? actor : -1;
        if (health > most)
            most = health;
        const i32 team = TagBattle_Team(actor);
        alive.teams[team]++;
        alive.teamHealth[team] += Real(health);
    }
    return alive;
}

// Scripts, menus and fighters may have set a result. In a tag battle it only holds when the fight is really over.
static void reviewTagResult()
{
    constexpr u32 kWon = Result::kSide0Won | Result::kSide1Won;

    const u32 flags = BattleResult_GetFlags();
    // A draw is reviewed just in a free-for-all; between teams it stands as it was set.
    if (!TagBattle_Active() || !(flags & (kWon | (TagBattle_FreeForAll() ? u32{Result::kDraw} : 0))))
        return;
    const Survivors alive = countSurvivors();
    // While more than one fighter, or both teams, are alive, the result is taken back and the
    // fight goes on. Between teams, one that holds is kept as it is; in a free-for-all it is
    // decided anew for the survivor.
    if (TagBattle_FreeForAll() ? alive.count > 1 : alive.teams[0] && alive.teams[1])
        decide(0, 0);
    else if (TagBattle_FreeForAll())
        decideForActor(alive.last, Result::kKo);
}

static i32 judgeFreeForAll(bool isTimeUp)
{
    const Survivors alive = countSurvivors();
    if (alive.count > 1 && !isTimeUp)
        return 0;
    // Without a time-up at most one is left, and he is the best. If nobody is, or the best are
    // level when time is up, the actor is -1 and it's a draw.
    return decideForActor(alive.best, isTimeUp ? Result::kTimeUp : Result::kKo);
}

static i32 judgeTeams(bool isTimeUp)
{
    const Survivors alive = countSurvivors();
    Real *health = BattleResult_GetPtr()->teamHealth;
    // The sums are stored on each call, even while nothing is decided.
    health[0] = alive.teamHealth[0];
    health[1] = alive.teamHealth[1];
    if (isTimeUp) {
        if (health[0] == health[1])
            return decide(Result::kDraw, Result::kTimeUp);
        return decide(winOf(health[1] > health[0]), Result::kTimeUp);
    }
    if (alive.teams[0] && alive.teams[1])
        return 0;
    if (!alive.count)
        return decide(Result::kDraw, Result::kKo);
    // If team 0 has nobody left, !0 gives 1 and side 1 wins.
    return decide(winOf(!alive.teams[0]), Result::kKo);
}

// With the same health the first hit decides, else the mode; only a free battle can end in a draw.
static u32 BtlSeq_JudgeByHealth(const BattleResult *result, u32 reason)
{
    // More health wins at once; the rules below are for a tie.
    if (result->teamHealth[0] != result->teamHealth[1])
        return winOf(result->teamHealth[1] > result->teamHealth[0]);
    for (i32 side = 0; side < 2; side++)
        if (BattleResult_HitFirst(side))
            return winOf(side);
    // A tie after a ring-out or a knockout is not a draw even in a free battle.
    if (reason & Result::kTimeUp && Battle_GetMode() == kModeFree)
        return Result::kDraw;
    // A mission is lost by the player of side 0. Elsewhere a random bit gives 1 or 2, returned
    // directly as the result's flags.
    return Battle_GetMode() == kModeMission ? winOf(1) : 2 - (Port_Rand() & 1);
}

static i32 judgeDuel(bool isTimeUp)
{
    struct Ending {
        bool happened[2]; // to each side
        u32 reason;
    };
    // The order is the rank: time, then ring, then knockout. Time always happens to both, so
    // health decides it.
    const Ending endings[] = {
        {{isTimeUp, isTimeUp}, Result::kTimeUp},
        {{BtlCtrl_IsOutOfRing(0) != 0, BtlCtrl_IsOutOfRing(1) != 0}, Result::kRingOut},
        {{BtlCtrl_IsTeamDead(0) != 0, BtlCtrl_IsTeamDead(1) != 0}, Result::kKo},
    };
    for (const Ending &ending : endings) {
        if (ending.happened[0] && ending.happened[1])
            return decide(BtlSeq_JudgeByHealth(BattleResult_GetPtr(), ending.reason), ending.reason);
        // happened[] tells who lost: if it was side 0, winOf(true) names side 1.
        if (ending.happened[0] || ending.happened[1])
            return decide(winOf(ending.happened[0]), ending.reason);
    }
    if (BattleReplay_IsActive() && BattleReplay_TestDataFlag())
        return decide(Result::kReplayEnded, Result::kInputRanOut);
    return 0;
}

i32 BtlSeq_CheckBattleEnd()
{
    constexpr u32 kAnyResult = 0x1F;

    // This must come before the flags are tested, as it may clear a result that came too early.
    reviewTagResult();
    if (BattleResult_GetFlags() & kAnyResult)
        return 1;
    // These return before the clocks are ticked, so no time is lost during a pause or a change of
    // fighters.
    if (gBtlSeq->endCheckOff || gBattleWork.flags & (BattleWork::kPaused | BattleWork::kSwapsStage) ||
        BtlCharApi_AnyChanging())
        return 0;

    // Ticked for stories as well, though their judge ignores the time, as scripts use the clocks.
    const bool isTimeUp = BtlSeq_TickClocks();
    if (TagBattle_FreeForAll())
        return judgeFreeForAll(isTimeUp);
    if (TagBattle_Active())
        return judgeTeams(isTimeUp);
    return Battle_GetMode() == kModeStory ? 0 : judgeDuel(isTimeUp); // a story's script ends its battle itself
}
