// What becomes of a command to a tag-team room. Members and coordinators exchange these numbers.
#pragma once

#include "platform/types.h"

enum TtResult : i32 {
    kTtAccepted,
    kTtWrongPhase,
    kTtNotFound, // no such room, member or seat
    kTtFull,
    kTtNotAllowed, // for the host only, or for the seat's owner
    kTtNotYourTurn,
    kTtInvalid,
    kTtWaiting, // for other seats
    kTtStale,   // meant for an earlier epoch
    kTtMismatch,
    kTtDesynchronised,
    kTtHostTooSlow = 100, // only where the room runs on the host's machine; services don't know it
};
