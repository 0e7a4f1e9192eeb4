// The program with the files that it needs, in a folder of its own.
#pragma once

#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <csignal>

class Installation {
public:
    // What start() ends with when the start went well.
    static constexpr i32 kStarted = -SIGSEGV;

    Installation()
    {
        folder.link(kGame, "Klexane");
        folder.link(kGame + ".dat", "Klexane.dat");
        folder.link(kSampleData, "gamedata");
    }

    // Runs the program up to its main, where it crashes on purpose.
    ProgramRun start(std::map<std::string, std::string> environment = {}, const std::string &program = "Klexane") const
    {
        environment["KLW_CRASH_TEST"] = "1";
        return runProgram({.program = folder / program, .environment = environment, .folder = folder.path()});
    }

    TestFolder folder;
};
