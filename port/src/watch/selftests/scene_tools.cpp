/*
 * Drives tag-battle fighters for scripted scenes: button words go straight into gPad, gauges and
 * places into the fighters' own records, and verdicts to stderr. The helpers build on one another:
 * Scene_Place asks Scene_Position where the target stands, and TagJoint_PlaceInBeam ends in
 * Scene_Place. Presses only add bits, so Scene_ClearPads has to come before a frame's presses, or
 * earlier ones stay down.
 */
#include "watch/selftests/scene_tools.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "core/math/library.h"
#include "core/start/exit.h"
#include "stages/stage.h"
#include "sys/pads/pad.h"
#include "watch/selftests/checks.h"

// A direction sets two game bits, so kPadUp alone gives kGameUp | kGameDpadUp. Bits without a row
// in the table are dropped.
static u32 toGameButtons(u32 buttons)
{
    constexpr struct {
        u32 pad, game;
    } kButtons[] = {
        {kPadSelect, kGameSelect},
        {kPadL3, kGameL3},
        {kPadR3, kGameR3},
        {kPadStart, kGameStart},
        {kPadL2, kGameL2},
        {kPadR2, kGameR2},
        {kPadL1, kGameL1},
        {kPadR1, kGameR1},
        {kPadTriangle, kGameTriangle},
        {kPadCircle, kGameCircle},
        {kPadCross, kGameCross},
        {kPadSquare, kGameSquare},
        {kPadUp, kGameUp | kGameDpadUp},
        {kPadRight, kGameRight | kGameDpadRight},
        {kPadDown, kGameDown | kGameDpadDown},
        {kPadLeft, kGameLeft | kGameDpadLeft},
    };
    u32 game = 0;
    for (const auto &button : kButtons)
        if (buttons & button.pad)
            game |= button.game;
    return game;
}

// Only the button words are zeroed; a scene that needs the sticks centred must do that itself.
void Scene_ClearPads()
{
    for (PadState &pad : gPad)
        for (u32 *word : {&pad.held, &pad.previousHeld, &pad.pressed, &pad.repeat, &pad.gameHeld, &pad.gamePressed,
                          &pad.gameRepeat})
            *word = 0;
}

// A new button counts as held too: (0, 0, kPadR1) puts R1 in both held and pressed, while one
// given in buttons alone is held without a fresh press.
void Scene_Press(i32 port, u32 buttons, u32 newButtons)
{
    PadState *pad = &gPad[port];
    pad->held |= buttons | newButtons;
    pad->pressed |= newButtons;
    pad->gameHeld |= toGameButtons(buttons | newButtons);
    pad->gamePressed |= toGameButtons(newButtons);
}

void Scene_SetPaused(bool isPaused)
{
    // The mask is widened before it is inverted; a 32-bit complement would have zeros in its upper
    // half and clear those bits of a 64-bit word.
    if (isPaused)
        gBattleWork.flags |= BattleWork::kPaused;
    else
        gBattleWork.flags &= ~u64{BattleWork::kPaused};
}

void Scene_MakeHuman(i32 actor, i32 pad)
{
    BattleSide *side = BattleSide_Get(actor);
    side->control = BattleSide::kHuman;
    side->pad = pad;
    BtlChar_Get(actor)->pad = pad;
    BtlChar_SetAiDriven(BtlChar_Get(actor), 0);
}

BtlGauge *Scene_Gauge(i32 actor)
{
    return BtlMember_GetActiveGauge(BtlChar_Get(actor));
}

// The maximum moves with the health, so the gauge is full at whatever value is given, while ki and
// blast rise to the maximum he already has.
void Scene_Fill(i32 actor, i32 health)
{
    BtlGauge *gauge = Scene_Gauge(actor);
    gauge->health = gauge->maxHealth = health;
    gauge->ki = gauge->maxKi;
    gauge->blast = gauge->maxBlast;
    BtlAct_ClearQueue(BtlChar_Get(actor));
    BtlAct_Request(BtlChar_Get(actor), kActionNeutral);
}

// The yaw is atan2 of the x and z differences, so 0 looks along +z. The target's place is read
// now: if he is moved afterwards, this fighter still faces the old spot.
void Scene_Place(i32 actor, const Vec4 &position)
{
    constexpr i32 kAnyZone = -1;

    const Vec4 target = Scene_Position(TagBattle_Target(actor));
    const Vec4 rotation = {0.0_r, Port_atan2f(target.x - position.x, target.z - position.z), 0.0_r, 0.0_r};
    BtlChar_Place(BtlChar_Get(actor), &position, &rotation, BtlStage_FindZoneNear(kAnyZone, &position));
}

Vec4 Scene_StartPlace(i32 actor)
{
    Vec4 position, rotation;
    BtlStage_GetStartPlace(TagBattle_Team(actor), &position, &rotation, 0);
    return position;
}

Vec4 Scene_Position(i32 actor)
{
    Vec4 position;
    BtlCharApi_GetBasePos(BtlChar_Get(actor)->objectId, &position);
    return position;
}

// Draws until a number is odd, then puts back the seed from before that draw, so that the next
// draw repeats it: after 4, 8, 7 the next is 7 again. After a hundred even draws it gives up.
void Scene_LetPartnerWin()
{
    constexpr i32 kMost = 100;

    for (i32 i = 0; i < kMost; i++) {
        const u32 seed = gBtlChars->seed;
        if (BtlChar_Rand() & 1) { // he gets him with an odd number
            gBtlChars->seed = seed;
            return;
        }
    }
}

// (z, -x) / length is the unit vector at right angles to the line. From (0, 0) to (0, 100) in x
// and z, along 0.5 and across 10 give (10, 50). The two actors must stand apart, as length is a
// divisor; the height is the first actor's.
void TagJoint_PlaceInBeam(i32 actor, Real along, Real across)
{
    const Vec4 from = Scene_Position(0), to = Scene_Position(1);
    const Real x = to.x - from.x, z = to.z - from.z, length = Port_sqrtf(x * x + z * z);
    Vec4 place = from;
    place.x = from.x + along * x + across * z / length;
    place.z = from.z + along * z - across * x / length;
    Scene_Place(actor, place);
}

bool Scene_Report(const char *scene, const char *check, bool isRight)
{
    std::fprintf(stderr, "%s check: %s=%s\n", scene, check, verdictOf(isRight));
    return isRight;
}

// The exit code is 0 on success and failure otherwise, so failure must not be 0.
void Scene_End(const char *scene, i32 test, bool hasFailed, i32 failure)
{
    std::fprintf(stderr, "%s result: case=%d %s\n", scene, test, verdictOf(!hasFailed));
    Port_Exit(hasFailed ? failure : 0);
}
