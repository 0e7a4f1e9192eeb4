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

inline bool NetPage_IsBusy()
{
    return gNetWindow.search == kSearchConnecting || gNetWindow.search == kSearchSearching;
}

inline constexpr const char *kNetBattles[] = {"Single battle", "Team battle", "DP battle (10 DP)", "DP battle (15 DP)",
                                              "DP battle (20 DP)"};

// Each page, and what stands below it: the state of the search and the buttons that start and end it.
void NetPage_Host();
NetEnd NetPage_HostSearch();
void NetPage_Quick();
NetEnd NetPage_QuickSearch();
void NetPage_Join();
NetEnd NetPage_JoinSearch();

// Pieces of them.
struct NetLobbyButton {
    const char *label;
    bool isReady; // all is filled in
    NetEnd (*press)();
};
NetEnd NetPage_LobbySearch(const NetLobbyButton &button);
void NetPage_SaveName();
void NetPage_CancelButton();
bool NetPage_ActionButton(const char *label, bool isReady); // greyed, with the reason, while nobody may go online
void NetPage_Warning(const char *text);
void NetPage_PortField(bool isUsed);
i32 net_port(); // 0 while what is typed is none
i32 NetPage_Choice(const char *setting, i32 fallback, i32 count);
void NetPage_Greyed(const char *first, const char *second); // two lines' texts, wrapped as one
constexpr float kNetItemWidth = 300;                        // of most
void NetPage_NextItem(float width);
