// The two editions of the disc that can be installed, and what their files must be like.
#pragma once

#include "platform/types.h"

#include <array>
#include <span>
#include <string>

struct VerifyEntry {
    u32 size;
    u32 crc;
};

inline constexpr i32 kContainers = 4;

// Files that the disc doesn't keep in a container. There they have the same path without "disc/".
inline constexpr i32 kLooseFiles = 8;
inline constexpr i32 kIndexFile = 0, kMenuProgram = 1, kBootProgram = 7;
extern const std::array<const char *, kLooseFiles> kVerifyLoose;

struct Edition {
    bool isEnglish;
    const char *label;
    const char *marker; // the line that a finished installation leaves behind

    // SHA-1 of the boot program as it lies in the console's memory, of the menu program and of the containers' index.
    std::string boot, menu, index;

    // All files: those of container 0 by number, those of containers 1, 2 and 3, and the loose ones.
    std::array<u32, kContainers> counts;
    std::span<const VerifyEntry> verify;

    const VerifyEntry &loose(i32 file) const { return verify[verify.size() - kLooseFiles + file]; }

    // Where a file lies below the data folder: "zuq4us2/00417.bin", "disc/SLUS_582.13".
    std::string path(u32 number) const;
};

extern const Edition kEnglishEdition, kSpanishEdition;
const Edition &Edition_Of(bool isEnglish);
