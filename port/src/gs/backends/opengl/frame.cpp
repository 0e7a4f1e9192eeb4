/*
 * Draws a frame's list with OpenGL and shows it. frame_end uploads the vertices and memory
 * pictures first, since the draws read them, then lets Replay walk gsDraws in order, presents the
 * result and empties the lists. Replay remembers the target, pipeline, textures, blend constant
 * and scissor that it set last and leaves out calls that would repeat them. Code that changes such
 * state directly must therefore reset the matching member, as blits do with target_ and
 * clearTarget does with pipeline_.
 */
#include "core/environment.h"
#include "gs/backends/clear_draw.h"
#include "gs/backends/draw_trace.h"
#include "gs/backends/frame_lists.h"
#include "gs/backends/memory_picture.h"
#include "gs/backends/opengl/device.h"
#include "gs/backends/opengl/present.h"
#include "gs/backends/opengl/uniforms.h"
#include "gs/backends/pipeline_state.h"
#include "gs/backends/window_events.h"
#include "gs/draw/pipeline_key.h"
#include "gs/memory/memory.h"
#include "gs/window/video.h"

#include <algorithm>
#include <cstdio>
#include <memory>

namespace opengl {
namespace {

constexpr float kNothing[4] = {0, 0, 0, 0};
// Stored in pipeline_ when the state was changed by hand, so that the next setPipeline applies its
// key in full.
constexpr u32 kNoPipeline = ~0U;

// What the game wrote straight into its frame buffers, with their framebuffers' size fixed by GS memory.
GLuint sMemoryPictures[kMemoryPictures];

// The cut comes before the tail, and both before the replay, because it lowers gsDrawCount, which
// the others go by.
void traceDraws()
{
    DrawTrace_TellCounts(pipelineCount());
    DrawTrace_Cut();
    for (u32 i = DrawTrace_Tail(); i < gsDrawCount; i++) {
        const GsDraw &draw = gsDraws[i];
        std::fprintf(stderr, "tail: draw %u native %d target %d vu %d first %u count %u pipeline key %08x\n", i,
                     draw.native, draw.target, draw.vuProgram, draw.first, draw.count,
                     draw.native == kDrawPlain ? pipelineKey(draw.pipeline) : 0);
    }
}

void uploadVertices()
{
    const auto upload = [](GLenum kind, GLuint buffer, const void *data, std::size_t bytes) {
        gl.BindBuffer(kind, buffer);
        gl.BufferSubData(kind, 0, static_cast<GLsizeiptr>(bytes), data);
    };
    // The element buffer binding belongs to the vertex array, so vuArray must be bound before the
    // indices are uploaded. With another array bound, that one would lose its own index buffer.
    gl.BindVertexArray(device.vuArray);
    upload(GL_ARRAY_BUFFER, device.gsVertices, gsVerts, gsVertCount * sizeof(GsDrawVertex));
    upload(GL_ARRAY_BUFFER, device.vuVertices, gsVuVerts, gsVuVertCount * sizeof(GsVuVertex));
    upload(GL_ELEMENT_ARRAY_BUFFER, device.vuIndices, gsVuIdx, gsVuIdxCount * sizeof(u32));
}

void uploadMemoryPictures()
{
    for (u32 k = 0; k < kMemoryPictures; k++) {
        // Bit k marks picture k as written: a value of 2 uploads only the second. Without memory
        // for the pixels the picture is passed over and its texture stays as it was.
        if (!(gGsFbUploads >> k & 1))
            continue;
        const std::unique_ptr<u32[]> pixels{new (std::nothrow) u32[kMemoryPictureSide * kMemoryPictureSide]};
        if (!pixels)
            continue;
        if (!sMemoryPictures[k])
            sMemoryPictures[k] = makeTexture(GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, kMemoryPictureSide, GL_LINEAR);
        MemoryPicture_Read(k, pixels.get());
        gl.BindTexture(GL_TEXTURE_2D, sMemoryPictures[k]);
        gl.TexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, kMemoryPictureSide, kMemoryPictureSide, GL_RGBA, GL_UNSIGNED_BYTE,
                         pixels.get());
    }
    gGsFbUploads = 0;
}

// Replays the draws, telling OpenGL only what changes from one to the next.
class Replay {
public:
    void run()
    {
        gl.Enable(GL_SCISSOR_TEST);
        gl.BindVertexArray(device.gsArray);
        for (u32 i = 0; i < gsDrawCount; i++)
            if (gsDraws[i].target >= 0 && gsDraws[i].target < gsTargetCount)
                draw(i);
    }

private:
    void draw(u32 index)
    {
        const GsDraw &draw = gsDraws[index];
        // Passes that work on what a target already holds are left out while it has no valid
        // contents. Plain draws and memory pictures may be the first to fill it.
        const bool drawn = gsTargets[draw.target].valid != 0;
        switch (draw.native) {
        case kDrawPlain:
            if (Pipeline_CanDraw(pipelineKey(draw.pipeline), draw))
                plain(index);
            break;
        case kDrawOutline:
            if (drawn)
                outline(index);
            break;
        case kDrawDepthClut:
            if (drawn && Pipeline_CanDraw(pipelineKey(draw.pipeline), draw))
                depthClut(index);
            break;
        case kDrawAuxCopy:
            if (drawn)
                copyAlpha(draw, {0, 0, targetSide(), targetSide()}, device.auxCopy);
            break;
        case kDrawAlphaCopy:
            if (Area area; drawn && GsDraw_DateRegion(index, &area.x, &area.y, &area.width, &area.height))
                copyAlpha(draw, area, device.dateCopy);
            break;
        case kDrawUploadFirst:
        case kDrawUploadSecond:
            showMemoryPicture(draw);
            break;
        }
    }

    static bool usesStencil(const GsDraw &draw)
    {
        return draw.native == kDrawPlain && pipelineKey(draw.pipeline) & kKeyAlphaVariant;
    }

    void plain(u32 index)
    {
        const GsDraw &draw = gsDraws[index];
        const bool stencil = usesStencil(draw);
        // Neighbouring draws with the alpha variant on the same target share one stencil, cleared
        // before the first of them. If draws 4, 5 and 6 are such a run, only 4 clears it.
        const bool goesOn = index > 0 && usesStencil(gsDraws[index - 1]) && gsDraws[index - 1].target == draw.target;
        // Must come before bindTarget, because its blit leaves no target bound.
        const GsTexture texture = readableTexture(draw);
        const u32 key = pipelineKey(draw.pipeline);
        // Must come before setPipeline: clearing a new target changes the write masks and forgets
        // the pipeline.
        bindTarget(draw.target, fitsCorner(draw, key));
        if (stencil && !goesOn)
            clearStencil();

        setPipeline(key | Pipeline_Simpler(key, draw));
        // A draw that amounts to a clear is done as one. The pipeline is set already because
        // buffer clears obey its colour and depth masks, and the scissor limits them to the draw's
        // area.
        if (float depth = 0; clear_draw(&draw, key, &depth)) {
            setScissor(draw.scissor);
            clearBuffers(kNothing, depth);
            return;
        }
        const bool vu = draw.vuProgram != kFromGs;
        if (vu != vu_)
            gl.BindVertexArray(vu ? device.vuArray : device.gsArray);
        vu_ = vu;
        if (vu)
            uniforms_.bindBlock(draw.block);
        uniforms_.bindParams(index);
        setTexture(0, texture, draw.sampler);
        setTexture(1, device.dateCopy, kNearestClamped);
        setBlendConstant(draw.fix);
        setScissor(draw.scissor);

        const auto count = static_cast<GLsizei>(draw.count);
        if (vu) {
            // OpenGL takes a byte offset into the index buffer here: first 300 becomes 1200.
            gl.DrawElements(GL_TRIANGLES, count, GL_UNSIGNED_INT,
                            reinterpret_cast<const void *>(std::uintptr_t{draw.first} * sizeof(u32)));
            return;
        }
        constexpr GLenum kModes[] = {GL_TRIANGLES, GL_LINES, GL_POINTS};
        gl.DrawArrays(kModes[Pipeline_State(key).primitive], static_cast<GLint>(draw.first), count);
    }

    GsTexture readableTexture(const GsDraw &draw)
    {
        const GLuint colour = device.targets[draw.target].colour;
        // Sampling a texture while drawing into it is undefined in OpenGL, so a draw that reads
        // its own target gets a copy of the colour instead.
        if (!colour || draw.texture != colour)
            return draw.texture;
        const Area whole = {0, 0, targetSide(), targetSide()};
        blit(colour, whole, device.colourCopy, whole, GL_NEAREST);
        target_ = -1;
        return device.colourCopy;
    }

    // Subtracts from the colour where the alpha bytes hold an edge.
    void outline(u32 index)
    {
        const GsDraw &draw = gsDraws[index];
        bindTarget(draw.target);
        // The calls below bypass set_pipe, so the remembered key no longer describes the state.
        pipeline_ = kNoPipeline;
        gl.UseProgram(screenProgram(kOutlineProgram));
        gl.Disable(GL_DEPTH_TEST);
        gl.Disable(GL_STENCIL_TEST);
        gl.DepthMask(GL_FALSE);
        gl.Enablei(GL_BLEND, 0);
        // Reverse subtraction with both factors one gives target minus source: 0.75 with a source
        // of 0.5 leaves 0.25. The alpha factors have no effect, as the masks below keep the
        // target's alpha and its whole second attachment.
        gl.BlendFuncSeparate(GL_ONE, GL_ONE, GL_ONE, GL_ZERO);
        gl.BlendEquationSeparate(GL_FUNC_REVERSE_SUBTRACT, GL_FUNC_ADD);
        gl.ColorMaski(0, GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
        gl.ColorMaski(1, GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);

        setTexture(0, device.auxCopy, kNearestClamped);
        drawScreen(index);
    }

    void depthClut(u32 index)
    {
        const GsDraw &draw = gsDraws[index];
        bindTarget(draw.target);
        setPipeline(pipelineKey(draw.pipeline));
        setTexture(0, device.targets[draw.target].depth, kNearestClamped);
        setTexture(1, device.auxCopy, kNearestClamped);
        setTexture(2, draw.texture, kNearestClamped);
        setBlendConstant(draw.fix);
        drawScreen(index);
    }

    void drawScreen(u32 index)
    {
        uniforms_.bindParams(index);
        setScissor(gsDraws[index].scissor);
        gl.DrawArrays(GL_TRIANGLES, 0, 3);
    }

    void copyAlpha(const GsDraw &draw, const Area &area, GLuint copy)
    {
        blit(device.targets[draw.target].aux, area, copy, area, GL_NEAREST);
        // The blit has unbound the target; without this, a following draw to the same one would
        // skip its bind.
        target_ = -1;
    }

    void showMemoryPicture(const GsDraw &draw)
    {
        const GLuint picture = sMemoryPictures[draw.native - kDrawUploadFirst];
        if (!picture)
            return;
        bindTarget(draw.target); // clears a new one, of which the picture fills the colour only
        blit(picture, {0, 0, kMemoryPictureSide, kMemoryPictureSide}, device.targets[draw.target].colour,
             {0, 0, targetSide(), targetSide()}, GL_LINEAR);
        target_ = -1;
    }

    // Tells whether the small framebuffer will do. It has no depth attachment, so a draw that
    // tests or writes depth, or draws each pixel once, needs the full one. A scissor at x 100 with
    // width 156 just fits, as it ends at 256.
    static bool fitsCorner(const GsDraw &draw, u32 key)
    {
        const PipelineState state = Pipeline_State(key);
        const bool usesDepth = state.depthTest != kAlwaysPasses || state.writesDepth || state.drawsOnce;
        return !usesDepth && draw.scissor[0] + draw.scissor[2] <= kCornerSide &&
               draw.scissor[1] + draw.scissor[3] <= kCornerSide;
    }

    void bindTarget(i32 target, bool cornerOnly = false)
    {
        // A target without valid contents is bound whole, so that the clear reaches all of it and
        // its depth.
        cornerOnly = cornerOnly && gsTargets[target].valid;
        // The full framebuffer also serves a draw that needs only the corner, which saves a
        // switch. The other way round it has to be bound anew.
        if (target == target_ && (cornerOnly || !corner_))
            return;
        target_ = target;
        corner_ = cornerOnly;
        const Target &textures = device.targets[target];
        gl.BindFramebuffer(GL_FRAMEBUFFER, cornerOnly ? textures.corner : textures.framebuffer);
        gl.Viewport(0, 0, targetSide(), targetSide());
        if (!gsTargets[target].valid)
            clearTarget();
        gsTargets[target].valid = 1;
    }

    void clearTarget()
    {
        constexpr float kMagenta[4] = {1, 0, 1, 1}; // shows what no draw covers
        // Clears obey the scissor and the write masks, so both must be opened for the whole target
        // to be covered. The scissor rectangle itself does not change, and scissor_ stays true.
        gl.Disable(GL_SCISSOR_TEST);
        gl.ColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        gl.DepthMask(GL_TRUE);
        clearBuffers(Port_GetEnv("KLW_GPU_MAGENTA") ? kMagenta : kNothing, 0);
        gl.Enable(GL_SCISSOR_TEST);
        pipeline_ = kNoPipeline;
    }

    static void clearBuffers(const float (&colour)[4], float depth)
    {
        // Each attachment is cleared by itself because the second, the alpha bytes, goes to zero
        // even when the colour is magenta. The stencil is left alone.
        gl.ClearBufferfv(GL_COLOR, 0, colour);
        gl.ClearBufferfv(GL_COLOR, 1, kNothing);
        gl.ClearBufferfv(GL_DEPTH, 0, &depth);
    }

    static void clearStencil()
    {
        // The stencil is emptied across the whole target, not just inside the last draw's scissor.
        gl.Disable(GL_SCISSOR_TEST);
        gl.StencilMask(0xFF);
        gl.ClearStencil(0);
        gl.Clear(GL_STENCIL_BUFFER_BIT);
        gl.Enable(GL_SCISSOR_TEST);
    }

    void setPipeline(u32 key)
    {
        if (key != pipeline_)
            set_pipe(key);
        pipeline_ = key;
    }

    void setTexture(u32 unit, GsTexture texture, u32 sampler)
    {
        Unit &bound = units_[unit];
        if (bound.texture != texture) {
            gl.ActiveTexture(GL_TEXTURE0 + unit);
            gl.BindTexture(GL_TEXTURE_2D, static_cast<GLuint>(texture));
        }
        // Texture and sampler are compared separately, so a draw that changes only its filtering
        // binds no texture. The mask keeps the index within the 16 samplers.
        if (bound.sampler != sampler)
            gl.BindSampler(unit, device.samplers[sampler & 15]);
        bound = {texture, sampler};
    }

    void setBlendConstant(float value)
    {
        if (value != blendConstant_)
            gl.BlendColor(value, value, value, value);
        blendConstant_ = value;
    }

    void setScissor(const i32 (&scissor)[4])
    {
        if (std::equal(scissor, scissor + 4, scissor_))
            return;
        std::copy_n(scissor, 4, scissor_);
        // OpenGL refuses a negative size and would keep the old rectangle; zero lets nothing
        // through.
        gl.Scissor(scissor[0], scissor[1], std::max(scissor[2], 0), std::max(scissor[3], 0));
    }

    // The starting values are meant to match no real texture or sampler, so the first use of a
    // unit binds both.
    struct Unit {
        GsTexture texture = ~GsTexture{0};
        u32 sampler = ~0u;
    };

    FrameUniforms uniforms_;
    i32 target_ = -1;
    bool corner_ = false;        // only the target's corner is bound
    u32 pipeline_ = kNoPipeline; // its key
    // False agrees with run, which binds gsArray before the first draw.
    bool vu_ = false;
    // Plain draws use units 0 and 1; only depthClut needs the third.
    Unit units_[3];
    float blendConstant_ = -1;
    i32 scissor_[4] = {-1, -1, -1, -1};
};

} // namespace

void frame_end()
{
    GsGpu_TitlePoll();
    GsBackend_WindowEvents(true);
    traceDraws();

    uploadVertices();
    uploadMemoryPictures();
    // A new Replay for each frame starts without remembered bindings, so it does not rely on what
    // the uploads or the last present left bound.
    Replay().run();
    present();
    GsBackend_EmptyFrame();
}

} // namespace opengl
