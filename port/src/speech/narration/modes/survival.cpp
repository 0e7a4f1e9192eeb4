/*
 * Speaks what the cursor is on in two course lists, survival and the one behind gUbzSel. Both
 * narrators are polled, keep what they said last in a static, and forget it when their screen's
 * record is gone, so reopening the screen speaks again. Survival compares view and cursor, the
 * other one the finished line.
 */
#include "modes/save/save_data.h"
#include "modes/ultimate/courses/select.h"
#include "modes/ultimate/survival/select.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

static std::string readCourse(i32 course)
{
    const std::string name = text_line(gSurvSel->texts, kUbTextSurvival + course);
    return name.empty() ? phrase("Course %d", course + 1) : name;
}

static std::string readBest(i32 course)
{
    // Records keep the score in hundreds: a bestScore of 123 is read as 12300.
    constexpr i32 kScoreUnit = 100;
    if (!gSaveData || gSaveData->survivalBest[course].beaten <= 0)
        return "";
    const SurvivalRecord &record = gSaveData->survivalBest[course];
    return phrase(". Best: %d opponents beaten, time %d:%02d:%02d, score %d", record.beaten, record.best[1],
                  record.best[2], record.best[3], record.bestScore * kScoreUnit);
}

void narrateSurvival()
{
    constexpr std::pair<i32, i32> kNone = {-1, -1};
    static std::pair<i32, i32> said = kNone; // view and course
    if (!gSurvSel) {
        said = kNone;
        return;
    }
    const PlateMenu &menu = gSurvSel->menu;
    const std::pair now = {menu.view, menu.cursor};
    // The exchange runs only once the player has the turn, so a move made before that is still
    // spoken then.
    if (!hasTurn(menu.screen) || std::exchange(said, now) == now)
        return;
    std::string text = readCourse(menu.cursor);
    if (menu.view == kPlateDetail)
        return say_item(phrase("%s: X to start, triangle to go back", text.c_str()));
    // The position goes in ahead of the record, so say_item gets none and doesn't add it twice.
    add_position(&text, menu.cursor, kSurvivalCourses);
    say_item(text + readBest(menu.cursor));
}

void narrateCourses()
{
    static std::string said;
    if (!gUbzSel)
        return said.clear();
    const PlateMenu &menu = gUbzSel->menu;
    if (!hasTurn(menu.screen))
        return;
    std::string text = text_line(gUbzSel->titles[0].table, kUbTextCourses + menu.cursor);
    if (menu.view == kPlateDetail)
        text = phrase("%s: X to start, triangle to go back", text.c_str());
    else
        add_position(&text, menu.cursor, UbzSelWork::kCourses);
    Narration_SayChanged(&said, text);
}
