/*
 * Checks that KlxBalance_Rule answers 256 and -1 like 255.
 */
#include "actions/balance.h"

#include <gtest/gtest.h>

namespace {

TEST(Balance, StrangersShareTheLastRow)
{
    EXPECT_EQ(KlxBalance_Rule(256), KlxBalance_Rule(255));
    EXPECT_EQ(KlxBalance_Rule(-1), KlxBalance_Rule(255));
}

} // namespace
