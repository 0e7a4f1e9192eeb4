// The sample game data: a small set of our own in every format that the game reads, so that the program runs without a
// disc. The files of tests/disc/sample write it when the program is built, a source file for each theme:
//
//     static const SampleFile music(2070, [] { return writeTone(440); });
//     static const SampleFile movie("disc/DATA/WQ4USOP.PSS", [] { return Bytes().zeros(2048); });
#pragma once

#include "tests/disc/bytes.h"

#include <filesystem>
#include <string>

class SampleFile {
public:
    using Writer = Bytes (*)();

    SampleFile(std::string path, Writer write);
    SampleFile(i32 id, Writer write);

    static void writeAll(const std::filesystem::path &folder);

private:
    std::string path_;
    Writer write_;
    const SampleFile *next_;
};
