#include "gs/backends/direct3d11/device.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/statistics.h"

namespace direct3d11 {
namespace {

D3D11_BLEND factor(u32 code, u32 alpha)
{
    constexpr D3D11_BLEND kAlpha[] = {D3D11_BLEND_SRC_ALPHA, D3D11_BLEND_DEST_ALPHA, D3D11_BLEND_BLEND_FACTOR,
                                      D3D11_BLEND_BLEND_FACTOR};
    constexpr D3D11_BLEND kInverse[] = {D3D11_BLEND_INV_SRC_ALPHA, D3D11_BLEND_INV_DEST_ALPHA,
                                        D3D11_BLEND_INV_BLEND_FACTOR, D3D11_BLEND_INV_BLEND_FACTOR};
    switch (code) {
    case kFactorZero:
        return D3D11_BLEND_ZERO;
    case kFactorOne:
    case kFactorOnePlusC:
        return D3D11_BLEND_ONE;
    case kFactorOneMinusC:
        return kInverse[alpha];
    default:
        return kAlpha[alpha];
    }
}

D3D11_DEPTH_STENCIL_DESC depthOf(u32 key)
{
    constexpr D3D11_COMPARISON_FUNC kTests[] = {D3D11_COMPARISON_NEVER, D3D11_COMPARISON_ALWAYS,
                                                D3D11_COMPARISON_GREATER_EQUAL, D3D11_COMPARISON_GREATER};
    if (key & kKeyProgramDepthClut << kKeyProgramShift)
        return {false, false, D3D11_COMPARISON_ALWAYS, false};
    return {true, (key & kKeyDepthWrite) != 0, kTests[key >> kKeyDepthTestShift & 3], (key & kKeyAlphaVariant) != 0};
}

} // namespace

Held<ID3D11BlendState> blend_state(u32 key)
{
    constexpr u32 kAuxNotWritten = 1 << 26;
    const u32 source = key >> kKeySourceFactorShift & 7;
    const u32 destination = key >> kKeyDestinationFactorShift & 7;
    const u32 alpha = key >> kKeyFactorAlphaShift & 3;
    const u32 mask = key >> kKeyColourMaskShift & 15;
    const bool aux = mask & D3D11_COLOR_WRITE_ENABLE_ALPHA && !(key & kAuxNotWritten);
    const D3D11_BLEND_DESC desc{
        .BlendEnable = (key & kKeyBlend) != 0,
        .SrcBlend = key & kKeySourceAlpha ? D3D11_BLEND_ONE : factor(source, alpha),
        .DestBlend = factor(destination, alpha),
        .BlendOp = source == kFactorMinusC        ? D3D11_BLEND_OP_REV_SUBTRACT
                   : destination == kFactorMinusC ? D3D11_BLEND_OP_SUBTRACT
                                                  : D3D11_BLEND_OP_ADD,
        .RenderTargetWriteMask = {static_cast<u8>(mask), aux ? D3D11_COLOR_WRITE_ENABLE_RED : u8{0}},
    };
    Held<ID3D11BlendState> state;
    checked(d3d->dev->CreateBlendState(&desc, &state), "dev->CreateBlendState(&d,&state)");
    return state;
}

i32 pipe_get(u32 key)
{
    for (i32 i = 0; i < d3d->pipeCount; i++)
        if (d3d->pipes[i].key == key)
            return i;
    if (d3d->pipeCount == kMaxPipes)
        return 0;

    Pipe &pipe = d3d->pipes[d3d->pipeCount];
    pipe.key = key;
    pipe.blend = blend_state(key);
    const D3D11_DEPTH_STENCIL_DESC desc = depthOf(key);
    checked(d3d->dev->CreateDepthStencilState(&desc, &pipe.depth), "dev->CreateDepthStencilState(&d,&p.depth)");
    gGpuNewPipes++;
    return d3d->pipeCount++;
}

} // namespace direct3d11
