// Whose turn it is in the draft, and how long.
#include "battle/tag.h"
#include "menus/roster.h"
#include "menus/select/item_help.h"
#include "menus/select/item_panel.h"
#include "menus/select/sounds.h"
#include "menus/select/tag/draft.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"

#include <algorithm>

namespace {

// scenarios.cpp has a constant of the same name for its timeouts; both have to change together, or
// its test misses the boundary.
constexpr u32 kTurnMillis = 60000;
constexpr i32 kFramesToMap = 20;

bool isAllConfirmed()
{
    // A room without capacity has no open seat either and would otherwise count as finished.
    return Port_TagCapacity() > 0 && TagDraft_FindOpenSeat(0) < 0 && TagDraft_FindOpenSeat(1) < 0;
}

// In some rooms a member may change his mind while the host looks at the stages.
void returnFromMap()
{
    // Cleared before the map is looked at, so a countdown that goToMap has started is dropped too.
    sTagTransition = 0;
    if (!TagDraft_IsMapOpen())
        return;
    TeamSel_TagCloseMap();
    // With both at 0, TagDraft_FollowRoom can begin a seat again, or send everybody to the map
    // once more when all are confirmed.
    gTagDraft.isArenaSent = gTagDraft.isActive = 0;
}

void closeSide(i32 team)
{
    TeamSide *side = &gTeamSel->sides[team];
    // TeamSel_Input holds back the other side while this flag is set, so it must not outlast the
    // picker.
    side->picker.flags &= ~FighterPicker::kItemsOpen;
    side->state = kTeamReady;
    ItemPanel_Hide(team);
    Flash_GotoLabel(&side->player, "fl_out", 1);
    Flash_GotoLabel(&side->picker.reel.player, "fl_out", 1);
    Flash_GotoLabel(&side->picker.panel.player, "fl_color_ok", 1);
}

void goToMap()
{
    TagDraft_Report("tag select: closing character movies before map\n");
    closeSide(0);
    closeSide(1);
    ItemHelp_Close();
    // A countdown other than 0 also keeps TagDraft_FollowRoom from activating a seat or coming
    // here again.
    sTagTransition = kFramesToMap;
    gTagDraft.secondsLeft = 0;
}

bool canPick(i32 team, const GridCell *cells, i32 cell)
{
    const i32 id = cells[cell].id;
    // Ids from kRandom to kEmpty stand for no fighter, and neither do negative ones. The test
    // comes first, so TeamSel_IsCharaFree isn't asked about them.
    const bool isFighter = id >= 0 && (id < GridCell::kRandom || id > GridCell::kEmpty);
    return isFighter && TeamSel_IsCharaFree(team, id);
}

// The first one from a cell on, or -1.
i32 findFreeCell(i32 team, i32 start)
{
    const FighterPicker &picker = gTeamSel->sides[team].picker;
    for (i32 i = 0; i < picker.cellCount; i++) {
        // Wraps round at the end: with 10 cells and a start at 8, the order is 8, 9, 0 and on to
        // 7. Without cells the loop doesn't run, so nothing is divided by zero.
        const i32 cell = (start + i) % picker.cellCount;
        if (canPick(team, picker.cells, cell))
            return cell;
    }
    return -1;
}

// The reverse of row * kColumns + column in findCursorCell.
void setCursor(TeamPick *pick, i32 cell)
{
    pick->column = cell % GridCell::kColumns;
    pick->row = cell / GridCell::kColumns;
}

void beginSeat(i32 seat)
{
    const i32 team = Port_TagTeam(seat);
    TeamSide *side = &gTeamSel->sides[team];
    // Has to be first: it points picker.pick at the place of this seat, which the lines below
    // write to.
    TeamSide_SetSlot(side, TagDraft_GetPlace(seat));
    if (Port_TagCPU(seat)) {
        // A CPU seat starts on the first fighter who is free for its team, or on cell 0 if
        // findFreeCell returns -1.
        setCursor(side->picker.pick, std::max(findFreeCell(team, 0), 0));
        side->picker.pick->costume = 0;
    }
    // Repairs the pick and restarts the picker from it, so the cursor must be set by now.
    TeamSide_EditMember(side);
    gTagDraft.seat = seat;
    gTagDraft.isActive = 1;
}

// The choice is on its way to the room. With isActive at 0 and isConfirming at 1, no other seat
// begins until TagDraft_FollowRoom sees the confirmation or an error. The history gets the seat
// already here; withdraw() drops it again if it never was confirmed.
void confirming()
{
    TagDraft_Remember(gTagDraft.seat);
    gTagDraft.undoSeat = TagDraft::kNobody; // meant a choice that the room has refused
    gTagDraft.isConfirming = 1;
    gTagDraft.isActive = 0;
}

// The cell of the fighter whom the player looked at last.
i32 findCursorCell(const TeamSide &side)
{
    const FighterPicker &picker = side.picker;
    // With kStoredOpen set, row and column aren't consulted. The fighter under the cursor is
    // looked up in the grid instead, where a form leads to the cell that offers it.
    if (!(picker.flags & FighterPicker::kStoredOpen))
        return picker.pick->row * GridCell::kColumns + picker.pick->column;
    const i32 fighter = Picker_GetCursorFighter(&picker);
    const GridCell *end = picker.cells + picker.cellCount;
    const GridCell *found =
        std::find_if(picker.cells, end, [fighter](const GridCell &cell) { return cell.offers(fighter); });
    // A fighter whom no cell offers makes the search start at the first cell.
    return found == end ? 0 : static_cast<i32>(found - picker.cells);
}

void showPicked(TeamSide *side, i32 team)
{
    // The place counts from 0, so the third member gives 3: the number of members and also the
    // next slot.
    const i32 members = TagDraft_GetPlace(gTagDraft.seat) + 1;
    side->picker.flags = 0;
    ItemHelp_Close();
    ItemPanel_Hide(team);
    // Must come before TeamSide_SetSlot, which moves picker.pick on to the next member.
    FacePicture_Request(&gTeamSel->loaders, team, side->picker.pick->fighter);
    side->memberCount = members;
    TeamSide_SetSlot(side, members);
    TeamSide_ShowMembers(side);
    Flash_GotoLabel(&side->picker.panel.player, "fl_color_ok", 1);
    Flash_GotoLabel(&side->picker.reel.player, "fl_out", 1);
    TeamSide_OpenPlate(side, "fl_in");
    Select_Play(kSoundConfirm);
}

// Takes what the cursor is on, or the next fighter behind it.
bool pickForPlayer()
{
    const i32 seat = gTagDraft.seat, team = Port_TagTeam(seat);
    TeamSide *side = &gTeamSel->sides[team];
    // Starts at the cursor itself, so a fighter who is still free there is taken as he is.
    const i32 cell = findFreeCell(team, findCursorCell(*side));
    if (cell < 0)
        return false;
    // Built apart from the side's own pick, which thus stays untouched when there is no fitting
    // costume. The items start out empty.
    TeamPick pick = {};
    setCursor(&pick, cell);
    pick.fighter = side->picker.cells[cell].id;
    // The costume was chosen for the fighter under the cursor and may not exist for the one found.
    pick.costume = side->picker.pick->costume;
    if (!ChrTbl_WrapCostume(pick.fighter, &pick.costume))
        return false;
    TagDraft_Report("tag select: timeout seat=%d hovered=%d base=%d elapsed=%u\n", seat,
                    Picker_GetCursorFighter(&side->picker), pick.fighter, Port_TagMenuMillis() - gTagDraft.turnStart);
    *side->picker.pick = pick;
    TagBattle_SetDraftItems(seat, pick.fighter, &pick.items);
    Port_TagCommand(kTagChooseFighter, pick.fighter, pick.costume);
    // An error text right after the command means refusal. TagDraft_CheckTime then gives up the
    // selection.
    if (*Port_TagError())
        return false;
    showPicked(side, team);
    confirming();
    return true;
}

bool hasTimeLimit()
{
    return !Port_TagOfflineMode() && !Port_TagRulesV2();
}

} // namespace

// Brings the screen in line with the room. First it leaves if the room is no longer selecting,
// then it closes a map that has lost its ground, and last it settles whether a seat is active and
// which one.
void TagDraft_FollowRoom()
{
    const i32 phase = Port_TagPhase();
    if (phase != kRoomSelect) {
        gTagDraft.isComplete = Port_TagNetwork() && phase == kRoomLoad;
        return TagDraft_Leave(phase == kRoomOpen);
    }

    const bool isAll = isAllConfirmed();
    const bool isRefused = gTagDraft.isArenaSent && Port_TagLoadRefused();
    // Either somebody has taken back a choice under these rules, or the room has refused to load
    // the arena that was sent.
    if ((Port_TagRulesV2() && !isAll) || isRefused)
        returnFromMap();
    // Set before the turn is settled below, so a seat that begins in this call appears here in the
    // next one.
    sTagDraftSeat = gTagDraft.isActive ? gTagDraft.seat : TagDraft::kNobody;
    TeamSel_TagSetRoster();

    // Ends the wait on an error or on the confirmation. It stands before the choice of the seat,
    // so the next one can begin in the same call.
    gTagDraft.isConfirming &= !*Port_TagError() && !Port_TagConfirmed(gTagDraft.seat);
    // The last three conditions let the way to the map start once instead of in every call.
    if (isAll && !sTagTransition && !TagDraft_IsMapOpen() && !gTagDraft.isArenaSent)
        goToMap();
    const i32 seat = Port_TagDraftSeat();
    if (gTagDraft.isConfirming || sTagTransition || TagDraft_IsMapOpen() || seat < 0)
        gTagDraft.isActive = 0;
    else if (!gTagDraft.isActive || seat != gTagDraft.seat)
        beginSeat(seat);
}

// Starts the clock once for a seat, as timedSeat then equals it. Taking back a choice sets
// timedSeat to kNobody, which gives even the same seat a full new turn.
void TagDraft_StartTurn()
{
    if (!gTagDraft.isActive || gTagDraft.seat == gTagDraft.timedSeat)
        return;
    gTagDraft.timedSeat = gTagDraft.seat;
    gTagDraft.turnStart = Port_TagMenuMillis();
    gTagDraft.secondsLeft = hasTimeLimit() ? kTurnMillis / 1000 : 0;
    TagDraft_Report("tag select: turn seat=%d timeout=%ums\n", gTagDraft.seat, kTurnMillis);
}

void TagDraft_CheckTime()
{
    // Without this, a seat whose turn hasn't been started would be measured by the turnStart of
    // the one before.
    if (!hasTimeLimit() || gTagDraft.seat != gTagDraft.timedSeat)
        return;
    const u32 elapsed = Port_TagMenuMillis() - gTagDraft.turnStart;
    if (elapsed < kTurnMillis) {
        // Rounds up, so the display reaches 0 no earlier than the turn ends: 999 ms elapsed still
        // give 60, 1000 give 59, and 59999 give 1.
        gTagDraft.secondsLeft = static_cast<i32>((kTurnMillis + 999 - elapsed) / 1000);
        return;
    }
    gTagDraft.secondsLeft = 0;
    // Reached when no fighter is free, no costume fits or the room refuses. The selection is then
    // cancelled.
    if (!pickForPlayer())
        TagDraft_Leave(Port_TagCancelSelect());
}

void TagDraft_Confirm()
{
    TeamPick *pick = &TagDraft_GetSide(gTagDraft.seat)->picks[TagDraft_GetPlace(gTagDraft.seat)];
    // Items count in offline custom battles alone; elsewhere, leftovers in the pick would be sent
    // along.
    if (!Port_TagOfflineCustom())
        pick->items = {};
    TagDraft_Report("tag draft: native confirmation seat=%d chara=%d costume=%d\n", gTagDraft.seat, pick->fighter,
                    pick->costume);
    TagBattle_SetDraftItems(gTagDraft.seat, pick->fighter, &pick->items);
    Port_TagChoiceItems(pick->fighter, pick->costume, pick->items.items);
    // Last, because it ends the turn that the lines above still work on.
    confirming();
}
