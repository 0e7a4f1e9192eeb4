// What the parts of the Direct3D 11 back end share.
#pragma once

#include "gs/backends/memory_picture.h"
#include "gs/draw/records.h"
#include "platform/graphics/direct3d11.h"

#include <memory>

struct SDL_Window;

namespace direct3d11 {

// Indices of `samplers`.
constexpr u32 kNearestClamped = 6;
constexpr u32 kLinearClamped = 7;
constexpr u32 kTrilinearClamped = 15;

// Sizes in bytes of the parts of the constant buffers, one for each draw and for each block of gsVuUni.
constexpr u32 kParamsSize = 768;
constexpr u32 kBlockSize = 512;

// A texture with its views. Its address is the handle that the graphics emulation knows.
struct Texture {
    Held<ID3D11Texture2D> image;
    Held<ID3D11ShaderResourceView> srv;
    Held<ID3D11RenderTargetView> rtv; // null unless it is drawn into
    Held<ID3D11DepthStencilView> dsv;
    i32 levels = 1;
};
using TexturePtr = std::unique_ptr<Texture>;

struct Target {
    TexturePtr colour;
    TexturePtr aux; // the alpha byte as the GS stores it
    TexturePtr depth;
};

struct Pipe {
    u32 key;
    Held<ID3D11BlendState> blend;
    Held<ID3D11DepthStencilState> depth;
};

// A buffer that grows with the frames and keeps its size.
struct GrowingBuffer {
    Held<ID3D11Buffer> buffer;
    u32 capacity = 0;
};

constexpr i32 kMaxPipes = 1024;

// Members are released from the last to the first, so the device goes after all that it made.
struct Device {
    Held<ID3D11Device> dev;
    Held<ID3D11DeviceContext> ctx;
    Held<IDXGISwapChain> swap;
    Held<ID3D11Texture2D> backImage;
    Held<ID3D11RenderTargetView> back;
    i32 swapW = 0;
    i32 swapH = 0;
    bool tearing = false;
    bool rangeConstants = false;

    Held<ID3D11VertexShader> vs[4];
    Held<ID3D11VertexShader> fxVs;
    Held<ID3D11PixelShader> ps[3];
    Held<ID3D11PixelShader> outlinePs;
    Held<ID3D11PixelShader> tablePs;
    Held<ID3D11PixelShader> gradePs;
    Held<ID3D11PixelShader> avgPs;
    Held<ID3D11PixelShader> copyPs;
    Held<ID3D11InputLayout> gsLayout;
    Held<ID3D11InputLayout> vuLayout;
    Held<ID3D11DepthStencilState> noDepth;
    Held<ID3D11SamplerState> samplers[16];
    Held<ID3D11BlendState> replaceBlend;
    Held<ID3D11BlendState> outlineBlend;
    Held<ID3D11BlendState> averageBlend;
    Pipe pipes[kMaxPipes];
    i32 pipeCount = 0;

    Held<ID3D11Buffer> vconstants;
    Held<ID3D11Buffer> pconstants;
    GrowingBuffer vbuf;
    GrowingBuffer vuvbuf;
    GrowingBuffer ibuf;
    GrowingBuffer uniformRing;
    GrowingBuffer paramRing;

    Target targets[kMaxTargets];
    TexturePtr white;
    TexturePtr dateCopy; // alpha bytes of a target, for the destination alpha test
    TexturePtr auxCopy;  // the same for the outline and depth-CLUT passes
    TexturePtr feedback; // colour of a target for a draw that samples it
    TexturePtr gradeCopy;
    TexturePtr balance;
    TexturePtr movies[kMemoryPictures];
    bool balanceFresh = true;
};
// Null while the back end does not run.
extern Device *d3d;
extern SDL_Window *window;

// Counts and reports a failed call; 1 when it succeeded.
bool checked(HRESULT result, const char *what);
u32 errorCount();

// Makes room for `needed` bytes; 0 when that is more than the maximum, or than there is.
bool reserve_buffer(GrowingBuffer &buffer, u32 needed, u32 maximum);
bool upload(ID3D11Buffer *buffer, const void *data, u32 length);

// Lets go of all textures, so that any of them can be read, copied or drawn into next.
void unbind();
bool swap_resize(i32 width, i32 height);

// pipelines.cpp
Held<ID3D11BlendState> blend_state(u32 key);
i32 pipe_get(u32 key);

// textures.cpp
i32 targetSide();
TexturePtr make_texture(u32 width, u32 height, DXGI_FORMAT format, bool renderTarget, bool depth, u32 levels);
i32 read_texture(ID3D11Texture2D *image, u8 *out, i32 width, i32 height, bool scaled);
void copy_texture(const TexturePtr &from, const TexturePtr &to);
void copies();
GsTexture tex_create(u32 width, u32 height, i32 kind, i32 levels);
i32 tex_upload(GsTexture handle, i32 level, u32 width, u32 height, i32 kind, const void *pixels, u32 length);
void tex_destroy(GsTexture handle);
void target_ensure(i32 target);
void target_drop(i32 target);
i32 read_target(i32 target, u8 *out);
void target_copy(i32 from, i32 to);
void scale_changed();

// frame.cpp
void frame();

} // namespace direct3d11
