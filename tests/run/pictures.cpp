/*
 * Reads pictures from files and measures how far they are from drawn ones. A Pictures object lists
 * its files once, when it is made. Both of its searches then read them one at a time and move the
 * same position on, so a picture that either has passed is not looked at again.
 */
#include "tests/run/pictures.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace {

Canvas readPicture(const std::string &path)
{
    std::ifstream file(path, std::ios::binary);
    std::string format;
    u32 width = 0, height = 0, highest = 0;
    file >> format >> width >> height >> highest;
    // One blank ends the header. Left unread, it would shift every colour by a byte.
    file.get();
    std::vector<Colour> pixels(width * height);
    for (Colour &pixel : pixels) {
        char rgb[3] = {};
        file.read(rgb, sizeof(rgb));
        pixel = {static_cast<u8>(rgb[0]), static_cast<u8>(rgb[1]), static_cast<u8>(rgb[2])};
    }
    return Canvas(width, pixels);
}

} // namespace

double differenceAt(const Canvas &screen, i32 x, i32 y, const Canvas &picture)
{
    double sum = 0, count = 0;
    for (u32 v = 0; v < picture.height(); v++) {
        for (u32 u = 0; u < picture.width(); u++) {
            const u32 screenX = static_cast<u32>(x) + u, screenY = static_cast<u32>(y) + v;
            const Colour wanted = picture.at(u, v);
            // A negative place turns into a huge unsigned one, so this also leaves out dots to the
            // left of the screen or above it.
            if (wanted.a < 255 || screenX >= screen.width() || screenY >= screen.height())
                continue;
            const Colour seen = screen.at(screenX, screenY);
            sum += std::abs(seen.r - wanted.r) + std::abs(seen.g - wanted.g) + std::abs(seen.b - wanted.b);
            count += 3;
        }
    }
    // The mean is over colour channels: a single dot that is off by 30 in red alone gives 10. With
    // no dot to compare, the result is the farthest there is.
    return count ? sum / count : 255;
}

Pictures::Pictures(const std::string &folder)
{
    // With an error code a missing folder doesn't throw. It leaves the list empty, and findNext()
    // finds nothing.
    std::error_code missing;
    for (const auto &entry : std::filesystem::directory_iterator(folder, missing))
        files_.push_back(entry.path());
    // A directory is listed in no particular order, so the file names have to give it.
    std::ranges::sort(files_);
}

bool Pictures::findNext(const std::function<bool(const Canvas &screen)> &shows)
{
    while (next_ < files_.size()) {
        if (shows(readPicture(files_[next_++])))
            return true;
    }
    return false;
}

void Pictures::forRest(const std::function<void(const Canvas &screen)> &look)
{
    while (next_ < files_.size())
        look(readPicture(files_[next_++]));
}
