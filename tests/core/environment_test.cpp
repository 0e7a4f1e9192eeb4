#include "core/environment.h"

#include "sys/types.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>
#include <vector>

namespace {

TEST(Environment, AVariableKeepsWhatItHeldWhenItWasFirstAskedFor)
{
    static const char kSet[] = "KLW_TEST_SET", kUnset[] = "KLW_TEST_UNSET";
    setenv(kSet, "1", 1);
    EXPECT_STREQ(Port_GetEnv(kSet), "1");
    EXPECT_EQ(Port_GetEnv(kUnset), nullptr);
    unsetenv(kSet);
    setenv(kUnset, "2", 1);
    EXPECT_STREQ(Port_GetEnv(kSet), "1");
    EXPECT_EQ(Port_GetEnv(kUnset), nullptr);
}

TEST(Environment, MoreNamesThanTheCacheHoldsAreStillAnswered)
{
    std::vector<std::string> names;
    for (i32 i = 0; i < 300; i++)
        names.push_back("KLW_TEST_" + std::to_string(i));
    for (const std::string &name : names)
        setenv(name.c_str(), name.c_str(), 1);
    for (i32 round = 0; round < 2; round++) {
        for (const std::string &name : names)
            EXPECT_STREQ(Port_GetEnv(name.c_str()), name.c_str());
    }
}

} // namespace
