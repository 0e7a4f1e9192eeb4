// Tests of the mission select, chosen by environment variables.
#include "core/environment.h"
#include "core/start/exit.h"
#include "modes/ultimate/missions/select.h"
#include "sys/files/archive.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

// Writes the UTF-16 line one unit at a time and stops at `most` units or at the terminating zero.
// Each unit from 128 up comes out as a question mark, so the output stays plain ASCII.
void printText(i32 line, i32 most)
{
    const char16_t *text = TextTable_GetLine(gMisSel->texts, line);
    for (i32 i = 0; i < most && text[i]; i++)
        std::putchar(text[i] < 128 ? text[i] : '?');
    std::putchar('\n');
}

void printMission(i32 mission)
{
    const MissionRow &row = gMisSel->missions[mission];
    std::printf("mission-name index=%d value=", mission);
    printText(kUbTextMissions + mission, 100);
    std::printf("mission-table index=%d kind=%d mode=%d stage=%d time=%d dp=%d opponents=", mission, row.kind,
                row.rule.announcer, row.rule.stage, row.rule.timeLimit, row.costLimit);
    // Each opponent is a pair of the foe's row and the character that row stands for, with a comma
    // before all but the first.
    for (i32 i = 0; i < kMissionFoes; i++)
        std::printf("%s%d:%d", i ? "," : "", row.foes[i], UbFoe_Get(gMisSel->foes, row.foes[i]).character);
    std::putchar('\n');
}

void printTexts()
{
    std::printf("mission-text header=%u\n", Mem_ReadU32(gMisSel->texts));
    for (i32 line = kUbTextMissionKinds; line < kUbTextCostLimits; line++) {
        std::printf("mission-text line=%d value=", line);
        printText(line, 180);
    }
}

[[noreturn]] void printTable()
{
    const i32 rows = MisSel_CountRows(), faces = Mem_ReadS32(gMisSel->faces);
    std::printf("mission-table definitions=%u unlocked=%d\n", static_cast<u32>(rows),
                gMisSel->openPages * kMissionsOnPage);
    std::printf("mission-chips sections=%u forms=%d\n", static_cast<u32>(faces), std::min(faces, 250));
    for (i32 mission = 0; mission < std::min(rows, kMissions); mission++)
        printMission(mission);
    // The texts follow only when the table has at least kMissions rows; a shorter one ends the
    // output after its missions.
    if (rows >= kMissions)
        printTexts();
    // Flushed before the exit, so that the output doesn't depend on how Port_Exit ends the
    // process.
    std::fflush(stdout);
    Port_Exit(0);
}

} // namespace

bool MisSel_Test()
{
    constexpr i32 kNoSuchMission = 4;
    if (const char *mission = Port_GetTestEnv("KLX_MISSION_VIEW_TEST")) {
        // Opens all pages first, so that a mission on a later page can be chosen too. The number
        // is clamped: 0 stands for text without a number, and one too high picks the last mission.
        // This test goes on to the checks below.
        gMisSel->openPages = kMissionPages;
        MisSel_Choose(std::clamp(std::atoi(mission), 0, kMissions - 1));
        PlateMenu_OpenDetail(&gMisSel->menu);
    }
    if (Port_GetTestEnv("KLX_MISSION_TABLE_TEST"))
        printTable();
    const char *mission = Port_GetTestEnv("KLX_MISSION_TEST");
    if (!mission)
        return false;
    const i32 chosen = std::atoi(mission);
    // Unlike the view test, a number out of range isn't clamped but ends the process with code 4.
    if (chosen < 0 || chosen >= std::min(MisSel_CountRows(), kMissions))
        Port_Exit(kNoSuchMission);
    MisSel_Choose(chosen);
    return true;
}
