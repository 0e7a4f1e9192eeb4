// Writes battle models: surfaces that hang on the nodes of a skeleton, textured and lit.
//
//     ModelWriter model;
//     model.node(0, {0, 0, 0}).node(17, {0, -12, 0}, 0).ball(17, {0, -12, 0}, 5);
//     const Bytes bytes = model.write();
//
// Places are those in the model, where heights grow downwards and the face looks to -z.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

#include <algorithm>

struct ModelPoint {
    float x, y, z;
};

struct ModelVertex {
    ModelPoint place;
    ModelPoint normal;
    float u, v;       // on the texture, from 0 to 1
    float weight = 1; // 0: follows the node above its own one, so that a joint has no gap
};

// Rows of as many vertices each, seen from outside: from left to right, from top to bottom.
using ModelSurface = std::vector<std::vector<ModelVertex>>;

class ModelWriter {
public:
    static constexpr i32 kNoParent = -1;

    // Nodes are given with their parents before them, and all of a parent's before the next of its brothers.
    ModelWriter &node(i32 node, ModelPoint place, i32 parent = kNoParent);
    bool hasNode(i32 node) const { return std::ranges::count(nodes_, node, &Node::index); }
    ModelWriter &surface(i32 node, i32 texture, const ModelSurface &surface);

    // Its texture wraps round it once. A node that isn't there yet begins in its centre.
    ModelWriter &ball(i32 node, ModelPoint center, float radius, bool glows = false);

    // Closes a gap to the node above, as triangles that the processor places. All seams have the first one's texture.
    ModelWriter &seam(i32 node, i32 texture, const ModelSurface &surface);

    ModelWriter &pictureSize(u32 size);

    // Of the body, for cameras and collisions.
    ModelWriter &size(float height, float width);

    // A model's header with all its parts. The second texture is the face when there are several.
    Bytes write(i32 textures = 1) const;

private:
    struct Mesh {
        i32 texture;
        ModelSurface surface;
    };
    struct Node {
        i32 index;
        i32 depth;
        ModelPoint place, parentPlace;
        std::vector<Mesh> meshes;
        bool glows = false;
    };
    Node *find(i32 node);
    Bytes writePart(const Node &node, i32 pops, bool isLast) const;
    Bytes writeSeams(u32 place) const;

    struct Seam {
        i32 node;
        Mesh mesh;
    };
    std::vector<Node> nodes_;
    std::vector<Seam> seams_;
    u32 pictureSize_ = 64;
    float height_ = 18, width_ = 2;
};

// A strip of triangles, as stages are made of. The stage's own program takes an empty batch first.
struct StageVertex {
    ModelPoint place;
    Colour colour = {128, 128, 128, 128}; // 128 leaves the texture as it is
    float u = 0, v = 0;
};
Bytes writeStageMesh(const std::vector<StageVertex> &strip, bool isTextured, bool beginsEmpty);
Bytes writeStageMesh(const std::vector<ModelPoint> &strip, Colour colour, bool beginsEmpty); // all in one colour

// The textures of a model: its pictures, all of one size, in 16 colours and each a material of its own, then the
// palette of its light, then what its glow mirrors. What is turned away from the light is darker by the shade's colour.
Bytes writeModelTextures(const std::vector<Canvas> &pictures, Colour shade);

// Only pictures, to take the place of others.
Bytes writeFacePictures(const std::vector<Canvas> &pictures);

// The light of all battles: how bright a surface is at each angle, as an index into a model's palette.
Bytes writeLightTextures();
