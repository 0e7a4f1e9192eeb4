/*
 * Keeps up to four ranked matches in a list and reports on each until the service has settled it
 * or its time is up. beginWatch adds the room's match, watchFinish gives it an end and notes who
 * left, sendBeats tells what is due, and beatReply hands an answer to the watch that awaits it.
 * Each watch copies what it needs from the room, so it can go on after the room is gone. The list
 * is shared with the watcher thread and needs `lock`.
 */
#include "online/matches/ranked_watches.h"

#include "online/matches/news.h"
#include "online/matches/settlements.h"
#include "online/matches/watcher.h"
#include "online/ranked_match.h"

#include <algorithm>

namespace online {

namespace {

constexpr u64 kLifetime = 120'000; // once the match is over

// Without an end, the match runs.
struct RankedWatch : MatchNews {
    std::string generation;
    json extra; // the roster
    bool quitUnreported = false;
    bool peerGone = false;
    bool noticeWanted = false; // the player has left before he could be told
    bool serviceWaiting = false;
    bool forfeitSent = false;
    bool settled = false;
    RankedSettlement settlement = {};

    RankedWatch() : MatchNews(25'000, 5'000), generation(text(state.room, "generation")), extra(state.duelRoster) {}
};
// Never destroyed, so the watcher thread can't find it gone while the program's statics are torn
// down.
std::deque<RankedWatch> &rankedWatches = *new std::deque<RankedWatch>;

void watchNotify(const RankedWatch &watch)
{
    if (watch.noticeWanted)
        queueSettlement(watch.settlement);
}

void finish(RankedWatch &watch, const MatchEnd &how)
{
    // The first end stands: later calls don't prolong the 120 seconds. After it only a disconnect
    // can still add something, and only while the match isn't settled.
    const bool isOver = std::exchange(watch.end, watch.end ? watch.end : Clock_Ms() + kLifetime);
    if (isOver && (!how.isDisconnect || watch.settled))
        return;
    // Whoever leaves after his report has been sent doesn't count as having quit.
    const bool isQuit = how.isLocalQuit && !state.report.reportSerial;
    const bool isNews = !isOver || (isQuit && !watch.quitUnreported) || (how.isPeerGone && !watch.peerGone);
    const bool isResultKnown =
        state.report.resultState == kRankedApplied || state.report.resultState == kRankedUnderReview;
    watch.quitUnreported |= isQuit;
    watch.peerGone |= how.isPeerGone;
    watch.noticeWanted |= how.isDisconnect && !isResultKnown;
    // The service settled the match while it still ran here. Now that it is over, the watch has
    // nothing left to do but pass that on.
    if (watch.settled) {
        watchNotify(watch);
        watch.end = MatchNews::kDone;
    } else if (isNews && !watch.serial) {
        watch.next = 0;
    }
}

void sendBeat(RankedWatch &watch)
{
    json message = {{"match", watch.generation}};
    if (watch.extra.is_object())
        message.update(watch.extra);
    // A forfeit needs an earlier "waiting" from the service. Until then a quit goes out as an
    // ordinary heartbeat, whose "waiting" answer makes the forfeit due at once.
    watch.forfeitSent = watch.quitUnreported && watch.serviceWaiting;
    if (watch.forfeitSent)
        message["reason"] = "local_quit";
    else
        message["peer_gone"] = watch.peerGone;
    watch.tell(++watchSerial, watch.forfeitSent ? "ranked_forfeit" : "ranked_heartbeat", message);
}

// Returns false while the match still runs.
bool settle(RankedWatch &watch, const json &answer)
{
    const auto rating = answer.find("rating"), delta = answer.find("delta");
    // An applied match without whole numbers can't be shown to the player, so the watch ends
    // without a settlement.
    if (rating == answer.end() || delta == answer.end() || !rating->is_number_integer() || !delta->is_number_integer())
        return true;
    watch.settled = true;
    watch.settlement = {rating->get<i32>(), delta->get<i32>(), jsonFlag(answer, "under_review")};
    // While the match runs the settlement is only kept; finish queues it later if the player needs
    // to be told.
    if (watch.end)
        watchNotify(watch);
    return watch.end;
}

void take(RankedWatch &watch, const json &answer)
{
    const std::string status = text(answer, "state");
    const bool isApplied = status == "applied" || status == "already_applied";
    if (status == "waiting" && !watch.forfeitSent) {
        watch.serviceWaiting = true;
        // Doesn't wait out the pause, so that the forfeit leaves with the next sendBeats.
        if (watch.quitUnreported)
            watch.next = 0;
    }
    if (isApplied && !settle(watch, answer))
        return;
    if (isApplied || status == "not_started" || status == "expired" || text(answer, "error") == "NOT_A_PARTICIPANT")
        watch.end = MatchNews::kDone;
}

} // namespace

void beginWatch()
{
    constexpr std::size_t kMost = 4;
    RankedWatch watch;
    const bool isKnown = std::ranges::count(rankedWatches, watch.generation, &RankedWatch::generation);
    // When four are watched already, a further match goes without a watch rather than pushing out
    // an older one.
    if (watch.generation.empty() || isKnown || rankedWatches.size() == kMost)
        return;
    rankedWatches.push_back(std::move(watch));
    ensureMatchWatcher();
}

void watchFinish(const MatchEnd &how)
{
    const std::string generation = text(state.room, "generation");
    for (RankedWatch &watch : rankedWatches)
        if (watch.generation == generation)
            finish(watch, how);
}

void finishRoomWatch()
{
    watchFinish({});
}

void sendBeats()
{
    for (RankedWatch &watch : rankedWatches)
        if (!watch.settled && watch.isDue())
            sendBeat(watch);
    // kDone lies in the past as a time, so watches that an answer has ended go here too.
    std::erase_if(rankedWatches, [](const RankedWatch &watch) { return watch.hasEnded(); });
}

void beatReply(u32 serial, const json &answer)
{
    // The search itself uses up the answer, since takeAnswer clears the serial it recognises. An
    // outdated serial finds no watch and is dropped.
    const auto watch =
        std::ranges::find_if(rankedWatches, [serial](RankedWatch &each) { return each.takeAnswer(serial); });
    if (watch != rankedWatches.end())
        take(*watch, answer);
}

} // namespace online
