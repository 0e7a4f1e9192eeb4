// Finer textures.
#pragma once

#include "setup/install/packs.h"

#include <string>

void install_texture_pack(const std::string &root, const std::string &source);

// Raises Stop unless the file is exactly the published pack.
void validate_texture_archive(const std::string &path, const TexturePack &published = kTexturePack);

// The run that does only this, on the installer's thread. See worker.h.
void Native_StartTextures(const std::string &root);
