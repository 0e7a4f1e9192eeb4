// What the team select shows of a tag-team room, and who may still join a team.
#include "menus/roster.h"
#include "core/environment.h"
#include "menus/select/tag/draft.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

u8 sTagSelectActive;
i32 sTagDraftSeat = -1;
// The page shown of each team, with kTeamSize members to a page.
i32 sTagPage[2];
// Frames until the map opens; 0 when none is due.
i32 sTagTransition;
i32 sTagFacesHidden;

namespace {

bool isOnPage(i32 seat, i32 team)
{
    return Port_TagTeam(seat) == team && Port_TagTeamIndex(seat) / kTeamSize == sTagPage[team];
}

// The one with the next free seat; the last one when all have chosen.
i32 findPage(i32 team)
{
    const i32 seat = TagDraft_FindOpenSeat(team);
    // With teams of five and all seven members confirmed, the last one has index 6 and so page 1
    // is shown.
    return (seat < 0 ? std::max(Port_TagTeamCount(team) - 1, 0) : Port_TagTeamIndex(seat)) / kTeamSize;
}

// The picks belong to the places of one page, so a new page starts with all of them empty. The
// result tells the caller to show the team again.
bool turnPage(i32 team)
{
    const i32 page = findPage(team);
    if (page == sTagPage[team])
        return false;
    sTagPage[team] = page;
    for (TeamPick &pick : gTeamSel->sides[team].picks) {
        pick = {};
        pick.fighter = -1;
    }
    return true;
}

// A room's members may have other fighters or costumes than this game.
bool canShow(const FighterPicker &picker, i32 character, i32 costume)
{
    if (character < 0 || (GridCell::kRandom <= character && character <= GridCell::kEmpty))
        return false;
    const GridCell *end = picker.cells + picker.cellCount;
    const auto isHis = [character](const GridCell &cell) { return cell.offers(character); };
    // Needs a cell of this grid that offers the character, and a costume below the number he has
    // here.
    return std::any_of(picker.cells, end, isHis) && costume >= 0 && costume < ChrTbl_WrapCostume(character, nullptr);
}

// True while the player is choosing at this seat's place. The room may still hold the seat's
// earlier fighter, which must not overwrite the new choice.
bool isBeingChanged(const TeamSide &side, i32 seat)
{
    return seat == sTagDraftSeat && side.slot == TagDraft_GetPlace(seat) && side.state != kTeamPlate;
}

// Returns the number of members up to the last one who is confirmed; -1 when one can't be shown.
i32 copyPicks(i32 team)
{
    TeamSide &side = gTeamSel->sides[team];
    i32 members = 0;
    for (i32 seat = 0; seat < Port_TagCapacity(); seat++) {
        if (!isOnPage(seat, team))
            continue;
        TeamPick &pick = side.picks[TagDraft_GetPlace(seat)];
        if (!Port_TagConfirmed(seat)) {
            // Another seat without a confirmed fighter is shown empty; the one being picked for
            // keeps what the player has there.
            if (seat != sTagDraftSeat)
                pick.fighter = -1;
            continue;
        }
        if (isBeingChanged(side, seat))
            continue;
        const i32 character = Port_TagPlayerChara(seat), costume = Port_TagPlayerCostume(seat);
        if (!canShow(side.picker, character, costume))
            return -1;
        pick.fighter = character;
        pick.costume = costume;
        pick.items = {};
        // Gaps count: with places 0 and 2 confirmed the result is 3.
        members = std::max(members, TagDraft_GetPlace(seat) + 1);
    }
    return members;
}

// Whether the screen picks for the team just now.
bool hasTurn(i32 team)
{
    return sTagDraftSeat >= 0 && Port_TagTeam(sTagDraftSeat) == team && !Port_TagConfirmed(sTagDraftSeat);
}

void showTeam(i32 team, i32 members)
{
    TeamSide &side = gTeamSel->sides[team];
    side.memberCount = members;
    TeamSide_ShowMembers(&side);
    // The team whose turn it is stays at its grid. The other one gets its plate, with the face of
    // its last member.
    if (hasTurn(team))
        return;
    TeamSide_SendPlate(&side, "fl_off_start");
    TeamSide_SetSlot(&side, members);
    // An empty team has no last member, and the index would be -1.
    if (members > 0)
        FacePicture_Request(&gTeamSel->loaders, team, side.picks[members - 1].fighter);
    Flash_GotoLabel(&side.player, "fl_in", 1);
    Flash_GotoLabel(&side.picker.reel.player, "fl_out", 1);
    side.state = kTeamPlate;
}

void reportAvailability()
{
    constexpr i32 kCharacter = 184;
    // No set of seats gives -1 here, so the first call reports even when nobody has confirmed.
    static i32 previous = -1;
    if (!Port_GetTestEnv("KLX_TAG_AVAILABILITY_TEST"))
        return;
    i32 confirmed = 0;
    // One bit for each seat: seats 0 and 3 give 9.
    for (i32 seat = 0; seat < Port_TagCapacity(); seat++)
        confirmed |= (Port_TagConfirmed(seat) != 0) << seat;
    if (confirmed == previous)
        return;
    previous = confirmed;
    for (i32 team = 0; team < 2; team++)
        std::fprintf(stderr, "tag availability: confirmed=%x team=%d chara=%d real=1 free=%d\n",
                     static_cast<u32>(confirmed), team, kCharacter, TeamSel_IsCharaFree(team, kCharacter));
}

// Goes through all seats of the team, also those on pages that aren't shown.
bool roomHasRelated(i32 team, i32 character)
{
    for (i32 seat = 0; seat < Port_TagCapacity(); seat++) {
        if (Port_TagTeam(seat) == team && Port_TagConfirmed(seat) &&
            ChrTbl_IsRelated(character, Port_TagPlayerChara(seat)))
            return true;
    }
    return false;
}

} // namespace

i32 TeamSel_IsCharaFree(i32 team, i32 character)
{
    if (sTagSelectActive) {
        // In a local battle or under these rules nobody is taken, not even by the team's own
        // picks.
        if (Port_TagLocalBattle() || Port_TagRulesV2())
            return 1;
        if (roomHasRelated(team, character))
            return 0;
    }
    return TeamSide_IsFree(&gTeamSel->sides[team], character);
}

void TeamSel_TagSetRoster()
{
    for (i32 team = 0; team < 2; team++) {
        const bool turned = turnPage(team);
        const i32 members = copyPicks(team);
        if (members < 0)
            return Port_TagGiveUp("A player has chosen a fighter that this game does not have.");
        const TeamSide &side = gTeamSel->sides[team];
        // Has to be read before showTeam, which changes the side's state. The side is still
        // picking, but its seat has been confirmed or the turn has gone to the other team.
        const bool lostTurn = side.state == kTeamPicks && !hasTurn(team);
        if (turned || lostTurn || members != side.memberCount)
            showTeam(team, members);
    }
    reportAvailability();
}

void TeamSel_TagCloseMap()
{
    gTeamSel->flags &= ~(TeamSelWork::kMapOpen | TeamSelWork::kStageChosen | TeamSelWork::kLeaving);
    sTagTransition = 0;
    StagePicker_Close(&gTeamSel->stage);
    // The faces are uncovered at once, without waiting for the animation to close the picker.
    gTeamSel->stage.covers = 0;
    for (TeamSide &side : gTeamSel->sides) {
        // Both sides go back to picking. The roster call below then finds the one without a turn
        // and puts it back to its plate.
        side.state = kTeamPicks;
        side.picker.state = kPickerGrid;
        side.picker.reel.moving = 0;
    }
    TeamSel_TagSetRoster();
}

// Takes the seat's entry from a list with commas: "12,7,30" gives 30 for seat 2. When the list is
// too short or ends right before the entry, the fixed roster is used, by team and place.
i32 TagLongVideo_Chara(i32 seat)
{
    constexpr i32 kRoster[2][kTeamSize] = {{122, 35, 70, 21, 101}, {151, 81, 229, 154, 78}};
    const char *wanted = Port_GetTestEnv("KLX_TAG_TEST_ROSTER");
    for (i32 comma = 0; wanted && comma < seat; comma++) {
        wanted = std::strchr(wanted, ',');
        wanted = wanted ? wanted + 1 : nullptr;
    }
    if (wanted && *wanted)
        return std::atoi(wanted);
    return kRoster[Port_TagTeam(seat)][TagDraft_GetPlace(seat)];
}
