// The data center: its menu, the keyboard for passwords, and the characters that came from them.
#include "modes/data_center/list.h"
#include "modes/data_center/menu.h"
#include "modes/data_center/password_entry.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <cctype>
#include <utility>

namespace {

// A negative character marks an empty slot. The position is added either way, so the player can
// still tell the slots apart.
std::string readSlot(const DcSlots &slots)
{
    const i32 character = DcSlots_GetCharacter(&slots);
    std::string text =
        character < 0 ? phrase("Empty") : chara_name(slots.names[0].table, slots.forms[0].table, character);
    add_position(&text, DcSlots_GetCursor(&slots), SaveData::kStoredCharacters);
    return text;
}

// Codes 0 to 6 are keys with a function and index kKeys, so 3 is "Delete". A key for which word
// finds no name is a character and gets spelled.
std::string readKey(char key)
{
    constexpr const char *kKeys[] = {"End", "Small or capital letters", "OK", "Delete", "0", "Back", "Forward"};
    const std::string name = word(kKeys, key);
    return name.empty() ? spell(key) : name;
}

std::string readPassword()
{
    switch (gDcPass->state) {
    case kPassFound:
        return phrase("%s. X goes on",
                      chara_name(gDcPass->names[0].table, gDcPass->forms[0].table, gDcPass->found.character).c_str());
    case kPassSlots:
        return readSlot(gDcPass->slots);
    default:
        return "";
    }
}

// The texts last spoken on the keyboard. An empty key also tells narratePasswords that the heading
// is still due.
struct Typing {
    std::string place, key;
};

// The key under the cursor; after a press also the place that comes next.
void sayTyping(Typing *said)
{
    const DcPassText &text = gDcPass->text;
    const char letter = text.letters[text.cursor];
    const std::string place = phrase("Place %d of %d: ", text.cursor + 1, kPasswordLength) +
                              (letter == DcPassText::kEmpty ? phrase("empty") : spell(letter));
    const std::string key = readKey(DcKey_Get(gDcPass->key));
    // The key is remembered before the place is compared. If it were stored in the else branch
    // alone, a key spoken together with a new place would be said again on the next call.
    const bool isNewKey = std::exchange(said->key, key) != key;
    // Moving over the keyboard changes the key alone. A press that moves the cursor or alters the
    // letter changes the place too, and then both are spoken in one line.
    if (std::exchange(said->place, place) != place)
        say_item(place + ". " + key);
    else if (isNewKey)
        say_item(key);
}

std::string readStored()
{
    constexpr const char *kPlates[] = {"Items", "Password", "Delete"};
    // Stored as the item number plus 1, like the slots in the equipment, so 0 turns into -1 and
    // reads as empty.
    const i32 item = gDcList->stored.items.items[gDcList->item] - 1;
    switch (gDcList->state) {
    case kListSlots:
        return readSlot(gDcList->slots);
    case kListDetails:
        return listed(kPlates, gDcList->plate);
    case kListItems:
        return item < 0 ? phrase("Empty") : Narration_ItemName(gDcList->itemNames[0].table, item);
    case kListItemHelp:
        return item_help(item);
    case kListPassword:
        return spell(ChrPass_GetText());
    default:
        return "";
    }
}

} // namespace

// Small letters come more often than capitals.
std::string spell(char letter)
{
    // The two lists run in parallel: '%' is found at 2 and kNames[2] is "percent". A new sign has
    // to go into both at the same position.
    constexpr std::string_view kSigns = "#$%&@!?-+*()";
    constexpr const char *kNames[] = {"hash",          "dollar", "percent", "and",  "at",           "exclamation mark",
                                      "question mark", "minus",  "plus",    "star", "open bracket", "close bracket"};
    const std::size_t sign = kSigns.find(letter);
    if (sign != kSigns.npos)
        return word(kNames, static_cast<i32>(sign));
    return std::isupper(letter) ? phrase("capital %c", letter) : std::string(1, letter);
}

// Looks one character ahead so that no comma follows the last one: "Ab#" becomes "capital A, b,
// hash". An empty password gives an empty text.
std::string spell(const char *password)
{
    std::string text;
    for (; *password; password++)
        text += spell(*password) + (password[1] ? ", " : "");
    return text;
}

void narrateDataCenter()
{
    constexpr const char *kPlates[] = {"Enter a password", "Stored characters", "Replays"};
    static std::string said;
    if (!gDcMenu)
        return said.clear();
    if (hasTurn(gDcMenu->player, gDcMenu->flags & DcMenuWork::kLeaving))
        Narration_SayChanged(&said, listed(kPlates, gDcMenu->plate));
}

void narratePasswords()
{
    static Typing typed;
    static std::string said;
    if (!gDcPass) {
        // Emptying the key brings the heading back at the next opening.
        typed = {};
        return;
    }
    if (!hasTurn(gDcPass->players[kPassKeyboard], gDcPass->flags & DcPassWork::kLeaving))
        return;
    if (typed.key.empty())
        Narration_SayHeading(phrase("Enter a password"));
    // Keys are read only while the keyboard page is in use. readPassword covers the states after
    // it and is empty while typing.
    if (gDcPass->state == kPassTyping && gDcPass->page == kPassKeyboard)
        sayTyping(&typed);
    Narration_SayChanged(&said, readPassword());
}

void narrateStoredCharacters()
{
    static bool isOpen;
    static std::string said;
    if (!gDcList) {
        isOpen = false;
        return;
    }
    // Without the turn the line is forgotten but isOpen stays, so the player hears the current
    // entry again on return, without the heading.
    if (!hasTurn(gDcList->player, gDcList->flags & DcListWork::kLeaving))
        return said.clear();
    if (!std::exchange(isOpen, true))
        Narration_SayHeading(phrase("Stored characters"));
    Narration_SayChanged(&said, readStored());
}
