#include "actions/balance.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

TEST(Balance, ChangesTheCharactersThatNeedIt)
{
    EXPECT_EQ(KlxBalance_Rule(16)->superDamage[0], 7000);
    EXPECT_EQ(KlxBalance_Rule(16)->superDamage[1], 7500);
    EXPECT_EQ(KlxBalance_Rule(16)->blastGainDamping, 5);
    EXPECT_EQ(KlxBalance_Rule(54)->superPercent[2], 10);
    EXPECT_EQ(KlxBalance_Rule(227)->protectionPercent, -10);
    EXPECT_EQ(KlxBalance_Rule(181)->flies, 1);

    i32 changed = 0;
    for (i32 character = 0; character < 256; character++) {
        const auto *cells = reinterpret_cast<const u8 *>(KlxBalance_Rule(character));
        changed += std::any_of(cells, cells + sizeof(KlxBalanceRow), [](u8 cell) { return cell != 0; });
    }
    EXPECT_EQ(changed, 130);
}

TEST(Balance, StrangersShareTheLastRow)
{
    EXPECT_EQ(KlxBalance_Rule(256), KlxBalance_Rule(255));
    EXPECT_EQ(KlxBalance_Rule(-1), KlxBalance_Rule(255));
}

} // namespace
