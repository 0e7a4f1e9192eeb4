// The list of rooms that anybody may join.
#include "net/lobby.h"
#include "online/discovery.h"
#include "online/profile/channel.h"
#include "text/cut.h"

using namespace online;

namespace {

// Its status is 0 until something is known, 1 with a list and -1 after a failure.
RoomDirectory directory;

std::optional<RoomDirectory::Room> read(const json &entry)
{
    constexpr u32 kLeast = 2, kMost = 40, kKinds = 3;
    const std::string code = text(entry, "code"), name = text(entry, "name");
    const u32 capacity = number(entry, "capacity"), occupancy = number(entry, "occupancy"),
              kind = number(entry, "kind");
    RoomDirectory::Room room = {.code = {},
                                .name = {},
                                .kind = static_cast<i32>(kind),
                                .occupancy = static_cast<i32>(occupancy),
                                .capacity = static_cast<i32>(capacity)};
    // Only rooms with somebody in them and a free place pass: 7 of 8 does, 8 of 8 doesn't. Fields
    // left out read as 0, which rules a room out for its capacity or occupancy but is a valid
    // kind. The code must fill its array exactly, up to the closing zero.
    if (code.size() != sizeof(room.code) - 1 || name.empty() || capacity < kLeast || capacity > kMost || !occupancy ||
        occupancy >= capacity || kind >= kKinds)
        return std::nullopt;
    Text_Copy(room.code, sizeof(room.code), code);
    Text_Copy(room.name, sizeof(room.name), name);
    return room;
}

void fail()
{
    // The rooms listed before go as well, so a failure never shows an old list.
    directory = {.status = -1, .count = 0, .rooms = {}};
}

void forget()
{
    directory = {};
}

void take(const json &answer)
{
    const auto rooms = answer.find("rooms");
    // An answer without a list is a failure, while an empty list is a success with no rooms.
    if (rooms == answer.end() || !rooms->is_array())
        return fail();
    directory = {.status = 1, .count = 0, .rooms = {}};
    for (const json &entry : *rooms) {
        const auto room = read(entry);
        // Unusable entries take up no place; once the array is full the rest is passed over.
        if (room && directory.count < RoomDirectory::kMaxRooms)
            directory.rooms[directory.count++] = *room;
    }
}

} // namespace

ProfileRequest online::directoryRequest = {.take = take, .fail = fail, .forget = forget};

// Doesn't wait for the service: it returns what is known now, and the answer to a question asked
// here shows up in a later call. profileRoute goes first, so that profilePump can't take in rooms
// from a former service. Other arguments take effect only with the next question, at the earliest
// 12 seconds after the last.
void KlxDiscovery_Directory(i32 version, u64 content, u64 tagContent, RoomDirectory *out)
{
    constexpr u64 kPause = 12'000;
    const std::lock_guard guard(rankedLock);
    profileRoute();
    profilePump();
    if (directoryRequest.isDue()) {
        directoryRequest.ask(
            "public_rooms",
            {{"wire", wireName(version)}, {"content", contentName(content)}, {"tag_content", contentName(tagContent)}},
            kPause);
    }
    *out = directory;
}
