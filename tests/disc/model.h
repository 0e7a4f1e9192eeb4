// Writes battle models: balls that hang on the nodes of a skeleton, textured and lit.
//
//     ModelWriter model;
//     model.ball(0, {0, 0, 0}, 5);
//     const Bytes bytes = model.write();
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

struct ModelPoint {
    float x, y, z;
};

class ModelWriter {
public:
    // A part with a ball. Its texture wraps round it once.
    ModelWriter &ball(i32 node, ModelPoint center, float radius, bool glows = false);

    // A model's header with all its parts.
    Bytes write() const;

private:
    struct Ball {
        i32 node;
        ModelPoint center;
        float radius;
        bool glows;
    };
    std::vector<Ball> balls_;
};

// A strip of triangles in one colour, as stages are made of. The stage's own program takes an empty batch first.
Bytes writeStageMesh(const std::vector<ModelPoint> &strip, Colour colour, bool beginsEmpty);

// The textures of a model: its picture, 64 x 64 in 16 colours, then the palette of its light, then what its glow
// mirrors.
Bytes writeModelTextures(const Canvas &picture, Colour shade);

// The light of all battles: how bright a surface is at each angle, as an index into a model's palette.
Bytes writeLightTextures();
