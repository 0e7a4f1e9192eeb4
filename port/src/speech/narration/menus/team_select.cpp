/*
 * Speaks what the cursor of each team stands on. Each side is turned into a PickLine, a pick that
 * can be compared plus its text and item count, and team_side speaks it only if it differs from
 * what PickSpeech remembers for that side. narrateTeamSelect checks the screen and the turn first,
 * so a side is read only once those tests let the call through.
 */
#include "menus/select/team_select.h"

#include "menus/select/tag/draft.h"
#include "menus/select/tag_select.h"
#include "modes/duel/duel.h"
#include "peer/tag_lobby.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <algorithm>

namespace {

PickSpeech sSpeech;

// Beyond the picker's own states.
constexpr i32 kOnPlate = 100, kReady = 101;

PickLine readPlate(const TeamSide &team)
{
    if (team.slot == kTeamFinish)
        return {{kOnPlate, -1, 0, -1}, 0, phrase("Confirm the team")};
    // The place after the last member can be chosen too, but the count stays within the team: 2
    // members of 5 places give 3, a full team gives 5.
    const i32 count = std::min(team.memberCount + 1, team.places);
    const i32 character = team.slot < team.memberCount ? team.picks[team.slot].fighter : -1;
    const std::string text = character < 0 ? phrase("Member %d: empty", team.slot + 1)
                                           : phrase("Member %d: ", team.slot + 1) +
                                                 chara_name(team.picker.name.table, team.picker.form.table, character);
    return {{kOnPlate, team.slot, 0, character}, count, text};
}

PickLine readSide(const TeamSide &team, const Pick &said)
{
    if (team.state == kTeamReady)
        return {{kReady, -1, 0, -1}, 0, phrase("Team ready")};
    return team.state == kTeamPlate ? readPlate(team) : readPick(team.picker, said);
}

// In a draft only one seat has its turn, and between two of them nobody.
bool isPicking(i32 side)
{
    // With tag select the drafting seat is mapped to its team. Otherwise both sides pick at once
    // against a player, and just the active side in other modes.
    if (sTagSelectActive)
        return gTagDraft.isActive && Port_TagTeam(gTagDraft.seat) == side;
    return gTeamSel->playMode == kDuelAgainstPlayer || side == gTeamSel->activeSide;
}

} // namespace

void team_side(PickSpeech *speech, i32 side, const TeamSide &team)
{
    Pick *said = &speech->said[side];
    i32 *slot = &speech->slots[side];
    PickLine line = readSide(team, *said);
    // Kept before they are overwritten, because the member number and the team cost below depend
    // on what was said last.
    const i32 slotBefore = *slot, stateBefore = said->state;
    // A state without words is still remembered, so the next line knows where the cursor came
    // from.
    if (line.text.empty()) {
        said->state = line.pick.state;
        return;
    }
    if (*said == line.pick && *slot == team.slot)
        return;
    *said = line.pick;
    *slot = team.slot;

    add_position(&line.text, line.pick.item, line.count);
    if (line.pick.state != kOnPlate) {
        if (team.slot != kTeamFinish && team.slot != slotBefore)
            line.text = phrase("Member %d: %s", team.slot + 1, line.text.c_str());
    } else if (stateBefore != kOnPlate && team.costLimit != TeamSide::kNoLimit) {
        // The cost is told on arrival at the plate, not on moves between its members.
        line.text += phrase(". Team DP: %d of %d", team.cost, team.costLimit);
    }
    speech->say(side, "Team %d: %s", line.text);
}

void narrateTeamSelect()
{
    const TeamSelWork *select = gTeamSel;
    if (!select) {
        sSpeech = {};
        return;
    }
    if (!hasTurn(select->player, select->flags & TeamSelWork::kLeaving))
        return;
    if (sSpeech.sayScreen("Team select", select->stage, select->flags & TeamSelWork::kMapOpen))
        return;
    for (i32 side = 0; side < 2; side++) {
        if (sSpeech.followTurn(side, isPicking(side)))
            team_side(&sSpeech, side, select->sides[side]);
    }
}
