/*
 * Turns the recorded frame into pictures on the screen. drawFrame fits the swap chain to the
 * window, uploads vertices, indices, constants and memory pictures, lets Replay go through gsDraws
 * in order, and presents the displayed target with the overlay on top. Replay remembers in a cache
 * what is bound and skips binding it again, so code that changes bindings behind its back must
 * reset the cache. Whether a target holds a picture is kept in gsTargets[].valid, and the first
 * use of one that doesn't either clears it or is skipped. The records are emptied at the end,
 * however far the drawing got.
 */
#include "core/environment.h"
#include "core/files/ppm.h"
#include "gs/backends/clear_draw.h"
#include "gs/backends/direct3d11/constants.h"
#include "gs/backends/direct3d11/device.h"
#include "gs/backends/frame_lists.h"
#include "gs/backends/picture.h"
#include "gs/backends/picture_file.h"
#include "gs/backends/pipeline_state.h"
#include "gs/backends/window_events.h"
#include "gs/chain.h"
#include "gs/draw/pipeline_key.h"
#include "gs/memory/memory.h"
#include "gs/window/video.h"
#include "ui/renderer.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstdlib>
#include <vector>

namespace direct3d11 {
namespace {

constexpr float kNothing[4] = {0, 0, 0, 0};

void scissor(i32 x, i32 y, i32 width, i32 height)
{
    // A negative size becomes an empty rectangle: x 10 with width -5 gives 10 to 10, and nothing
    // is drawn.
    const D3D11_RECT rect{x, y, x + std::max(width, 0), y + std::max(height, 0)};
    d3d->ctx->RSSetScissorRects(&rect);
}

void viewport(i32 x, i32 y, i32 width, i32 height)
{
    const D3D11_RECT rect{x, y, x + width, y + height};
    d3d->ctx->RSSetViewports(&rect);
}

// Fills all three slots, so none keeps a texture from an earlier draw. White stands in for a
// missing one because an unbound slot would read as 0, which turns a multiplied colour black.
void bindings(const Texture *texture, u32 sampler, const Texture *second = nullptr, const Texture *third = nullptr)
{
    const auto view = [](const Texture *bound) -> ID3D11ShaderResourceView * {
        return bound ? bound->srv : d3d->white->srv;
    };
    ID3D11ShaderResourceView *const views[] = {view(texture), view(second), view(third)};
    ID3D11SamplerState *const samplers[] = {d3d->samplers[sampler & 15], d3d->samplers[kNearestClamped],
                                            d3d->samplers[kNearestClamped]};
    d3d->ctx->PSSetShaderResources(3, views);
    d3d->ctx->PSSetSamplers(3, samplers);
}

// Everything for a program that computes each pixel of a texture or of the window. The caller draws the triangle.
void full_screen(ID3D11RenderTargetView *view, ID3D11PixelShader *program, ID3D11BlendState *blend, i32 width,
                 i32 height)
{
    unbind();
    d3d->ctx->OMSetRenderTargets(1, &view, nullptr);
    viewport(0, 0, width, height);
    scissor(0, 0, width, height);
    // No vertex data is read; the program has just the vertex number from which to place the
    // triangle's three corners.
    d3d->ctx->IASetInputLayout(nullptr);
    d3d->ctx->IASetPrimitiveTopology(D3D11_PRIMITIVE_TOPOLOGY_TRIANGLELIST);
    d3d->ctx->VSSetShader(d3d->fxVs);
    d3d->ctx->PSSetShader(program);
    d3d->ctx->OMSetDepthStencilState(d3d->noDepth, 0);
    d3d->ctx->OMSetBlendState(blend, 1);
}

void drawTriangle()
{
    d3d->ctx->Draw(3, 0);
}

// Overwrites pconstants and rebinds the pixel constants, so a draw that follows needs its own
// draw_constants call.
void passConstants(float x, float y, float z, float w)
{
    const float values[] = {x, y, z, w};
    upload(d3d->pconstants, values, sizeof(values));
    d3d->ctx->PSSetConstantBuffers(d3d->pconstants);
}

struct Size {
    i32 width, height;
};

// Scales the top-left part of a texture into a rectangle.
void blit(const Texture *texture, ID3D11RenderTargetView *view, Size target, const PictureRect &rect, float uScale,
          float vScale)
{
    full_screen(view, d3d->copyPs, d3d->replaceBlend, target.width, target.height);
    // Narrows what full_screen has set to the whole target, so these two calls must come after it.
    viewport(rect.x, rect.y, rect.width, rect.height);
    scissor(rect.x, rect.y, rect.width, rect.height);
    bindings(texture, kLinearClamped);
    passConstants(uScale, vScale, 0, 0);
    drawTriangle();
}

bool uploadGeometry()
{
    struct Array {
        GrowingBuffer &buffer;
        const void *data;
        u32 bytes;
        u32 maximum;
    };
    const Array arrays[] = {
        {d3d->vbuf, gsVerts, gsVertCount * u32{sizeof(GsDrawVertex)}, kMaxVerts * sizeof(GsDrawVertex)},
        {d3d->vuvbuf, gsVuVerts, gsVuVertCount * u32{sizeof(GsVuVertex)}, kMaxVuVerts * sizeof(GsVuVertex)},
        {d3d->ibuf, gsVuIdx, gsVuIdxCount * u32{sizeof(u32)}, kMaxVuIndices * sizeof(u32)},
    };
    // Stops at the first array that fails. An empty array is not uploaded, because its buffer may
    // never have been made.
    return std::all_of(std::begin(arrays), std::end(arrays), [](const Array &array) {
        return reserve_buffer(array.buffer, array.bytes, array.maximum) &&
               (array.bytes == 0 || upload(array.buffer.buffer, array.data, array.bytes));
    });
}

// Bit k of gGsFbUploads asks for picture k: a value of 2 refreshes just picture 1. The textures
// are made on first use and kept, and the draws from kDrawUploadFirst on read them.
void uploadMemoryPictures()
{
    for (u32 k = 0; k < kMemoryPictures; k++) {
        if (!(gGsFbUploads >> k & 1))
            continue;
        constexpr u32 kBytes = kMemoryPictureSide * kMemoryPictureSide * 4;
        if (!d3d->movies[k])
            d3d->movies[k] =
                make_texture(kMemoryPictureSide, kMemoryPictureSide, DXGI_FORMAT_R8G8B8A8_UNORM, false, false, 1);
        auto *pixels = static_cast<u32 *>(std::malloc(kBytes));
        if (!pixels)
            continue;
        // tex_upload takes over `pixels`, so there is no free here.
        MemoryPicture_Read(k, pixels);
        tex_upload(reinterpret_cast<GsTexture>(d3d->movies[k].get()), 0, kMemoryPictureSide, kMemoryPictureSide, 0,
                   pixels, kBytes);
    }
    gGsFbUploads = 0;
}

// Replays the draws, binding only what changes from one to the next.
class Replay {
public:
    void run()
    {
        for (u32 i = 0; i < gsDrawCount; i++)
            draw(i);
    }

private:
    // What the last ordinary draw has bound.
    struct Cache {
        // Starting values that match no draw, so that after a reset the next ordinary draw binds
        // everything again.
        i32 target = -1;
        bool withDepth = false;
        i32 pipeline = -1;
        i32 vuProgram = -1;
        u32 block = ~0u;
        u32 sampler = ~0u;
        GsTexture texture = ~GsTexture{0};
        float blendConstant = -1;
        i32 scissor[4] = {-1, -1, -1, -1};
    };

    void draw(u32 index)
    {
        const GsDraw &draw = gsDraws[index];
        if (draw.target < 0 || draw.target >= gsTargetCount)
            return;
        const Target &target = d3d->targets[draw.target];
        // A target may lack textures, for instance when memory ran out; its draws are then left
        // out.
        if (!target.colour || !target.aux || !target.depth)
            return;

        // Passes that work on an existing picture are skipped while the target has none. Plain
        // draws may start one, as bindTarget clears the target first, and so may the uploads,
        // which replace its colour.
        if (draw.native == kDrawPlain || (draw.native == kDrawDepthClut && gsTargets[draw.target].valid)) {
            ordinary(index, draw, target);
        } else if (draw.native >= kDrawUploadFirst || gsTargets[draw.target].valid) {
            pass(index, draw, target);
            // The pass has bound its own target, programs and textures.
            cache_ = {};
        }
    }

    static void pass(u32 index, const GsDraw &draw, const Target &target)
    {
        switch (draw.native) {
        case kDrawOutline:
            outline(index, draw, target);
            break;
        case kDrawAuxCopy:
            copy_texture(target.aux, d3d->auxCopy);
            break;
        case kDrawAlphaCopy:
            copy_texture(target.aux, d3d->dateCopy);
            break;
        case kDrawGrade:
            look(index, draw, target);
            break;
        case kDrawUploadFirst:
        case kDrawUploadSecond:
            // The first upload kind reads movies[0]. Without a texture the draw does nothing, and
            // the target keeps its state.
            if (const TexturePtr &movie = d3d->movies[draw.native - kDrawUploadFirst]) {
                const i32 side = targetSide();
                if (!gsTargets[draw.target].valid)
                    clear(draw.target, 0); // the picture fills the colour only
                blit(movie.get(), target.colour->rtv, {side, side}, {0, 0, side, side}, 1, 1);
            }
            break;
        }
    }

    static void scissorOf(const GsDraw &draw)
    {
        scissor(draw.scissor[0], draw.scissor[1], draw.scissor[2], draw.scissor[3]);
    }

    static void outline(u32 index, const GsDraw &draw, const Target &target)
    {
        full_screen(target.colour->rtv, d3d->outlinePs, d3d->outlineBlend, targetSide(), targetSide());
        // Reads the copy that the latest kDrawAuxCopy draw made, so that draw has to come before
        // this one.
        bindings(d3d->auxCopy.get(), kNearestClamped);
        draw_constants(draw, index);
        // After full_screen, which opens the scissor to the whole target.
        scissorOf(draw);
        drawTriangle();
    }

    static void look(u32 index, const GsDraw &draw, const Target &target)
    {
        const i32 side = targetSide();
        if (!d3d->gradeCopy) {
            const auto size = static_cast<u32>(side);
            // bit_width gives the full chain of levels: a side of 1024 has 11, from 1024 down to
            // 1.
            d3d->gradeCopy = make_texture(size, size, DXGI_FORMAT_R8G8B8A8_UNORM, true, false, std::bit_width(size));
        }
        if (!d3d->gradeCopy)
            return;
        // The pass writes the same colour that it reads, which Direct3D doesn't allow on one
        // texture, hence the copy. Its smaller levels are out of date after the copy and are made
        // again before average() or the pass samples them.
        copy_texture(target.colour, d3d->gradeCopy);
        d3d->ctx->GenerateMips(d3d->gradeCopy->srv);
        if (draw.texMode > 0)
            average();

        full_screen(target.colour->rtv, d3d->gradePs, d3d->replaceBlend, side, side);
        scissorOf(draw);
        bindings(d3d->gradeCopy.get(), kTrilinearClamped, target.depth.get(), d3d->balance.get());
        draw_constants(draw, index);
        drawTriangle();
    }

    // The picture's mean colour, followed slowly so that a cut does not flash.
    static void average()
    {
        constexpr float kShareOfNew = 0.06F;
        full_screen(d3d->balance->rtv, d3d->avgPs, d3d->averageBlend, 1, 1);
        // Replaces the factor of 1 set by full_screen. The first time, the balance texture holds
        // nothing to mix with, so the new colour is taken whole. Later each pass keeps 0.94 of the
        // old one, about half of it after 11 passes.
        d3d->ctx->OMSetBlendState(d3d->averageBlend, d3d->balanceFresh ? 1 : kShareOfNew);
        // With 11 levels this gives 8, and level 8 of a 1024 texture is 4 x 4 pixels. Short chains
        // stop at 0.
        passConstants(static_cast<float>(std::max(d3d->gradeCopy->levels - 3, 0)), 0.5F, 0.4375F, 0);
        bindings(d3d->gradeCopy.get(), kTrilinearClamped);
        drawTriangle();
        d3d->balanceFresh = false;
    }

    void ordinary(u32 index, const GsDraw &draw, const Target &target)
    {
        const u32 key = d3d->pipes[draw.pipeline].key;
        if (!Pipeline_CanDraw(key, draw))
            return;
        const auto *texture = reinterpret_cast<const Texture *>(draw.texture);
        // The draw samples the target it draws into, so it reads a copy taken just before. The
        // reset makes sure that target and texture are bound anew after the copy.
        if (texture && texture == target.colour.get()) {
            copy_texture(target.colour, d3d->feedback);
            texture = d3d->feedback.get();
            cache_ = {};
        }
        // Needs no bound target, and also marks the target as valid, which spares the clear in
        // bindTarget.
        if (float depth = 0; clear_draw(&draw, key, &depth)) {
            clear(draw.target, depth);
            cache_ = {};
            return;
        }

        // The depth-CLUT draw samples the depth texture, so that can't be bound for testing at the
        // same time.
        bindTarget(draw.target, draw.native == kDrawPlain);
        if (key & kKeyAlphaVariant && !continuesStencilRun(index))
            d3d->ctx->ClearDepthStencilView(target.depth->dsv, D3D11_CLEAR_STENCIL, 0, 0);
        setPipeline(draw, key);
        draw_constants(draw, index);
        // The block number alone isn't enough: a draw with kFromGs notes its block in the cache
        // without binding it. If a vector-unit draw with the same number follows, the changed
        // program still gets the block bound.
        if (draw.vuProgram != kFromGs && (draw.block != cache_.block || draw.vuProgram != cache_.vuProgram))
            Constants_OfBlock(draw.block);
        if (draw.native == kDrawDepthClut) {
            bindings(target.depth.get(), kNearestClamped, d3d->auxCopy.get(), texture);
            d3d->ctx->IASetInputLayout(nullptr);
            d3d->ctx->VSSetShader(d3d->fxVs);
            d3d->ctx->PSSetShader(d3d->tablePs);
            d3d->ctx->IASetPrimitiveTopology(D3D11_PRIMITIVE_TOPOLOGY_TRIANGLELIST);
            drawTriangle();
            // The layout, both programs, the topology and the textures no longer match what an
            // ordinary draw expects.
            cache_ = {};
            return;
        }

        if (draw.texture != cache_.texture || draw.sampler != cache_.sampler)
            bindings(texture, draw.sampler, d3d->dateCopy.get());
        if (draw.vuProgram != cache_.vuProgram)
            setVertexProgram(draw.vuProgram);
        // `first` counts in gsVuIdx for vector-unit draws and in gsVerts for the others.
        if (draw.vuProgram != kFromGs)
            d3d->ctx->DrawIndexed(draw.count, draw.first);
        else
            d3d->ctx->Draw(draw.count, draw.first);
        // Noted after the comparisons above have seen the old values. The target, scissor and
        // blend constant are noted where they are bound.
        cache_.texture = draw.texture;
        cache_.sampler = draw.sampler;
        cache_.pipeline = draw.pipeline;
        cache_.vuProgram = draw.vuProgram;
        cache_.block = draw.block;
    }

    static void clear(i32 index, float depth)
    {
        const Target &target = d3d->targets[index];
        // Clearing a view ignores scissor and viewport, so it covers the whole target.
        d3d->ctx->ClearRenderTargetView(target.colour->rtv, kNothing);
        d3d->ctx->ClearRenderTargetView(target.aux->rtv, kNothing);
        d3d->ctx->ClearDepthStencilView(target.depth->dsv, D3D11_CLEAR_DEPTH | D3D11_CLEAR_STENCIL, depth, 0);
        gsTargets[index].valid = 1;
    }

    void bindTarget(i32 index, bool withDepth)
    {
        if (index == cache_.target && withDepth == cache_.withDepth)
            return;
        const Target &target = d3d->targets[index];
        // The new target may still be bound as a texture from an earlier draw. As this drops the
        // textures too, the cache starts afresh below.
        unbind();
        ID3D11RenderTargetView *const views[] = {target.colour->rtv, target.aux->rtv};
        d3d->ctx->OMSetRenderTargets(2, views, withDepth ? target.depth->dsv.get() : nullptr);
        viewport(0, 0, targetSide(), targetSide());
        if (!gsTargets[index].valid)
            clear(index, 0);
        cache_ = {};
        cache_.target = index;
        cache_.withDepth = withDepth;
    }

    // Shadows made of many parts darken each pixel once: a run of such draws shares one stencil.
    static bool continuesStencilRun(u32 index)
    {
        if (index == 0)
            return false;
        // Looks at the record before, whether or not it was drawn. If draws 4, 5 and 6 are such
        // draws on one target and 3 is not, just 4 clears the stencil.
        const GsDraw &last = gsDraws[index - 1];
        return last.native == kDrawPlain && last.target == gsDraws[index].target &&
               d3d->pipes[last.pipeline].key & kKeyAlphaVariant;
    }

    void setPipeline(const GsDraw &draw, u32 key)
    {
        const Pipe &pipe = d3d->pipes[draw.pipeline];
        const bool changed = draw.pipeline != cache_.pipeline;
        if (changed) {
            constexpr D3D11_PRIMITIVE_TOPOLOGY kTopologies[] = {D3D11_PRIMITIVE_TOPOLOGY_TRIANGLELIST,
                                                                D3D11_PRIMITIVE_TOPOLOGY_LINELIST,
                                                                D3D11_PRIMITIVE_TOPOLOGY_POINTLIST};
            const PipelineState state = Pipeline_State(key);
            d3d->ctx->OMSetDepthStencilState(pipe.depth, 0);
            d3d->ctx->PSSetShader(d3d->ps[state.fragments]);
            d3d->ctx->IASetPrimitiveTopology(kTopologies[state.primitive]);
        }
        // The blend constant is set together with the blend state, so a change of either needs
        // this call.
        if (changed || draw.fix != cache_.blendConstant)
            d3d->ctx->OMSetBlendState(pipe.blend, draw.fix);
        cache_.blendConstant = draw.fix;
        if (!std::equal(draw.scissor, draw.scissor + 4, cache_.scissor))
            scissorOf(draw);
        std::copy_n(draw.scissor, 4, cache_.scissor);
    }

    // Called just when the program changes, which suffices for the buffers as well: they can be
    // replaced in uploadGeometry, before the replay, and each frame's Replay starts with an empty
    // cache.
    static void setVertexProgram(i32 program)
    {
        const bool vu = program != kFromGs;
        d3d->ctx->IASetInputLayout(vu ? d3d->vuLayout : d3d->gsLayout);
        if (vu) {
            d3d->ctx->IASetVertexBuffers(d3d->vuvbuf.buffer, sizeof(GsVuVertex));
            d3d->ctx->IASetIndexBuffer(d3d->ibuf.buffer);
        } else {
            d3d->ctx->IASetVertexBuffers(d3d->vbuf.buffer, sizeof(GsDrawVertex));
        }
        d3d->ctx->VSSetShader(d3d->vs[program]);
    }

    Cache cache_;
};

void writePicture(ID3D11Texture2D *image, const std::string &path, i32 width, i32 height, bool scaled)
{
    std::vector<u8> pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height) * 4);
    // When the read fails no file is written.
    if (read_texture(image, pixels.data(), width, height, scaled))
        Ppm_Write(path, width, height, pixels.data());
}

void showInWindow(const Texture *picture)
{
    unbind();
    constexpr float kBlack[] = {0, 0, 0, 1};
    d3d->ctx->ClearRenderTargetView(d3d->back, kBlack);
    // 0.5 and 0.4375 stand in the ratio of 512 to 448, the size of the picture in the top-left
    // part of its target. Without a picture the window stays black under the overlay.
    if (picture)
        blit(picture, d3d->back, {d3d->swapW, d3d->swapH}, GsBackend_PlacePicture(d3d->swapW, d3d->swapH), 0.5F,
             0.4375F);
    // The overlay comes also without a picture: a player who chose a resolution that the card has no memory for needs
    // the way back.
    ID3D11RenderTargetView *const back = d3d->back;
    d3d->ctx->OMSetRenderTargets(1, &back, nullptr);
    viewport(0, 0, d3d->swapW, d3d->swapH);
    Ui_DrawD3D11();
}

void presentWindow()
{
    const bool vsync = Video_WaitsForScreen();
    // Direct3D accepts the tearing flag only without waiting for the screen, and only on a swap
    // chain made for it.
    const HRESULT hr = d3d->swap->Present(vsync, !vsync && d3d->tearing ? DXGI_PRESENT_ALLOW_TEARING : 0);
    if (hr != DXGI_STATUS_OCCLUDED)
        checked(hr, "hr");
    else if (!Port_GetEnv("KLX_RENDER_TEST"))
        SDL_Delay(10);
}

void present()
{
    const i32 shown = GsBackend_DisplayedTarget();
    const Texture *picture = shown >= 0 ? d3d->targets[shown].colour.get() : nullptr;
    const u32 frame = gGsFrame;
    if (picture && PictureFile_ShotDue(frame) && PictureFile_InRange(frame))
        writePicture(picture->image, PictureFile_Path("gpu", frame), kPictureWidth, kPictureHeight, true);
    showInWindow(picture);
    // Taken after the overlay is drawn, so it shows in the file, and before Present, after which
    // the back buffer's contents can't be relied on.
    if (const char *path = PictureFile_WindowShotDue(frame))
        writePicture(d3d->backImage, path, d3d->swapW, d3d->swapH, false);
    unbind();
    presentWindow();
    if (Port_GetEnv("KLW_GS_VERBOSE") && frame % 60 == 0)
        std::fprintf(stderr, "klw: D3D11 frame=%u draws=%u errors=%u\n", frame, gsDrawCount, errorCount());
}

void drawFrame()
{
    GsGpu_TitlePoll();
    GsBackend_WindowEvents(false);

    int width = 0;
    int height = 0;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    // A minimised window can report a size of 0, for which there is nothing to draw.
    if (width <= 0 || height <= 0)
        return;
    if ((width != d3d->swapW || height != d3d->swapH) && !swap_resize(width, height))
        return;
    if (!uploadGeometry() || !uploadConstants())
        return;
    // Before the replay, whose upload draws read these textures.
    uploadMemoryPictures();
    Replay().run();
    present();
}

} // namespace

void frame()
{
    // drawFrame may return early; the records are emptied all the same, or the next frame's would
    // be added to them.
    drawFrame();
    GsBackend_EmptyFrame();
}

} // namespace direct3d11
