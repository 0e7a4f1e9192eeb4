/*
 * Fills the table `gl` with the driver's functions, rewrites Vulkan GLSL as GLSL 3.30, and
 * compiles and links the result. OpenGl_Load must succeed first, since compiling and linking call
 * through `gl`. OpenGl_ClipControl comes before the first vertex text is translated, because
 * translate reads the flag it sets and decides by it whether the program maps depth itself.
 */
#include "platform/graphics/opengl.h"

#include <SDL3/SDL_video.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

OpenGl gl;

namespace {

// Clip space's depth is 0 to 1 already.
bool sDepthFromZero = false;

template <class Function>
bool load(Function &function, const char *name)
{
    function = reinterpret_cast<Function>(SDL_GL_GetProcAddress(name));
    return function != nullptr;
}

// Of a text whose varyings lost their locations, the stages' variables meet by name.
bool keepsLocation(std::string_view declaration, GlslStage stage)
{
    const bool fragment = stage == GlslStage::kFragment;
    // GLSL 3.30 takes a location on vertex inputs and fragment outputs, but not on what passes
    // between the stages.
    return !declaration.starts_with(fragment ? "in " : "out ");
}

// What stands instead of the start of `text`: how much of it is replaced, and with what.
struct Replacement {
    std::size_t length;
    std::string_view with;
};

// Looks at the very start of `text`, which must not be empty. Each case returns a length of at
// least 1, or the loop in translate would never end; where nothing matches, one character is
// copied as it is.
Replacement replacementAt(std::string_view text, GlslStage stage)
{
    constexpr std::string_view kVersion = "#version 450";
    constexpr std::string_view kVertexIndex = "gl_VertexIndex";

    if (text.starts_with(kVersion))
        return {kVersion.size(), "#version 330 core"};
    if (text.starts_with(kVertexIndex))
        return {kVertexIndex.size(), "gl_VertexID"};
    if (text.starts_with("layout(depth_less)"))
        return {std::min(text.find('\n'), text.size()), ""};

    const std::size_t close = text.starts_with("layout(") ? text.find(')') : text.npos;
    if (close == text.npos)
        return {1, text.substr(0, 1)};
    // "layout(set = 0, binding = 1) uniform sampler2D a;" becomes "uniform sampler2D a;". GLSL
    // 3.30 knows neither word, so OpenGl_Link hands out units and bindings afterwards.
    if (text.starts_with("layout(set"))
        return {close + (text.substr(close + 1).starts_with(' ') ? 2 : 1), ""};
    if (text.starts_with("layout(location")) {
        const std::size_t declaration = std::min(text.find_first_not_of(" \t", close + 1), text.size());
        if (keepsLocation(text.substr(declaration), stage))
            return {close + 1, text.substr(0, close + 1)};
        return {declaration, ""};
    }
    return {1, text.substr(0, 1)};
}

} // namespace

const char *OpenGl_Load()
{
#define OPENGL_LOAD(name)                                                                                              \
    if (!load(gl.name, "gl" #name))                                                                                    \
        return "gl" #name;
    OPENGL_ENTRY_POINTS(OPENGL_LOAD)
#undef OPENGL_LOAD
    return nullptr;
}

void OpenGl_ClipControl()
{
    decltype(&glClipControl) clipControl = nullptr;
    // The extension is asked for first, since a driver may return an address even for a function
    // it does not support.
    sDepthFromZero = !std::getenv("KLW_GL_NOCLIPCONTROL") && SDL_GL_ExtensionSupported("GL_ARB_clip_control") &&
                     load(clipControl, "glClipControl");
    if (sDepthFromZero)
        clipControl(GL_LOWER_LEFT, GL_ZERO_TO_ONE);
}

std::string translate(std::string_view text, GlslStage stage)
{
    std::string out;
    out.reserve(text.size() + 128);
    while (!text.empty()) {
        const Replacement next = replacementAt(text, stage);
        out += next.with;
        text.remove_prefix(next.length);
    }
    if (stage == GlslStage::kFragment)
        return out;

    // The program's own main becomes gs_main, so that the new main can correct gl_Position after
    // it, wherever it returns. The text must contain exactly "void main(", which is 10 characters.
    out.replace(out.find("void main("), 10, "void gs_main(");
    out += "\nvoid main() { gs_main();";
    if (stage == GlslStage::kVertex)
        out += " gl_Position.y = -gl_Position.y;";
    // After the division by w this takes 0 to 1 into -1 to 1: z = 0 gives -w, and z = w gives w.
    if (!sDepthFromZero)
        out += " gl_Position.z = 2.0 * gl_Position.z - gl_Position.w;";
    return out += " }\n";
}

GLuint OpenGl_Compile(GLenum kind, const std::string &text, const char *name)
{
    const GLuint shader = gl.CreateShader(kind);
    const char *source = text.c_str();
    gl.ShaderSource(shader, 1, &source, nullptr);
    gl.CompileShader(shader);
    GLint compiled = 0;
    gl.GetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled)
        return shader;

    char log[4096] = "";
    gl.GetShaderInfoLog(shader, sizeof(log), nullptr, log);
    std::fprintf(stderr, "klw: gl: %s compile FAILED\n%s\n", name, log);
    gl.DeleteShader(shader);
    return 0;
}

GLuint OpenGl_Link(GLuint vertex, GLuint fragment, std::string_view fragmentText, const char *name)
{
    const GLuint program = gl.CreateProgram();
    gl.AttachShader(program, vertex);
    gl.AttachShader(program, fragment);
    gl.LinkProgram(program);
    GLint linked = 0;
    gl.GetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) {
        char log[4096] = "";
        gl.GetProgramInfoLog(program, sizeof(log), nullptr, log);
        std::fprintf(stderr, "klw: gl: %s link FAILED\n%s\n", name, log);
        gl.DeleteProgram(program);
        return 0;
    }

    // Uniform1i writes to the program in use, so this one stays current afterwards.
    gl.UseProgram(program);
    constexpr std::string_view kSampler = "uniform sampler2D ";
    GLint unit = 0;
    for (std::size_t at = fragmentText.find(kSampler); at != fragmentText.npos; at = fragmentText.find(kSampler, at)) {
        at += kSampler.size();
        const std::string sampler{fragmentText.substr(at, fragmentText.find(';', at) - at)};
        // A sampler that the driver has removed has location -1, which Uniform1i ignores; its unit
        // is counted all the same, so later samplers keep their place.
        gl.Uniform1i(gl.GetUniformLocation(program, sampler.c_str()), unit++);
    }
    GLuint binding = 0;
    for (const char *block : {"U", "Params"}) {
        const GLuint index = gl.GetUniformBlockIndex(program, block);
        if (index != GL_INVALID_INDEX)
            gl.UniformBlockBinding(program, index, binding);
        // Counted also for a block that is absent, so "Params" alone still gets 1.
        binding++;
    }
    return program;
}
