/*
 * Speaks the mission list and the details of a chosen mission. A MissionLine pairs the view with
 * the mission number, and narrateMissions speaks only when that pair changes. The page is
 * remembered apart from it, so that readPlate can name a page just when the player has turned to
 * it.
 */
#include "modes/save/save_data.h"
#include "modes/ultimate/missions/select.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <algorithm>
#include <utility>

namespace {

// No real line has -1 in both fields, so the first one after opening always differs.
struct MissionLine {
    i32 view = -1, mission = -1;
    bool operator==(const MissionLine &) const = default;
};

std::string readPlate(i32 mission, i32 pageBefore)
{
    const i32 page = gMisSel->page, pages = gMisSel->openPages;
    std::string text = pages > 1 && page != pageBefore ? phrase("Page %d of %d: ", page + 1, pages) : "";
    text += phrase("Mission %d", mission + 1);
    if (const std::string title = text_line(gMisSel->texts, kUbTextMissions + mission); !title.empty())
        text += ", " + title;
    if (gSaveData && gSaveData->missions[mission].cleared)
        text += phrase(", cleared");
    return text;
}

std::string readDetails(i32 mission)
{
    constexpr i32 kFoeRows = 1024;
    const MissionRow &row = gMisSel->missions[mission];
    std::string text = text_line(gMisSel->texts, kUbTextMissionKinds + row.kind) + ". ";
    if (row.costLimit)
        text += text_line(gMisSel->texts, kUbTextCostLimits + row.costLimit) + ". ";
    // The range check comes first because foe is then used as an index.
    const auto isNobody = [](i32 foe) {
        return foe < 0 || foe >= kFoeRows || gMisSel->foes[foe].character == UbFoeRow::kNobody;
    };
    // The position of the first nobody is the number of foes: two fighters and then -1 give 2.
    // With no gap the search ends at the array's end and gives its full length.
    const i32 foes = static_cast<i32>(std::ranges::find_if(row.foes, isNobody) - row.foes);
    return text + std::to_string(foes) + " " + (foes == 1 ? phrase("opponent") : phrase("opponents"));
}

} // namespace

void narrateMissions()
{
    constexpr i32 kNone = -1;
    static MissionLine said;
    static i32 page = kNone;
    const MisSelWork *select = gMisSel;
    if (!select) {
        said = {};
        page = kNone;
        return;
    }
    if (!hasTurn(select->menu.screen))
        return;
    const bool isList = select->menu.view == kPlateList;
    // The cursor counts within the page, so the pages before it are added. Outside the list the
    // cursor no longer means a mission.
    const i32 mission = isList ? select->page * kMissionsOnPage + select->menu.cursor : select->chosen;
    const MissionLine now = {select->menu.view, mission};
    if (std::exchange(said, now) == now)
        return;
    say_item(isList ? readPlate(mission, page) : readDetails(mission));
    // Updated after speaking, as readPlate needs the page of the line before.
    page = select->page;
}
