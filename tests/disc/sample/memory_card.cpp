// The figures that stand for saves in the console's own card browser. Nobody looks at them here.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/sample.h"

namespace {

constexpr u32 kSaveIconSize = 40090;
constexpr u32 kReplayIconSize = 48778;

const SampleFile cardIcons(478, [] {
    return pack(writeArchive({Bytes().zeros(kSaveIconSize), Bytes().zeros(kReplayIconSize)}));
});

} // namespace
