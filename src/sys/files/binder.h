// Makes a block of a disc file ready where it lies: turns its offsets into addresses.
//
//     Binder file(model);
//     for (BurstPart &part : file.list<BurstPart>(model->parts, model->partCount)) {
//         file.check(part.texture, model->textureCount);
//         file.list<BurstTriangle>(part.triangles, part.triangleCount);
//     }
//     file.need();
//
// Players replace disc files. A list that isn't there whole is empty, and the block no longer sound.
#pragma once

#include "core/ref.h"
#include "sys/files/file.h"

#include <span>

class Binder {
public:
    // Offsets count units from the start: words in a stage's record, bytes elsewhere.
    explicit Binder(const void *start, u32 unit = 1)
        : start_(Ref(static_cast<const u8 *>(start)).address()), unit_(unit), room_(File_GetRoom(start)),
          left_(kTimes * room_)
    {
    }

    template <class T>
    std::span<T> list(u64 offset, i64 count)
    {
        const u64 size = static_cast<u64>(count) * sizeof(T);
        const bool isThere = count == 0 || (count > 0 && count <= room_ && offset + size <= room_ && size <= left_);
        check(isThere);
        left_ -= isThere ? size : left_;
        return {Ref<T>::at(start_ + static_cast<u32>(offset)).get(), isThere ? static_cast<std::size_t>(count) : 0};
    }

    // Some of a longer list.
    template <class T>
    std::span<T> list(u64 offset, i64 first, i64 count)
    {
        return check(first, room_) ? list<T>(offset + static_cast<u64>(first) * sizeof(T), count) : std::span<T>();
    }

    // What lies below the block itself is still an offset: several may use the same data.
    template <class T>
    std::span<T> list(Ref<T> *items, i64 count)
    {
        const u32 place = items->address();
        const auto found = list<T>(place < start_ ? u64{place} * unit_ : place - start_, count);
        *items = found.data();
        return found;
    }

    template <class T>
    T *one(Ref<T> *item)
    {
        return list(item, 1).empty() ? nullptr : item->get();
    }

    // 0 and -1 stand for nothing.
    template <class T>
    T *maybe(Ref<T> *item)
    {
        if (item->address() == 0xFFFFFFFF)
            *item = nullptr;
        return *item ? one(item) : nullptr;
    }

    // As many as there are from an offset to the end of the file.
    template <class T = u8>
    std::span<T> rest(u64 offset)
    {
        return check(offset <= room_)
                   ? std::span<T>{Ref<T>::at(start_ + static_cast<u32>(offset)).get(), (room_ - offset) / sizeof(T)}
                   : std::span<T>();
    }

    bool check(bool isRight) { return isSound_ &= isRight, isRight; }
    bool check(i64 number, i64 count) { return check(number >= 0 && number < count); } // a place in a list

    bool isSound() const { return isSound_; }
    void need() const
    {
        if (!isSound_)
            File_Refuse(Ref<void>::at(start_));
    }

private:
    static constexpr u64 kTimes = 64; // that a byte may be asked for: lists that lead back to themselves end

    u32 start_, unit_, room_;
    u64 left_;
    bool isSound_ = true;
};
