// The steps that an installation can have.
#pragma once

#include "platform/types.h"

#include <string_view>

enum StepId : i32 {
    kDiscStep,
    kDataStep,
    kTablesStep,
    kTestStep,
    kLanguageStep,
    kTextureStep,
    kPortugueseStep,
    // Those of a source checkout's script.
    kScriptRequirements,
    kScriptDisc,
    kScriptData,
    kScriptTables,
    kScriptEuropean,
    kScriptEnglish,
    kScriptBuild,
    kScriptTest,
    kStepIds,
};

struct StepKind {
    const char *name; // as the installer says it
    double weight = 5;
    const char *activity = "Preparing installation"; // what the player reads, unless the installer says more
    const char *download = "Downloading language pack";
};
extern const StepKind kStepKinds[kStepIds];

const StepKind &StepKind_Of(std::string_view name);
