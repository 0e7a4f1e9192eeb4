/*
 * Keeps environment variables in hash buckets of linked entries. Port_GetEnv walks the name's
 * bucket and, on a miss, remember asks the system and puts the answer in front. Unset variables
 * are kept too, as null.
 */
#include "core/environment.h"

#include "platform/clock.h"

#include <atomic>
#include <cstdlib>
#include <string>
#include <string_view>

namespace {

// Drawing asks thousands of times a frame, on several threads: entries never change or go away, so readers need no
// lock.
struct Entry {
    std::string name;
    const char *value;
    Entry *next;
};
constinit std::atomic<Entry *> sEntries[256];

const char *remember(std::atomic<Entry *> *entries, const char *name)
{
    auto *entry = new Entry{name, std::getenv(name), *entries};
    // A failed exchange stores the current head in entry->next, so the next try links correctly.
    // Two threads that miss together may add the same name twice.
    while (!entries->compare_exchange_weak(entry->next, entry)) {
    }
    return entry->value;
}

} // namespace

const char *Port_GetEnv(const char *name)
{
    const std::string_view wanted(name);
    std::atomic<Entry *> *entries = &sEntries[std::hash<std::string_view>()(wanted) % std::size(sEntries)];
    for (const Entry *entry = *entries; entry; entry = entry->next) {
        if (entry->name == wanted)
            return entry->value;
    }
    return remember(entries, name);
}

bool Port_EnvIsZero(const char *name)
{
    const char *const value = Port_GetEnv(name);
    // Text without a leading number also counts as zero; an unset variable doesn't.
    return value && std::atoi(value) == 0;
}

const char *Port_GetTestEnv(const char *name)
{
    return Port_GetEnv("KLX_RENDER_TEST") ? Port_GetEnv(name) : nullptr;
}

void Port_TestSlow(i32 point)
{
    // In the order of SlowPoint, which indexes it.
    static constexpr const char *kPoints[] = {"KLW_TEST_SLOW_READ", "KLW_TEST_SLOW_START", "KLW_TEST_SLOW_BLANK"};
    const char *milliseconds = Port_GetEnv(kPoints[point]);
    if (milliseconds)
        Clock_Sleep(static_cast<u64>(std::atoi(milliseconds)));
}
