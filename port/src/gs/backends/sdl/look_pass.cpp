/*
 * Grades a target's colours in three steps recorded into the caller's command buffer. The picture
 * is copied to a texture with smaller levels, a coarse level is mixed into a one-texel mean that
 * lives on between frames, and a last pass writes graded colours back. The copy is needed because
 * a target can't be sampled while it is drawn to.
 */
#include "gs/backends/sdl/look_pass.h"

#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/pipelines.h"
#include "gs/backends/sdl/targets.h"
#include "gs/backends/shaders/parameters.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace sdlgpu {

namespace {

SDL_GPUSampler *sGradeSampler;
SDL_GPUTexture *sBalance; // one texel: the running mean
// Holds until the mean is first written; before that there is no earlier value to mix with.
bool sBalanceFresh = true;

SDL_GPUTexture *sGradeCopy; // the picture with all its smaller levels
u32 sGradeW;

bool reserveCopy()
{
    const u32 side = targetSide();
    // A new target size remakes the copy. After a failure the pointer is null, so the next draw
    // tries again.
    if (sGradeCopy && sGradeW == side)
        return true;
    SDL_ReleaseGPUTexture(sDev, sGradeCopy);
    // The bit width is the length of the whole chain: a side of 1024 gives 11 levels, from 1024
    // down to 1.
    sGradeCopy = makeTexture(kColourFormat, kDrawnAndSampled, side, side, static_cast<u32>(std::bit_width(side)));
    sGradeW = side;
    return sGradeCopy != nullptr;
}

void copyPicture(SDL_GPUCommandBuffer *commands, SDL_GPUTexture *colour)
{
    SDL_GPUCopyPass *pass = SDL_BeginGPUCopyPass(commands);
    const SDL_GPUTextureLocation from{colour, 0, 0, 0, 0, 0};
    const SDL_GPUTextureLocation to{sGradeCopy, 0, 0, 0, 0, 0};
    SDL_CopyGPUTextureToTexture(pass, &from, &to, sGradeW, sGradeW, 1, false);
    SDL_EndGPUCopyPass(pass);
    // SDL wants this outside any pass, hence after the copy pass has ended.
    SDL_GenerateMipmapsForGPUTexture(commands, sGradeCopy);
}

void balance(SDL_GPUCommandBuffer *commands)
{
    // The weight of the new picture: a mean of 0.5 and a picture of 1.0 give 0.53. The first time
    // the picture counts in full.
    const float share = sBalanceFresh ? 1.0F : 0.06F;
    SDL_GPUColorTargetInfo colour{};
    colour.texture = sBalance;
    colour.load_op = sBalanceFresh ? SDL_GPU_LOADOP_CLEAR : SDL_GPU_LOADOP_LOAD;
    SDL_GPURenderPass *pass = SDL_BeginGPURenderPass(commands, &colour, 1, nullptr);
    SDL_BindGPUGraphicsPipeline(pass, sAvgPipe);
    SDL_SetGPUBlendConstants(pass, {share, share, share, share});
    const SDL_GPUTextureSamplerBinding source{sGradeCopy, sGradeSampler};
    SDL_BindGPUFragmentSamplers(pass, 0, &source, 1);
    // A level of 16 texels across, whatever the scale.
    const float level = 6 + std::log2(std::max(std::floor(gsScale), 1.0F));
    // A scale of 2.5 counts as 2 and reads level 7; a scale below 1 counts as 1 and reads level 6.
    const float params[4] = {level, 512.0F / 1024, 448.0F / 1024, 0};
    SDL_PushGPUFragmentUniformData(commands, 0, params, sizeof(params));
    SDL_DrawGPUPrimitives(pass, 3, 1, 0, 0);
    SDL_EndGPURenderPass(pass);
    sBalanceFresh = false;
}

void grade(SDL_GPUCommandBuffer *commands, const GsDraw &draw, const TargetTextures &target)
{
    SDL_GPUColorTargetInfo colour{};
    colour.texture = target.colour;
    // Pixels outside the scissor must survive, and so must alpha, which sGradePipe doesn't write.
    colour.load_op = SDL_GPU_LOADOP_LOAD;
    SDL_GPURenderPass *pass = SDL_BeginGPURenderPass(commands, &colour, 1, nullptr);
    SDL_BindGPUGraphicsPipeline(pass, sGradePipe);
    const SDL_Rect scissor{draw.scissor[0], draw.scissor[1], draw.scissor[2], draw.scissor[3]};
    SDL_SetGPUScissor(pass, &scissor);
    // The order is that of the program's sampler slots. Depth is sampled here, so the pass has no
    // depth attachment.
    const SDL_GPUTextureSamplerBinding textures[] = {
        {sGradeCopy, sGradeSampler},
        {target.depth, sSamplers[kSampleExact]},
        {sBalance, sSamplers[kSampleExact]},
    };
    SDL_BindGPUFragmentSamplers(pass, 0, textures, 3);
    const LookParams params = Look_Params(&draw);
    SDL_PushGPUFragmentUniformData(commands, 0, &params, sizeof(params));
    SDL_DrawGPUPrimitives(pass, 3, 1, 0, 0);
    SDL_EndGPURenderPass(pass);
}

} // namespace

bool LookPass_Start()
{
    SDL_GPUSamplerCreateInfo info{};
    info.min_filter = info.mag_filter = SDL_GPU_FILTER_LINEAR;
    info.mipmap_mode = SDL_GPU_SAMPLERMIPMAPMODE_LINEAR;
    info.address_mode_u = info.address_mode_v = info.address_mode_w = SDL_GPU_SAMPLERADDRESSMODE_CLAMP_TO_EDGE;
    info.max_lod = 1000;
    sGradeSampler = SDL_CreateGPUSampler(sDev, &info);
    sBalance = makeTexture(kBalanceFormat, kDrawnAndSampled, 1, 1);
    return sGradeSampler && sBalance;
}

void LookPass_Release()
{
    SDL_ReleaseGPUSampler(sDev, sGradeSampler);
    SDL_ReleaseGPUTexture(sDev, sBalance);
    sGradeSampler = nullptr;
    sBalance = nullptr;
}

void LookPass_Draw(SDL_GPUCommandBuffer *commands, const GsDraw &draw, const TargetTextures &target)
{
    // Without the pipeline or the copy the picture stays ungraded.
    if (!sGradePipe || !reserveCopy())
        return;
    copyPicture(commands, target.colour);
    // Has to run before grade(), which samples the mean written here.
    balance(commands);
    grade(commands, draw, target);
}

} // namespace sdlgpu
