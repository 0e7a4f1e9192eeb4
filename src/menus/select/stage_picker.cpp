/*
 * Lets a player choose a stage on a grid and a song from a list that opens beside it.
 * StagePicker_Init builds both lists from the screen's archive, adds the player's own entries when
 * offline and restores the stored choice; StagePicker_Input then serves the grid or the open list.
 * Lists that are built here lie in static arrays, so the next Init overwrites them for every
 * picker. StagePicker_Store writes the choice to gProgress, and the two Draw functions turn a
 * random choice into a real one.
 */
#include "menus/select/stage_picker.h"

#include "audio/music.h"
#include "core/environment.h"
#include "core/files/content.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/select/loaders.h"
#include "menus/select/sounds.h"
#include "menus/windows.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "sound/stream.h"
#include "sys/files/archive.h"
#include "sys/flash/player.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "ui/name_strips.h"
#include "watch/start/start_options.h"

#include <algorithm>
#include <cstdio>

// Set by buildStages when the list differs from the disc's; StagePicker_DrawStage chooses its
// range by it.
i32 sPortStagesAdded;

namespace {

constexpr i32 kStageEntry = 39, kIconEntry = 46, kMusicEntry = 56;

// The music array takes up to kMostDiscSongs ids and then up to kMaxSongs added ones, so raising
// either limit means checking this one.
constexpr i32 kStageRoom = 22 * kStageColumns, kMusicRoom = 297;
i32 sAllIds[kStageRoom];
i32 sBgmIds[kMusicRoom];

constexpr i32 kNoMusic = 25; // a place that can't be chosen

// Then players choose from the disc's stages and songs only: the others don't have what somebody has added.
bool isOnline()
{
    return Port_NetSession() || Port_TagNetwork();
}

void exchangeStages(i32 count)
{
    for (i32 i = 0; i < gPortStageReplaceCount; i++) {
        // Only the first match is exchanged, and an old stage that isn't in the list is passed
        // over. Each pair sees what earlier pairs have done: with 5 to 7 and then 7 to 9, a 5 that
        // stands ahead of any 7 ends as 9.
        i32 *end = sAllIds + count;
        i32 *found = std::find(sAllIds, end, gPortReplaceOld[i]);
        if (found != end)
            *found = gPortReplaceNew[i];
    }
}

// The disc's stages and those that the player has added.
void buildStages(StagePicker *picker, const void *sprites)
{
    constexpr i32 kDiscRows = 11, kMostDiscStages = 99, kMostStages = 125;
    const auto disc = Archive_GetList<i32>(sprites, kStageEntry);
    // All rows are shown, whatever the list says of itself.
    if (disc.empty() || File_GetRoom(disc.data()) < kDiscRows * kStageColumns * sizeof(i32))
        File_Refuse(sprites);
    const i32 discCount = static_cast<i32>(disc.size());
    StgGrid_ApplyUnlocks(discCount, disc.data());
    const i32 extra = isOnline() ? 0 : gPortExtraStageCount;
    const bool exchanged = !isOnline() && gPortStageReplaceCount > 0;
    sPortStagesAdded = extra > 0 || exchanged;
    // With nothing added the picker points straight into the archive, which therefore has to stay
    // loaded as long as the picker is used.
    picker->stages = disc.data();
    picker->stageCount = discCount;
    picker->rows = kDiscRows;
    if (!sPortStagesAdded)
        return;

    const i32 kept = std::min(discCount, kMostDiscStages);
    // Added stages get what room is left: 99 from the disc and 40 added make min(139, 125) = 125,
    // so 26 of the added ones are copied.
    const i32 count = std::min(kept + extra, kMostStages);
    std::copy_n(disc.data(), kept, sAllIds);
    std::copy_n(gPortExtraStages, count - kept, sAllIds + kept);
    if (exchanged)
        exchangeStages(count);
    // Rows are rounded up, and the rest of the last one is filled with kNoStage, so that a whole
    // row can always be read.
    picker->rows = (count + kStageColumns - 1) / kStageColumns;
    std::fill(sAllIds + count, sAllIds + picker->rows * kStageColumns, kNoStage);
    picker->stages = sAllIds;
    picker->stageCount = count;
}

// Random music stays the last entry.
void addSongs(StagePicker *picker, i32 songs)
{
    // Needs at least one entry. With 30 entries and 3 songs, the songs take places 29 to 31,
    // random music moves to 32 and the count becomes 33.
    i32 *last = sBgmIds + picker->musicCount - 1;
    const i32 random = *last;
    last = std::copy_n(gPortSongOffsets, songs, last);
    *last = random;
    picker->musicCount += songs;
}

void reportMusic(const char *title, i32 count, const i32 *ids)
{
    std::fprintf(stderr, "bgm %s: count %d, ids:", title, count);
    for (i32 i = 0; i < count; i++)
        std::fprintf(stderr, " %02x", static_cast<u32>(ids[i]));
    std::fputs("\n", stderr);
}

void reportMusicFiles(const StagePicker &picker)
{
    std::fputs("bgm filemap:", stderr);
    for (i32 i = 0; i < picker.musicCount; i++)
        std::fprintf(stderr, " %x", static_cast<u32>(Bgm_GetFile(picker.music[i])));
    std::fputs("\n", stderr);
}

void buildMusic(StagePicker *picker, const void *sprites)
{
    constexpr i32 kHeadWords = 4, kMostDiscSongs = 256;
    // With this variable set, the song lists are written to stderr, as read from the archive and
    // again when finished.
    const bool tells = Port_GetEnv("KLW_BGM_DEBUG");
    const auto disc = Archive_GetList<i32>(sprites, kMusicEntry);
    const i32 listed = static_cast<i32>(disc.size());
    BgmList_ApplyUnlocks(listed, disc.data());
    if (tells && gProgress->step != kStepDuelTeamSelect)
        reportMusic("raw", listed, disc.data());
    // The count includes the list's head. There may be no room for another entry, so the list grows elsewhere.
    const i32 counted = Mem_ReadS32(Archive_GetEntry(sprites, kMusicEntry)) - kHeadWords;
    // The head's number is held between 0 and what the list really has, and to 256 at most: a head
    // of 30 gives 26 songs.
    const i32 count = std::clamp(counted, 0, std::min(listed, kMostDiscSongs));
    std::copy_n(disc.data(), count, sBgmIds);
    picker->music = sBgmIds;
    picker->musicCount = Klx_BgmNormalize(count, sBgmIds, 1);
    // Comes before gPortSongCount is read, so the count is that of the refreshed songs.
    PortSongs_Refresh();
    if (!isOnline() && gPortSongCount > 0)
        addSongs(picker, std::min(gPortSongCount, kMaxSongs));
    if (tells) {
        reportMusic("final(+added)", picker->musicCount, picker->music);
        reportMusicFiles(*picker);
    }
}

i32 cell(const StagePicker &picker)
{
    return picker.row * kStageColumns + picker.column;
}

void restoreStage(StagePicker *picker)
{
    // The stored cell may lie outside this list or not be selectable, so it is checked before use;
    // otherwise the cursor starts from cell 0.
    const i32 stored = gProgress->stageCell;
    const bool open = 0 <= stored && stored < picker->stageCount && StgGrid_IsSelectable(picker->stages, stored);
    picker->column = open ? stored % kStageColumns : 0;
    picker->row = open ? stored / kStageColumns : 0;
    // The moves run only if cell 0 can't be chosen either: first along the top row, then down if
    // that finds nothing. They change the cursor in place.
    if (!open && !StgGrid_IsSelectable(picker->stages, 0) &&
        !StgGrid_MoveRightWrap(picker->stages, &picker->column, picker->row))
        StgGrid_MoveDown(picker->stages, &picker->column, &picker->row, picker->rows);
    // Written back so that gProgress agrees with the cursor even where the stored cell was given
    // up.
    gProgress->stageCell = cell(*picker);
    picker->stage = picker->stages[cell(*picker)];
}

void restoreMusic(StagePicker *picker)
{
    // If the stored song isn't in the list, the cursor keeps the 0 that StagePicker_Init gave it.
    // With duplicates the last one wins.
    for (i32 i = 0; i < picker->musicCount; i++)
        if (picker->music[i] == gProgress->music)
            picker->musicCursor = i;
    picker->musicChoice = picker->musicCursor;
}

void sendChip(StagePicker *picker, const char *label)
{
    const bool onMusic = picker->column == StagePicker::kMusicColumn;
    const ClipName chip = Clip_Number("mc_map_chip_%02d", picker->column);
    Clip_Goto(picker->player, nullptr, onMusic ? "mc_bgm_now" : chip.text, label);
}

// Beside the grid, on the music, the stage stays.
StagePickerEvent showStage(StagePicker *picker)
{
    sendChip(picker, "fl_on_start");
    if (picker->column == StagePicker::kMusicColumn)
        return kStageNothing;
    picker->stage = picker->stages[cell(*picker)];
    StagePicture_Request(picker->loaders, picker->stage);
    return kStageMoved;
}

StagePickerEvent stepAcross(StagePicker *picker, bool left)
{
    sendChip(picker, "fl_off_start");
    (left ? StgGrid_MoveLeft : StgGrid_MoveRight)(picker->stages, &picker->column, picker->row);
    Select_Play(kSoundColumn);
    return showStage(picker);
}

StagePickerEvent changeRow(StagePicker *picker, bool up)
{
    // The music stands beside the grid and belongs to no row, so up and down do nothing there.
    if (picker->rows < 2 || picker->column == StagePicker::kMusicColumn)
        return kStageNothing;
    Flash_GotoLabel(picker->player, up ? "fl_reel_down" : "fl_reel_up", 1);
    // Stays set until StagePicker_Update sees the trigger at which the scrolling ends, or until a
    // confirm or close cuts it short.
    picker->moving = 1;
    sendChip(picker, "fl_off_start");
    (up ? StgGrid_MoveUp : StgGrid_MoveDown)(picker->stages, &picker->column, &picker->row, picker->rows);
    StagePicker_ShowRow(picker);
    Select_Play(up ? kSoundRowUp : kSoundRowDown);
    return showStage(picker);
}

StagePickerEvent confirm(StagePicker *picker)
{
    picker->moving = 0;
    sendChip(picker, "fl_ok");
    Select_Play(kSoundConfirm);
    // Confirming on the music only opens the list, with the cursor on the song in force, and the
    // choice of a stage goes on.
    if (picker->column == StagePicker::kMusicColumn) {
        Flash_GotoLabel(picker->player, "fl_bgm", 1);
        IconWin_SetIcon(1);
        picker->musicCursor = picker->musicChoice;
        picker->listOpen = 1;
        return kStageNothing;
    }
    Flash_GotoLabel(picker->player, "fl_vs", 1);
    IconWin_Close();
    picker->covers = 0;
    return kStageChosen;
}

StagePickerEvent inputStages(StagePicker *picker, const PadState &pad)
{
    if (pad.gameRepeat & (kGameLeft | kGameRight))
        return stepAcross(picker, pad.gameRepeat & kGameLeft);
    if (pad.gameRepeat & (kGameUp | kGameDown))
        return changeRow(picker, pad.gameRepeat & kGameUp);
    if (pad.gamePressed & kGameCross)
        return confirm(picker);
    if (!(pad.gamePressed & kGameTriangle))
        return kStageNothing;
    StagePicker_Close(picker);
    Select_Play(kSoundBack);
    return kStageBack;
}

void closeList(StagePicker *picker)
{
    Flash_GotoLabel(picker->player, "fl_bgm_cansel", 1);
    IconWin_SetIcon(0);
    sendChip(picker, "fl_on_start");
    picker->listOpen = 0;
}

void chooseMusic(StagePicker *picker)
{
    const i32 music = picker->music[picker->musicCursor];
    // A refused entry leaves the list open and the former choice in force.
    if (music == kNoMusic)
        return Select_Play(kSoundRefused);
    closeList(picker);
    picker->musicChoice = picker->musicCursor;
    // Random music has no file of its own yet, so what is playing goes on.
    if (music != kRandomMusic)
        Bgm_Play(Bgm_GetFile(music));
    Select_Play(kSoundConfirm);
}

void inputMusic(StagePicker *picker, const PadState &pad)
{
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        const i32 step = pad.gameRepeat & kGameUp ? -1 : 1;
        // Adding the count lets the cursor wrap upwards: from 0 in a list of 30 it goes to (0 - 1
        // + 30) % 30 = 29. The list must not be empty.
        picker->musicCursor = (picker->musicCursor + step + picker->musicCount) % picker->musicCount;
        Select_Play(kSoundMove);
    } else if (pad.gamePressed & kGameCross) {
        chooseMusic(picker);
    } else if (pad.gamePressed & kGameTriangle) {
        closeList(picker);
        // Leaving without a choice puts the cursor back on the song in force.
        picker->musicCursor = picker->musicChoice;
        Select_Play(kSoundBack);
    }
}

bool isDiscStage(i32 stage)
{
    // The upper ends are excluded: kRandomStage itself doesn't count, and 98 is the last id of the
    // second range.
    return (0 <= stage && stage < kRandomStage) || (39 <= stage && stage < 99);
}

// The way out for StagePicker_DrawStage when the list has no stage to draw; gives 0 if nothing can
// be chosen at all.
i32 firstStage(const StagePicker &picker)
{
    for (i32 i = 0; i < picker.stageCount; i++)
        if (picker.stages[i] != kRandomStage && StgGrid_IsSelectable(picker.stages, i))
            return picker.stages[i];
    return 0;
}

} // namespace

void StagePicker_Init(StagePicker *picker, const void *sprites, FlashPlayer *player, Ref<TexRecord> *textures,
                      SelectLoaders *loaders)
{
    *picker = {};
    picker->player = player;
    picker->textures = textures;
    picker->loaders = loaders;
    picker->icons = Archive_GetEntry(sprites, kIconEntry);
    picker->stageNames = kStageNameRows * static_cast<i32>(Archive_BindTextures(sprites, kStageNameSheets)->count);
    picker->songNames = kSongNameRows * static_cast<i32>(Archive_BindTextures(sprites, kSongNameSheets)->count);
    // The order matters: the cursors are restored against the finished lists, and the row and the
    // picture then follow the restored stage.
    buildStages(picker, sprites);
    buildMusic(picker, sprites);
    restoreStage(picker);
    restoreMusic(picker);
    StagePicker_ShowRow(picker);
    StagePicture_Load(loaders, picker->stage);
    // One less than the count leaves out random music, the last entry.
    Music_PlayForSelect(picker->music, picker->musicCount - 1);
}

void StagePicker_Term()
{
    gUiSongIdx = gUiNameIdx = -1;
    gUiStageChoice = 0;
}

void StagePicker_Update(StagePicker *picker)
{
    // The cover ends with this trigger or as soon as a stage is confirmed, whichever comes first.
    constexpr u32 kScrolled = 1, kUncovered = 1u << 31;
    if (picker->player->triggers & kScrolled)
        picker->moving = 0;
    if (picker->player->triggers & kUncovered)
        picker->covers = 0;
}

void StagePicker_Open(StagePicker *picker)
{
    Flash_GotoLabel(picker->player, "fl_map", 1);
    IconWin_Open();
    // The cursor isn't reset, so the grid opens on the place where it was last left.
    sendChip(picker, "fl_on_start");
    picker->open = 1;
    picker->listOpen = 0;
    picker->covers = 1;
}

void StagePicker_Close(StagePicker *picker)
{
    picker->open = 0;
    picker->moving = 0;
    Flash_GotoLabel(picker->player, "fl_map_cansel", 1);
    IconWin_Close();
    sendChip(picker, "fl_off_start");
}

StagePickerEvent StagePicker_Input(StagePicker *picker, const PadState *pad)
{
    if (!picker->listOpen)
        return inputStages(picker, *pad);
    inputMusic(picker, *pad);
    return kStageNothing;
}

void StagePicker_GoTo(StagePicker *picker, i32 place)
{
    // The old chip goes off while the column still names it. The place counts cells row by row and
    // isn't checked here, so the caller has to pass one inside the list. The reel jumps there
    // without scrolling.
    sendChip(picker, "fl_off_start");
    picker->column = place % kStageColumns;
    picker->row = place / kStageColumns;
    StagePicker_ShowRow(picker);
    showStage(picker);
}

void StagePicker_Store(const StagePicker *picker)
{
    // The stage is stored as a cell but the music as an id, which restoreMusic looks up again, so
    // a song is still found if the list has shifted.
    gProgress->stageCell = cell(*picker);
    gProgress->music = picker->music[picker->musicChoice];
}

void Music_PlayForSelect(const i32 *music, i32 count)
{
    Bgm_Play(Bgm_GetFile(PortSongs_SelectorTrack(music, count)));
}

// Online both players draw the same numbers, so the range and how often it is drawn from count.
i32 StagePicker_DrawStage(StagePicker *picker)
{
    // The result is kept in picker->stage, so a random stage is drawn once and later calls return
    // the same one.
    if (picker->stage != kRandomStage)
        return picker->stage;
    const i32 *stages = picker->stages;
    // The disc's own list is drawn from without its last entry. A changed list is used whole, and
    // the loop below draws again on ids that isDiscStage turns down.
    const i32 range = sPortStagesAdded ? picker->stageCount : picker->stageCount - 1;
    // Without this check the loop would never end on a list with no stage it accepts.
    if (std::none_of(stages, stages + range, isDiscStage))
        return picker->stage = firstStage(*picker);
    do
        picker->stage = stages[Rand_Range(range)];
    while (!isDiscStage(picker->stage));
    return picker->stage;
}

i32 StagePicker_DrawMusic(const StagePicker *picker)
{
    // Unlike the stage, the result isn't kept: with random music each call draws anew, so a caller
    // that needs the song twice has to hold on to it.
    const i32 music = picker->music[picker->musicChoice];
    return music == kRandomMusic ? Klx_BgmRandom(picker->musicCount, picker->music) : music;
}
