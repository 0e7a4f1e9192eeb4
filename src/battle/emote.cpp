/*
 * Keeps a slot for each object id from 0 to 11, which the button handler starts, ages and ends and
 * the pose query turns into an emote number and a time. The age counts calls of the handler, so a
 * second call in a frame would speed the pose up.
 */
#include "battle/emote.h"

#include "battle/fighter/input_build.h"
#include "core/pace.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kEmotes = 27;

struct Emote {
    u32 lastButtons;
    i32 timer; // frames since it began
    i32 emote; // 0 for none
};
Emote sEmotes[12]; // by object

} // namespace

void BtlEmote_Reset()
{
    std::fill(std::begin(sEmotes), std::end(sEmotes), Emote{});
}

i32 BtlEmote_Input(i32 objectId, u32 buttons, i32 idle, i32 emote)
{
    constexpr u32 kStart = button(kButtonGuard) | button(kButtonSearch);
    constexpr u32 kEnd = kDirections | button(kButtonDash) | button(kButtonBlast) | button(kButtonStrike) |
                         button(kButtonCharge) | button(kButtonRise) | button(kButtonSink);

    if (objectId < 0 || objectId >= static_cast<i32>(std::size(sEmotes)))
        return 0;
    Emote &slot = sEmotes[objectId];
    const bool isAllowed = emote >= 1 && emote <= kEmotes && idle && !(buttons & kEnd);
    const bool isHeld = isAllowed && (buttons & kStart) == kStart;
    const bool wasHeld = (slot.lastButtons & kStart) == kStart;
    // Stored even while no emote is allowed, so buttons held since before then start nothing until
    // they are let go and pressed again.
    slot.lastButtons = buttons;

    if (!isAllowed) {
        slot.emote = 0;
    } else if (isHeld && !wasHeld) {
        slot.emote = emote;
        slot.timer = 0;
    } else if (slot.emote) {
        // Needs no held buttons: an emote runs on after they are released.
        slot.timer++;
    }
    return isHeld;
}

i32 BtlEmote_Pose(i32 objectId, Real *time)
{
    constexpr i32 kFirstSmooth = 23; // these have a pose for each frame at any speed of the game

    if (objectId < 0 || objectId >= static_cast<i32>(std::size(sEmotes)) || !sEmotes[objectId].emote)
        return 0;
    const Emote &slot = sEmotes[objectId];
    // At a speed of 2000 the later emotes advance 0.5 per call, the others 2.
    const Real step = slot.emote < kFirstSmooth ? 2.0_r : 1000.0_r / Real(Port_SpeedMilli());
    *time = Real(slot.timer) * step;
    return slot.emote;
}
