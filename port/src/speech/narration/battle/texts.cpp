// Texts that no other narrator reads: those of the message window, and what the game writes with its font. A voice that
// begins with a text reads it out itself.
#include "hud/menu/battle_menu.h"
#include "main/progress.h"
#include "menus/select/team_select.h"
#include "menus/windows.h"
#include "modes/customise/equipment.h"
#include "modes/customise/shop.h"
#include "modes/data_center/list.h"
#include "modes/data_center/password_entry.h"
#include "modes/data_center/replay_menu.h"
#include "modes/reference/reference.h"
#include "modes/sim/top.h"
#include "modes/tournament/bracket/bracket.h"
#include "modes/tournament/entry/entry_select.h"
#include "modes/tournament/menu/menu.h"
#include "modes/training/training.h"
#include "modes/ultimate/courses/select.h"
#include "modes/ultimate/ladder/ladder.h"
#include "modes/ultimate/menu/disc_fusion.h"
#include "modes/ultimate/menu/menu.h"
#include "modes/ultimate/missions/select.h"
#include "modes/ultimate/select/solo.h"
#include "modes/ultimate/select/team.h"
#include "modes/ultimate/survival/select.h"
#include "modes/wish/wish.h"
#include "speech/narration/drawn_texts.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"
#include "ui/accessibility.h"

#include <algorithm>
#include <cstring>
#include <utility>
#include <vector>

namespace {

constexpr i32 kSettled = 19; // frames that a text has to stay

// The line in the message window, while the game writes it.
const ShownText *findMessage()
{
    // The message is recognised by the address of its text buffer. Without a window the address is
    // 0, and the check at the end keeps that from matching an entry that has 0 as well.
    const u32 address = gMsgWin ? gMsgWin->box.draw.text.address() : 0;
    const auto isWritten = [address](const ShownText &text) {
        return text.address == address && text.lastSeen >= gNarration.blank - 2;
    };
    const auto *found = std::ranges::find_if(gShownTexts, isWritten);
    return address && found != gShownTexts.end() ? found : nullptr;
}

// Screens that have narrators of their own. Only a tournament's prizes are read like other texts.
bool isNarrated()
{
    constexpr i32 kSteps[] = {1, 4, 6, 7, 38, 39, 45, 62, 80};
    const bool hasScreen = gSoloSel || gUbTeamSel || gEntrySel || gUbMenu || gMisSel || gTourMenu || gDiscFusion ||
                           gTrain || gSurvSel || gSimTop || (gBracket && !gBracket->prizes.shown) || gTeamSel ||
                           gReplayMenu || gCharRef || gShop || gEvoZ || gDcPass || gDcList || gQorin || gUbzSel ||
                           gUbRank;
    return hasScreen || std::ranges::find(kSteps, Port_GameMode()) != std::end(kSteps);
}

// A dialog forbids reading. After it an open battle menu decides alone: only the skill list and
// the controls are read here, as narrateBattleMenu reads the items of the others. Otherwise a
// battle allows it, and outside one the screen must have no narrator of its own.
bool mayRead()
{
    if (isDialogShown())
        return false;
    if (const BtlMenuDef *level = btl_menu_shown())
        return BtlMenu_IsSkillList(level) || BtlMenu_IsControls(level);
    return !gProgress || gNarration.isInBattle || !isNarrated();
}

std::string readText(const ShownText &text)
{
    std::u16string words = text.text;
    std::erase_if(words, [](char16_t unit) { return unit >= 0xE000 && unit < 0xF900; }); // pictures of buttons
    return spoken(words.c_str());
}

// Marks texts as done and returns those that should be spoken. It has to run even when reads is
// false: what is visible then is done at once and won't be read late when reading is allowed
// again. The pointers lead into gShownTexts.
std::vector<ShownText *> takeSettled(bool reads)
{
    const ShownText *message = findMessage();
    std::vector<ShownText *> texts;
    for (ShownText &text : gShownTexts) {
        // Skips entries without a hash, those already dealt with, and those not seen within the
        // last two blanks.
        if (!text.hash || text.isDone || text.lastSeen < gNarration.blank - 2)
            continue;
        const bool isMessage = &text == message;
        // Not marked as done, so it is looked at again next time. A text first seen at blank 100
        // is due at 120.
        if (reads && !isMessage && gNarration.blank - text.firstSeen <= kSettled)
            continue;
        // The message is marked here but not returned, since narrateMessageWindow speaks it.
        text.isDone = true;
        if (!reads || isMessage)
            continue;
        if (isReadByVoice(text.firstSeen))
            PortA11y_Note("text: a voice says it");
        else
            texts.push_back(&text);
    }
    std::ranges::stable_sort(texts, {}, &ShownText::order);
    return texts;
}

} // namespace

// True if the last voice began at most 10 blanks before the text, or at any time after it. For a
// text from blank 500, a voice at 490 counts and one at 489 doesn't.
bool isReadByVoice(i32 firstSeen)
{
    constexpr i32 kVoiceComesFirst = 10;
    return gNarration.voiceBlank >= firstSeen - kVoiceComesFirst;
}

void narrateMessageWindow()
{
    static i32 said = -1; // the showing
    const ShownText *message = findMessage();
    if (!message || message->order == said || gNarration.blank - message->firstSeen <= kSettled)
        return;
    // Set whether or not a voice reads it, so each showing is dealt with once.
    said = message->order;
    if (isReadByVoice(message->firstSeen))
        PortA11y_Note("message window: a voice says it");
    else
        PortA11y_Say(readText(*message).c_str(), 0);
}

void narrateDrawnTexts()
{
    constexpr i32 kTogether = 4; // frames between texts that belong to one picture
    // The blank of the last spoken line; one that is only noted during a fight doesn't change it.
    // After a line at 600, one at 603 still belongs to it and is said with flags 0, while one at
    // 605 goes through say_item.
    static i32 lastSaid;
    std::string line;
    for (const ShownText *text : takeSettled(mayRead())) {
        const std::string words = readText(*text);
        // A text made up of button pictures alone leaves no words.
        if (words.empty())
            continue;
        // Joins texts as sentences: "Saved" and "Continue" become "Saved. Continue", while
        // "Ready?" and "Go" get just a space.
        if (!line.empty())
            line += std::strchr(".!?:", line.back()) ? " " : ". ";
        line += words;
    }
    if (line.empty())
        return;
    // What flashes past in a fight would only be in the way.
    if (!btl_menu_shown() && areGaugesShown())
        PortA11y_Note(("in a fight, not said: " + line).c_str());
    else if (gNarration.blank - std::exchange(lastSaid, gNarration.blank) <= kTogether)
        PortA11y_Say(line.c_str(), 0);
    else
        say_item(line);
}
