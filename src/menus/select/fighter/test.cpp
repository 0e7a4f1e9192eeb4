// Tests that choose on the fighter select on their own, and what they report.
#include "core/environment.h"
#include "core/start/exit.h"
#include "menus/select/fighter_select.h"
#include "peer/tag_lobby.h"
#include "sys/memory.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <span>

namespace {

// In frames between two presses, so the picker gets single presses and not one in every frame.
constexpr i32 kPressEvery = 30;
constexpr i32 kStageCapture = 20, kCostumeCapture = 21;

bool isPressFrame(i32 frame)
{
    return frame % kPressEvery == 0;
}

// Adds the press to the pad's state instead of replacing it, so it must come after the pad is
// cleared in CharSel_PlayTest.
void pressCross(i32 frame)
{
    if (isPressFrame(frame))
        gPad[0].gamePressed |= kGameCross;
}

// Writes printable ASCII and drops the other characters, so a name without any gives an empty
// line. It stops at the end of the name or after 40 units.
void printName(const TextBox &box, i32 line)
{
    constexpr i32 kLongest = 40;
    const char16_t *name = TextTable_GetLine(box.table, line);
    for (i32 i = 0; i < kLongest && name[i]; i++) {
        if (' ' <= name[i] && name[i] <= '~')
            std::fputc(static_cast<char>(name[i]), stderr);
    }
    std::fputc('\n', stderr);
}

void goToFighter(FighterPicker *picker, i32 fighter)
{
    constexpr i32 kMissing = 3;
    const std::span cells(picker->cells, picker->cellCount);
    const auto cell = std::ranges::find(cells, fighter, &GridCell::id);
    // The code below reads the cell that was found, so the run has to end here when the fighter is
    // not in the grid.
    if (cell == cells.end())
        Port_Exit(kMissing);
    // The cells lie row after row, so the remainder by kColumns is the column and the quotient the
    // row. Picker_Restart follows once both are set.
    const i32 place = static_cast<i32>(cell - cells.begin());
    Picker_SendChip(picker, "fl_off_start");
    picker->pick->column = place % GridCell::kColumns;
    picker->pick->row = place / GridCell::kColumns;
    Picker_Restart(picker);
    std::fprintf(stderr, "fighter selection: requested=%d slot=%d forms=%d name=", fighter, place, cell->formCount);
    printName(picker->name, fighter);
}

// Chooses a fighter, and sees whether it is he that is confirmed.
void chooseFighter(const char *wanted)
{
    static i32 frame;
    FighterPicker *picker = &gCharSel->sides[0];
    const i32 fighter = std::atoi(wanted);
    if (!(gCharSel->flags & CharSelWork::kInputBegun))
        return;
    // The cursor is placed in the first call after input has begun. The counter is 1 by the time
    // pressCross sees it, so the first press comes in call 30.
    if (frame++ == 0)
        goToFighter(picker, fighter);
    // With one pad the turn has passed to side 1 once the fighter is taken; with two pads the
    // picker of side 0 is done.
    if (gCharSel->activeSide == 1 || picker->state == kPickerDone) {
        const TeamPick &pick = *picker->pick;
        std::fprintf(stderr, "fighter selection: confirmed=%d costume=%d\n", pick.fighter, pick.costume);
        // The comparison is the exit code: 0 when the confirmed fighter is the wanted one, 1 when
        // not.
        Port_Exit(pick.fighter != fighter);
    }
    const char *stale = Port_GetTestEnv("KLX_FIGHTER_SELECTION_STALE");
    // The wrong id goes into the reel just before cross is pressed in the same call, so the picker
    // meets both together.
    if (stale && picker->state == kPickerCostumes && isPressFrame(frame))
        picker->reel.ids[picker->pick->column] = std::atoi(stale);
    pressCross(frame);
}

void goToStage(const char *wanted)
{
    StagePicker &stages = gCharSel->stage;
    const std::span ids(stages.stages.get(), stages.stageCount);
    const auto found = std::ranges::find(ids, std::atoi(wanted));
    // An id that is not in the list leads to the first stage. The line printed below shows the
    // stage that was really reached.
    const i32 index = found == ids.end() ? 0 : static_cast<i32>(found - ids.begin());
    StagePicker_GoTo(&stages, index);
    std::fprintf(stderr, "map selector fixture: stage=%d index=%d count=%d row=%d col=%d\n", stages.stage, index,
                 stages.stageCount, stages.row, stages.column);
    DuelScreen_ReportStage(gCharSel, "map");
}

// Counts only calls with the stages open. The jump comes in the first, the capture in call 149,
// and browsing starts at 170, so the captured picture is still that of the wanted stage.
void showStages(const char *wanted)
{
    constexpr i32 kCapture = 149;
    static i32 frame;
    if (frame++ == 0 && wanted)
        goToStage(wanted);
    if (frame == kCapture)
        Port_TagUiCapture(kStageCapture);
    if (Port_GetTestEnv("KLX_MAP_BROWSE_TEST"))
        DuelScreen_BrowseStages(frame, "map");
}

// The picture of the costumes takes its time, so nothing is pressed until then.
bool showsCostumes()
{
    constexpr i32 kCapture = 60;
    static i32 frame;
    // Frames outside the costumes are not counted, so the wait starts when they appear.
    if (!Port_GetTestEnv("KLX_COSTUME_SELECTOR_TEST") || gCharSel->sides[0].state != kPickerCostumes)
        return false;
    if (++frame == kCapture)
        Port_TagUiCapture(kCostumeCapture);
    // True in the first 60 calls that show costumes, which holds back the presses; from call 61 on
    // the test goes on.
    return frame <= kCapture;
}

} // namespace

void CharSel_PlayTest()
{
    static i32 frame;
    const char *stage = Port_GetTestEnv("KLX_MAP_SELECTOR_TEST");
    if (stage || Port_GetTestEnv("KLX_COSTUME_SELECTOR_TEST")) {
        // Real input is wiped first, so only the presses added below reach the screen. This works
        // because CharSel_Input calls the test before it reads a pad.
        gPad[0].gameHeld = gPad[0].gamePressed = gPad[0].gameRepeat = 0;
        if (gCharSel->stage.open)
            showStages(stage);
        else if (!showsCostumes())
            pressCross(++frame);
    }
    const char *fighter = Port_GetTestEnv("KLX_FIGHTER_SELECTION_TEST");
    if (fighter && gCharSel->player.flags & FlashPlayer::kPad)
        chooseFighter(fighter);
}

// Prints the ids as they stand after the stage picker was set up, which is why CharSel_Init calls
// it last.
void CharSel_ReportStages()
{
    const StagePicker &stages = gCharSel->stage;
    if (!Port_GetEnv("KLW_STAGES_DEBUG"))
        return;
    std::fprintf(stderr, "stages: count %d, ids:", stages.stageCount);
    for (i32 i = 0; i < stages.stageCount; i++)
        std::fprintf(stderr, " %02x", static_cast<u32>(stages.stages[i]));
    std::fputs("\n", stderr);
}

void DuelScreen_BrowseStages(i32 frame, const char *test)
{
    // Each number is the last frame of its direction. Steps fall on 170, 210 and so on: ten to the
    // right up to 530, ten to the left up to 930, twenty down up to 1730 and twenty up until 2530.
    // Frame 2570 ends the run.
    constexpr i32 kFirst = 170, kEvery = 40, kRight = 569, kLeft = 969, kDown = 1769, kLast = 2570;
    if (frame >= kLast) {
        std::fprintf(stderr, "%s browse fixture: complete\n", test);
        Port_Exit(0);
    }
    if (frame < kFirst || (frame - kFirst) % kEvery)
        return;
    // gameRepeat is set instead of gamePressed, so a step counts like one from a held direction.
    if (frame <= kLeft)
        gPad[0].gameRepeat |= frame <= kRight ? kGameRight : kGameLeft;
    else
        gPad[0].gameRepeat |= frame <= kDown ? kGameDown : kGameUp;
}

void DuelScreen_ReportStage(const DuelScreen *screen, const char *test)
{
    const StagePicker &stages = screen->stage;
    if (Port_GetTestEnv("KLX_MAP_BROWSE_TEST"))
        std::fprintf(stderr, "%s browse request: stage=%d row=%d col=%d\n", test, stages.stage, stages.row,
                     stages.column);
}

// Runs before Loaders_Update in the loop, so it still sees the state in which the packed file
// waits. It prints the first two 32-bit words of that file.
void CharSel_ReportPicture()
{
    const SelectLoaders &loaders = gCharSel->loaders;
    if (loaders.stageState != kLoaderUnpacks || !Port_GetTestEnv("KLX_MAP_BROWSE_TEST"))
        return;
    const u8 *file = loaders.stage.picture.packed;
    std::fprintf(stderr, "map browse decode: stage=%d raw=%u packed=%u\n", loaders.stage.stage, Mem_ReadU32(file),
                 Mem_ReadU32(file + 4));
}
