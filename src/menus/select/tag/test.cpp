// Tests and recordings that go through the draft on their own, chosen by environment variables.
#include "core/environment.h"
#include "menus/select/tag/draft.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace {

void press(u32 button)
{
    for (PadState &pad : gPad) {
        pad.gamePressed |= button;
        pad.gameRepeat |= button;
    }
}

void pressEvery(i32 frame, i32 period, u32 button)
{
    if (frame % period == 0)
        press(button);
}

bool isAudit()
{
    return Port_GetTestEnv("KLX_TAG_WIDE_AUDIT");
}

// Everybody of a recording gets the fighter who was chosen for him, through his forms if need be.
void playRecording(i32 frame)
{
    constexpr i32 kPeriod = 28, kCostumeFrames = 80;
    const FighterPicker &picker = TagDraft_GetSide(gTagDraft.seat)->picker;
    const bool isWanted = Picker_GetCursorFighter(&picker) == TagLongVideo_Chara(gTagDraft.seat);
    if (picker.state == kPickerCostumes && isAudit() && frame < kCostumeFrames)
        return;
    pressEvery(frame, kPeriod, picker.state == kPickerForms && !isWanted ? kGameRight : kGameCross);
}

// Lets the time run out that a player has for his choice.
void playTimeOut(const char *scenario)
{
    constexpr u32 kLimit = 60000;
    const char *seat = Port_GetTestEnv("KLX_TAG_TIMEOUT_SEAT");
    static i32 phase;
    if (gTagDraft.seat != (seat ? std::atoi(seat) : 0) || phase > 1)
        return;
    if (!std::strcmp(scenario, "invalid")) {
        Port_TagMenuTestAdvance(kLimit);
        phase = 2;
    } else if (!std::strcmp(scenario, "timeout")) {
        if (phase == 1)
            std::fprintf(stderr, "tag select fixture: boundary 59999 confirmed=%d\n",
                         Port_TagConfirmed(gTagDraft.seat));
        Port_TagMenuTestAdvance(phase == 0 ? kLimit - 1 : 1);
        phase++;
    }
}

} // namespace

void TagDraft_Report(const char *format, ...)
{
    if (!Port_GetEnv("KLX_RENDER_TEST"))
        return;
    std::va_list values;
    va_start(values, format);
    std::vfprintf(stderr, format, values);
    va_end(values);
}

void TagDraft_PlayTest()
{
    static i32 seat = -1, frame;
    if (!gTagDraft.isActive)
        return;
    frame = gTagDraft.seat == seat ? frame + 1 : 0;
    seat = gTagDraft.seat;
    if (isAudit() && frame == 20)
        Port_TagUiCapture(70);
    if (isAudit() && frame == 60 && TagDraft_GetSide(seat)->picker.state == kPickerCostumes)
        Port_TagUiCapture(71);
    if (const char *scenario = Port_GetTestEnv("KLX_TAG_SELECT_TEST"))
        playTimeOut(scenario);
    if (Port_GetTestEnv("KLX_TAG_LONG_VIDEO"))
        playRecording(frame);
    else if (Port_GetTestEnv("KLX_TAG_OFFLINE_TEST"))
        pressEvery(frame, 18, kGameCross);
    else if (Port_GetEnv("KLX_TAG_DRAFT_TEST"))
        pressEvery(frame, 40, kGameCross);
}

void TagDraft_PlayMapTest()
{
    static i32 frame;
    frame++;
    if (isAudit() && frame == 80)
        Port_TagUiCapture(72);
    if (Port_GetEnv("KLX_TAG_LOCAL_TEST") && !Port_GetTestEnv("KLX_TAG_STAGE_PREVIEW") &&
        frame >= (isAudit() ? 100 : 45))
        press(kGameCross);
}
