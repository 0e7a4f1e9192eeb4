// The draft's choice of stage and music: its host makes it, and the others watch.
#include "core/environment.h"
#include "menus/select/tag/draft.h"
#include "menus/select/team_select.h"
#include "peer/tag_lobby.h"
#include "sys/screen/color_fade.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

// Added stages start at 99, so they are never shown to the others while the host browses. Added
// songs start at 256 and are within the limit.
constexpr i32 kLastStage = 98, kLastMusic = 0xFFFF; // that a room can name

// Its place in a list, or -1.
i32 find(const i32 *list, i32 count, i32 id)
{
    const i32 *found = std::find(list, list + count, id);
    return found == list + count ? -1 : static_cast<i32>(found - list);
}

i32 placeOf(const StagePicker &picker)
{
    return picker.row * kStageColumns + picker.column;
}

// A stage that isn't in the list isn't marked as seen, so it is looked up again in the next frame.
void followStage(StagePicker *picker)
{
    const i32 stage = Port_TagStage();
    if (stage > kLastStage || stage == gTagDraft.seenStage)
        return;
    const i32 place = find(picker->stages, picker->stageCount, stage);
    if (place < 0)
        return;
    // Compared before the cursor moves, as afterwards the two places would be the same.
    const bool moves = place != placeOf(*picker);
    StagePicker_GoTo(picker, place);
    gTagDraft.seenStage = stage;
    TagDraft_Report("tag map preview: received stage=%d cell=%d col=%d row=%d cursor-updated=%d\n", stage, place,
                    picker->column, picker->row, moves);
}

void followMusic(StagePicker *picker)
{
    const i32 music = Port_TagBgm();
    if (music > kLastMusic || music == gTagDraft.seenMusic)
        return;
    const i32 place = find(picker->music, picker->musicCount, music);
    if (place < 0)
        return;
    // Cursor and choice are set together, so that the song is right with the list open or closed.
    picker->musicCursor = picker->musicChoice = place;
    gTagDraft.seenMusic = music;
    TagDraft_Report("tag map preview: received bgm=%d\n", music);
}

// Sends the arena only when it differs from the last one sent. With the list open the song under
// the cursor counts, otherwise the chosen one. If either is beyond the limits nothing is sent, and
// the others keep seeing the last pair.
void showOthers(const StagePicker &picker)
{
    const i32 music = picker.music[picker.listOpen ? picker.musicCursor : picker.musicChoice];
    const bool isNew = picker.stage != gTagDraft.shownStage || music != gTagDraft.shownMusic;
    if (!isNew || picker.stage > kLastStage || music > kLastMusic)
        return;
    Port_TagArena(picker.stage, music);
    gTagDraft.shownStage = picker.stage;
    gTagDraft.shownMusic = music;
    TagDraft_Report("tag map preview: published stage=%d bgm=%d cell=%d col=%d row=%d\n", picker.stage, music,
                    placeOf(picker), picker.column, picker.row);
}

void takeArena(StagePicker *picker)
{
    constexpr i32 kLoad = 5;
    const char *wanted = Port_GetTestEnv("KLX_TAG_TEST_STAGE");
    // The test's stage replaces the one under the cursor before the draw, so it takes the same way
    // as a player's choice.
    if (wanted)
        picker->stage = std::atoi(wanted);
    gTagDraft.stage = StagePicker_DrawStage(picker);
    gTagDraft.music = StagePicker_DrawMusic(picker);
    std::fprintf(stderr, "tag stage: chosen=%d bgm=%d native-preview=1\n", gTagDraft.stage, gTagDraft.music);
    // In a networked room the arena goes out before the command to load, and the draft stays open
    // until the room moves on. Without a network there is nobody to wait for, so it is complete at
    // once.
    if (Port_TagNetwork()) {
        Port_TagArena(gTagDraft.stage, gTagDraft.music);
        Port_TagCommand(kLoad, 0, 0);
        gTagDraft.isArenaSent = 1; // the room says when to load
    } else {
        gTagDraft.isComplete = 1;
        TagDraft_Leave(0);
    }
}

} // namespace

void TagDraft_UseMap()
{
    StagePicker *picker = &gTeamSel->stage;
    const bool isChoosing = Port_TagPhase() == kRoomSelect && !gTagDraft.isLeaving;
    if (!isChoosing)
        return;
    // A member who isn't the host only follows, and his pad never reaches the map.
    if (!TagDraft_RunsHere()) {
        followStage(picker);
        return followMusic(picker);
    }
    i32 unused = 1;
    // Input waits for the end of the fade in, and stops for good once the arena is sent.
    if (ColorFade_IsInDone() && !gTagDraft.isArenaSent)
        TeamSel_Input(&unused);
    if (Port_TagNetwork() && !gTagDraft.isArenaSent)
        showOthers(*picker);
    // The flag may stay set in later frames; isArenaSent keeps the arena from being drawn and sent
    // a second time.
    if (gTeamSel->flags & TeamSelWork::kStageChosen && !gTagDraft.isArenaSent)
        takeArena(picker);
}
