/*
 * Keeps one banner up to date while a session starts, from nobody there to the rival's name and
 * ping. session_banner may be called again and again: it draws only when the name changes or more
 * is known than before. sBannerSaid holds what was last shown, and Banner_Forget clears it and
 * restarts the clock from which the waiting is counted.
 */
#include "net/match/banner.h"

#include "menus/screen_texts.h"
#include "net/lobby.h"
#include "net/match/inputs.h"
#include "net/match/match.h"
#include "net/match/timing.h"
#include "online/ranked_match.h"
#include "speech/speech.h"
#include "text/catalogues/translations.h"
#include "ui/overlay.h"

#include <cstdio>
#include <string>

namespace {

// Whoever mashes START must have read first that it leads out.
constexpr u64 kLong = 5'000, kRead = 2'000;

// The order matters, since a higher value replaces a lower one under the same name. A ping that
// changes or gets lost therefore doesn't draw the banner again.
enum Known { kNothingShown, kNobody, kNobodyForLong, kName, kNameAndPing };
struct Shown {
    Known known;
    PlayerName name;
};
Shown sBannerSaid;
Stopwatch sWaiting;

std::string text(const char *key, const char *english)
{
    const char *own = MenuTranslation_PortText(key);
    return PortOnline_Text(own ? own : english);
}

void banner_fill(std::string *text, const char *mark, const std::string &value)
{
    // The search goes on behind the inserted value. A value that holds its own mark would
    // otherwise be replaced without end.
    for (size_t place = 0; (place = text->find(mark, place)) != text->npos; place += value.size())
        text->replace(place, std::char_traits<char>::length(mark), value);
}

std::string describe(const PlayerName &name, i32 ping)
{
    if (name.isEmpty()) {
        const std::string connecting = text("net/connecting", "Connecting to your rival...");
        return sBannerSaid.known == kNobodyForLong ? connecting + "\n" + PortOnline_Text("START: leave") : connecting;
    }
    const std::string region = Port_LobbyRivalRegion();
    std::string banner = region.empty()
                             ? text("net/rival_here", "Your rival \"{name}\" is here! The match begins.")
                             : text("net/rival_from", "Your rival \"{name}\" from {region} is here! The match begins.");
    const i32 points = Port_RankedActive() ? Port_RankedRivalPoints(name.text) : -1;
    if (points >= 0) {
        char line[64];
        std::snprintf(line, sizeof(line), PortOnline_Text("Ranked points: %d"), points);
        banner.append("\n").append(line);
    }
    if (ping >= 0)
        banner += "\n" + text("net/round_trip", "Round trip: ~{ms} ms");
    banner_fill(&banner, "{ms}", std::to_string(ping));
    banner_fill(&banner, "{region}", region);
    // The name goes in last, so a rival who has "{ms}" or "{region}" in his name sees it shown as
    // he wrote it.
    banner_fill(&banner, "{name}", name.text);
    return banner;
}

Known findKnown(const PlayerName &name, i32 ping)
{
    // Once connected, a name that is still missing no longer brings the offer to leave.
    if (name.isEmpty())
        return !sNet.isConnected && sWaiting.reached(kLong) ? kNobodyForLong : kNobody;
    return ping < 0 ? kName : kNameAndPing;
}

} // namespace

void session_banner()
{
    if (!sSession)
        return;
    const PlayerName &name = sNet.names[Match_OtherSeat()];
    const i32 ping = sHeard.ping >= 0 ? sHeard.ping : NetTiming_RoundTrip();
    const Known known = findKnown(name, ping);
    const bool isSame = std::string_view(name.text) == sBannerSaid.name.text;
    if (isSame && known <= sBannerSaid.known)
        return;
    // A ping that arrives for a known name is drawn but not spoken. Speech gets -1 for the ping,
    // which leaves that line out.
    const bool isNews = !isSame || sBannerSaid.known == kNothingShown || known == kNobodyForLong;
    // This must come before describe, which looks here to decide whether to add the line about
    // START.
    sBannerSaid = {known, name};
    Port_UiBanner(describe(name, ping).c_str(), 0);
    if (isNews)
        PortA11y_Say(describe(name, -1).c_str(), 0);
}

bool Banner_OffersToLeave()
{
    // Both times run from Banner_Forget: the offer can appear after 5 s and counts after 7 s.
    return sBannerSaid.known == kNobodyForLong && sWaiting.reached(kLong + kRead);
}

void Banner_Forget()
{
    sBannerSaid = {};
    sWaiting.restart();
}
