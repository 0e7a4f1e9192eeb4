/*
 * Carries out the special records of a frame, each with its own pass on the caller's command
 * buffer. SpecialPass_Draw looks up the record and its target, then picks a handler by the
 * record's native number. Order matters between records: an aux copy fills sAuxCopy, which later
 * outline and depth-CLUT records sample. SDL allows one open pass per command buffer, so no render
 * or copy pass may be open on entry.
 */
#include "gs/backends/sdl/special_passes.h"

#include "gs/backends/sdl/aux_need.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/look_pass.h"
#include "gs/backends/sdl/pipelines.h"
#include "gs/backends/sdl/targets.h"
#include "gs/backends/sdl/textures.h"
#include "gs/backends/shaders/parameters.h"

namespace sdlgpu {

namespace {

void setScissor(SDL_GPURenderPass *pass, const GsDraw &draw)
{
    const SDL_Rect rect{draw.scissor[0], draw.scissor[1], draw.scissor[2], draw.scissor[3]};
    SDL_SetGPUScissor(pass, &rect);
}

// Darkening reads the alpha bytes from sAuxCopy, not from the target, so the copy record has to
// come earlier in the frame. Only colour is attached, which leaves aux and depth as they were.
void outline(SDL_GPUCommandBuffer *commands, const GsDraw &draw, const TargetTextures &target)
{
    SDL_GPUColorTargetInfo colour{};
    colour.texture = target.colour;
    // Loading keeps the picture outside the scissor and wherever the program leaves it alone.
    colour.load_op = SDL_GPU_LOADOP_LOAD;
    SDL_GPURenderPass *pass = SDL_BeginGPURenderPass(commands, &colour, 1, nullptr);
    SDL_BindGPUGraphicsPipeline(pass, sOutlinePipe);
    const SDL_GPUTextureSamplerBinding aux{sAuxCopy, sSamplers[kSampleExact]};
    SDL_BindGPUFragmentSamplers(pass, 0, &aux, 1);
    const OutlineParams params = Outline_Params();
    SDL_PushGPUFragmentUniformData(commands, 0, &params, sizeof(params));
    setScissor(pass, draw);
    // No vertex buffer is bound: the vertex program has to make the triangle from the vertex
    // numbers, and the scissor cuts it to the record's area.
    SDL_DrawGPUPrimitives(pass, 3, 1, 0, 0);
    SDL_EndGPURenderPass(pass);
}

// Depth is an input here, so it is bound as a sampler and not attached as a depth target. Aux is
// written as the second colour target and cannot be sampled in the same pass, hence the copy.
void depthClut(SDL_GPUCommandBuffer *commands, const GsDraw &draw, const TargetTextures &target)
{
    SDL_GPUGraphicsPipeline *pipeline = Pipelines_For(draw);
    if (!pipeline)
        return;
    SDL_GPUColorTargetInfo colours[2]{};
    colours[0].texture = target.colour;
    colours[1].texture = target.aux;
    colours[0].load_op = colours[1].load_op = SDL_GPU_LOADOP_LOAD;
    SDL_GPURenderPass *pass = SDL_BeginGPURenderPass(commands, colours, 2, nullptr);
    SDL_BindGPUGraphicsPipeline(pass, pipeline);
    SDL_SetGPUBlendConstants(pass, {draw.fix, draw.fix, draw.fix, draw.fix});
    // The order is that of the program's sampler slots 0 to 2. Each slot needs a texture, so white
    // stands in when the draw has none.
    const SDL_GPUTextureSamplerBinding textures[] = {
        {target.depth, sSamplers[kSampleExact]},
        {sAuxCopy, sSamplers[kSampleExact]},
        {draw.texture ? textureOf(draw.texture) : sWhite, sSamplers[kSampleExact]},
    };
    SDL_BindGPUFragmentSamplers(pass, 0, textures, 3);
    const DepthClutParams params = DepthClut_Params(&draw);
    SDL_PushGPUFragmentUniformData(commands, 0, &params, sizeof(params));
    setScissor(pass, draw);
    SDL_DrawGPUPrimitives(pass, 3, 1, 0, 0);
    SDL_EndGPURenderPass(pass);
}

// Source and destination share one position, so a program can read the copy at the same
// coordinates as the target. The rectangle must lie inside both textures, as its signed values are
// cast to unsigned.
void copyAux(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *from, SDL_GPUTexture *to, const SDL_Rect &rect)
{
    const auto x = static_cast<u32>(rect.x);
    const auto y = static_cast<u32>(rect.y);
    SDL_GPUCopyPass *pass = SDL_BeginGPUCopyPass(commands);
    const SDL_GPUTextureLocation source{from, 0, 0, x, y, 0};
    const SDL_GPUTextureLocation destination{to, 0, 0, x, y, 0};
    // Cycling stays off because it would lose what the destination holds outside the rectangle.
    SDL_CopyGPUTextureToTexture(pass, &source, &destination, static_cast<u32>(rect.w), static_cast<u32>(rect.h), 1,
                                false);
    SDL_EndGPUCopyPass(pass);
}

void memoryPicture(SDL_GPUCommandBuffer *commands, const GsDraw &draw, const TargetTextures &target)
{
    SDL_GPUTexture *picture = MemoryPictures_Get(draw.native - kDrawUploadFirst);
    if (!picture)
        return;
    SDL_GPUBlitInfo blit{};
    blit.source = {picture, 0, 0, 0, 0, 1024, 1024};
    blit.destination = {target.colour, 0, 0, 0, 0, targetSide(), targetSide()};
    // The blit covers the whole target, so its old colour need not be loaded.
    blit.load_op = SDL_GPU_LOADOP_DONT_CARE;
    blit.filter = SDL_GPU_FILTER_LINEAR;
    SDL_BlitGPUTexture(commands, &blit);
}

} // namespace

void SpecialPass_Draw(SDL_GPUCommandBuffer *commands, u32 index)
{
    const GsDraw &draw = gsDraws[index];
    const TargetTextures &target = *Targets_Get(draw.target);
    // Picture uploads come before the check for a valid target, since they replace the whole
    // colour and need nothing that was there.
    if (draw.native >= kDrawUploadFirst) {
        memoryPicture(commands, draw, target);
        return;
    }
    if (!gsTargets[draw.target].valid)
        return;

    const auto side = static_cast<i32>(targetSide());
    // Starts as the whole target; the two copy records pass it on to be set to their own region.
    SDL_Rect rect{0, 0, side, side};
    switch (draw.native) {
    case kDrawOutline:
        outline(commands, draw, target);
        break;
    case kDrawDepthClut:
        depthClut(commands, draw, target);
        break;
    case kDrawAuxCopy:
        aux_region(index, &rect.x, &rect.y, &rect.w, &rect.h);
        copyAux(commands, target.aux, sAuxCopy, rect);
        break;
    case kDrawAlphaCopy:
        if (GsDraw_DateRegion(index, &rect.x, &rect.y, &rect.w, &rect.h))
            copyAux(commands, target.aux, sDateCopy, rect);
        break;
    case kDrawGrade:
        LookPass_Draw(commands, draw, target);
        break;
    }
}

} // namespace sdlgpu
