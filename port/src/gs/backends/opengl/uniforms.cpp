/*
 * Gets the uniform data of a frame's draws to the GPU and binds the right piece for each draw.
 * Normally the constructor gathers all blocks and parameters into two buffers, and each draw binds
 * a range of them. If KLX_GL_LEGACY_UNIFORMS is set or memory runs out, data is uploaded draw by
 * draw instead. The draw lists must be final before a FrameUniforms is made, since their counts
 * and contents are read then.
 */
#include "gs/backends/opengl/uniforms.h"

#include "core/environment.h"
#include "gs/backends/opengl/device.h"
#include "gs/backends/shaders/parameters.h"

#include <cstdlib>
#include <cstring>

namespace opengl {
namespace {

constexpr GLuint kBlockBinding = 0;
constexpr GLuint kParamsBinding = 1;

// Memory that is kept from frame to frame and only grows.
class Staging {
public:
    u8 *reserve(std::size_t bytes)
    {
        if (bytes <= size_)
            return data_;
        // If realloc fails, the old memory and its size stay valid; the null result only reports
        // that the request wasn't met.
        auto *grown = static_cast<u8 *>(std::realloc(data_, bytes));
        if (grown) {
            data_ = grown;
            size_ = bytes;
        }
        return grown;
    }
    const u8 *data() const { return data_; }

private:
    u8 *data_ = nullptr;
    std::size_t size_ = 0;
};
Staging sBlocks;
Staging sParams;

template <class Block>
FrameUniforms::Params asParams(const Block &block)
{
    // Zeroes the space behind a shorter block, so bindParams can compare whole Params. Block must
    // not be larger than Params.
    FrameUniforms::Params params{};
    std::memcpy(params.data(), &block, sizeof(block));
    return params;
}

FrameUniforms::Params paramsOf(const GsDraw &draw)
{
    switch (draw.native) {
    case kDrawPlain:
        return asParams(draw_params(&draw, pipelineKey(draw.pipeline)));
    case kDrawOutline:
        return asParams(Outline_Params());
    case kDrawDepthClut:
        return asParams(DepthClut_Params(&draw));
    default:
        return {};
    }
}

void upload(GLuint buffer, const void *data, std::size_t bytes)
{
    gl.BindBuffer(GL_UNIFORM_BUFFER, buffer);
    // Gives the buffer new storage each time, so earlier draws keep the data they were issued with
    // even when one buffer is refilled between draws.
    gl.BufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(bytes), data, GL_STREAM_DRAW);
}

bool uploadTogether()
{
    const auto blockStride = static_cast<std::size_t>(device.blockStride);
    const auto paramsStride = static_cast<std::size_t>(device.paramsStride);
    u8 *blocks = sBlocks.reserve(gsVuUniCount * blockStride);
    u8 *params = sParams.reserve(gsDrawCount * paramsStride);
    // A reserve of zero bytes may return null, so null counts as a failure only when there is
    // something to store.
    if ((gsVuUniCount && !blocks) || (gsDrawCount && !params))
        return false;
    for (u32 i = 0; i < gsVuUniCount; i++)
        std::memcpy(blocks + i * blockStride, &gsVuUni[i], sizeof(GsVuBlock));
    for (u32 i = 0; i < gsDrawCount; i++)
        std::memcpy(params + i * paramsStride, paramsOf(gsDraws[i]).data(), sizeof(FrameUniforms::Params));
    upload(device.blocks, blocks, gsVuUniCount * blockStride);
    upload(device.params, params, gsDrawCount * paramsStride);
    return true;
}

} // namespace

FrameUniforms::FrameUniforms() : together_(!Port_GetEnv("KLX_GL_LEGACY_UNIFORMS") && uploadTogether()) {}

void FrameUniforms::bindBlock(u32 block)
{
    // Neighbouring draws often share a block, and then the binding still holds.
    if (block == block_)
        return;
    block_ = block;
    if (together_) {
        // With a stride of 512, block 3 starts at byte 1536; only the block is bound, not the
        // padding after it.
        gl.BindBufferRange(GL_UNIFORM_BUFFER, kBlockBinding, device.blocks, GLintptr{device.blockStride} * block,
                           sizeof(GsVuBlock));
        return;
    }
    upload(device.blocks, &gsVuUni[block], sizeof(GsVuBlock));
    gl.BindBufferBase(GL_UNIFORM_BUFFER, kBlockBinding, device.blocks);
}

void FrameUniforms::bindParams(u32 draw)
{
    const GLintptr offset = GLintptr{device.paramsStride} * draw;
    Params params;
    // Reads back the copy that uploadTogether left in main memory, which saves working the
    // parameters out again.
    if (together_)
        std::memcpy(params.data(), sParams.data() + offset, params.size());
    else
        params = paramsOf(gsDraws[draw]);
    // Compares contents, not draw numbers, so equal parameters at another offset need no new
    // binding. The flag covers the first call, when nothing is bound yet.
    if (paramsBound_ && params == params_)
        return;
    paramsBound_ = true;
    params_ = params;

    if (together_) {
        gl.BindBufferRange(GL_UNIFORM_BUFFER, kParamsBinding, device.params, offset, params.size());
        return;
    }
    upload(device.params, params.data(), params.size());
    gl.BindBufferBase(GL_UNIFORM_BUFFER, kParamsBinding, device.params);
}

} // namespace opengl
