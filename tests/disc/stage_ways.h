// Writes a stage's plan of the ways: places, and which of them can be reached straight from each.
#pragma once

#include "tests/disc/model.h"

#include <vector>

struct StageWay {
    ModelPoint place;
    std::vector<i16> next = {}; // numbers of other places, up to 8
    bool isClosed = false;
    i32 object = -1; // that covers it
};

Bytes writeWays(const std::vector<StageWay> &ways); // member kWaysMember of a stage's file
constexpr i32 kWaysMember = 16;
