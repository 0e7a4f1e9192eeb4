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
