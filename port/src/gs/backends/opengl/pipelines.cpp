/*
 * Builds the shader programs at start and turns 32-bit pipeline keys into GL state while drawing.
 * GL has no pipeline objects here: pipe_get gives each new key a small number, pipelineKey turns
 * the number back into the key, and set_pipe decodes the key and applies program, blending, masks,
 * depth and stencil. makePrograms has to run before set_pipe, which only looks programs up. A
 * shader that fails to compile or link ends the program.
 */
#include "core/start/exit.h"
#include "gs/backends/opengl/device.h"
#include "gs/backends/pipeline_state.h"
#include "gs/backends/shaders/shaders.h"
#include "gs/draw/statistics.h"

namespace opengl {
namespace {

constexpr int kMaxPipelines = 1024;
// The index is the pipeline number handed out by pipe_get. Keys are only appended, so a number
// keeps its meaning for the whole run.
u32 sKeys[kMaxPipelines];
int sKeyCount;

constexpr u32 kVertexPrograms = 4;
// Indexed by fragment program, then vertex program. In the row kFragmentsFromBlocks only the first
// entry is filled.
GLuint sGsPrograms[kFragmentPrograms][kVertexPrograms];
GLuint sScreenPrograms[2];

GLuint compile(GLenum kind, const std::string &text, const char *name)
{
    const GLuint shader = OpenGl_Compile(kind, text, name);
    if (!shader)
        Port_Exit(1);
    return shader;
}

// The texts are part of this program, so a driver that cannot take them cannot run the game.
GLuint make_program(const char *vertex, const char *fragment, const char *name)
{
    const GLuint vertexShader = compile(GL_VERTEX_SHADER, translate(vertex, GlslStage::kVertex), name);
    const GLuint fragmentShader = compile(GL_FRAGMENT_SHADER, translate(fragment, GlslStage::kFragment), name);
    const GLuint program = OpenGl_Link(vertexShader, fragmentShader, fragment, name);
    if (!program)
        Port_Exit(1);
    // Once linked, the program no longer needs the shader objects; GL keeps one that is still
    // attached until the program lets go of it.
    gl.DeleteShader(vertexShader);
    gl.DeleteShader(fragmentShader);
    return program;
}

// Shows the picture's corner of a target in the window, whose rows run upwards.
constexpr char kPresentVertex[] = R"(#version 330 core
out vec2 uv;
void main()
{
    vec2 p = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    gl_Position = vec4(p, 0.0, 1.0);
    uv = vec2(p.x + 1.0, 1.0 - p.y) / 2.0;
}
)";
// uvScale is the part of the square target that the picture fills. The limit is the centre of the
// last picture pixel, because the linear filter would otherwise mix in its neighbour outside. With
// a side of 1024 and a scale of 0.5, it is 0.5 - 0.5 / 1024, the centre of pixel 511.
constexpr char kPresentFragment[] = R"(#version 330 core
in vec2 uv;
out vec4 colour;
uniform sampler2D tex;
uniform vec2 uvScale;
void main()
{
    // What lies beyond the picture's last pixels isn't part of it.
    vec2 last = uvScale - 0.5 / vec2(textureSize(tex, 0));
    colour = texture(tex, min(uv * uvScale, last));
}
)";

GLuint presentProgram()
{
    const GLuint program =
        OpenGl_Link(compile(GL_VERTEX_SHADER, kPresentVertex, "present.vs"),
                    compile(GL_FRAGMENT_SHADER, kPresentFragment, "present.fs"), kPresentFragment, "present");
    if (!program)
        Port_Exit(1);
    // At scale 1 these fractions of a 1024 pixel side are 512 and 448 pixels. Target and picture
    // grow by the same gsScale, so the fractions needn't change with it.
    gl.Uniform2f(gl.GetUniformLocation(program, "uvScale"), 0.5F, 0.4375F);
    return program;
}

// The depth lookup has a program of its own, so the flag wins over the vertex and fragment numbers
// in the key.
GLuint programOf(const PipelineState &state)
{
    if (state.depthClut)
        return sScreenPrograms[kDepthClutProgram];
    return sGsPrograms[state.fragments][state.vertices];
}

void setBlending(const PipelineState &state)
{
    // The key's numbers index this table, so its order is fixed. Source 2 with destination 3 is
    // the usual mix: 0.8 over 0.4 with an alpha of 0.25 gives 0.2 + 0.3 = 0.5.
    constexpr GLenum kFactors[] = {GL_ZERO,           GL_ONE,
                                   GL_SRC_ALPHA,      GL_ONE_MINUS_SRC_ALPHA,
                                   GL_DST_ALPHA,      GL_ONE_MINUS_DST_ALPHA,
                                   GL_CONSTANT_COLOR, GL_ONE_MINUS_CONSTANT_COLOR,
                                   GL_DST_COLOR};
    constexpr GLenum kOperations[] = {GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT};
    // The alpha byte beside the colour is never blended.
    (state.blends ? gl.Enablei : gl.Disablei)(GL_BLEND, 0);
    // The last two factors store the source's alpha as it is, even while the colour is blended.
    gl.BlendFuncSeparate(kFactors[state.source], kFactors[state.destination], GL_ONE, GL_ZERO);
    gl.BlendEquationSeparate(kOperations[state.operation], GL_FUNC_ADD);
    // Bit 0 is red and bit 3 alpha: channels of 7 write the colour and leave the alpha alone.
    const auto writes = [&](u32 channel) { return static_cast<GLboolean>(state.channels >> channel & 1); };
    gl.ColorMaski(0, writes(0), writes(1), writes(2), writes(3));
    // The second attachment has just a red channel, so the other masks are off.
    gl.ColorMaski(1, state.writesAux, GL_FALSE, GL_FALSE, GL_FALSE);
}

void setDepth(const PipelineState &state)
{
    // Greater depth values are nearer, hence GEQUAL and GREATER rather than the usual LESS.
    constexpr GLenum kTests[] = {GL_NEVER, GL_ALWAYS, GL_GEQUAL, GL_GREATER};
    (state.depthClut ? gl.Disable : gl.Enable)(GL_DEPTH_TEST);
    gl.DepthFunc(kTests[state.depthTest]);
    gl.DepthMask(state.writesDepth);

    (state.drawsOnce ? gl.Enable : gl.Disable)(GL_STENCIL_TEST);
    // With drawsOnce a pixel is drawn only while its stencil is 0, and drawing it raises the
    // stencil to 1. Later fragments there are refused until the stencil is cleared. A fragment
    // that fails the depth test leaves the count alone, so it doesn't use up the pixel.
    gl.StencilFunc(GL_EQUAL, 0, 0xFF);
    gl.StencilOp(GL_KEEP, GL_KEEP, GL_INCR);
    gl.StencilMask(0xFF);
}

} // namespace

void makePrograms()
{
    struct Text {
        const char *text;
        const char *name;
    };
    constexpr Text kVertex[kVertexPrograms] = {
        {kGsVertGlsl, "gs"}, {kVu0VertGlsl, "vu0"}, {kVu4VertGlsl, "vu4"}, {kVu6VertGlsl, "vu6"}};
    constexpr Text kFragment[kFragmentPrograms] = {{kGsFragGlsl, ""},
                                                   {kGsnzFragGlsl, " nz"},
                                                   {kGswbFragGlsl, " wb"},
                                                   {kPlainFragGlsl, " plain"},
                                                   {kPlainnzFragGlsl, " plain nz"},
                                                   {kColourFragGlsl, " colour"},
                                                   {kColournzFragGlsl, " colour nz"}};
    for (u32 fragments = 0; fragments < kFragmentPrograms; fragments++) {
        // The fragment program kFragmentsFromBlocks is paired with the first vertex program only;
        // the others get one program per vertex source. Names are joined from both tables, such as
        // "vu4 plain nz".
        const u32 sources = fragments == kFragmentsFromBlocks ? 1 : kVertexPrograms;
        for (u32 vertices = 0; vertices < sources; vertices++) {
            const std::string name = std::string(kVertex[vertices].name) + kFragment[fragments].name;
            sGsPrograms[fragments][vertices] =
                make_program(kVertex[vertices].text, kFragment[fragments].text, name.c_str());
        }
    }
    sScreenPrograms[kOutlineProgram] = make_program(kFxVertGlsl, kOutlineFragGlsl, "outline");
    sScreenPrograms[kDepthClutProgram] = make_program(kFxVertGlsl, kDclutFragGlsl, "dclut");
    device.presentProgram = presentProgram();
}

GLuint screenProgram(ScreenProgram which)
{
    return sScreenPrograms[which];
}

// Finds the key's number or appends the key: the third distinct key gets 2, and asking again
// returns 2. Only a new key raises gGpuNewPipes. When the table is full, an unknown key gets
// number 0.
int pipe_get(u32 key)
{
    for (int i = 0; i < sKeyCount; i++)
        if (sKeys[i] == key)
            return i;
    if (sKeyCount == kMaxPipelines)
        return 0;
    sKeys[sKeyCount] = key;
    gGpuNewPipes++;
    return sKeyCount++;
}

u32 pipelineKey(int pipeline)
{
    return sKeys[pipeline];
}

int pipelineCount()
{
    return sKeyCount;
}

// Sets each of these states anew, whatever the key, so the result doesn't depend on the pipeline
// used before.
void set_pipe(u32 key)
{
    const PipelineState state = Pipeline_State(key);
    gl.UseProgram(programOf(state));
    setBlending(state);
    setDepth(state);
}

} // namespace opengl
