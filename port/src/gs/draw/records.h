// Draw records: what the renderers get to see of a frame.
//
// Every primitive that the GS kicks, and every strip that a vector unit program puts out, becomes part of a record: a
// range of vertices with the target, the texture and the state to draw them with. The lists grow while the frame's
// display list is walked; the back end replays them at its end.
#pragma once

#include "gs/backends/backend.h"
#include "platform/types.h"

// What a record is: GsDraw::native.
enum GsDrawKind : i32 {
    kDrawPlain = 0,
    kDrawOutline = 1,   // outlines from the object numbers in the target's alpha: target, scissor
    kDrawDepthClut = 3, // the depth buffer through a palette: target, texture (256 x 1), pipeline, nativeArg, fix,
                        // scissor; alphaRef holds the depth maximum; nativeArg 1: the depth byte is not fog
    kDrawAuxCopy = 4,   // keep the alpha bytes for the outline and depth-CLUT passes that follow: target
    kDrawAlphaCopy = 5, // keep the target's alpha for the draws that follow and test it: target, GsDraw_DateRegion
    kDrawGrade = 6,     // colour grade: nativeArg is the set of gsGradeLights; see GsGpu_Native for the other fields
    kDrawUploadFirst = 100,  // refresh the target from GS memory: frame buffer at page 0,
    kDrawUploadSecond = 101, // or the one at page 112
};

// Whose vertices a plain record draws: GsDraw::vuProgram, and the program class of a pipeline key.
enum GsVertexSource : i32 {
    kFromGs = 0,         // gsVerts
    kFromVuProgram0 = 1, // gsVuVerts through gsVuIdx, as the rest
    kFromVuProgram4 = 2,
    kFromVuProgram6 = 3,
};

enum GsTexMode : i32 {
    kTexNone = 0,
    kTexImage = 1,
    kTexTarget = 2,    // another render target's colour
    kTexPackImage = 3, // a replacement image, its alpha scaled by alphaScale
};

enum GsSampler : u32 {
    kSampleBilinear = 1,
    kSampleClampU = 2,
    kSampleClampV = 4,
    kSampleReplacement = 8, // a finer image than the game's: filtered with its mipmaps
};

struct GsDraw {
    u32 object; // identity announced by the game, 0 when none
    i32 anchor; // 0, or the HUD anchor plus 1
    i32 vuProgram;
    u32 block; // of gsVuUni, for draws of a vector unit program
    i32 native;
    i32 nativeArg;
    u32 first; // in gsVerts, or in gsVuIdx for draws of a vector unit program
    u32 count;
    i32 target; // in gsTargets
    GsTexture texture;
    i32 texIsTarget;
    u32 sampler;
    i32 pipeline;
    i32 texMode;
    i32 tfx;
    i32 tcc;
    i32 alphaTest; // 0 none, or the GS test plus 1: 1 never, 2 always, 3 less ... 8 not equal

    // The grade record fills these 15 floats by position.
    float alphaRef; // 0 to 255
    float dateMode; // 0 off, 1 draws where the frame's alpha has bit 7 clear, 2 where it is set
    float fba;
    float texelSnap; // output scale for exact placement of 2D art; negative: on the texel grid of uvRect
    float uvRect[4]; // lowest U and V, highest U and V
    float blurScale; // output scale for block sampling of a target; texture width on the texel grid
    float snapHeight;
    float alphaScale;
    float grid;
    float portraitEdge;
    float portraitShift;
    float fix;

    i32 scissor[4]; // x, y, width, height in output pixels
    i32 wall;
};
static_assert(offsetof(GsDraw, fix) - offsetof(GsDraw, alphaRef) == 14 * sizeof(float));
static_assert(offsetof(GsDraw, scissor) == offsetof(GsDraw, fix) + sizeof(float));

struct GsDrawVertex {
    float x, y;    // GS pixels after the drawing offset
    float z;       // 0 to 1
    u8 r, g, b, a; // 0x80 is full
    float s, t;
    float q;
};
static_assert(sizeof(GsDrawVertex) == 28);

// Three quadwords as the vector unit program wrote them.
struct GsVuVertex {
    float quad[3][4];
};
static_assert(sizeof(GsVuVertex) == 48);

// The uniforms of one draw of a vector unit program.
struct GsVuBlock {
    float word[80];
};
static_assert(sizeof(GsVuBlock) == 320);

struct GsTarget {
    i32 base;  // GS page of the frame buffer
    i32 valid; // the back end's target holds drawn content
    i32 draws; // records of this list that draw into it
    i32 pageGen;
    i32 stale; // GS memory holds drawing that the back end's target lacks
    u32 lastUse;
    i32 unused;
};

constexpr u32 kMaxDraws = 65536;
constexpr u32 kMaxVerts = 1048576;
constexpr u32 kMaxVuVerts = 1048576;
constexpr u32 kMaxVuIndices = 3 * kMaxVuVerts; // a strip has fewer triangles than vertices
constexpr u32 kMaxVuBlocks = 32768;
constexpr i32 kMaxTargets = 24;

// A page number that no frame buffer of the game has: the kept copy of a frame.
constexpr i32 kSnapshotBase = 511;

extern GsDraw *gsDraws;
extern u32 gsDrawCount;
extern GsDrawVertex *gsVerts; // in-between pictures are drawn by pointing this and gsVuUni elsewhere for one frame
extern u32 gsVertCount;
extern GsVuVertex *gsVuVerts;
extern u32 gsVuVertCount;
extern u32 *gsVuIdx;
extern u32 gsVuIdxCount;
extern GsVuBlock *gsVuUni;
extern u32 gsVuUniCount;
extern GsTarget gsTargets[kMaxTargets];
extern i32 gsTargetCount;

extern GsTexture gsWhite;
extern float gsScale; // output pixels to a GS pixel
extern float gsZMax;  // what the depths of gsVerts were divided by, 0 when they are exact fractions

// Where a wide picture has what is drawn: the HUD's places, and from kAnchorMiddle on those of the menus' parts.
enum GsAnchor : i32 {
    kAnchorNone = 0,
    kAnchorHudLeft = 1,
    kAnchorHudRight = 2,
    kAnchorHudMiddle = 3,
    kAnchorHudByPlace = 4,
    kAnchorHudHealthLeft = 5,
    kAnchorHudHealthRight = 6,
    kAnchorLoadingScreen = 7,
    kAnchorHudNotice = 8,
    kAnchorMiddle = 9,
    kAnchorFullScreen = 10,
    kAnchorLeft = 11,
    kAnchorRight = 12,
    kAnchorPanel = 13,
    kAnchorLeftEdge = 14,
    kAnchorRightEdge = 15,
    kAnchorWholePage = 16,
    kAnchorTopBand = 17,
    kAnchorTopEdge = 18,
    kAnchorUnclipped = 19,
    kAnchorHudFree = 20, // stays as it is
    kAnchorFooterOff = 21,
    kAnchorFooterOn = 22,
    kAnchorHalves = 23,
};
extern i32 gsAnchor;  // of what is drawn now; the back end's frame clears it
extern u32 gsNative;  // outline passes of this frame
extern u32 gsSkipped; // primitives of this list that could not be drawn

// The frame's lists, made once; 0 when memory runs out.
i32 GsDraw_AllocateLists();
void GsDraw_EmptyLists();

void GsGpu_ListStart();

// The index of the target with this base page, -1 when there is none and create is 0, or all are in use.
i32 GsDraw_TargetGet(i32 base, i32 create);

// The rectangle in output pixels that the kDrawAlphaCopy record at `index` has to keep; 0 when there is nothing to
// keep.
i32 GsDraw_DateRegion(u32 index, i32 *x, i32 *y, i32 *width, i32 *height);
