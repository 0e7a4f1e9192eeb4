// Runs a program as a player would, and collects what it says:
//
//     ProgramRun run = runProgram({.program = kGame, .environment = {{"KLW_DATA", folder / "none"}}});
//     EXPECT_EQ(run.exitCode, 2);
#pragma once

#include "platform/types.h"
#include "tests/places.h"
#include "tests/platform/threads.h"

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <map>
#include <string>
#include <vector>

inline const std::string kGame = kGameProgram;
inline const std::string kSampleData = std::getenv("KLW_DATA"); // or another disc (tests/environment.cpp)

struct ProgramStart {
    std::string program;
    std::map<std::string, std::string> environment = {}; // all of it but PATH, HOME and empty settings
    std::vector<std::string> arguments = {};
    std::string folder = ".";         // where it runs
    bool withStreams = true;          // without them, its output streams are closed
    std::string until = {};           // ends the program once it has said this, for one that runs for ever
    std::atomic<i32> *toGo = nullptr; // programs that end together: how many haven't said it yet
    std::chrono::seconds limit = kPatience;
};

struct ProgramRun {
    i32 exitCode; // the signal that ended it, if any, as a negative number
    std::string output;
    std::string errors;
};

ProgramRun runProgram(const ProgramStart &start);
