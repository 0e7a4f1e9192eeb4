/*
 * Turns the distance between two fighters into a gain from 0 to 1. Voice_GainOf finds both
 * positions in the last world that the game told, and PortVoice_ProximityGain makes the gain of
 * their distance.
 */
#include "voice/proximity.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kNear = 12, kFar = 360;
constexpr u64 kWorldLasts = 499;

} // namespace

float PortVoice_ProximityGain(float distance)
{
    if (!std::isfinite(distance) || distance < 0)
        return 0;
    // Full up to 12, silent from 360, with a smooth curve between: at 186, t is 0.5 and so is the
    // gain.
    const float t = std::clamp((distance - kNear) / (kFar - kNear), 0.0F, 1.0F);
    return 1 - t * t * (3 - 2 * t);
}

float Voice_GainOf(const VoicePeer &peer, const VoiceWishes &wishes, u64 now)
{
    const VoiceWorld &world = wishes.world;
    if (world.kind != wishes.session.kind || !world.count)
        return 1;
    const bool isDuel = world.kind == kDuelVoice;
    if (isDuel && wishes.session.rival && peer.id != wishes.session.rival)
        return 0;
    // The services number a duel's players as they came, not by their sides.
    const i32 fighter = isDuel ? 1 - world.self : peer.seat;
    const auto isThere = [&](i32 number) { return number >= 0 && number < world.count; };
    // A world older than 499 ms gives silence, so the game must keep telling it during a battle.
    if (!isThere(fighter) || !isThere(world.self) || now - world.toldAt > kWorldLasts)
        return 0;
    const VoiceWorld::Point &from = world.positions[fighter], &to = world.positions[world.self];
    return PortVoice_ProximityGain(std::hypot(from.x - to.x, from.y - to.y, from.z - to.z));
}
