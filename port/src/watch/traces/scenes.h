// Self-tests that play a scene over many frames of a fight.
#pragma once

#include "platform/types.h"

void TransformScene_Step(u32 vblank); // KLX_TEST_TRANSFORM
void WallScene_Step();                // KLX_WALL_SCENE_TEST
void TechniqueScene_Step(u32 vblank); // KLX_TEST_TECH
