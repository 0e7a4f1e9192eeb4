// Ref<T>: a pointer that takes four bytes in a game record.
//
// All game data, the game's stack and the program itself lie below 4 GB, so records keep the console's layout:
// disc data is used in place, and saved states and replays can be copied as bytes. T may be a function type.
#pragma once

#include "platform/types.h"

#include <cstdio>
#include <cstdlib>
#include <type_traits>

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(T *target) : address_(checked(target)) {}

    static Ref at(u32 address)
    {
        Ref ref;
        ref.address_ = address;
        return ref;
    }

    u32 address() const { return address_; }
    T *get() const { return reinterpret_cast<T *>(std::uintptr_t{address_}); }
    operator T *() const { return get(); }
    T *operator->() const requires std::is_class_v<T> { return get(); }

private:
    // A host pointer in a game record would be cut silently and crash much later, so it ends the program here.
    static u32 checked(T *target)
    {
        const auto address = reinterpret_cast<std::uintptr_t>(target);
        if (address > 0xFFFFFFFF) {
            std::fprintf(stderr, "klw: host address %p in a game record\n", reinterpret_cast<void *>(address));
            std::abort();
        }
        return static_cast<u32>(address);
    }

    u32 address_;
};
