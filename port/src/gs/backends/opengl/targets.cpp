/*
 * Makes, drops, copies and reads the textures that the game's drawing goes to. Each target has
 * colour, aux and depth textures and two framebuffers, and their side follows gsScale.
 * target_ensure creates a target on demand and target_drop clears its entry. When the scale
 * changes, all targets are dropped and only the shared copies are remade at once; the targets
 * return with their next target_ensure.
 */
#include "gs/backends/opengl/device.h"
#include "gs/backends/picture.h"

#include <cstdio>
#include <memory>

namespace opengl {
namespace {

void attach(GLenum binding, GLuint framebuffer, GLuint texture)
{
    gl.BindFramebuffer(binding, framebuffer);
    gl.FramebufferTexture2D(binding, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
}

Area wholeTarget()
{
    return {0, 0, targetSide(), targetSide()};
}

GLuint makeDepth(GLint side)
{
    // The stencil half is needed by pipelines that draw each pixel once.
    return makeTexture(GL_DEPTH32F_STENCIL8, GL_DEPTH_STENCIL, GL_FLOAT_32_UNSIGNED_INT_24_8_REV, side, GL_NEAREST);
}

// Colour and aux of the target must exist already. Depth is passed in because the same two
// textures are also paired with the shared corner depth. An incomplete framebuffer is reported but
// still returned.
GLuint makeFramebuffer(int index, GLuint depth)
{
    const Target &target = device.targets[index];
    GLuint framebuffer = 0;
    gl.GenFramebuffers(1, &framebuffer);
    attach(GL_FRAMEBUFFER, framebuffer, target.colour);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT1, GL_TEXTURE_2D, target.aux, 0);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depth, 0);
    // Fragment output 0 goes to colour and 1 to aux; by default GL would write the first alone.
    constexpr GLenum kBuffers[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
    gl.DrawBuffers(2, kBuffers);
    if (gl.CheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        std::fprintf(stderr, "klw: gl: target %d framebuffer incomplete\n", index);
    return framebuffer;
}

} // namespace

GLint targetSide()
{
    // A fractional scale works too: 1.5 gives 1536.
    return static_cast<GLint>(1024 * gsScale);
}

GLint pictureWidth()
{
    return static_cast<GLint>(kPictureWidth * gsScale);
}

GLint pictureHeight()
{
    return static_cast<GLint>(kPictureHeight * gsScale);
}

// Makes an empty square texture with a single level and leaves it bound, which gl_init uses to
// fill the white one.
GLuint makeTexture(GLenum internal, GLenum format, GLenum type, GLint side, GLint filter)
{
    GLuint texture = 0;
    gl.GenTextures(1, &texture);
    gl.BindTexture(GL_TEXTURE_2D, texture);
    gl.TexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(internal), side, side, 0, format, type, nullptr);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    return texture;
}

void copies_create()
{
    // GL ignores the name 0 when deleting, so the same code serves the first creation and a change
    // of scale.
    gl.DeleteTextures(1, &device.colourCopy);
    device.colourCopy = makeTexture(GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, targetSide(), GL_LINEAR);
    for (GLuint *copy : {&device.dateCopy, &device.auxCopy}) {
        gl.DeleteTextures(1, copy);
        *copy = makeTexture(GL_R8, GL_RED, GL_UNSIGNED_BYTE, targetSide(), GL_NEAREST);
    }
}

void target_ensure(int index)
{
    Target &target = device.targets[index];
    // The colour name tells whether the target exists, so repeated calls cost nothing and keep the
    // contents.
    if (target.colour)
        return;
    target.colour = makeTexture(GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, targetSide(), GL_LINEAR);
    target.aux = makeTexture(GL_R8, GL_RED, GL_UNSIGNED_BYTE, targetSide(), GL_NEAREST);
    target.depth = makeDepth(targetSide());

    // One depth texture of fixed size serves the corner framebuffers of all targets, so depth in
    // it isn't kept per target. GL limits drawing to the area all attachments share, here the
    // corner. It doesn't depend on the scale and outlives target_drop.
    if (!device.cornerDepth)
        device.cornerDepth = makeDepth(kCornerSide);
    target.framebuffer = makeFramebuffer(index, target.depth);
    target.corner = makeFramebuffer(index, device.cornerDepth);
}

void target_drop(int index)
{
    Target &target = device.targets[index];
    gl.DeleteTextures(1, &target.colour);
    gl.DeleteTextures(1, &target.aux);
    gl.DeleteTextures(1, &target.depth);
    gl.DeleteFramebuffers(1, &target.framebuffer);
    gl.DeleteFramebuffers(1, &target.corner);
    // Clearing the names makes the next target_ensure build the target again.
    target = {};
}

void scale_changed()
{
    // Waits until the GPU has finished with the textures that are about to go.
    gl.Finish();
    for (int i = 0; i < kMaxTargets; i++)
        target_drop(i);
    copies_create();
}

// Copies colour between two textures through the two spare framebuffers, stretching with the
// filter if the areas differ in size. The scissor would cut the destination, so it is off
// meanwhile and on again afterwards, as gl_init set it. Framebuffer 0 is bound at the end, so
// callers must bind their own again.
void blit(GLuint from, const Area &source, GLuint to, const Area &destination, GLenum filter)
{
    attach(GL_READ_FRAMEBUFFER, device.readFramebuffer, from);
    attach(GL_DRAW_FRAMEBUFFER, device.drawFramebuffer, to);
    gl.Disable(GL_SCISSOR_TEST);
    gl.BlitFramebuffer(source.x, source.y, source.x + source.width, source.y + source.height, destination.x,
                       destination.y, destination.x + destination.width, destination.y + destination.height,
                       GL_COLOR_BUFFER_BIT, filter);
    gl.Enable(GL_SCISSOR_TEST);
    gl.BindFramebuffer(GL_FRAMEBUFFER, 0);
}

void gl_target_copy(int from, int to)
{
    if (device.targets[from].colour && device.targets[to].colour)
        blit(device.targets[from].colour, wholeTarget(), device.targets[to].colour, wholeTarget(), GL_NEAREST);
}

// Needs room for pictureWidth() * pictureHeight() * 4 bytes. Returns false and leaves pixels alone
// if the target has no framebuffer.
bool readPicture(const Target &target, bool aux, u8 *pixels)
{
    if (!target.framebuffer)
        return false;
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, target.framebuffer);
    gl.ReadBuffer(aux ? GL_COLOR_ATTACHMENT1 : GL_COLOR_ATTACHMENT0);
    gl.ReadPixels(0, 0, pictureWidth(), pictureHeight(), GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    return true;
}

// Returns the picture at its unscaled size, kPictureWidth by kPictureHeight, whatever gsScale is.
// Without memory or without the target it returns 0 and out stays untouched.
int gl_target_read(int index, u8 *out)
{
    const auto width = static_cast<std::size_t>(pictureWidth());
    const std::unique_ptr<u32[]> pixels{new (std::nothrow) u32[width * static_cast<std::size_t>(pictureHeight())]};
    if (!pixels || !readPicture(device.targets[index], false, reinterpret_cast<u8 *>(pixels.get())))
        return 0;
    auto *pixel = reinterpret_cast<u32 *>(out);
    for (int y = 0; y < kPictureHeight; y++) {
        // Takes the pixel under the centre of each unscaled one, without averaging. At scale 2, y
        // 0 reads row 1 and x 3 reads column 7; at scale 1 the positions stay the same.
        const u32 *row = pixels.get() + width * static_cast<std::size_t>((y + 0.5F) * gsScale);
        for (int x = 0; x < kPictureWidth; x++)
            *pixel++ = row[static_cast<std::size_t>((x + 0.5F) * gsScale)];
    }
    return 1;
}

} // namespace opengl
