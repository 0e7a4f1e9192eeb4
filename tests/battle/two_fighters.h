// Two fighters with their parameters, but without bodies: enough for everything that only counts.
#pragma once

#include "battle/fighter/record.h"
#include "tests/disc/fighters/parameters.h"

#include <gtest/gtest.h>

#include <vector>

class TwoFighters : public testing::Test {
protected:
    TwoFighters();

    static void setCharacter(const BtlChar *owner, i32 character);
    static void giveAbility(BtlChar *owner, i32 ability);
    static void takeAbilities(BtlChar *owner);
    static void setAbilities(BtlChar *owner, const std::vector<i32> &abilities); // no others

    BtlChar *fighter, *other;
    BtlParamPack parameters[2];
};
