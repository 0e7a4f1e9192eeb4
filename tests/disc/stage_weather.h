// What moves in the air of stages: each of these adds one effect to a stage's file.
#pragma once

#include "tests/disc/stage.h"
#include "tests/disc/texture.h"

void addPetals(StageWriter *stage); // that the wind carries
void addClouds(StageWriter *stage, Colour colour);
void addThunderstorm(StageWriter *stage);

struct StageVents {
    std::vector<ModelPoint> geysers, smoke, steam;
};
void addVents(StageWriter *stage, const StageVents &vents, Colour smoke, Colour sun);

// The pictures that vents and bubbles share. On lakes, splashes have the first five instead (lake.h).
void addVapour(StageWriter *stage);
void addBubbles(TextureSet *pictures);
