// Finer textures.
#pragma once

#include <string>

inline constexpr char kTextureDownload[] = "qvo/setup/cache/KLX-HD-Light-v1.0.zip";

void install_texture_pack(const std::string &root, const std::string &source);

// The run that does only this, on the installer's thread. See worker.h.
void Native_StartTextures(const std::string &root);
