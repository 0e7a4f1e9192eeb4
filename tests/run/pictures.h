// Pictures that the program has taken of itself, and what can be seen on them.
#pragma once

#include "tests/disc/canvas.h"

#include <functional>
#include <string>
#include <vector>

// How far a part of the screen is from a picture, from 0 to 255. Only the picture's opaque dots count.
double differenceAt(const Canvas &screen, i32 x, i32 y, const Canvas &picture);

// In the order in which they were taken.
class Pictures {
public:
    explicit Pictures(const std::string &folder);

    // Goes on to the next picture that shows it. Returns 0 when there is none.
    bool findNext(const std::function<bool(const Canvas &screen)> &shows);

    // The rest, one after the other.
    void forRest(const std::function<void(const Canvas &screen)> &look);

private:
    std::vector<std::string> files_;
    std::size_t next_ = 0;
};
