// What a step of the installer ends with.
#pragma once

#include "setup/install/progress.h"

// The reason that it stops with, or "" when it doesn't.
template <class Work>
std::string reasonOf(Work work)
{
    try {
        work();
    } catch (const Stop &stop) {
        return stop.text;
    }
    return "";
}
