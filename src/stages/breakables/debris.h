// Pieces that fly, tumble and fall.
#pragma once

#include "core/math/types.h"

struct StgContacts;

void StgRigid_Init();
void StgRigid_Reset();
void StgRigid_Term();
void StgRigid_Update();

// Returns the body's number, or -1 when there are too many. Without contacts it falls through the ground.
i32 StgRigid_Create(const Vec4 *position, Real radius, StgContacts *contacts);
void StgRigid_Launch(i32 body, const Vec4 *direction, i32 material);
void StgRigid_Release(i32 body);
i32 StgRigid_GetMatrix(Mtx *out, i32 body); // 0 when there is no such body
