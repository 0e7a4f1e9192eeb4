// Tests and recordings that go through the draft on their own, chosen by environment variables.
#include "menus/select/tag/test.h"

#include "core/environment.h"
#include "menus/scripted_pad.h"
#include "menus/select/tag/draft.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <string_view>

namespace {

// Frame 0 counts as a multiple too and presses at once. Callers that pass frame + 1 avoid this:
// with a period of 28, their first press comes in frame 27.
void pressEvery(i32 frame, i32 period, u32 button)
{
    if (frame % period == 0)
        ScriptedPad_Press(button);
}

bool isAudit()
{
    return Port_GetTestEnv("KLX_TAG_WIDE_AUDIT");
}

bool isOnCostumes()
{
    return gTagDraft.isActive && TagDraft_GetSide(gTagDraft.seat)->picker.state == kPickerCostumes;
}

// Frames are counted anew for every seat and for the map, so a seat is captured on its grid at 20
// and, if it has got that far, on the costumes at 60.
void captureAudit(i32 frame)
{
    constexpr i32 kSelect = 70, kCostumes = 71, kMap = 72;
    if (TagDraft_IsMapOpen() && frame == 80)
        Port_TagUiCapture(kMap);
    else if (gTagDraft.isActive && frame == 20)
        Port_TagUiCapture(kSelect);
    else if (isOnCostumes() && frame == 60)
        Port_TagUiCapture(kCostumes);
}

void goToStage()
{
    constexpr i32 kUsual = 31;
    StagePicker *picker = &gTeamSel->stage;
    const char *wish = Port_GetEnv("KLX_TEST_STAGE");
    const i32 *end = picker->stages + picker->stageCount;
    // Looks for the id of the stage, but the picker wants its place in the list. An id that isn't
    // in the list leaves the cursor alone.
    const i32 *found = std::find(static_cast<const i32 *>(picker->stages), end, wish ? std::atoi(wish) : kUsual);
    if (found != end)
        StagePicker_GoTo(picker, static_cast<i32>(found - picker->stages));
}

// Everybody of a recording gets the fighter who was chosen for him, through his forms if need be.
void playRecording(i32 frame)
{
    constexpr i32 kPeriod = 28, kCostumeFrames = 80;
    if (TagDraft_IsMapOpen()) {
        if (frame == 0)
            goToStage();
        // The stage was set in frame 0, and the first Cross follows in frame 27.
        return pressEvery(frame + 1, kPeriod, kGameCross);
    }
    FighterPicker *picker = &TagDraft_GetSide(gTagDraft.seat)->picker;
    // A cell fits if it offers the wanted fighter, be it as one of his forms; the presses below
    // then find the form.
    if (frame == 0)
        TagDraft_GoToCell(picker, [](const GridCell &cell) { return cell.offers(TagLongVideo_Chara(gTagDraft.seat)); });
    const i32 wanted = TagLongVideo_Chara(gTagDraft.seat);
    // While the forms are open and the cursor is on the wrong one, Right replaces Cross, until the
    // wanted form is reached and can be confirmed.
    const bool isOtherForm = picker->state == kPickerForms && Picker_GetCell(picker).offers(wanted) &&
                             Picker_GetCursorFighter(picker) != wanted;
    // Keeps the costumes on the screen until frame 80, so that captureAudit finds them there in
    // frame 60.
    if (picker->state == kPickerCostumes && isAudit() && frame < kCostumeFrames)
        return;
    pressEvery(frame + 1, kPeriod, isOtherForm ? kGameRight : kGameCross);
}

// In a room on this machine, nobody else chooses the stage.
void chooseStage(const char *scenario, i32 frame)
{
    // After a timeout the draft still goes on to the map, so those two scenarios need the stage
    // chosen as well. Others handle the map themselves or don't get there.
    const bool isOther = scenario && scenario != std::string_view("timeout") && scenario != std::string_view("invalid");
    // An audit waits until frame 100, because its picture of the map is taken in frame 80.
    if (Port_GetEnv("KLX_TAG_LOCAL_TEST") && !Port_GetTestEnv("KLX_TAG_STAGE_PREVIEW") && !isOther &&
        frame >= (isAudit() ? 100 : 45))
        ScriptedPad_Press(kGameCross);
}

void play(i32 frame)
{
    const char *scenario = Port_GetTestEnv("KLX_TAG_SELECT_TEST");
    // Comes before the scenario, which may end the function early.
    if (isAudit())
        captureAudit(frame);
    if (scenario && TagScenario_Play(scenario, frame))
        return;
    // The first variable that is set decides; the draft test presses Cross at the seats and leaves
    // the map to chooseStage.
    if (Port_GetTestEnv("KLX_TAG_LONG_VIDEO"))
        playRecording(frame);
    else if (Port_GetTestEnv("KLX_TAG_OFFLINE_TEST"))
        pressEvery(frame, 18, kGameCross);
    else if (TagDraft_IsMapOpen())
        chooseStage(scenario, frame);
    else if (Port_GetEnv("KLX_TAG_DRAFT_TEST"))
        pressEvery(frame, 40, kGameCross);
}

} // namespace

// Takes the same arguments as printf and stays silent outside of render tests.
void TagDraft_Report(const char *format, ...)
{
    if (!Port_GetEnv("KLX_RENDER_TEST"))
        return;
    std::va_list values;
    va_start(values, format);
    std::vfprintf(stderr, format, values);
    va_end(values);
}

void TagDraft_PlayTest(bool takesInput)
{
    // One past the last seat, so the map can't be mistaken for a seat in place.
    constexpr i32 kMap = TagDraft::kSeats;
    static i32 place = TagDraft::kNobody, frame;
    if (Port_GetTestEnv("KLX_TAG_CATALOG"))
        TagDraft_PrintCatalog();
    // Stands before the test of takesInput, so that the undo check also counts frames in which the
    // draft accepts nothing.
    TagScenario_CheckUndo();
    if (!takesInput)
        return;
    if (!TagDraft_IsMapOpen() && !gTagDraft.isActive)
        return;
    const i32 now = TagDraft_IsMapOpen() ? kMap : gTagDraft.seat;
    // Restarts at 0 when the seat changes or the map opens. Frames that returned above don't
    // count: the clock of a seat pauses and goes on afterwards.
    frame = now == place ? frame + 1 : 0;
    place = now;
    play(frame);
}
