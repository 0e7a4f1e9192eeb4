// The uniform blocks of a frame's draws. They go up together before the first draw, which then only has to name its
// own.
#pragma once

#include "platform/graphics/opengl.h"
#include "platform/types.h"

#include <array>

namespace opengl {

class FrameUniforms {
public:
    using Params = std::array<u8, 80>;

    FrameUniforms();

    // The block of gsVuUni, and the "Params" of the draw at this index.
    void bindBlock(u32 block);
    void bindParams(u32 draw);

private:
    bool together_;
    u32 block_ = ~0u;
    bool paramsBound_ = false;
    Params params_;
};

} // namespace opengl
