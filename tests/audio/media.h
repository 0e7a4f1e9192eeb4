// Sound and video for tests, made by the programs that players of such files are measured by.
#pragma once

#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <stdexcept>

// The arguments in one text, separated by spaces.
inline void runTool(const std::string &program, const std::string &arguments, const std::string &folder)
{
    std::vector<std::string> list;
    for (std::size_t start = 0, end; start < arguments.size(); start = end + 1) {
        end = std::min(arguments.find(' ', start), arguments.size());
        list.push_back(arguments.substr(start, end - start));
    }
    const ProgramRun run = runProgram({.program = "/usr/bin/" + program, .arguments = list, .folder = folder});
    if (run.exitCode)
        throw std::runtime_error(program + " " + arguments + "\n" + run.errors);
}

inline void ffmpeg(const std::string &arguments, const TestFolder &folder)
{
    runTool("ffmpeg", "-v error -y " + arguments, folder.path());
}
