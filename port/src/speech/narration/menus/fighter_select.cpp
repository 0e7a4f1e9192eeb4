/*
 * Speaks the character select for two sides. An open stage map takes over the whole call;
 * otherwise each side that has its turn, or comes before the active one, is read and spoken when
 * its pick has changed. The shared speech state is dropped when the screen is gone.
 */
#include "menus/select/fighter_select.h"

#include "modes/duel/duel.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

static PickSpeech sSpeech;

static void narrateSide(i32 side)
{
    Pick *said = &sSpeech.said[side];
    PickLine line = readPick(gCharSel->sides[side], *said);
    // The pick is stored even if it has no text, so coming back from such a state counts as a
    // change.
    if (std::exchange(*said, line.pick) == line.pick || line.text.empty())
        return;
    add_position(&line.text, line.pick.item, line.count);
    sSpeech.say(side, "Player %d: %s", line.text);
}

void narrateFighterSelect()
{
    const CharSelWork *select = gCharSel;
    if (!select) {
        sSpeech = {};
        return;
    }
    if (!hasTurn(select->player, select->flags & CharSelWork::kLeaving))
        return;
    if (sSpeech.sayScreen("Character select", select->stage, select->stage.open))
        return;
    for (i32 side = 0; side < 2; side++) {
        const bool isReady = side < select->activeSide;
        if (sSpeech.followTurn(side, select->playMode == kDuelAgainstPlayer || side == select->activeSide) || isReady)
            narrateSide(side);
    }
}
