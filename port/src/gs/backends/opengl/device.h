// What the parts of the OpenGL back end share.
#pragma once

#include "gs/draw/records.h"
#include "platform/graphics/opengl.h"

struct SDL_GLContextState;
struct SDL_Window;

namespace opengl {

// Indices of `samplers`.
constexpr u32 kNearestClamped = 6;
constexpr u32 kLinearClamped = 7;

// A framebuffer is as large as its smallest attachment, and software drivers walk over all of it for every change of
// target. The passes of the glow, which change it often, need no more than this.
constexpr GLint kCornerSide = 256;

struct Target {
    GLuint colour;
    GLuint aux; // the alpha byte as the GS stores it
    GLuint depth;
    GLuint framebuffer;
    GLuint corner; // the framebuffer's upper left kCornerSide pixels, without depth
};

struct Device {
    SDL_Window *window;
    SDL_GLContextState *context;

    GLuint samplers[16];
    GLuint white;
    GLuint gsArray; // vertex arrays
    GLuint vuArray;
    GLuint gsVertices; // buffers
    GLuint vuVertices;
    GLuint vuIndices;
    GLuint blocks; // "U"
    GLuint params;
    GLint blockStride; // of their entries
    GLint paramsStride;

    GLuint presentProgram;

    Target targets[kMaxTargets];
    // Copies of what a draw cannot read while it writes it: a target's colour, and its alpha bytes for the destination
    // alpha test and for the outline and depth-CLUT passes.
    GLuint colourCopy;
    GLuint dateCopy;
    GLuint auxCopy;
    GLuint cornerDepth;     // only limits the size of the targets' corners
    GLuint readFramebuffer; // for copies
    GLuint drawFramebuffer;
};
extern Device device;

// Width and height of every target.
GLint targetSide();

// A texture without its pixels, bound.
GLuint makeTexture(GLenum internal, GLenum format, GLenum type, GLint side, GLint filter);

void copies_create();
void target_ensure(int target);
void target_drop(int target);
int gl_target_read(int target, u8 *pixels);
void gl_target_copy(int from, int to);
void scale_changed();

// Copies a part of one colour texture over a part of another, and leaves no target bound.
struct Area {
    GLint x, y, width, height;
};
void blit(GLuint from, const Area &source, GLuint to, const Area &destination, GLenum filter);

// A target's colour or alpha bytes: the game's picture at the output scale, four bytes a pixel.
bool readPicture(const Target &target, bool aux, u8 *pixels);
GLint pictureWidth();
GLint pictureHeight();

// Pipelines: the key of each and the state that it stands for.
int pipe_get(u32 key);
u32 pipelineKey(int pipeline);
int pipelineCount();

enum ScreenProgram { kOutlineProgram, kDepthClutProgram };
void makePrograms();
GLuint screenProgram(ScreenProgram which);
// Applies all that the key says; the program is in use afterwards.
void set_pipe(u32 key);

void frame_end();

} // namespace opengl
