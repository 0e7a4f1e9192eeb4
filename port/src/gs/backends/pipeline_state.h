// What a pipeline key says, in the terms that all graphics interfaces have. Each renderer only names them its own way.
#pragma once

#include "platform/types.h"

struct GsDraw;

// Renderers have a table of their names for each of these, in this order.
enum PipelineFactor : u32 {
    kTimesZero,
    kTimesOne,
    kTimesSourceAlpha,
    kTimesInverseSourceAlpha,
    kTimesDestinationAlpha,
    kTimesInverseDestinationAlpha,
    kTimesConstant,
    kTimesInverseConstant,
    kTimesDestinationColour,
};
enum PipelineOperation : u32 { kAdds, kSubtracts, kSubtractsFromDestination };
enum PipelineTest : u32 { kNeverPasses, kAlwaysPasses, kPassesAtLeastAsNear, kPassesNearer };
enum PipelineFragments : u32 {
    kFragmentsWithDepth,
    kFragmentsWithoutDepth,
    kFragmentsFromBlocks,
    kPlainWithDepth,
    kPlainWithoutDepth,
    kColourWithDepth,
    kColourWithoutDepth,
    kFragmentPrograms,
};

struct PipelineState {
    u32 vertices;   // GsVertexSource
    bool depthClut; // covers the screen without vertices or a depth buffer, with a program of its own
    PipelineFragments fragments;
    u32 primitive; // GsPrimitiveClass

    bool blends; // the colour; its alpha is replaced
    PipelineFactor source, destination;
    PipelineOperation operation;
    u32 channels; // written: red, green, blue and alpha from bit 0 on
    bool writesAux;

    PipelineTest depthTest;
    bool writesDepth;
    bool drawsOnce; // only where the stencil is still 0, and marks it
};

PipelineState Pipeline_State(u32 key);

// Whether a draw only brightens what is there, by its own alpha.
bool Pipeline_Brightens(u32 key);

// kKeyPlainTexture or kKeyNoTexture, where a smaller program does for the draw.
u32 Pipeline_Simpler(u32 key, const GsDraw &draw);

// The first pipeline stands in for those that can't be made. It serves a draw only if it reads the same vertices.
bool Pipeline_CanDraw(u32 key, const GsDraw &draw);
