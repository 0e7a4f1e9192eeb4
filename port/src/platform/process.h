// The running program and others that it starts.
#pragma once

#include "platform/types.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

// The program's full path. Returns false when it is unknown or doesn't fit.
bool Process_ProgramPath(char *path, i32 size);

// Whether another file, or none, lies there by now.
bool Process_IsReplaced();

i32 Process_Id();

// The variables of this program's environment, as a list that ends with null.
char **Process_Environment();

// When the terminal is closed, this program ends as one that is asked to. One that was started to outlive it does.
void Process_EndWithTerminal();

// Arguments or variables as the system takes them: with null at the end. They belong to the texts.
std::vector<char *> Process_List(std::vector<std::string> &texts);

// Starts a program that runs on its own, with an argument list that no shell reads. Both lists end with null; the first
// argument is the program's path. It runs in this program's folder unless another is given. A background program gets
// only the time that nobody else wants.
bool Process_Start(char *const arguments[], char *const environment[], const char *folder = nullptr);
bool Process_StartInBackground(char *const arguments[], char *const environment[]);

// Goes on as another program, with this one's arguments. Returns only if that can't be done.
void Process_Become(const std::string &program);

// A program that this one watches. It can read nothing, and what it writes to its two output streams comes back.
struct ProcessSetup {
    std::vector<std::string> arguments; // the first is the program's path, or a name that PATH leads to
    std::string folder = {};            // where it runs; this program's own if empty
    std::map<std::string, std::optional<std::string>> variables =
        {}; // how its environment differs; nothing removes one
};

// Starts a program that runs on its own, with this program's output streams. Returns 0, or the system's error number.
i32 Process_StartAlone(const ProcessSetup &setup);

class ChildProcess {
public:
    ChildProcess() = default;
    ChildProcess(const ChildProcess &) = delete;
    ~ChildProcess(); // ends the program by force, if it still runs

    // Once for each object. Returns 0, or the system's error number.
    i32 start(const ProcessSetup &setup);

    // Waits until there is something new, at most for this time. What the program has written since the last call is
    // added to the output. A full pipe holds the program up, so somebody has to go on reading.
    void wait(i32 milliseconds, std::string *output);

    // Nothing while it runs. The signal that ended it, if any, as a negative number.
    std::optional<i32> exitCode();

    void askToEnd();
    void kill();

private:
    void read(std::string *output);
    void signal(i32 number);

    i32 process_ = 0;
    i32 output_ = -1;
    std::optional<i32> exitCode_;
};

// Runs a program to its end.
struct ProcessResult {
    i32 error = 0; // why it couldn't be started
    i32 exitCode = 0;
    bool wasLate = false; // it was ended by force after the time limit
    std::string output;   // its end, when there was more than the limit
};
ProcessResult Process_Run(const ProcessSetup &setup, i32 millisecondLimit, std::size_t outputLimit);
