// Clips of an animation that come from outside the screen to their places and go back.
#pragma once

#include "tests/disc/animation.h"

#include <string>
#include <vector>

struct ScreenPlace {
    i32 x, y;
};

// Part n stands at depth n + 1.
struct MovingPart {
    i32 clip;
    std::string name;
    ScreenPlace place;
    ScreenPlace outside;
};
using MovingParts = std::vector<MovingPart>;

// In the frame begun last, where they are at first.
void placeOutside(AnimationTimeline *timeline, const MovingParts &parts);

// From a frame with this label on.
void moveIn(AnimationTimeline *timeline, std::string_view label, const MovingParts &parts);
void moveOut(AnimationTimeline *timeline, std::string_view label, const MovingParts &parts);

// Where something is that still has `left` of so many frames to go: it slows down on the way.
ScreenPlace onTheWay(ScreenPlace from, ScreenPlace to, i32 left, i32 frames);

// A list of plates below one another, at depths that follow one another. The last one is for those that go out of
// sight.
struct PlateRows {
    u16 firstDepth;
    i32 count;
    ScreenPlace first;
    i32 row; // from one plate to the next
};

// All move by a row from this label on: up (-1) or down (1).
void scrollPlates(AnimationTimeline *timeline, std::string_view label, i32 direction, const PlateRows &rows);
