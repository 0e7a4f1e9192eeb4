// Bytes: what the writers of the sample game data build their files from.
#pragma once

#include "platform/types.h"

#include <cstring>
#include <string_view>
#include <vector>

class Bytes {
public:
    // Any plain value or record, as it lies in memory.
    template <class T>
    Bytes &put(const T &value)
    {
        const auto *bytes = reinterpret_cast<const u8 *>(&value);
        data_.insert(data_.end(), bytes, bytes + sizeof value);
        return *this;
    }
    Bytes &u8s(std::initializer_list<int> values)
    {
        for (const int value : values)
            data_.push_back(static_cast<u8>(value));
        return *this;
    }
    Bytes &u32s(std::initializer_list<u32> values)
    {
        for (const u32 value : values)
            put(value);
        return *this;
    }
    Bytes &text(std::string_view text)
    {
        data_.insert(data_.end(), text.begin(), text.end());
        data_.push_back(0);
        return *this;
    }
    Bytes &add(const u8 *bytes, std::size_t count)
    {
        data_.insert(data_.end(), bytes, bytes + count);
        return *this;
    }
    Bytes &add(const Bytes &other) { return add(other.data(), other.size()); }
    Bytes &zeros(std::size_t count)
    {
        data_.resize(data_.size() + count);
        return *this;
    }
    Bytes &cut(std::size_t size)
    {
        data_.resize(size);
        return *this;
    }
    Bytes &align(std::size_t unit)
    {
        data_.resize((data_.size() + unit - 1) / unit * unit);
        return *this;
    }

    // Overwrites what stands at a place, such as an offset that was not known before.
    template <class T>
    Bytes &set(std::size_t at, const T &value)
    {
        std::memcpy(data_.data() + at, &value, sizeof value);
        return *this;
    }

    u32 size() const { return static_cast<u32>(data_.size()); }
    const u8 *data() const { return data_.data(); }
    u8 *data() { return data_.data(); }

private:
    std::vector<u8> data_;
};
