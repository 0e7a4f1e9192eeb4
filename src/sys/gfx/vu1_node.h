// Animated parts of a stage: a list of nodes, each below another, and the keys that move them.
#pragma once

#include "core/math/types.h"

// The nodes of a model follow one another in its file.
struct Vu1Node {
    i32 next; // in bytes from this node
    i32 pops; // how many levels the following node lies higher
    i32 isLast;
    i32 hasMesh;
    Vec4 position;
    Vec4 rotation;
    Vec4 pivots[2];
    Mtx parent;
    Mtx world;
    Vec4 sentPivots[2];
    u32 mesh[];
};
static_assert(sizeof(Vu1Node) == 240);

// One for each node, one behind another.
struct Vu1NodeTrack {
    struct Key {
        Vec3 position;
        u32 frame;
        Vec4 rotation;
    };

    u8 unused0[10];
    u16 count;
    u16 frames; // of the whole animation, in the first node's track
    u16 unused14;
    Key keys[];
};
static_assert(sizeof(Vu1NodeTrack) == 16 && sizeof(Vu1NodeTrack::Key) == 32);

// Without keys, and outside their frames, a node stays where it was.
void Vu1Node_Animate(Vu1Node *nodes, const Vu1NodeTrack *keys, const Mtx *base, Real frame);
void Vu1Node_Draw(const Vu1Node *nodes);

// Moves the meshes' textures to where their images and palettes are uploaded.
void Vu1Node_OrFlags(Vu1Node *nodes, u32 image, u32 clut);
