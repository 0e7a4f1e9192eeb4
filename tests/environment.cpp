// Tests and benchmarks run on the sample game data and leave the player's settings alone.
#include "tests/places.h"

#include <cstdlib>

namespace {

// Before the program's start looks at these.
[[gnu::constructor(101)]] void setEnvironment()
{
    setenv("KLW_DATA", kSampleFolder, 1);
    setenv("KLW_SETTINGS", "", 1);
}

} // namespace
