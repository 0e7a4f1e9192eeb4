// Frame buffers live with the back end. Here the game's reads and writes of their GS memory reach them.
#pragma once

#include "platform/types.h"

// Keeps the frame at this page in the snapshot target; 0 when there is none to keep.
i32 GsGpu_Snapshot(i32 base);

// 512 x 448 pixels of red, green, blue, alpha; 0 when the frame cannot be read.
i32 GsGpu_ReadFrame(i32 base, u8 *out);

// The game wrote an image into its first or second frame buffer.
void GsGpu_FbUpload(i32 second);

// GS memory was replaced as a whole: nothing the back end holds belongs to it any more.
void GsGpu_PagesMoved();

// Around the triangles of the stage's boundary, so that their writer can mark them. The end returns the depth left.
void Port_BoundaryBegin();
i32 Port_BoundaryEnd();
i32 Port_BoundaryDrawing();

// The tag-team HUD's camera for the trace of render tests. Returns the trace setting, or null when nothing is traced.
const char *Port_TagHudView(const float view[16], const float projection[16], float nearPlane);
void Port_TagHudTrace(i32 actor, i32 front, i32 kind, const float basis[4], const float own[3], const float pos[3],
                      const float head[3], const float screen[3], const float marker[2], const float radar[5]);
