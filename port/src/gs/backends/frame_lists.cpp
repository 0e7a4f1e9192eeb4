/*
 * Resets the frame's lists and counters but leaves each target's valid flag alone, so its picture
 * carries over into the next frame.
 */
#include "gs/backends/frame_lists.h"

#include "gs/draw/records.h"

void GsBackend_EmptyFrame()
{
    GsDraw_EmptyLists();
    gsAnchor = 0;
    gsSkipped = 0;
    gsNative = 0;
    for (i32 i = 0; i < gsTargetCount; i++)
        gsTargets[i].draws = 0;
}
