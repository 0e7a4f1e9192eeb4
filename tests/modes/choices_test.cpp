// Everything that lists offer is in the data, also in the sample data: a battle that misses a file ends the program.
#include "battle/load.h"
#include "battle/work.h"
#include "main/progress.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/select/fighter_select.h"
#include "menus/title/title.h"
#include "modes/reference/parts.h"
#include "modes/reference/reference.h"
#include "modes/save/save_data.h"
#include "modes/training/parts.h"
#include "modes/ultimate/courses/select.h"
#include "modes/ultimate/ladder/ladder.h"
#include "modes/ultimate/missions/select.h"
#include "modes/ultimate/survival/select.h"
#include "sound/stream.h"
#include "sys/files/file.h"
#include "tests/menus/clips_fixture.h"

#include <span>

namespace {

class Choices : public WithClips {
protected:
    // Locked entries would not be offered and so would escape the checks.
    Choices() { Save_UnlockAll(gSaveData); }

    // Takes a span of the members in use, so that the unused rest of a fixed array is not looked
    // up.
    static void checkMembers(std::span<const BattleSetupMember> members)
    {
        for (const BattleSetupMember &member : members)
            EXPECT_TRUE(ChrTbl_IsOnDisc(member.character, member.costume, member.alternateForm)) << member.character;
    }

    // Reads the setup and the pool that the modes share, so it has to follow directly on the call
    // that fills them. The list's name and the entry go into each failure message, such as
    // "survival 3".
    static void checkBattle(const char *list, i32 entry)
    {
        const testing::ScopedTrace trace(__FILE__, __LINE__, list + (" " + std::to_string(entry)));
        const BattleSetup &setup = *Battle_GetSetup();
        EXPECT_TRUE(File_IsOnDisc(BtlLoad_GetStageFile(setup.stage))) << "stage " << setup.stage;
        EXPECT_TRUE(File_IsOnDisc(Bgm_GetFile(setup.music))) << "music " << setup.music;
        for (const BattleSide &side : setup.sides)
            checkMembers({side.members, static_cast<size_t>(side.memberCount)});
        // Fighters can also wait in the pool without being in a side, and their files are needed
        // as well.
        const BattlePool &pool = *Battle_GetPool();
        checkMembers({pool.members, static_cast<size_t>(pool.count)});
    }
};

TEST_F(Choices, OfTheUltimateModesCanBeFought)
{
    Screen_LoadArchive(kSlotUltimate, kUbArchive);
    MisSel_Init(2);
    for (i32 mission = 0; mission < kMissions; mission++) {
        MisSel_Choose(mission);
        MisSel_SetupBattle();
        checkBattle("mission", mission);
    }
    MisSel_Term();

    SurvSel_Init(2);
    // Counts in the menu's own cursor, because SurvSel_SetupBattle takes no argument and has to
    // find the choice there. The courses below are walked in the same way.
    for (i32 &course = gSurvSel->menu.cursor; course < kSurvivalCourses; course++) {
        SurvSel_SetupBattle();
        checkBattle("survival", course);
    }
    SurvSel_Term();

    UbzSel_Init();
    for (i32 &course = gUbzSel->menu.cursor; course < UbzSelWork::kCourses; course++) {
        UbzSel_SetupBattle();
        checkBattle("course", course);
    }
    UbzSel_Term();

    UbRank_Init();
    for (i32 rule = 0; rule < 99; rule++) {
        // The foe is named by a rule and a second number, which stays 0 throughout; just the 99
        // rules are tried.
        UbRank_SetFoe(rule, 0);
        UbRank_SetupBattle();
        checkBattle("ladder", rule);
    }
    UbRank_Term();
}

TEST_F(Choices, OfLessonsAndDemonstrationsCanBeFought)
{
    constexpr i32 kSlot = 6, kArchive = 13, kDemos = 50;
    Screen_LoadArchive(kSlot, kArchive);
    Train_Init(1);
    for (i32 &number = gTrain->classCursor = 0; number < kTrainClasses; number++) {
        // The assignment sets the row back to 0 for each class and binds the reference to that
        // field, so raising row moves the screen's choice. The number of rows differs from class
        // to class.
        for (i32 &row = gTrain->chosenRow = 0; row < gTrain->rowCounts[number]; row++) {
            Train_Leave(kTrainBattle);
            // Class and row share one number in the message: row 5 of class 2 is "lesson 205".
            checkBattle("lesson", 100 * number + row);
        }
    }
    Train_Term();
    // The number serves the message alone; Demo_SetupBattle is not told which demonstration is
    // meant.
    for (i32 demo = 0; demo < kDemos; demo++) {
        Demo_SetupBattle();
        checkBattle("demonstration", demo);
    }
}

TEST_F(Choices, OfTheSelectAndTheReferenceAreThere)
{
    constexpr i32 kSelectSlot = 5, kSelectArchive = 0, kReferenceSlot = 9, kReferenceArchive = 15, kFirstMotion = 3900;
    Screen_LoadArchive(kSelectSlot, kSelectArchive);
    gProgress->step = kStepDuelSelect;
    CharSel_Init(2);
    const FighterPicker &picker = gCharSel->sides[0];
    for (const GridCell &cell : std::span(picker.cells, static_cast<size_t>(picker.cellCount))) {
        // Numbers from kRandom upwards are no fighters and have no files, so they pass without a
        // lookup.
        EXPECT_TRUE(cell.id >= GridCell::kRandom || ChrTbl_IsOnDisc(cell.id, 0, 0)) << cell.id;
        for (const i32 form : std::span(cell.forms, static_cast<size_t>(cell.formCount)))
            EXPECT_TRUE(ChrTbl_IsOnDisc(form, 0, 0)) << form;
    }
    const StagePicker &stages = gCharSel->stage;
    for (const i32 stage : std::span(stages.stages.get(), static_cast<size_t>(stages.stageCount)))
        EXPECT_TRUE(stage >= kRandomStage || File_IsOnDisc(BtlLoad_GetStageFile(stage))) << stage;
    // Stops one short of the count: the last entry is not looked up as a file.
    for (i32 i = 0; i < stages.musicCount - 1; i++)
        EXPECT_TRUE(File_IsOnDisc(Bgm_GetFile(stages.music[i]))) << stages.music[i];
    CharSel_Term();

    Screen_LoadArchive(kReferenceSlot, kReferenceArchive);
    CharRef_Init(1);
    // An empty list would let the loop below pass without checking a single character.
    EXPECT_GT(gCharRef->count, 0);
    for (i32 i = 0; i < gCharRef->count; i++) {
        const i32 character = CharRef_GetEntry(i).character;
        // Motion files are numbered by character: character 12 has file 3912.
        EXPECT_TRUE(ChrTbl_IsOnDisc(character, 0, 0) && File_IsOnDisc(kFirstMotion + character)) << character;
    }
}

} // namespace
