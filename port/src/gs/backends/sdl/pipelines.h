// The shader programs and the pipelines made of them, one for each pipeline key that the game's draws need.
#pragma once

#include "platform/types.h"

#include <SDL3/SDL_gpu.h>

struct GsDraw;

namespace sdlgpu {

// Pipelines of the passes that cover a whole target. Without sGradePipe there is no look pass.
extern SDL_GPUGraphicsPipeline *sOutlinePipe;
extern SDL_GPUGraphicsPipeline *sGradePipe;
extern SDL_GPUGraphicsPipeline *sAvgPipe;

bool Pipelines_LoadDrawPrograms();
bool Pipelines_LoadVuPrograms();
bool Pipelines_MakeOutline();
bool Pipelines_MakeLook();
bool Pipelines_MakeAverage();
bool Pipelines_LoadDepthClut();
void Pipelines_Release();

// Making a pipeline stalls the game, so those that earlier runs needed are made at the start.
void Pipelines_MakeEarlierOnes();

i32 Pipelines_Count();
u32 Pipelines_Key(i32 index);

SDL_GPUGraphicsPipeline *Pipelines_Get(i32 index);

// Null when the draw's own pipeline could not be made and the one that stands in for it can't draw this.
SDL_GPUGraphicsPipeline *Pipelines_For(const GsDraw &draw);

int pipe_get(u32 key);

// The pipeline with these of kKeyNoAux, kKeyPlainTexture and kKeyNoTexture too; itself when that can't be made.
i32 Pipeline_Variant(i32 index, u32 bits);

} // namespace sdlgpu
