#include "core/environment.h"

#include "core/host_state.h"
#include "sys/types.h"

#include <atomic>
#include <cstdlib>
#include <mutex>

namespace {

struct Entry {
    const char *name;
    const char *value;
};
constexpr u32 kMaxEntries = 256;

PORT_HOST_STATE Entry sEntries[kMaxEntries];
PORT_HOST_STATE std::atomic<u32> sCount;
PORT_HOST_STATE std::mutex sAppend;

} // namespace

const char *Port_GetEnv(const char *name)
{
    const u32 count = sCount.load(std::memory_order_acquire);
    for (u32 i = 0; i < count; i++) {
        if (sEntries[i].name == name)
            return sEntries[i].value;
    }

    const char *value = std::getenv(name);
    std::lock_guard lock(sAppend);
    const u32 next = sCount.load(std::memory_order_relaxed);
    if (next < kMaxEntries) {
        sEntries[next] = {name, value};
        sCount.store(next + 1, std::memory_order_release);
    }
    return value;
}

bool Port_EnvIsZero(const char *name)
{
    const char *const value = Port_GetEnv(name);
    return value && std::atoi(value) == 0;
}

const char *Port_GetTestEnv(const char *name)
{
    return Port_GetEnv("KLX_RENDER_TEST") ? Port_GetEnv(name) : nullptr;
}
