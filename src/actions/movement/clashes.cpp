// Clashes, as each of the two fights them. The clash itself counts their points and says who has won.
#include "actions/action.h"
#include "actions/handlers.h"
#include "actions/movement/moves.h"
#include "actions/super/records.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/vibration.h"
#include "battle/fighter/voices.h"
#include "battle/hits/clash.h"
#include "battle/tag/fusion.h"
#include "watch/pads/clash.h"

#include <algorithm>

namespace {

constexpr i32 kWins = 373, kLoses = 374; // motions

// The motion itself is the record of the result. While this is false the two fight on, and
// afterwards only playResult runs.
bool isDecided(const BtlChar *fighter)
{
    return fighter->animation == kWins || fighter->animation == kLoses;
}

void keepComboShown(BtlChar *fighter)
{
    // Written anew in each frame of the fight, so the display can't run out before the end. The
    // winner sets it to 0.
    fighter->combo.showFrames = 30;
}

// The winner just plays out his motion and returns before anything below. The loser is blown away
// and takes the damage half way through his: against a count of 20 at 60 a point that is 1200.
void playResult(BtlChar *fighter, i32 damagePerPoint)
{
    constexpr i32 kCry = 26;

    if (fighter->animation == kWins)
        return BtlAct_PlayThen(fighter, kActionNeutral);
    BtlAct_PlayThen(fighter, kActionBlowAway);
    // This has to hold in one frame only, or the damage would be dealt more than once.
    if (BtlAnim_PassedRatio(fighter, 0.5_r)) {
        BtlMember_Damage(fighter, damagePerPoint * BtlOpp_GetBlowClashCount(fighter), kDamageNoHit);
        BtlChar_PlayVoice(fighter, kCry);
    }
    BtlChar_SetFlags(fighter, {kFlagInCombo, kFlagHurtLook});
}

// Called while the clash is fought and while its result plays, so blows from outside break up
// neither.
void stayApart(BtlChar *fighter)
{
    BtlChar_SetFlags(fighter, {kFlagKeepsMaxPower, kFlagChangesForm});
    BtlAct_IgnoreHits(fighter);
}

} // namespace

namespace {

enum BlowWord { kIsTechnique, kUnused, kKiBack }; // of the action's work

// Whoever clashes out of a technique gets a part of its price back when he wins.
void beginBlows(BtlChar *fighter)
{
    constexpr i32 kFirstFights = 371, kOtherFights = 372;

    // The two motions belong together, one for each side; actor 0 gets the first and any other
    // actor the second.
    BtlAnim_Play(fighter, fighter->actor == 0 ? kFirstFights : kOtherFights, kBlend);
    fighter->clashCount = 0;
    if (BtlAct_IsTechniqueId(BtlAct_GetPrev(fighter))) {
        const i32 slot = BtlAct_GetPrevClass(fighter);
        fighter->actionLocals[kIsTechnique] = 1;
        // An ultimate sets aside kMaxKi, whatever it cost. Other techniques set aside half their
        // price, rounded down: 3001 gives 1500. It is paid out only in winBlows.
        fighter->actionLocals[kKiBack] =
            slot == BtlSuperBlock::kUltimate ? BtlGauge::kMaxKi : BtlSuper_GetKiCost(fighter, slot) / 2;
    }
    // A result left over from an earlier clash would otherwise decide this one in its first
    // update.
    BtlChar_ClearFlagRange(fighter, kFlagWonBlows, kFlagLeaveStruggle);
}

// Even those who never press score now and then.
i32 scoresByItself(const BtlChar *fighter)
{
    // Without any of these abilities he scores every 4 frames. The weak ones make the gaps longer:
    // 28 means a point at frames 0, 28, 56 and so on.
    const i32 frames = BtlAbility_Choose(
        fighter, {{kAbilityWeakStruggle3, 28}, {kAbilityWeakStruggle2, 8}, {kAbilityWeakStruggle1, 5}}, 4);
    return fighter->actionFrame % frames == 0;
}

i32 scoresByAbility(const BtlChar *fighter)
{
    const i32 frames =
        BtlAbility_Choose(fighter, {{kAbilityStruggle3, 5}, {kAbilityStruggle2, 11}, {kAbilityStruggle1, 17}}, 0);
    // 0 means that he has no such ability. It must be tested first, as it would otherwise be a
    // division by zero.
    return frames && fighter->actionFrame % frames == 0;
}

// The sources add up, so one frame can bring up to four points: an extra from
// TagFusion_ClashExtra, one for the press or by itself, one for the technique and one for the
// ability.
void scoreBlows(BtlChar *fighter)
{
    constexpr i32 kTechniqueFrames = 15;

    if (TagFusion_ClashExtra(fighter->actor, kAskPressStrike))
        BtlAct_CountAndMarkOpponent(fighter);
    // A press takes the place of the point that comes by itself. Pressing in a frame where that
    // one is due brings one point, not two.
    if (BtlInput_TestAction(fighter, kAskPressStrike, 1)) {
        BtlAct_CountAndMarkOpponent(fighter);
        Port_ClashLog(fighter->actor, "blow clash", 1, fighter->clashCount, fighter->actionFrame);
    } else if (scoresByItself(fighter)) {
        BtlAct_CountAndMarkOpponent(fighter);
    }
    if (fighter->actionLocals[kIsTechnique] && fighter->actionFrame % kTechniqueFrames == 0)
        BtlAct_CountAndMarkOpponent(fighter);
    if (scoresByAbility(fighter))
        BtlAct_CountAndMarkOpponent(fighter);
}

void winBlows(BtlChar *fighter)
{
    BtlAnim_Request(fighter, kWins, kBlend);
    // The win itself is worth one more point.
    BtlAct_CountAndMarkOpponent(fighter);
    fighter->combo.showFrames = 0;
    // 0 unless he came out of a technique, and then there is nothing to pay back.
    const i32 ki = fighter->actionLocals[kKiBack];
    if (ki <= 0)
        return;
    BtlMember_AddKi(fighter, ki);
    if (BtlChar_TestFlag(fighter, kFlagMaxPower))
        BtlMember_AddMaxPower(fighter, BtlGauge::kMaxPower);
}

// Points are scored before the result flags are read, so those of the deciding frame still count.
// Once the requested motion plays, isDecided holds and this is no longer called, which keeps the
// ki from being paid back again.
void exchangeBlows(BtlChar *fighter)
{
    BtlAnim_AdvanceLoop(fighter, 0);
    BtlChar_SetFlags(fighter, {kFlagDrainsNoGain, kFlagBlowClash});
    scoreBlows(fighter);
    keepComboShown(fighter);
    if (BtlChar_TestFlag(fighter, kFlagWonBlows))
        winBlows(fighter);
    if (BtlChar_TestFlag(fighter, kFlagLostBlows))
        BtlAnim_Request(fighter, kLoses, kBlend);
}

// The two circle around each other.
void circle(BtlChar *fighter)
{
    BtlMove_SteerAtOpponent(fighter, kTenKmh, 0.0_r, 0.0_r, 0.0_r, 0.0_r, kPi / 4.0_r);
    BtlMove_TurnModelYaw(fighter, kPi * 0.2_r, 0.3_r);
    // The line above aims him at the opponent; this pushes the heading about 29 degrees aside.
    // Without it the two would fly straight at each other instead of around. It must come before
    // BtlMove_SetDirection, which uses the heading.
    fighter->pose.headingYaw = BtlUtil_WrapAngle(fighter->pose.headingYaw + 0.5_r);
    BtlMove_SetDirection(fighter, kDirAheadPitched);
    BtlMove_Advance(fighter, kTenKmh, kAtOnce);
    BtlMove_ApplyGravity(fighter);
}

void updateBlows(BtlChar *fighter)
{
    constexpr i32 kDamagePerPoint = 60;

    if (isDecided(fighter))
        playResult(fighter, kDamagePerPoint);
    else
        exchangeBlows(fighter);
    // Goes on during the result too, so they keep moving while the winner and the loser play their
    // motions.
    circle(fighter);
    stayApart(fighter);
    BtlChar_SetFlags(fighter, {kFlagCamKeepsSide, kFlagNoMemberChoice, kFlagNoTechniquePrompt, kFlagQuietQueuedDamage});
    BtlChar_Vibrate(fighter, 1.0_r, 0.1_r);
}

} // namespace

void BtlAct_ClashBlowsHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter) {
        beginBlows(fighter);
    } else if (phase == kActUpdate) {
        updateBlows(fighter);
    } else if (phase == kActLeave) {
        // Cleared on every way out, so that neither the points nor the result reach the next
        // clash.
        fighter->clashCount = 0;
        BtlChar_ClearFlagRange(fighter, kFlagWonBlows, kFlagLeaveStruggle);
    }
}

namespace {

void beginVanishing(BtlChar *fighter)
{
    constexpr i32 kVanishes = 246;

    BtlAnim_Play(fighter, kVanishes, 0.1_r);
    fighter->clashCount = 0;
    BtlChar_SetFxBit(fighter, kFxVanish);
    BtlCharSnd_PlayCommon(fighter, kCommonVanish);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
}

void vanish(BtlChar *fighter)
{
    constexpr i32 kFrames = 7;

    // The count starts only when the motion is over. From then on he is hidden, and the seventh
    // such frame asks for the exchange.
    if (BtlAnim_Advance(fighter, 0)) {
        BtlChar_SetFlag(fighter, kFlagVanished);
        if (++fighter->actionLocals[0] >= kFrames)
            BtlAct_Request(fighter, kActionClashExchange);
    }
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirAhead, 0.0_r, kTenKmh);
    stayApart(fighter);
}

} // namespace

void BtlAct_ClashVanishHandler(BtlChar *fighter, BtlActPhase phase)
{
    if (phase == kActEnter)
        beginVanishing(fighter);
    else if (phase == kActUpdate)
        vanish(fighter);
}

namespace {

// What exchangeAnswer holds when it isn't a frame number. Both are negative, so they can't be
// mistaken for the frame of a right answer.
constexpr i32 kNoAnswer = -1, kWrongAnswer = -2;
constexpr u32 kAllDirections =
    button(kButtonCircle) | button(kButtonCross) | button(kButtonTriangle) | button(kButtonSquare);

// Of the action's work.
i32 &framesWaited(BtlChar *fighter)
{
    // How long he has been hidden in this exchange. beginExchange doesn't set it, so the work must
    // start at 0 each time the action is entered.
    return fighter->actionLocals[0];
}

void beginExchange(BtlChar *fighter)
{
    constexpr i32 kStrikes[] = {76, 59, 79, 64};

    // The action follows itself once for each exchange. Coming from any other action starts the
    // count at 0; coming from itself raises it.
    const bool isFirst = BtlAct_GetPrev(fighter) != kActionClashExchange;
    fighter->exchangeNo = isFirst ? 0 : fighter->exchangeNo + 1;
    // The four strikes take turns: exchanges 0 to 4 play 76, 59, 79, 64 and 76 again.
    BtlAnim_Play(fighter, kStrikes[fighter->exchangeNo % 4], kBlend);
    BtlAnim_EnableHandle(fighter);
    fighter->pose.forwardSpeed = fighter->pose.verticalSpeed = 0.0_r;
    BtlChar_SetHeldFlag(fighter, kFlagFlying);
    BtlChar_RequestPlaceOnPath(fighter);
    fighter->exchangeAnswer = kNoAnswer;
}

void showImpact(BtlChar *fighter)
{
    constexpr i32 kSounds[] = {79, 75};

    BtlChar_SetFxBit(fighter, kFxVanish);
    BtlChar_Vibrate(fighter, 1.0_r, 0.3_r);
    // What follows belongs to the pair and not to one fighter, so only the side for which this is
    // 0 shows and sounds it. Otherwise it would come twice.
    if (TagClash_ExchangeSide(fighter->actor))
        return;
    BtlChar_SetFxBit(fighter, kFxBlowClash);
    for (const i32 sound : kSounds)
        BtlCharSnd_PlayCommon(fighter, sound);
}

// Returns how fast he flies at his target.
Real strike(BtlChar *fighter, i32 level)
{
    struct Pace {
        i32 hiddenFrames;
        Real seconds; // of the strike
    };
    // Picked by the level of the exchange, which must be 0 to 2. Higher levels leave less time: 18
    // hidden frames and half a second of strike shrink to 12 and 0.3.
    constexpr Pace kPaces[] = {{18, 0.5_r}, {15, 0.4_r}, {12, 0.3_r}};

    const Pace &pace = kPaces[level];
    // While he waits the animation stands still and he doesn't move. At level 0 the strike begins
    // with the 19th update.
    if (framesWaited(fighter) < pace.hiddenFrames) {
        framesWaited(fighter)++;
        BtlChar_SetFlag(fighter, kFlagVanished);
        return 0.0_r;
    }
    BtlAnim_SetDuration(fighter, pace.seconds);
    BtlAnim_Advance(fighter, 0);
    // The same tenth at which he becomes visible and begins to fly.
    if (BtlAnim_PassedRatio(fighter, 0.1_r))
        showImpact(fighter);
    const Real progress = BtlAnim_GetProgress(fighter);
    // Hidden again for the last part, but still flying, as the test below holds too. At level 0 he
    // is seen from about 0.05 to 0.35 seconds of the strike.
    if (progress > 0.7_r)
        BtlChar_SetFlags(fighter, {kFlagVanished, kFlagExchangeAnswered});
    if (progress >= 0.1_r)
        return Unit_Speed(200.0_r);
    BtlChar_SetFlag(fighter, kFlagVanished);
    return 0.0_r;
}

u32 buttonOf(i32 direction)
{
    // Direction 0 is circle, and each step up moves one bit on, so the four buttons must be
    // neighbouring bits with circle lowest. A negative direction gives no button.
    return direction < 0 ? 0 : button(kButtonCircle) << direction;
}

// A press that was meant for the exchange before isn't held against him.
void readAnswer(BtlChar *fighter, const BtlExchange &exchange)
{
    constexpr i32 kRightSound = 20;

    const u32 wanted = buttonOf(exchange.direction);
    // Pressing nothing isn't a wrong answer; he can still press later.
    if (!BtlInput_IsPressed(fighter, kAllDirections))
        return;
    // Only the wanted button by itself is right. If cross is wanted and circle was wanted before,
    // cross alone is right, triangle is wrong, and cross with triangle is wrong too. Anything with
    // circle in it is passed over, even cross with circle, and he may try again.
    if (BtlInput_IsPressed(fighter, wanted) && !BtlInput_IsPressed(fighter, kAllDirections & ~wanted)) {
        // The frame of the press is kept, so a smaller number means a quicker answer.
        fighter->exchangeAnswer = fighter->actionFrame;
        if (!fighter->aiDriven)
            BtlCharSnd_PlayCommonFar(fighter, kRightSound);
    } else if (!BtlInput_IsPressed(fighter, buttonOf(exchange.previousDirection))) {
        fighter->exchangeAnswer = kWrongAnswer;
    }
}

void answer(BtlChar *fighter, const BtlExchange &exchange)
{
    // Nothing is read in the first frame, so a right answer is never stored as 0.
    if (fighter->actionFrame == 0)
        return;
    // The prompts are flags in a row, one for each direction, so their order must match that of
    // the directions. It is set before the test below and so stays up after he has answered.
    BtlChar_SetFlag(fighter, kFlagExchangePrompt + exchange.direction);
    // The first answer stands. A wrong one can't be made good, nor a right one spoiled.
    if (fighter->exchangeAnswer != kNoAnswer)
        return;
    // Above 0 the answer is right without his own press, below 0 it is wrong unless he gets it
    // right himself in this same frame, and 0 leaves it to him alone.
    const i32 partners = TagFusion_ClashChoice(fighter->actor, exchange.direction, exchange.previousDirection);
    if (partners > 0) {
        fighter->exchangeAnswer = fighter->actionFrame;
        return;
    }
    readAnswer(fighter, exchange);
    // Comes after readAnswer, so that his own right answer goes before the wrong choice.
    if (partners < 0 && fighter->exchangeAnswer == kNoAnswer)
        fighter->exchangeAnswer = kWrongAnswer;
}

void updateExchange(BtlChar *fighter)
{
    constexpr i32 kDamagePerPoint = 792;

    // Stays 0 once the exchange is decided, and with kAtOnce the move below then stops him at
    // once.
    Real speed = 0.0_r;
    if (isDecided(fighter)) {
        playResult(fighter, kDamagePerPoint);
    } else {
        // Read only while undecided. The pointer isn't tested, so the clash must have an exchange
        // for him as long as he fights.
        const BtlExchange &exchange = *TagClash_GetExchange(fighter->actor);
        speed = strike(fighter, exchange.level);
        answer(fighter, exchange);
        BtlChar_SetFlag(fighter, kFlagNoCeiling);
        keepComboShown(fighter);
    }
    BtlAct_Move(fighter, kYawTarget, kPitchLevel, kDirAhead, speed, kAtOnce);
    stayApart(fighter);
    BtlChar_SetFlags(fighter, {kFlagNoMemberChoice, kFlagNoTechniquePrompt, kFlagNoSwingSound});
}

// Carries out what the flags of the clash say: strike again, break off, or play the result.
// Winning and losing only change the motion; playResult then asks for the action that follows.
void decideExchange(BtlChar *fighter)
{
    if (BtlChar_TestFlag(fighter, kFlagNextExchange))
        BtlAct_Request(fighter, kActionClashExchange);
    if (BtlChar_TestFlag(fighter, kFlagLeaveExchange))
        BtlAct_Request(fighter, kActionNeutral);
    if (BtlChar_TestFlag(fighter, kFlagWonExchange)) {
        BtlAnim_Request(fighter, kWins, 0.0_r);
        fighter->combo.showFrames = 0;
    }
    if (BtlChar_TestFlag(fighter, kFlagLostExchange))
        BtlAnim_Request(fighter, kLoses, 0.0_r);
}

void leaveExchange(BtlChar *fighter)
{
    // Going on to the next exchange isn't leaving the clash: the points, the flags and the
    // camera's cut must last through the whole chain.
    if (fighter->requestedAction == kActionClashExchange)
        return;
    fighter->clashCount = 0;
    // A strike ends with him hidden, and beginExchange set him flying. Without these two he would
    // carry both into the next action.
    BtlChar_ClearFlag(fighter, kFlagVanished);
    BtlChar_ClearFlag(fighter, kFlagFlying);
    BtlChar_ClearFlagRange(fighter, kFlagExchangeAnswered, kFlagLostExchange);
    ChrCam_EndCut(fighter);
}

} // namespace

void BtlAct_ClashExchangeHandler(BtlChar *fighter, BtlActPhase phase)
{
    switch (phase) {
    case kActEnter:
        return beginExchange(fighter);
    case kActUpdate:
        return updateExchange(fighter);
    case kActDecide:
        return decideExchange(fighter);
    case kActLeave:
        return leaveExchange(fighter);
    }
}
