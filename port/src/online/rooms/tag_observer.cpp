// Tells the service who fought a battle of teams, and who won it.
#include "battle/sequence.h"
#include "online/ranked_match.h"
#include "online/rooms/state.h"
#include "peer/tag/room.h"

using namespace online;

namespace {

// A seat's player is 0 for a computer.
json teamsOf(const TtRoom &room)
{
    json teams = {{"chars_a", json::array()},
                  {"chars_b", json::array()},
                  {"peers_a", json::array()},
                  {"peers_b", json::array()},
                  {"free_for_all", room.isFreeForAll != 0}};
    for (const TtSeat &seat : room.seats) {
        // An empty seat adds nothing. Characters and peers are pushed in pairs, so equal positions
        // in both lists mean the same seat.
        if (!seat.member)
            continue;
        // In a free-for-all everybody goes into the first lists, whatever his team; the second
        // ones stay empty, which isComplete() allows only then.
        const bool isSecond = !room.isFreeForAll && seat.team;
        teams[isSecond ? "chars_b" : "chars_a"].push_back(seat.character);
        teams[isSecond ? "peers_b" : "peers_a"].push_back(seat.isCpu ? 0 : seat.member);
    }
    return teams;
}

bool isComplete(const json &teams)
{
    const json &first = teams["chars_a"], &second = teams["chars_b"];
    const bool hasRivals = !second.empty() || jsonFlag(teams, "free_for_all");
    return !first.empty() && hasRivals && validCharacters(first) && validCharacters(second);
}

} // namespace

void Port_OnlineTagObserve(const TtRoom *room, const char *descriptor, i32 battle, i32 result)
{
    // The last match queued, guarded by `lock`, so that repeated calls during one battle report it
    // once.
    static std::string &reported = *new std::string;
    if (!room || !descriptor || battle < BtlSeqWork::kFighting || battle > BtlSeqWork::kOver)
        return;
    const std::string generation = text(parse(descriptor), "generation");
    if (generation.empty())
        return;
    // Generation "g", epoch 3 and seed 99 give "g:tag:3:99". The start and the result must build
    // the same name, because the result is matched by it.
    const std::string match = generation + ":tag:" + std::to_string(room->epoch) + ":" + std::to_string(room->seed);
    const std::lock_guard guard(lock);
    // Past the fighting stage only the result is passed on, and a free-for-all has none to pass.
    if (battle > BtlSeqWork::kFighting) {
        if (!room->isFreeForAll)
            finishCharacters(match, result);
        return;
    }
    json report = teamsOf(*room);
    // An incomplete line-up isn't remembered, so a later call during the fight can still report
    // it.
    if (match == reported || !isComplete(report))
        return;
    report.update({{"mode", "tag"}, {"match", match}, {"generation", generation}});
    reported = match;
    queueCharacters(report);
}
