/*
 * Asks how many players wait in the queues and keeps the latest numbers, with one record for duels
 * and one for teams. show is polled and hands out what is stored, while takeCounts finds by its
 * serial the record that an answer belongs to.
 */
#include "online/rooms/counts.h"

#include "core/timing.h"
#include "net/matchmaking.h"
#include "online/rooms/state.h"

#include <algorithm>
#include <span>

namespace online {

namespace {

constexpr const char *kTagQueues[] = {"F6", "T2", "T5"};

struct QueueCounts {
    std::span<const char *const> queues;
    i32 waiting[std::size(kMatchQueues)] = {};
    u32 serial = 0;
    bool isKnown = false;
    Repeat asking = {};

    i32 show(const std::string &wire, u64 content, i32 *out)
    {
        constexpr u64 kInterval = 30'000;
        const std::lock_guard guard(lock);
        pump();
        if (asking.isDue(kInterval)) {
            // The qualified name is the counter shared by the requests; the plain one is this
            // record's own.
            serial = ++online::serial;
            rpc("counts", {{"wire", wire}, {"content", contentName(content)}}, serial);
        }
        // Gives the counts of the last good answer, or zeros before the first one, which the
        // return value tells apart.
        std::copy_n(waiting, queues.size(), out);
        return isKnown;
    }

    void take(const json &body)
    {
        if (!body.is_object() || body.contains("error"))
            return;
        // Keeps the order of queues, which is also the order of the caller's array.
        std::ranges::transform(queues, waiting, [&body](const char *queue) { return number(body, queue); });
        isKnown = true;
    }
};

QueueCounts sDuels{.queues = kMatchQueues}, sTeams{.queues = kTagQueues};

} // namespace

bool takeCounts(u32 serial, const json &body)
{
    for (QueueCounts *counts : {&sDuels, &sTeams}) {
        if (counts->serial == serial)
            return counts->take(body), true;
    }
    return false;
}

} // namespace online

i32 KlxDiscovery_Counts(i32 version, u64 content, i32 out[5])
{
    return out ? online::sDuels.show(online::wireName(version), content, out) : 0;
}

i32 KlxDiscovery_TagCounts(u64 content, i32 out[3])
{
    return out ? online::sTeams.show("klx-p2p-2", content, out) : 0;
}
