// What can go wrong or back in the draft, played for one seat.
#include "core/environment.h"
#include "core/start/exit.h"
#include "menus/scripted_pad.h"
#include "menus/select/tag/draft.h"
#include "menus/select/tag/test.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

// Handed to Port_Exit when the undo check fails; a run that passes hands over 0.
constexpr i32 kFailed = 3;

FighterPicker *getPicker()
{
    return &TagDraft_GetSide(gTagDraft.seat)->picker;
}

// Ids from GridCell::kRandom on are left out, however many forms such a cell claims to have.
bool hasForms(const GridCell &cell)
{
    return cell.formCount > 1 && cell.id < GridCell::kRandom;
}

bool isNoFighter(const GridCell &cell)
{
    return cell.id == GridCell::kRandom || cell.id == GridCell::kCustom;
}

// Meant for frame 0, before the scripted presses. When no cell fits, the cursor stays where it was
// and the line printed describes that cell instead.
void beginAt(bool (*fits)(const GridCell &cell))
{
    FighterPicker *picker = getPicker();
    TagDraft_GoToCell(picker, fits);
    const GridCell &cell = Picker_GetCell(picker);
    // The subtraction yields the cell's index because Picker_GetCell returns a reference into
    // picker->cells.
    std::fprintf(stderr, "tag select fixture: cell=%d base=%d forms=%d\n", static_cast<i32>(&cell - picker->cells),
                 cell.id, cell.formCount);
}

// Opens the forms of a fighter and looks at the second one.
constexpr i32 kFormFrame = 90;
void showForm(i32 frame)
{
    // Cross opens the forms, Right goes to the second one. With 30 frames between the steps, the
    // picker has time to react to a press before the next one or the report at kFormFrame.
    constexpr ScriptedPress kKeys[] = {{30, kGameCross}, {60, kGameRight}};
    if (frame == 0)
        beginAt(hasForms);
    ScriptedPad_Play(kKeys, frame);
    if (frame == kFormFrame)
        std::fprintf(stderr, "tag select fixture: selected transformation=%d expected-base=%d\n",
                     Picker_GetCursorFighter(getPicker()), Picker_GetCell(getPicker()).id);
}

void returnFromForm(i32 frame)
{
    // Both lie behind kFormFrame (90), so showForm has reported the form before Triangle closes
    // it, and the grid gets 30 frames to come back.
    constexpr i32 kBack = 100, kReport = 130;
    showForm(frame);
    if (frame == kBack)
        ScriptedPad_Press(kGameTriangle);
    // Prints nothing when the picker is in another state, so a missing line means that the cancel
    // did not lead to the grid.
    if (frame == kReport && getPicker()->state == kPickerGrid)
        std::fputs("tag select fixture: form cancel returned grid\n", stderr);
}

constexpr u32 kTurnMillis = 60000;

void runOutOfTime(i32 frame)
{
    showForm(frame);
    // Moves the menu clock to one millisecond before the end of the turn. If 1500 ms have gone by
    // since turnStart, it advances by 59999 - 1500 = 58499.
    if (frame == kFormFrame)
        Port_TagMenuTestAdvance(kTurnMillis - 1 - (Port_TagMenuMillis() - gTagDraft.turnStart));
    if (frame != kFormFrame + 1)
        return;
    // A frame later, the seat's confirmation is printed for the time just under the limit; the
    // last millisecond then makes the turn complete. Both happen once, in frame 91.
    std::fprintf(stderr, "tag select fixture: boundary 59999 confirmed=%d\n", Port_TagConfirmed(gTagDraft.seat));
    Port_TagMenuTestAdvance(1);
}

void runOutOfTimeOnNobody(i32 frame)
{
    // The timeout starts its search at the cursor, so a cell without a fighter makes pickForPlayer
    // go on to another one.
    if (frame == 0)
        beginAt(isNoFighter);
    // Adding a whole turn needs no look at the time already spent: the sum reaches the limit in
    // any case.
    if (frame == kFormFrame)
        Port_TagMenuTestAdvance(kTurnMillis);
}

void leaveDraft(i32 frame)
{
    constexpr i32 kLeave = 60;
    if (frame == kLeave)
        ScriptedPad_Press(kGameSelect);
}

// Takes back the choice before this seat's, and sees that all others stay.
struct Undo {
    // Stays -1 until takeBackLast has pressed the button; TagScenario_CheckUndo does nothing
    // before that.
    i32 seat = -1;
    // Calls of TagScenario_CheckUndo since the press.
    i32 frames;
    // What getPick returned for every seat just before the press.
    i32 picks[TagDraft::kSeats];
} sUndo;

// Unconfirmed seats give -1, so a comparison notices a seat that gained or lost its confirmation
// as well as one with another fighter.
i32 getPick(i32 seat)
{
    return Port_TagConfirmed(seat) ? Port_TagPlayerChara(seat) : -1;
}

void takeBackLast(i32 frame)
{
    constexpr i32 kUndo = 60;
    // Without a history there is nothing to take back; sUndo stays unused and no check begins.
    if (frame != kUndo || !gTagDraft.historyCount)
        return;
    // withdraw() in undo.cpp starts from the same end of the history, so this is the seat expected
    // to open again.
    sUndo.seat = gTagDraft.history[gTagDraft.historyCount - 1];
    // Has to be noted before the press, since the check compares the later state with it.
    for (i32 seat = 0; seat < TagDraft::kSeats; seat++)
        sUndo.picks[seat] = getPick(seat);
    std::fprintf(stderr, "tag undo fixture: pressed triangle seat=%d undo=%d confirmed=%d\n", gTagDraft.seat,
                 sUndo.seat, Port_TagConfirmed(sUndo.seat));
    ScriptedPad_Press(kGameTriangle);
}

// Scenarios tied to a seat, played from TagScenario_Play. Those that need the open map are called
// there by name, because no seat is active then.
constexpr struct {
    std::string_view name;
    void (*play)(i32 frame);
} kSeatScenarios[] = {
    {"timeout", runOutOfTime},     {"invalid", runOutOfTimeOnNobody}, {"cancel", leaveDraft},
    {"form-back", returnFromForm}, {"undo-last", takeBackLast},
};

// Back from the stages, until somebody can choose again.
void returnFromMap(i32 frame)
{
    constexpr i32 kBack = 45;
    // Remembers across calls that Triangle was pressed on the map, so that a map opened again
    // later isn't left a second time.
    static bool isBack;
    if (TagDraft_IsMapOpen()) {
        if (frame == kBack && !isBack)
            ScriptedPad_Press(kGameTriangle);
        // Must follow the test above, or the flag would already be set in frame 45 and the press
        // would be left out.
        isBack |= frame == kBack;
    } else if (isBack && frame == 0 && getPicker()->state == kPickerGrid) {
        std::fputs("tag select fixture: returned draft editable\n", stderr);
    }
}

void openMusic(i32 frame)
{
    constexpr i32 kPeriod = 15, kReport = 180;
    const StagePicker &stage = gTeamSel->stage;
    if (!TagDraft_IsMapOpen())
        return;
    // Presses in frames 14, 29, 44 and so on: Right until the cursor is on the music column, then
    // Cross. It stops as soon as the list is open.
    if (frame % kPeriod == kPeriod - 1 && !stage.listOpen)
        ScriptedPad_Press(stage.column == StagePicker::kMusicColumn ? kGameCross : kGameRight);
    if (frame == kReport && stage.listOpen && sTagFacesHidden)
        std::fputs("tag select fixture: music list open without character layers\n", stderr);
}

} // namespace

// Moves the cursor without pad input, by writing the grid position into the current pick.
void TagDraft_GoToCell(FighterPicker *picker, bool (*fits)(const GridCell &cell))
{
    const GridCell *end = picker->cells + picker->cellCount;
    const GridCell *found = std::find_if(static_cast<const GridCell *>(picker->cells), end, fits);
    if (found == end)
        return;
    const i32 place = static_cast<i32>(found - picker->cells);
    Picker_SendChip(picker, "fl_off_start");
    // Cells are counted row by row. In a grid of ten columns, cell 23 would be column 3 of row 2.
    picker->pick->column = place % GridCell::kColumns;
    picker->pick->row = place / GridCell::kColumns;
    // Comes last, so that the picker starts again from the new position.
    Picker_Restart(picker);
}

// Waits over several frames for the room to give the seat back, then ends the program with the
// result. TagDraft_PlayTest calls it even in frames without input, because the answer may arrive
// in one of them.
void TagScenario_CheckUndo()
{
    constexpr i32 kLongest = 300;
    if (sUndo.seat < 0)
        return;
    // Fails when the room has left the selection, or in the 301st call without an answer.
    if (Port_TagPhase() != kRoomSelect || ++sUndo.frames > kLongest) {
        std::fprintf(stderr, "tag undo fixture: FAIL phase=%d\n", Port_TagPhase());
        Port_Exit(kFailed);
    }
    // The room hasn't withdrawn the choice yet; the next frame looks again.
    if (Port_TagConfirmed(sUndo.seat))
        return;
    bool isRetained = true;
    // The seat taken back is left out, as it is meant to differ. A single change in another seat
    // fails the run.
    for (i32 seat = 0; seat < TagDraft::kSeats; seat++)
        isRetained &= seat == sUndo.seat || getPick(seat) == sUndo.picks[seat];
    std::fprintf(stderr, "tag undo fixture: %s phase=%d undo=%d others-retained=%d\n", isRetained ? "PASS" : "FAIL",
                 Port_TagPhase(), sUndo.seat, isRetained);
    Port_Exit(isRetained ? 0 : kFailed);
}

// The name picks a scenario and the frame is its clock. False lets play() in test.cpp go on with
// its usual presses, which is how the other seats get their fighters.
bool TagScenario_Play(const char *name, i32 frame)
{
    // These two go by the map rather than by a seat. They aren't in kSeatScenarios, so the
    // function still returns false after playing them.
    if (name == std::string_view("map-back"))
        returnFromMap(frame);
    else if (name == std::string_view("music-preview"))
        openMusic(frame);

    const auto *scenario = std::ranges::find(kSeatScenarios, name, [](const auto &known) { return known.name; });
    const char *seat = Port_GetEnv("KLX_TAG_TIMEOUT_SEAT");
    // Seat 0 is the one tested when the variable is not set. While the map is open no seat is
    // active, and seat scenarios rest.
    const bool isHis = gTagDraft.isActive && gTagDraft.seat == (seat ? std::atoi(seat) : 0);
    if (scenario == std::end(kSeatScenarios) || !isHis)
        return false;
    scenario->play(frame);
    return true;
}
