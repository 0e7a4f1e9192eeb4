/*
 * Runs the tag draft on top of the team select, from the fade in to the set-up of the battle.
 * TeamSel_TagRun puts the player's progress and save aside, repeats frames until the draft is
 * left, closes the screen and restores both at the end. gTagDraft holds the state between frames,
 * and leaving only marks it, so that the loop goes on until the fade is done. In each frame the
 * pads are filtered for the team select and then given back.
 */
#include "menus/select/tag/draft.h"

#include "battle/tag.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "modes/duel/duel.h"
#include "modes/save/save_data.h"
#include "peer/tag_lobby.h"
#include "sys/dma.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"

#include <algorithm>

TagDraft gTagDraft;

namespace {

constexpr i32 kMembers = 2 * kTeamSize;

// The draft offers everything, and its choices aren't the duels'.
struct PutAside {
    TeamPick teams[kMembers];
    i32 opponent, kind;
    Ref<SaveData> save;
};

PutAside putAside()
{
    PutAside kept;
    // The copies run from the first team straight on into the second, as the two lie one after the
    // other.
    TeamPick *teams = gProgress->teams[0];
    std::copy_n(teams, kMembers, kept.teams);
    kept.opponent = gProgress->duelOpponent;
    kept.kind = gProgress->duelKind;
    // Unlocking changes the live save itself, so all of it is copied first.
    kept.save = Heap_New<SaveData>();
    *kept.save = *gSaveData;

    TeamPick nobody = {};
    nobody.fighter = -1;
    std::fill_n(teams, kMembers, nobody);
    gProgress->duelOpponent = kDuelAgainstPlayer;
    gProgress->duelKind = kDuelTeams;
    Save_UnlockAll(gSaveData);
    return kept;
}

// Must run once for each putAside: it restores the save and then frees the copy.
void putBack(const PutAside &kept)
{
    std::copy_n(kept.teams, kMembers, gProgress->teams[0]);
    gProgress->duelOpponent = kept.opponent;
    gProgress->duelKind = kept.kind;
    *gSaveData = *kept.save;
    Heap_Free(kept.save);
}

void begin(i32 member)
{
    TagBattle_ClearDraftItems();
    TeamSel_Init(member);
    // Outside the custom offline battle a fighter gets a single plate.
    if (!Port_TagOfflineCustom()) {
        for (TeamSide &side : gTeamSel->sides)
            side.picker.maxPlates = 1;
    }
    gTagDraft = {};
    gTagDraft.seat = Port_TagSeat();
    gTagDraft.music = 2;
    // Zero would pass for a real seat, stage or song, so these need a mark of their own after the
    // clearing.
    for (i32 TagDraft::*none : {&TagDraft::undoSeat, &TagDraft::timedSeat, &TagDraft::seenStage, &TagDraft::seenMusic,
                                &TagDraft::shownStage, &TagDraft::shownMusic})
        gTagDraft.*none = TagDraft::kNobody;
    sTagSelectActive = 1;
    // No page has the number -1, so the first look at the roster turns both pages, which empties
    // the picks and shows the teams.
    sTagDraftSeat = sTagPage[0] = sTagPage[1] = TagDraft::kNobody;
    sTagTransition = sTagFacesHidden = 0;
    Screen_FadeIn();
}

// A room that keeps its members waits for their agreement.
bool isOver()
{
    if (!gTagDraft.isLeaving || !ColorFade_IsOutDone())
        return false;
    // An error text from the room also ends the wait, as no agreement can be counted on then.
    return !gTagDraft.keepsRoom || !Port_TagNetwork() || !Port_TagDraftPending() || *Port_TagError();
}

bool takesInput()
{
    return !gTagDraft.isLeaving && Screen_HasCome(gTeamSel->player);
}

void clearButtons(PadState *pad)
{
    pad->held = pad->pressed = pad->repeat = pad->gameHeld = pad->gamePressed = pad->gameRepeat = 0;
}

// The team select reads a pad for each side, but one player may pick for both. What his back button does on the grid is
// the draft's.
void passPad(const PadState (&pads)[2])
{
    clearButtons(&gPad[0]);
    clearButtons(&gPad[1]);
    if (!gTagDraft.isActive || gTagDraft.isLeaving)
        return;
    // The side follows from the seat's team, the source from who sits there: seat 1 reads the
    // second pad when two play here, and all others read the first. The other side's pad stays
    // empty.
    PadState *pad = &gPad[Port_TagTeam(gTagDraft.seat)];
    *pad = pads[TagDraft_IsSecondPlayer(gTagDraft.seat)];
    if (TagDraft_GetSide(gTagDraft.seat)->picker.state == kPickerGrid)
        pad->gamePressed &= ~u32{kGameTriangle};
}

// A fighter taken in this frame goes before the clock, which is looked at only when there is none.
void pickFighter()
{
    const TeamSide *side = TagDraft_GetSide(gTagDraft.seat);
    i32 unused = 1;
    TeamSel_Input(&unused);
    if (side->state == kTeamPlate)
        TagDraft_Confirm();
    else
        TagDraft_CheckTime();
}

// Counts down once a frame and opens the map on reaching zero: from 3 it opens at the third call.
// Zero or less means that nothing is due.
void openMap()
{
    if (gTagDraft.isLeaving || sTagTransition <= 0 || --sTagTransition != 0)
        return;
    TeamSel_OpenMap();
    TagDraft_Report("tag select: native map entered; character layers hidden\n");
}

void play()
{
    TagDraft_PlayTest(takesInput());
    // Asked again after each step that may have started to leave, so that no later step acts on a
    // draft that is over.
    if (takesInput()) {
        TagDraft_StartTurn();
        TagDraft_HandleButtons();
    }
    // The draft's own buttons have been read from the real pads by now. The team select sees the
    // filtered ones, and these copies bring the real ones back afterwards.
    const PadState pads[2] = {gPad[0], gPad[1]};
    passPad(pads);
    TeamSel_Update();
    if (takesInput() && gTagDraft.isActive)
        pickFighter();
    openMap();
    // The map is used with the real first pad, but the second one is still as the filter left it.
    gPad[0] = pads[0];
    if (TagDraft_IsMapOpen())
        TagDraft_UseMap();
    gPad[1] = pads[1];
}

void runFrame()
{
    Screen_BeginFrame();
    Loaders_Update(&gTeamSel->loaders);
    Port_TagPoll();
    if (!gTagDraft.isLeaving)
        TagDraft_FollowRoom();
    play();
    TeamSel_Draw();
    Font_FlushAll();
    if (!TagDraft_IsMapOpen())
        TagDraft_Draw();
    Screen_EndFrame();
}

void end()
{
    // The loaders are part of the team select, so whatever they have begun must finish before it
    // goes.
    while (!Loaders_AreIdle(&gTeamSel->loaders))
        Loaders_Update(&gTeamSel->loaders);
    TeamSel_Term();
    Dma_ResetBuffers();
    sTagFacesHidden = 0;
    sTagSelectActive = 0;
}

// Returns 0 when the draft wasn't completed, otherwise what the configuration of the battle
// returns.
i32 setUpBattle()
{
    // The room may have gone on while this player was leaving, and waits for him.
    if (Port_TagNetwork() && Port_TagPhase() == kRoomLoad) {
        gTagDraft.isComplete = 1;
        gTagDraft.keepsRoom = 0;
    }
    if (!gTagDraft.isComplete)
        return 0;
    TagBattle_SetArena(gTagDraft.stage, gTagDraft.music);
    return TagBattle_ConfigureLocal();
}

} // namespace

i32 TeamSel_TagRun(i32 member)
{
    const i32 seat = Port_TagSeat();
    if (seat < 0 || seat >= TagDraft::kSeats || Port_TagPhase() != kRoomSelect)
        return 0;
    // From here on progress and save are the draft's, so each way out has to pass putBack; the
    // refusal above comes before it.
    const PutAside kept = putAside();
    begin(member);
    while (!isOver())
        runFrame();
    end();
    const i32 result = setUpBattle();
    if (!result)
        TagDraft_Report("tag select: returned from draft room-phase=%d retained=%d\n", Port_TagPhase(),
                        gTagDraft.keepsRoom);
    // A completed draft whose battle couldn't be configured ends here too, and closes the room
    // unless it is to be kept.
    if (!result && !gTagDraft.keepsRoom)
        Port_TagClose();
    putBack(kept);
    return result;
}

TeamSide *TagDraft_GetSide(i32 seat)
{
    return &gTeamSel->sides[Port_TagTeam(seat)];
}

// With teams of five, member 7 is at place 2 of page 1.
i32 TagDraft_GetPlace(i32 seat)
{
    return Port_TagTeamIndex(seat) % kTeamSize;
}

i32 TagDraft_FindOpenSeat(i32 team)
{
    for (i32 seat = 0; seat < Port_TagCapacity(); seat++) {
        if (Port_TagTeam(seat) == team && !Port_TagConfirmed(seat))
            return seat;
    }
    return -1;
}

bool TagDraft_IsMapOpen()
{
    return gTeamSel->flags & TeamSelWork::kMapOpen;
}

bool TagDraft_RunsHere()
{
    return !Port_TagNetwork() || Port_TagHost();
}

bool TagDraft_IsSecondPlayer(i32 seat)
{
    return Port_TagOfflineMode() == kPlayTwo && seat == 1;
}

// Ends nothing by itself: the frames go on without input until the fade is done.
void TagDraft_Leave(i32 keepsRoom)
{
    gTagDraft.keepsRoom = keepsRoom;
    gTagDraft.isLeaving = 1;
    Screen_FadeOut();
}
