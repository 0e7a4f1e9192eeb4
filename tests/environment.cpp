// Tests and benchmarks run on the sample game data and leave the player's settings and his online accounts alone.
#include "tests/places.h"

#include <cstdlib>

namespace {

// Before the program's start looks at these.
[[gnu::constructor(101)]] void setEnvironment()
{
    const char *const other = std::getenv("KLX_TEST_DATA"); // a disc drawn at random
    setenv("KLW_DATA", other ? other : kSampleFolder, 1);
    setenv("KLW_SETTINGS", "", 1);
    setenv("KLX_SIGNAL_SESSION_DIR", "/dev/null", 1); // where there is no room for any
}

} // namespace
