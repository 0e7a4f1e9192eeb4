// The frame's list of draws, told or cut short to find rendering faults.
#pragma once

namespace sdlgpu {

// KLX_HUD_GEOMETRY_LOG, before anything else happens to the list.
void ListTraces_LogHud();

// KLW_GS_VERBOSE, KLW_GPU_CUT, KLW_GPU_DUMP and KLW_GPU_TAIL.
void ListTraces_Run();

// KLX_TAG_PRESENT_AUDIT.
void ListTraces_AuditTag();

} // namespace sdlgpu
