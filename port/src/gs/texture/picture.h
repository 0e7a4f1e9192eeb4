// Makes the picture for a texture that the cache doesn't have yet.
//
// It is decoded from GS memory, unless a texture pack or the menu text renderer has something better.
#pragma once

#include "platform/types.h"

struct GsTexCacheEntry;
struct GsTexRequest;

// Makes the back end's texture and fills in what the entry says about it; 0 when it can't be made now.
i32 Picture_Make(const GsTexRequest &request, GsTexCacheEntry *entry);
