// The ultimate modes, screen by screen.
#include "console/console.h"
#include "core/environment.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/modes.h"
#include "modes/ultimate/battle.h"
#include "modes/ultimate/screens.h"
#include "sound/stream.h"

#include <algorithm>
#include <iterator>

namespace {

// These share gProgress->step with the steps of the main program, such as kStepMainMenu, so their
// order and first value matter: counted from 13, kSimFighter is 21.
enum UbStep : i32 {
    kMenu = 13,
    kMissions,
    kMissionFighters,
    kMissionResult,
    kSurvival,
    kSurvivalFighter,
    kSurvivalResult,
    kSim,
    kSimFighter,
    kSimDay,
    kSimResult,
    kDiscFusion,
    kLadderFighter,
    kLadder,
    kLadderResult,
    kCourses,
    kCourseFighter,
    kCourseResult,
};

constexpr i32 kResults = 3, kFighters = 4;

i32 selectFighter()
{
    return SoloSel_Run(kFighters);
}

// For survival and the courses, whose battle is already set up except for the fighter and the
// finish.
i32 selectLastFighter()
{
    const i32 chosen = selectFighter();
    if (chosen)
        Ub_SetupSolo();
    return chosen;
}

// For tests that only want to see the battle.
bool pickTestTeam()
{
    if (!Port_GetTestEnv("KLX_MISSION_TEST"))
        return false;
    for (i32 i = 0; i < kMostMembers; i++) {
        TeamPick &pick = gProgress->teams[0][i];
        pick.fighter = i;
        pick.costume = 0;
        pick.items = {};
    }
    return true;
}

i32 selectMissionFighters()
{
    const bool team = gProgress->ub.members > 1;
    // The || turns whatever the select returns into 0 or 1, which fits the two entries of this
    // step. With a test team no select is opened at all.
    const i32 chosen = pickTestTeam() || (team ? UbTeamSel_Run(kFighters) : selectFighter());
    if (chosen)
        Ub_SetupTeam();
    return chosen;
}

i32 selectLadderFighter()
{
    const i32 chosen = selectFighter();
    if (chosen)
        gProgress->ub.flags &= ~kLadderPending; // of a battle that was left for the main menu
    return chosen;
}

i32 selectDisc()
{
    if (!DiscFusion_Run(6))
        return 0;
    gProgress->ub.members = 1;
    gProgress->ub.costLimit = 0;
    // The ladder at position 0 gives 1 and the courses at position 1 give 2, matching the order in
    // kSteps; 0 is left for backing out.
    return 1 + gProgress->subMenuPosition;
}

i32 showSimResult()
{
    const i32 over = SimResult_Run(kResults);
    // A result of 0 leads back to kSimDay, so the day has to move on first.
    if (!over)
        gProgress->sim.simDay++;
    return over;
}

// The value returned by run is the index into next, so it must stay within the entries listed for
// that step; the rest are 0. With afterBattle set, a battle has to be fought before the step may
// run.
struct Step {
    i32 id;
    i32 music; // 0: the screen's own
    i32 (*run)();
    i32 next[5]; // by result
    bool afterBattle = false;
};
constexpr Step kSteps[] = {
    {kMenu, 2112, [] { return UbMenu_Run(1); }, {kStepMainMenu, kSim, kMissions, kSurvival, kDiscFusion}},
    {kMissions, 2122, [] { return MisSel_Run(2); }, {kMenu, kMissionFighters, kMissionResult}},
    {kMissionFighters, 2111, selectMissionFighters, {kMissions, kMissionResult}},
    {kMissionResult, 2113, [] { return MisResult_Run(kResults); }, {kMissions, kMissions}, true},
    {kSurvival, 2112, [] { return SurvSel_Run(2); }, {kMenu, kSurvivalFighter}},
    {kSurvivalFighter, 2111, selectLastFighter, {kSurvival, kSurvivalResult}},
    {kSurvivalResult, 2113, [] { return SurvResult_Run(kResults); }, {kSurvival, kSurvival}, true},
    {kSim, 2114, [] { return SimTop_Run(5); }, {kMenu, kSimFighter}},
    {kSimFighter, 2111, selectFighter, {kSim, kSimDay}},
    {kSimDay, 0, SimDay_Run, {kMenu, kSimResult}},
    {kSimResult, 0, showSimResult, {kSimDay, kSim}, true},
    {kDiscFusion, 2123, selectDisc, {kMenu, kLadderFighter, kCourses}},
    {kLadderFighter, 2111, selectLadderFighter, {kDiscFusion, kLadder}},
    {kLadder, 2122, UbRank_Run, {kDiscFusion, kLadderResult}},
    {kLadderResult, 2113, [] { return UbResult_Run(kResults); }, {kLadder, kLadder}, true},
    {kCourses, 2122, UbzSel_Run, {kDiscFusion, kCourseFighter}},
    {kCourseFighter, 2111, selectLastFighter, {kCourses, kCourseResult}},
    {kCourseResult, 2113, [] { return UbResult_Run(kResults); }, {kCourses, kCourses}, true},
};

// Returns std::end(kSteps) for a step that isn't listed, such as kStepMainMenu, so compare before
// using it.
const Step *findStep(i32 id)
{
    return std::ranges::find(kSteps, id, &Step::id);
}

void runStep(const Step &step)
{
    Screen_LoadArchive(kSlotUltimate, kUbArchive);
    if (step.music)
        Bgm_Play(step.music);
    // The step changes only after run has returned, and a screen can thus read its own step from
    // gProgress while it is up.
    gProgress->step = step.next[step.run()];
    Adx_StopAll();
    // Waits until the drawing data under way has been transferred before the next step loads its
    // archive or the modes free it.
    sceGsSyncPath(0, 0);
}

} // namespace

// Runs steps until one needs a battle first or lies outside the table, and returns 1 for the
// battle and 0 otherwise. After kSurvivalFighter, for example, the step is kSurvivalResult, so the
// loop stops and returns 1. The next call begins with that result, because the body runs before
// afterBattle is checked. On entry gProgress->step has to be in kSteps.
i32 Ub_Main()
{
    const Step *step = findStep(gProgress->step);
    do {
        runStep(*step);
        step = findStep(gProgress->step);
    } while (step != std::end(kSteps) && !step->afterBattle);
    Screen_FreeArchive(kSlotUltimate);
    return step != std::end(kSteps);
}
