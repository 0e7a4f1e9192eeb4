/*
 * Runs a fighter's list of commands, step by step, and turns each step into pad input.
 * BtlAiSeq_PushRule or BtlAiSeq_Replace fills seq.entries, and the four phase functions work on
 * the entry at the top. PhaseInit waits until the command may begin, PhaseStart picks a step for
 * the current stage, and PhaseRun presses its buttons until its test is met. Then the stage goes
 * up and PhaseStart picks again; when a stage has no steps, the command is over and PhaseEnd takes
 * it off the list.
 */
#include "ai/commands/sequence.h"

#include "ai/data.h"
#include "ai/manager.h"
#include "ai/pad.h"
#include "ai/rules/rates.h"
#include "ai/rules/thinking.h"
#include "battle/fighter.h"
#include "battle/fighter/util.h"
#include "battle/tag.h"
#include "stages/stage.h"
#include "sys/frame_rate.h"

#include <algorithm>
#include <iterator>

// In the same phase order as gBtlAiMovePhases.
const BtlAiPhase gBtlAiStateFuncs[4] = {BtlAiSeq_PhaseInit, BtlAiSeq_PhaseStart, BtlAiSeq_PhaseRun, BtlAiSeq_PhaseEnd};

// The value, the timer and the start figures are left alone, since noteStart sets them before a
// step is picked.
void BtlAiSeq_Reset(BtlAiSeqState *seq)
{
    seq->flags = 0;
    seq->depth = seq->phase = seq->stage = seq->step = 0;
    std::ranges::fill(seq->entries, BtlAiCommand{kCommandNone, 0});
    seq->powerCooldown = 0;
}

void BtlAiSeq_Replace(BtlAiSide *side, i32 command)
{
    side->seq.depth = 1;
    side->seq.phase = BtlAiSeqState::kInit;
    side->seq.entries[0] = {command, 0};
}

static void tickPower(BtlAiSide *side)
{
    constexpr i32 kPushes[kLevelRows] = {2, 3, 4, 5, 99999};

    // Counts pushes, not frames. A limit of 2 runs through 2, 1, 0 and starts again, and
    // kCommandPower with argument 1 passes only at 0, which is every third push.
    if (side->seq.powerCooldown-- <= 0)
        side->seq.powerCooldown = kPushes[BtlAi_GetLevelRow(side->level)];
}

void BtlAiSeq_PushRule(BtlAiSide *side, const BtlAiRule *rule)
{
    constexpr i32 kSkillPause = 90;
    constexpr i32 kRarely = 1; // the argument of a command that needs the pause

    BtlAiSeqState *seq = &side->seq;
    seq->depth = 0;
    seq->phase = BtlAiSeqState::kInit;
    side->move.path.count = 0;
    // Has to come before the loop, which checks the cooldown for this push. It counts even when
    // the rule holds no such command.
    tickPower(side);
    for (i32 i = 0; i < BtlAiRule::kCommands; i++) {
        // Arguments are stored with kZero added, so that negative ones fit in as well.
        const i32 command = rule->commands[i], argument = rule->commandArguments[i] - BtlAiRule::kZero;
        if (command == BtlAiRule::kNone)
            return;
        if (command >= BtlAiCmdTable::kCommands ||
            (command == kCommandPower && argument == kRarely && seq->powerCooldown > 0))
            continue;
        // The pause begins when the rule is pushed, not when the command gets its turn.
        if (command == kCommandPauseSkills)
            side->think.cooldown = kSkillPause;
        // The top entry runs first, so the commands of a rule are carried out from last to first.
        seq->entries[seq->depth++] = {command, static_cast<i8>(argument)};
    }
}

bool BtlAiSeq_HasFlag(i32 command, u32 flag)
{
    return gBtlAi->data->commands->flags[command] & flag;
}

// Each cause counts only for commands that carry its flag. Hits are also ignored while
// kIgnoresHits is set, which lasts until the next step starts.
i32 BtlAiSeq_IsInterrupted(const BtlAiSide *side, i32 command)
{
    const u32 flags = gBtlAi->data->commands->flags[command];
    const i32 own = BtlAi_GetMotionClass(side->objId);
    if (flags & BtlAiCmdTable::kEndsWhenHit && !(side->seq.flags & BtlAiSeqState::kIgnoresHits) && isHitClass(own))
        return 1;
    if (flags & BtlAiCmdTable::kEndsInClash && (own == kClassClash || BtlCharApi_IsInBeamClash(side->objId)))
        return 1;
    return flags & BtlAiCmdTable::kEndsAtTechnique && BtlCharApi_GetOppSkillKind(side->objId) != -1;
}

static Real getY(i32 objectId)
{
    Vec4 position;
    BtlCharApi_GetPos(objectId, &position);
    return position.y;
}

i32 BtlAiSeq_CheckHeight(const BtlAiSide *side, i32 mode)
{
    constexpr Real kMargin = 10.0_r;

    // Y grows downwards, so a small y means high up.
    if (mode == 0)
        return getY(side->objId) < BtlCharApi_GetHeight(side->objId) + BtlStage_GetTop() + kMargin;
    // On a ring stage, being beside the ring counts as too low at any altitude.
    return mode == 1 && (BtlCharApi_GetAltitude(side->objId) < kMargin ||
                         (BtlChar_IsRingStage() && !BtlCharApi_IsOverRing(side->objId, 1)));
}

// Flying down towards the ground that two stages have only in places.
static i32 checkDescent(BtlAiSide *side)
{
    constexpr i32 kHomingClass = 12;

    if (!BtlChar_IsRingStage())
        return 0;
    if (!BtlCharApi_IsOverRing(side->objId, 1))
        return 1;
    // Over the ring the command goes on. If it is the last one on the list and the countdown has
    // run out, the latch of pad state 3 is released here, so this check also changes the pad.
    if (side->seq.depth == 1 && BtlAi_GetMotionClass(side->objId) == kHomingClass && side->pad.countdown <= 0)
        side->pad.states[3] &= ~BtlAiPadState::kLatched;
    return 0;
}

i32 BtlAiSeq_CheckStageAbort(BtlAiSide *side, i32 command)
{
    constexpr Real kLow = -80.0_r;

    switch (command) {
    case 9:
    case 11:
    case 21:
        // Beside the ring, or less than 80 units above height zero, the command ends.
        return BtlChar_IsRingStage() && (!BtlCharApi_IsOverRing(side->objId, 1) || getY(side->objId) > kLow);
    case 13:
        return BtlChar_IsRingStage() && !BtlCharApi_IsOverRing(TagBattle_Target(side->objId), 1);
    case 15:
        // The step number serves as the mode: step 0 ends when too high, step 1 when too low, and
        // others are not checked.
        return BtlAiSeq_CheckHeight(side, side->seq.step);
    case 16:
        return BtlAiSeq_CheckHeight(side, 0);
    case 17:
        return BtlAiSeq_CheckHeight(side, 1);
    case 29:
        return checkDescent(side);
    }
    return 0;
}

const BtlAiStepRec *BtlAiSeq_GetStep(const BtlAiSide *side)
{
    return BtlAi_GetStep(side->seq.top(), side->seq.step);
}

// A fast dash goes on until the button is pressed anew.
static void stopDash(BtlAiSide *side)
{
    BtlAiPad_Clear(&side->pad, 1);
    BtlAiPad_Set(side, 0, kPadDash);
}

void BtlAiSeq_PhaseInit(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    const i32 own = BtlAi_GetMotionClass(side->objId);
    // The stage is reset only here, so PhaseStart can be entered again for later stages of the
    // same command.
    seq->stage = 0;
    BtlAiPad_Clear(&side->pad, own == kClassFastDash); // or he would hold the button
    const i32 command = seq->top();
    if (BtlAiSeq_IsInterrupted(side, command)) {
        seq->phase = BtlAiSeqState::kEnd;
        return;
    }
    // The phase stays kInit, so the wait is checked again at the next call. A fast dash would not
    // end by itself and is stopped actively.
    if (BtlAiSeq_HasFlag(command, BtlAiCmdTable::kWaitsUntilFree) && own != kClassIdle) {
        if (own == kClassFastDash)
            stopDash(side);
        return;
    }
    seq->phase = BtlAiSeqState::kStart;
    BtlAiSeq_PhaseStart(side);
}

static void noteStart(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    // This must run before a picker is called, because pickers leave their number in seq.value.
    seq->value = seq->timer = 0;
    seq->flags &= ~(BtlAiSeqState::kReached | BtlAiSeqState::kFullCharge | BtlAiSeqState::kIgnoresHits |
                    BtlAiSeqState::kNoButtons | BtlAiSeqState::kTechniqueBegan);
    seq->startMotion = BtlCharApi_GetMotion(side->objId);
    seq->startCharge = BtlCharApi_GetChargeRate(side->objId);
    seq->startDist = gBtlAi->sightDistance;
    seq->prevFacingX = seq->prevFacingZ = 0.0_r;
}

// Chooses the stage's step; false when there is none.
static bool pickStep(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    const BtlAiCommand &command = seq->entries[seq->depth - 1];
    const i32 steps = BtlAi_GetStepCount(command.command);
    i32 candidates[256], count = 0;
    for (i32 step = 0; step < steps; step++)
        if (BtlAi_GetStep(command.command, step)->stage == seq->stage)
            candidates[count++] = step;
    const i32 picker = gBtlAi->data->commands->picker[command.command];
    // This is also how a command ends normally: after its last stage no step matches, and
    // PhaseStart goes to kEnd.
    if (!count || !isBetween(picker, 0, kPickers - 1))
        return false;
    const i32 picked = gBtlAiPickFuncs[picker](side, count, command.argument);
    // An answer of count or more still starts the stage, but leaves seq.step as it was.
    if (isBetween(picked, 0, count - 1))
        seq->step = candidates[picked];
    return picked >= 0;
}

void BtlAiSeq_PhaseStart(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    BtlAiPad_Clear(&side->pad, 0);
    noteStart(side);
    if (!pickStep(side)) {
        seq->phase = BtlAiSeqState::kEnd;
        return;
    }
    seq->phase = BtlAiSeqState::kRun;
    // The distance is noted at the first step of an approach and kept through its other steps. Any
    // other command clears it.
    if (seq->top() != kCommandApproach)
        side->approachDistance = 0.0_r;
    else if (seq->step == 0)
        side->approachDistance = gBtlAi->sightDistance;
    BtlAiSeq_PhaseRun(side);
}

// The motion that the step is for lasts, or has led to others. Once he stands again, nothing more may come of it,
// unless the step only takes its time.
static bool isUnderWay(const BtlAiSide *side)
{
    constexpr i32 kCountdown = 3; // step test

    const i32 own = BtlAi_GetMotionClass(side->objId);
    const BtlAiStepRec *step = BtlAiSeq_GetStep(side);
    return side->seq.flags & BtlAiSeqState::kReached &&
           (own != kClassIdle || step->motionClass == kClassIdle || step->test == kCountdown);
}

static bool isTimeUp(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    const i32 limit = gBtlAi->data->commands->timeLimit[seq->top()];
    // A limit of 0 or less means there is none. While the step's motion is under way the timer
    // stands still, but it is not set back.
    if (limit <= 0 || isUnderWay(side))
        return false;
    // The time does not run while anyone is changing.
    if (!BtlCharApi_AnyChanging())
        seq->timer++;
    return seq->timer > kFramesPerSecond * limit;
}

void BtlAiSeq_PhaseRun(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    const BtlAiStepRec *step = BtlAiSeq_GetStep(side);
    // The motion must differ from the one at the start, or one he was already in would count as
    // reached.
    if (step->motionClass == BtlAi_GetMotionClass(side->objId) && BtlCharApi_GetMotion(side->objId) != seq->startMotion)
        seq->flags |= BtlAiSeqState::kReached;
    const bool isKnown = isBetween(step->test, 0, kStepTests - 1);
    // The test comes before the reasons to break off, so a step that is done in the frame of a hit
    // still leads to the next stage. No buttons are set in that frame.
    if (isKnown && gBtlAiStepFuncs[step->test](side)) {
        seq->phase = BtlAiSeqState::kStart;
        seq->stage++;
        return;
    }
    const i32 command = seq->top();
    // An unknown test ends the command, since nothing could ever finish its step. The timer comes
    // after the interruption check and does not run in a frame that is interrupted.
    if (!isKnown || BtlAiSeq_IsInterrupted(side, command) || isTimeUp(side) ||
        BtlAiSeq_CheckStageAbort(side, command)) {
        seq->phase = BtlAiSeqState::kEnd;
        return;
    }
    step = BtlAiSeq_GetStep(side); // the test may have gone on to another
    if (seq->flags & BtlAiSeqState::kNoButtons)
        BtlAiPad_Set(side, 0, 0);
    else
        BtlAiPad_Set(side, step->held, step->mashed, step->once, step->padType);
}

i32 BtlAiSeq_GetPowerUpIndex(i32 command)
{
    // Pairs of a command and its index. Commands 45 and 46 share index 0.
    constexpr i32 kIndices[][2] = {{34, 1}, {36, 2}, {38, 6}, {41, 3}, {42, 4},
                                   {43, 5}, {45, 0}, {46, 0}, {50, 7}, {53, 8}};

    const auto found = std::ranges::find_if(kIndices, [=](const auto &row) { return row[0] == command; });
    return found == std::end(kIndices) ? -1 : (*found)[1];
}

i32 BtlAiSeq_RollPowerUpChain(const BtlAiSide *side)
{
    constexpr i32 kCode = 76;

    // Entry 0 is the last command to run. It can still be read after the depth has dropped to 0,
    // because taking an entry off does not erase it.
    const i32 command = side->seq.entries[0].command;
    const bool isVanish = command == 45 || command == kCommandVanish;
    // The two vanish commands lead on only when no vanishes are left. The chance is rolled last,
    // so it is drawn only when all else fits.
    return BtlSide_IsPoweredUp(side->objId) && BtlAiSeq_GetPowerUpIndex(command) >= 0 &&
           (!isVanish || !BtlCharApi_GetVanishesLeft(side->objId)) && AiThink_RollActRate(side, kCode);
}

void BtlAiSeq_PhaseEnd(BtlAiSide *side)
{
    BtlAiSeqState *seq = &side->seq;
    // The phase stays kEnd until the fast dash is over, so the next command does not begin in the
    // middle of it. Only kCommandFastDash leaves the dash running.
    if (BtlAi_GetMotionClass(side->objId) == kClassFastDash && seq->top() != kCommandFastDash)
        return stopDash(side);
    seq->phase = BtlAiSeqState::kInit;
    if (--seq->depth > 0)
        return;
    if (BtlAiSeq_RollPowerUpChain(side)) {
        // Saved before the replacement, which overwrites entry 0.
        seq->savedCmd = seq->entries[0].command;
        BtlAiSeq_Replace(side, kCommandPowerUp);
    } else {
        seq->flags &= ~BtlAiSeqState::kMarked;
    }
}
