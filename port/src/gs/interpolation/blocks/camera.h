// The change of a view's camera between two ticks.
#pragma once

#include "gs/draw/records.h"
#include "platform/types.h"

struct InterpCamera;
struct InterpView;

// Blocks that keep their place beside the camera, such as the sky.
extern bool sInterpFollow[kMaxVuBlocks];

// Finds out how the camera moved. False when the view is cut: the camera, or all that it shows, is elsewhere.
bool Interp_FindCamera(InterpView *view);

// The change back from this tick to time t.
void Interp_CameraAt(float t, InterpCamera *camera);
