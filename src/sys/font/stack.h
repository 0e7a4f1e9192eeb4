// The stacks of styles and cursors: five levels are kept. Deeper ones are only counted, so that pushes and pops still
// meet.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/heap.h"

template <class T>
class FontStack {
public:
    void init()
    {
        entries_ = Heap_New<T>(kLevels);
        depth_ = 0;
    }
    void term()
    {
        Heap_Free(entries_);
        entries_ = nullptr;
    }
    void push(const T &value)
    {
        if (depth_ < kLevels)
            entries_[depth_] = value;
        depth_++;
    }
    void pop(T *value)
    {
        if (depth_ == 0)
            return;
        depth_--;
        if (depth_ < kLevels)
            *value = entries_[depth_];
    }

private:
    static constexpr u32 kLevels = 5;

    Ref<T> entries_;
    u32 depth_;
};
