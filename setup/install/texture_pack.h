// Finer textures.
#pragma once

#include <string>

inline constexpr char kTextureDownload[] = "qvo/setup/cache/KLX-HD-Light-v1.0.zip";

void install_texture_pack(const std::string &root, const std::string &source);
