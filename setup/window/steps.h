// How far a run is, from the lines that its installer writes (setup/install/worker.h).
#pragma once

#include "platform/types.h"

#include <string>
#include <vector>

enum StepState : i32 { kStepPending, kStepRunning, kStepOk, kStepSkipped, kStepFailed };

struct StepRow {
    std::string name;
    StepState state = kStepPending;
    u64 bytes = 0, bytesTotal = 0;
    u32 files = 0, filesTotal = 0;
    double best = 0; // the highest part of it that was done, up to 1
};

struct SetupRun {
    std::vector<StepRow> rows;
    std::string activity;
    bool isPackage = false;  // the step fetches or unpacks a download
    std::string githubCode;  // the player has to enter it, or "login"
    std::string launcher;    // the game, once all is done
    std::string error;       // why the run has stopped
    bool showsError = false; // since the log can't be opened
    i32 percentHeard = 0;    // of the step
    u64 start = 0;           // by the clock
};

extern SetupRun gRun;

// Takes in a line. What isn't understood changes nothing.
void Steps_Take(const std::string &line);

StepRow *Steps_Running(); // null between steps
double Steps_RunPercent();
