// The whole program, played with a pad by what a blind player hears.
#pragma once

#include "tests/run/folder.h"
#include "tests/run/live_pad.h"

#include <gtest/gtest.h>

#include <functional>

class HeardGame : public testing::Test {
protected:
    // The progress step that the game starts with.
    explicit HeardGame(const char *step);

    void play(const std::function<void(LivePad &)> &player);

private:
    TestFolder folder_;
    const char *step_;
};
