// The light that burns where two beams meet.
#pragma once

#include "core/math/types.h"

struct BtlTask;

struct EftClashSparkReq {
    Vec4 position, direction;
    Real scale;
    i32 actor; // whose changes hide it
};
BtlTask *EftClashSpark_Create(const EftClashSparkReq *request); // null when there are too many

// These leave a spark alone that has ended.
void EftClashSpark_Stop(BtlTask *spark);
void EftClashSpark_SetPos(BtlTask *spark, const Vec4 *position);
