// The hub's test runs, which environment variables choose. A file has the switches of one screen: what they set up when
// the hub opens, and what they press before each frame's input.
#pragma once

#include "menus/hub/hub.h"

#include <span>

void HubPreviews_Prepare();
void HubPreviews_Play();
void HubTagTest_Prepare();
void HubTagTest_Play();
void HubJoinTest_Prepare();
void HubJoinTest_Play();
void HubRoomTest_Prepare();
void HubRoomTest_Play();

i32 HubTest_GetNumber(const char *variable, i32 fallback);

// Both teams' sizes, and the computer in all free seats.
void HubTest_SetTeams(i32 size);

// A screen on the way, and the button that leads on from one of its rows.
struct HubStop {
    i32 screen;
    i32 QvHub::*cursor; // null: from any row
    i32 row;
    u32 button;
};
bool HubTest_IsPressFrame(); // a player needs some time to look
void HubTest_Walk(std::span<const HubStop> way);

// Rows of the lists that the tests lead to.
constexpr i32 kHomeTagRow = 4, kTagCreateRow = 6, kTagJoinRow = 7, kTagRulesRow = 9;
