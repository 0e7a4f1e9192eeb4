// Where a fighter is and how he moves.
#pragma once

#include "core/math/types.h"

// Angles are radians, speeds units a frame. Y points down.
struct BtlPose {
    Vec4 position;
    Vec4 rotation;      // pitch, the model's yaw, roll
    Vec4 offset;        // from the position to where he is shown: it carries the hover bob
    Vec4 velocity;      // the last frame's movement
    Vec4 frameMovement; // since the first snapshot of this frame
    Vec4 rootOffset;    // of the model's root node from the object
    Vec4 rootRotation;  // what the motion adds to the rotation
    Vec4 impulse;
    Vec4 direction; // of travel, of length 1
    Real headingPitch;
    Real headingYaw;
    Real forwardSpeed;
    Real verticalSpeed;
    Real leanX, leanZ;
    Real hoverPhase;
    Real dashBoost;    // scales the speed and the turning of dashes
    Real groundHeight; // below him
    Vec4 groundNormal;
    u32 groundAttributes; // of the polygon below him
    Real steerYaw, steerPitch;
    Real orbitInner, orbitOuter; // of the last orbit request
};

// Each counts down from when its button was pressed; open while above 0.
struct BtlDefenceWindows {
    i32 dodge;
    i32 guard;
    i32 counter;
    i32 deflect;
    i32 throwBreak;
    i32 rushEscape;
    i32 repress;
};
