// What smooth motion tells about its decisions, and switches to take single ones out. For finding faults.
#pragma once

#include "gs/interpolation/views.h"

// KLW_INTERP_JUMPS=<frame>: why blocks have no partner, follow the camera or jump in this frame.
void InterpTrace_NoPartners();
void InterpTrace_Follow(u32 block, const float cameraMoved[3]);
void InterpTrace_Jump(u32 block, const InterpCamera &camera);
void InterpTrace_CameraPlaced(u32 block, const InterpCamera &camera);

// KLW_INTERP_CUTLOG: what speaks for a cut.
struct InterpCutSigns {
    u32 inView, far; // places in the scenery, and those that moved far
    u32 fighterParts, bigMoves;
};
void InterpTrace_Cut(const InterpView &view, const InterpCutSigns &signs);

// KLW_INTERP_FRAMES=<file>, and the blocks for KLW_INTERP_JUMPS.
void InterpTrace_View(const InterpView &view, u32 blended);

// KLW_INTERP_ONE and KLW_INTERP_SKIP leave blocks where they are now, KLW_INTERP_PART a part of their words.
bool InterpTest_LeavesBlock(u32 block);
void InterpTest_KeepPart(u32 block);
