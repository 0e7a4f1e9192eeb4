// A small world with a camera, drawn the way the game draws: scenery and models by the vector unit's programs, effects
// as triangles on the screen.
#pragma once

#include "platform/types.h"

struct Point {
    float x, y, z;
};

struct Camera {
    Point position;
    float yaw = 0; // to the right, in radians

    // Floats by rows, from the world to the GS's screen.
    void matrix(float out[16]) const;
};

class Stage {
public:
    // Begins a frame with a background.
    explicit Stage(const Camera &camera);

    // A chequered floor, 20 x 20 units around the origin, and a wall across the view.
    void floor();
    void wall(float z);

    // A square far ahead of the camera.
    void sky(Point camera);

    // A cuboid on the floor, turned about its middle.
    void box(Point place, float turn, u32 rgba, bool mirrored = false);

    // A square that faces the camera, with its distance.
    void particle(Point place, float size, u32 rgba);

    // 2D art.
    void sprite(float x, float y, float width, float height, u32 rgba);

    void end();

private:
    void scenery(const Point (&corners)[4], u32 rgba);

    float view_[16];
};
