// What lies at an address of this process. Uses neither the heap nor buffered streams, so a crash report can ask.
#pragma once

#include "platform/types.h"

struct Mapping {
    u64 start;
    u64 end;
    bool readable;
    bool executable;
    u64 moduleBase;
    char module[512]; // the full path of the program or library that lies there; empty for other memory
};

bool Mapping_Find(u64 address, Mapping *mapping);
