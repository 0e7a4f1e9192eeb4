// GsBackend: what the graphics emulation asks of a renderer. It never talks to a graphics interface itself.
//
// The emulation fills the frame's vertices and draw records; `frame` replays them, presents, and empties them.
// No two entries ever run at once.
#pragma once

#include "platform/types.h"

// A texture as its back end knows it; 0 is none.
using GsTexture = u64;

struct GsBackend {
    const char *name;

    // Makes the window, the device and the overlay; returns 0 after releasing all of it again.
    int (*init)();
    void (*frame)();
    // gsScale has a new value: every target is released, to be made again on demand.
    void (*scale_changed)();

    GsTexture (*white_tex)();
    // format: 0 RGBA8, 1 BC1, 2 BC2, 3 BC3.
    GsTexture (*tex_create)(u32 width, u32 height, int format, int levels);
    // Takes over `pixels`, which came from malloc, also when it refuses them. 0 bytes: width * height * 4.
    int (*tex_upload)(GsTexture texture, int level, u32 width, u32 height, int format, const void *pixels, u32 bytes);
    void (*tex_destroy)(GsTexture texture);
    // How many more uploads are taken before the next frame.
    int (*slots)();

    void (*target_ensure)(int target);
    void (*target_drop)(int target);
    GsTexture (*target_colour)(int target);
    GsTexture (*target_aux)(int target);
    GsTexture (*target_depth)(int target);

    // The index of the pipeline for a key of gs/draw/pipeline_key.h.
    int (*pipe_get)(u32 key);

    // 512 x 448 pixels of R, G, B, A: the target's picture at the console's resolution.
    int (*read_target)(int target, u8 *pixels);
    void (*target_copy)(int from, int to);
};

extern const GsBackend sVulkanBackend;
extern const GsBackend sDirect3D12Backend;
extern const GsBackend sDirect3D11Backend;
extern const GsBackend sGlBackend;

// Presents in step with the screen from the next picture on; sGlBackend has a call of its own (opengl.h).
i32 GsGpu_Vsync(i32 on);

// Where the game's picture lies in the window, in pixels; width and height are 0 until the first frame.
extern i32 gUiPresentX;
extern i32 gUiPresentY;
extern i32 gUiPresentW;
extern i32 gUiPresentH;
