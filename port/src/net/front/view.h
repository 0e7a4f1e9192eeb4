// What the overlay shows of the connection front. It runs on another thread and gets copies.
#pragma once

#include "platform/types.h"

struct FrontView {
    i32 search; // as from Port_LobbyPoll
    char error[256];
    bool isRelayed;
};
FrontView Front_Shown();
