/*
 * Gives out a stage's paths by number, and none without a table.
 */
#include "stages/path.h"

Ref<StgPathTable> gStgPaths;

i32 BtlStage_GetPathCount()
{
    return gStgPaths ? gStgPaths->count : 0;
}

const StgPath *BtlStage_GetPath(i32 path)
{
    return path >= 0 && path < BtlStage_GetPathCount() ? gStgPaths->paths + path : nullptr;
}
