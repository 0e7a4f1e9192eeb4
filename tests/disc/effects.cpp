#include "tests/disc/effects.h"

#include "tests/disc/archive.h"

// An entry of zeros is a set of textures or of emitters with nothing in it.
Bytes writeEffectPack()
{
    constexpr std::size_t kEntries = 616, kNothing = 64;

    return writeArchive(std::vector<Bytes>(kEntries, Bytes().zeros(kNothing)));
}
