// What developers can ask of the frame's lists before they are drawn: KLW_GS_VERBOSE, KLW_GPU_CUT, KLW_GPU_TAIL.
#pragma once

namespace opengl {

void traceLists();

} // namespace opengl
