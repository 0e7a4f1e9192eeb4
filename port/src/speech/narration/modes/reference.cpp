/*
 * Speaks the character reference: the list of fighters, the plates of one fighter, and the
 * profile, voice, costume and model behind them. narrateReference checks that the screen can be
 * read, swaps its snapshot for a new one and hands the old one to sayState. That compares it with
 * the live screen and picks at most one line to say. The readers below index entries with the
 * cursor unchecked and rely on that first test.
 */
#include "modes/reference/reference.h"

#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

namespace {

// Starts with -1 throughout, so after the heading whatever state the screen is in counts as new.
struct RefLine {
    i32 state = -1, cursor = -1, plate = -1, costume = -1;
};

std::string readName()
{
    const i32 character = gCharRef->entries[gCharRef->cursor].character;
    std::string name = chara_name(gCharRef->nameBox.table, gCharRef->formBox.table, character);
    add_position(&name, gCharRef->cursor, gCharRef->count);
    return name;
}

// The name is put before the plate only when the fighter has changed as well; moving between
// plates tells the plate alone.
void sayPlate(bool isNewFighter)
{
    constexpr const char *kPlates[] = {"Profile", "Voice", "Comment", "Model"};
    say_item((isNewFighter ? readName() + ". " : "") + word(kPlates, gCharRef->plate), gCharRef->plate, kRefPlates);
}

void sayVoice(i32 character)
{
    // Captions use the even entries of their table and profiles the odd ones of theirs: character
    // 7 has caption 14 and profile 15.
    const std::string line = text_line(gCharRef->captionBox.table, 2 * character);
    say_item(line + phrase("%sX plays a line, triangle goes back", line.empty() ? "" : ". "));
}

void sayProfile(i32 character)
{
    const std::string text = text_line(gCharRef->profileBox.table, 2 * character + 1);
    if (!text.empty())
        say_item(text);
}

void sayState(const RefLine &before)
{
    const CharRefWork *screen = gCharRef;
    const i32 character = screen->entries[screen->cursor].character;
    const bool isNew = screen->state != before.state, isNewFighter = screen->cursor != before.cursor;
    // The list and the details also react to a new fighter, the other states mostly to being
    // entered. A state that isn't named here stays silent.
    if (screen->state == kRefList && (isNew || isNewFighter))
        say_item(readName());
    else if (screen->state == kRefDetails && (isNew || isNewFighter || screen->plate != before.plate))
        sayPlate(isNewFighter);
    else if (screen->state == kRefProfile && isNew)
        sayProfile(character);
    else if (screen->state == kRefVoice && isNew)
        sayVoice(character);
    else if (screen->state == kRefCostume && (isNew || screen->costume != before.costume))
        say_item(phrase("Costume %d. X shows the model", screen->costume + 1));
    else if (screen->state == kRefView && isNew)
        say_item(phrase("Model shown. Triangle goes back"));
}

} // namespace

void narrateReference()
{
    static bool isOpen;
    static RefLine said;
    const CharRefWork *screen = gCharRef;
    // The state test is a range and depends on the order of the enum. Leaving that range counts as
    // closing, so the heading comes again.
    const bool isRead = screen && kRefList <= screen->state && screen->state <= kRefViewWait && screen->cursor >= 0 &&
                        screen->cursor < screen->count;
    if (!isRead) {
        isOpen = false;
        return;
    }
    if (!std::exchange(isOpen, true)) {
        Narration_SayHeading(phrase("Character reference"));
        said = {};
    }
    const RefLine before = std::exchange(said, {screen->state, screen->cursor, screen->plate, screen->costume});
    sayState(before);
}
