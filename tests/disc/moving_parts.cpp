#include "tests/disc/moving_parts.h"

namespace {

constexpr i32 kFrames = 12;

void moveParts(AnimationTimeline *timeline, const MovingParts &parts, i32 left)
{
    for (std::size_t i = 0; i < parts.size(); i++) {
        const ScreenPlace place = onTheWay(parts[i].outside, parts[i].place, left, kFrames);
        timeline->move(static_cast<u16>(i + 1), place.x, place.y);
    }
}

} // namespace

void placeOutside(AnimationTimeline *timeline, const MovingParts &parts)
{
    for (std::size_t i = 0; i < parts.size(); i++) {
        const MovingPart &part = parts[i];
        timeline->clip(static_cast<u16>(i + 1), part.clip, part.name, part.outside.x, part.outside.y);
    }
}

void moveIn(AnimationTimeline *timeline, std::string_view label, const MovingParts &parts)
{
    for (i32 left = kFrames; left >= 0; left--) {
        timeline->frame(left == kFrames ? label : "");
        moveParts(timeline, parts, left);
    }
}

void moveOut(AnimationTimeline *timeline, std::string_view label, const MovingParts &parts)
{
    for (i32 left = 0; left <= kFrames; left++) {
        timeline->frame(left == 0 ? label : "");
        moveParts(timeline, parts, left);
    }
}

ScreenPlace onTheWay(ScreenPlace from, ScreenPlace to, i32 left, i32 frames)
{
    const i32 all = frames * frames, part = left * left;
    return {to.x + (from.x - to.x) * part / all, to.y + (from.y - to.y) * part / all};
}
