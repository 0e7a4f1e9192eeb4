// What somebody who means harm, or has a fault, may send: valid samples with changes, and noise. The same in every run.
#pragma once

#include "platform/types.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include <chrono>
#include <cstdlib>
#include <random>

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

class Outside {
public:
    using json = nlohmann::json;

    u32 below(u32 limit) { return static_cast<u32>(random_()) % limit; }
    template <typename List>
    const auto &any(const List &list)
    {
        return *std::next(std::begin(list), below(static_cast<u32>(std::size(list))));
    }

    std::string noise(u32 longest);
    std::string change(std::string bytes);
    json change(json value); // parts of it become others, also of another kind, or are missing

private:
    json anyValue(const json &whole);

    std::mt19937 random_{1};
};
