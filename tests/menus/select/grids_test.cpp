/*
 * Checks how the select screens build their grids of fighters, stages and songs, and how cursors
 * move over them. The fixture points gProgress and gSaveData at records of its own, because the
 * current step and the unlocks decide what a grid shows. Closed places keep their cell but get a
 * special id, and the cursor tests work on small grids written with such ids. Most tests therefore
 * set the step first and then compare whole rows of ids.
 */
#include "menus/select/grids.h"

#include "core/files/content.h"
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "sys/random.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace {

constexpr i32 kLocked = GridCell::kLocked;
constexpr i32 kEmpty = GridCell::kEmpty;

class SelectGrids : public testing::Test {
protected:
    SelectGrids()
    {
        gProgress = &mProgress;
        gSaveData = &mSave;
        // Zero would be fighter 0, so free slots have to be marked.
        for (StoredCharacter &stored : mSave.storedChars)
            stored.character = StoredCharacter::kEmpty;
        // One bit for each fighter, counted from bit 0.
        for (i32 character : {0, 1, 3, 5, 7, 8})
            mSave.charUnlock[0] |= u64{1} << character;
    }

    void build(const std::vector<GridCell> &cells) { ChrGrid_Build(&mCount, mCells, cells, &mCustomCount, mCustom); }

    std::vector<i32> ids() const
    {
        std::vector<i32> ids;
        std::transform(mCells, mCells + mCount, std::back_inserter(ids), [](const GridCell &c) { return c.id; });
        return ids;
    }

    // Static, because the two globals still point here after a test's fixture is gone. The
    // contents also last from one test to the next, so a test must set the fields it depends on.
    inline static ProgressRecord mProgress;
    inline static SaveData mSave;
    GridCell mCells[GridCell::kRoom];
    GridCell mCustom[GridCell::kCustomCells];
    i32 mCount = 0;
    // Starts with an impossible count, so that a zero must really have been written.
    i32 mCustomCount = -1;
};

// Fighters 2 and 4 are locked; 170 needs no unlocking. The first cell is damaged.
const std::vector<GridCell> kGrid = {{0, -1, {}}, {2, 0, {}},   {170, 0, {}}, {3, 3, {3, 4, 5}}, {2, 2, {2, 7}},
                                     {4, 1, {4}}, {161, 0, {}}, {163, 0, {}}, {200, 0, {}},      {250, 0, {}}};

TEST_F(SelectGrids, AGridHoldsWhatItsModeAllowsAndThePlayerHas)
{
    // The custom fighters are counted only in the steps that also keep their cell, 163. Step 40
    // shows that the kind of duel matters as well: kind 1 has the random cell and kind 2 has not.
    const struct {
        i32 step, duelKind;
        i32 random, custom;
        i32 forms;
        i32 customs;
    } cases[] = {
        {39, 2, 161, 163, 2, 1},       {40, 1, 161, 163, 2, 1},       {40, 2, kEmpty, 163, 2, 1},
        {13, 0, kEmpty, kEmpty, 2, 0}, {21, 0, kEmpty, kEmpty, 0, 0}, {30, 0, kEmpty, kEmpty, 2, 0},
        {34, 0, 161, kEmpty, 2, 0},    {49, 0, kEmpty, kEmpty, 0, 0}, {51, 0, 161, 163, 2, 1},
    };
    // A stored fighter counts only if the grid has his cell, so the one with character 9 is left
    // out.
    mSave.storedChars[0].character = 9; // in no cell
    mSave.storedChars[2].character = 3;
    for (const auto &c : cases) {
        mProgress.step = c.step;
        mProgress.duelKind = c.duelKind;
        build(kGrid);
        // The cell with forms 2 and 7 becomes 7, since 2 is locked and one form alone needs no
        // choice. Ten cells are filled up to 14, two full rows of seven.
        EXPECT_EQ(ids(), (std::vector<i32>{0, kLocked, 170, 3, 7, kLocked, c.random, c.custom, 200, kLocked, kEmpty,
                                           kEmpty, kEmpty, kEmpty}))
            << c.step;
        EXPECT_EQ(mCells[3].formCount, c.forms) << c.step;
        EXPECT_EQ(mCells[4].formCount, 0) << c.step;
        EXPECT_EQ(mCustomCount, c.customs) << c.step;
    }
    EXPECT_EQ(mCells[0].formCount, 0);
    // Form 4 is locked and taken out, so 5 moves up to its place and two forms remain.
    EXPECT_EQ(mCells[3].forms[1], 5);
    EXPECT_EQ(mCustom[0].id, kLocked);
    // Custom cells keep the position of their save slot: slot 2 stays at index 2 although it is
    // the only one in use.
    EXPECT_EQ(mCustom[2].id, 3);
    EXPECT_EQ(mCustom[2].formCount, 2);
}

TEST_F(SelectGrids, AGridThatIsTooLongEndsWithItsLastFullRow)
{
    // 161 is 23 rows of seven; the cursors count on full rows.
    build(std::vector<GridCell>(170, {200, 0, {}}));
    EXPECT_EQ(mCount, 161);
}

TEST_F(SelectGrids, FighterCursorsSkipWhatIsClosed)
{
    using Move = void (*)(const GridCell *, i32 *, i32 *, i32);
    // These two take the row by value and no count of rows, so they are wrapped to fit the common
    // signature.
    const Move right = [](const GridCell *cells, i32 *column, i32 *row, i32) {
        ChrGrid_MoveRight(cells, column, *row);
    };
    const Move left = [](const GridCell *cells, i32 *column, i32 *row, i32) { ChrGrid_MoveLeft(cells, column, *row); };
    // 161, 163 and 165 can be entered like fighters, while 250 is an id without one and is skipped
    // like a locked cell.
    const i32 rows[4][7] = {
        {0, kLocked, 161, 163, 250, kEmpty, 5},
        {kEmpty, kEmpty, kEmpty, kEmpty, kEmpty, kEmpty, kEmpty},
        {kLocked, kLocked, 7, kLocked, kLocked, kLocked, kLocked},
        {kLocked, 8, kLocked, kLocked, 165, kLocked, kLocked},
    };
    GridCell cells[28] = {};
    for (i32 i = 0; i < 28; i++)
        cells[i].id = rows[i / 7][i % 7];

    // In a new row the search goes to the right and around. From column 2 it finds 165 in column
    // 4, although the 8 in column 1 is nearer.
    const struct {
        const char *what;
        Move move;
        i32 column, row, newColumn, newRow;
    } cases[] = {
        {"right over a locked cell", right, 0, 0, 2, 0},
        {"right over an id without a fighter", right, 3, 0, 6, 0},
        {"right around", right, 6, 0, 0, 0},
        {"left around", left, 0, 0, 6, 0},
        {"no other cell", right, 2, 2, 2, 2},
        {"down over an empty row", ChrGrid_MoveDown, 2, 0, 2, 2},
        {"down and to the right", ChrGrid_MoveDown, 2, 2, 4, 3},
        {"down and around to the right", ChrGrid_MoveDown, 6, 0, 2, 2},
        {"up around", ChrGrid_MoveUp, 0, 0, 1, 3},
        {"up", ChrGrid_MoveUp, 4, 3, 2, 2},
        {"repaired in its row", ChrGrid_FixCursor, 1, 0, 2, 0},
        {"repaired below", ChrGrid_FixCursor, 5, 1, 2, 2},
        {"a fighter needs no repair", ChrGrid_FixCursor, 4, 3, 4, 3},
    };
    for (const auto &c : cases) {
        i32 column = c.column;
        i32 row = c.row;
        c.move(cells, &column, &row, 4);
        EXPECT_EQ(std::pair(column, row), std::pair(c.newColumn, c.newRow)) << c.what;
    }

    for (Move move : {right, left, Move{ChrGrid_MoveDown}, Move{ChrGrid_MoveUp}, Move{ChrGrid_FixCursor}}) {
        i32 column = 3;
        i32 row = 0;
        // Starts at the second row and says that it is the only one. The search must end after one
        // round and leave the cursor where it was.
        move(cells + 7, &column, &row, 1); // nothing is open
        EXPECT_EQ(std::pair(column, row), std::pair(3, 0));
    }
}

TEST_F(SelectGrids, FormsAreSteppedAround)
{
    // The list may have holes: from 0 the next form is 2, and from there it goes around to 0.
    const i32 forms[GridCell::kMaxForms] = {3, kEmpty, 5, kEmpty, kEmpty, kEmpty, kEmpty};
    const i32 single[GridCell::kMaxForms] = {kEmpty, 3, kEmpty, kEmpty, kEmpty, kEmpty, kEmpty};
    i32 form = 0;
    ChrGrid_NextForm(forms, &form);
    EXPECT_EQ(form, 2);
    ChrGrid_NextForm(forms, &form);
    EXPECT_EQ(form, 0);
    ChrGrid_PrevForm(forms, &form);
    EXPECT_EQ(form, 2);
    form = 1;
    ChrGrid_PrevForm(single, &form);
    EXPECT_EQ(form, 1);
}

TEST_F(SelectGrids, StageCursorsReachTheMusicBesideTheGrid)
{
    // Makes 99 a stage that can be chosen. 100 wasn't added, so the cursor passes over it.
    gPortExtraStageCount = 1;
    gPortExtraStages[0] = 99;
    // Three rows of six. Column 6 is the music beside them, reached from both ends of a row. The
    // second row has no open stage, so the cursor stays at the music there.
    const i32 stages[18] = {37, 0, 36, 99, 100, 98, 36, 36, 37, 38, -1, 36, 36, 36, 36, 35, 36, 36};
    const struct {
        void (*move)(const i32 *, i32 *, i32);
        i32 row;
        std::vector<i32> columns; // one after the other
    } cases[] = {
        {StgGrid_MoveRight, 0, {1, 3, 5, 6, 1}},
        {StgGrid_MoveLeft, 0, {1, 6, 5, 3}},
        {StgGrid_MoveRight, 1, {6, 6}},
        {StgGrid_MoveLeft, 1, {6, 6}},
        {[](const i32 *ids, i32 *column, i32 row) { StgGrid_MoveRightWrap(ids, column, row); }, 0, {3, 5, 1}},
    };
    for (const auto &c : cases) {
        i32 column = c.columns[0];
        for (size_t i = 1; i < c.columns.size(); i++) {
            c.move(stages, &column, c.row);
            EXPECT_EQ(column, c.columns[i]) << &c - cases << " " << i;
        }
    }
    // The middle row is closed, so the cursor goes on to the last one and around to its only open
    // stage, in column 3.
    i32 column = 5;
    i32 row = 0;
    StgGrid_MoveDown(stages, &column, &row, 3);
    EXPECT_EQ(std::pair(column, row), std::pair(3, 2));
    StgGrid_MoveUp(stages, &column, &row, 3);
    EXPECT_EQ(std::pair(column, row), std::pair(3, 0));
}

TEST_F(SelectGrids, StagesAreLockedAndTeamsNeedRoom)
{
    mSave.stageUnlock = u64{1} << 4 | u64{1} << 7;
    const std::vector<i32> all = {4, 27, 7, 8, 35, 39, 98};
    // A locked stage turns into 36, one that is too small for teams into 37. The room is looked at
    // first: 27 is locked too, but becomes 37 in step 40.
    const struct {
        i32 step;
        std::vector<i32> result;
    } cases[] = {{39, {4, 36, 7, 36, 35, 39, 98}}, {40, {37, 37, 7, 36, 35, 39, 98}}};
    for (const auto &c : cases) {
        mProgress.step = c.step;
        std::vector<i32> ids = all;
        StgGrid_ApplyUnlocks(static_cast<i32>(ids.size()), ids.data());
        EXPECT_EQ(ids, c.result) << c.step;
    }
}

TEST_F(SelectGrids, MusicListsAreTidied)
{
    // Doubles and unknown songs go, the order stays, and the random entry 24 moves to the end or,
    // without appendRandom, goes as well.
    const struct {
        i32 step, appendRandom;
        std::vector<i32> ids, result;
    } cases[] = {
        {39, 1, {3, 24, 3, 230, 7}, {3, 7, 24}},
        {39, 0, {3, 24, 3, 226, 25}, {3, 226}},
        {39, 1, {24}, {24}},
    };
    for (const auto &c : cases) {
        std::vector<i32> ids = c.ids;
        // The list is tidied in place, and the returned count says how much of it still holds.
        ids.resize(Klx_BgmNormalize(static_cast<i32>(ids.size()), ids.data(), c.appendRandom));
        EXPECT_EQ(ids, c.result);
    }

    // The same array goes through both steps: 24 stays in step 39 and becomes 25 in step 62.
    i32 options[] = {24, 5};
    mProgress.step = 39;
    BgmList_ApplyUnlocks(2, options);
    EXPECT_EQ(options[0], 24);
    mProgress.step = 62;
    BgmList_ApplyUnlocks(2, options);
    EXPECT_EQ(options[0], 25);
}

TEST_F(SelectGrids, RandomMusicIsNeverTheRandomEntry)
{
    Rand_Init();
    const i32 ids[] = {3, 7, 24};
    // Collects one bit for each song drawn. After 64 draws both songs should have come up, and bit
    // 24 would betray the random entry.
    u32 drawn = 0;
    for (i32 i = 0; i < 64; i++)
        drawn |= 1 << Klx_BgmRandom(3, ids);
    EXPECT_EQ(drawn, 1u << 3 | 1u << 7);
    // With nothing but the random entry, or with no entry, there is no song to draw and the answer
    // is 0.
    EXPECT_EQ(Klx_BgmRandom(1, ids + 2), 0);
    EXPECT_EQ(Klx_BgmRandom(0, ids), 0);
}

} // namespace
