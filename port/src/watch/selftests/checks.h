// Counts the checks of a self-test and prints a line for each.
#pragma once

#include "platform/types.h"

#include <cstdio>

inline const char *verdictOf(bool isRight)
{
    return isRight ? "PASS" : "FAIL";
}

class Checks {
public:
    explicit Checks(const char *title) : title_(title) {}

    void expect(const char *check, bool isRight)
    {
        std::printf("%s: %s %s\n", title_, check, verdictOf(isRight));
        checks_++;
        failures_ += !isRight;
    }

    i32 finish(const char *title) const // the number of failures
    {
        std::printf("%s: checks=%d failures=%d\n", title, checks_, failures_);
        return failures_;
    }

private:
    const char *title_;
    i32 checks_ = 0, failures_ = 0;
};
