/*
 * Builds the ladder screen, runs it and turns the player's choice into a battle. The state of one
 * visit is in gUbRank; the chosen place and its flags are in gProgress, as they must outlast the
 * battle. On the way in, readOutcome takes up a battle begun on the last visit. After that the
 * input moves the phases on, while UbRank_Update answers the signals of the animations. Places
 * count from 0 at the top, and the rule table has no row for the player.
 */
#include "modes/ultimate/ladder/ladder.h"

#include "battle/result.h"
#include "battle/work.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

Ref<UbRankWork> gUbRank;

namespace {

constexpr i32 kFile = 27;
constexpr i32 kChallengerRules = 37, kStages = 28, kTracks = 11;
constexpr i32 kStepsForChallenger = 5; // besides the one that every win brings

// Empty entries 13 and 15 to 19 are filled by drawRow with the names of the rows.
constexpr ScreenPicture kPictures[] = {
    {3, 0}, {3, 1},  {3, 18}, {3, 17}, {3, 22}, {3, 23}, {3, 24}, {3, 16}, {3, 7},  {},      {3, 14}, {3, 13}, {3, 11},
    {},     {3, 12}, {},      {},      {},      {},      {},      {3, 15}, {3, 9},  {3, 8},  {3, 25}, {3, 10}, {3, 2},
    {3, 3}, {3, 4},  {3, 5},  {3, 6},  {3, 19}, {5, 0},  {5, 1},  {5, 3},  {3, 27}, {3, 28}, {3, 29},
};
constexpr ScreenPicture kVersusPictures[] = {{}, {3, 11}, {3, 12}, {}, {3, 21}, {3, 20}};
constexpr ScreenPicture kStartPictures[] = {{17, 0}, {17, 1}, {17, 2}, {17, 3}, {17, 4}, {17, 5}, {17, 6},
                                            {17, 7}, {17, 8}, {17, 9}, {},      {},      {17, 10}};
constexpr i32 kPlayerFace = 11, kFoeFace = 10; // in the start's bitmaps
constexpr ScreenPicture kPlayerName = {3, 26};

constexpr UbTalkStep kLines[] = {{1, 74, 0}, {2, 75, 0}, {3, 76, 0}, {4, 80, 0}, {5, 81, 0}, {6, 53, 0}, {}};

template <size_t count>
void play(FlashPlayer *player, i32 animation, const ScreenPicture (&pictures)[count], FlashTextures textures)
{
    const u8 *sprites = gUbRank->screen.sprites;
    Screen_BindPictures(sprites, pictures, count, textures.data());
    Flash_Create(player, Archive_GetEntry(sprites, animation), textures);
}

void readTables(const u8 *sprites)
{
    UbRankWork *work = gUbRank;
    work->names = Archive_GetEntry(sprites, 6);
    work->rules = Archive_GetEntry<const UbRankRule>(sprites, 8);
    work->challengerRules = Archive_GetEntry<const UbRankRule>(sprites, 9);
    work->fighters = Archive_GetEntry<const UbFoeRow>(sprites, 10);
    work->challengers = Archive_GetEntry<const UbFoeRow>(sprites, 11);
    work->stages = Archive_GetEntry<const i32>(sprites, 12);
    work->tracks = Archive_GetEntry<const i32>(sprites, 13);
    work->screen.lipTable = Archive_GetEntry(sprites, 18);
    for (TextBox &row : work->rows)
        TextBox_Init(&row, Archive_GetEntry<const TextTable>(sprites, 14), 0);
}

// Returns the place that stands in the middle.
i32 readOutcome()
{
    UbRankWork *work = gUbRank;
    u32 &flags = gProgress->ub.flags;
    const i32 place = gSaveData->ubRank;
    if (!(flags & kLadderPending))
        return place;
    flags &= ~kLadderPending;
    work->won = BattleResult_GetFlags() == BattleResult::kSide0Won;
    // A battle for a lower place moves nobody, so kIsBack stays unset and the screen opens ready
    // for a choice.
    if (!(flags & kLadderUpwards))
        return place;
    work->screen.flags |= UbRankWork::kIsBack;
    // The record is new, so the foe is looked up again. Even after a challenger it is the holder
    // of the place, as it is he who changes places with the player.
    UbRank_SetFoe(UbRank_PlaceToRule(gProgress->ub.place), 0);
    if (!work->won)
        return place;
    if (flags & kLadderChallenger)
        work->stepsUp = kStepsForChallenger;
    // Centres the list on the place to be won; the save keeps the old one until moveUp lowers it.
    return std::max(place - 1, 0);
}

} // namespace

i32 UbRank_Run()
{
    const auto update = [] {
        UbRank_UpdateFaceLoad();
        UbRank_Update();
    };
    UbRank_Init();
    const i32 result = UbScreen_Run(&gUbRank->screen, {update, UbRank_UpdateVoice, UbRank_Draw, UbRank_Input});
    // The setup reads the rule and the foe from gUbRank, so it must run before UbRank_Term. After
    // a cancel the result is 0 and no battle is set up.
    if (result)
        UbRank_SetupBattle();
    UbRank_Term();
    return result;
}

void UbRank_Init()
{
    gUbRank = Heap_New<UbRankWork>();
    UbRankWork *work = gUbRank;
    UbScreen_InitFromFile(&work->screen, kFile);
    const u8 *sprites = work->screen.sprites;
    // Must come before readOutcome, whose UbRank_SetFoe reads these tables.
    readTables(sprites);
    Screen_BindPictures(sprites, kPictures, std::size(kPictures), work->textures);
    Screen_BindPictures(sprites, &kPlayerName, 1, &work->playerName);
    UbScreen_Play(&work->screen, 1, 4, work->textures);
    play(&work->versus, 15, kVersusPictures, work->versusTextures);
    Flash_Play(&work->versus, 1);
    play(&work->start, 16, kStartPictures, work->startTextures);
    UbPortraits_Init(&work->portraits);
    IconWin_Init(Archive_GetEntry(sprites, 7), Archive_BindTextures(sprites, 2));
    IconWin_Open();
    // Two rows above the middle place, but within the ladder: place 50 gives top 48; place 99
    // gives 97, which is held to 95 so that the five rows end at 99.
    work->top = std::clamp(readOutcome() - 2, 0, UbRankWork::kLastTop);
}

void UbRank_Term()
{
    UbPortraits_Term(&gUbRank->portraits);
    IconWin_Term();
    Flash_Destroy(&gUbRank->versus);
    Flash_Destroy(&gUbRank->start);
    UbScreen_Term(&gUbRank->screen);
    Heap_Free(gUbRank);
    gUbRank = nullptr;
}

void UbRank_Update()
{
    constexpr i32 kClash = 58;
    enum Trigger : u32 { kPlayed = 1 << 0, kScrolled = 1 << 1 };
    UbRankWork *work = gUbRank;
    const u32 main = work->screen.player.triggers;
    u32 &flags = work->screen.flags;
    // A challenger's entry takes two animations in turn: when the main one signals, the versus one
    // starts, and its own signal below sets kChallengerEntered, for which UbRank_Input waits.
    if (main & kPlayed && work->phase == kRankChallenger) {
        Flash_GotoLabel(&work->versus, "fl_intrude_in", 1);
        flags |= UbRankWork::kChallengerEnters;
    }
    // The list has scrolled by one place, so the next exchange plays; its end sets kVersusDone and
    // brings moveUp round again.
    if (main & kScrolled && work->phase == kRankMovingUp) {
        Flash_GotoLabel(&work->versus, "fl_win_player", 1);
        work->phase = kRankOutcome;
    }
    if (work->versus.triggers & kPlayed) {
        if (work->phase == kRankChallenger)
            flags = (flags | UbRankWork::kChallengerEntered) & ~UbRankWork::kChallengerEnters;
        else if (work->phase == kRankVersus || work->phase == kRankOutcome)
            flags |= UbRankWork::kVersusDone;
    }
    if (work->versus.sounds & 1)
        Screen_PlayEffect(kClash);
    UbScreen_Update(&work->screen);
    Flash_Advance(&work->versus);
    Flash_Advance(&work->start);
}

void UbRank_UpdateVoice()
{
    UbTalk_Update(&gUbRank->screen.talk, kLines, gUbRank->screen.lipTable);
}

void UbRank_UpdateFaceLoad()
{
    UbPortraits_Update(&gUbRank->portraits, &gUbRank->startTextures[kPlayerFace], &gUbRank->startTextures[kFoeFace]);
}

void UbRank_SetupBattle()
{
    const UbFoeRow &foe = *gUbRank->foe;
    const TeamPick &pick = gProgress->teams[0][0];
    const ItemSet items = UbFoe_GetItems(foe);
    // A copy, as the drawn stage and music are written into it and the table must keep kAny.
    UbRuleRow rule = gUbRank->rule->rule;
    if (rule.stage == kAny)
        rule.stage = gUbRank->stages[Rand_Range(kStages)];
    if (rule.music == kAny)
        rule.music = gUbRank->tracks[Rand_Range(kTracks)];

    Battle_ClearWork();
    UbRuleRow_Apply(rule, kModeRanking, 1);
    BattleSetup_SetSide(0, BattleSide::kHuman, 0, 1, 1, 0, 0, nullptr);
    BattleSetup_SetSide(1, BattleSide::kCpu, 1, 1, rule.foesChange != 0, 0, 0, nullptr);
    BattleSetup_SetMember(0, 0, pick.fighter, pick.costume, 0, 0, 100.0_r, &pick.items);
    BattleSetup_SetMember(1, 0, foe.character, foe.costume, 0, foe.cpuLevel, 100.0_r, &items);
    BattleSetup_Finish();
}

// Places below the player are shifted by one: with ubRank 50, place 49 is rule 49 and place 51 is
// rule 50. When the player moves up to 49, rule 49 falls to place 50, so the two change places
// without a table being written. The player's own place would give the fighter below him, so
// UbRank_GetCharacter tests for it first.
i32 UbRank_PlaceToRule(i32 place)
{
    return gSaveData->ubRank < place ? place - 1 : place;
}

i32 UbRank_SetFoe(i32 rule, i32 challenger)
{
    UbRankWork *work = gUbRank;
    work->rule = (challenger ? work->challengerRules : work->rules).get() + rule;
    work->foe = &UbFoe_Get(challenger ? work->challengers : work->fighters, work->rule->foe);
    return challenger;
}

i32 UbRank_PickFoe(i32 place)
{
    constexpr i32 kFirstPlace = 10; // where challengers cut in
    constexpr u32 kDraws = 65535, kChance = 6554;
    // 6554 of 65535 is about one in ten. The draw comes before the test of the place, so each call
    // uses up a random number.
    const bool isDrawn = Rand_Range(kDraws) < kChance;
    if (isDrawn && place >= kFirstPlace && place <= gSaveData->ubRank) {
        // readOutcome gives five more steps for this flag after a win; the clearing below keeps an
        // old one from counting for a plain battle.
        gProgress->ub.flags |= kLadderChallenger;
        return UbRank_SetFoe(static_cast<i32>(Rand_Range(kChallengerRules)), 1);
    }
    gProgress->ub.flags &= ~kLadderChallenger;
    return UbRank_SetFoe(UbRank_PlaceToRule(place), 0);
}

i32 UbRank_ScrollUp()
{
    UbRankWork *work = gUbRank;
    if (work->top == 0)
        return 0;
    work->top--;
    // The place that slides out below: from top 8 the new top is 7 and this is 12.
    work->scrollPlace = work->top + UbRankWork::kRows;
    Flash_GotoLabel(&work->screen.player, "fl_ranking_down", 1);
    Screen_PlaySound(kScreenMove);
    return 1;
}

i32 UbRank_GetCharacter(i32 place)
{
    if (place == gSaveData->ubRank)
        return gProgress->teams[0][0].fighter;
    return UbFoe_Get(gUbRank->fighters, gUbRank->rules[UbRank_PlaceToRule(place)].foe).character;
}
