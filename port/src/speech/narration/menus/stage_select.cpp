/*
 * Speaks the choice of stage and music on the stage map, for each select that shows one. The place
 * under the cursor is gathered into one value and compared with the last place said, so a call
 * without a move is silent. forgetStagePick has to run when the map opens, or the heading and an
 * unchanged place would not be said.
 */
#include "menus/select/stage_picker.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

namespace {

struct Place {
    // With -1 throughout, the empty place equals no place on the map.
    i32 isList = -1, column = -1, row = -1, value = -1;
    bool operator==(const Place &) const = default;
};
Place sSaid;
bool sIsOpen;

i32 getSong(const StagePicker &picker, i32 place)
{
    // A place outside the list gives -1 instead of reading past the array.
    return 0 <= place && place < picker.musicCount ? picker.music[place] : -1;
}

std::string readGrid(const StagePicker &picker, const Place &now)
{
    if (now.column == StagePicker::kMusicColumn)
        return phrase("Music: %s", song_name(now.value).c_str());
    std::string text = Narration_StageName(now.value);
    // The row is told when it changes and after the music list closes, not on steps within a row.
    if (picker.rows > 1 && (now.row != sSaid.row || sSaid.isList != now.isList))
        text += phrase(", row %d of %d", now.row + 1, picker.rows);
    return text;
}

} // namespace

void forgetStagePick()
{
    sSaid = {};
    sIsOpen = false;
}

void stage_pick(const StagePicker &picker)
{
    if (!picker.music || picker.musicCount < 1)
        return;
    if (!std::exchange(sIsOpen, true))
        Narration_SayHeading(phrase("Stage and music"));
    // The value begins as the stage and is replaced by a song in the list or the music column, so
    // a new song counts as a move even if the cursor stays put.
    Place now = {picker.listOpen != 0, picker.column, picker.row, picker.stage};
    if (now.isList)
        now.value = getSong(picker, picker.musicCursor);
    else if (now.column == StagePicker::kMusicColumn)
        now.value = getSong(picker, picker.musicChoice);
    if (now == sSaid)
        return;
    // Built before sSaid is overwritten, since readGrid compares the new row with the old one.
    const std::string text = now.isList ? song_name(now.value) : readGrid(picker, now);
    sSaid = now;
    if (now.isList)
        say_item(text, picker.musicCursor, picker.musicCount);
    else
        say_item(text);
}
