// Makes water of a stage's low ground: a surface that shines and ripples, and what splashes and tints need.
#pragma once

#include "tests/disc/stage.h"

struct Lake {
    float height; // of its surface
    float reach;  // it fills a square of this half size
    float shore;  // foam washes round the middle, at this distance
    ModelPoint sun;
};
void addLake(StageWriter *stage, const Lake &lake);
