/*
 * Runs the simulation's day screen from setup to teardown. SimDay_Run creates the shared gSimDay,
 * hands update, talk, draw and input callbacks to the common screen loop, then frees it. An update
 * first answers the triggers left by the previous advance of the animations, then advances them,
 * so control passes from a trigger to a command, a new state or picture, and on to the next
 * animation. The day, health, recovery wait and disabled buttons live in gProgress, while the
 * working state lives in gSimDay between SimDay_Init and SimDay_Term.
 */
#include "modes/sim/day.h"

#include "battle/result.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/sim/battle.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/events/event.h"
#include "modes/ultimate/foes.h"
#include "modes/ultimate/screens.h"
#include "sound/stream.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/dialog.h"

#include <algorithm>

Ref<SimDayWork> gSimDay;

namespace {

constexpr i32 kFile = 26;
constexpr i32 kSceneSet = 6, kVisitorSet = 7, kFaceSet = 8, kArrowSet = 22;

// The bitmaps of the animations. Those without an entry change while the board runs.
constexpr i32 kFaceBitmap = 0, kSceneBitmap = 1, kVisitorBitmap = 2;
constexpr ScreenPicture kBoardPictures[] = {
    {},      {},      {},      {3, 0},  {3, 1},  {3, 2},  {3, 3},  {3, 4},  {3, 5},  {3, 6},  {3, 7},
    {3, 8},  {3, 9},  {3, 10}, {3, 11}, {3, 12}, {3, 13}, {3, 14}, {3, 15}, {3, 16}, {3, 17}, {3, 18},
    {3, 19}, {3, 20}, {3, 21}, {3, 22}, {3, 23}, {3, 24}, {3, 25}, {3, 26}, {3, 27}, {3, 28}, {3, 29},
};
constexpr ScreenPicture kBattleDay = {3, 30};
constexpr ScreenPicture kChangePictures[] = {
    {kArrowSet, 0}, {19, 0}, {19, 2}, {19, 7}, {19, 8}, {19, 9}, {19, 10}, {19, 11}, {19, 12}, {19, 13},
};
constexpr ScreenPicture kCardPictures[] = {{16, 0}, {16, 1}, {16, 2}, {16, 3}, {16, 4}, {16, 5}, {16, 6}, {16, 7}};
constexpr ScreenPicture kShufflePictures[] = {{17, 0}, {17, 1}, {17, 2}, {17, 3}, {17, 4}, {17, 5}, {17, 6}, {17, 7}};
constexpr ScreenPicture kRockPictures[] = {
    {20, 0}, {20, 1}, {20, 2}, {20, 3}, {20, 4}, {20, 5}, {20, 6}, {20, 7}, {20, 8}, {20, 9},
};
constexpr ScreenPicture kWindowPictures[] = {{21, 0}, {21, 1}, {21, 2}, {21, 3}, {21, 4}, {21, 5}};
constexpr i32 kPlayerFace = 0, kRivalFace = 1;
// The two empty slots take the faces of the player and the rival, which SimDay_UpdateFaceLoad
// hands to the portrait loader.
constexpr ScreenPicture kRoundPictures[] = {{}, {}, {23, 0}, {23, 1}, {23, 2}, {23, 3}, {23, 4}};

constexpr i32 kTextActions = 80, kTextBattleDay = 88;
constexpr i32 kSoundMonitor = 18;
constexpr i32 kRecoveryDays = 30;

// Fills the player's slots in gSimDay and returns them; later writes to the same slots change the
// bitmap of an animation already created.
template <size_t count>
FlashTextures bind(i32 player, const ScreenPicture (&pictures)[count])
{
    const FlashTextures textures = gSimDay->textures[player];
    Screen_BindPictures(gSimDay->screen.sprites, pictures, count, textures.data());
    return textures;
}

template <size_t count>
void create(i32 player, i32 animation, const ScreenPicture (&pictures)[count], bool plays)
{
    FlashPlayer *created = SimDay_GetPlayer(player);
    Flash_Create(created, Archive_GetEntry(gSimDay->screen.sprites, animation), bind(player, pictures));
    if (plays)
        Flash_Play(created, 1);
}

TexRecord *pictureOf(i32 set, i32 number)
{
    return Archive_GetTexture(gSimDay->screen.sprites, set, number);
}

void createPlayers()
{
    constexpr i32 kCardMovies = 5; // behind it one for each number of cards
    SimDayWork *work = gSimDay;
    UbScreen_Play(&work->screen, 1, 4, bind(kSimBoard, kBoardPictures));
    work->textures[kSimBoard][kFaceBitmap] = pictureOf(kFaceSet, gProgress->teams[0][0].fighter);
    Flash_Advance(&work->screen.player);
    create(kSimWindow, 15, kWindowPictures, true);
    create(kSimRound, 2, kRoundPictures, false);
    create(kSimChanges, 18, kChangePictures, true);
    create(kSimCards, kCardMovies + SimCards_Count(), kCardPictures, false);
    create(kSimShuffle, 13, kShufflePictures, false);
    create(kSimRocks, 14, kRockPictures, false);
}

void openWindows()
{
    SimDayWork *work = gSimDay;
    const u8 *sprites = work->screen.sprites;
    MsgWin_Init(Archive_GetEntry(sprites, 9), work->messages, 1);
    MsgWin_Open();
    for (TextBox &box : work->itemBoxes)
        TextBox_Init(&box, work->itemNames, 0);
    Dialog_Init(Archive_GetEntry(sprites, 33), work->messages, 0);
}

// The tables are read in place from the loaded archive, so they last as long as the screen's
// sprites and are not freed on their own.
void readTables()
{
    SimDayWork *work = gSimDay;
    const u8 *sprites = work->screen.sprites;
    work->messages = Archive_GetEntry<const TextTable>(sprites, 24);
    work->battles = Archive_GetEntry<const SimBattleRow>(sprites, 25);
    work->rivals = Archive_GetEntry<const UbFoeRow>(sprites, 26);
    work->rivalPools = Archive_GetEntry<const i32>(sprites, 27);
    work->eventWeights = Archive_GetEntry<const i32>(sprites, 28);
    work->training = Archive_GetEntry<const SimTraining>(sprites, 29);
    work->levels = Archive_GetEntry<const SimLevelRow>(sprites, 30);
    work->itemNames = Archive_GetEntry<const TextTable>(sprites, 32);
    work->message = work->lastEvent = SimDayWork::kNone;
}

void calcRanks()
{
    for (i32 kind = 0; kind < 3; kind++)
        gSimDay->ranks[kind] = SimDay_GetTrainRank(kind);
}

// After a battle: what it left of him, and a day for his recovery.
void returnFromBattle()
{
    SimProgress &sim = gProgress->sim;
    // A result of 0 still leaves 1, so he does not come back without health.
    sim.simHealth = std::max(i32(BattleResult_GetPtr()->teamHealth[0]), 1);
    gSimDay->lamps = sim.simDay % kSimBlock;
    SimDay_PassWait(1);
    SimDay_SetButton(sim.simRecoverWait == 0, kSimRecover);
    if (sim.simHealth > kSimLeastHealth)
        return;
    SimDay_SetButton(0, kSimTrain);
    SimDay_SetButton(0, kSimGoOut);
    // The cursor must leave the two disabled buttons; SimDay_Init lights the new one afterwards.
    gSimDay->cursors[kSimAction] = kSimRest;
}

void passDay()
{
    SimProgress &sim = gProgress->sim;
    u32 &flags = gSimDay->screen.flags;
    const i32 day = sim.simDay % kSimBlock;
    if (flags & SimDayWork::kSameDay) {
        flags &= ~SimDayWork::kSameDay;
    } else if (flags & SimDayWork::kLeap) {
        flags &= ~SimDayWork::kLeap;
        // Goes five days on but stops at the block's last day: in a block of ten, day 2 becomes 7
        // and day 7 becomes 9. The recovery wait drops by 5 either way.
        sim.simDay += day < 5 ? 5 : kSimBlock - 1 - day;
        SimDay_PassWait(5);
    } else {
        sim.simDay++;
        SimDay_PassWait(1);
    }
}

void beginDay()
{
    SimDayWork *work = gSimDay;
    // Has to be tested before passDay, which may lower the wait, after which the full 30 days
    // could no longer be seen.
    if (gProgress->sim.simRecoverWait == kRecoveryDays)
        SimDay_SetButton(0, kSimRecover);
    passDay();
    // Follows passDay and precedes the timer, whose trigger lights lamps up to this number.
    work->lamps = gProgress->sim.simDay % kSimBlock;
    SimDay_Cmd(kSimStartTimer);
    SimDay_Cmd(kSimActionsIn);
    SimDay_SetScenePicture(0);
    work->message = kTextActions + work->cursors[kSimAction];
    calcRanks();
}

// Runs while the monitor is empty, so the pictures are swapped out of sight. The state tells what
// comes next: a new day, the battle warning, or the event's scene and visitor. In other states the
// old pictures stay.
void changeMonitor()
{
    SimDayWork *work = gSimDay;
    Screen_PlayEffect(kSoundMonitor);
    if (work->state == kSimAction) {
        beginDay();
    } else if (work->state == kSimBattleDay) {
        SimDay_SetScenePicture(kSimBattleScene);
        SimDay_Cmd(kSimWarnOfRival);
        work->message = kTextBattleDay;
    } else if (work->state == kSimEvent) {
        SimDay_SetScenePicture(work->scene);
        SimDay_SetVisitorPicture(work->visitor);
    }
}

void updateBoard()
{
    enum Trigger : u32 { kMonitorEmpty = 1, kRivalShown = 2, kMonitorDone = 4, kTimerStarted = 8, kMonitorStarts = 32 };
    const u32 triggers = SimDay_GetPlayer(kSimBoard)->triggers;
    if (triggers & kMonitorEmpty)
        changeMonitor();
    if (triggers & kMonitorStarts)
        SimDay_Cmd(kSimMonitorOn);
    if (triggers & kMonitorDone)
        gSimDay->screen.flags &= ~SimDayWork::kMonitorOff;
    if (triggers & kTimerStarted)
        SimDay_Cmd(kSimLightLamps);
    if (triggers & (kTimerStarted | kRivalShown))
        SimDay_Cmd(kSimRedLamps);
}

void askToQuit()
{
    constexpr i32 kStay = 1;
    gSimDay->state = kSimQuitAsked;
    Dialog_SetChoices(1);
    Dialog_SetCursor(kStay);
    Dialog_Start(kDialogOpen);
}

void updateWindow()
{
    constexpr u32 kWidthChanged = 1;
    constexpr i32 kQuitItem = 2;
    SimDayWork *work = gSimDay;
    const FlashPlayer *window = SimDay_GetPlayer(kSimWindow);
    if (window->triggers & kWidthChanged)
        work->itemView = work->state != kSimMenu;
    // The menu ends only when the window's animation has run out. On the quit item kMenuOpen stays
    // set, which keeps the board paused behind the question; otherwise the state from before the
    // menu returns.
    if (!(window->flags & FlashPlayer::kEnded) || work->state != kSimMenu)
        return;
    if (work->cursors[kSimMenu] == kQuitItem)
        return askToQuit();
    work->state = work->menuReturn;
    work->screen.flags &= ~SimDayWork::kMenuOpen;
}

bool isMenuOpen()
{
    return gSimDay->screen.flags & SimDayWork::kMenuOpen;
}

} // namespace

i32 SimDay_Run()
{
    const auto update = [] {
        SimDay_UpdateFaceLoad();
        SimDay_Update();
    };
    SimDay_Init();
    const i32 result = UbScreen_Run(&gSimDay->screen, {update, SimDay_UpdateTalk, SimDay_Draw, SimDay_Input});
    // The disabled buttons are kept in gProgress but count for one visit only; returnFromBattle
    // sets those that a new visit needs.
    gProgress->sim.simButtonsOff = 0;
    SimDay_Term();
    return result;
}

// Order matters: the sprites must be loaded before the tables, animations and windows that read
// them, and returnFromBattle must come before the cursor is lit, because it may move the cursor to
// rest.
void SimDay_Init()
{
    Screen_FreeArchive(kSlotUltimate);
    gSimDay = Heap_New<SimDayWork>();
    SimDayWork *work = gSimDay;
    calcRanks();
    UbScreen_InitFromFile(&work->screen, kFile);
    UbPortraits_Init(&work->portraits);
    readTables();
    createPlayers();
    openWindows();
    SimDay_SetScenePicture(0);
    if (gProgress->sim.simDay)
        returnFromBattle();
    SimDay_ClipGoto(kSimBoard, kSimAction, "fl_on_start");
    SimDay_ListItems();
    SimDay_PlayBgm();
}

// The animations and windows use the screen's sprites, so they go before the screen, and gSimDay
// goes last because it holds the objects being ended.
void SimDay_Term()
{
    MsgWin_Term();
    Dialog_Term();
    for (FlashPlayer &player : gSimDay->players)
        Flash_Destroy(&player);
    UbPortraits_Term(&gSimDay->portraits);
    UbScreen_Term(&gSimDay->screen);
    Heap_Free(gSimDay);
    gSimDay = nullptr;
}

void SimDay_Update()
{
    SimDayWork *work = gSimDay;
    if (work->screen.countdown > 0)
        work->screen.countdown--;
    updateBoard();
    SimDay_UpdateChanges();
    updateWindow();
    // An open menu freezes the animations numbered before the window, and the round's as well,
    // while the window itself goes on moving.
    for (i32 player = kSimBoard; player < kSimWindow && !isMenuOpen(); player++)
        Flash_Advance(SimDay_GetPlayer(player));
    Flash_Advance(SimDay_GetPlayer(kSimWindow));
    if (!isMenuOpen())
        Flash_Advance(SimDay_GetPlayer(kSimRound));
}

void SimDay_UpdateTalk()
{
    constexpr i32 kFirstLine = 24;
    constexpr UbTalkStep kLines[] = {{1, kFirstLine + 1, 0}, {2, kFirstLine + 2, 0}, {3, kFirstLine + 3, 0},
                                     {4, kFirstLine + 4, 0}, {5, kFirstLine + 5, 0}, {}};
    UbTalk *talk = &gSimDay->screen.talk;
    if (!talk->step)
        return;
    if (gPad[0].gamePressed & kGameCross)
        Screen_PlaySound(kScreenConfirm);
    else if (gPad[0].gamePressed & kGameTriangle)
        Screen_PlaySound(kScreenCancel);
    UbTalk_Update(talk, kLines, nullptr);
    gSimDay->message = SimDayWork::kNone;
}

void SimDay_UpdateFaceLoad()
{
    Ref<TexRecord> *pictures = gSimDay->textures[kSimRound];
    UbPortraits_Update(&gSimDay->portraits, &pictures[kPlayerFace], &pictures[kRivalFace]);
}

// SimDay_SetupBattle has to come before the request, since it chooses the rival whose portrait is
// asked for.
void SimDay_PrepareBattle()
{
    gSimDay->state = kSimBattleDay;
    SimDay_SetupBattle();
    UbPortraits_Request(&gSimDay->portraits, gSimDay->rival);
}

FlashPlayer *SimDay_GetPlayer(i32 player)
{
    // The board's animation belongs to the screen, so player 1 is players[0].
    return player == kSimBoard ? &gSimDay->screen.player : &gSimDay->players[player - 1];
}

bool SimDay_IsBattleDay()
{
    return gSimDay->lamps == kSimBlock - 1;
}

bool SimDay_IsButtonOff(i32 button)
{
    return gProgress->sim.simButtonsOff >> button & 1;
}

void SimDay_RefreshBoard()
{
    SimDayWork *work = gSimDay;
    SimDay_Cmd(kSimLightStars);
    SimDay_Cmd(kSimStartTimer);
    // showItem takes the next free plate each time, so one command for each item fills them in
    // order.
    for (i32 i = SimDay_CountItems(); i > 0; i--)
        SimDay_Cmd(kSimShowItem);
    work->message = kTextActions + work->cursors[kSimAction];
    if (!SimDay_ReachesNextLevel())
        return;
    // Set before the command, so that endLevelUp later returns to the choice of actions and not to
    // an event.
    work->changes.levelUpAtStart = 1;
    SimDay_Cmd(kSimLevelUp);
}

void SimDay_SetButton(i32 restore, i32 button)
{
    // Leaves early when the button already is as asked. Past this test the flip can only go the
    // right way, and the clip is not restarted for nothing.
    if (SimDay_IsButtonOff(button) != (restore != 0))
        return;
    gProgress->sim.simButtonsOff ^= 1u << button;
    Clip_Goto(SimDay_GetPlayer(kSimBoard), nullptr, Clip_Number("mc_sim_botan%02d", button).text,
              restore ? "fl_off_start" : "fl_no_select");
}

void SimDay_ClipGoto(i32 player, i32 state, const char *label)
{
    constexpr i32 kAnswers = 4, kTrainings = 6;
    const i32 cursor = gSimDay->cursors[state];
    // The buttons share one numbering: actions from 00, answers from 04, trainings from 06. The
    // third training, cursor 2, is button 08, while menu plates count from 1.
    const i32 first = state == kSimTraining ? kTrainings : state == kSimQuestion ? kAnswers : 0;
    const ClipName name = state == kSimMenu ? Clip_Number("mc_menu_plate_%d", cursor + 1)
                                            : Clip_Number("mc_sim_botan%02d", first + cursor);
    Clip_Goto(SimDay_GetPlayer(player), nullptr, name.text, label);
}

i32 SimDay_GetBgm()
{
    constexpr i32 kFirstTrack = 2070;
    // One entry for each block: with ten days in a block, day 25 falls in block 2 and plays track
    // 2072. The day must stay within eight blocks.
    constexpr i32 gSimBgm[] = {4, 1, 2, 0, 6, 4, 8, 0};
    return kFirstTrack + gSimBgm[gProgress->sim.simDay / kSimBlock];
}

void SimDay_PlayBgm()
{
    Bgm_Play(SimDay_GetBgm());
}

void SimDay_SetScenePicture(i32 scene)
{
    const bool battle = scene == kSimBattleScene;
    gSimDay->textures[kSimBoard][kSceneBitmap] =
        battle ? pictureOf(kBattleDay.entry, kBattleDay.record) : pictureOf(kSceneSet, scene);
}

void SimDay_SetVisitorPicture(i32 visitor)
{
    gSimDay->textures[kSimBoard][kVisitorBitmap] = pictureOf(kVisitorSet, visitor);
}

void SimDay_PassWait(i32 days)
{
    i32 &wait = gProgress->sim.simRecoverWait;
    // A leap may pass more days than are left: a wait of 3 after 5 days is 0.
    wait = std::max(wait - days, 0);
}
