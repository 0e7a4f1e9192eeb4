/*
 * Rewrites a pad's buttons and left stick while its player is in a clash. ClashAids_Apply finds
 * the fighter, then lets the two small state machines run once for each read of the pad: one turns
 * flicks into presses, the other turns presses of Square into quarter turns of the stick. Their
 * state is kept by port, also in a net game, where the player's number may differ from the port.
 */
#include "watch/pads/clash_aids.h"

#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "core/environment.h"
#include "core/input/pad_record.h"
#include "net/session.h"
#include "ui/mods.h"
#include "watch/pads/clash.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr i32 kClashActions[] = {kActionClashBlows, kActionClashVanish,  kActionClashExchange,
                                 kActionStruggle,   kActionStruggle + 1, kActionLastTechnique};

// How far the stick must leave the middle to point somewhere.
constexpr i32 kFlick = 80;

// One quarter of a circle costs this much of what the presses have earned.
constexpr i32 kTurnCost = 4;
// At most two quarters can wait, so hammering the button does not keep the stick turning long
// afterwards.
constexpr i32 kMaxCredit = 8;

ClashStick sClashStick[2];
ClashSquare sClashSquare[2];

bool inClash(const BtlChar *fighter)
{
    return fighter && std::ranges::count(kClashActions, BtlAct_GetCurrent(fighter));
}

// In a tag battle player 0 stands for the local actor, and fusion may then pass the input on to
// another one.
const BtlChar *findSteered(i32 player)
{
    if (TagBattle_Active())
        player = TagFusion_InputActor(player == 0 ? TagBattle_LocalActor() : player);
    return BtlChar_FindByObjId(player);
}

// Clockwise from the top; -1 near the middle.
i32 sectorOf(StickBytes stick)
{
    // 128 is the middle. Bytes 230 and 200 are 102 and 72 away, which is right; on an exact
    // diagonal up or down wins.
    const i32 x = stick.x - 128, y = stick.y - 128;
    if (std::abs(x) > kFlick && std::abs(x) > std::abs(y))
        return x > 0 ? 1 : 3;
    if (std::abs(x) > kFlick || std::abs(y) > kFlick)
        return y > 0 ? 2 : 0;
    return -1;
}

// Expects a sector from 0 to 3. The other axis keeps what the player does with it.
void pointTo(i32 sector, StickBytes *stick)
{
    u8 &axis = sector % 2 ? stick->x : stick->y;
    axis = sector == 1 || sector == 2 ? 255 : 0;
}

} // namespace

u32 ClashStick_Update(ClashStick *state, StickBytes left)
{
    // The game sees a press only after a release.
    if (state->pulse) {
        // Leaves the sector alone, so a flick made during this read is still new at the next one.
        state->pulse = false;
        return 0;
    }
    const i32 sector = sectorOf(left);
    // A held direction presses once. Going back to the middle stores -1, after which the same
    // direction counts again.
    const bool flicked = sector >= 0 && sector != state->sector;
    state->sector = sector;
    state->pulse = flicked;
    return flicked ? kPadSquare | kPadTriangle : 0;
}

void ClashSquare_Update(ClashSquare *state, bool held, i32 speed, StickBytes *left)
{
    const bool pressed = held && !state->held;
    state->held = held;
    // The press pays for its own quarter at once. At speed 9 it leaves 5; the next read spends 4
    // on a second quarter, and the 1 left over adds to the next press.
    if (pressed)
        state->credit = std::min(state->credit + speed - kTurnCost, kMaxCredit);
    const bool turns = pressed || state->credit >= kTurnCost;
    if (!pressed && turns)
        state->credit -= kTurnCost;
    if (turns)
        state->step = (state->step + 1) % 4;
    // While Square is held between quarters the stick stays where it was turned; otherwise the
    // player's own stick goes through.
    if (turns || held)
        pointTo(state->step, left);
}

void ClashAids_Apply(i32 port, u32 *buttons, StickBytes *left)
{
    const i32 player = Port_NetActive() ? Port_NetMe() : port;
    if (Port_ClashStick() && inClash(BtlChar_FindBySide(PortMods_ViewActor(player))))
        *buttons |= ClashStick_Update(&sClashStick[port], *left);
    else
        sClashStick[port] = {};

    // Read after the flicks have been added, so the Square of a flick counts here as well.
    const bool square = (*buttons & kPadSquare) != 0;
    if (Port_ClashSquare() && (Port_GetEnv("KLW_CLASH_TEST") || inClash(findSteered(player)))) {
        *buttons &= ~kPadSquare;
        ClashSquare_Update(&sClashSquare[port], square, Port_ClashSquareX(), left);
    } else {
        // Still followed outside a clash, so that a button already down when one starts is not a
        // new press.
        sClashSquare[port].held = square;
        sClashSquare[port].credit = 0;
    }
}
