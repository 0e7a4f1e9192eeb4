// Starts the game with disc files that a test has changed.
#pragma once

#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gtest/gtest.h>

// Two against two, for some seconds.
const std::map<std::string, std::string> kBattle = {{"KLW_TAG", "22"}, {"KLW_AT", "60"}};
constexpr char kPlayed[] = "klw: tick 60 ";

class ChangedFiles : public testing::Test {
protected:
    ChangedFiles();

    // Until the title is shown, which needs no player, or until the game says this.
    ProgramRun start(std::map<std::string, std::string> environment = {},
                     const std::string &until = "the recorded input has ended") const;

    ProgramRun play() const { return start(kBattle, kPlayed); }

    std::string pathOf(const std::string &key) const { return folder / ("gamedata/" + key); }

    TestFolder folder;
};

std::string keyOf(i32 file); // where it lies below the data

// Words of a file that change.
struct FileWord {
    i32 entry; // of the pack; 0 for where the entries lie
    u32 byte;
    u32 value;
};

// In a menu archive they lie in one of its members, which are packed. 0 for another file.
std::string changeWords(const std::string &file, i32 member, const std::vector<FileWord> &words);
