// The scenery of a view: what the stage's vector unit program draws, with its vertices where they are in the world.
#pragma once

#include "gs/interpolation/views.h"

template <class Visit>
void Interp_SceneryDraws(const InterpView &view, Visit visit)
{
    for (u32 i = 0; i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        if (draw.vuProgram != kFromVuProgram4 || draw.block >= sInterpTick->blockCount)
            continue;
        const InterpBlock &block = sInterpTick->blocks[draw.block];
        if (block.signature && block.view == view.hash)
            visit(draw);
    }
}

// Whether the camera went through a wall or the ground since the previous tick.
bool Interp_CameraHitsScenery(const InterpView &view);
