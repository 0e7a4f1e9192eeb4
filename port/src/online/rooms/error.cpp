/*
 * Turns an error code into the failed state and a sentence that the player can read. The code is
 * looked up in a fixed table, in which several codes may share a text, and the result goes into
 * state.status for the callers that show it.
 */
#include "online/rooms/state.h"
#include "text/cut.h"

#include <algorithm>
#include <cstdio>

namespace online {

namespace {

constexpr char kChangingOver[] = "The online room service is changing over. Wait a moment and try again.";
constexpr char kBadSettings[] = "The room settings are invalid. Review them and try again.";
constexpr char kNoRanked[] = "Ranked is temporarily unavailable. Please try again later.";
constexpr char kNoService[] = "The matchmaking service could not be reached (is the network up?).";

// Codes are compared whole and in their exact case. A new code needs just a row here; until then
// it gets kNoService.
constexpr struct {
    std::string_view code;
    const char *text;
} kErrors[] = {
    {"ROOM_FULL", "Someone has already joined that room."},
    {"ROOM_NOT_FOUND", "No room with that code."},
    {"INCOMPATIBLE_DATA", "The host's game uses incompatible battle data."},
    {"RATE_LIMITED", "Too many requests. Wait a moment, then try again."},
    {"ROOM_BUSY", "That room has started and is no longer accepting players."},
    {"ALREADY_IN_ROOM", "Leave the current online room before joining another."},
    {"BAD_CODE", "Enter the six-character room code again."},
    {"UPDATE_REQUIRED", "This is an old or incompatible version. Please update the complete KLX launcher."},
    {"AUTH_REQUIRED", "Online sign-in failed. Check your connection and try again."},
    {"NICKNAME_REQUIRED", "Choose a nickname before playing online."},
    {"ROOM_ROUTE_EXPIRED", "This room code belongs to an older online route. Ask the host for a new code."},
    {"ROUTE_CHANGED", kChangingOver},
    {"ROUTE_REFRESH_REQUIRED", kChangingOver},
    {"ROUTE_RECOVERING", kChangingOver},
    {"BAD_REQUEST", kBadSettings},
    {"BAD_PROFILE", kBadSettings},
    {"BAD_CAPACITY", kBadSettings},
    {"INTERNAL_ERROR", "The online service had a problem. Please try again later."},
    {"RANKED_NOT_ENABLED", kNoRanked},
    {"RANKED_UNAVAILABLE", kNoRanked},
};

} // namespace

void error(const std::string &code)
{
    // Once the rival is known the players no longer depend on the admission, so a late error must
    // not undo that state.
    if (state.status.state == DiscoveryStatus::kPeerKnown)
        return;
    state.status.state = DiscoveryStatus::kFailed;
    // Logs the code itself, because the text for the player can be the same for several codes.
    std::fprintf(stderr, "klx: discovery: admission failed (%s)\n", code.c_str());
    // SIGNALING_UNAVAILABLE, for instance, has no row, so the search reaches the end and the
    // player reads that the service could not be reached.
    const auto *const known = std::ranges::find(kErrors, code, [](const auto &one) { return one.code; });
    Text_Copy(state.status.message, sizeof(state.status.message),
              known == std::end(kErrors) ? kNoService : known->text);
}

} // namespace online
