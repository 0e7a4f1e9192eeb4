// Whole modes on a disc that was drawn at random, with presses of any kind: discs_test.cpp starts them. Their battles
// end at once, and what those would tell is drawn, too. Some are fought to their end after all.
#include "battle/load.h"
#include "battle/member.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "console/pads.h"
#include "core/host_state.h"
#include "core/pace.h"
#include "main/progress.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "modes/modes.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "modes/sim/battle.h"
#include "modes/sim/day.h"
#include "modes/story/story.h"
#include "modes/tournament/bracket/bracket.h"
#include "modes/ultimate/battle.h"
#include "modes/ultimate/courses/select.h"
#include "modes/ultimate/ladder/ladder.h"
#include "modes/ultimate/missions/select.h"
#include "modes/ultimate/survival/select.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/random.h"
#include "tests/battle/played_fight.h"
#include "tests/disc/draw.h"
#include "tests/modes/ultimate/played_modes.h"
#include "tests/random/watch.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <span>

namespace {

constexpr i32 kStages = 35, kChapters = 48;

// The tape of presses and the draws of both fixtures start from this seed, so one value of the
// variable gives the same run again. Without the variable the seed is 1.
u32 drawnSeed()
{
    const char *seed = std::getenv("KLX_RANDOM_SEED");
    return seed ? static_cast<u32>(std::strtoul(seed, nullptr, 10)) : 1;
}

// Mostly somebody who wants to get on, at times one who looks around or goes back.
PadTape drawPresses()
{
    constexpr PadButton kOthers[] = {kPadUp,    kPadUp,       kPadDown,   kPadDown, kPadLeft,
                                     kPadRight, kPadTriangle, kPadSquare, kPadStart};
    constexpr i32 kMoods = 2400, kPresses = 25, kLongestWait = 20;
    Draw draw(drawnSeed());
    PadTape pads;
    for (i32 mood = 0; mood < kMoods; mood++) {
        // Holds for the 25 presses of one mood: with 20 drawn, about one press in five comes from
        // kOthers and the rest are the favourite. With 0 the favourite is pressed throughout.
        const u32 wanders = draw.below(80);
        const PadButton favourite = draw.chance(90) ? kPadCross : kPadTriangle;
        for (i32 i = 0; i < kPresses; i++)
            pads.press(draw.chance(wanders) ? draw.any(kOthers) : favourite).wait(draw.between(1, kLongestWait));
    }
    return pads;
}

// Gives modes without a battle the signature that Mode::run needs. The 0 makes RandomModes::play
// report that no battle follows, so neither checkBattle nor drawResult runs.
template <void run()>
i32 runWithoutBattle()
{
    run();
    return 0;
}

// A mode and the steps of gProgress, both ends included, at which its run may be called again.
// Once the step lies outside of them, OfPrizes draws another mode.
struct Mode {
    i32 first, last;
    i32 (*run)();
};
// Has a name, like kOptions, because play compares its run pointer to choose which checks apply.
constexpr Mode kCustomise = {48, 50, runWithoutBattle<EvoMode_Main>};
constexpr Mode kOptions = {kStepOptions, kStepOptions, runWithoutBattle<OptMode_Main>}; // also loads an older save
// An entry that stands here more than once is drawn more often: Ub_Main has 3 of the 14.
constexpr Mode kModes[] = {
    {13, 30, Ub_Main},
    {13, 30, Ub_Main},
    {13, 30, Ub_Main},
    {kStepTourMenu, kStepTourBracket, Tour_Main},
    {kStepTourMenu, kStepTourBracket, Tour_Main},
    {kStepStory, 10, Hist_Main},
    {kStepStory, 10, Hist_Main},
    kCustomise,
    {70, 70, runWithoutBattle<Qorin_Main>},
    {kStepDuelMenu, kStepDuelLast, Duel_Main},
    {kStepTraining, kStepTrainingSelect, TrainMode_Main},
    {kStepDataCenter, kStepReplays, Dc_Main},
    {kStepReference, kStepReference, runWithoutBattle<CharRefMode_Main>},
    kOptions,
};

// Where the ultimate modes can begin, and what their menus have written then.
struct UltimateStart {
    // begin copies these to step, subMenu and subMenuPosition of gProgress before Ub_Main runs.
    i32 step, entry, choice;
};
constexpr UltimateStart kUltimateStarts[] = {
    {13, kUbEntrySim, 0}, {14, kUbEntryMissions, 0},   {17, kUbEntrySurvival, 0},
    {20, kUbEntrySim, 0}, {24, kUbEntryDiscFusion, 0}, {28, kUbEntryDiscFusion, 1},
    {22, kUbEntrySim, 0}, {22, kUbEntrySim, 0},        {26, kUbEntryDiscFusion, 0},
};

void checkMembers(std::span<const BattleSetupMember> members)
{
    for (const BattleSetupMember &member : members)
        EXPECT_TRUE(ChrTbl_IsOnDisc(member.character, member.costume, member.alternateForm)) << member.character;
}

// Looks at what a mode has set up when its run reports a battle. It has to come before drawResult,
// which moves the progress on. A side without members is a fault, while an empty pool passes.
void checkBattle()
{
    const BattleSetup &setup = *Battle_GetSetup();
    if (setup.storyScript)
        return; // which brings its fighters
    EXPECT_TRUE(File_IsOnDisc(BtlLoad_GetStageFile(setup.stage))) << "stage " << setup.stage;
    for (const BattleSide &side : setup.sides) {
        EXPECT_GT(side.memberCount, 0);
        checkMembers({side.members, static_cast<size_t>(side.memberCount)});
    }
    const BattlePool &pool = *Battle_GetPool();
    checkMembers({pool.members, static_cast<size_t>(pool.count)});
}

// What the player has, and what he gave for it.
i64 sumUpWorth()
{
    // Only items whose lowest bit is set count, at their full price. Buying one for 500 takes 500
    // from the money and adds 500 here, so the sum stays the same; play relies on that for
    // kCustomise.
    i64 worth = gSaveData->money;
    for (i32 item = 0; item < SaveData::kItems; item++)
        worth += gSaveData->itemFlags[item] & 1 ? ItemTbl_Get()[item].price : 0;
    for (const CharacterRecord &record : gSaveData->charRecords)
        worth += record.experience;
    return worth;
}

// For the chapter that was just won, if any.
i32 countChapterPoints()
{
    constexpr i32 kDoublingItem = 136;
    if (gProgress->step != kStepChapterResult || !(BattleResult_GetFlags() & BattleResult::kSide0Won))
        return 0;
    // The shift doubles the points for those who have the item: 1000 << 1 is 2000, and 1000 << 0
    // stays 1000.
    return gProgress->rewards.points[gProgress->story.difficulty] << Save_HasItem(kDoublingItem);
}

// Compares a copy from before a mode's run with the save after it. Gains are fine; only what was
// there and is gone fails.
void checkNothingIsLost(const SaveData &before)
{
    const SaveData &now = *gSaveData;
    for (i32 item = 0; item < SaveData::kItems; item++)
        EXPECT_LE(before.itemFlags[item] & 1, now.itemFlags[item] & 1) << "item " << item;
    // Leaves the bits that were set before and no longer are: 0b110 before and 0b011 now give
    // 0b100, one fighter lost.
    for (size_t i = 0; i < std::size(now.charUnlock); i++)
        EXPECT_EQ(before.charUnlock[i] & ~now.charUnlock[i], 0u) << "fighters";
    EXPECT_EQ(before.stageUnlock & ~now.stageUnlock, 0u) << "stages";
}

// Goes through modes one after another on a drawn save. The constructor fills the save; then, for
// each visit, begin sets the step where a new mode starts, play runs it and checks the save, and
// drawResult stands in for a battle that the mode asked for. Save and progress carry over from
// visit to visit.
class RandomModes : public PlayedModes {
protected:
    // The tape has a Draw of its own, so the presses stay the same however often draw_ is asked.
    RandomModes() : PlayedModes(drawPresses())
    {
        Rand_Seed(drawnSeed());
        if (draw_.chance(50))
            Save_UnlockAll(gSaveData);
        // Comes after Save_UnlockAll and replaces every item's flags, so even an unlocked save has
        // only some of the items.
        for (u8 &item : gSaveData->itemFlags)
            item = draw_.chance(30);
        gSaveData->money = draw_.chance(30) ? kMostMoney : draw_.between(0, kMostMoney);
        drawEquipment();
        drawVictories();
    }

    // Slots hold 0 or a number from 1 to kItems, while itemFlags are counted from 0. Every
    // character's sets are filled, but about half of the stored characters stay as they were.
    void drawEquipment()
    {
        constexpr i32 kMostLevels = 6;
        const auto draw = [this](ItemSet *set) {
            for (u16 &item : set->items)
                item = static_cast<u16>(draw_.chance(50) ? 0 : draw_.between(1, SaveData::kItems));
        };
        for (CharacterRecord &record : gSaveData->charRecords) {
            for (ItemSet &set : record.equipment)
                draw(&set);
        }
        for (StoredCharacter &stored : gSaveData->storedChars) {
            if (draw_.chance(50))
                continue;
            stored.character = draw_.between(0, GridCell::kRandom - 1);
            stored.levels = static_cast<u16>(draw_.between(0, kMostLevels));
            draw(&stored.items);
        }
    }

    // Often the next one is worth a prize.
    void drawVictories()
    {
        constexpr i32 kWon[] = {0, 29, 49, 99};
        gSaveData->missionOpen = draw_.between(1, kMissionPages);
        gSaveData->ubRank = draw_.chance(30) ? 1 : draw_.between(0, 99);
        // The victories are the last missions: with 29 drawn, these 29 are cleared and the next
        // one won is the 30th. With 0, firstWon equals kMissions, no mission is cleared, and
        // courses and sagas are left alone, too.
        const i32 firstWon = kMissions - draw_.any(kWon);
        for (i32 mission = 0; mission < kMissions; mission++)
            gSaveData->missions[mission].cleared = mission >= firstWon;
        if (firstWon == kMissions)
            return;
        // Course 0 is left out and keeps its record.
        for (i32 course = 1; course < UbzSelWork::kCourses; course++)
            gSaveData->courses[course].cleared = 1;
        // Clears every unlocked episode but the one in the lowest bit: 0b0111 unlocked gives
        // 0b0110 cleared, so one is still to be won.
        for (SagaRecord &saga : gSaveData->sagas)
            saga.episodes[kCleared] = saga.episodes[kUnlocked] & ~1u;
    }

    // After one of the Sim's battles, or before the first.
    void drawSim()
    {
        constexpr i32 kBlocks = 7, kMostScore = 65535;
        SimProgress &sim = gProgress->sim;
        sim = {};
        // A multiple of kSimBlock, thus the first day of one of the seven blocks.
        sim.simDay = kSimBlock * draw_.between(0, kBlocks - 1);
        sim.simLevel = draw_.between(0, kSimLastLevel);
        sim.simHealth = draw_.between(1, 100);
        sim.simScore = draw_.between(0, kMostScore);
        std::ranges::fill(sim.simItems, SimDayWork::kNone);
    }

    void begin(const Mode &mode)
    {
        // Whoever leaves a tournament's battle for the main menu gives up.
        gProgress->flags &= ~(ProgressRecord::kTournamentRuns | ProgressRecord::kTournamentTalked);
        gProgress->step = mode.first;
        if (mode.run != Ub_Main)
            return;
        // Ub_Main covers many menus, so the first step from kModes gives way to a drawn start
        // whose entry and choice belong together. The Sim's progress is drawn for each of them,
        // since several starts lead into it.
        const UltimateStart &start = draw_.any(kUltimateStarts);
        gProgress->step = start.step;
        gProgress->subMenu = start.entry;
        gProgress->subMenuPosition = start.choice;
        drawSim();
    }

    // Until the next battle, or until the player has left the mode.
    bool play(const Mode &mode)
    {
        // These three must be taken before run, which changes the save and also the step that
        // countChapterPoints looks at.
        const i64 worth = sumUpWorth();
        // Money stops at the limit: 9999000 and a reward of 5000 must come out as 9999999.
        const i32 money = std::min(gSaveData->money + countChapterPoints(), kMostMoney);
        const SaveData before = *gSaveData;
        const bool fights = mode.run();
        EXPECT_TRUE(0 <= gSaveData->money && gSaveData->money <= kMostMoney) << gSaveData->money;
        // Repairs a copy and compares it with the original. If Save_Repair changes a single byte,
        // the mode has left something in the save that would not survive loading.
        SaveData loaded = *gSaveData;
        Save_Repair(&loaded);
        EXPECT_EQ(std::memcmp(&loaded, gSaveData, sizeof loaded), 0) << "a save would lose something";
        // An older save may hold less than the present one, so a loss proves nothing there.
        if (mode.run != kOptions.run)
            checkNothingIsLost(before);
        if (mode.run == kCustomise.run) {
            EXPECT_EQ(sumUpWorth(), worth);
        }
        // A story may add the points of the chapter just won, and no other sum; without a victory
        // the money must stay as it was.
        if (mode.run == Hist_Main) {
            EXPECT_EQ(gSaveData->money, money);
        }
        return fights;
    }

    // In each list about half of the entries are -1, for no reward; the others are indices from 0
    // to count - 1. Points are drawn for each of the three difficulties.
    void drawRewards()
    {
        StoryRewards &rewards = gProgress->rewards;
        const auto draw = [this](i32(&list)[3], i32 count) {
            for (i32 &number : list)
                number = draw_.chance(50) ? -1 : draw_.between(0, count - 1);
        };
        for (i32 &points : rewards.points)
            points = draw_.between(0, 9999);
        draw(rewards.items, SaveData::kItems);
        draw(rewards.characters, GridCell::kRandom);
        draw(rewards.stages, kStages);
        draw(rewards.chapters, kChapters);
    }

    // Takes the place of the battle that was prepared. Side 0 wins with a chance of luck_ percent;
    // otherwise it is a defeat or a draw. Progress_ApplyResult comes last, because it has to find
    // both the result and the rewards complete.
    void drawResult()
    {
        constexpr u32 kDefeats[] = {BattleResult::kSide1Won, BattleResult::kDraw};
        constexpr u32 kToMainMenu = 0x08;
        BattleResult *result = BattleResult_GetPtr();
        endBattle(draw_.chance(luck_) ? BattleResult::kSide0Won : draw_.any(kDefeats), Real(draw_.between(0.f, 100.f)));
        result->eventSummary = draw_.flags(draw_.bits());
        result->knockOuts = draw_.between(0, kSurvivalFoes);
        result->foundItem = draw_.chance(30) ? draw_.between(1, 7) : 0;
        result->bestComboHits[0] = draw_.between(0, 150);
        result->bestComboDamage[0] = draw_.between(0, 120000);
        if (draw_.chance(5)) {
            // Clears the outcome drawn above first, so that a battle that was broken off has no
            // winner.
            BattleResult_Clear();
            BattleResult_Set(BattleResult::kAborted, kToMainMenu);
            result->aborted = 1;
        }
        drawRewards();
        Progress_ApplyResult();
    }

    static constexpr i32 kMostMoney = 9999999;

    // Must stay above restlessness_ and luck_: members are initialised in the order of their
    // declaration, and those two already draw from it.
    Draw draw_{drawnSeed()};

    // Some see a mode through to its end, others look around; some hardly lose a battle.
    u32 restlessness_ = draw_.chance(50) ? 3 : 50, luck_ = draw_.chance(50) ? 95 : 60;
};

// Stays in a mode while the step lies within its range, and otherwise, or at a whim, begins
// another. The first failure ends the test, as later visits would build on a spoilt save.
TEST_F(RandomModes, DISABLED_OfPrizes)
{
    constexpr i32 kVisits = 20;
    const Mode *mode = nullptr;
    for (i32 visit = 0, free = 0; visit < kVisits && !HasFailure(); visit++) {
        if (!mode || gProgress->step < mode->first || mode->last < gProgress->step || draw_.chance(restlessness_)) {
            mode = &draw_.any(kModes);
            begin(*mode);
        }
        const testing::ScopedTrace trace(__FILE__, __LINE__, "from step " + std::to_string(gProgress->step));
        if (play(*mode)) {
            checkBattle();
            drawResult();
        }
        // The free heap must be the same after every visit, whatever mode it was, so memory that a
        // mode keeps shows at once. The first visit has nothing to compare with.
        if (visit > 0) {
            EXPECT_EQ(Heap_GetFreeSize(), free);
        }
        free = Heap_GetFreeSize();
    }
}

// The battles that modes prepare.
class RandomFoes : public PlayedFight {
protected:
    // Has to run before a battle is prepared: prepareMatch, for one, takes its entrant's fighter
    // from the first pick.
    void drawTeam()
    {
        for (TeamPick &pick : gProgress->teams[0]) {
            pick = {};
            pick.fighter = draw_.chance(50) ? kSailor : kCook;
            for (u16 &item : pick.items.items)
                item = static_cast<u16>(draw_.chance(50) ? 0 : draw_.between(1, SaveData::kItems));
        }
    }

    void prepareMission()
    {
        MisSel_Init(2);
        MisSel_Choose(draw_.between(0, kMissions - 1));
        MisSel_SetupBattle();
        MisSel_Term();
        // A mission with a script brings its own fighters; only the others get the drawn team.
        if (Battle_GetScript() < 0)
            Ub_SetupTeam();
    }

    void prepareSurvival()
    {
        SurvSel_Init(2);
        // Writes the cursor instead of pressing buttons. This works only between SurvSel_Init,
        // which makes the menu ready, and SurvSel_SetupBattle, which reads the choice.
        gSurvSel->menu.cursor = draw_.between(0, kSurvivalCourses - 1);
        SurvSel_SetupBattle();
        SurvSel_Term();
        Ub_SetupSolo();
    }

    void prepareCourse()
    {
        UbzSel_Init();
        gUbzSel->menu.cursor = draw_.between(0, UbzSelWork::kCourses - 1);
        UbzSel_SetupBattle();
        UbzSel_Term();
        Ub_SetupSolo();
    }

    void prepareMatch()
    {
        TournamentProgress &tournament = gProgress->tournament;
        // Wipes out the entrants of an earlier fight, so that entrant 0 is the only human.
        tournament = {};
        tournament.tournament = draw_.between(0, kTournaments - 1);
        tournament.difficulty = draw_.between(0, 2);
        tournament.humans = 1;
        tournament.entrants[0].flags = BracketEntrant::kHuman;
        tournament.entrants[0].fighter = gProgress->teams[0][0].fighter;
        Bracket_Init();
        // Set after Bracket_Init, so that a match of any round up to the champion's can be
        // prepared without playing those before it.
        gBracket->round = draw_.between(0, kChampionRound);
        Bracket_SetupBattle(gBracket);
        Bracket_Term();
    }

    void prepareRival()
    {
        constexpr i32 kMostPoints = 75;
        SimProgress &sim = gProgress->sim;
        sim = {};
        sim.simAttack = draw_.between(0, kMostPoints);
        sim.simDefence = draw_.between(0, kMostPoints);
        sim.simHealth = draw_.between(1, 100);
        SimDay_Init();
        // The last day of a block, unlike in drawSim: if a block had 10 days, a draw of 2 would
        // give 10 * 2 + 9 = 29.
        sim.simDay = kSimBlock * draw_.between(0, 6) + kSimBlock - 1;
        SimDay_SetupBattle();
        SimDay_Term();
    }

    // The archive stays loaded while the chosen menu is set up and is freed only after that menu's
    // Term.
    void prepare()
    {
        constexpr void (RandomFoes::*kPrepare[])() = {&RandomFoes::prepareMission, &RandomFoes::prepareSurvival,
                                                      &RandomFoes::prepareCourse, &RandomFoes::prepareMatch,
                                                      &RandomFoes::prepareRival};
        Screen_LoadArchive(kSlotUltimate, kUbArchive);
        drawTeam();
        (this->*draw_.any(kPrepare))();
        Screen_FreeArchive(kSlotUltimate);
    }

    void drawPad()
    {
        // Without start and select, which no draw can press here.
        constexpr u32 kButtons = 0xFFFF & ~u32{kPadStart | kPadSelect};
        // The pad from the frame before stays in about nine frames of ten, so buttons are held for
        // a while.
        if (draw_.chance(90))
            return;
        pad_ = Pad(draw_.flags(draw_.flags(kButtons)), draw_.between(-1.f, 1.f), draw_.between(-1.f, 1.f));
    }

    // Now and then somebody falls, until nobody is left on one side. Only stories have an end of their own.
    void fightToTheEnd()
    {
        constexpr i32 kFrames = 60000, kFramesOfStory = 3600, kLongestLife = 900;
        const bool isStory = Battle_GetScript() >= 0;
        constexpr u32 kFatal = kDamageUnscaled | kDamageNoComboScale | kDamageNotHalved;
        // Chance in percent that a fall hits side 0, drawn once for each fight. It stays below 20,
        // so mostly side 1 loses its fighters.
        const u32 weakness = draw_.below(20);
        FightCheck::forgetAll();
        for (i32 frame = 0, life = 0; frame < (isStory ? kFramesOfStory : kFrames) && !HasFatalFailure(); frame++) {
            drawPad();
            if (play(1, pad_))
                return;
            if (!BtlSeq_IsFighting())
                continue;
            // Frames that are played again after going back are not looked at, or the checks would
            // count them twice.
            if (!gPortResim)
                FightCheck::lookAtAll();
            // Only frames of real fighting count. Life starts at 0, so somebody falls in the first
            // of them; a life of 60 then lets 60 frames pass, and the next fall comes in the 61st.
            if (isStory || life-- > 0)
                continue;
            life = draw_.between(60, kLongestLife);
            BtlChar *loser = fighter(draw_.chance(weakness) ? 0 : 1);
            // Takes exactly the health that is left, and the flags keep scaling from making it
            // less.
            BtlMember_Damage(loser, BtlMember_GetActiveGauge(loser)->health, kFatal);
        }
        // Reached only when the frames have run out or a fatal failure stopped the loop, since a
        // fight that ends returns above. A story may run out of frames.
        EXPECT_TRUE(isStory || HasFatalFailure())
            << "it never ends; " << BattleResult_GetPtr()->knockOuts << " are beaten";
    }

    // They go back with the game.
    static Pad pad_;
    static Draw draw_;
};

// If draw_ didn't go back with the game, the frames played again would get other pads and other
// falls than the first time.
PORT_GAME_STATE PlayedFight::Pad RandomFoes::pad_;
PORT_GAME_STATE Draw RandomFoes::draw_(drawnSeed());

TEST_F(RandomFoes, DISABLED_OfPreparedBattles)
{
    constexpr i32 kFights = 2;
    for (i32 fight = 0; fight < kFights && !HasFailure(); fight++) {
        prepare();
        beginPrepared();
        fightToTheEnd();
        end();
    }
}

} // namespace
