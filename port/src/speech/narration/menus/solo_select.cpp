// The selects in which one player picks for himself: of the ultimate modes, and for the entrants of a tournament.
#include "modes/tournament/entry/entry_select.h"
#include "modes/ultimate/select/solo.h"
#include "modes/ultimate/select/team.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <algorithm>
#include <utility>

namespace {

struct SoloSpeech {
    bool isOpen = false;
    Pick said;
    // No entrant has this number, so the first one counts as new and is announced.
    i32 entrant = -1;
};

void fighter_pick(SoloSpeech *speech, const FighterPicker &picker, i32 entrant, i32 entrants)
{
    PickLine line = readPick(picker, speech->said);
    // Being ready is not spoken here. Only the state is stored, so going back to a list differs
    // from it and is said again.
    if (line.text.empty() || line.pick.state == kPickerDone) {
        speech->said.state = line.pick.state;
        return;
    }
    // Both must match: a new entrant whose cursor rests on the same fighter as the last one still
    // has to be announced.
    if (speech->said == line.pick && speech->entrant == entrant)
        return;
    speech->said = line.pick;
    add_position(&line.text, line.pick.item, line.count);
    // The exchange stands first so that the entrant is stored even when there is just one. Entrant
    // 1 of 3 is spoken as "Entrant 2 of 3: ", and later picks by the same entrant go without it.
    if (std::exchange(speech->entrant, entrant) != entrant && entrants >= 2)
        line.text = phrase("Entrant %d of %d: %s", entrant + 1, entrants, line.text.c_str());
    say_item(line.text);
}

void open(SoloSpeech *speech, const char *heading)
{
    if (!std::exchange(speech->isOpen, true))
        Narration_SayHeading(phrase(heading));
}

} // namespace

void narrateSoloSelect()
{
    static SoloSpeech speech;
    if (!gSoloSel) {
        speech = {};
        return;
    }
    if (!hasTurn(gSoloSel->select.screen))
        return;
    open(&speech, "Choose your fighter");
    // A single entrant, so the entrant is never named.
    fighter_pick(&speech, gSoloSel->picker, 0, 1);
}

void narrateUltimateTeamSelect()
{
    static PickSpeech speech;
    if (!gUbTeamSel) {
        speech = {};
        // With side 0 already the last to speak, PickSpeech::say finds no change of side and
        // leaves out the player's number.
        speech.lastSide = 0; // there is no other
        return;
    }
    if (hasTurn(gUbTeamSel->select.screen))
        team_side(&speech, 0, gUbTeamSel->side);
}

void narrateEntrySelect()
{
    static SoloSpeech speech;
    const EntrySelWork *select = gEntrySel;
    if (!select) {
        speech = {};
        return;
    }
    // Without progress data the limit is the highest number of entrants, which also caps the count
    // of humans.
    const i32 entrants = gProgress ? std::min(gProgress->tournament.humans, kMostEntrants) : kMostEntrants;
    // An entrant number equal to the count lies past the last human, and nothing is said for it.
    if (!hasTurn(*select) || select->entrant >= entrants)
        return;
    open(&speech, "Tournament entry");
    fighter_pick(&speech, select->picker, select->entrant, entrants);
}
