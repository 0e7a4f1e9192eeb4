/*
 * Writes the frames that bring clips from outside the screen to their places and back, and those
 * that scroll a list of plates by one row. placeOutside puts the clips at depths from 1 on, and
 * moveIn and moveOut address them by the same depths, so they need the same parts in the same
 * order. The positions on the way come from onTheWay.
 */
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
    // Counting up runs the curve of moveIn backwards: the parts start slowly and leave ever
    // faster, and are outside in the 13th frame.
    for (i32 left = 0; left <= kFrames; left++) {
        timeline->frame(left == 0 ? label : "");
        moveParts(timeline, parts, left);
    }
}

ScreenPlace onTheWay(ScreenPlace from, ScreenPlace to, i32 left, i32 frames)
{
    // The rest of the way shrinks with the square of the frames left: with 6 of 12 to go, 36 / 144
    // leaves a quarter of the distance. frames must not be 0.
    const i32 all = frames * frames, part = left * left;
    return {to.x + (from.x - to.x) * part / all, to.y + (from.y - to.y) * part / all};
}

void scrollPlates(AnimationTimeline *timeline, std::string_view label, i32 direction, const PlateRows &rows)
{
    constexpr i32 kSteps = 6;
    // The spare plate ends one row beyond the others. With a count of 6 it goes from row 0 to row
    // -1 on the way up, and from row 4 to row 5 on the way down.
    const i32 outgoing = rows.count - 1, lastRow = direction < 0 ? -1 : outgoing;
    for (i32 left = kSteps; left >= 0; left--) {
        const auto move = [&](i32 plate, i32 row) {
            const ScreenPlace to = {rows.first.x, rows.first.y + row * rows.row};
            const ScreenPlace now = onTheWay({to.x, to.y - direction * rows.row}, to, left, kSteps);
            timeline->move(static_cast<u16>(rows.firstDepth + plate), now.x, now.y);
        };
        timeline->frame(left == kSteps ? label : "");
        for (i32 plate = 0; plate < outgoing; plate++)
            move(plate, plate);
        move(outgoing, lastRow);
        // Falls from 256 through 213, 170, 128, 85 and 42 to 0, so the spare plate is gone when
        // the others arrive.
        timeline->fade(static_cast<u16>(rows.firstDepth + outgoing), 256 * left / kSteps);
    }
    timeline->stop();
}
