// One line for every screen and cursor, which tells what the player can do there. It is shown and spoken.
#include "menus/hub/help/help.h"

#include "menus/hub/view.h"

namespace {

// HomeHelp_Get reads this by homeRow as it stands, so the order has to follow the home's rows, and
// the row has to stay within 0 to 7. A new row needs its line here at the same position.
constexpr const char *kHome[] = {
    "Search for an opponent in a public queue.",
    "View your competitive season, rating and the global leaderboard.",
    "Open a lobby, choose the rules and invite players or spectators.",
    "Browse public rooms or join a private room with its code.",
    "Build two teams for simultaneous battles with players and CPU fighters.",
    "Create an online tournament for up to 32 players. Follow the bracket and watch the matches.",
    "Set the name other players see.",
    "Practice against the CPU and learn Zuv Urav mechanics.",
};
constexpr const char *kTraining[] = {
    "Open the native Training mode.",
    "Practice Zuv Urav with CPU fighters and no time limit.",
    "Learn Zuv Urav mechanics, then try them in battle.",
};
constexpr const char *kTutorial[] = {
    "Press Select to switch between enemy, ally and free view. Change targets with the control chosen in Zuv Urav "
    "settings.",
    "Get close to a downed ally. Hold the Ki Charge button when the rescue prompt appears.",
    "Follow a launch when prompted. Chain three follow-ups to set up a joint beam attack.",
    "Use compatible fighters. Follow the fusion prompts and press R3 to accept your ally's invitation.",
    "Pick four fighters and a stage to try these mechanics against the CPU.",
};
// In the order of HubSearchKind: 0 a typed room code, 1 the player's own room, 2 the public queue.
// A new kind needs its line at its own number.
constexpr const char *kSearches[] = {
    "Joining the private room with this code. Wait for the host to connect.",
    "Your private room is open. Share its code; your rival must choose Join Room and enter it. Quick Match does not "
    "use room codes.",
    "Quick Match searches its public queue. It only matches players using the same battle type. To enter a room code, "
    "choose Join Room.",
};

} // namespace

const char *HomeHelp_Get()
{
    return kHome[sQv->homeRow];
}

const char *SearchingHelp_Get()
{
    // A found rival comes before the kind of search, so the three kinds share one line once the
    // match is about to start.
    return sQv->rivalFound ? "Here we go! The match is starting!" : kSearches[sQv->search.kind];
}

const char *TrainingHelp_Get()
{
    return kTraining[sPracticeRow];
}

const char *TutorialHelp_Get()
{
    return kTutorial[sTutorialRow];
}

const char *AccessHelp_Get()
{
    return sPrivacyRow ? "Anyone can find and join this room." : "Share the room code with the people you invite.";
}

const char *RoomMenuHelp_Get()
{
    return sRoomMenuRow ? "Enter the code shared by the host." : "Browse open duel, tournament and Zuv Urav rooms.";
}

const char *NewLobbyHelp_Get()
{
    // The same number as kLobbyDelayRow in HubLobbyRow.
    constexpr i32 kDelayRow = 5;
    // A negative delay is the automatic one. With the cursor on row 5 and a delay of 2 this test
    // fails, and the line for the whole screen follows.
    if (sQv->lobbyRow == kDelayRow && sQv->inputDelay < 0)
        return "Automatic input delay uses the ping and the room's rollback setting.";
    return sQv->connection ? "Host a lobby by address. Share your address and port with the other players."
                           : "Choose the match rules, create a room and share its code.";
}

const char *QuickMatchHelp_Get()
{
    constexpr i32 kRegionRow = 1;
    if (sQv->quickRow == kRegionRow)
        return "Auto: rivals near you first. A region: players there first, everyone after 40 s. Anywhere: the "
               "fastest.";
    return "Press Search to enter the public queue. It only matches players searching the same battle type. To use a "
           "room code, choose Join Room.";
}

const char *DataCheckHelp_Get()
{
    // The code keypad serves tag-team rooms and other rooms alike, so a return to kHubJoin says
    // too little and tagJoin decides. A return to kHubTag is enough by itself.
    const bool isTag = sQv->messageBack == kHubTag || (sQv->messageBack == kHubJoin && sQv->tagJoin);
    return isTag ? "Every player needs the same KLX W93 Rev2 build and verified game data."
                 : "Online fights require the same KLX W93 Rev2 build and verified data on both computers.";
}

const char *RankedHelp_Get()
{
    constexpr i32 kRulesPage = 2;
    // Pages 0 and 1, the menu and the global top, share the second line.
    return sQv->rankedPage == kRulesPage ? "Ranked rules, monthly seasons and rewards."
                                         : "Play one-on-one Ranked matches and view the global standings.";
}

const char *Qv_Help()
{
    // A HubHelp is built from either a text or a function, which leaves the other pointer null.
    // The function is called anew each time, so its line follows the cursor.
    const HubHelp &help = kHubScreenTable[sQv->screen].help;
    return help.fixed ? help.fixed : help.get();
}
