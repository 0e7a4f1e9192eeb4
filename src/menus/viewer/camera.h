// The character viewer's camera, which circles around its target.
#pragma once

#include "cameras/view.h"

struct OrbitCam {
    Vec4 target;
    Vec4 angles; // steepness, direction
    Real distance;
    View view;
};
extern OrbitCam gOrbitCam;

void OrbitCam_Init();

// Looks at the front of somebody who stands at the origin.
void OrbitCam_Place(Real height, Real distance);

// Reads the first pad's left stick and makes the camera's view current.
void OrbitCam_Update();
