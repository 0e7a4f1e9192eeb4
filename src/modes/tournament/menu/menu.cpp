/*
 * Asks for the kind of entry, the tournament, the difficulty and the number of players, one after
 * the other. The field stage names the open question, and confirm and cancel choose their step by
 * it. While sequence is not zero a talk is running and the player's input is left out. The answers
 * stay in the work record behind gTourMenu until the screen reports kTurnChosen, and storeChoices
 * then copies them to the progress record. Invitations live in the save data instead and change as
 * soon as the menu opens.
 */
#include "modes/tournament/menu/menu.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"
#include "sys/screen/color_fade.h"

Ref<TourMenuWork> gTourMenu;

namespace {

constexpr i32 kDifficulties = 3, kMostPlayers = 8;
constexpr i32 kFirstHour = 7;
constexpr i32 kArrivalSound = 348;

constexpr i32 kFirstCard = 964;
constexpr MenuPictureRoom kCardRoom = {61440, 266240};

enum Line : i32 {
    kLineWelcome = 3,
    kLineEntries = 14, // one for each
    kLineChooseInvitation = 17,
    kLineNotInvited = 28,
    kLineDifficulty = 29, // of a free entry, then of an invitation, like the next
    kLineEntrants = 31,
};

constexpr ScreenPicture kPictures[31] = {
    {2, 1}, {2, 2},  {2, 3},  {2, 0},  {3, 0},  {3, 3},  {3, 1},  {4, 0},  {5, 0},  {4, 2},  {4, 1},
    {5, 1}, {12, 1}, {25, 1}, {25, 0}, {25, 2}, {12, 2}, {10, 0}, {9, 0},  {},      {11, 0}, {13, 0},
    {8, 0}, {8, 1},  {8, 2},  {7, 0},  {14, 0}, {6, 0},  {13, 1}, {26, 1}, {26, 0},
};
constexpr ScreenPicture kCardPictures[6] = {{17, 1}, {17, 0}, {16, 0}, {}, {}, {16, 1}};
constexpr i32 kCardFront = 3, kCardBack = 4; // come with the invitation

struct Hours {
    i32 last, tournament;
};
// Each entry holds up to and including its last hour, so the order must be ascending: 0 to 4 gives
// tournament 3, 5 and 6 give 4, 7 to 12 give 0.
constexpr Hours kInvitationHours[] = {{4, 3}, {6, 4}, {12, 0}, {18, 1}, {23, 2}};

// The hour must not exceed 23. The last entry is what ends the search; there is no other check.
i32 getInvitingTournament(i32 hour)
{
    const Hours *hours = kInvitationHours;
    while (hour > hours->last)
        hours++;
    return hours->tournament;
}

void loadCard()
{
    TourMenuWork *menu = gTourMenu;
    // Set up even without an invitation, because TourMenu_Term closes the card in either case.
    MenuPicture_Init(&menu->card, kCardRoom);
    if (!(menu->flags & TourMenuWork::kInvited))
        return;
    // The cards are stored in the order of the tournaments: an invitation to tournament 2 loads
    // 966.
    const TexSet *set = MenuPicture_Load(&menu->card, kFirstCard + menu->invitation);
    menu->cardTextures[kCardFront] = TexSet_Get(set, 1);
    menu->cardTextures[kCardBack] = TexSet_Get(set, 0);
}

void greet()
{
    TourMenuWork *menu = gTourMenu;
    if (menu->flags & TourMenuWork::kGreeted || !(menu->player.flags & FlashPlayer::kPad))
        return;
    menu->flags |= TourMenuWork::kGreeted;
    // The introduction comes before everything else, even when an invitation has just arrived.
    // With neither to tell, the choice begins at once.
    if (!(gSaveData->tourFlags & kTourIntroduced))
        menu->sequence = kTalkIntroduction;
    else if (menu->flags & TourMenuWork::kInvited)
        menu->sequence = kTalkInvitation;
    else
        TourMenu_BeginChoice();
}

void storeChoices()
{
    TournamentProgress &chosen = gProgress->tournament;
    chosen.entry = gTourMenu->entry;
    chosen.tournament = gTourMenu->tournament;
    chosen.difficulty = gTourMenu->difficulty;
    // The cursor counts from zero: 0 means one human, 7 means eight.
    chosen.humans = gTourMenu->entrants + 1;
}

void play(const char *label)
{
    Flash_GotoLabel(&gTourMenu->player, label, 1);
}

void light(i32 plate)
{
    TourMenu_ClipGoto(0, plate, "fl_on_start");
}

void darken(i32 plate)
{
    TourMenu_ClipGoto(0, plate, "fl_off_start");
}

// The invitation settles the rest.
bool isFree()
{
    return gTourMenu->entry == kFreeEntry;
}

// Returns false when the player presses neither way.
bool moveCursor(i32 *cursor, i32 count, i32 plate, u32 back, u32 on)
{
    const u32 pressed = gPad[0].gameRepeat;
    // If both directions are pressed, back wins. Both ways wrap: from 0 back among three is (0 +
    // 2) % 3 = 2.
    if (!(pressed & (back | on)))
        return false;
    // The clip's name is made from the cursor, so the old plate must be darkened before the cursor
    // moves and the new one lit after.
    darken(plate);
    *cursor = (*cursor + (pressed & back ? count - 1 : 1)) % count;
    light(plate);
    Screen_PlaySound(kScreenMove);
    return true;
}

void speakOfDifficulty()
{
    TourMenu_Speak(isFree() ? kLineDifficulty : kLineDifficulty + 1);
}

void confirmEntry()
{
    // The tournament plates come in while the chosen entry stays marked. A free entry gets no new
    // line here.
    play("fl_taikaisentaku_in");
    TourMenu_ClipGoto(0, kEntryPlate, "fl_ok");
    light(kTournamentPlate);
    if (!isFree())
        TourMenu_Speak(kLineChooseInvitation);
    gTourMenu->stage = kChoosesTournament;
}

void cancelEntry(i32 *result)
{
    // Leaves the menu. The stage stays as it is, and the result tells the caller that nothing was
    // chosen.
    Screen_FadeOut();
    *result = 0;
    play("fl_menu_cansel");
}

void confirmTournament()
{
    TourMenuWork *menu = gTourMenu;
    play("fl_taikai_setumei_in");
    TourMenu_ClipGoto(0, kTournamentPlate, "fl_ok");
    light(kTitlePlate);
    // The talk takes over first; the player can go on from the explanation only when the sequence
    // is back at zero.
    menu->sequence = kTalkExplanation;
    menu->stage = kReadsExplanation;
}

void cancelTournament()
{
    play("fl_taikaisentaku_cancel");
    // The tournament cursor is kept, so coming back finds the same one.
    darken(kTournamentPlate);
    light(kEntryPlate);
    gTourMenu->stage = kChoosesEntry;
}

void confirmExplanation()
{
    play("fl_nanidoi_in");
    speakOfDifficulty();
    // An invitation's difficulty was drawn when it arrived. It must be set before the plate is
    // lit, since the plate's clip is numbered by it.
    if (!isFree())
        gTourMenu->difficulty = gSaveData->tourPick;
    light(kDifficultyPlate);
    gTourMenu->stage = kChoosesDifficulty;
}

void cancelExplanation()
{
    play("fl_taikai_setumei_cancel");
    darken(kTitlePlate);
    gTourMenu->stage = kChoosesTournament;
}

void confirmDifficulty()
{
    play("fl_ninzu_in");
    TourMenu_Speak(isFree() ? kLineEntrants : kLineEntrants + 1);
    // An invitation is for one player, and 0 stands for one.
    if (!isFree())
        gTourMenu->entrants = 0;
    TourMenu_ClipGoto(0, kDifficultyPlate, "fl_ok");
    gTourMenu->stage = kChoosesEntrants;
}

void cancelDifficulty()
{
    play("fl_nanidoi_cancel");
    darken(kDifficultyPlate);
    // Going back starts the explanation's talk again, just as coming from the tournament does.
    gTourMenu->sequence = kTalkExplanation;
    gTourMenu->stage = kReadsExplanation;
}

void cancelEntrants()
{
    play("fl_ninzu_cancel");
    speakOfDifficulty();
    gTourMenu->stage = kChoosesDifficulty;
}

// Returns whether a cursor moved, so that TourMenu_Input can ignore the buttons in that frame.
bool move()
{
    TourMenuWork *menu = gTourMenu;
    switch (menu->stage) {
    case kChoosesEntry:
        if (!moveCursor(&menu->entry, 2, kEntryPlate, kGameUp, kGameDown))
            return false;
        // Spoken after the move, so the line belongs to the new entry: 14 or 15.
        TourMenu_Speak(kLineEntries + menu->entry);
        return true;
    case kChoosesTournament:
        return moveCursor(&menu->tournament, kTournaments, kTournamentPlate, kGameUp, kGameDown);
    case kChoosesDifficulty:
        // For an invitation the pad is not even looked at, and the settled value stays.
        return isFree() && moveCursor(&menu->difficulty, kDifficulties, kDifficultyPlate, kGameLeft, kGameRight);
    case kChoosesEntrants:
        // The number of players has no plate of its own, so nothing is lit or darkened.
        return isFree() && moveCursor(&menu->entrants, kMostPlayers, kNoPlate, kGameLeft, kGameRight);
    default:
        return false;
    }
}

void confirm()
{
    TourMenuWork *menu = gTourMenu;
    // With an invitation, a tournament can be entered only if its bit is set in the save data:
    // tournament 2 needs bit 2. A refusal leaves the stage unchanged.
    if (menu->stage == kChoosesTournament && !isFree() && !(gSaveData->tourFlags >> menu->tournament & 1)) {
        TourMenu_Speak(kLineNotInvited);
        return Screen_PlaySound(kScreenRefused);
    }
    Screen_PlaySound(kScreenConfirm);
    // The last answer has no step in the table; the farewell follows directly.
    if (menu->stage == kChoosesEntrants) {
        menu->sequence = kTalkFarewell;
        return;
    }
    // Indexed by the stage, so its order must match that of the stages from kChoosesEntry on.
    constexpr void (*kSteps[])() = {confirmEntry, confirmTournament, confirmExplanation, confirmDifficulty};
    kSteps[menu->stage]();
}

void cancel(i32 *result)
{
    Screen_PlaySound(kScreenCancel);
    if (gTourMenu->stage == kChoosesEntry)
        return cancelEntry(result);
    // Shifted by one, because the first stage was dealt with above: kChoosesTournament takes entry
    // 0.
    constexpr void (*kSteps[])() = {cancelTournament, cancelExplanation, cancelDifficulty, cancelEntrants};
    kSteps[gTourMenu->stage - 1]();
}

} // namespace

i32 TourMenu_Run(i32 member)
{
    i32 result = 1;
    TourMenu_Init(member);
    Screen_FadeIn();
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        Screen_BeginFrame();
        // Taken once for the whole frame. When held, the menu is drawn but neither the talk nor
        // the choice goes on.
        const bool held = gProgress->flags & ProgressRecord::kInputHeld;
        if (!held) {
            TourMenu_Update();
            TourMenu_UpdateSeq();
        }
        TourMenu_Draw();
        Screen_EndFrame();
        if (held)
            continue;

        greet();
        // The sound started by TourMenu_Init is taken down one step per frame along with the
        // picture.
        if (ColorFade_IsFadingOut())
            StreamSe_FadeOutStep(0);
        turn = Screen_GetTurn(gTourMenu->flags, &gTourMenu->leaveCountdown);
        if (turn == kTurnChosen)
            storeChoices();
        else if (turn == kTurnPlayer && !gTourMenu->sequence)
            TourMenu_Input(&result);
    }
    // The graphics hardware must be done with its transfers before their memory is freed below.
    sceGsSyncPath(0, 0);
    TourMenu_Term();
    Dma_ResetBuffers();
    return result;
}

void TourMenu_Init(i32 member)
{
    Screen_LoadArchive(kSlotTournament, kTourArchive);
    gTourMenu = Heap_New<TourMenuWork>();
    TourMenuWork *menu = gTourMenu;
    menu->sprites = Screen_Unpack(kSlotTournament, member);
    u8 *sprites = menu->sprites;
    // Until the introduction has been heard, the clock goes back to 7 on each visit, so a
    // newcomer's invitation is to tournament 0.
    if (!(gSaveData->tourFlags & kTourIntroduced))
        gSaveData->tourClock = kFirstHour;
    // Must precede loadCard, which reads the invitation found here.
    TourMenu_CheckInvite();

    menu->background = Archive_BindTextures(sprites, 1);
    Screen_BindPictures(sprites, kPictures, 31, menu->textures);
    Flash_Create(&menu->player, Archive_GetEntry(sprites, 15), menu->textures);
    Flash_Play(&menu->player, 1);
    Screen_BindPictures(sprites, kCardPictures, 6, menu->cardTextures);
    loadCard();
    Flash_Create(&menu->cardPlayer, Archive_GetEntry(sprites, 18), menu->cardTextures);

    menu->messages = Archive_GetEntry<const TextTable>(sprites, 19);
    menu->lipTable = Archive_GetEntry(sprites, 23);
    menu->prizes = Archive_GetEntry<const TourPrizeTable>(sprites, 27);
    // An entry shorter than the table is refused here, before any prize is read from it.
    if (File_GetRoom(menu->prizes) < sizeof(TourPrizeTable))
        File_Refuse(sprites);
    IconWin_Init(Archive_GetEntry(sprites, 21), Archive_BindTextures(sprites, 22));
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sprites, 20), menu->messages, 1);
    MsgWin_Open();
    menu->line = kNoTourLine;
    StreamSe_PlayDefault(0, kArrivalSound);
}

// Closes the windows, players and card first, and frees the archive they were made from after
// them.
void TourMenu_Term()
{
    TourMenuWork *menu = gTourMenu;
    MsgWin_Term();
    IconWin_Term();
    Flash_Destroy(&menu->cardPlayer);
    Flash_Destroy(&menu->player);
    MenuPicture_Term(&menu->card);
    Heap_Free(menu->sprites);
    Heap_Free(menu);
    gTourMenu = nullptr;
}

// Only the newest invitation counts.
void TourMenu_CheckInvite()
{
    const i32 tournament = getInvitingTournament(gSaveData->tourClock);
    const u32 bit = 1u << tournament;
    // The invitation for these hours already stands, so opening the menu again neither announces
    // it nor draws a new difficulty.
    if (gSaveData->tourFlags & bit)
        return;
    gTourMenu->flags |= TourMenuWork::kInvited;
    gTourMenu->invitation = tournament;
    // Drops the earlier invitation and sets the new one; bits outside kTourInvitations are kept.
    gSaveData->tourFlags = (gSaveData->tourFlags & ~kTourInvitations) | bit;
    // Kept in the save data, so the difficulty stays the same until the next invitation.
    gSaveData->tourPick = static_cast<i32>(Rand_Range(kDifficulties));
}

void TourMenu_Update()
{
    TourMenuWork *menu = gTourMenu;
    // Once the welcome has been spoken, the line for the current entry follows. Speaking changes
    // the line, so this happens once.
    if (menu->flags & TourMenuWork::kGreeted && menu->line == kLineWelcome && Voice_IsStopped(0))
        TourMenu_Speak(kLineEntries + menu->entry);
    Flash_Advance(&menu->player);
    Flash_Advance(&menu->cardPlayer);
}

void TourMenu_Input(i32 *result)
{
    TourMenuWork *menu = gTourMenu;
    if (!(menu->player.flags & FlashPlayer::kPad))
        return;
    menu->flags |= TourMenuWork::kInputBegun;
    // A direction takes precedence over the buttons, and Cross over Triangle.
    if (move())
        return;
    if (gPad[0].gamePressed & kGameCross)
        confirm();
    else if (gPad[0].gamePressed & kGameTriangle)
        cancel(result);
}

void TourMenu_Speak(i32 line)
{
    gTourMenu->line = line;
    Voice_PlayWithSubtitle(gTourMenu->lipTable, kTourVoices, line);
}

// Zero in sequence gives control back to the player, so this also serves as the end of an opening
// talk.
void TourMenu_BeginChoice()
{
    TourMenu_Speak(kLineWelcome);
    play("fl_menu_in");
    light(kEntryPlate);
    gTourMenu->sequence = 0;
}

// Sends a label to the plate that the cursor is on now. Callers must therefore mind whether they
// call before or after changing a choice. Any player but 0 means the card's animation, and
// kNoPlate does nothing.
void TourMenu_ClipGoto(i32 player, i32 plate, const char *label)
{
    const TourMenuWork *menu = gTourMenu;
    // The clips count from one: entry 1 is mc_menu_plate_02. The title's name has no place for a
    // number, so its 0 is unused.
    const struct {
        const char *name;
        i32 number;
    } kPlates[] = {{"mc_menu_plate_%02d", menu->entry + 1},
                   {"mc_taikai_plate_%02d", menu->tournament + 1},
                   {"mc_taikaititle_plate", 0},
                   {"mc_zephraball_off_%02d", menu->difficulty + 1}};
    if (plate != kNoPlate)
        Clip_Goto(player ? &gTourMenu->cardPlayer : &gTourMenu->player, nullptr,
                  Clip_Number(kPlates[plate].name, kPlates[plate].number).text, label);
}
