/*
 * Brings up the OpenGL back end and offers it to the rest of the program as the function table
 * sGlBackend. gl_init opens a window with a core context, loads the GL functions, then builds
 * programs, vertex layouts, uniform buffers, samplers and helper textures. The order matters:
 * nothing may be called through gl before OpenGl_Load has succeeded, and OpenGl_Load needs a
 * current context. The GL names end up in the one shared device, which the other parts of the
 * namespace read and change.
 */
#include "gs/backends/opengl/opengl.h"

#include "core/environment.h"
#include "gs/backends/opengl/device.h"
#include "gs/window/video.h"
#include "ui/renderer.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>

namespace opengl {

// Shared by the whole back end. A null context in it means that the back end isn't running, which
// GsGl_Vsync relies on.
Device device;

namespace {

// The attribute lets the compiler check the arguments against the format, as it does for printf.
__attribute__((format(printf, 1, 2))) void trace(const char *format, ...)
{
    if (!Port_GetEnv("KLW_GL_TRACE"))
        return;
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
}

// Undoes a start that failed halfway. The context goes before the window it was made for, and
// clearing device leaves no stale handles behind. The result is always 0, so gl_init can return it
// directly as its failure.
int giveUp()
{
    if (device.context)
        SDL_GL_DestroyContext(device.context);
    GsDraw_WindowDestroy();
    SDL_GL_UnloadLibrary();
    device = {};
    return 0;
}

bool openContext()
{
    SDL_InitSubSystem(SDL_INIT_VIDEO);
    // SDL reads these attributes when the window and the context are made, so they have to be set
    // before GsDraw_WindowCreate.
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    if (Port_GetEnv("KLW_GPU_DEBUG"))
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, SDL_GL_CONTEXT_DEBUG_FLAG);

    device.window = GsDraw_WindowCreate(1);
    if (!device.window) {
        std::fprintf(stderr, "klw: graphics window: %s\n", SDL_GetError());
        return false;
    }
    trace("gl: the window is there\n");
    trace("gl: window made, creating the context\n");
    device.context = SDL_GL_CreateContext(device.window);
    // A context that can't be made current is treated like a missing one, since GL calls act on
    // the current context.
    const bool current = device.context && SDL_GL_MakeCurrent(device.window, device.context);
    trace("gl: context %p (%s)\n", static_cast<void *>(device.context), current ? "ok" : SDL_GetError());
    if (!current) {
        std::fprintf(stderr, "klw: gl: no GL 3.3 core context: %s\n", SDL_GetError());
        return false;
    }
    return true;
}

// Attribute i: floats at these offsets of a vertex; the second one of GS vertices is four bytes.
void makeVertexInput()
{
    // VertexAttribPointer remembers the buffer bound to GL_ARRAY_BUFFER at the time of the call,
    // so the buffer is bound before this is used. Bytes are normalised: 255 reaches the shader as
    // 1.0. Floats pass unchanged.
    const auto attribute = [](GLuint index, GLint size, GLenum type, GLsizei stride, std::uintptr_t offset) {
        gl.EnableVertexAttribArray(index);
        gl.VertexAttribPointer(index, size, type, type == GL_UNSIGNED_BYTE, stride, reinterpret_cast<void *>(offset));
    };

    gl.GenVertexArrays(1, &device.gsArray);
    gl.BindVertexArray(device.gsArray);
    gl.GenBuffers(1, &device.gsVertices);
    gl.BindBuffer(GL_ARRAY_BUFFER, device.gsVertices);
    // Only reserves room for the largest list; the null pointer leaves the contents undefined
    // until vertices are written.
    gl.BufferData(GL_ARRAY_BUFFER, kMaxVerts * sizeof(GsDrawVertex), nullptr, GL_STREAM_DRAW);
    attribute(0, 3, GL_FLOAT, sizeof(GsDrawVertex), offsetof(GsDrawVertex, x));
    attribute(1, 4, GL_UNSIGNED_BYTE, sizeof(GsDrawVertex), offsetof(GsDrawVertex, r));
    attribute(2, 3, GL_FLOAT, sizeof(GsDrawVertex), offsetof(GsDrawVertex, s));

    gl.GenVertexArrays(1, &device.vuArray);
    gl.BindVertexArray(device.vuArray);
    gl.GenBuffers(1, &device.vuVertices);
    gl.BindBuffer(GL_ARRAY_BUFFER, device.vuVertices);
    gl.BufferData(GL_ARRAY_BUFFER, kMaxVuVerts * sizeof(GsVuVertex), nullptr, GL_STREAM_DRAW);
    // Three groups of four floats, one after another from the start of the vertex.
    for (GLuint i = 0; i < 3; i++)
        attribute(i, 4, GL_FLOAT, sizeof(GsVuVertex), i * sizeof(GsVuVertex::quad[0]));
    gl.GenBuffers(1, &device.vuIndices);
    // The index buffer binding is part of the vertex array, so this must happen while vuArray is
    // still bound.
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, device.vuIndices);
    gl.BufferData(GL_ELEMENT_ARRAY_BUFFER, kMaxVuIndices * sizeof(u32), nullptr, GL_STREAM_DRAW);
}

void makeUniformBuffers()
{
    GLint alignment = 0;
    gl.GetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &alignment);
    // Rounds a size up to the next multiple of the driver's offset alignment, because
    // BindBufferRange rejects other offsets. With an alignment of 256, 320 becomes 512 and 80
    // becomes 256. Below 16 the sizes stay as they are.
    const auto stride = [=](GLint size) {
        return alignment < 16 ? size : (size + alignment - 1) / alignment * alignment;
    };
    device.blockStride = stride(320);
    device.paramsStride = stride(80);
    gl.GenBuffers(1, &device.blocks);
    gl.GenBuffers(1, &device.params);
}

void makeSamplers()
{
    // One sampler for each combination of the four kSample flags; the flags themselves are the
    // index, so a draw picks its sampler without searching.
    gl.GenSamplers(16, device.samplers);
    for (GLuint i = 0; i < 16; i++) {
        const GLint filter = i & kSampleBilinear ? GL_LINEAR : GL_NEAREST;
        const GLuint sampler = device.samplers[i];
        // Replacement textures blend between mip levels when shrunk, whatever the bilinear flag
        // says. That flag still decides how they are enlarged.
        gl.SamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, i & kSampleReplacement ? GL_LINEAR_MIPMAP_LINEAR : filter);
        gl.SamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, filter);
        gl.SamplerParameteri(sampler, GL_TEXTURE_WRAP_S, i & kSampleClampU ? GL_CLAMP_TO_EDGE : GL_REPEAT);
        gl.SamplerParameteri(sampler, GL_TEXTURE_WRAP_T, i & kSampleClampV ? GL_CLAMP_TO_EDGE : GL_REPEAT);
    }
}

int gl_init()
{
    if (!openContext())
        return giveUp();
    // Goes through SDL alone, so it works before the GL functions are loaded, but it needs the
    // context that openContext made.
    GsGl_Vsync(Video_WaitsForScreen());
    trace("gl: current, loading the functions\n");
    if (const char *missing = OpenGl_Load()) {
        std::fprintf(stderr, "klw: gl: missing GL entry point %s\n", missing);
        return giveUp();
    }
    const auto *renderer = reinterpret_cast<const char *>(gl.GetString(GL_RENDERER));
    std::fprintf(stderr, "klw: GL renderer: %s (%s)\n", renderer,
                 reinterpret_cast<const char *>(gl.GetString(GL_VERSION)));

    OpenGl_ClipControl();
    gl.Enable(GL_DEPTH_CLAMP); // depth of the vector unit's programs may leave its range
    gl.Disable(GL_CULL_FACE);
    gl.Enable(GL_SCISSOR_TEST);
    // Rows are packed without padding. The GL default of 4 would expect padding after rows whose
    // byte length isn't a multiple of four.
    gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
    gl.PixelStorei(GL_UNPACK_ALIGNMENT, 1);

    makePrograms();
    makeVertexInput();
    makeUniformBuffers();
    makeSamplers();
    device.white = makeTexture(GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 1, GL_NEAREST);
    constexpr u32 kWhite = 0xFFFFFFFF;
    // Writes into the white texture because makeTexture leaves its new texture bound.
    gl.TexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &kWhite);
    copies_create();
    gl.GenFramebuffers(1, &device.readFramebuffer);
    gl.GenFramebuffers(1, &device.drawFramebuffer);

    // Not fatal: the game runs on without the settings window.
    if (!Ui_Init(device.window, nullptr, device.context, renderer))
        std::fprintf(stderr, "klw: gl: the settings window is not available\n");
    return 1;
}

GsTexture white_tex()
{
    return device.white;
}

// Makes the name only; storage comes level by level from tex_upload. The highest level is fixed
// here because GL would otherwise expect a full mip chain. Five levels give 4, and zero or fewer
// count as one and give 0.
GsTexture tex_create(u32, u32, int, int levels)
{
    GLuint texture = 0;
    gl.GenTextures(1, &texture);
    gl.BindTexture(GL_TEXTURE_2D, texture);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, std::max(levels, 1) - 1);
    return texture;
}

// Takes over pixels and frees them, so they must come from malloc and the caller must not use them
// afterwards. Format 0 is plain RGBA; 1, 2 and 3 are DXT1, DXT3 and DXT5, and higher numbers are
// treated as 3. The byte count matters for compressed data only.
int tex_upload(GsTexture texture, int level, u32 width, u32 height, int format, const void *pixels, u32 bytes)
{
    constexpr GLenum kCompressed[] = {0, GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, GL_COMPRESSED_RGBA_S3TC_DXT3_EXT,
                                      GL_COMPRESSED_RGBA_S3TC_DXT5_EXT};
    const auto w = static_cast<GLsizei>(width);
    const auto h = static_cast<GLsizei>(height);
    gl.BindTexture(GL_TEXTURE_2D, static_cast<GLuint>(texture));
    if (format == 0)
        gl.TexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    else
        gl.CompressedTexImage2D(GL_TEXTURE_2D, level, kCompressed[std::min(format, 3)], w, h, 0,
                                static_cast<GLsizei>(bytes), pixels);
    std::free(const_cast<void *>(pixels));
    return 1;
}

void tex_destroy(GsTexture texture)
{
    const auto name = static_cast<GLuint>(texture);
    gl.DeleteTextures(1, &name);
}

// GL names textures itself and this back end keeps no table of them, so a large constant is
// reported.
int tex_slots_left()
{
    return 0x100000;
}

GsTexture target_color(int target)
{
    return device.targets[target].colour;
}

GsTexture target_aux(int target)
{
    return device.targets[target].aux;
}

GsTexture target_depth(int target)
{
    return device.targets[target].depth;
}

} // namespace
} // namespace opengl

const GsBackend sGlBackend = {
    .name = "opengl",
    .init = opengl::gl_init,
    .frame = opengl::frame_end,
    .scale_changed = opengl::scale_changed,
    .white_tex = opengl::white_tex,
    .tex_create = opengl::tex_create,
    .tex_upload = opengl::tex_upload,
    .tex_destroy = opengl::tex_destroy,
    .slots = opengl::tex_slots_left,
    .target_ensure = opengl::target_ensure,
    .target_drop = opengl::target_drop,
    .target_colour = opengl::target_color,
    .target_aux = opengl::target_aux,
    .target_depth = opengl::target_depth,
    .pipe_get = opengl::pipe_get,
    .read_target = opengl::gl_target_read,
    .target_copy = opengl::gl_target_copy,
};

// The swap interval belongs to the current context, so without one there is nothing to set.
void GsGl_Vsync(int on)
{
    if (opengl::device.context)
        SDL_GL_SetSwapInterval(on ? 1 : 0);
}

// Has a single level, so the minifying filter must be one without mipmaps. Clamping keeps the
// linear filter from mixing in the opposite edge. The caller owns the name and gives it back
// through GsGl_StripTextureFree.
u32 GsGl_StripTexture(const void *rgba, int width, int height)
{
    GLuint texture = 0;
    gl.GenTextures(1, &texture);
    gl.BindTexture(GL_TEXTURE_2D, texture);
    gl.TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

void GsGl_StripTextureFree(u32 name)
{
    gl.DeleteTextures(1, &name);
}
