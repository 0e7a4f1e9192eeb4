// Surfaces of a stage that move: water, flowing lights.
#pragma once

void EftSurf_BuildPalettes(); // for the frame's views
