// The service hears whether both players of a ranked match are still there, and says what the match was worth when
// nobody was there to be told.
#pragma once

#include "online/rooms/state.h"

namespace online {

void beginWatch(); // of the room's match

struct MatchEnd {
    bool isLocalQuit = false; // given up in the pause menu
    bool isDisconnect = false;
    bool isPeerGone = false;
};
void watchFinish(const MatchEnd &how);

void sendBeats();
void beatReply(u32 serial, const json &answer);

} // namespace online
