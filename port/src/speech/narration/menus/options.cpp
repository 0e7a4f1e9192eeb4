/*
 * Speaks the options screen: the rows of its pages, the values inside a mode, and the volumes as
 * they are tried and kept. narrateOptions picks one reader per call, and its result goes through
 * say, which stays silent while the text is the same. The state in sOptions lasts from one call to
 * the next and starts anew on each opening. A mode's hint is given before its value, and a dropped
 * volume change is told before whatever the player went back to.
 */
#include "modes/options/options.h"

#include "menus/screen_texts.h"
#include "modes/options/hud_editor.h"
#include "modes/save/save_data.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <algorithm>
#include <utility>

namespace {

struct Page {
    // firstRow is an index into kOptionRows as well as a value of the screen's cursor, so the
    // pages and that table must change together.
    i32 firstRow, rows;
    const char *heading;
};
constexpr Page kPages[] = {
    {kOptionCard, 5, "Options"},
    {kOptionScreenType, 4, "Screen"},
    {kOptionStereo, 5, "Sound"},
    {kOptionLayout, 3, "Controller"},
};

// By their numbers.
constexpr const char *kOptionRows[] = {
    "",
    "Save / Load",
    "Screen",
    "Sound",
    "Controller",
    "Exit",
    "",
    "Screen type",
    "Screen setting 2",
    "Screen position",
    "Default",
    "",
    "Stereo / Mono",
    "Volume",
    "Sound test",
    "Voices",
    "Default",
    "Button setup",
    "Vibration",
    "Default",
};

// What the player has to know in a mode. Said once.
struct Hint {
    i32 mode;
    const char *text;
};
constexpr char kPlayerHint[] = "Left and right choose the player, down goes on, triangle goes back",
               kChoiceHint[] = "Left and right change it, up goes back";
constexpr Hint kHints[] = {
    {kOptionVolumes, "Volume. Left and right change it, X keeps it, triangle leaves and undoes what was not kept"},
    {kOptionPosition, "The directions move the picture, X keeps its place, triangle goes back"},
    {kOptionLayout, kPlayerHint},
    {kOptionVibration, kPlayerHint},
    {kOptionLayoutChoice, kChoiceHint},
    {kOptionVibrationChoice, kChoiceHint},
    {kOptionTagHud, "L1 and R1 choose a panel, the directions move it, X saves, triangle goes back"},
    {kOptionKeys, "Hold X and press left or right to change what a button does. Triangle goes back"},
};

struct Volumes {
    i32 music, effects;
    bool operator==(const Volumes &) const = default;
};

struct OptionsSpeech {
    bool isOpen = false;
    const Page *page = kPages;
    std::string said = {};
    bool editsVolumes = false;
    // Kept apart from the save data, so that leaveVolumes can still compare the two after the mode
    // has ended.
    Volumes kept = {}, shown = {}; // confirmed, and as the player has them now
};
OptionsSpeech sOptions;

struct Value {
    std::string text;
    // These defaults stand for a value that has no place in a list, such as a picture position.
    i32 position = -1, count = 0;
};

template <i32 count>
Value choice(const char *const (&words)[count])
{
    // Only for modes whose selection is itself the index of the word; the length of the array
    // becomes the count.
    return {word(words, gOption->selection), gOption->selection, count};
}

Value readVolume()
{
    constexpr const char *kWhich[] = {"Music", "Effects"};
    const i32 volumes[] = {gSaveData->musicVolume, gSaveData->effectVolume};
    const i32 which = gOption->selection;
    // The selection indexes the array below, so other rows give an empty value, which say does not
    // speak.
    if (which != 0 && which != 1)
        return {};
    return {phrase("%s, %d of 9", word(kWhich, which).c_str(), volumes[which])};
}

Value readSong()
{
    // The list can be absent and the index can lie outside it; both give an empty value.
    if (!gOption->bgmIds || gOption->bgmIndex < 0 || gOption->bgmIndex >= gOption->bgmCount)
        return {};
    return {song_name(gOption->bgmIds[gOption->bgmIndex]), gOption->bgmIndex, gOption->bgmCount};
}

Value readPosition()
{
    return {std::to_string(gSaveData->screenPosX) + ", " + std::to_string(gSaveData->screenPosY)};
}

Value readKey()
{
    constexpr const char *kButtons[kOptionButtons] = {"circle", "X", "square", "triangle", "L1", "L2", "R1", "R2"};
    constexpr const char *kActions[kOptionButtons] = {"attack", "dash",   "guard", "shoot",
                                                      "search", "charge", "rise",  "sink"};
    constexpr i32 kOwnLayouts = 2;
    const i32 key = gOption->keyIndex;
    const std::string button = word(kButtons, key);
    if (button.empty())
        return {};
    // The players' own layouts come after the first two maps: player 0 uses buttonMap[2] and
    // player 1 uses buttonMap[3].
    return {button + ": " + word(kActions, gSaveData->buttonMap[kOwnLayouts + gOption->player][key])};
}

Value ofPlayer(const char *format, const std::string &value)
{
    // An empty value stays empty instead of becoming a sentence with a gap in it. Players count
    // from 0 but are spoken from 1.
    return {value.empty() ? "" : phrase(format, gOption->player + 1, value.c_str())};
}

Value readValue()
{
    constexpr const char *kCard[] = {"Save", "Load"};
    constexpr const char *kTypes[] = {"Type 1", "Type 2", "Type 3"};
    constexpr const char *kChoices[] = {"Choice 1", "Choice 2"};
    constexpr const char *kStereo[] = {"Stereo", "Mono"};
    constexpr const char *kVoices[] = {"English", "Japanese"};
    constexpr const char *kVibration[] = {"Off", "On"};
    constexpr const char *kLayouts[] = {"default buttons", "own buttons, X edits them"};
    switch (gOption->mode) {
    case kOptionCard:
        return choice(kCard);
    case kOptionScreenType:
        return {word(kTypes, gOption->typeChoice), gOption->typeChoice, 3};
    case kOptionShake:
        return choice(kChoices);
    case kOptionPosition:
        return readPosition();
    case kOptionKeys:
        return readKey();
    case kOptionStereo:
        return choice(kStereo);
    case kOptionVolumes:
        return readVolume();
    case kOptionSongs:
        return readSong();
    case kOptionVoices:
        return choice(kVoices);
    case kOptionLayout:
    case kOptionVibration:
        return {phrase("Player %d", gOption->selection + 1), gOption->selection, 2};
    case kOptionVibrationChoice:
        return ofPlayer("Player %d, vibration: %s", word(kVibration, gOption->selection));
    case kOptionLayoutChoice:
        return ofPlayer("Player %d: %s", word(kLayouts, gOption->selection));
    default:
        return {};
    }
}

// An empty text is not spoken but is still stored, so the text before it will be said again when
// it returns. Only the text is compared: a new position with the same words stays silent.
void say(const Value &value)
{
    if (!value.text.empty() && value.text != sOptions.said)
        say_item(value.text, value.position, value.count);
    sOptions.said = value.text;
}

void sayRow()
{
    const i32 row = gOption->cursor;
    // A page covers firstRow up to, but not including, firstRow + rows. With a first row of 7 and
    // 4 rows it would hold 7 to 10.
    const auto *page =
        std::ranges::find_if(kPages, [row](const Page &p) { return p.firstRow <= row && row < p.firstRow + p.rows; });
    if (page == std::end(kPages))
        return say({"Zuv Urav HUD"}); // the same in every language
    // The stored page begins as the first one, whose heading narrateOptions has already said on
    // opening. So "Options" is not said twice, but it is said on return from another page.
    if (std::exchange(sOptions.page, page) != page)
        Narration_SayHeading(phrase(page->heading));
    say({word(kOptionRows, row), row - page->firstRow, page->rows});
}

void leaveVolumes()
{
    // Clearing editsVolumes in the test makes this work once for each visit to the volumes. shown
    // still holds what the player had in the last call there.
    if (std::exchange(sOptions.editsVolumes, false) && sOptions.shown != sOptions.kept)
        Narration_SayHeading(phrase("Volume change dropped, it was not kept with X"));
}

void sayHint(i32 mode)
{
    // Not part of sOptions, so reopening the screen does not bring the hints back.
    static bool isGiven[kOptionModes + 1];
    const auto *hint = std::ranges::find(kHints, mode, &Hint::mode);
    if (hint != std::end(kHints) && !std::exchange(isGiven[hint->mode], true))
        Narration_SayHeading(PortA11y_Tr(hint->text));
}

// The first call of a visit only takes the confirmed volumes as a base. After that, a change in
// them means that the player has confirmed. From a base of 5 and 5, trying music at 7 makes shown
// 7 and 5; confirming moves kept there too and says "Kept", while leaving without it makes
// leaveVolumes report the drop.
void followVolumes()
{
    const Volumes confirmed = {gOption->shownMusicVolume, gOption->shownEffectVolume};
    if (!std::exchange(sOptions.editsVolumes, true))
        sOptions.kept = confirmed;
    else if (std::exchange(sOptions.kept, confirmed) != confirmed)
        PortA11y_Say(phrase("Kept").c_str(), kSayInterrupts);
    sOptions.shown = {gSaveData->musicVolume, gSaveData->effectVolume};
}

} // namespace

void narrateOptions()
{
    if (!gOption || !hasTurn(gOption->movie)) {
        sOptions.isOpen = false;
        return;
    }
    if (!std::exchange(sOptions.isOpen, true)) {
        Narration_SayHeading(phrase("Options"));
        // Starts from clean state, so that the row is said even if it was the last one said before
        // closing.
        sOptions = {.isOpen = true};
    }
    if (gOption->cardBusy) {
        // Forgetting the text makes the current row or value be said again once the card is done.
        sOptions.said.clear();
        return;
    }
    // The editor comes before the tests of the mode, so while it is open its current panel is the
    // only value read.
    if (TagHudEditor_IsOpen()) {
        sayHint(kOptionTagHud);
        return say({PortOnline_Text(TagHudEditor_GetBlock())});
    }
    // Must run before the row or value is spoken, and in each mode but the volumes, since the
    // player can leave them for a page.
    if (gOption->mode != kOptionVolumes)
        leaveVolumes();
    // In these modes the cursor walks the rows of a page; in the others a value is being chosen.
    const bool onPage =
        gOption->mode == kOptionTop || (kOptionScreen <= gOption->mode && gOption->mode <= kOptionController);
    if (onPage)
        return sayRow();
    sayHint(gOption->mode);
    if (gOption->mode == kOptionVolumes)
        followVolumes();
    say(readValue());
}
