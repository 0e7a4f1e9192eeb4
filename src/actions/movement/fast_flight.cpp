// Flying up and down as fast as he can, for ki.
#include "actions/action.h"
#include "actions/decisions/queue.h"
#include "actions/handlers.h"
#include "actions/movement/dashes.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"

namespace {

enum Motion { kStarts, kFlies, kStops }; // from the direction's first one on
enum Word { kHurries, kIsOver };         // of the action's work

// All that tells rising from sinking, so that one set of functions serves both actions.
struct Direction {
    // The start, the flight and the stop follow each other: 46 to 48 upwards, 49 to 51 downwards.
    i32 firstMotion;
    BtlAsk stop;
    i32 limit; // the flag of the stage's end
    // What he may go over into at any time, including the fast flight the other way.
    u32 mayFollow;
};
constexpr Direction kUpwards = {46, kAskStopFastRise, kFlagAtCeiling, kMayHomingDash | kMayFastDescend};
constexpr Direction kDownwards = {49, kAskStopFastSink, kFlagAtFloorLimit, kMayHomingDash | kMayFastAscend};

bool rises(const BtlChar *fighter)
{
    return fighter->action == kActionFastAscend;
}

const Direction &directionOf(const BtlChar *fighter)
{
    return rises(fighter) ? kUpwards : kDownwards;
}

void begin(BtlChar *fighter)
{
    BtlAnim_Play(fighter, directionOf(fighter).firstMotion, kBlend);
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    // Noted on entering, so the start motion keeps its pace even if the window runs out meanwhile.
    fighter->actionLocals[kHurries] = fighter->recoverWindow > 0;
}

void start(BtlChar *fighter)
{
    if (fighter->actionLocals[kHurries])
        BtlAnim_SetDuration(fighter, 0.5_r);
    // The sound and the jolt belong to the change into the flight, so they come once and not in
    // each frame.
    if (BtlAnim_AdvanceThen(fighter, 0, directionOf(fighter).firstMotion + kFlies, kBlend))
        BtlDash_ShowStart(fighter);
    BtlMove_BrakeVertical(fighter);
}

void fly(BtlChar *fighter)
{
    const Real speed = BtlMoveParam_GetSpeed(fighter, BtlMoveParams::kSpeedFastFlight);
    BtlAnim_AdvanceLoop(fighter, 0);
    // Height counts downwards, so rising takes a negative speed.
    BtlMove_MoveVertical(fighter, rises(fighter) ? -speed : speed, kAtOnce);
    BtlChar_SetFxBit(fighter, kFxPowerUp);
    BtlChar_SetFlag(fighter, kFlagBreaksStage);
    BtlDash_Shake(fighter);
}

void stop(BtlChar *fighter)
{
    fighter->actionLocals[kIsOver] |= BtlAnim_Advance(fighter, 0);
    BtlMove_BrakeVertical(fighter);
}

void update(BtlChar *fighter)
{
    // Counted from the direction's first motion, so 47 and 50 both become kFlies.
    const i32 motion = fighter->animation - directionOf(fighter).firstMotion;
    if (motion == kFlies)
        fly(fighter);
    else if (motion == kStops)
        stop(fighter);
    else
        start(fighter);
    // This runs in all three motions and brakes what forward speed he brought along, so he ends up
    // going straight up or down.
    BtlMove_Step(fighter, kYawKeep, kPitchLevel, kDirAheadPitched, 0.0_r, kTenKmh);
    BtlChar_SetFxBit(fighter, kFxCharacter);
}

bool nearsGround(const BtlChar *fighter)
{
    constexpr u32 kOpens = 1 << 30, kIsClosed = 1 << 24; // of the ground
    // These bits are the last value below 9, so at exactly 9 frames he isn't near yet.
    constexpr Real kFrames = Real::fromBits(0x410FFFFF); // 9

    const u32 ground = fighter->pose.groundAttributes;
    // Ground without kOpens always counts. Ground with it counts only if kIsClosed is set as well.
    return (!(ground & kOpens) || ground & kIsClosed) && BtlAct_GetFramesToGround(fighter) < kFrames;
}

void decide(BtlChar *fighter)
{
    const Direction &direction = directionOf(fighter);
    const i32 motion = fighter->animation - direction.firstMotion;
    if (motion == kStops && fighter->actionLocals[kIsOver]) {
        BtlAct_Request(fighter, kActionNeutral);
        BtlDecide_Main(fighter, kMayMove);
        BtlDecide_Follow(fighter);
    }
    if (motion == kFlies) {
        // The answers are fetched before the condition, since inside it a true one would skip the
        // rest. This way the frame's ki is paid even when he lets go.
        const bool isTired = BtlDash_SpendKi(fighter, BtlMoveParams::kCostFastFlight);
        const bool letsGo = BtlDecide_Asks(fighter, direction.stop);
        // Sinking ends ahead of the ground, which leaves frames for the stop motion. Rising ends
        // only at the stage's limit.
        const bool isAtEnd = BtlChar_TestFlag(fighter, direction.limit) || (!rises(fighter) && nearsGround(fighter));
        if (isTired || letsGo || isAtEnd)
            BtlAnim_Request(fighter, direction.firstMotion + kStops, kBlend);
    }
    // Reached in each motion, so he can break off into another fast flight even during the start
    // or the stop.
    BtlDecide_Main(fighter, direction.mayFollow);
    BtlDecide_Follow(fighter);
}

void handle(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        begin(fighter);
    else if (phase == kActUpdate)
        update(fighter);
    else if (phase == kActDecide)
        decide(fighter);
}

} // namespace

void BtlAct_FastAscendHandler(BtlChar *fighter, BtlActPhase phase)
{
    handle(fighter, phase);
}

void BtlAct_FastDescendHandler(BtlChar *fighter, BtlActPhase phase)
{
    handle(fighter, phase);
}
