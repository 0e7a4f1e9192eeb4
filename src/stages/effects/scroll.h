// Textures of a stage that scroll: clouds, waterfalls.
#pragma once

void EftStageScroll_Draw(); // with the stage's model, behind everything solid
