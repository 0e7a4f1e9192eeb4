// How choices of the draft are taken back, and how one leaves it.
#include "battle/tag.h"
#include "menus/select/sounds.h"
#include "menus/select/tag/draft.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <algorithm>

namespace {

void ignorePress()
{
    gPad[0].gamePressed &= ~u32{kGameTriangle};
}

void beginAnew()
{
    ignorePress();
    Select_Play(kSoundBack);
    gTagDraft.timedSeat = TagDraft::kNobody;
    gTagDraft.isActive = gTagDraft.isConfirming = gTagDraft.isArenaSent = 0;
}

// The newest choice that still stands. Returns false when there is none, or when the room refuses.
bool withdraw()
{
    i32 *count = &gTagDraft.historyCount;
    while (*count > 0 && !Port_TagConfirmed(gTagDraft.history[*count - 1]))
        --*count;
    const i32 seat = *count > 0 ? gTagDraft.history[*count - 1] : Port_TagSeat();
    if (!Port_TagConfirmed(seat) || !Port_TagWithdrawSeat(seat))
        return false;
    *count = std::max(*count - 1, 0);
    if (TagDraft_IsMapOpen())
        TeamSel_TagCloseMap();
    sTagTransition = 0;
    beginAnew();
    return true;
}

void leaveMap()
{
    ignorePress();
    if (Port_TagNetwork())
        return Port_TagCommand(kTagCancelSelect, 0, 0);
    if (!Port_TagReselect())
        return;
    TagBattle_ClearDraftItems();
    TeamSel_TagCloseMap();
    beginAnew();
}

void goBack()
{
    if (!TagDraft_RunsHere())
        return ignorePress();
    if (TagDraft_IsMapOpen())
        return leaveMap();
    ignorePress();
    Select_Play(kSoundBack);
    TagDraft_Leave(Port_TagCancelSelect());
}

// The player steps back on the screen itself: from an item set or from the list of music, for example. Leaving an open
// list comes before taking back the last choice, or a press too many would cost a fighter.
bool isStepBack()
{
    if (TagDraft_IsMapOpen())
        return gTeamSel->stage.listOpen;
    return gTagDraft.isActive && !sTagTransition && TagDraft_GetSide(gTagDraft.seat)->picker.state != kPickerGrid;
}

void pressBack()
{
    if (gTagDraft.isConfirming) {
        ignorePress();
        gTagDraft.undoSeat = gTagDraft.seat;
    } else if (!isStepBack() && !withdraw()) {
        goBack();
    }
}

} // namespace

void TagDraft_Remember(i32 seat)
{
    i32 *history = gTagDraft.history, *end = history + gTagDraft.historyCount;
    end = std::remove(history, end, seat);
    *end++ = seat;
    gTagDraft.historyCount = static_cast<i32>(end - history);
}

void TagDraft_HandleButtons()
{
    if (gTagDraft.undoSeat >= 0 && Port_TagConfirmed(gTagDraft.undoSeat)) {
        gTagDraft.undoSeat = TagDraft::kNobody;
        gPad[0].gamePressed |= kGameTriangle;
    }
    if (gPad[0].gamePressed & kGameSelect && TagDraft_RunsHere())
        return TagDraft_Leave(Port_TagCancelSelect());
    if (gPad[0].gamePressed & kGameTriangle)
        pressBack();
    if (gTagDraft.isActive && TagDraft_IsSecondPlayer(gTagDraft.seat))
        Pad_HelpOut(1); // the first one has to wait for him
}
