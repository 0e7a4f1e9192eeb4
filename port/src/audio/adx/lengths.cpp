// Only an owner of the disc can add what is missing. A stream that isn't listed counts with the length of the installed
// one.
#include "audio/adx/lengths.h"

namespace {

constexpr i32 kPartition3[] = {204, 212, 182, 120, 714, 448, 214, 415};

constexpr StreamLengths kFolders[] = {
    {"zuq4us3", kPartition3},
};

constexpr NamedStreamLength kMovies[] = {
    {"WQ3USED.ADX", 8393},
    {"WQ3USOP.ADX", 5616},
};

} // namespace

const std::span<const StreamLengths> kStreamLengths = kFolders;
const std::span<const NamedStreamLength> kNamedStreamLengths = kMovies;
