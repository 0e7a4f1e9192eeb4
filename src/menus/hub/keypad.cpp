// The keypad that types with a pad: rows of nine keys, and below them wide buttons.
#include "menus/hub/view.h"

#include "menus/hub_typing.h"
#include "menus/screen.h"
#include "sys/pads/pad.h"
#include "text/cut.h"

#include <algorithm>
#include <cstring>

namespace {

// Moves a cursor over a grid of characters and the wide buttons below it, draws both, and turns
// pad presses and keyboard input into edits of a text. The keypads here are constant tables; the
// cursor is sQv->keyRow and keyCol, where rows from keypad.rows on are button rows. Qv_Type reads
// the keyboard first and then the pad through Qv_PadUpdate, whose sign tells a character from a
// button's action. What was typed or pressed goes to the callbacks in HubTyping, so the same code
// serves different texts.
constexpr i32 kColumns = 9;
// Counts letters without the terminator, so the name's buffer needs at least 20 characters.
constexpr i32 kMaxName = 19;

// Label, first and last column, action, and row below the keys. BY ADDRESS comes last so that a
// keypad with a button count of 3 simply leaves it out, and its row with it.
constexpr HubKeyButton kCodeButtons[] = {
    {"DELETE", 0, 2, kKeyDelete, 0},
    {"PASTE", 3, 5, kKeyPaste, 0},
    {"JOIN", 6, 8, kKeyDone, 0},
    {"BY ADDRESS", 0, 8, kKeyAddress, 1},
};
constexpr HubKeyButton kNameButtons[] = {
    {"Aa", 0, 1, kKeyPage, 0},
    {"SPACE", 2, 4, kKeySpace, 0},
    {"DELETE", 5, 6, kKeyDelete, 0},
    {"DONE", 7, 8, kKeyDone, 0},
};
constexpr char kCodeKeys[][10] = {"ABCDEFGHI", "JKLMNOPQR", "STUVWXYZ0", "123456789"};
// Spaces fill the last row up to nine columns. They are neither drawn nor landed on, and a row
// needs at least one other character, or the loop in moveCursor would not end.
constexpr char kAddressKeys[][10] = {"123456789", "0.:-abcde", "fghijklmn", "opqrstuvw", "xyz      "};
constexpr char kCapitals[][10] = {"ABCDEFGHI", "JKLMNOPQR", "STUVWXYZ0", "123456789", "-_.!?#&*+"};
constexpr char kSmallLetters[][10] = {"abcdefghi", "jklmnopqr", "stuvwxyz0", "123456789", "-_.!?#&*+"};

// Button rows count from 0, so the highest one plus one is their number: 2 for the code buttons
// with BY ADDRESS, 1 for the first three.
i32 countButtonRows(const HubKeypad &keypad)
{
    i32 last = 0;
    for (i32 i = 0; i < keypad.buttonCount; i++)
        last = std::max(last, keypad.buttons[i].row);
    return last + 1;
}

// The button that the cursor is on, or else the first one of its row.
i32 findButton(const HubKeypad &keypad)
{
    // Negative while the cursor is on the keys. Then no button matches and the result is 0, so
    // callers ask isOnKeys or compare the row first.
    const i32 row = sQv->keyRow - keypad.rows;
    i32 first = -1;
    for (i32 i = 0; i < keypad.buttonCount; i++) {
        const HubKeyButton &button = keypad.buttons[i];
        if (button.row != row)
            continue;
        if (button.first <= sQv->keyCol && sQv->keyCol <= button.last)
            return i;
        if (first < 0)
            first = i;
    }
    return std::max(first, 0);
}

// Goes round the whole button list, past those of other rows, so a button alone in its row comes
// back to itself: BY ADDRESS goes 3, 0, 1, 2, 3.
void moveToNextButton(const HubKeypad &keypad, i32 step)
{
    const i32 count = keypad.buttonCount, from = findButton(keypad);
    i32 i = from;
    do {
        // Adding count keeps the remainder from being negative: a step of -1 from 0 among four
        // gives 3.
        i = (i + step + count) % count;
    } while (keypad.buttons[i].row != keypad.buttons[from].row);
    sQv->keyCol = keypad.buttons[i].first;
}

bool isOnKeys(const HubKeypad &keypad)
{
    return sQv->keyRow < keypad.rows;
}

// The cursor must be on the keys, as a button row would index past the table.
char getKey(const HubKeypad &keypad)
{
    return keypad.keys[sQv->keyRow][sQv->keyCol];
}

void moveCursor(const HubKeypad &keypad)
{
    const i32 side = Ps_Side(), down = Ps_Down(), rows = keypad.rows + countButtonRows(keypad);
    // The direction in which gaps are skipped: right after a move to the right, otherwise left. It
    // is settled before the cursor moves, while isOnKeys still tells where it came from.
    const i32 slide = side > 0 && isOnKeys(keypad) ? 1 : -1;

    if (side && isOnKeys(keypad))
        sQv->keyCol = (sQv->keyCol + side + kColumns) % kColumns;
    else if (side)
        moveToNextButton(keypad, side);
    // Keys and buttons form one ring: with five key rows and one button row, up from row 0 gives
    // (0 - 1 + 6) % 6 = 5, the buttons.
    sQv->keyRow = (sQv->keyRow + down + rows) % rows;
    if (side || down)
        Screen_PlaySound(kScreenMove);

    if (!isOnKeys(keypad)) {
        // Takes the button's first column, so column 4 above PASTE becomes 3, and going back up
        // lands on column 3.
        sQv->keyCol = keypad.buttons[findButton(keypad)].first;
        return;
    }
    // Comes after the row has changed, since a vertical move can end on a gap too: down from "w"
    // in column 8 slides left to "z" in column 2.
    while (getKey(keypad) == ' ')
        sQv->keyCol = (sQv->keyCol + slide + kColumns) % kColumns;
}

} // namespace

const HubKeypad kCodeKeypad = {4, kCodeKeys, kCodeButtons, 4};
const HubKeypad kTagCodeKeypad = {4, kCodeKeys, kCodeButtons, 3};
const HubKeypad kAddressKeypad = {5, kAddressKeys, kCodeButtons, 3};
// Both pages have the same rows and buttons, so a cursor that is valid on one is valid on the
// other.
const HubKeypad kNameKeypads[2] = {{5, kCapitals, kNameButtons, 4}, {5, kSmallLetters, kNameButtons, 4}};

// Gives the character above 0, a button's action below 0, or 0 when Cross isn't pressed. The
// cursor moves first, so a direction and Cross together take the new key.
i32 Qv_PadUpdate(const HubKeypad &keypad)
{
    moveCursor(keypad);
    if (!Qv_Pressed(kGameCross))
        return 0;
    return isOnKeys(keypad) ? getKey(keypad) : -keypad.buttons[findButton(keypad)].action;
}

// A key is written as a letter and a terminator without a look at size, so out needs room for two
// characters.
void Qv_PadFocus(const HubKeypad &keypad, char *out, i32 size)
{
    if (!isOnKeys(keypad)) {
        Ps_Copy(out, keypad.buttons[findButton(keypad)].label, size);
        return;
    }
    out[0] = getKey(keypad);
    out[1] = 0;
}

void Qv_Keypad(Real x, Real y, const HubKeypad &keypad, Real rowPitch)
{
    constexpr Real kPitch = 36.0_r, kWidth = 32.0_r, kHeight = 28.0_r, kGrown = 2.0_r;
    constexpr Real kKeySize = 0.72_r, kLabelSize = 0.6_r;

    Ps_Align(1);
    for (i32 row = 0; row < keypad.rows; row++) {
        const Real top = y + rowPitch * Real(row);
        for (i32 column = 0; column < kColumns; column++) {
            const char text[2] = {keypad.keys[row][column], 0};
            if (text[0] == ' ')
                continue;
            const bool isHere = row == sQv->keyRow && column == sQv->keyCol;
            // The selected key grows by 2 on each side, which stays within the gap of 4 between
            // keys.
            const Real left = x + kPitch * Real(column), grown = isHere ? kGrown : 0.0_r;
            Ps_Pill(isHere ? kPicSelected : kPicBar,
                    {left - grown, top - grown, left + kWidth + grown, top + kHeight + grown}, kOpaque);
            Ps_TextRaw(left + 16.0_r, Ps_TextTop(top + 14.0_r, kKeySize), text, kKeySize, 0.0_r,
                       isHere ? kTextLit : kTextPlain);
        }
    }
    for (i32 i = 0; i < keypad.buttonCount; i++) {
        const HubKeyButton &button = keypad.buttons[i];
        // The row is compared first because findButton gives 0 for a cursor on the keys, which
        // would light the first button.
        const bool isHere = button.row == sQv->keyRow - keypad.rows && i == findButton(keypad);
        const Real top = y + rowPitch * Real(keypad.rows + button.row) + 4.0_r;
        // A button reaches to the right edge of its last column: columns 6 to 8 run from x + 216
        // to x + 288 + 32.
        const Real left = x + kPitch * Real(button.first), right = x + kPitch * Real(button.last) + kWidth;
        Ps_Pill(isHere ? kPicSelected : kPicBar, {left, top, right, top + kHeight}, kOpaque);
        Ps_Text((left + right) * 0.5_r, Ps_TextTop(top + 14.0_r, kLabelSize), button.label, kLabelSize,
                right - left - 12.0_r, isHere ? kTextLit : kTextPlain);
    }
    Ps_Align(0);
}

i32 Qv_NameCharAllowed(i32 character)
{
    // strchr would find 0 as the terminator of a row, and it narrows its argument to a char, so
    // 321 could pass as "A".
    if (character <= 0 || character > '~')
        return 0;
    const auto has = [=](const char(&keys)[5][10]) {
        return std::any_of(keys, keys + 5, [=](const char *row) { return std::strchr(row, character); });
    };
    return character == ' ' || has(kCapitals) || has(kSmallLetters);
}

// The text needs room for most letters and a terminator. A full text stays as it is, without a
// sound.
bool Qv_AddLetter(char *text, i32 *length, i32 most, i32 letter)
{
    if (*length >= most)
        return false;
    text[(*length)++] = static_cast<char>(letter);
    text[*length] = 0;
    Screen_PlaySound(kScreenMove);
    return true;
}

void Qv_RemoveLetter(char *text, i32 *length)
{
    if (*length < 1)
        return;
    // The new length is that of the text which Text_Fit keeps, so it may fall by more than one.
    const std::string_view rest = Text_Fit({text, static_cast<size_t>(*length)}, static_cast<size_t>(*length - 1));
    *length = static_cast<i32>(rest.size()); // names that were chosen elsewhere may have any letters
    text[*length] = 0;
    Screen_PlaySound(kScreenCancel);
}

void Qv_NameAdd(i32 character)
{
    if (Qv_NameCharAllowed(character))
        Qv_AddLetter(sQv->name, &sQv->nameLen, kMaxName, character);
}

void Qv_NameBack()
{
    Qv_RemoveLetter(sQv->name, &sQv->nameLen);
}

void Qv_CodeBack()
{
    Qv_RemoveLetter(sQv->search.code, &sQv->codeLen);
}

void Qv_AddrBack()
{
    Qv_RemoveLetter(sQv->address, &sQv->addressLen);
}

static void switchPage()
{
    sQv->keyPage = !sQv->keyPage;
    Screen_PlaySound(kScreenMove);
}

static void pressButton(const HubTyping &typing, i32 action)
{
    switch (action) {
    case kKeyDelete:
        return typing.removeLast();
    case kKeyDone:
        return typing.submit();
    case kKeyPage:
        return switchPage();
    case kKeySpace:
        return typing.add(' ');
    // PASTE and BY ADDRESS come here, as their meaning depends on the screen.
    default:
        return typing.press(action);
    }
}

// Letters type, so a keyboard has no other key for the button that its arrows have gone to.
static void pressReturn(const HubTyping &typing)
{
    const HubKeypad &keypad = *typing.keypad;
    pressButton(typing, isOnKeys(keypad) ? i32{kKeyDone} : keypad.buttons[findButton(keypad)].action);
}

// True when a key ended the entry.
static bool readKeyboard(const HubTyping &typing)
{
    // Reads on until 0, so several letters typed since the last call are all taken. Return and
    // Escape stop it at once and leave the rest unread.
    while (const i32 typed = PortQvo_TextRead()) {
        if (typed == kTypedReturn || typed == kTypedEscape) {
            typed == kTypedReturn ? pressReturn(typing) : typing.cancel();
            return true;
        }
        if (typed == kTypedBackspace)
            typing.removeLast();
        else
            typing.add(typed);
    }
    return false;
}

void Qv_Type(const HubTyping &typing)
{
    // After Return or Escape the pad is left alone, so one call doesn't act on both.
    if (readKeyboard(typing))
        return;
    const i32 key = Qv_PadUpdate(*typing.keypad);
    if (key > 0)
        typing.add(key);
    else if (key)
        pressButton(typing, -key);
    else if (Qv_Pressed(kGameSquare))
        typing.removeLast();
    else if (Qv_Pressed(kGameStart))
        typing.submit();
    else if (Qv_Pressed(kGameTriangle))
        typing.cancel();
}
