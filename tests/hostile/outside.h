// What somebody who means harm, or has a fault, may send: valid samples with changes, and noise. The same in every run.
#pragma once

#include "tests/disc/draw.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include <chrono>
#include <cstdlib>

// Does a step so many times, and then for as long as KLX_HOSTILE_SECONDS says.
template <typename Step>
void tryHostile(i32 times, Step step)
{
    const char *const seconds = std::getenv("KLX_HOSTILE_SECONDS");
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds ? std::atoi(seconds) : 0);
    for (i32 i = 0; i < times || std::chrono::steady_clock::now() < end; i++) {
        step();
        if (testing::Test::HasFatalFailure())
            return;
    }
}

class Outside : public Draw {
public:
    using json = nlohmann::json;

    Outside() : Draw(1) {}

    std::string noise(u32 longest);
    std::string change(std::string bytes);
    json change(json value); // parts of it become others, also of another kind, or are missing

private:
    json anyValue(const json &whole);
};
