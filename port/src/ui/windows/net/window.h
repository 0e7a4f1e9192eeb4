// What the pages of the online window share.
#pragma once

#include "net/lobby.h"
#include "ui/overlay/state.h"

enum NetEnd : i32 { kNetStays, kNetLeft, kNetInLobby }; // how a picture leaves the window

constexpr i32 kSearchTimedOut = -5; // beside the states of a search in net/lobby.h

struct NetWindow {
    char name[17]; // the player's
    char port[8];  // of a lobby without a code
    i32 search;    // its state now
    char error[256];
    i32 failure; // the last state that ended one; 0 after the next action
    u64 since;   // when the search for a quick match began; 0 for others
};
extern NetWindow gNetWindow;

inline bool net_is_busy()
{
    return gNetWindow.search == kSearchConnecting || gNetWindow.search == kSearchSearching;
}

inline constexpr const char *kNetBattles[] = {"Single battle", "Team battle", "DP battle (10 DP)", "DP battle (15 DP)",
                                              "DP battle (20 DP)"};

// Each page, and what stands below it: the state of the search and the buttons that start and end it.
void net_host_page();
NetEnd net_host_search();
void net_quick_page();
NetEnd net_quick_search();
void net_join_page();
NetEnd net_join_search();

// Pieces of them.
struct NetLobbyButton {
    const char *label;
    bool isReady; // all is filled in
    NetEnd (*press)();
};
NetEnd net_lobby_search(const NetLobbyButton &button);
void net_save_name();
void net_cancel_button();
bool net_action_button(const char *label, bool isReady); // greyed, with the reason, while nobody may go online
void net_warning(const char *text);
void net_port_field(bool isUsed);
i32 net_port(); // 0 while what is typed is none
i32 net_choice(const char *setting, i32 fallback, i32 count);
void net_greyed(const char *first, const char *second); // two lines' texts, wrapped as one
constexpr float kNetItemWidth = 300;                    // of most
void net_next_item(float width);
