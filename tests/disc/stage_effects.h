// What stages have besides their model: each of these adds one effect to a stage's file.
#pragma once

#include "tests/disc/stage.h"

void addBoundaryWall(StageWriter *stage, Colour colour); // seen by who comes near it
void addSparkle(StageWriter *stage);                     // a picture that transformations show

void addMist(StageWriter *stage);                    // softens what is far away
void addDistance(StageWriter *stage, Colour colour); // and colours it
void addHotAir(StageWriter *stage);
