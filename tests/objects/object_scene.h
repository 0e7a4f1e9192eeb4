// Fighters of the sample data as battle objects, for tests that need some.
#pragma once

#include "objects/object.h"
#include "objects/table.h"

#include <gtest/gtest.h>

class ObjectScene : public testing::Test {
protected:
    explicit ObjectScene(bool onCard = false);

    // The key of a slot with his files: a fixed one for the sides 0 and 1.
    static i32 load(i32 side, i32 character);
    static BtlObj *create(i32 side, i32 character);
};
