/*
 * Holds one report per unranked match and sends it until the service records it, rejects it for
 * good or two minutes have passed. queueCharacters takes in a report, finishCharacters queues it
 * once more with the outcome, characterStep sends what is due and characterReply judges the
 * answers. They share one list, in which the match's name is the key, and need `lock`.
 */
#include "online/matches/reports.h"

#include "battle/result.h"
#include "online/digest.h"
#include "online/matches/news.h"
#include "online/matches/watcher.h"
#include "online/services.h"
#include "online/signalling/client.h"

#include <algorithm>

namespace online {

namespace {

constexpr u64 kLifetime = 120'000;

struct CharacterReport : MatchNews {
    json body;
    bool recorded = false; // stays for a while, so that the same fight isn't reported again

    explicit CharacterReport(json report) : MatchNews(15'000), body(std::move(report)) { end = Clock_Ms() + kLifetime; }
    std::string match() const { return text(body, "match"); }
    bool hasOutcome() const { return body.contains("outcome"); }
};

std::deque<CharacterReport> &characterReports = *new std::deque<CharacterReport>;
// Starts 100,000 above `watchSerial`, because the watcher tells from the serial alone whose answer
// has come.
u32 characterSerial = 1'000'000;

auto find(const std::string &match)
{
    return std::ranges::find(characterReports, match, &CharacterReport::match);
}

// Any other error leaves the report in place, to be sent again after the pause.
bool isFinal(const json &answer)
{
    const std::string problem = text(answer, "error");
    return text(answer, "state") == "characters_disputed" || problem == "BAD_CHARACTERS" || problem == "NOT_A_MEMBER" ||
           problem == "NOT_A_PARTICIPANT";
}

} // namespace

bool validCharacters(const json &value)
{
    constexpr std::size_t kMost = 10;
    constexpr i64 kCharacters = 512;
    // An empty list passes. An unsigned number too large for i64 turns negative in the conversion
    // and fails the check for 0.
    return value.is_array() && value.size() <= kMost && std::ranges::all_of(value, [](const json &character) {
               return character.is_number_integer() && character.get<i64>() >= 0 && character.get<i64>() < kCharacters;
           });
}

void queueCharacters(const json &body)
{
    constexpr std::size_t kMost = 16;
    // Reports are meant for this one service; with another in use nothing is queued.
    if (std::string_view(KlxSignal_Project()) != Service_Address(Service::kOnlineWorker))
        return;
    CharacterReport report(body);
    const auto old = find(report.match());
    if (old != characterReports.end()) {
        // The only duplicate that counts is one that adds the outcome. It replaces the whole
        // entry, so even a recorded match is sent again, with a fresh lifetime, and an answer to
        // the old sending no longer fits.
        if (report.hasOutcome() && !old->hasOutcome())
            *old = std::move(report);
        return;
    }
    // With 16 waiting, the oldest gives way to the new one.
    if (characterReports.size() == kMost)
        characterReports.pop_front();
    characterReports.push_back(std::move(report));
    ensureMatchWatcher();
}

void finishCharacters(const std::string &match, i32 result)
{
    const auto report = find(match);
    // The characters must have been queued before, since the outcome is added to a copy of that
    // report. An aborted match gets none, even if it was decided.
    if (!(result & BattleResult::kDecided) || result & BattleResult::kAborted || report == characterReports.end())
        return;
    const i32 outcome = outcomeOf(result);
    json body = report->body;
    body["outcome"] = outcome;
    body["digest"] = UpdSha256_Hex("KLX-ONLINE-V1|" + match + "|" + std::to_string(outcome));
    queueCharacters(body);
}

void characterStep()
{
    for (CharacterReport &report : characterReports)
        if (!report.recorded && report.isDue())
            report.tell(++characterSerial, "match_report", report.body);
    std::erase_if(characterReports, [](const CharacterReport &report) { return report.hasEnded(); });
}

bool characterReply(u32 serial, const json &body)
{
    constexpr u64 kRemembered = 7'200'000;
    const auto report =
        std::ranges::find_if(characterReports, [serial](CharacterReport &each) { return each.takeAnswer(serial); });
    if (report == characterReports.end())
        return false;
    if (text(body, "state") == "recorded") {
        report->recorded = true;
        // Two hours, in which queueCharacters still finds the match and drops repeats.
        report->end = Clock_Ms() + kRemembered;
    } else if (isFinal(body)) {
        report->end = MatchNews::kDone;
    }
    return true;
}

} // namespace online
