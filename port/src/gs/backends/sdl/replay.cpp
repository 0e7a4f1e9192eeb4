/*
 * Plays the frame's list of draws into the textures of its targets. Replay_Draws goes through
 * gsDraws in order: plain draws go by drawPlain into a DrawPass, the others to SpecialPass_Draw
 * with no pass open. A DrawPass stays open while draws go to the same target and remembers what it
 * last told the card. The valid flag in gsTargets decides whether a new pass keeps the old
 * contents or clears them.
 */
#include "gs/backends/sdl/replay.h"

#include "core/environment.h"
#include "gs/backends/clear_draw.h"
#include "gs/backends/pipeline_state.h"
#include "gs/backends/sdl/aux_need.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/sdl/geometry.h"
#include "gs/backends/sdl/pipelines.h"
#include "gs/backends/sdl/records/effect_log.h"
#include "gs/backends/sdl/special_passes.h"
#include "gs/backends/sdl/targets.h"
#include "gs/backends/shaders/parameters.h"
#include "gs/draw/pipeline_key.h"

#include <algorithm>
#include <cstring>

namespace sdlgpu {

namespace {

// What a pass finds in its stencil: with kUnused the contents are undefined, so no draw in it may
// test them before a pass with kCleared begins.
enum class Stencil { kUnused, kCleared };

// The render pass that is open. State is sent to the graphics card only when it changes within a pass.
class DrawPass {
public:
    explicit DrawPass(SDL_GPUCommandBuffer *commands) : commands_(commands) {}
    // Closes the last pass, which has to be over before the command buffer is submitted.
    ~DrawPass() { end(); }
    DrawPass(const DrawPass &) = delete;
    DrawPass &operator=(const DrawPass &) = delete;

    void end();
    // target_ keeps its number after end, so the pass itself is tested too.
    bool isOn(i32 target) const { return pass_ && target_ == target; }
    void begin(i32 target, Stencil stencil);
    void beginCleared(i32 target, float depth);
    void draw(u32 index, SDL_GPUTexture *texture);

private:
    void open(i32 target, const SDL_GPUColorTargetInfo *colours, const SDL_GPUDepthStencilTargetInfo &depth);
    void bindVertices(const GsDraw &draw);
    void bindPipeline(i32 pipeline);
    void bindTextures(SDL_GPUTexture *texture, u32 sampler);
    void pushParams(const GsDraw &draw);
    void setScissor(i32 x, i32 y, i32 width, i32 height);
    void drawAroundAux(const GsDraw &draw, const AuxRect &need, i32 withoutAux);

    SDL_GPUCommandBuffer *commands_;
    SDL_GPURenderPass *pass_ = nullptr;
    i32 target_ = -1;

    // What the pass was told last.
    struct Told {
        i32 pipeline = -1;
        i32 vertices = -1; // 0 the GS's, 1 the vector unit's
        i64 block = -1;
        i64 sampler = -1;
        SDL_GPUTexture *texture = nullptr;
        bool hasParams = false;
        DrawParams params;
        float blendConstant = -1;
        // setScissor never asks for a negative size, so this matches no request and the first one
        // is sent.
        SDL_Rect scissor{0, 0, -1, -1};
    };
    Told told_;
};

void DrawPass::end()
{
    if (pass_)
        SDL_EndGPURenderPass(pass_);
    pass_ = nullptr;
}

void DrawPass::open(i32 target, const SDL_GPUColorTargetInfo *colours, const SDL_GPUDepthStencilTargetInfo &depth)
{
    end();
    pass_ = SDL_BeginGPURenderPass(commands_, colours, 2, &depth);
    target_ = target;
    // Bindings, scissor and blend constants do not carry over to a new render pass, so everything
    // is forgotten and sent again.
    told_ = {};
    // From now on later passes load the contents. begin has to read the flag before it gets here,
    // or a new target would be loaded instead of cleared.
    gsTargets[target].valid = 1;
    if (sShadowStencil)
        SDL_SetGPUStencilReference(pass_, 0);
}

void DrawPass::begin(i32 target, Stencil stencil)
{
    const TargetTextures &textures = *Targets_Get(target);
    const SDL_GPULoadOp load = gsTargets[target].valid ? SDL_GPU_LOADOP_LOAD : SDL_GPU_LOADOP_CLEAR;
    // Magenta shows what no draw covers.
    const SDL_FColor empty = Port_GetEnv("KLW_GPU_MAGENTA") ? SDL_FColor{1, 0, 1, 1} : SDL_FColor{0, 0, 0, 0};
    SDL_GPUColorTargetInfo colours[2]{};
    colours[0].texture = textures.colour;
    colours[1].texture = textures.aux;
    for (SDL_GPUColorTargetInfo &colour : colours) {
        colour.load_op = load;
        colour.clear_color = empty;
    }
    SDL_GPUDepthStencilTargetInfo depth{};
    depth.texture = textures.depth;
    depth.load_op = load;
    depth.stencil_load_op = stencil == Stencil::kCleared ? SDL_GPU_LOADOP_CLEAR : SDL_GPU_LOADOP_DONT_CARE;
    // The stencil does not outlive the pass. Draws that share one must therefore stay in the same
    // pass.
    depth.stencil_store_op = SDL_GPU_STOREOP_DONT_CARE;
    open(target, colours, depth);
}

void DrawPass::beginCleared(i32 target, float clearDepth)
{
    const TargetTextures &textures = *Targets_Get(target);
    SDL_GPUColorTargetInfo colours[2]{};
    colours[0].texture = textures.colour;
    colours[1].texture = textures.aux;
    // The clear colour stays at zero from the initialisation, so colour and alpha byte both start
    // at 0.
    for (SDL_GPUColorTargetInfo &colour : colours)
        colour.load_op = SDL_GPU_LOADOP_CLEAR;
    SDL_GPUDepthStencilTargetInfo depth{};
    depth.texture = textures.depth;
    depth.clear_depth = clearDepth;
    depth.load_op = SDL_GPU_LOADOP_CLEAR;
    // Nobody needs the stencil, but keeping it beside the depth would cost more than clearing both.
    depth.stencil_load_op = SDL_GPU_LOADOP_CLEAR;
    depth.stencil_store_op = SDL_GPU_STOREOP_DONT_CARE;
    open(target, colours, depth);
}

void DrawPass::bindVertices(const GsDraw &draw)
{
    const bool vu = draw.vuProgram != kFromGs;
    // The -1 of a new pass equals neither 0 nor 1, so the first draw binds its buffers.
    if (told_.vertices != vu) {
        const SDL_GPUBufferBinding vertices{vu ? sVuVertices.buffer : sGsVertices.buffer, 0};
        SDL_BindGPUVertexBuffers(pass_, 0, &vertices, 1);
        if (vu) {
            const SDL_GPUBufferBinding indices{sVuIndices.buffer, 0};
            SDL_BindGPUIndexBuffer(pass_, &indices, SDL_GPU_INDEXELEMENTSIZE_32BIT);
        }
        told_.vertices = vu;
    }
    // Only draws with a vertex program read a block. Neighbours with the same one share a single
    // push.
    if (vu && told_.block != draw.block) {
        SDL_PushGPUVertexUniformData(commands_, 0, &gsVuUni[draw.block], sizeof(GsVuBlock));
        told_.block = draw.block;
    }
}

void DrawPass::bindPipeline(i32 pipeline)
{
    if (told_.pipeline == pipeline)
        return;
    SDL_BindGPUGraphicsPipeline(pass_, Pipelines_Get(pipeline));
    told_.pipeline = pipeline;
}

void DrawPass::bindTextures(SDL_GPUTexture *texture, u32 sampler)
{
    // The second slot gets sDateCopy each time, so only the first slot needs comparing. The
    // remembered sampler is wider than the argument, so its -1 equals no number passed in.
    if (told_.texture == texture && told_.sampler == sampler)
        return;
    const SDL_GPUTextureSamplerBinding bindings[] = {
        {texture, sSamplers[sampler & 15]},
        {sDateCopy, sSamplers[kSampleExact]},
    };
    SDL_BindGPUFragmentSamplers(pass_, 0, bindings, 2);
    told_.texture = texture;
    told_.sampler = sampler;
}

void DrawPass::pushParams(const GsDraw &draw)
{
    const DrawParams params = draw_params(&draw, Pipelines_Key(draw.pipeline));
    // The remembered parameters hold nothing before the first push, so hasParams is tested before
    // the bytes are compared.
    if (!told_.hasParams || std::memcmp(&params, &told_.params, sizeof(params)) != 0) {
        SDL_PushGPUFragmentUniformData(commands_, 0, &params, sizeof(params));
        told_.params = params;
        told_.hasParams = true;
    }
    if (told_.blendConstant != draw.fix) {
        SDL_SetGPUBlendConstants(pass_, {draw.fix, draw.fix, draw.fix, draw.fix});
        told_.blendConstant = draw.fix;
    }
}

void DrawPass::setScissor(i32 x, i32 y, i32 width, i32 height)
{
    // A negative width or height becomes 0, which draws nothing.
    const SDL_Rect rect{x, y, std::max(width, 0), std::max(height, 0)};
    if (std::memcmp(&rect, &told_.scissor, sizeof(rect)) == 0)
        return;
    SDL_SetGPUScissor(pass_, &rect);
    told_.scissor = rect;
}

// The alpha byte is needed in a part of the draw only, so the bands around that part are drawn without it.
void DrawPass::drawAroundAux(const GsDraw &draw, const AuxRect &need, i32 withoutAux)
{
    const i32 left = draw.scissor[0];
    const i32 top = draw.scissor[1];
    const i32 right = left + draw.scissor[2];
    const i32 bottom = top + draw.scissor[3];

    // The needed part comes first, while the pipeline with the alpha byte is still bound. The
    // split counts on that part lying within the draw's scissor.
    setScissor(need.x0, need.y0, need.x1 - need.x0, need.y1 - need.y0);
    SDL_DrawGPUPrimitives(pass_, draw.count, 1, draw.first, 0);
    bindPipeline(withoutAux);
    // The bands and the needed part must not overlap, or a blended draw would hit pixels twice.
    // For a scissor of 640 by 448 at 0, 0 and a need from 100, 50 to 300, 200 they are 640 by 50
    // above, 640 by 248 below, 100 by 150 on the left and 340 by 150 on the right.
    const SDL_Rect bands[] = {
        {left, top, right - left, need.y0 - top},
        {left, need.y1, right - left, bottom - need.y1},
        {left, need.y0, need.x0 - left, need.y1 - need.y0},
        {need.x1, need.y0, right - need.x1, need.y1 - need.y0},
    };
    for (const SDL_Rect &band : bands) {
        if (band.w <= 0 || band.h <= 0)
            continue;
        setScissor(band.x, band.y, band.w, band.h);
        // The whole geometry is drawn again for each band; only the scissor limits it.
        SDL_DrawGPUPrimitives(pass_, draw.count, 1, draw.first, 0);
    }
}

// True when the whole scissor lies in the rectangle, shared edges included. Splitting would then
// leave no bands.
bool inside(const GsDraw &draw, const AuxRect &rect)
{
    return draw.scissor[0] >= rect.x0 && draw.scissor[1] >= rect.y0 && draw.scissor[0] + draw.scissor[2] <= rect.x1 &&
           draw.scissor[1] + draw.scissor[3] <= rect.y1;
}

void DrawPass::draw(u32 index, SDL_GPUTexture *texture)
{
    const GsDraw &draw = gsDraws[index];
    bindVertices(draw);

    const AuxRect &need = AuxNeed_Of(index);
    const u32 simpler = Pipeline_Simpler(Pipelines_Key(draw.pipeline), draw);
    i32 pipeline = Pipeline_Variant(draw.pipeline, simpler);
    i32 withoutAux = pipeline;
    static const bool sAuxAll = Port_GetEnv("KLW_AUX_ALL") != nullptr;
    // The shift comes before the and, so this tests the fourth bit of the colour mask, the one for
    // alpha.
    const bool writesAlpha = Pipelines_Key(pipeline) & 8 << kKeyColourMaskShift;
    if (writesAlpha && !sAuxAll) {
        // Where nothing needs the alpha byte, both names get the variant without it and the draw
        // stays whole. A partial need splits only GS draws, as drawAroundAux issues no indexed
        // ones; a draw with a vertex program keeps the alpha byte everywhere.
        if (need.empty())
            pipeline = withoutAux = Pipeline_Variant(draw.pipeline, simpler | kKeyNoAux);
        else if (draw.vuProgram == kFromGs && !inside(draw, need))
            withoutAux = Pipeline_Variant(draw.pipeline, simpler | kKeyNoAux);
    }
    bindPipeline(pipeline);
    bindTextures(texture, draw.sampler);
    pushParams(draw);
    // Asked after the bindings, so told_ matches the card whether or not the draw is left out.
    if (!EffectLog_Count(draw))
        return;

    if (withoutAux != pipeline) {
        drawAroundAux(draw, need, withoutAux);
        return;
    }
    setScissor(draw.scissor[0], draw.scissor[1], draw.scissor[2], draw.scissor[3]);
    // With a vertex program, count and first refer to the index buffer, otherwise to the vertices
    // themselves.
    if (draw.vuProgram != kFromGs)
        SDL_DrawGPUIndexedPrimitives(pass_, draw.count, 1, draw.first, 0, 0);
    else
        SDL_DrawGPUPrimitives(pass_, draw.count, 1, draw.first, 0);
}

bool usesStencil(const GsDraw &draw)
{
    return draw.native == kDrawPlain && (Pipelines_Key(draw.pipeline) & kKeyAlphaVariant);
}

// Draws in a row share one stencil, so that together they darken a pixel once.
bool startsStencilRun(u32 index)
{
    if (!usesStencil(gsDraws[index]))
        return false;
    // If draws 4, 5 and 6 use the stencil on one target, only 4 starts a run. Another target or a
    // draw without stencil in between starts a new one.
    return index == 0 || !usesStencil(gsDraws[index - 1]) || gsDraws[index - 1].target != gsDraws[index].target;
}

void drawPlain(SDL_GPUCommandBuffer *commands, DrawPass *pass, u32 index)
{
    const GsDraw &draw = gsDraws[index];
    if (!Pipelines_For(draw))
        return;
    float depth;
    // A draw that only clears becomes the load operation of a new pass and issues no geometry.
    // That pass stays open for the draws that follow.
    if (clear_draw(&draw, Pipelines_Key(draw.pipeline), &depth)) {
        pass->beginCleared(draw.target, depth);
        return;
    }
    SDL_GPUTexture *texture = draw.texture ? textureOf(draw.texture) : sWhite;
    // A pass cannot sample the texture it is drawing into, so the draw reads a copy. The pass ends
    // first, because the copy cannot be recorded inside it and has to contain the draws so far.
    if (draw.texture == target_color(draw.target)) {
        pass->end();
        texture = Targets_CopyColour(commands, draw.target);
        if (!texture)
            return;
    }
    // A stencil run needs a new pass even on the same target, since the stencil is cleared only as
    // a pass begins.
    if (startsStencilRun(index) || !pass->isOn(draw.target))
        pass->begin(draw.target, usesStencil(draw) ? Stencil::kCleared : Stencil::kUnused);
    pass->draw(index, texture);
}

} // namespace

void Replay_Draws(SDL_GPUCommandBuffer *commands)
{
    DrawPass pass(commands);
    for (u32 i = 0; i < gsDrawCount; i++) {
        // A target without textures is passed over here, because begin and beginCleared use the
        // textures without asking.
        if (!Targets_Get(gsDraws[i].target))
            continue;
        if (gsDraws[i].native == kDrawPlain) {
            drawPlain(commands, &pass, i);
        } else {
            // A picture from GS memory fills the colour of a new target only; the pass clears the rest.
            if (gsDraws[i].native >= kDrawUploadFirst && !gsTargets[gsDraws[i].target].valid)
                pass.begin(gsDraws[i].target, Stencil::kUnused);
            // Special passes record into the same command buffer, where only one pass may be open
            // at a time. A pass begun just above ends without a draw; its clearing is all that was
            // wanted.
            pass.end();
            SpecialPass_Draw(commands, i);
        }
    }
}

} // namespace sdlgpu
