// This machine's member of a tag-team room, for the sources of this folder.
//
// A local room has no transport: its member is the host and changes the room himself.
#pragma once

#include "peer/tag/room.h"

struct TagClient {
    TtRoom room; // as this member knows it
    u32 member;
    bool isLocal;
    char code[7];
    char error[128]; // empty for none

    // Local rooms that the offline menus open.
    i32 offlineMode; // of TagPlay
    bool isTraining;
    bool allowsItems;
    i32 beans;
};
extern TagClient sTagClient;

// What the online menu has chosen for the next room. Closing a room keeps it.
struct TagPlans {
    bool isFreeForAll;
    bool isQuickMatch;
    bool fillsSeats; // with the computer's fighters
    u32 difficulty;
};
extern TagPlans sTagPlans;

bool TagClient_IsHost();
const TtSeat *TagClient_GetSeat(i32 seat); // null outside the ten

// Notes what became of an action. 1 when it was accepted.
i32 TagClient_Report(TtResult result);
