// Makes a block of a disc file ready where it lies: turns its offsets into addresses and checks them in the same pass.
//
//     Binder file(model);
//     for (BurstPart &part : file.list<BurstPart>(model->parts, model->partCount)) {
//         file.check(part.texture, model->textureCount);
//         file.list<BurstTriangle>(part.triangles, part.triangleCount);
//     }
//     file.need();
//
// Players replace disc files. A list that isn't there whole is empty, and the block is no longer sound: leave it out,
// or end the program with need().
#pragma once

#include "core/ref.h"
#include "sys/files/file.h"

#include <algorithm>
#include <span>

class Binder {
public:
    // Offsets count units from the start: words in a stage's record, bytes elsewhere.
    explicit Binder(const void *start, u32 unit = 1)
        : start_(Ref(start).address()), unit_(unit), room_(File_GetRoom(start)), left_(kTimes * room_)
    {
    }

    template <class T>
    std::span<T> list(u64 offset, i64 count)
    {
        if (count == 0)
            return {at<T>(offset), 0};
        const u64 most = std::min(offset < room_ ? room_ - offset : 0, left_) / sizeof(T);
        if (!check(count > 0 && static_cast<u64>(count) <= most)) {
            left_ = 0;
            return {};
        }
        left_ -= static_cast<u64>(count) * sizeof(T);
        return {at<T>(offset), static_cast<std::size_t>(count)};
    }

    // Some of a longer list. For none of it, the first one may be any number.
    template <class T>
    std::span<T> list(u64 offset, i64 first, i64 count)
    {
        if (count == 0)
            return {};
        const bool isInside = check(offset <= room_) && check(first, i64{room_} + 1);
        return isInside ? list<T>(offset + static_cast<u64>(first) * sizeof(T), count) : std::span<T>();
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
        return list(item, 1).data();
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
        return check(offset <= room_) ? std::span<T>{at<T>(offset), (room_ - offset) / sizeof(T)} : std::span<T>();
    }

    // Numbers that choose from a list of so many.
    bool check(i64 number, i64 count) { return check(number >= 0 && number < count); }
    bool check(bool isRight)
    {
        isSound_ &= isRight;
        return isRight;
    }

    bool isSound() const { return isSound_; }
    void need() const
    {
        if (!isSound_)
            File_Refuse(Ref<void>::at(start_));
    }

private:
    static constexpr u64 kTimes = 64; // that a byte may be asked for: lists that lead back to themselves end

    template <class T>
    T *at(u64 offset) const
    {
        return Ref<T>::at(start_ + static_cast<u32>(offset));
    }

    u32 start_, unit_, room_;
    u64 left_;
    bool isSound_ = true;
};
