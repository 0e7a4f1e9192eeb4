// For tests that run the installer's steps by themselves: what they have said.
#pragma once

#include "setup/install/progress.h"

#include <vector>

// What other tests of the process have left is gone.
inline void beginRun()
{
    Progress_Clear();
    Progress_SetCancelled(false);
}

inline std::vector<std::string> takeLines()
{
    std::vector<std::string> lines;
    for (std::string line; Progress_Take(&line);)
        lines.push_back(line);
    return lines;
}
