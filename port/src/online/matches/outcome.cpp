// Both players of a ranked match report how it ended.
#include "battle/result.h"
#include "hud/menu/pause_menu.h"
#include "online/digest.h"
#include "online/matches/news.h"
#include "online/matches/ranked_watches.h"
#include "online/ranked_match.h"

#include <algorithm>

using namespace online;

namespace {

constexpr u64 kInterval = 3'000;
constexpr u32 kMostPoints = 100'000;

// A repeat sends the same stored report under a new serial. From the first call on `reportSerial`
// isn't 0, which makes Port_RankedObserve repeat the report instead of judging the result again.
void send()
{
    RankedReport &report = state.report;
    report.reportSerial = ++serial;
    report.nextReport = Clock_Ms() + kInterval;
    report.reportAccepted = rpc("ranked_report", report.report, report.reportSerial);
}

void sendAgain()
{
    // Two cases lead to a repeat: rpc didn't take the report, or takeReportReply got an answer
    // that neither applied nor refused it and so left `resultState` as it was.
    const RankedReport &report = state.report;
    if (report.resultState == kRankedReported && !report.reportAccepted && Clock_Ms() >= report.nextReport)
        send();
}

// Both players compute the same digest from what they agree on.
void makeReport(i32 result)
{
    constexpr std::size_t kLongest = 255;
    const i32 outcome = outcomeOf(result);
    const std::string match = text(state.room, "generation");
    // The digest depends on the order and the separators of these fields, so any change here must
    // reach both players at once.
    const std::string facts = "KLX-RANKED-V1|" + match + "|" + state.content + "|" + text(state.request, "ruleset") +
                              "|" + std::to_string(outcome);
    json &report = state.report.report;
    report = {{"match", match}, {"outcome", outcome}, {"digest", UpdSha256_Hex(facts.substr(0, kLongest))}};
    if (state.duelRoster.is_object())
        report.update(state.duelRoster);
    // sendAgain repeats only in this state, so it has to be set even if the first sending fails.
    state.report.resultState = kRankedReported;
    send();
    watchFinish({});
}

void watchFight()
{
    // Only the first call of a match registers the watch. Clearing the bits on every call makes a
    // result that shows up later start its waiting time afresh.
    if (!std::exchange(state.report.watchRegistered, true))
        beginWatch();
    state.report.outcomeBits = 0;
}

// A result may still change, and so may the past of a battle that both haven't confirmed.
void watchEnd(i32 result, u32 blank, u32 confirmed, i32 quitter)
{
    constexpr u32 kSettled = 20, kConfirmed = 2;
    // An abort outranks a decision: with both bits set the match counts as aborted and no result
    // is reported.
    const u32 bits = result & BattleResult::kAborted ? BattleResult::kAborted : result & BattleResult::kDecided;
    RankedReport &report = state.report;
    // A decided result first seen at blank 100 is reported once `confirmed` has reached 102 and
    // `blank` 120. If the bits change in between, both waits begin again from that blank. An
    // aborted match skips the 20 blanks but needs to know who quit; while `quitter` is below 0
    // nothing happens.
    if (std::exchange(report.outcomeBits, bits) != bits)
        report.outcomeFrame = blank;
    else if (confirmed < report.outcomeFrame + kConfirmed)
        return;
    else if (bits != BattleResult::kAborted && blank - report.outcomeFrame >= kSettled)
        makeReport(result);
    else if (bits == BattleResult::kAborted && quitter >= 0)
        watchFinish({.isLocalQuit = quitter > 0, .isDisconnect = true, .isPeerGone = quitter == 0});
}

} // namespace

// An answer that fits neither branch, such as RATE_LIMITED, keeps the state at reported, and the
// report goes out again after kInterval. Any other error ends the matter as refused.
void online::takeReportReply(const json &body)
{
    constexpr double kMostChange = 100'000;
    RankedReport &report = state.report;
    report.reportAccepted = false;
    report.nextReport = Clock_Ms() + kInterval;
    const std::string status = text(body, "state"), problem = text(body, "error");
    if (status == "applied" || status == "already_applied") {
        const auto delta = body.find("delta");
        const bool hasDelta = delta != body.end() && delta->is_number();
        report.resultState = jsonFlag(body, "under_review") ? kRankedUnderReview : kRankedApplied;
        report.resultRating = static_cast<i32>(std::min(number(body, "rating"), kMostPoints));
        // Clamping comes before the cast because a double outside the range of i32 can't be
        // converted. Fractions are cut off, so 12.7 becomes 12; a delta that is missing or no
        // number becomes 0.
        report.resultDelta =
            hasDelta ? static_cast<i32>(std::clamp(delta->get<double>(), -kMostChange, kMostChange)) : 0;
    } else if (status == "disputed" ||
               (!problem.empty() && problem != "SIGNALING_UNAVAILABLE" && problem != "RATE_LIMITED")) {
        report.resultState = kRankedRefused;
    }
}

void Port_RankedObserve(i32 battle, i32 result, u32 blank, u32 confirmed, i32 runsAgain, i32 quitter)
{
    if (runsAgain)
        return;
    const std::lock_guard guard(lock);
    if (!state.isActive || !state.isRanked || !state.room.is_object())
        return;
    pump();
    const bool hasEnded = battle > BtlSeqWork::kFighting && battle <= BtlSeqWork::kOver &&
                          result & (BattleResult::kDecided | BattleResult::kAborted);
    // The order matters: once a report is out, neither a new fight nor a changed result is looked
    // at. An end without a registered watch, one whose fight was never seen here, falls through to
    // the last branch.
    if (state.report.reportSerial)
        sendAgain();
    else if (battle == BtlSeqWork::kFighting)
        watchFight();
    else if (hasEnded && state.report.watchRegistered)
        watchEnd(result, blank, confirmed, quitter);
    else
        state.report.outcomeBits = 0;
}

void Port_RankedDisconnected(i32 isRivalLost)
{
    const std::lock_guard guard(lock);
    // Without a registered watch no fight was seen, so there is nothing to end.
    if (state.isActive && state.isRanked && state.report.watchRegistered)
        watchFinish({.isDisconnect = true, .isPeerGone = isRivalLost != 0});
}

i32 Port_RankedPauseAbortPad()
{
    // -1 stands for no pad: the battle wasn't aborted, or a rematch is wanted.
    return BattleResult_IsAborted() && !Battle_IsRematchRequested() ? PauseMenu_ConfirmedQuitPad() : -1;
}

i32 Port_RankedResult(i32 *total, i32 *change)
{
    const std::lock_guard guard(lock);
    if (total)
        *total = state.report.resultRating;
    if (change)
        *change = state.report.resultDelta;
    return state.report.resultState;
}
