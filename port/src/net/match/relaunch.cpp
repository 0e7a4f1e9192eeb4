/*
 * Ends the running program and starts it again with changed environment variables, which carry the
 * mode, the address, the rules and the player's own settings across. Both directions fill one map
 * of changes: entering a session records the settings the player had before, and going back
 * offline reads them to put the save folder back. The helpers write first and Match_Relaunch adds
 * to the same map after them, so whether a line assigns or inserts decides which value wins.
 */
#include "net/match/relaunch.h"

#include "core/environment.h"
#include "core/files/memory_card.h"
#include "core/files/profile.h"
#include "core/start/exit.h"
#include "net/match/leave.h"
#include "net/match/own_save.h"

#include <cstdio>

namespace {

// Where the player's own saves are, while KLW_SAVES names the session's card. Empty: in the usual folder.
constexpr char kOwnSaves[] = "KLW_NET_OWN_SAVES";
constexpr char kVoice[] = "KLW_NET_VOICE", kOptions[] = "KLW_NET_OPTS";

void addWayBack(EnvironmentChanges *changes)
{
    const char *own = Port_GetEnv(kOwnSaves);
    (*changes)[kOwnSaves] = std::nullopt;
    // Not set means that no session changed the saves, so there is nothing to put back. Going on
    // would remove the player's own save folder as if it were the session's.
    if (!own)
        return;
    for (const char *name : {kVoice, kOptions}) // they were the last session's, and the player may choose others
        (*changes)[name] = std::nullopt;
    SessionCard_Remove(Port_CardFolder());
    (*changes)["KLW_SAVES"] = *own ? std::optional<std::string>(own) : std::nullopt;
}

// With what the new copy can't find out any more.
void addSession(EnvironmentChanges *changes)
{
    const char *saves = Port_GetEnv("KLW_SAVES");
    const NetAddress punch = sNext.punches[0];
    const std::pair<const char *, std::string> unlessGiven[] = {
        {kOwnSaves, saves ? saves : ""},
        {kVoice, own_voice_alt() ? "alt" : "default"},
        {kOptions, std::to_string(own_options().low())},
    };
    // A value that is there already stays. In a copy started for a session KLW_SAVES names the
    // session's card, and recording that again would lose the player's own folder.
    for (const auto &[name, value] : unlessGiven)
        if (!Port_GetEnv(name))
            (*changes)[name] = value;
    changes->insert({{"KLW_NET_SESSION", "1"},
                     {"KLW_SOUND_TICKS", "1"},
                     {"KLW_NET_NAME", Port_NetNameGet()},
                     {"KLW_SAVES", SessionCard_Folder()},
                     {"KLW_NET_LOCALPORT", std::nullopt},
                     {"KLW_NET_PUNCH", std::nullopt}});
    if (sNext.localPort)
        (*changes)["KLW_NET_LOCALPORT"] = std::to_string(sNext.localPort);
    if (punch)
        (*changes)["KLW_NET_PUNCH"] = punch.text();
}

} // namespace

void Match_Relaunch(NetMode mode, const char *address, i32 port)
{
    EnvironmentChanges changes = {{"KLW_NOMOVIE", "1"}};
    if (mode == kOffline) {
        addWayBack(&changes);
    } else {
        addSession(&changes);
        session_card_reset();
    }
    for (const char *name : {"KLW_NET_HOST", "KLW_NET_JOIN", "KLW_NET_SPECTATE", "KLW_NET_RULES"})
        changes[name] = std::nullopt;
    const std::string portText = std::to_string(port);
    if (mode == kHost) {
        changes["KLW_NET_HOST"] = portText;
        changes["KLW_NET_RULES"] = std::to_string(sRules);
    } else if (mode != kOffline) {
        changes[mode == kJoiner ? "KLW_NET_JOIN" : "KLW_NET_SPECTATE"] = std::string(address) + ":" + portText;
    }
    // insert keeps an entry that exists: after addSession both stay at 1, and only the way back
    // clears them.
    for (const char *name : {"KLW_NET_SESSION", "KLW_SOUND_TICKS"})
        changes.insert({name, std::nullopt});

    if (Port_Restart(changes))
        Port_Exit(0);
    std::fputs("klw: net: could not start the program again\n", stderr);
    Port_Exit(kExitNoMatch);
}
