/*
 * Owns the textures behind the GS's frame buffers: a colour, aux and depth texture per slot, spare
 * sets made ahead, and single shared copies for passes that read what they draw on. Slots take a
 * spare set first and create only what is still missing. A failed creation leaves a null, which
 * Targets_Get reports as no target and a later Targets_MakeMissing tries again. Everything is
 * targetSide() texels square, so a change of scale has to discard it all.
 */
#include "gs/backends/sdl/targets.h"

#include "core/environment.h"
#include "core/settings.h"
#include "gs/backends/picture.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/records/download.h"
#include "gs/draw/statistics.h"
#include "gs/lag_log.h"
#include "platform/clock.h"

#include <cstring>
#include <utility>

namespace sdlgpu {

SDL_GPUTexture *sAuxCopy;
SDL_GPUTexture *sDateCopy;

namespace {

TargetTextures sTargets[kMaxTargets];

// The first sSpareCount entries are in use, taken from the end; some of their textures may be null
// if memory ran out.
TargetTextures sSpares[4];
i32 sSpareCount;

SDL_GPUTexture *sColourCopy; // made when a draw first needs it

// The most targets that any run used, so that spares are made for as many.
i32 sTargetPeak = -1;

// Minus one means not read yet, so the setting is looked up once, on first use.
i32 targetPeak()
{
    if (sTargetPeak < 0)
        sTargetPeak = Port_Setting("gpu_targets_peak", 0);
    return sTargetPeak;
}

// What is there stays: draws may hold it.
void makeMissing(SDL_GPUTexture **texture, SDL_GPUTextureFormat format, SDL_GPUTextureUsageFlags usage)
{
    if (!*texture)
        *texture = makeTexture(format, usage, targetSide(), targetSide());
}

void makeMissing(TargetTextures *textures)
{
    makeMissing(&textures->colour, kColourFormat, kDrawnAndSampled);
    makeMissing(&textures->aux, kAuxFormat, kDrawnAndSampled);
    makeMissing(&textures->depth, sDepthFormat,
                SDL_GPU_TEXTUREUSAGE_SAMPLER | SDL_GPU_TEXTUREUSAGE_DEPTH_STENCIL_TARGET);
}

// Clearing the set matters as much as the release: makeMissing only fills null fields and would
// otherwise keep dead pointers.
void release(TargetTextures *textures)
{
    SDL_ReleaseGPUTexture(sDev, textures->colour);
    SDL_ReleaseGPUTexture(sDev, textures->aux);
    SDL_ReleaseGPUTexture(sDev, textures->depth);
    *textures = {};
}

} // namespace

const TargetTextures *Targets_Get(i32 target)
{
    if (target < 0 || target >= gsTargetCount)
        return nullptr;
    const TargetTextures &textures = sTargets[target];
    // A partly made set counts as none, so callers never have to check the three textures one by
    // one.
    return textures.colour && textures.aux && textures.depth ? &textures : nullptr;
}

// The result speaks for the copies only. A target that is still incomplete shows up as null from
// Targets_Get.
bool Targets_MakeMissing()
{
    for (i32 i = 0; i < gsTargetCount; i++)
        makeMissing(&sTargets[i]);
    return copies_create();
}

// There is one copy for all targets, so each call overwrites the last. The draw that samples it
// must be recorded before the next call, and no other pass may be open on the command buffer.
SDL_GPUTexture *Targets_CopyColour(SDL_GPUCommandBuffer *commands, i32 target)
{
    const u32 side = targetSide();
    if (!sColourCopy)
        sColourCopy = makeTexture(kColourFormat, kSampled, side, side);
    if (!sColourCopy)
        return nullptr;
    SDL_GPUCopyPass *pass = SDL_BeginGPUCopyPass(commands);
    const SDL_GPUTextureLocation from{sTargets[target].colour, 0, 0, 0, 0, 0};
    const SDL_GPUTextureLocation to{sColourCopy, 0, 0, 0, 0, 0};
    SDL_CopyGPUTextureToTexture(pass, &from, &to, side, side, 1, false);
    SDL_EndGPUCopyPass(pass);
    return sColourCopy;
}

bool copies_create()
{
    makeMissing(&sAuxCopy, kAuxFormat, kDrawnAndSampled);
    makeMissing(&sDateCopy, kAuxFormat, kDrawnAndSampled);
    return sAuxCopy && sDateCopy;
}

// The nulls let copies_create and Targets_CopyColour make new ones at the current size.
void Copies_Release()
{
    SDL_ReleaseGPUTexture(sDev, sAuxCopy);
    SDL_ReleaseGPUTexture(sDev, sDateCopy);
    SDL_ReleaseGPUTexture(sDev, sColourCopy);
    sAuxCopy = nullptr;
    sDateCopy = nullptr;
    sColourCopy = nullptr;
}

// Makes one set per call, at most, so that the cost spreads over frames. With a peak of 5 and 3
// targets in use, two calls make two spares and the third does nothing.
void Targets_MakeSpare()
{
    // Six milliseconds, counted from the start of drawing.
    constexpr u64 kQuick = 6000000;
    if (Port_EnvIsZero("KLW_TARGET_SPARES") || !gDrawStartNs || Clock_Now() > gDrawStartNs + kQuick)
        return;
    if (sSpareCount < 4 && sSpareCount + gsTargetCount < targetPeak())
        makeMissing(&sSpares[sSpareCount++]);
}

void target_ensure(int target)
{
    // The exchange empties the spare's entry, so the textures have one owner. makeMissing then
    // completes a spare that was made only in part, or makes the whole set if there was none.
    if (sSpareCount)
        sTargets[target] = std::exchange(sSpares[--sSpareCount], {});
    makeMissing(&sTargets[target]);
    // Slots count from zero: using slot 5 for the first time makes the peak 6. Settings are
    // written only when the peak grows, so this costs nothing in later runs of the same extent.
    if (target >= targetPeak()) {
        sTargetPeak = target + 1;
        Port_SettingSave("gpu_targets_peak", sTargetPeak);
        Port_SettingsWrite();
    }
}

void target_drop(int target)
{
    release(&sTargets[target]);
}

GsTexture target_color(int target)
{
    return handleOf(sTargets[target].colour);
}

GsTexture target_aux(int target)
{
    return handleOf(sTargets[target].aux);
}

GsTexture target_depth(int target)
{
    return handleOf(sTargets[target].depth);
}

// Writes kPictureWidth * kPictureHeight pixels of four bytes, whatever the scale, and returns 0
// without touching the buffer if the target or the download is not to be had.
int vk_target_read(int target, u8 *pixels)
{
    const TargetTextures *textures = Targets_Get(target);
    if (!textures)
        return 0;
    const auto width = static_cast<u32>(kPictureWidth * gsScale);
    const auto height = static_cast<u32>(kPictureHeight * gsScale);
    Download picture(textures->colour, width, height, 4);
    if (!picture.pixels())
        return 0;
    for (i32 y = 0; y < kPictureHeight; y++) {
        const auto row = static_cast<u32>((static_cast<float>(y) + 0.5F) * gsScale);
        for (i32 x = 0; x < kPictureWidth; x++, pixels += 4) {
            const auto column = static_cast<u32>((static_cast<float>(x) + 0.5F) * gsScale);
            std::memcpy(pixels, picture.pixels() + (row * width + column) * 4, 4);
        }
    }
    return 1;
}

// Copies colour alone; aux and depth of the destination stay. The copy has its own command buffer
// and is submitted at once, so it runs ahead of commands that are recorded elsewhere but not yet
// submitted.
void vk_target_copy(int from, int to)
{
    const TargetTextures *source = Targets_Get(from);
    const TargetTextures *destination = Targets_Get(to);
    // Acquired only when both targets exist, because an acquired command buffer has to be
    // submitted or cancelled.
    SDL_GPUCommandBuffer *commands = source && destination ? SDL_AcquireGPUCommandBuffer(sDev) : nullptr;
    if (!commands)
        return;
    const u32 side = targetSide();
    SDL_GPUBlitInfo blit{};
    blit.source = {source->colour, 0, 0, 0, 0, side, side};
    blit.destination = {destination->colour, 0, 0, 0, 0, side, side};
    blit.load_op = SDL_GPU_LOADOP_DONT_CARE;
    blit.filter = SDL_GPU_FILTER_NEAREST;
    SDL_BlitGPUTexture(commands, &blit);
    SDL_SubmitGPUCommandBuffer(commands);
    Port_LagMark('S');
}

// Releases first and creates afterwards, so that old and new sizes need not fit in memory
// together. Only the copies are remade here; the targets stay empty until target_ensure or
// Targets_MakeMissing fills them.
void scale_changed()
{
    for (i32 i = 0; i < gsTargetCount; i++)
        release(&sTargets[i]);
    while (sSpareCount)
        release(&sSpares[--sSpareCount]);
    Copies_Release();
    SDL_WaitForGPUIdle(sDev); // only now SDL gives their memory back
    copies_create();
}

} // namespace sdlgpu
