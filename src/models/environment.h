// The drawing environments of battle models.
#pragma once

#include "platform/types.h"

// Of a view's models: its scissor, depth, no textures yet.
void BtlObjDraw_SetEnv();
// Textures replace what is there; the second context draws the light over it.
void ObjGs_AddTextureEnv();
// The second context adds by the picture's alpha.
void ObjGs_AddFadeEnv();

void ObjGs_AddFrame1(u32 mask);
void ObjGs_AddFrame2Alpha(u32 mask, u64 alpha);
void ObjGs_AddZbufBoth(bool keepDepth);

// Around a part that is drawn with its own alpha.
void ObjGs_AddFrameMaskOpaque(u32 mask);
void ObjGs_AddFrameMaskBlend(u32 mask);
