// The part of Direct3D 11 that its renderer uses, over OpenGL 3.3, for systems that have no Direct3D.
//
// Methods take only what the renderer varies. Everything belongs to the thread that made the device. The back buffer
// is the window's own frame buffer.
#pragma once

#include "platform/types.h"

#include <utility>

struct SDL_Window;

using HRESULT = i32;
constexpr HRESULT S_OK = 0;
constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
constexpr HRESULT E_OUTOFMEMORY = static_cast<HRESULT>(0x8007000E);
constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);
constexpr HRESULT DXGI_STATUS_OCCLUDED = 0x087A0001;

class IUnknown {
public:
    IUnknown() = default;
    IUnknown(const IUnknown &) = delete;
    IUnknown &operator=(const IUnknown &) = delete;

    void AddRef() { references_++; }
    void Release()
    {
        if (--references_ == 0)
            delete this;
    }

protected:
    virtual ~IUnknown() = default;

private:
    i32 references_ = 1;
};

// Holds one reference. Its address is where a method puts a new object.
template <class T>
class Held {
public:
    Held() = default;
    explicit Held(T *object) : object_(object)
    {
        if (object_)
            object_->AddRef();
    }
    Held(const Held &other) : Held(other.object_) {}
    Held(Held &&other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    Held &operator=(Held other) noexcept
    {
        std::swap(object_, other.object_);
        return *this;
    }
    ~Held()
    {
        if (object_)
            object_->Release();
    }

    T **operator&()
    {
        *this = Held();
        return &object_;
    }
    T *get() const { return object_; }
    T *operator->() const { return object_; }
    operator T *() const { return object_; }

private:
    T *object_ = nullptr;
};

enum D3D_FEATURE_LEVEL { D3D_FEATURE_LEVEL_11_0 = 0xB000, D3D_FEATURE_LEVEL_11_1 = 0xB100 };

enum DXGI_FORMAT {
    DXGI_FORMAT_R8G8B8A8_UNORM,
    DXGI_FORMAT_R8_UNORM,
    DXGI_FORMAT_BC1_UNORM,
    DXGI_FORMAT_BC2_UNORM,
    DXGI_FORMAT_BC3_UNORM,
    DXGI_FORMAT_R32G8X24_TYPELESS, // depth and stencil
    DXGI_FORMAT_R32G32B32_FLOAT,
    DXGI_FORMAT_R32G32B32A32_FLOAT,
};

enum D3D11_USAGE {
    D3D11_USAGE_DEFAULT,
    D3D11_USAGE_STAGING, // a copy in memory, for reading
};

struct D3D11_TEXTURE2D_DESC {
    u32 Width;
    u32 Height;
    u32 MipLevels;
    DXGI_FORMAT Format;
    D3D11_USAGE Usage;
};

class ID3D11Texture2D : public IUnknown {
public:
    virtual void GetDesc(D3D11_TEXTURE2D_DESC *desc) = 0;
};
class ID3D11Buffer : public IUnknown {}; // dynamic: written whole through Map, and bound as anything
class ID3D11ShaderResourceView : public IUnknown {};
class ID3D11RenderTargetView : public IUnknown {};
class ID3D11DepthStencilView : public IUnknown {};
class ID3D11BlendState : public IUnknown {};
class ID3D11DepthStencilState : public IUnknown {};
class ID3D11SamplerState : public IUnknown {};
class ID3D11InputLayout : public IUnknown {};
class ID3D11VertexShader : public IUnknown {};
class ID3D11PixelShader : public IUnknown {};

struct D3D11_MAPPED_SUBRESOURCE {
    void *pData;
    u32 RowPitch;
};

enum D3D11_BLEND {
    D3D11_BLEND_ZERO,
    D3D11_BLEND_ONE,
    D3D11_BLEND_SRC_ALPHA,
    D3D11_BLEND_INV_SRC_ALPHA,
    D3D11_BLEND_DEST_ALPHA,
    D3D11_BLEND_INV_DEST_ALPHA,
    D3D11_BLEND_BLEND_FACTOR,
    D3D11_BLEND_INV_BLEND_FACTOR,
    D3D11_BLEND_DEST_COLOR,
};

enum D3D11_BLEND_OP { D3D11_BLEND_OP_ADD, D3D11_BLEND_OP_SUBTRACT, D3D11_BLEND_OP_REV_SUBTRACT };

constexpr u8 D3D11_COLOR_WRITE_ENABLE_RED = 1;
constexpr u8 D3D11_COLOR_WRITE_ENABLE_GREEN = 2;
constexpr u8 D3D11_COLOR_WRITE_ENABLE_BLUE = 4;
constexpr u8 D3D11_COLOR_WRITE_ENABLE_ALPHA = 8;
constexpr u8 D3D11_COLOR_WRITE_ENABLE_ALL = 15;

// The first target blends; alpha is always that of the source.
struct D3D11_BLEND_DESC {
    bool BlendEnable;
    D3D11_BLEND SrcBlend;
    D3D11_BLEND DestBlend;
    D3D11_BLEND_OP BlendOp;
    u8 RenderTargetWriteMask[2];
};

enum D3D11_COMPARISON_FUNC {
    D3D11_COMPARISON_NEVER,
    D3D11_COMPARISON_ALWAYS,
    D3D11_COMPARISON_GREATER_EQUAL,
    D3D11_COMPARISON_GREATER,
};

struct D3D11_DEPTH_STENCIL_DESC {
    bool DepthEnable;
    bool DepthWrite;
    D3D11_COMPARISON_FUNC DepthFunc;
    bool StencilEnable; // draws where the stencil equals the reference, and adds 1 there
};

enum D3D11_FILTER {
    D3D11_FILTER_MIN_MAG_MIP_POINT,
    D3D11_FILTER_MIN_MAG_LINEAR_MIP_POINT,
    D3D11_FILTER_MIN_MAG_MIP_LINEAR,
};

enum D3D11_TEXTURE_ADDRESS_MODE { D3D11_TEXTURE_ADDRESS_WRAP, D3D11_TEXTURE_ADDRESS_CLAMP };

struct D3D11_SAMPLER_DESC {
    D3D11_FILTER Filter;
    D3D11_TEXTURE_ADDRESS_MODE AddressU;
    D3D11_TEXTURE_ADDRESS_MODE AddressV;
    float MaxLOD;
};

struct D3D11_INPUT_ELEMENT_DESC {
    DXGI_FORMAT Format;
    u32 AlignedByteOffset;
};

enum D3D11_PRIMITIVE_TOPOLOGY {
    D3D11_PRIMITIVE_TOPOLOGY_TRIANGLELIST,
    D3D11_PRIMITIVE_TOPOLOGY_LINELIST,
    D3D11_PRIMITIVE_TOPOLOGY_POINTLIST,
};

struct D3D11_RECT {
    i32 left, top, right, bottom;
};

constexpr u32 D3D11_CLEAR_DEPTH = 1;
constexpr u32 D3D11_CLEAR_STENCIL = 2;

struct D3D11_FEATURE_DATA_D3D11_OPTIONS {
    bool ConstantBufferOffsetting;
};

// Presenting without vertical sync, in the middle of a picture.
constexpr u32 DXGI_SWAP_CHAIN_FLAG_ALLOW_TEARING = 1;
constexpr u32 DXGI_PRESENT_ALLOW_TEARING = 1;

class IDXGISwapChain : public IUnknown {
public:
    virtual HRESULT ResizeBuffers(u32 width, u32 height) = 0;
    virtual HRESULT GetBuffer(ID3D11Texture2D **texture) = 0;
    virtual HRESULT Present(u32 syncInterval, u32 flags) = 0;
};

class ID3D11Device : public IUnknown {
public:
    virtual void CheckFeatureSupport(D3D11_FEATURE_DATA_D3D11_OPTIONS *options) = 0;
    virtual const char *GetAdapterName() = 0;
    virtual void SetMaximumFrameLatency(u32 frames) = 0;
    virtual HRESULT CreateSwapChain(u32 flags, IDXGISwapChain **swapChain) = 0;

    virtual HRESULT CreateTexture2D(const D3D11_TEXTURE2D_DESC *desc, ID3D11Texture2D **texture) = 0;
    virtual HRESULT CreateShaderResourceView(ID3D11Texture2D *texture, ID3D11ShaderResourceView **view) = 0;
    virtual HRESULT CreateRenderTargetView(ID3D11Texture2D *texture, ID3D11RenderTargetView **view) = 0;
    virtual HRESULT CreateDepthStencilView(ID3D11Texture2D *texture, ID3D11DepthStencilView **view) = 0;
    virtual HRESULT CreateBuffer(u32 byteWidth, ID3D11Buffer **buffer) = 0;

    virtual HRESULT CreateBlendState(const D3D11_BLEND_DESC *desc, ID3D11BlendState **state) = 0;
    virtual HRESULT CreateDepthStencilState(const D3D11_DEPTH_STENCIL_DESC *desc, ID3D11DepthStencilState **state) = 0;
    virtual HRESULT CreateSamplerState(const D3D11_SAMPLER_DESC *desc, ID3D11SamplerState **state) = 0;

    // Programs are GLSL 4.50 texts that outlive the device. A pixel program is joined with every vertex program made
    // before it whose outputs it takes, so that nothing is compiled while the game runs.
    virtual HRESULT CreateVertexShader(const char *program, ID3D11VertexShader **shader) = 0;
    virtual HRESULT CreatePixelShader(const char *program, ID3D11PixelShader **shader) = 0;
    virtual HRESULT CreateInputLayout(const D3D11_INPUT_ELEMENT_DESC *elements, u32 count,
                                      ID3D11InputLayout **layout) = 0;
};

class ID3D11DeviceContext : public IUnknown {
public:
    // Textures: only staging ones. Buffers: what was drawn before keeps the old content.
    virtual HRESULT Map(ID3D11Texture2D *texture, D3D11_MAPPED_SUBRESOURCE *mapped) = 0;
    virtual HRESULT Map(ID3D11Buffer *buffer, D3D11_MAPPED_SUBRESOURCE *mapped) = 0;
    virtual void Unmap(ID3D11Buffer *buffer) = 0;
    virtual void UpdateSubresource(ID3D11Texture2D *texture, u32 level, const void *data) = 0;
    virtual void CopySubresourceRegion(ID3D11Texture2D *to, ID3D11Texture2D *from) = 0; // the first level, whole
    virtual void GenerateMips(ID3D11ShaderResourceView *view) = 0;

    virtual void IASetInputLayout(ID3D11InputLayout *layout) = 0;
    virtual void IASetVertexBuffers(ID3D11Buffer *buffer, u32 stride) = 0;
    virtual void IASetIndexBuffer(ID3D11Buffer *buffer) = 0; // of 32-bit indices
    virtual void IASetPrimitiveTopology(D3D11_PRIMITIVE_TOPOLOGY topology) = 0;

    // Ranges of constant buffers are counted in 16 bytes.
    virtual void VSSetShader(ID3D11VertexShader *shader) = 0;
    virtual void VSSetConstantBuffers(ID3D11Buffer *buffer) = 0;
    virtual void VSSetConstantBuffers1(ID3D11Buffer *buffer, u32 first, u32 count) = 0;
    virtual void PSSetShader(ID3D11PixelShader *shader) = 0;
    virtual void PSSetConstantBuffers(ID3D11Buffer *buffer) = 0;
    virtual void PSSetConstantBuffers1(ID3D11Buffer *buffer, u32 first, u32 count) = 0;
    virtual void PSSetShaderResources(u32 count, ID3D11ShaderResourceView *const *views) = 0;
    virtual void PSSetSamplers(u32 count, ID3D11SamplerState *const *samplers) = 0;

    virtual void RSSetViewports(const D3D11_RECT *area) = 0;
    virtual void RSSetScissorRects(const D3D11_RECT *area) = 0;
    virtual void OMSetRenderTargets(u32 count, ID3D11RenderTargetView *const *views, ID3D11DepthStencilView *depth) = 0;
    virtual void OMSetBlendState(ID3D11BlendState *state, float factor) = 0;
    virtual void OMSetDepthStencilState(ID3D11DepthStencilState *state, u32 stencilReference) = 0;

    virtual void ClearRenderTargetView(ID3D11RenderTargetView *view, const float colour[4]) = 0;
    virtual void ClearDepthStencilView(ID3D11DepthStencilView *view, u32 what, float depth, u8 stencil) = 0;
    virtual void Draw(u32 count, u32 first) = 0;
    virtual void DrawIndexed(u32 count, u32 first) = 0;
};

// The window was made for OpenGL. Everything is released before the device.
HRESULT D3D11CreateDevice(SDL_Window *window, ID3D11Device **device, D3D_FEATURE_LEVEL *level,
                          ID3D11DeviceContext **context);

// For libraries that draw with OpenGL.
u32 D3D11_OpenGlName(ID3D11ShaderResourceView *view);
