/*
 * Turns pipeline keys into Direct3D blend and depth-stencil state objects and keeps them in the
 * device's table. pipe_get looks the key up in d3d->pipes and, when it is new, unpacks it with
 * Pipeline_State and fills the next free entry, taking the blend part from blend_state. A key met
 * again gives the same index without creating anything.
 */
#include "gs/backends/direct3d11/device.h"
#include "gs/backends/pipeline_state.h"
#include "gs/draw/statistics.h"

namespace direct3d11 {

Held<ID3D11BlendState> blend_state(u32 key)
{
    // The state's factor numbers index this table, so its order must match them: source 2 with
    // destination 5 multiplies by source alpha and by one minus destination alpha.
    constexpr D3D11_BLEND kFactors[] = {
        D3D11_BLEND_ZERO,         D3D11_BLEND_ONE,
        D3D11_BLEND_SRC_ALPHA,    D3D11_BLEND_INV_SRC_ALPHA,
        D3D11_BLEND_DEST_ALPHA,   D3D11_BLEND_INV_DEST_ALPHA,
        D3D11_BLEND_BLEND_FACTOR, D3D11_BLEND_INV_BLEND_FACTOR,
        D3D11_BLEND_DEST_COLOR,
    };
    constexpr D3D11_BLEND_OP kOperations[] = {D3D11_BLEND_OP_ADD, D3D11_BLEND_OP_SUBTRACT, D3D11_BLEND_OP_REV_SUBTRACT};
    const PipelineState state = Pipeline_State(key);
    const D3D11_BLEND_DESC desc{
        .BlendEnable = state.blends,
        .SrcBlend = kFactors[state.source],
        .DestBlend = kFactors[state.destination],
        .BlendOp = kOperations[state.operation],
        .RenderTargetWriteMask = {static_cast<u8>(state.channels),
                                  state.writesAux ? D3D11_COLOR_WRITE_ENABLE_RED : u8{0}},
    };
    Held<ID3D11BlendState> blend;
    checked(d3d->dev->CreateBlendState(&desc, &blend), "dev->CreateBlendState(&d,&state)");
    return blend;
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
    constexpr D3D11_COMPARISON_FUNC kTests[] = {D3D11_COMPARISON_NEVER, D3D11_COMPARISON_ALWAYS,
                                                D3D11_COMPARISON_GREATER_EQUAL, D3D11_COMPARISON_GREATER};
    const PipelineState state = Pipeline_State(key);
    const D3D11_DEPTH_STENCIL_DESC desc{!state.depthClut, state.writesDepth, kTests[state.depthTest], state.drawsOnce};
    checked(d3d->dev->CreateDepthStencilState(&desc, &pipe.depth), "dev->CreateDepthStencilState(&d,&p.depth)");
    gGpuNewPipes++;
    // The count grows only once the entry is filled. With 5 entries the new one is index 5, and
    // the count becomes 6.
    return d3d->pipeCount++;
}

} // namespace direct3d11
