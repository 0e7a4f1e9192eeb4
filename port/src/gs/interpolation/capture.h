// What smooth motion keeps of a tick, to find it again in the next one.
//
// Two things can be followed: a block, which holds the matrices of one run of a vector unit program, and a piece, a few
// connected triangles of the 2D vertices. All of this belongs to the thread that builds the draw records.
#pragma once

#include "gs/draw/records.h"
#include "gs/interpolation/pieces/screen_box.h"
#include "platform/types.h"

struct InterpBlock {
    u32 signature; // of its vertices; 0: not followed
    u32 object;
    u32 view;
    u8 program; // GsVertexSource
    u8 layer;   // of the model program: toon shading, environment map, rim light and others
    float point[3];

    // Whether they can be the same thing in two ticks.
    bool isLike(const InterpBlock &other) const
    {
        return program == other.program && layer == other.layer && view == other.view && object == other.object;
    }
};

enum PieceMotion : u8 {
    kMotionUnknown, // it is shown where it is now
    kStandsStill,
    kComesFromPlace, // on a straight line from its points in the plan
    kMovesWithCamera,
};

struct InterpPiece {
    static constexpr u32 kMostTris = 16;

    u32 key;   // kind and number of triangles
    u32 first; // in gsVerts
    u32 kind;  // texture and state
    u32 state; // pipeline, view, target and object
    u32 view;
    u8 tris;
    u8 flat : 1; // 2D art that is placed on whole pixels
    u8 huge : 1; // covers much of the screen
    u8 used : 1; // in the previous tick: a piece of this one has come from here
    u8 motion;   // in this tick: a PieceMotion

    u32 count() const { return tris * 3u; }
    u32 end() const { return first + count(); }
};
static_assert(sizeof(InterpPiece) == 24);

constexpr u32 kMaxPieces = kMaxVerts / 3;

struct InterpTick {
    u32 blockCount;
    u32 pieceCount;
    InterpBlock blocks[kMaxVuBlocks]; // for each of gsVuUni
    InterpPiece pieces[kMaxPieces];   // by key, then by their place
};
extern InterpTick *sInterpTick;
extern InterpTick *sInterpPrevTick;

// Copies of the previous tick's gsVuUni and gsVerts, and those of the picture in between.
extern GsVuBlock *sInterpPrev;
extern GsDrawVertex *sInterpPrevVerts;
extern GsVuBlock *sInterpBlend;
extern GsDrawVertex *sInterpBlendVerts;

// For the pieces: where each vertex was in the previous tick, and the previous pieces' numbers by their kind.
extern ScreenPoint *sInterpPlanPoint;
extern u32 *sInterpPrevByKind;

// Room for all of it, made once; 0 when there is none.
i32 Interp_History();

// Describes the finished lists in sInterpTick.
void Interp_Capture();

// They become the previous tick.
void interp_remember();

u32 Interp_ViewHash(const GsDraw &draw);

// A piece's key follows from its kind.
u32 Interp_PieceKey(u32 kind, u32 tris);
void Interp_SortPieces(InterpTick *tick);
