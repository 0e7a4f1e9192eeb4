// How long the disc's own streams are, in vertical blanks. Both sides of an online match count with these, whatever
// files they have.
#pragma once

#include "platform/types.h"

#include <span>

struct StreamLengths {
    const char *folder;
    std::span<const i32> blanks; // by file number; 0 for a file that is no stream, -1 for one that loops
};
extern const std::span<const StreamLengths> kStreamLengths;

struct NamedStreamLength {
    const char *name;
    i32 blanks;
};
extern const std::span<const NamedStreamLength> kNamedStreamLengths;
