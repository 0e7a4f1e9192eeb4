// What all kinds of effects have alike.
//
// A kind is a manager task, which the effect layer creates for the battle, and a list of instances under it. Whoever
// starts an instance gets its task as a handle. Handles stay valid addresses for the whole battle, but their effect may
// have ended, so every call with one begins with EftKind_Get.
#pragma once

#include "objects/pool.h"
#include "sys/tasks/task.h"

#include <cstring>

// Bit 0 of the word `flags` in an instance's record.
constexpr u32 kEftAlive = 1;

// Cleared records from the current arena, for a manager's Init.
template <class T>
T *EftKind_New(u32 count = 1)
{
    const u32 size = static_cast<u32>(sizeof(T)) * count;
    void *records = BtlPool_Alloc(BtlPool_GetCurrent(), size);
    std::memset(records, 0, size);
    return static_cast<T *>(records);
}

// For an instance's Init: its record, cleared and alive.
template <class T>
T *EftKind_Begin(BtlTask *task)
{
    T *record = static_cast<T *>(task->work.get());
    std::memset(static_cast<void *>(record), 0, sizeof(T));
    record->flags = kEftAlive;
    return record;
}

// The record behind a handle; null when that effect has ended, or is none of this kind.
template <class T>
T *EftKind_Get(const BtlTask *handle, const BtlTaskClass &kind)
{
    if (!handle || handle->taskClass != &kind || !handle->work)
        return nullptr;
    T *record = static_cast<T *>(handle->work.get());
    return record->flags & kEftAlive ? record : nullptr;
}
