// The sample game data: a small set of our own in every format that the game reads, so that the program runs without a
// disc. The files of tests/disc/sample write it when the program is built, a source file for each theme:
//
//     static const SampleFile music(2070, [] { return writeTone(440); });
//     static const SampleFile movie("disc/DATA/WQ4USOP.PSS", [] { return Bytes().zeros(2048); });
//     static const SampleTable program("gVu1Prog0", writeVu1Prog0);
#pragma once

#include "tests/disc/bytes.h"

#include <filesystem>
#include <functional>
#include <string>

class SampleFile {
public:
    using Writer = std::function<Bytes()>;

    SampleFile(std::string path, Writer write);
    SampleFile(i32 id, Writer write);
    SampleFile(i32 id, i32 original); // the same file under another number

    static void writeAll(const std::filesystem::path &folder);

private:
    std::string path_;
    Writer write_;
    std::string original_;
    const SampleFile *next_;
};

// A table of the boot program that needs more than the numbers in tables.txt.
class SampleTable {
public:
    using Writer = Bytes (*)();

    SampleTable(const char *name, Writer write);

    static const SampleTable *last();
    const SampleTable *next() const { return next_; }

    const char *name() const { return name_; }
    Bytes write() const { return write_(); }

private:
    const char *name_;
    Writer write_;
    const SampleTable *next_;
};
