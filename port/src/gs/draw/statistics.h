// Where a frame's drawing time goes. Times are nanoseconds of the monotonic clock.
#pragma once

#include "platform/types.h"

// Of the display list being drawn; GsGpu_ListStart clears them.
extern u64 gDrawStartNs; // when the list began
extern i32 gDrawLogged;  // its line was printed
extern u64 gDrawVuNs;    // vector unit programs
extern u64 gDrawXferNs;  // images into GS memory
extern u64 gDrawLookNs;  // texture lookups
extern u64 gDrawTexNs;   // textures made
extern u32 gDrawNewTex;
extern u64 gDrawPipeNs; // pipelines made
extern u64 gDrawImgNs;  // back-end images made, taken from spares, released
extern u32 gDrawImgMade;
extern u32 gDrawImgPooled;
extern u32 gDrawImgFreed;
extern u64 gDrawUpBytes; // uploaded

// Since the frame statistics last cleared them.
extern u64 gGpuTexNs;
extern u32 gGpuNewTex;
extern u32 gGpuNewTexPixels;
extern u32 gGpuTexReplaced; // images of texture packs
extern u64 gGpuPipeNs;
extern u32 gGpuNewPipes;
