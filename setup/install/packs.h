// The packs of this release. The setup program takes no others.
#pragma once

#include "platform/types.h"

struct PackFile {
    const char *name;
    u64 size; // 0: the release has no such pack
    const char *sha256;
};

extern const PackFile kLanguagePackages[2]; // Spanish, English
extern const PackFile kPortuguesePackage;

// The archive of textures. For download it is cut in two.
struct TexturePack {
    PackFile file;
    const char *folder; // all of it lies there
    u32 files;
    u64 bytes; // unpacked
};
extern const TexturePack kTexturePack;
extern const PackFile kTexturePieces[2];
extern const PackFile kOldTexturePack; // which that one replaces
