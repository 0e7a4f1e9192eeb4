// Battle objects that shots throw and raise: models out of effect packs.
#pragma once

#include "core/math/types.h"

struct BtlResFiles;

// The record stays the caller's and must last as long as the object. Returns its id, or -1.
i32 EftObj_Create(BtlResFiles *record, u8 *model);
void EftObj_Destroy(i32 id);

void EftObj_SetPos(i32 id, const Vec4 *position);
void EftObj_SetRot(i32 id, const Vec4 *rotation);
void EftObj_UpdateMtx(i32 id); // after these two
void EftObj_SetMtx(i32 id, const Mtx *world);
void EftObj_SetVisible(i32 id, i32 on);

void EftObj_PlayAnim(i32 id, i32 clip, i32 mode); // 1 once, 2 in a loop
i32 EftObj_IsAnimPlaying(i32 id);
