/*
 * Speaks the START prompt when its phase begins, then the plate under the cursor whenever it
 * changes. Both remembered values are dropped while the title isn't ready, so a return to it is
 * announced afresh.
 */
#include "menus/title/title.h"
#include "main/progress.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"
#include "ui/accessibility.h"

#include <utility>

void narrateTitle()
{
    constexpr const char *kPlates[] = {"New Game", "Continue"};
    constexpr i32 kNone = -1;
    static i32 phase = kNone, plate = kNone;
    const TitleWork *title = gTitle;
    const bool isReady = title && Port_GameMode() == kStepTitle && !title->flowResult &&
                         !(title->flags & (kScreenChosen | kScreenLeaving));
    if (!isReady) {
        phase = plate = kNone;
        return;
    }
    // The exchange stores the new phase, so the test after it already looks at the new one.
    if (std::exchange(phase, title->phase) != title->phase && phase == kTitlePressStart)
        Narration_SayHeading(phrase("Press START button"));
    if (phase == kTitlePlates && std::exchange(plate, title->cursor) != title->cursor)
        say_item(word(kPlates, plate), plate, title->plateCount);
}
