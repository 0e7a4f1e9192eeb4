/*
 * Reads the replay slots, each with its two teams or as empty, as the cursor moves over them. The
 * heading depends on whether the menu was opened to save or to view. The slot last told is
 * forgotten at each opening and while the menu is busy, so the slot under the cursor is then read
 * again.
 */
#include "modes/data_center/replay_menu.h"

#include "main/progress.h"
#include "menus/select/grids.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"
#include "ui/accessibility.h"

#include <iterator>
#include <utility>

static std::string readTeam(const i32 (&fighters)[5])
{
    std::string team;
    // Places without a fighter, negative or from kRandom up, are skipped without leaving a comma.
    // A fighter whose name isn't cached is told by number.
    for (const i32 fighter : fighters) {
        if (fighter < 0 || fighter >= GridCell::kRandom)
            continue;
        char name[96];
        const bool isKnown = Port_CachedFighterName(static_cast<u32>(fighter), name, sizeof(name));
        team += (team.empty() ? "" : ", ") + (isKnown ? std::string(name) : phrase("Character %d", fighter));
    }
    return team;
}

void narrateReplays()
{
    constexpr i32 kNone = -1;
    static bool isOpen;
    static i32 said = kNone;
    const ReplayMenuWork *menu = gReplayMenu;
    if (!menu || !gProgress) {
        isOpen = false;
        return;
    }
    if (!hasTurn(menu->player, menu->flags & ReplayMenuWork::kLeaving))
        return;
    if (!std::exchange(isOpen, true)) {
        Narration_SayHeading(ReplayMenu_IsSaving() ? phrase("Save replay data") : phrase("View replay data"));
        said = kNone;
    }
    // By the time the menu is idle again the slot may hold something else.
    if (menu->state != kReplayIdle || menu->flowStep) {
        said = kNone;
        return;
    }
    // After the exchange said equals the cursor, which is why it serves as the index below.
    if (std::exchange(said, menu->cursor) == menu->cursor)
        return;
    const ReplaySlot &slot = gProgress->replays[said];
    std::string text = phrase("Replay %d of %d: ", said + 1, static_cast<i32>(std::size(gProgress->replays)));
    if (slot.flags & ReplaySlot::kUsed)
        text += readTeam(slot.fighters[0]) + phrase(" versus ") + readTeam(slot.fighters[1]);
    else
        text += phrase("empty");
    say_item(text);
}
