// What all that burns around a fighter has alike.
#pragma once

#include "battle/scene.h"
#include "core/math/types.h"
#include "effects/kind.h"
#include "effects/random.h"

constexpr Real kEftColourUnit = 0.00392156862_r; // 1 / 255

Real EftAura_GetBodyScale(i32 fighter); // 1 for a usual figure

// A fighter who is seen through, because he stands before his own camera, has a faint aura, too.
Real EftAura_GetOpacity(i32 fighter, i32 isHisView);

// From a place part of the way to another one.
Vec4 EftAura_GetBetween(const Vec4 &from, const Vec4 &to, Real part);

// An entry of the common effects that holds such a record; all 0 when there is none.
template <class T>
const T *EftAura_GetParameters(i32 entry)
{
    return reinterpret_cast<const T *>(BtlScene_GetCommonEntry(entry));
}

// The record of a fighter's task; null when he has none.
template <class T>
T *EftAura_FindOf(const BtlTaskList *tasks, i32 fighter)
{
    for (const BtlTask *task = tasks->head; task; task = task->next)
        if (T *record = static_cast<T *>(task->work.get()); record->fighter == fighter)
            return record;
    return nullptr;
}
