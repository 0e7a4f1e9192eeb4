/*
 * Carries out Direct3D-like drawing calls with OpenGL. Many settings go to OpenGL at once;
 * shaders, viewport, scissor, vertex buffer and index buffer are only noted, because their effect
 * depends on one another or on whether the target is the window. Draw and DrawIndexed bring over
 * what has changed before they draw. Clears and copies bind other frame buffers and override masks
 * or the scissor test where needed, then restore what drawing expects. OpenGL counts the window's
 * rows from the bottom, so areas in it and pixels read from it are turned over.
 */
#include "platform/graphics/direct3d11_objects.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr GLuint kVertexConstants = 0; // as OpenGl_Link binds the blocks
constexpr GLuint kPixelConstants = 1;

const GlTexture &textureOf(const ID3D11RenderTargetView *view)
{
    return *static_cast<const GlRenderTargetView *>(view)->texture;
}

// Mirrors part of OpenGL's state and never asks the driver for it, so other code that draws with
// the same OpenGL context must put back what it changes. Layouts and shaders are kept as plain
// pointers and must live for as long as they are set; the vertex and index buffers are held with
// references.
class Context final : public ID3D11DeviceContext {
public:
    explicit Context(Programs *programs) : programs_(programs)
    {
        gl.GenFramebuffers(kFramebuffers, framebuffers_);
        gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffers_[kClearingDepth]);
        // This frame buffer gets only depth and stencil. OpenGL 3.3 calls a frame buffer
        // incomplete when its draw or read buffer names an empty attachment, so both are set to
        // none.
        constexpr GLenum kNoColour = GL_NONE;
        gl.DrawBuffers(1, &kNoColour);
        gl.ReadBuffer(kNoColour);
        gl.BindFramebuffer(GL_FRAMEBUFFER, 0);
        gl.GenVertexArrays(1, &noInput_);
        // Rows are packed without gaps; the usual alignment of 4 would expect 4 bytes for a row of
        // 3 one-byte pixels.
        gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
        gl.PixelStorei(GL_UNPACK_ALIGNMENT, 1);
        gl.Enable(GL_DEPTH_CLAMP);
        gl.Enable(GL_SCISSOR_TEST);
    }
    ~Context() override
    {
        gl.DeleteFramebuffers(kFramebuffers, framebuffers_);
        gl.DeleteVertexArrays(1, &noInput_);
    }

    HRESULT Map(ID3D11Texture2D *texture, D3D11_MAPPED_SUBRESOURCE *mapped) override
    {
        const auto *staging = static_cast<GlTexture *>(texture);
        *mapped = {staging->pixels.get(), staging->desc.Width * glFormat(staging->desc.Format).bytes};
        return S_OK;
    }

    HRESULT Map(ID3D11Buffer *buffer, D3D11_MAPPED_SUBRESOURCE *mapped) override
    {
        const auto *target = static_cast<GlBuffer *>(buffer);
        gl.BindBuffer(GL_COPY_WRITE_BUFFER, target->name);
        // Invalidating lets the driver hand out new storage and not wait for draws that still read
        // the old. Nothing of the old content can be counted on, so the caller must write all that
        // later draws read.
        mapped->pData =
            gl.MapBufferRange(GL_COPY_WRITE_BUFFER, 0, target->size, GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_BUFFER_BIT);
        mapped->RowPitch = target->size;
        return mapped->pData ? S_OK : E_OUTOFMEMORY;
    }

    void Unmap(ID3D11Buffer *buffer) override
    {
        gl.BindBuffer(GL_COPY_WRITE_BUFFER, static_cast<GlBuffer *>(buffer)->name);
        gl.UnmapBuffer(GL_COPY_WRITE_BUFFER);
    }

    void UpdateSubresource(ID3D11Texture2D *texture, u32 level, const void *data) override
    {
        const auto *target = static_cast<GlTexture *>(texture);
        const GlFormat &format = glFormat(target->desc.Format);
        const u32 width = std::max(target->desc.Width >> level, 1u);
        const u32 height = std::max(target->desc.Height >> level, 1u);
        // The unit is chosen first; otherwise the bind would replace the texture on whichever unit
        // was last active.
        gl.ActiveTexture(kTransferUnit);
        gl.BindTexture(GL_TEXTURE_2D, target->name);
        // Compressed data is counted in blocks of 4 by 4, rounded up: 10 by 6 pixels at 8 bytes a
        // block are 3 * 2 * 8 = 48 bytes. A level of 1 by 1 still takes a whole block.
        if (format.blocks)
            gl.CompressedTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, width, height, format.internal,
                                       (width + 3) / 4 * ((height + 3) / 4) * format.bytes, data);
        else
            gl.TexSubImage2D(GL_TEXTURE_2D, level, 0, 0, width, height, format.format, format.type, data);
    }

    void CopySubresourceRegion(ID3D11Texture2D *to, ID3D11Texture2D *from) override
    {
        const auto *source = static_cast<GlTexture *>(from);
        const auto *target = static_cast<GlTexture *>(to);
        attach(GL_READ_FRAMEBUFFER, kReading, *source);
        // A target with pixels is a staging texture and is read into memory, which waits until the
        // source has been drawn. Other targets are filled by the driver without passing through
        // memory of the program.
        if (target->pixels) {
            readPixels(*source, target->pixels.get());
        } else {
            attach(GL_DRAW_FRAMEBUFFER, kWriting, *target);
            const auto width = static_cast<GLint>(source->desc.Width);
            const auto height = static_cast<GLint>(source->desc.Height);
            gl.Disable(GL_SCISSOR_TEST);
            gl.BlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
            gl.Enable(GL_SCISSOR_TEST);
        }
        gl.BindFramebuffer(GL_FRAMEBUFFER, drawnInto_);
    }

    void GenerateMips(ID3D11ShaderResourceView *view) override
    {
        gl.ActiveTexture(kTransferUnit);
        gl.BindTexture(GL_TEXTURE_2D, static_cast<GlShaderResourceView *>(view)->texture->name);
        gl.GenerateMipmap(GL_TEXTURE_2D);
    }

    void IASetInputLayout(ID3D11InputLayout *layout) override
    {
        layout_ = static_cast<GlInputLayout *>(layout);
        // The core profile refuses to draw without a vertex array, so an empty one stands in when
        // there is no layout.
        gl.BindVertexArray(layout_ ? layout_->vertexArray : noInput_);
    }
    void IASetVertexBuffers(ID3D11Buffer *buffer, u32 stride) override
    {
        vertices_ = Held(static_cast<GlBuffer *>(buffer));
        stride_ = stride;
    }
    void IASetIndexBuffer(ID3D11Buffer *buffer) override { indices_ = Held(static_cast<GlBuffer *>(buffer)); }

    void IASetPrimitiveTopology(D3D11_PRIMITIVE_TOPOLOGY topology) override
    {
        constexpr GLenum kModes[] = {GL_TRIANGLES, GL_LINES, GL_POINTS};
        mode_ = kModes[topology];
    }

    void VSSetShader(ID3D11VertexShader *shader) override
    {
        vertexShader_ = static_cast<GlVertexShader *>(shader);
        programChanged_ = true;
    }
    void PSSetShader(ID3D11PixelShader *shader) override
    {
        pixelShader_ = static_cast<GlPixelShader *>(shader);
        programChanged_ = true;
    }

    void VSSetConstantBuffers(ID3D11Buffer *buffer) override { setConstants(kVertexConstants, buffer); }
    void PSSetConstantBuffers(ID3D11Buffer *buffer) override { setConstants(kPixelConstants, buffer); }
    void VSSetConstantBuffers1(ID3D11Buffer *buffer, u32 first, u32 count) override
    {
        setConstantRange(kVertexConstants, buffer, first, count);
    }
    void PSSetConstantBuffers1(ID3D11Buffer *buffer, u32 first, u32 count) override
    {
        setConstantRange(kPixelConstants, buffer, first, count);
    }

    void PSSetShaderResources(u32 count, ID3D11ShaderResourceView *const *views) override
    {
        for (u32 i = 0; i < count; i++) {
            gl.ActiveTexture(GL_TEXTURE0 + i);
            gl.BindTexture(GL_TEXTURE_2D, views[i] ? static_cast<GlShaderResourceView *>(views[i])->texture->name : 0);
        }
    }
    void PSSetSamplers(u32 count, ID3D11SamplerState *const *samplers) override
    {
        for (u32 i = 0; i < count; i++)
            gl.BindSampler(i, static_cast<GlSampler *>(samplers[i])->name);
    }

    void RSSetViewports(const D3D11_RECT *area) override
    {
        viewport_ = *area;
        areaChanged_ = true;
    }
    void RSSetScissorRects(const D3D11_RECT *area) override
    {
        scissor_ = *area;
        areaChanged_ = true;
    }

    void OMSetRenderTargets(u32 count, ID3D11RenderTargetView *const *views, ID3D11DepthStencilView *depth) override
    {
        // Nothing is drawn until there are targets again, so the last ones may stay where they are.
        if (count == 0)
            return;
        const GlTexture &first = textureOf(views[0]);
        const bool window = first.name == kWindow;
        // Going from window to textures or back changes the shader variant and the way rows are
        // counted, so prepare must send both again.
        if (window != (windowHeight_ != 0))
            programChanged_ = areaChanged_ = true;
        windowHeight_ = window ? static_cast<i32>(first.desc.Height) : 0;
        drawnInto_ = window ? 0 : framebuffers_[kDrawing];
        gl.BindFramebuffer(GL_FRAMEBUFFER, drawnInto_);
        if (window)
            return;

        constexpr GLenum kBuffers[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
        // Name 0 detaches, so a depth texture or second target left from an earlier call can't
        // take part in this one.
        const GLuint depthName = depth ? static_cast<GlDepthStencilView *>(depth)->texture->name : 0;
        const GLuint second = count > 1 ? textureOf(views[1]).name : 0;
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, kBuffers[0], GL_TEXTURE_2D, first.name, 0);
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, kBuffers[1], GL_TEXTURE_2D, second, 0);
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depthName, 0);
        gl.DrawBuffers(static_cast<GLsizei>(count), kBuffers);
    }

    void OMSetBlendState(ID3D11BlendState *state, float factor) override
    {
        constexpr GLenum kFactors[] = {
            GL_ZERO,           GL_ONE,
            GL_SRC_ALPHA,      GL_ONE_MINUS_SRC_ALPHA,
            GL_DST_ALPHA,      GL_ONE_MINUS_DST_ALPHA,
            GL_CONSTANT_COLOR, GL_ONE_MINUS_CONSTANT_COLOR,
            GL_DST_COLOR,
        };
        constexpr GLenum kOperations[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT};

        const D3D11_BLEND_DESC &desc = static_cast<GlBlendState *>(state)->desc;
        (desc.BlendEnable ? gl.Enablei : gl.Disablei)(GL_BLEND, 0);
        // Colour takes the factors asked for. Alpha is source * 1 + target * 0, so it stays the
        // source's whatever the colour does.
        gl.BlendFuncSeparate(kFactors[desc.SrcBlend], kFactors[desc.DestBlend], GL_ONE, GL_ZERO);
        gl.BlendEquationSeparate(kOperations[desc.BlendOp], GL_FUNC_ADD);
        gl.BlendColor(factor, factor, factor, factor);
        std::copy_n(desc.RenderTargetWriteMask, 2, writeMasks_);
        applyWriteMasks();
    }

    void OMSetDepthStencilState(ID3D11DepthStencilState *state, u32 stencilReference) override
    {
        constexpr GLenum kFunctions[] = {GL_NEVER, GL_ALWAYS, GL_GEQUAL, GL_GREATER};

        const D3D11_DEPTH_STENCIL_DESC &desc = static_cast<GlDepthStencilState *>(state)->desc;
        (desc.DepthEnable ? gl.Enable : gl.Disable)(GL_DEPTH_TEST);
        gl.DepthFunc(kFunctions[desc.DepthFunc]);
        depthWrite_ = desc.DepthWrite;
        gl.DepthMask(depthWrite_);
        (desc.StencilEnable ? gl.Enable : gl.Disable)(GL_STENCIL_TEST);
        gl.StencilFunc(GL_EQUAL, static_cast<GLint>(stencilReference), 0xFF);
        // Only a pixel that passes both the stencil and the depth test adds 1. With the stencil
        // cleared to 0 and a reference of 0, a second layer over the same pixel finds 1 and is
        // left out. The count stops at 255.
        gl.StencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    }

    void ClearRenderTargetView(ID3D11RenderTargetView *view, const float colour[4]) override
    {
        attach(GL_FRAMEBUFFER, kWriting, textureOf(view));
        // Clears in OpenGL obey the scissor and the write masks, while those of Direct3D ignore
        // both, so both are opened here and restored afterwards.
        gl.Disable(GL_SCISSOR_TEST);
        gl.ColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
        gl.ClearBufferfv(GL_COLOR, 0, colour);
        applyWriteMasks();
        gl.Enable(GL_SCISSOR_TEST);
        gl.BindFramebuffer(GL_FRAMEBUFFER, drawnInto_);
    }

    void ClearDepthStencilView(ID3D11DepthStencilView *view, u32 what, float depth, u8 stencil) override
    {
        const GLuint name = static_cast<GlDepthStencilView *>(view)->texture->name;
        gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffers_[kClearingDepth]);
        gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, name, 0);
        gl.Disable(GL_SCISSOR_TEST);
        const GLint value = stencil;
        // With the depth mask off, the clear would leave depth as it was.
        gl.DepthMask(GL_TRUE);
        if (what == (D3D11_CLEAR_DEPTH | D3D11_CLEAR_STENCIL))
            gl.ClearBufferfi(GL_DEPTH_STENCIL, 0, depth, value); // faster than one beside the other
        else if (what == D3D11_CLEAR_DEPTH)
            gl.ClearBufferfv(GL_DEPTH, 0, &depth);
        else
            gl.ClearBufferiv(GL_STENCIL, 0, &value);
        gl.DepthMask(depthWrite_);
        gl.Enable(GL_SCISSOR_TEST);
        gl.BindFramebuffer(GL_FRAMEBUFFER, drawnInto_);
    }

    void Draw(u32 count, u32 first) override
    {
        prepare();
        gl.DrawArrays(mode_, static_cast<GLint>(first), static_cast<GLsizei>(count));
    }

    void DrawIndexed(u32 count, u32 first) override
    {
        prepare();
        // OpenGL stores the index buffer in the vertex array, so each layout remembers its own and
        // the bind is skipped when nothing has changed. A layout must be set here, even though
        // Draw can go without one.
        if (layout_->indices != indices_->serial) {
            layout_->indices = indices_->serial;
            gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_->name);
        }
        gl.DrawElements(mode_, static_cast<GLsizei>(count), GL_UNSIGNED_INT,
                        reinterpret_cast<const void *>(std::uintptr_t{first} * sizeof(u32)));
    }

private:
    // A frame buffer for each use keeps clears and copies from disturbing the attachments made for
    // drawing. The last name is the count.
    enum { kDrawing, kReading, kWriting, kClearingDepth, kFramebuffers };

    void attach(GLenum binding, i32 framebuffer, const GlTexture &texture)
    {
        gl.BindFramebuffer(binding, texture.name == kWindow ? 0 : framebuffers_[framebuffer]);
        if (texture.name != kWindow)
            gl.FramebufferTexture2D(binding, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0);
    }

    static void readPixels(const GlTexture &source, u8 *pixels)
    {
        const GlFormat &format = glFormat(source.desc.Format);
        const u32 pitch = source.desc.Width * format.bytes;
        gl.ReadPixels(0, 0, static_cast<GLsizei>(source.desc.Width), static_cast<GLsizei>(source.desc.Height),
                      format.format, format.type, pixels);
        if (source.name != kWindow)
            return;
        // The window's rows come bottom first, so they are swapped in pairs from the outside in.
        // Of 5 rows, 0 and 4, then 1 and 3 change places, and row 2 stays.
        for (u32 row = 0; row < source.desc.Height / 2; row++) {
            u8 *top = pixels + u64{row} * pitch;
            std::swap_ranges(top, top + pitch, pixels + u64{source.desc.Height - 1 - row} * pitch);
        }
    }

    static void setConstants(GLuint binding, ID3D11Buffer *buffer)
    {
        gl.BindBufferBase(GL_UNIFORM_BUFFER, binding, static_cast<GlBuffer *>(buffer)->name);
    }
    static void setConstantRange(GLuint binding, ID3D11Buffer *buffer, u32 first, u32 count)
    {
        // With first = 32 and count = 16, the range is 256 bytes from byte 512. OpenGL wants the
        // offset to be a multiple of the driver's GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT.
        constexpr u32 kConstant = 16;
        gl.BindBufferRange(GL_UNIFORM_BUFFER, binding, static_cast<GlBuffer *>(buffer)->name, first * kConstant,
                           count * kConstant);
    }

    void applyWriteMasks() const
    {
        for (GLuint target = 0; target < 2; target++) {
            const u8 mask = writeMasks_[target];
            gl.ColorMaski(target, mask & D3D11_COLOR_WRITE_ENABLE_RED, (mask & D3D11_COLOR_WRITE_ENABLE_GREEN) != 0,
                          (mask & D3D11_COLOR_WRITE_ENABLE_BLUE) != 0, (mask & D3D11_COLOR_WRITE_ENABLE_ALPHA) != 0);
        }
    }

    // What depends on more than one of the settings.
    void prepare()
    {
        // This waits for the draw because the program depends on both shaders and on the target.
        // Both shaders must be set by then.
        if (programChanged_)
            gl.UseProgram(programs_->find(vertexShader_, pixelShader_, windowHeight_ != 0));
        programChanged_ = false;
        if (areaChanged_) {
            apply(gl.Viewport, viewport_);
            apply(gl.Scissor, scissor_);
        }
        areaChanged_ = false;
        // A layout remembers the last buffer and stride described to it, so going back to it with
        // the same buffer costs no calls. Serials tell buffers apart even when OpenGL reuses a
        // name.
        if (layout_ && (layout_->vertices != vertices_->serial || layout_->stride != stride_))
            describeVertices();
    }

    void apply(decltype(gl.Scissor) function, const D3D11_RECT &area) const
    {
        // In a window 720 high, an area from 100 to 300 starts at y = 720 - 300 = 420, counted
        // from the bottom. For textures the top is used as it is.
        const i32 y = windowHeight_ ? windowHeight_ - area.bottom : area.top;
        function(area.left, y, area.right - area.left, area.bottom - area.top);
    }

    void describeVertices()
    {
        layout_->vertices = vertices_->serial;
        layout_->stride = stride_;
        // The attribute calls below record the buffer that is bound at that moment, so the bind
        // comes first.
        gl.BindBuffer(GL_ARRAY_BUFFER, vertices_->name);
        for (GLuint i = 0; i < layout_->elements.size(); i++) {
            const D3D11_INPUT_ELEMENT_DESC &element = layout_->elements[i];
            // Bytes are normalised, so 255 reaches the shader as 1.0. Any format but the two
            // tested here is read as four floats.
            const bool bytes = element.Format == DXGI_FORMAT_R8G8B8A8_UNORM;
            gl.VertexAttribPointer(i, element.Format == DXGI_FORMAT_R32G32B32_FLOAT ? 3 : 4,
                                   bytes ? GL_UNSIGNED_BYTE : GL_FLOAT, bytes, static_cast<GLsizei>(stride_),
                                   reinterpret_cast<const void *>(std::uintptr_t{element.AlignedByteOffset}));
        }
    }

    Programs *programs_;
    GLuint framebuffers_[kFramebuffers];
    GLuint noInput_; // for draws without vertices

    GlInputLayout *layout_ = nullptr;
    Held<GlBuffer> vertices_;
    u32 stride_ = 0;
    Held<GlBuffer> indices_;
    GLenum mode_ = GL_TRIANGLES;

    const GlVertexShader *vertexShader_ = nullptr;
    const GlPixelShader *pixelShader_ = nullptr;
    bool programChanged_ = true;

    // Both areas start empty, so nothing shows until viewport and scissor have been set.
    D3D11_RECT viewport_{};
    D3D11_RECT scissor_{};
    bool areaChanged_ = true;
    i32 windowHeight_ = 0; // 0 while textures are drawn into
    GLuint drawnInto_ = 0;

    u8 writeMasks_[2]{};
    bool depthWrite_ = false;
};

} // namespace

ID3D11DeviceContext *makeContext(Programs *programs)
{
    return new Context(programs);
}

u32 D3D11_OpenGlName(ID3D11ShaderResourceView *view)
{
    return static_cast<GlShaderResourceView *>(view)->texture->name;
}
