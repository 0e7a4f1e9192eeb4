/*
 * Starts the Direct3D 11 back end, fills its GsBackend table and holds the helpers that its other
 * parts share. init makes the Device that the global d3d points to, then init_impl fills it step
 * by step: window, device, swap chain, programs, fixed states, shared textures and at last the
 * overlay. A step that fails ends the sequence, and init then releases what exists. Calls to
 * Direct3D go through checked, which counts and reports failures, while reserve_buffer and upload
 * serve the data that changes from frame to frame.
 */
#include "gs/backends/direct3d11/device.h"

#include "core/pace.h"
#include "gs/backends/backend.h"
#include "gs/backends/shaders/shaders.h"
#include "gs/window/video.h"
#include "ui/renderer.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cfloat>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace direct3d11 {

Device *d3d;
SDL_Window *window;

namespace {

// Counts all failures, also those past the limit up to which checked prints them.
u32 sErrors;

// A texture's top-left part, scaled: where presenting and the pictures of GS memory need more than a copy.
constexpr char kCopyFragGlsl[] = R"(#version 450
layout(std140) uniform;
layout(location = 0) in vec2 uv;
layout(location = 0) out vec4 outColour;
layout(set = 2, binding = 0) uniform sampler2D tex;
layout(set = 3, binding = 0) uniform Params {
    vec4 scale; // of the coordinates
} params;

void main()
{
    // What lies beyond that part's last pixels isn't part of it.
    vec2 last = params.scale.xy - 0.5 / vec2(textureSize(tex, 0));
    outColour = texture(tex, min(uv * params.scale.xy, last));
}
)";

bool makePrograms()
{
    struct VertexProgram {
        const char *text;
        const char *name;
        const char *place;
        Held<ID3D11VertexShader> &shader;
    };
    struct PixelProgram {
        const char *text;
        const char *name;
        const char *place;
        Held<ID3D11PixelShader> &shader;
    };
    // The places in vs and ps matter: a draw's vuProgram indexes vs, and the `fragments` of its
    // pipeline state index ps. A program moved here without its users would be bound for the wrong
    // draws.
    const VertexProgram vertexPrograms[] = {
        {kGsVertGlsl, "GsVert", "vs[0]", d3d->vs[0]},   {kVu0VertGlsl, "Vu0Vert", "vs[1]", d3d->vs[1]},
        {kVu4VertGlsl, "Vu4Vert", "vs[2]", d3d->vs[2]}, {kVu6VertGlsl, "Vu6Vert", "vs[3]", d3d->vs[3]},
        {kFxVertGlsl, "FxVert", "fxVs", d3d->fxVs},
    };
    const PixelProgram pixelPrograms[] = {
        {kGsFragGlsl, "GsFrag", "ps[0]", d3d->ps[0]},
        {kGsnzFragGlsl, "GsnzFrag", "ps[1]", d3d->ps[1]},
        {kGswbFragGlsl, "GswbFrag", "ps[2]", d3d->ps[2]},
        {kOutlineFragGlsl, "OutlineFrag", "outlinePs", d3d->outlinePs},
        {kDclutFragGlsl, "DclutFrag", "tablePs", d3d->tablePs},
        {kGradeFragGlsl, "GradeFrag", "gradePs", d3d->gradePs},
        {kAvgFragGlsl, "AvgFrag", "avgPs", d3d->avgPs},
        {kCopyFragGlsl, "CopyFrag", "copyPs", d3d->copyPs},
    };
    char call[128];
    // Fills the one shared buffer, so the text is good until the next call. It is composed before
    // each creation, whether that fails or not.
    const auto describe = [&](const char *stage, const auto &program) {
        std::snprintf(call, sizeof(call), "dev->Create%sShader(k%sDxbc,sizeof(k%sDxbc),nullptr,&%s)", stage,
                      program.name, program.name, program.place);
        return call;
    };
    for (const VertexProgram &program : vertexPrograms)
        if (!checked(d3d->dev->CreateVertexShader(program.text, &program.shader), describe("Vertex", program)))
            return false;
    for (const PixelProgram &program : pixelPrograms)
        if (!checked(d3d->dev->CreatePixelShader(program.text, &program.shader), describe("Pixel", program)))
            return false;
    return true;
}

bool makeLayouts()
{
    constexpr D3D11_INPUT_ELEMENT_DESC g[] = {
        {DXGI_FORMAT_R32G32B32_FLOAT, offsetof(GsDrawVertex, x)},
        {DXGI_FORMAT_R8G8B8A8_UNORM, offsetof(GsDrawVertex, r)},
        {DXGI_FORMAT_R32G32B32_FLOAT, offsetof(GsDrawVertex, s)},
    };
    // Three vectors of four floats, 48 bytes in all; the one layout serves vs[1] to vs[3].
    constexpr D3D11_INPUT_ELEMENT_DESC v[] = {
        {DXGI_FORMAT_R32G32B32A32_FLOAT, 0},
        {DXGI_FORMAT_R32G32B32A32_FLOAT, 16},
        {DXGI_FORMAT_R32G32B32A32_FLOAT, 32},
    };
    return checked(d3d->dev->CreateInputLayout(g, 3, &d3d->gsLayout),
                   "dev->CreateInputLayout(g,3,kGsVertDxbc,sizeof(kGsVertDxbc),&gsLayout)") &&
           checked(d3d->dev->CreateInputLayout(v, 3, &d3d->vuLayout),
                   "dev->CreateInputLayout(v,3,kVu0VertDxbc,sizeof(kVu0VertDxbc),&vuLayout)");
}

bool makeSamplers()
{
    // The index is itself the set of sampler flags, so a draw's `sampler` picks its state without
    // a search. kSampleReplacement wins over kSampleBilinear and alone opens the smaller levels;
    // for the others a MaxLOD of 0 keeps sampling on level 0.
    for (u32 i = 0; i < std::size(d3d->samplers); i++) {
        const auto address = [=](u32 bit) {
            return i & bit ? D3D11_TEXTURE_ADDRESS_CLAMP : D3D11_TEXTURE_ADDRESS_WRAP;
        };
        const D3D11_SAMPLER_DESC desc{
            .Filter = i & kSampleReplacement ? D3D11_FILTER_MIN_MAG_MIP_LINEAR
                      : i & kSampleBilinear  ? D3D11_FILTER_MIN_MAG_LINEAR_MIP_POINT
                                             : D3D11_FILTER_MIN_MAG_MIP_POINT,
            .AddressU = address(kSampleClampU),
            .AddressV = address(kSampleClampV),
            .MaxLOD = i & kSampleReplacement ? FLT_MAX : 0,
        };
        if (!checked(d3d->dev->CreateSamplerState(&desc, &d3d->samplers[i]),
                     "dev->CreateSamplerState(&s,&samplers[i])"))
            return false;
    }
    return true;
}

bool makeFixedStates()
{
    constexpr D3D11_DEPTH_STENCIL_DESC kNoDepth{false, false, D3D11_COMPARISON_ALWAYS, false};
    // For full-screen passes: depth and stencil are neither tested nor written.
    constexpr D3D11_BLEND_DESC kOutline{
        true,
        D3D11_BLEND_ONE,
        D3D11_BLEND_ONE,
        D3D11_BLEND_OP_REV_SUBTRACT,
        {D3D11_COLOR_WRITE_ENABLE_RED | D3D11_COLOR_WRITE_ENABLE_GREEN | D3D11_COLOR_WRITE_ENABLE_BLUE, 0}};
    // New colour times the factor plus old colour times the rest: with a factor of 0.06, an old
    // 0.5 and a new 1.0 give 0.53. The factor comes with OMSetBlendState.
    constexpr D3D11_BLEND_DESC kAverage{true,
                                        D3D11_BLEND_BLEND_FACTOR,
                                        D3D11_BLEND_INV_BLEND_FACTOR,
                                        D3D11_BLEND_OP_ADD,
                                        {D3D11_COLOR_WRITE_ENABLE_ALL, 0}};
    constexpr u32 kReplaceKey = 0xF0000; // no blending, all channels written

    if (!checked(d3d->dev->CreateDepthStencilState(&kNoDepth, &d3d->noDepth),
                 "dev->CreateDepthStencilState(&z,&noDepth)"))
        return false;
    d3d->replaceBlend = blend_state(kReplaceKey);
    return checked(d3d->dev->CreateBlendState(&kOutline, &d3d->outlineBlend),
                   "dev->CreateBlendState(&b,&outlineBlend)") &&
           checked(d3d->dev->CreateBlendState(&kAverage, &d3d->averageBlend),
                   "dev->CreateBlendState(&b,&averageBlend)");
}

bool makeSharedTextures()
{
    // From malloc because tex_upload takes over the pixels, also when it refuses them; freeing
    // them here would free them twice.
    auto *pixel = static_cast<u8 *>(std::malloc(4));
    if (!pixel)
        return false;
    std::memset(pixel, 0xFF, 4);
    d3d->white = make_texture(1, 1, DXGI_FORMAT_R8G8B8A8_UNORM, false, false, 1);
    tex_upload(reinterpret_cast<GsTexture>(d3d->white.get()), 0, 1, 1, 0, pixel, 4);
    copies();
    d3d->balance = make_texture(1, 1, DXGI_FORMAT_R8G8B8A8_UNORM, true, false, 1);
    // gradeCopy and the movies are missing from this check because the frame code makes them when
    // they are first needed.
    return d3d->white && d3d->dateCopy && d3d->auxCopy && d3d->feedback && d3d->balance;
}

bool makeSwapChain()
{
    // The flag is refused where tearing is not supported, which is no error, so this first try
    // goes unreported. Present may allow tearing only on a swap chain made with the flag, hence
    // the note in d3d->tearing.
    HRESULT hr = d3d->dev->CreateSwapChain(DXGI_SWAP_CHAIN_FLAG_ALLOW_TEARING, &d3d->swap);
    d3d->tearing = hr >= 0;
    if (!d3d->tearing)
        hr = d3d->dev->CreateSwapChain(0, &d3d->swap);
    int width = 0;
    int height = 0;
    SDL_GetWindowSizeInPixels(window, &width, &height);
    return checked(hr, "hr") && swap_resize(width, height);
}

bool init_impl()
{
    window = GsDraw_WindowCreate(1);
    if (!window)
        return false;
    D3D_FEATURE_LEVEL level{};
    if (!checked(D3D11CreateDevice(window, &d3d->dev, &level, &d3d->ctx), "hr"))
        return false;
    // Zeroed first: if the query fails, the option reads as absent and constants are uploaded with
    // each draw.
    D3D11_FEATURE_DATA_D3D11_OPTIONS options{};
    d3d->dev->CheckFeatureSupport(&options);
    d3d->rangeConstants = options.ConstantBufferOffsetting;
    if (!makeSwapChain())
        return false;
    // The number of frames that may be queued ahead of the screen; 1 shortens the time from input
    // to picture.
    d3d->dev->SetMaximumFrameLatency(Port_LateInput() ? 1 : 2);

    // pconstants is needed with constant ranges too, since the passes without a draw record's
    // parameters fill it through passConstants.
    constexpr const char *kCreateBuffer = "dev->CreateBuffer(&d,nullptr,out)";
    if (!makePrograms() || !makeLayouts() ||
        !checked(d3d->dev->CreateBuffer(kBlockSize, &d3d->vconstants), kCreateBuffer) ||
        !checked(d3d->dev->CreateBuffer(kParamsSize, &d3d->pconstants), kCreateBuffer) || !makeSamplers() ||
        !makeFixedStates() || !makeSharedTextures())
        return false;
    if (!Ui_InitD3D11(window, d3d->dev, d3d->ctx, d3d->dev->GetAdapterName()))
        return false;
    std::fprintf(stderr, "klw: GPU renderer: direct3d11 native SM5, feature level %x, constant ranges %d, tearing %d\n",
                 level, d3d->rangeConstants, d3d->tearing);
    return true;
}

int init()
{
    // Set before init_impl runs, because the helpers it calls reach the device through d3d.
    d3d = new Device;
    if (init_impl())
        return 1;
    // The swap chain belongs to the window, so it is released before the window goes.
    delete d3d;
    d3d = nullptr;
    GsDraw_WindowDestroy();
    std::fprintf(stderr, "klw: native D3D11 initialization failed\n");
    return 0;
}

GsTexture handleOf(const TexturePtr &texture)
{
    // The Texture lives on the heap, so its address holds while the owning pointer is moved about,
    // but not once the texture is made anew. A missing texture gives 0, the handle for none.
    return reinterpret_cast<GsTexture>(texture.get());
}

GsTexture white_tex()
{
    return handleOf(d3d->white);
}

int slots()
{
    // No count of uploads is kept here; the answer is the same number at any time.
    return 0x100000;
}

GsTexture target_colour(int target)
{
    return handleOf(d3d->targets[target].colour);
}

GsTexture target_aux(int target)
{
    return handleOf(d3d->targets[target].aux);
}

GsTexture target_depth(int target)
{
    return handleOf(d3d->targets[target].depth);
}

} // namespace

bool checked(HRESULT result, const char *what)
{
    constexpr u32 kReported = 24;
    // Success codes other than 0 are positive or zero as well, so a status such as
    // DXGI_STATUS_OCCLUDED passes.
    if (result >= 0)
        return true;
    if (sErrors++ < kReported)
        std::fprintf(stderr, "klw: D3D11 %s failed: %08x\n", what, static_cast<u32>(result));
    return false;
}

u32 errorCount()
{
    return sErrors;
}

// Doubles the capacity from 65536 until it suffices, but not past the maximum: from an empty
// buffer, 150000 bytes lead over 131072 to 262144 if the maximum allows that. On failure the old
// buffer stays. Asking for 0 bytes succeeds even when there is no buffer.
bool reserve_buffer(GrowingBuffer &buffer, u32 needed, u32 maximum)
{
    constexpr u32 kFirstCapacity = 65536;
    if (needed <= buffer.capacity)
        return true;
    if (needed > maximum)
        return false;
    u32 capacity = std::max(buffer.capacity, kFirstCapacity);
    while (capacity < needed)
        capacity = std::min(capacity * 2, maximum);
    Held<ID3D11Buffer> next;
    if (!checked(d3d->dev->CreateBuffer(capacity, &next), "dev->CreateBuffer(&d,nullptr,&next)"))
        return false;
    // The old contents are not carried over, so callers write their data after reserving, not
    // before.
    buffer = {next, capacity};
    return true;
}

// The buffer must have been made with room for `length` bytes.
bool upload(ID3D11Buffer *buffer, const void *data, u32 length)
{
    D3D11_MAPPED_SUBRESOURCE mapped;
    if (!checked(d3d->ctx->Map(buffer, &mapped), "ctx->Map(b,0,D3D11_MAP_WRITE_DISCARD,0,&m)"))
        return false;
    std::memcpy(mapped.pData, data, length);
    d3d->ctx->Unmap(buffer);
    return true;
}

void unbind()
{
    // Three, as many slots as bindings() in frame.cpp fills.
    constexpr ID3D11ShaderResourceView *kNone[3] = {};
    d3d->ctx->PSSetShaderResources(3, kNone);
    d3d->ctx->OMSetRenderTargets(0, nullptr, nullptr);
}

bool swap_resize(i32 width, i32 height)
{
    // ResizeBuffers fails while anything still refers to the back buffer, so it is unbound and
    // both references are dropped first.
    unbind();
    d3d->back = {};
    d3d->backImage = {};
    if (!checked(d3d->swap->ResizeBuffers(static_cast<u32>(width), static_cast<u32>(height)),
                 "swap->ResizeBuffers(0,w,h,DXGI_FORMAT_UNKNOWN,swapFlags)") ||
        !checked(d3d->swap->GetBuffer(&d3d->backImage),
                 "swap->GetBuffer(0,__uuidof(ID3D11Texture2D),(void **)&backImage)") ||
        !checked(d3d->dev->CreateRenderTargetView(d3d->backImage, &d3d->back),
                 "dev->CreateRenderTargetView(backImage,nullptr,&back)"))
        return false;
    // Noted after all calls have succeeded: after a failure the noted size still differs from the
    // window's, and drawFrame tries again.
    d3d->swapW = width;
    d3d->swapH = height;
    return true;
}

} // namespace direct3d11

// Designated initialisers must keep the order in which GsBackend declares its members.
const GsBackend sDirect3D11Backend = {
    .name = "direct3d11",
    .init = direct3d11::init,
    .frame = direct3d11::frame,
    .scale_changed = direct3d11::scale_changed,
    .white_tex = direct3d11::white_tex,
    .tex_create = direct3d11::tex_create,
    .tex_upload = direct3d11::tex_upload,
    .tex_destroy = direct3d11::tex_destroy,
    .slots = direct3d11::slots,
    .target_ensure = direct3d11::target_ensure,
    .target_drop = direct3d11::target_drop,
    .target_colour = direct3d11::target_colour,
    .target_aux = direct3d11::target_aux,
    .target_depth = direct3d11::target_depth,
    .pipe_get = direct3d11::pipe_get,
    .read_target = direct3d11::read_target,
    .target_copy = direct3d11::target_copy,
};
