/*
 * Lets the human players pick their tournament fighters in turn and hands the picks to the
 * progress record. EntrySel_Run creates the work record behind gEntrySel, goes through update,
 * drawing, greeting and input each frame, and tears everything down at the end. The field entrant
 * says whose turn it is, and turnTo points the picker at that player's slot in picks. Once entrant
 * equals the number of humans, the field end leads through the guide's farewell to the screen's
 * leaving. Only then does storeEntrants copy the picks, so backing out stores none. The helpers
 * rely on gEntrySel and must run between EntrySel_Init and EntrySel_Term.
 */
#include "modes/tournament/entry/entry_select.h"

#include "audio/music.h"
#include "console/console.h"
#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/select/item_help.h"
#include "menus/select/item_panel.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/tournament/background.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>

Ref<EntrySelWork> gEntrySel;

namespace {

constexpr i32 kRandomPicks = 4; // the one in which everybody begins with a random fighter

constexpr i32 kFirstChipSlot = 10;
// The empty entries are slots filled while the screen runs: 5 takes the large face, and 10 to 17
// the icons of up to eight players.
constexpr ScreenPicture kPictures[19] = {{1, 0}, {2, 0}, {9, 0}, {2, 1}, {4, 0}, {}, {5, 0}, {5, 2}, {},    {},
                                         {},     {},     {},     {},     {},     {}, {},     {},     {2, 2}};
constexpr PickerParts kPickerParts = {
    .reelPictures = {{6, 0}, {7, 1}, {6, 1}, {2, 1}, {7, 2}, {7, 4}, {7, 3}, {8, 0}, {}, {}, {9, 0}, {}, {},
                     {},     {},     {},     {},     {9, 1}, {},     {},     {},     {}, {}, {},     {}},
    .panelPictures = {{11, 1}, {15, 1}, {13, 0}, {12, 1}, {9, 1}, {13, 1}, {14, 0}, {12, 0}, {14, 1}, {11, 0}, {15, 0}},
    .reel = {10, 10},
    .panel = {16, 16},
    .grid = 29,
    .icons = 32,
    .names = 30,
    .forms = 31,
    .costumeNames = 0,
};

// What the guides say, and where the archive has them.
struct Guide {
    i32 greeting;
    i32 farewell, farewells; // one of so many
    u8 animation, pictures;
};
constexpr Guide kGuides[kTournaments] = {
    {34, 35, 1, 18, 17}, {122, 123, 2, 20, 19}, {77, 78, 2, 22, 21}, {159, 160, 1, 24, 23}, {202, 203, 2, 25, 26},
};
// The last tournament's guides have eyes, so each face takes three slots: 0 to 2 for the first, 6
// to 8 for this one, which are the last of the nine.
constexpr i32 kOtherGuide = 28, kOtherGuideSlot = 6;

i32 tournament()
{
    return gProgress->tournament.tournament;
}

// Builds a random pick from a cell of the grid. The fighter's number is not set here; preparePicks
// sends the result through Picker_RepairPick before it is used.
TeamPick drawPick(const FighterPicker *picker)
{
    const i32 place = Tour_DrawCell(picker->cells, picker->cellCount);
    const GridCell &cell = picker->cells[place];
    i32 costume = 0;
    // Called for its return value, the number of costumes to draw from. The costume variable is
    // not read afterwards.
    const i32 costumes = ChrTbl_WrapCostume(cell.id, &costume);
    TeamPick pick = {};
    // The cell's index is split by the grid's width, because a pick remembers its place as column
    // and row.
    pick.column = place % GridCell::kColumns;
    pick.row = place / GridCell::kColumns;
    pick.plate = static_cast<i32>(Rand_Range(kCustomPlates));
    pick.form = static_cast<i32>(Rand_Range(static_cast<u32>(cell.formCount)));
    pick.costume = static_cast<i32>(Rand_Range(static_cast<u32>(costumes)));
    return pick;
}

// Needs the picker's cells, so it must come after Picker_Init. The first player starts from the
// first member of the saved team, unless the tournament gives everybody a random pick.
void preparePicks(EntrySelWork *select)
{
    FighterPicker *picker = &select->picker;
    // The saved pick is repaired where it stands, so the correction stays in the progress record
    // as well as in the copy.
    Picker_RepairPick(picker, &gProgress->teams[0][0]);
    select->picks[0] = gProgress->teams[0][0];
    for (i32 i = 0; i < gProgress->tournament.humans; i++) {
        TeamPick *pick = &select->picks[i];
        if (tournament() == kRandomPicks)
            *pick = drawPick(picker);
        Picker_RepairPick(picker, pick);
    }
    Reel_ShowRow(&picker->reel, picker->cells, select->picks[0].row);
}

void loadGuides(EntrySelWork *select)
{
    const Guide &guide = kGuides[tournament()];
    const auto setFace = [select](i32 slot, i32 entry) {
        TourGuide_SetFace(select->guideTextures + slot, Archive_BindTextures(select->sprites, entry),
                          TourGuide_HasEyes(tournament()));
    };
    setFace(0, guide.pictures);
    if (tournament() == kTwoGuides)
        setFace(kOtherGuideSlot, kOtherGuide);
    Flash_Create(&select->guidePlayer, Archive_GetEntry(select->sprites, guide.animation), select->guideTextures);
    Flash_Play(&select->guidePlayer, 1);
    // Random starts from 0 to 31 keep two guides from blinking in step.
    for (i32 &blink : select->guides.blinks)
        blink = static_cast<i32>(Rand_Range(32));
}

void loadWindows(EntrySelWork *select)
{
    const u8 *sprites = select->sprites;
    ItemPanel_Init(Archive_GetEntry(sprites, 39), 0);
    ItemHelp_Init(Archive_GetEntry(sprites, 35));
    select->messages = Archive_GetEntry<const TextTable>(sprites, 33);
    select->lipTable = Archive_GetEntry(sprites, 36);
    MsgWin_Init(Archive_GetEntry(sprites, 34), select->messages, 1);
    // No line is shown until greet speaks the first one.
    select->line = kNoTourLine;
}

// The window draws the stored line while the voice plays it, so both must be set from the same
// number.
void speak(i32 line)
{
    gEntrySel->line = line;
    Voice_PlayWithSubtitle(gEntrySel->lipTable, kTourVoices, line);
}

void greet()
{
    EntrySelWork *select = gEntrySel;
    // Called every frame that is not held; the flag lets the greeting through once, after the
    // screen has come in.
    if (select->flags & EntrySelWork::kGreeted || !Screen_HasCome(select->player))
        return;
    select->flags |= EntrySelWork::kGreeted;
    speak(kGuides[tournament()].greeting);
}

void storeEntrants()
{
    for (i32 i = 0; i < gProgress->tournament.humans; i++) {
        const TeamPick &pick = gEntrySel->picks[i];
        BracketEntrant &entrant = gProgress->tournament.entrants[i];
        // A plain assignment, which drops any older flags before kHasItems may be added below.
        entrant.flags = BracketEntrant::kHuman;
        entrant.fighter = pick.fighter;
        entrant.costume = pick.costume;
        entrant.player = i;
        // Plate 0 means no items, so the entrant's items stay as EntrySel_Init cleared them.
        if (pick.plate == 0)
            continue;
        entrant.flags |= BracketEntrant::kHasItems;
        entrant.items = pick.items;
    }
}

// Addresses the text of the current entrant, so the label goes to whoever gEntrySel->entrant names
// at the moment of the call.
void sendEntryText(const char *label)
{
    Clip_Goto(&gEntrySel->player, nullptr, Clip_Number("mc_entry_text_%d", gEntrySel->entrant).text, label);
}

// The icons of those who have picked.
void showEntrants(EntrySelWork *select)
{
    // All eight slots are rewritten, so stepping back also removes an icon. With entrant at 2,
    // slots 10 and 11 have icons and 12 to 17 are null.
    for (i32 i = 0; i < kMostEntrants; i++) {
        const i32 fighter = select->picks[i].fighter;
        select->textures[kFirstChipSlot + i] =
            i < select->entrant ? Reel_GetIcon(select->picker.reel.icons, fighter) : nullptr;
    }
}

void turnTo(i32 entrant)
{
    EntrySelWork *select = gEntrySel;
    // Has to come before entrant changes, or the wrong player's text would stop.
    sendEntryText("fl_stop");
    select->entrant = entrant;
    showEntrants(select);
    // Nobody is left to pick. Returning here also keeps the picker from being pointed past the end
    // of picks when all eight players take part.
    if (entrant == gProgress->tournament.humans) {
        Reel_Scroll(&select->picker.reel, "fl_out");
        select->end = kFarewellBegins;
        return;
    }
    sendEntryText("fl_loop");
    select->picker.pick = &select->picks[entrant];
    Picker_Restart(&select->picker);
}

// The first player leaves the screen, with 0 as the result. Anyone later gives the turn back to
// the player before, whose pick is still in its slot.
void goBack(i32 *result)
{
    if (gEntrySel->entrant == 0) {
        Screen_FadeOut();
        *result = 0;
        return;
    }
    Picker_SendChip(&gEntrySel->picker, "fl_off_start");
    turnTo(gEntrySel->entrant - 1);
}

} // namespace

i32 EntrySel_Run(i32 member)
{
    i32 result = 1;
    EntrySel_Init(member);
    Bgm_Play(Bgm_GetFile(PortSongs_SelectorTrack(nullptr, 0)));
    Screen_FadeIn();
    // The screen may be over while a loader is still busy. The loop waits for both, since
    // EntrySel_Term takes the loaders down.
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver || !Loaders_AreIdle(&gEntrySel->loaders);) {
        Screen_BeginFrame();
        Loaders_Update(&gEntrySel->loaders);
        // Read once, so that both halves of the frame agree. A held frame is still drawn, but
        // nothing moves, speaks or takes input.
        const bool held = gProgress->flags & ProgressRecord::kInputHeld;
        if (!held) {
            EntrySel_Update();
            EntrySel_UpdateEnd();
        }
        EntrySel_Draw();
        Screen_EndFrame();
        if (held)
            continue;

        greet();
        turn = Screen_GetTurn(gEntrySel->flags, &gEntrySel->leaveCountdown);
        if (turn == kTurnChosen)
            storeEntrants();
        else if (turn == kTurnPlayer && gEntrySel->end == kEntriesOpen)
            EntrySel_Input(&result);
    }
    // Waits until the graphics hardware has finished its transfers, because the memory they may
    // read from is freed next.
    sceGsSyncPath(0, 0);
    EntrySel_Term();
    Dma_ResetBuffers();
    return result;
}

void EntrySel_Init(i32 member)
{
    Screen_LoadArchive(kSlotTournament, kTourArchive);
    gEntrySel = Heap_New<EntrySelWork>();
    EntrySelWork *select = gEntrySel;
    select->sprites = Screen_Unpack(kSlotTournament, member);
    const u8 *sprites = select->sprites;
    TourBg_Init(tournament(), nullptr);
    Screen_BindPictures(sprites, kPictures, 19, select->textures);
    Flash_Create(&select->player, Archive_GetEntry(sprites, 3), select->textures);
    Flash_Play(&select->player, 1);
    loadWindows(select);
    loadGuides(select);
    TourGuide_Send(&select->guidePlayer, true);

    Loaders_Init(&select->loaders, 1, false);
    // The picker starts on the first slot, which preparePicks fills right after. The face is
    // loaded last, as it depends on where the cursor then stands.
    Picker_Init(&select->picker, sprites, kPickerParts, 0, &select->loaders, &select->picks[0]);
    preparePicks(select);
    FacePicture_Load(&select->loaders, 0, Picker_GetCursorFighter(&select->picker),
                     &select->textures[EntrySelWork::kFaceSlot]);
    // Clears all entrants, not just the humans, so none is left over from an earlier tournament.
    // This happens even if the player then backs out.
    std::ranges::fill(gProgress->tournament.entrants, BracketEntrant{});
}

// The picker goes before the loaders it was given, and the players before the archive their
// animations came from.
void EntrySel_Term()
{
    EntrySelWork *select = gEntrySel;
    Picker_Term(&select->picker);
    Loaders_Term(&select->loaders);
    MsgWin_Term();
    ItemHelp_Term();
    ItemPanel_Term(0);
    Flash_Destroy(&select->guidePlayer);
    Flash_Destroy(&select->player);
    TourBg_Term();
    Heap_Free(select->sprites);
    Heap_Free(select);
    gEntrySel = nullptr;
}

void EntrySel_Update()
{
    Flash_Advance(&gEntrySel->player);
    Flash_Advance(&gEntrySel->guidePlayer);
    Picker_Update(&gEntrySel->picker);
    ItemPanel_Update(0);
}

// Runs the farewell one step per frame. Moving end on at each step makes the line start once and
// Screen_Leave run once.
void EntrySel_UpdateEnd()
{
    EntrySelWork *select = gEntrySel;
    if (select->end == kFarewellBegins) {
        const Guide &guide = kGuides[tournament()];
        const i32 choice = static_cast<i32>(Rand_Range(static_cast<u32>(guide.farewells)));
        if (tournament() == kTwoGuides)
            select->guides.speaker = 1 - choice;
        speak(guide.farewell + choice);
        select->end = kFarewell;
    } else if (select->end == kFarewell && (Voice_IsStopped(0) || Screen_IsConfirmed())) {
        select->end = kFarewellEnds;
        Screen_Leave(&select->flags, &select->leaveCountdown);
    }
}

void EntrySel_Input(i32 *result)
{
    EntrySelWork *select = gEntrySel;
    FighterPicker *picker = &select->picker;
    if (!(select->player.flags & FlashPlayer::kPad))
        return;
    // The first frame that takes input switches on the chip and the first player's text; for later
    // players turnTo does the latter.
    if (!(select->flags & EntrySelWork::kInputBegun)) {
        select->flags |= EntrySelWork::kInputBegun;
        Picker_SendChip(picker, "fl_on_start");
        sendEntryText("fl_loop");
    }

    // Compared with the same flag after Picker_Input, to notice the frame in which the items open
    // or close. The guide leaves when they open and returns when they close.
    const u32 hadItems = picker->flags & FighterPicker::kItemsOpen;
    // A copy, so that taking the directions away does not change the pad for anyone else. With
    // preset picks the cursor cannot move, but the buttons still work, and so do the directions
    // once the items are open.
    PadState pad = gPad[0];
    if (tournament() == kPresetPicks && !hadItems)
        pad.gameRepeat = 0;
    const PickerEvent event = Picker_Input(picker, &pad);
    const u32 hasItems = picker->flags & FighterPicker::kItemsOpen;
    if (hadItems != hasItems)
        TourGuide_Send(&select->guidePlayer, !hasItems);
    if (event == kPickBack)
        goBack(result);
    else if (event == kPickTaken)
        turnTo(select->entrant + 1);
}
