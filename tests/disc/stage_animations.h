// Writes what moves on a stage all the time: parts that hang on one another, and the keys that move them.
#pragma once

#include "sys/gfx/vu1_node.h"
#include "tests/disc/bytes.h"
#include "tests/disc/texture.h"

#include <vector>

struct StageAnimation {
    struct Part {
        Bytes mesh = {}; // may be empty
        std::vector<Vu1NodeTrack::Key> keys = {};
        i32 ends = 1; // how many levels: with 0 the next part hangs on this one
    };

    Canvas picture;
    std::vector<Part> parts;
    u16 frames;
};

Bytes writeStageAnimations(const std::vector<StageAnimation> &animations); // member kAnimationsMember of a stage's file
constexpr i32 kAnimationsMember = 9;
