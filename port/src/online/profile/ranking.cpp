// The player's season in ranked play, and the leaderboard.
#include "online/profile.h"
#include "online/profile/channel.h"
#include "text/cut.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <utility>

using namespace online;

namespace {

enum Known : i32 { kFailed = -1, kNotYet, kKnown };

constexpr u64 kPause = 15'000;
constexpr u32 kMostPoints = 100'000, kMostBalls = 7;

RankedView rankedView;
// The first rankedTotal entries are filled. rankedPage copies the visible part of them into
// rankedView.
RankedEntry rankedEntries[100];
i32 rankedTotal;
bool isSeasonDoubted; // the last leaderboard was another season's

i32 limited(const json &answer, const char *key, u32 most = kMostPoints)
{
    // The limit applies before the cast, so 4'000'000'000 becomes 100'000 and not a negative
    // number.
    return static_cast<i32>(std::min(number(answer, key), most));
}

template <std::size_t size>
void copy(char (&out)[size], const json &answer, const char *key)
{
    Text_Copy(out, size, text(answer, key));
}

// Derives the visible page from rankedTotal and the wanted page, which callers may leave out of
// range. If kRows were 10, 23 entries would make (23 + 9) / 10 = 3 pages, and page 2 would start
// at entry 20 with 3 rows. An empty board still has one page, with no entries.
void rankedPage()
{
    constexpr i32 kRows = RankedView::kRows;
    rankedView.pages = std::max((rankedTotal + kRows - 1) / kRows, 1);
    rankedView.page = std::clamp(rankedView.page, 0, rankedView.pages - 1);
    const i32 first = rankedView.page * kRows;
    rankedView.pageEntries = std::min(rankedTotal - first, kRows);
    // Clears the rows that a shorter page would otherwise keep from the one before.
    std::ranges::fill(rankedView.pageRows, RankedEntry());
    std::copy_n(rankedEntries + first, rankedView.pageEntries, rankedView.pageRows);
}

// Empties the board and makes it due again without waiting out its interval. rankedPage comes last
// because it works from the total and page set here.
void discardBoard()
{
    std::ranges::fill(rankedEntries, RankedEntry());
    rankedTotal = 0;
    rankedView.page = 0;
    rankedView.boardState = kNotYet;
    rankedTopRequest.serial = 0;
    rankedTopRequest.next = 0;
    rankedPage();
}

bool isOtherSeason(const json &answer)
{
    // The same size as the stored season, so that a long name is cut at the same place before the
    // two are compared. If either is empty, as before the first status, there is no contradiction.
    char season[sizeof(rankedView.season)];
    copy(season, answer, "season");
    return *season && *rankedView.season && std::strcmp(season, rankedView.season) != 0;
}

void takeStatus(const json &answer)
{
    // Must come before the new season is copied, or the two would be equal and the old board would
    // stay.
    if (isOtherSeason(answer))
        discardBoard();
    rankedRocksAvailable = jsonFlag(answer, "ranked_rocks");
    rankedView.state = jsonFlag(answer, "enabled") ? kKnown : kFailed;
    copy(rankedView.season, answer, "season");
    copy(rankedView.nextResetAt, answer, "next_reset_at");
    rankedView.rating = limited(answer, "rating");
    rankedView.wins = limited(answer, "wins");
    rankedView.losses = limited(answer, "losses");
    rankedView.streakScoring = text(answer, "scoring") == "streak";
    rankedView.streakWins = limited(answer, "streak_wins");
    rankedView.streakPoints = limited(answer, "streak_points");
    rankedView.monthlyReset = jsonFlag(answer, "monthly_reset");
    rankedView.zephraBalls = limited(answer, "zephra_balls", kMostBalls);
    rankedView.collectionPosition = limited(answer, "collection_position");
    rankedView.forfeitPenalty = limited(answer, "forfeit_penalty", 100);
}

void failStatus()
{
    rankedView.state = kFailed;
}

void forgetStatus()
{
    // An empty answer resets the fields by the usual path. It names no season, so the board
    // survives, and the state must be set afterwards because takeStatus has just written one.
    takeStatus({});
    rankedView.state = kNotYet;
}

// A leaderboard that is there stays.
void failTop()
{
    if (rankedView.boardState == kNotYet)
        rankedView.boardState = kFailed;
    rankedTopRequest.next = Clock_Ms() + kPause;
}

RankedEntry readEntry(const json &entry)
{
    RankedEntry player = {.name = {},
                          .rating = limited(entry, "rating"),
                          .wins = limited(entry, "wins"),
                          .losses = limited(entry, "losses"),
                          .zephraBalls = limited(entry, "zephra_balls", kMostBalls)};
    copy(player.name, entry, "name");
    return player;
}

void takeTop(const json &answer)
{
    // One of the two is old, so both are asked for at once. A service that goes on contradicting itself gets a pause.
    const bool isOther = isOtherSeason(answer), wasDoubted = std::exchange(isSeasonDoubted, isOther);
    if (isOther) {
        // The entries of such an answer are dropped. The stored season changes through takeStatus,
        // which then discards the old board.
        rankedTopRequest.next = rankedStatusRequest.next = wasDoubted ? Clock_Ms() + kPause : 0;
        return;
    }
    const auto entries = answer.find("entries");
    if (entries == answer.end() || !entries->is_array())
        return failTop();
    rankedView.boardState = kKnown;
    copy(rankedView.updatedAt, answer, "updated_at");
    rankedTotal = 0;
    // Entries beyond the array's 100 and those that aren't objects are skipped, so rankedTotal
    // counts what was really stored.
    for (const json &entry : *entries)
        if (entry.is_object() && rankedTotal < i32{std::size(rankedEntries)})
            rankedEntries[rankedTotal++] = readEntry(entry);
    // Keeps the player's page where the new total allows it.
    rankedPage();
}

void forgetNothing() {} // all services have the same leaderboard

} // namespace

ProfileRequest online::rankedStatusRequest = {.take = takeStatus, .fail = failStatus, .forget = forgetStatus};
ProfileRequest online::rankedTopRequest = {.take = takeTop, .fail = failTop, .forget = forgetNothing};

void Port_RankedRefresh(i32 withStatus)
{
    constexpr u64 kBoardInterval = 600'000;
    const std::lock_guard guard(rankedLock);
    const json question = {{"ruleset", "solo"}};
    profileRoute();
    profilePump();
    // The status is asked for when the caller wants it, the board whenever it is due. Their
    // intervals differ widely: 15 seconds against ten minutes.
    if (withStatus && rankedStatusRequest.isDue())
        rankedStatusRequest.ask("ranked_status", question, kPause);
    if (rankedTopRequest.isDue())
        rankedTopRequest.ask("ranked_top", question, kBoardInterval);
}

void Port_RankedView(RankedView *out)
{
    if (!out)
        return;
    const std::lock_guard guard(rankedLock);
    profilePump();
    *out = rankedView;
}

void Port_RankedPage(i32 step)
{
    const std::lock_guard guard(rankedLock);
    // The sign of the step counts, not its size, and 0 goes back to the first page. A step of -5
    // on page 0 gives -1, which rankedPage clamps to 0.
    rankedView.page = step ? rankedView.page + (step > 0 ? 1 : -1) : 0;
    rankedPage();
}

// Returns how many entries were written, 0 to 10, or -1 after a failure and -2 while no board has
// come. Entries of out beyond that count stay untouched. It sends no question itself, so
// Port_RankedRefresh has to run.
i32 Port_RankedTopTen(RankedEntry out[10])
{
    constexpr i32 kLoading = -2;
    const std::lock_guard guard(rankedLock);
    if (rankedView.boardState != kKnown)
        return rankedView.boardState == kFailed ? kFailed : kLoading;
    return static_cast<i32>(std::copy_n(rankedEntries, std::min(rankedTotal, 10), out) - out);
}
