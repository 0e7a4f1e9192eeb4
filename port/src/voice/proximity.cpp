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
    const float t = std::clamp((distance - kNear) / (kFar - kNear), 0.0F, 1.0F);
    return 1 - t * t * (3 - 2 * t);
}

float Voice_GainOf(i32 seat, const VoiceWishes &wishes, u64 now)
{
    const VoiceWorld &world = wishes.world;
    if (world.kind != wishes.session.kind || !world.count)
        return 1;
    const auto isThere = [&](i32 fighter) { return fighter >= 0 && fighter < world.count; };
    if (!isThere(seat) || !isThere(world.self) || now - world.toldAt > kWorldLasts)
        return 0;
    // The services number a duel's players as they came, not by their sides.
    if (world.kind == kDuelVoice && seat == world.self)
        seat = 1 - seat;
    const VoiceWorld::Point &from = world.positions[seat], &to = world.positions[world.self];
    return PortVoice_ProximityGain(std::hypot(from.x - to.x, from.y - to.y, from.z - to.z));
}
