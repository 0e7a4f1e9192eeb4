// What stands behind the objects of platform/direct3d11.h.
#pragma once

#include "platform/graphics/direct3d11.h"
#include "platform/graphics/opengl.h"

#include <memory>
#include <vector>

constexpr GLuint kWindow = 0; // in place of a texture's name

// Outside the units of the pixel programs, for textures that are made or filled between draws.
constexpr GLenum kTransferUnit = GL_TEXTURE3;

struct GlTexture final : ID3D11Texture2D {
    GlTexture(const D3D11_TEXTURE2D_DESC &description, GLuint texture) : desc(description), name(texture) {}
    ~GlTexture() override;
    void GetDesc(D3D11_TEXTURE2D_DESC *out) override { *out = desc; }

    D3D11_TEXTURE2D_DESC desc;
    GLuint name;
    std::unique_ptr<u8[]> pixels; // of a staging texture
};

struct GlBuffer final : ID3D11Buffer {
    ~GlBuffer() override;

    GLuint name;
    u32 size;
    u32 serial; // names are used again, this is not
};

template <class View>
struct GlView final : View {
    explicit GlView(ID3D11Texture2D *viewed) : texture(static_cast<GlTexture *>(viewed)) {}
    Held<GlTexture> texture;
};
using GlShaderResourceView = GlView<ID3D11ShaderResourceView>;
using GlRenderTargetView = GlView<ID3D11RenderTargetView>;
using GlDepthStencilView = GlView<ID3D11DepthStencilView>;

template <class State, class Desc>
struct GlState final : State {
    explicit GlState(const Desc &description) : desc(description) {}
    Desc desc;
};
using GlBlendState = GlState<ID3D11BlendState, D3D11_BLEND_DESC>;
using GlDepthStencilState = GlState<ID3D11DepthStencilState, D3D11_DEPTH_STENCIL_DESC>;

struct GlSampler final : ID3D11SamplerState {
    ~GlSampler() override;
    GLuint name;
};

struct GlInputLayout final : ID3D11InputLayout {
    ~GlInputLayout() override;

    std::vector<D3D11_INPUT_ELEMENT_DESC> elements;
    GLuint vertexArray;
    // What the vertex array was last told.
    u32 vertices = 0;
    u32 stride = 0;
    u32 indices = 0;
};

template <class Shader>
struct GlShader final : Shader {
    ~GlShader() override { gl.DeleteShader(name); }
    const char *text;
    GLuint name;
};
using GlVertexShader = GlShader<ID3D11VertexShader>;
using GlPixelShader = GlShader<ID3D11PixelShader>;

// Vertex and pixel programs in every pair that can be drawn with.
class Programs {
public:
    void add(const GlVertexShader *shader);
    HRESULT add(const GlPixelShader *shader);
    GLuint find(const GlVertexShader *vertex, const GlPixelShader *pixel, bool forWindow);

private:
    struct Program {
        const GlVertexShader *vertex;
        const GlPixelShader *pixel;
        bool forWindow;
        GLuint name;
    };
    GLuint link(const GlVertexShader *vertex, const GlPixelShader *pixel, bool forWindow);

    std::vector<const GlVertexShader *> vertexShaders_;
    std::vector<Program> programs_;
};

struct GlFormat {
    GLenum internal;
    GLenum format;
    GLenum type;
    u32 bytes; // a pixel, or a block of 4 x 4
    bool blocks;
};
const GlFormat &glFormat(DXGI_FORMAT format);

ID3D11DeviceContext *makeContext(Programs *programs);
