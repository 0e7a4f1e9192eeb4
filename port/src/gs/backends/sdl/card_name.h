// Which card SDL draws with through Vulkan: SDL itself doesn't tell.
#pragma once

#include <string>

namespace sdlgpu {

// Empty when Vulkan doesn't say.
std::string Card_Name();

} // namespace sdlgpu
