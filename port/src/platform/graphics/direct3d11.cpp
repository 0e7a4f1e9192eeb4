/*
 * Builds Direct3D-like objects out of OpenGL ones and reports OpenGL's errors as HRESULTs.
 * D3D11CreateDevice makes the OpenGL context, loads its functions, and then creates the device and
 * the drawing context, which share the device's Programs. Objects with OpenGL names delete them in
 * their destructors, so they must go while the OpenGL context still exists. Programs links shaders
 * in pairs: making a pixel shader starts the linking, and drawing looks the pairs up later. The
 * swap chain shows the window's picture and limits how many frames wait in the driver.
 */
#include "platform/graphics/direct3d11.h"

#include "platform/graphics/direct3d11_objects.h"

#include <SDL3/SDL_video.h>

#include <algorithm>
#include <cstdlib>
#include <deque>

namespace {

// Indexed by DXGI_FORMAT, so rows follow the order of that enum. The byte count is for one pixel,
// or for one block of 4 by 4 pixels where the last field is true. The two float formats for
// vertices have no row and must not be looked up.
constexpr GlFormat kFormats[] = {
    {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4, false},
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1, false},
    {GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, GL_RGBA, GL_UNSIGNED_BYTE, 8, true},
    {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, GL_RGBA, GL_UNSIGNED_BYTE, 16, true},
    {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, GL_RGBA, GL_UNSIGNED_BYTE, 16, true},
    {GL_DEPTH32F_STENCIL8, GL_DEPTH_STENCIL, GL_FLOAT_32_UNSIGNED_INT_24_8_REV, 8, false},
};

// What the driver has said since errors were last asked for.
HRESULT result()
{
    HRESULT worst = S_OK;
    // OpenGL keeps errors until they are read, so the loop runs until none is left. Callers also
    // use this before their work, dropping the answer, so that older errors aren't blamed on the
    // new object.
    for (GLenum error = gl.GetError(); error != GL_NO_ERROR; error = gl.GetError())
        worst = error == GL_OUT_OF_MEMORY ? E_OUTOFMEMORY : E_INVALIDARG;
    return worst;
}

// Gives a new object to the caller unless its making has failed.
template <class Interface>
HRESULT handOver(HRESULT made, Interface *object, Interface **out)
{
    // Failures are negative. A failed object loses its only reference here and is deleted, and the
    // caller's pointer stays untouched.
    if (made < 0)
        object->Release();
    else
        *out = object;
    return made;
}

// Presents the window's own frame buffer. It needs the OpenGL context, even in its destructor, and
// reads the frame limit out of the device through a pointer, so it must be released before the
// device.
class SwapChain final : public IDXGISwapChain {
public:
    SwapChain(SDL_Window *window, const u32 *latency, bool mayTear)
        : window_(window), latency_(latency), mayTear_(mayTear)
    {
    }
    ~SwapChain() override
    {
        for (GLsync frame : underWay_)
            gl.DeleteSync(frame);
    }

    // Only notes the size. GetBuffer describes the back buffer by it, so this comes first; until
    // then the size is 0 by 0.
    HRESULT ResizeBuffers(u32 width, u32 height) override
    {
        desc_.Width = width;
        desc_.Height = height;
        return S_OK;
    }

    HRESULT GetBuffer(ID3D11Texture2D **texture) override
    {
        *texture = new GlTexture(desc_, kWindow);
        return S_OK;
    }

    HRESULT Present(u32 syncInterval, u32 flags) override
    {
        if (flags & DXGI_PRESENT_ALLOW_TEARING && (!mayTear_ || syncInterval > 0))
            return E_INVALIDARG;
        // A driver without a choice shows pictures at its own pace.
        if (syncInterval != interval_)
            SDL_GL_SetSwapInterval(static_cast<int>(syncInterval));
        interval_ = syncInterval;
        if (!SDL_GL_SwapWindow(window_))
            return E_FAIL;

        // Each fence marks the end of one frame's commands. With a limit of 3, the fourth frame
        // makes the queue 4 long, so the oldest is waited for and 3 remain. A wait that runs out
        // of time drops its fence all the same, so the loop ends.
        underWay_.push_back(gl.FenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
        while (underWay_.size() > *latency_) {
            // The flush bit sends the commands off first; a fence that was never sent would not be
            // reached.
            gl.ClientWaitSync(underWay_.front(), GL_SYNC_FLUSH_COMMANDS_BIT, kLongestWait);
            gl.DeleteSync(underWay_.front());
            underWay_.pop_front();
        }
        constexpr SDL_WindowFlags kUnseen = SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED | SDL_WINDOW_OCCLUDED;
        return SDL_GetWindowFlags(window_) & kUnseen ? DXGI_STATUS_OCCLUDED : S_OK;
    }

private:
    static constexpr u64 kLongestWait = 1'000'000'000; // ns; a driver that hangs must not hang the game's window

    SDL_Window *window_;
    const u32 *latency_;
    bool mayTear_;
    u32 interval_ = ~0u;
    D3D11_TEXTURE2D_DESC desc_{0, 0, 1, DXGI_FORMAT_R8G8B8A8_UNORM, D3D11_USAGE_DEFAULT};
    std::deque<GLsync> underWay_; // frames that the driver has not finished
};

class Device final : public ID3D11Device {
public:
    Device(SDL_Window *window, SDL_GLContext context) : window_(window), context_(context) {}
    ~Device() override { SDL_GL_DestroyContext(context_); }

    void CheckFeatureSupport(D3D11_FEATURE_DATA_D3D11_OPTIONS *options) override
    {
        options->ConstantBufferOffsetting = !std::getenv("KLX_GL_LEGACY_UNIFORMS");
    }

    const char *GetAdapterName() override { return reinterpret_cast<const char *>(gl.GetString(GL_RENDERER)); }
    void SetMaximumFrameLatency(u32 frames) override { latency_ = frames; }

    HRESULT CreateSwapChain(u32 flags, IDXGISwapChain **swapChain) override
    {
        const bool mayTear = flags & DXGI_SWAP_CHAIN_FLAG_ALLOW_TEARING;
        if (mayTear && !SDL_GL_SetSwapInterval(0))
            return E_INVALIDARG;
        *swapChain = new SwapChain(window_, &latency_, mayTear);
        return S_OK;
    }

    HRESULT CreateTexture2D(const D3D11_TEXTURE2D_DESC *desc, ID3D11Texture2D **texture) override
    {
        auto *made = new GlTexture(*desc, 0);
        if (desc->Usage == D3D11_USAGE_STAGING) {
            made->pixels.reset(new (std::nothrow) u8[u64{desc->Width} * desc->Height * glFormat(desc->Format).bytes]);
            return handOver<ID3D11Texture2D>(made->pixels ? S_OK : E_OUTOFMEMORY, made, texture);
        }

        result();
        gl.GenTextures(1, &made->name);
        gl.ActiveTexture(kTransferUnit);
        gl.BindTexture(GL_TEXTURE_2D, made->name);
        // Without this limit OpenGL would expect levels down to 1 by 1, and a texture with fewer
        // would be incomplete for mipmap filters. MipLevels must be at least 1.
        gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, static_cast<GLint>(desc->MipLevels) - 1);
        const GlFormat &format = glFormat(desc->Format);
        // Each side halves per level and stops at 1: 256 by 64 gives 2 by 1 at level 7, where 64
        // >> 7 is 0.
        for (u32 level = 0; level < desc->MipLevels; level++)
            gl.TexImage2D(GL_TEXTURE_2D, static_cast<GLint>(level), static_cast<GLint>(format.internal),
                          static_cast<GLsizei>(std::max(desc->Width >> level, 1u)),
                          static_cast<GLsizei>(std::max(desc->Height >> level, 1u)), 0, format.format, format.type,
                          nullptr);
        return handOver<ID3D11Texture2D>(result(), made, texture);
    }

    HRESULT CreateShaderResourceView(ID3D11Texture2D *texture, ID3D11ShaderResourceView **view) override
    {
        *view = new GlShaderResourceView(texture);
        return S_OK;
    }
    HRESULT CreateRenderTargetView(ID3D11Texture2D *texture, ID3D11RenderTargetView **view) override
    {
        *view = new GlRenderTargetView(texture);
        return S_OK;
    }
    HRESULT CreateDepthStencilView(ID3D11Texture2D *texture, ID3D11DepthStencilView **view) override
    {
        *view = new GlDepthStencilView(texture);
        return S_OK;
    }

    HRESULT CreateBuffer(u32 byteWidth, ID3D11Buffer **buffer) override
    {
        result();
        auto *made = new GlBuffer;
        made->size = byteWidth;
        // OpenGL may give a deleted buffer's name to a new one. Serials count up from 1 instead,
        // and the drawing context compares them to see whether a buffer has changed.
        made->serial = ++buffers_;
        gl.GenBuffers(1, &made->name);
        gl.BindBuffer(GL_COPY_WRITE_BUFFER, made->name);
        gl.BufferData(GL_COPY_WRITE_BUFFER, byteWidth, nullptr, GL_STREAM_DRAW);
        return handOver<ID3D11Buffer>(result(), made, buffer);
    }

    HRESULT CreateBlendState(const D3D11_BLEND_DESC *desc, ID3D11BlendState **state) override
    {
        *state = new GlBlendState(*desc);
        return S_OK;
    }
    HRESULT CreateDepthStencilState(const D3D11_DEPTH_STENCIL_DESC *desc, ID3D11DepthStencilState **state) override
    {
        *state = new GlDepthStencilState(*desc);
        return S_OK;
    }

    HRESULT CreateSamplerState(const D3D11_SAMPLER_DESC *desc, ID3D11SamplerState **state) override
    {
        constexpr GLint kMinify[] = {GL_NEAREST_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_LINEAR};
        constexpr GLint kMagnify[] = {GL_NEAREST, GL_LINEAR, GL_LINEAR};
        constexpr GLint kAddress[] = {GL_REPEAT, GL_CLAMP_TO_EDGE};

        auto *made = new GlSampler;
        gl.GenSamplers(1, &made->name);
        gl.SamplerParameteri(made->name, GL_TEXTURE_MIN_FILTER, kMinify[desc->Filter]);
        gl.SamplerParameteri(made->name, GL_TEXTURE_MAG_FILTER, kMagnify[desc->Filter]);
        gl.SamplerParameteri(made->name, GL_TEXTURE_WRAP_S, kAddress[desc->AddressU]);
        gl.SamplerParameteri(made->name, GL_TEXTURE_WRAP_T, kAddress[desc->AddressV]);
        gl.SamplerParameterf(made->name, GL_TEXTURE_MAX_LOD, desc->MaxLOD);
        *state = made;
        return S_OK;
    }

    HRESULT CreateVertexShader(const char *program, ID3D11VertexShader **shader) override
    {
        auto *made = new GlVertexShader;
        made->text = program;
        made->name = OpenGl_Compile(GL_VERTEX_SHADER, translate(program, GlslStage::kVertex), "vertex program");
        if (made->name)
            programs.add(made);
        return handOver<ID3D11VertexShader>(made->name ? S_OK : E_INVALIDARG, made, shader);
    }
    HRESULT CreatePixelShader(const char *program, ID3D11PixelShader **shader) override
    {
        auto *made = new GlPixelShader;
        made->text = program;
        made->name = OpenGl_Compile(GL_FRAGMENT_SHADER, translate(program, GlslStage::kFragment), "pixel program");
        // Adding links the shader with the fitting vertex shaders at once, so a pair that won't
        // link fails here and not at a draw.
        return handOver<ID3D11PixelShader>(made->name ? programs.add(made) : E_INVALIDARG, made, shader);
    }

    HRESULT CreateInputLayout(const D3D11_INPUT_ELEMENT_DESC *elements, u32 count, ID3D11InputLayout **layout) override
    {
        auto *made = new GlInputLayout;
        made->elements.assign(elements, elements + count);
        gl.GenVertexArrays(1, &made->vertexArray);
        gl.BindVertexArray(made->vertexArray);
        // Attributes are switched on here, but where they lie in a buffer is told at a draw, once
        // buffer and stride are known.
        for (u32 i = 0; i < count; i++)
            gl.EnableVertexAttribArray(i);
        *layout = made;
        return S_OK;
    }

    Programs programs;

private:
    SDL_Window *window_;
    SDL_GLContext context_;
    u32 latency_ = 3;
    u32 buffers_ = 0;
};

// The declarations of what goes from vertex to pixel programs, as they are in the texts.
std::vector<std::string_view> varyings(std::string_view text, std::string_view direction)
{
    std::vector<std::string_view> found;
    for (std::size_t at = text.find("layout(location"); at != text.npos; at = text.find("layout(location", at + 1)) {
        // Skips the bracket and the one space after it, so the texts must be spaced that way. From
        // "layout(location = 0) out vec2 uv;" and the direction "out " comes "vec2 uv".
        const std::string_view declaration = text.substr(text.find(')', at) + 2);
        if (declaration.starts_with(direction))
            found.push_back(declaration.substr(direction.size(), declaration.find(';') - direction.size()));
    }
    return found;
}

bool fits(const GlVertexShader *vertex, const GlPixelShader *pixel)
{
    // Type, name and order must all agree; the location numbers are not compared.
    return varyings(vertex->text, "out ") == varyings(pixel->text, "in ");
}

} // namespace

const GlFormat &glFormat(DXGI_FORMAT format)
{
    return kFormats[format];
}

GlTexture::~GlTexture()
{
    gl.DeleteTextures(1, &name);
}

GlBuffer::~GlBuffer()
{
    gl.DeleteBuffers(1, &name);
}

GlSampler::~GlSampler()
{
    gl.DeleteSamplers(1, &name);
}

GlInputLayout::~GlInputLayout()
{
    gl.DeleteVertexArrays(1, &vertexArray);
}

void Programs::add(const GlVertexShader *shader)
{
    vertexShaders_.push_back(shader);
}

HRESULT Programs::add(const GlPixelShader *shader)
{
    // Pairs are linked here for drawing into textures only. The window's variant, or a pair whose
    // vertex shader came after this pixel shader, is linked by find at first use.
    for (const GlVertexShader *vertex : vertexShaders_)
        if (fits(vertex, shader) && !link(vertex, shader, false))
            return E_INVALIDARG;
    return S_OK;
}

GLuint Programs::find(const GlVertexShader *vertex, const GlPixelShader *pixel, bool forWindow)
{
    for (const Program &program : programs_)
        if (program.vertex == vertex && program.pixel == pixel && program.forWindow == forWindow)
            return program.name;
    return link(vertex, pixel, forWindow);
}

GLuint Programs::link(const GlVertexShader *vertex, const GlPixelShader *pixel, bool forWindow)
{
    GLuint shader = vertex->name;
    if (forWindow)
        shader =
            OpenGl_Compile(GL_VERTEX_SHADER, translate(vertex->text, GlslStage::kVertexForWindow), "window program");
    const GLuint program = OpenGl_Link(shader, pixel->name, pixel->text, "program");
    // The linked program has its own code, so the shader compiled for the window can go. The one
    // in vertex->name stays, as other pairs use it.
    if (forWindow)
        gl.DeleteShader(shader);
    // A failed link is kept as well, with the name 0, so find doesn't try it again at every draw.
    programs_.push_back({vertex, pixel, forWindow, program});
    return program;
}

HRESULT D3D11CreateDevice(SDL_Window *window, ID3D11Device **device, D3D_FEATURE_LEVEL *level,
                          ID3D11DeviceContext **context)
{
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    const SDL_GLContext made = SDL_GL_CreateContext(window);
    if (!made)
        return E_FAIL;
    // A true result means failure. The functions in gl can be called only after this, and
    // makeContext already calls them.
    if (OpenGl_Load()) {
        SDL_GL_DestroyContext(made);
        return E_FAIL;
    }
    OpenGl_ClipControl();

    auto *opened = new Device(window, made);
    *device = opened;
    *context = makeContext(&opened->programs);
    *level = D3D_FEATURE_LEVEL_11_1;
    return S_OK;
}
