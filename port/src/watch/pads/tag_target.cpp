/*
 * Makes the byte that tells the game which target a player picks. TagTarget_Read chooses the
 * method and adds its mark; the two readers below it yield one choice per push by remembering in
 * the player's latches what was held at the last read. Each reader clears the other's latch.
 */
#include "watch/pads/tag_target.h"

#include "core/input/pad_record.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "ui/mods.h"

#include <utility>

namespace {

constexpr u8 kTargeting = 0x80;
constexpr u8 kByStick = 0x10;
constexpr u8 kByDpad = 0x20;
// The same numbers as the stick's directions for left and right, so both methods speak alike.
constexpr u8 kTargetLeft = 3;
constexpr u8 kTargetRight = 4;

} // namespace

u8 TagTarget_ByStick(TagTargetLatches *latches, StickBytes *right)
{
    latches->dpad = 0;
    const i32 direction = game_stick(*right).direction;
    *right = {};
    // The direction is sent only on the first read of a push: right gives 0x84, then 0x80 until
    // the stick is released. Rolling over to another direction without a rest picks nothing.
    const bool held = std::exchange(latches->stick, direction != 0);
    return static_cast<u8>(held ? kTargeting : kTargeting | direction);
}

u8 TagTarget_ByDpad(TagTargetLatches *latches, u32 buttons)
{
    latches->stick = false;
    const u32 held = buttons & (kPadLeft | kPadRight);
    // The latch is updated before the check for L2, L3 and R3, so a direction pressed along with
    // one of them does not fire once that is let go.
    const u32 pressed = held & ~std::exchange(latches->dpad, held);
    if (buttons & (kPadL2 | kPadL3 | kPadR3))
        return 0;
    // Both directions together pick nothing, and letting one go is no press of the other.
    if (held == kPadLeft && pressed)
        return kTargeting | kTargetLeft;
    if (held == kPadRight && pressed)
        return kTargeting | kTargetRight;
    return 0;
}

u8 TagTarget_Read(i32 player, u32 buttons, StickBytes *right)
{
    TagTargetLatches *latches = PortInput_TargetLatches(player);
    const bool playing = PortMods_InBattle() && !Port_NetSpectating();
    if (playing && Port_TagBattleRenderActive()) {
        switch (PortInput_TagTargetMethod(player, -1)) {
        case 1:
            // A first push to the right becomes 0x94 here, and 0xA4 by the D-pad.
            return kByStick | TagTarget_ByStick(latches, right);
        case 2:
            return kByDpad | TagTarget_ByDpad(latches, buttons);
        default:
            latches->dpad = 0;
            return 0;
        }
    }
    // Outside tag battles the byte carries no mark of the method.
    if (playing && *PortInput_TargetStick(player))
        return TagTarget_ByStick(latches, right);
    *latches = {};
    return 0;
}
