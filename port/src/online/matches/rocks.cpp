/*
 * Follows the rock event of a battle and proves it to the service. Port_RankedObserveRock feeds
 * observe, which waits for the event to be confirmed and has record queue a proof; sendRockProofs
 * sends it until rockReply gets a final answer or two minutes are over. If the proof is applied
 * while the players are still in that match, the find is shown to them. The proofs and
 * `state.rocks` are shared under `lock`.
 */
#include "online/matches/rocks.h"

#include "battle/sequence.h"
#include "online/matches/news.h"
#include "online/matches/watcher.h"
#include "online/ranked_match.h"
#include "ui/overlay.h"

#include <algorithm>

namespace online {

namespace {

struct RankedRockProof : MatchNews {
    // Copied from the room, since the proof may still have to be sent when the players have left
    // it.
    std::string generation = text(state.room, "generation");
    u32 event;
    bool ranked = state.isRanked;

    explicit RankedRockProof(u32 event) : MatchNews(20'000), event(event) { end = Clock_Ms() + 120'000; }
};
std::deque<RankedRockProof> &rankedRockProofs = *new std::deque<RankedRockProof>;

void record(u32 event)
{
    constexpr std::size_t kMost = 4;
    // `rockRecorded` stays false here, so observe tries again at its next call and succeeds once a
    // place is free.
    if (text(state.room, "generation").empty() || rankedRockProofs.size() == kMost)
        return;
    rankedRockProofs.emplace_back(event);
    state.rocks.rockRecorded = true;
    ensureMatchWatcher();
}

void observe(u32 event, u32 blank, u32 confirmed)
{
    RockSight &rocks = state.rocks;
    // Event 5 first seen at blank 300 is recorded once `confirmed` reaches 300. If it changes
    // before that, the wait starts again from the blank of the change; event 0 is never recorded.
    if (std::exchange(rocks.rockEvent, event) != event)
        rocks.rockEventFrame = blank;
    if (!rocks.rockRecorded && event && confirmed >= rocks.rockEventFrame)
        record(event);
}

// The players are still where the rock was found.
void tellPlayers(const std::string &generation, const json &answer)
{
    constexpr u32 kMostStars = 7;
    constexpr std::size_t kLongestName = 19;
    const u32 stars = number(answer, "stars");
    const std::string finder = text(answer, "finder");
    // Shows nothing unless the answer holds 1 to 7 stars and a name of 1 to 19 bytes, and the seed
    // is still set.
    if (state.isActive && text(state.room, "generation") == generation && rankedRockSeed && stars &&
        stars <= kMostStars && !finder.empty() && finder.size() <= kLongestName)
        Port_UiZephraBallFound(finder.c_str(), static_cast<i32>(stars));
}

// Every other answer, including none of these words, leaves the proof to be sent again after the
// pause.
bool isFinal(const json &answer)
{
    const std::string status = text(answer, "state"), problem = text(answer, "error");
    return status == "applied" || status == "disputed" || status == "unavailable" || status == "expired" ||
           problem == "NOT_A_PARTICIPANT" || problem == "BAD_ROCK_EVENT";
}

} // namespace

void sendRockProofs()
{
    for (RankedRockProof &proof : rankedRockProofs)
        if (proof.isDue())
            proof.tell(++watchSerial, proof.ranked ? "ranked_rock" : "quick_rock",
                       {{"match", proof.generation}, {"event", proof.event}});
    std::erase_if(rankedRockProofs, [](const RankedRockProof &proof) { return proof.hasEnded(); });
}

bool rockReply(u32 serial, const json &answer)
{
    const auto proof =
        std::ranges::find_if(rankedRockProofs, [serial](RankedRockProof &each) { return each.takeAnswer(serial); });
    if (proof == rankedRockProofs.end())
        return false;
    // Comes before the proof is ended; as "applied" is also final, a find is shown once.
    if (text(answer, "state") == "applied")
        tellPlayers(proof->generation, answer);
    if (isFinal(answer))
        proof->end = MatchNews::kDone;
    return true;
}

} // namespace online

void Port_RankedObserveRock(i32 battle, i32 rockEvent, u32 blank, u32 confirmed)
{
    using namespace online;
    if (!rankedRockSeed)
        return;
    const std::lock_guard guard(lock);
    if (!state.isActive || (!state.isRanked && !state.isQuick))
        return;
    // The seed outlasts the end of the battle, so a late event can still be confirmed. It goes
    // when the sequence falls back to fighting or earlier, which means the next battle.
    if (battle > BtlSeqWork::kFighting && battle <= BtlSeqWork::kOver)
        state.rocks.battleOver = true;
    else if (state.rocks.battleOver && battle <= BtlSeqWork::kFighting)
        rankedRockSeed = 0; // they end with the battle
    // The seed is tested again because the lines above may just have cleared it.
    if (battle >= BtlSeqWork::kFighting && battle <= BtlSeqWork::kOver && rankedRockSeed)
        observe(static_cast<u32>(rockEvent), blank, confirmed);
}
