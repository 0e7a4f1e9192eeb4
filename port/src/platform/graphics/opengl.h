// OpenGL 3.3: its entry points, and the translation of shader programs that are written for Vulkan.
#pragma once

#define GL_GLEXT_PROTOTYPES
#include <GL/glcorearb.h>

#include <string>
#include <string_view>

// clang-format off
#define OPENGL_ENTRY_POINTS(X)                                                                                         \
    X(GetError) X(Enable) X(Disable) X(Enablei) X(Disablei) X(Viewport) X(Scissor) X(ClearColor) X(Clear)              \
    X(ClearBufferfv) X(GetString) X(GetIntegerv) X(Finish) X(PixelStorei) X(BlendFuncSeparate)                         \
    X(BlendEquationSeparate) X(BlendColor) X(ColorMaski) X(ColorMask) X(DepthFunc) X(StencilFunc) X(StencilOp)         \
    X(StencilMask) X(ClearStencil) X(DepthMask) X(CreateShader) X(ShaderSource) X(CompileShader) X(GetShaderiv)        \
    X(GetShaderInfoLog) X(DeleteShader) X(CreateProgram) X(AttachShader) X(LinkProgram) X(GetProgramiv)                \
    X(GetProgramInfoLog) X(UseProgram) X(DeleteProgram) X(GetUniformLocation) X(Uniform1i) X(Uniform2f)                \
    X(GetUniformBlockIndex) X(UniformBlockBinding) X(BindBufferBase) X(BindBufferRange) X(GenBuffers) X(BindBuffer)    \
    X(BufferData) X(BufferSubData) X(GenVertexArrays) X(BindVertexArray) X(EnableVertexAttribArray)                    \
    X(VertexAttribPointer) X(DrawArrays) X(DrawElements) X(GenSamplers) X(BindSampler) X(SamplerParameteri)            \
    X(GenTextures) X(BindTexture) X(ActiveTexture) X(TexImage2D) X(TexSubImage2D) X(CompressedTexImage2D)              \
    X(TexParameteri) X(DeleteTextures) X(GenFramebuffers) X(BindFramebuffer) X(FramebufferTexture2D)                   \
    X(CheckFramebufferStatus) X(DeleteFramebuffers) X(DrawBuffers) X(ReadBuffer) X(BlitFramebuffer) X(ReadPixels)      \
    X(CompressedTexSubImage2D) X(GenerateMipmap) X(MapBufferRange) X(UnmapBuffer) X(DeleteBuffers) X(DeleteSamplers)   \
    X(SamplerParameterf) X(DeleteVertexArrays) X(ClearBufferiv) X(ClearBufferfi) X(FenceSync) X(ClientWaitSync)        \
    X(DeleteSync)
// clang-format on

// gl.Clear(...) is glClear(...) of the context that OpenGl_Load was last called with.
struct OpenGl {
#define OPENGL_MEMBER(name) decltype(&::gl##name) name;
    OPENGL_ENTRY_POINTS(OPENGL_MEMBER)
#undef OPENGL_MEMBER
};
extern OpenGl gl;

// Takes the entry points of the current context. Returns the name of the first that is missing, or null.
const char *OpenGl_Load();

// Has clip space's depth run from 0 to 1, as the shader programs have it. Where the driver cannot (or
// KLW_GL_NOCLIPCONTROL is set), the translated vertex programs map it themselves.
void OpenGl_ClipControl();

// Textures hold their rows from the top, as the console has them; the window's rows run upwards from its lower edge.
enum class GlslStage { kFragment, kVertex, kVertexForWindow };

// A GLSL 4.50 text for Vulkan in GLSL 3.30.
std::string translate(std::string_view text, GlslStage stage);

// Both report what the driver said when they fail, and return 0.
GLuint OpenGl_Compile(GLenum kind, const std::string &text, const char *name);
// Texture units go to the samplers in the order of the fragment text; block "U" is at binding 0, "Params" at 1.
GLuint OpenGl_Link(GLuint vertex, GLuint fragment, std::string_view fragmentText, const char *name);
