/*
 * Gets the parameters of draws and the blocks of the vector unit to the graphics card in one of
 * two ways. With rangeConstants, uploadConstants writes the whole frame's worth into two ring
 * buffers before the replay, and the later calls just bind a part of them. Without it,
 * uploadConstants succeeds at once, and draw_constants and Constants_OfBlock copy the data into a
 * small buffer right before the draw. A slot in a ring has the index of its draw or block, so
 * callers pass the same arguments either way.
 */
#include "gs/backends/direct3d11/constants.h"

#include "gs/backends/direct3d11/device.h"
#include "gs/backends/shaders/parameters.h"

#include <cstring>

namespace direct3d11 {
namespace {

constexpr u32 kConstant = 16; // bytes; ranges are counted in these, and in multiples of 16 of them
constexpr u32 kDrawConstants = 16;
constexpr u32 kLookConstants = 48;

template <class Block>
void put(void *out, const Block &block)
{
    std::memcpy(out, &block, sizeof(block));
}

void params(const GsDraw &draw, void *out)
{
    switch (draw.native) {
    case kDrawGrade:
        put(out, Look_Params(&draw));
        break;
    case kDrawDepthClut:
        put(out, DepthClut_Params(&draw));
        break;
    case kDrawOutline:
        put(out, Outline_Params());
        break;
    default:
        put(out, draw_params(&draw, d3d->pipes[draw.pipeline].key));
        break;
    }
}

template <class Write>
bool fill(GrowingBuffer &ring, u32 count, u32 size, u32 maximum, const char *call, Write write)
{
    // With nothing to write the ring may not have a buffer yet, so it must not be mapped.
    if (count == 0)
        return true;
    D3D11_MAPPED_SUBRESOURCE mapped;
    if (!reserve_buffer(ring, count * size, maximum) || !checked(d3d->ctx->Map(ring.buffer, &mapped), call))
        return false;
    for (u32 i = 0; i < count; i++)
        write(i, static_cast<u8 *>(mapped.pData) + std::size_t{i} * size);
    d3d->ctx->Unmap(ring.buffer);
    return true;
}

} // namespace

bool uploadConstants()
{
    constexpr u32 kMostBlocks = kMaxVuBlocks * kBlockSize;
    constexpr u32 kMostParams = kMaxDraws * kParamsSize;
    // Parameters are written for all gsDrawCount draws, also for those that read none, so that
    // slot and draw index stay equal.
    return !d3d->rangeConstants || (fill(d3d->uniformRing, gsVuUniCount, kBlockSize, kMostBlocks,
                                         "ctx->Map(uniformRing,0,D3D11_MAP_WRITE_DISCARD,0,&m)",
                                         [](u32 i, u8 *out) { put(out, gsVuUni[i]); }) &&
                                    fill(d3d->paramRing, gsDrawCount, kParamsSize, kMostParams,
                                         "ctx->Map(paramRing,0,D3D11_MAP_WRITE_DISCARD,0,&m)",
                                         [](u32 i, u8 *out) { params(gsDraws[i], out); }));
}

void draw_constants(const GsDraw &draw, u32 index)
{
    if (d3d->rangeConstants) {
        // Draw 3 starts at constant 768 / 16 * 3 = 144, which is byte 2304. A kDrawGrade draw sees
        // its whole slot of 48 constants.
        d3d->ctx->PSSetConstantBuffers1(d3d->paramRing.buffer, kParamsSize / kConstant * index,
                                        draw.native == kDrawGrade ? kLookConstants : kDrawConstants);
        return;
    }
    u8 block[kParamsSize] = {};
    params(draw, block);
    upload(d3d->pconstants, block, sizeof(block));
    d3d->ctx->PSSetConstantBuffers(d3d->pconstants);
}

void Constants_OfBlock(u32 block)
{
    if (d3d->rangeConstants) {
        // Block 2 starts at constant 512 / 16 * 2 = 64, byte 1024, and spans 32 constants.
        d3d->ctx->VSSetConstantBuffers1(d3d->uniformRing.buffer, kBlockSize / kConstant * block,
                                        kBlockSize / kConstant);
        return;
    }
    upload(d3d->vconstants, &gsVuUni[block], sizeof(GsVuBlock));
    d3d->ctx->VSSetConstantBuffers(d3d->vconstants);
}

} // namespace direct3d11
