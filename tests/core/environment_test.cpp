/*
 * Checks that Port_GetEnv remembers its first answer for each name, a missing variable included,
 * whatever the environment holds later.
 */
#include "core/environment.h"

#include "platform/types.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

namespace {

TEST(Environment, AVariableKeepsWhatItHeldWhenItWasFirstAskedFor)
{
    setenv("KLW_TEST_SET", "1", 1);
    EXPECT_STREQ(Port_GetEnv("KLW_TEST_SET"), "1");
    EXPECT_EQ(Port_GetEnv("KLW_TEST_UNSET"), nullptr);
    unsetenv("KLW_TEST_SET");
    setenv("KLW_TEST_UNSET", "2", 1);
    EXPECT_STREQ(Port_GetEnv("KLW_TEST_SET"), "1");
    EXPECT_EQ(Port_GetEnv("KLW_TEST_UNSET"), nullptr);
}

// The names come in one buffer after the other, which may lie where another one lay.
TEST(Environment, AnyNumberOfNamesIsToldApartByTheirText)
{
    const auto name = [](i32 i) { return "KLW_TEST_" + std::to_string(i); };
    constexpr i32 kNames = 1000;
    for (i32 i = 0; i < kNames; i++) {
        // Each variable holds its own name, so an answer meant for another name would show. It is
        // removed again at once, which leaves the second loop nothing but the remembered answers.
        setenv(name(i).c_str(), name(i).c_str(), 1);
        EXPECT_EQ(Port_GetEnv(name(i).c_str()), name(i));
        unsetenv(name(i).c_str());
    }
    for (i32 i = 0; i < kNames; i++)
        EXPECT_EQ(Port_GetEnv(name(i).c_str()), name(i));
}

} // namespace
