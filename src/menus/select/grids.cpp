/*
 * Turns the raw lists of fighters, stages and music into what the current step and the save data
 * allow, and moves cursors through the results. The lists are built first, since the moves go by
 * the locked and empty marks that building leaves in them. Fighters and stages share the same two
 * search templates and differ in their column count and in the test for a cell that can be landed
 * on. A move that finds no such cell leaves the cursor alone, except in a stage row, which has one
 * more place behind its end.
 */
#include "menus/select/grids.h"

#include "core/files/content.h"
#include "main/progress.h"
#include "modes/duel/duel.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

namespace {

enum GridMask : u32 {
    kNoCustom = 0x02,
    kNoRandom = 0x04,
    kNoForms = 0x08,
};

struct StepMask {
    i32 first, last;
    u32 mask;
};

// The first range that holds the step counts.
constexpr StepMask kStepMasks[] = {
    {48, 50, kNoForms | kNoRandom | kNoCustom},
    {21, 21, kNoForms | kNoRandom | kNoCustom},
    {13, 30, kNoRandom | kNoCustom},
    {33, 35, kNoCustom},
};

constexpr i32 kOptionsMusic = 25; // in place of random music
constexpr i32 kMusicEnd = 227;    // behind the last that the selects can play

// Step 21 lies in 13 to 30 as well, but its own range stands earlier and also takes the forms
// away. The test for duels by points is reached only when no range holds the step.
u32 getMask()
{
    const i32 step = gProgress->step;
    for (const StepMask &range : kStepMasks) {
        if (step >= range.first && step <= range.last)
            return range.mask;
    }
    const bool isCostLimited = step == kStepDuelTeamSelect && gProgress->duelKind == kDuelPoints;
    return isCostLimited ? u32{kNoRandom} : 0;
}

bool isFree(i32 id)
{
    return id >= 165 && id <= 249;
} // fighters that need no unlocking

bool isUnlocked(i32 id)
{
    return isFree(id) || Save_HasCharacter(id);
}

// All forms start as kEmpty, and stepForm relies on that to skip the places that were not filled.
GridCell makeCell(i32 id)
{
    GridCell cell = {id, 0, {}};
    std::fill(std::begin(cell.forms), std::end(cell.forms), GridCell::kEmpty);
    return cell;
}

// Moves the unlocked forms together and makes the first one the fighter of the cell. Of the forms
// 3, 4 and 5 with 4 locked, 3 and 5 stay and the cell is 3. With only 5 unlocked the cell is 5 and
// formCount stays 0, as there is nothing to choose. With none the cell is locked.
GridCell buildForms(const GridCell &in, u32 mask)
{
    GridCell cell = makeCell(GridCell::kLocked);
    const i32 *end = in.forms + std::min(in.formCount, GridCell::kMaxForms);
    const i32 kept = static_cast<i32>(std::copy_if(in.forms, end, cell.forms, isUnlocked) - cell.forms);
    if (kept)
        cell.id = cell.forms[0];
    if (kept > 1 && !(mask & kNoForms))
        cell.formCount = kept;
    return cell;
}

// Cells with forms are settled first, by their forms and not by their own id. A barred random or
// custom cell becomes empty, while a fighter that is not unlocked becomes locked.
GridCell buildCell(const GridCell &in, u32 mask)
{
    if (in.formCount > 0)
        return buildForms(in, mask);
    if (in.id == GridCell::kRandom)
        return makeCell(mask & kNoRandom ? GridCell::kEmpty : in.id);
    if (in.id == GridCell::kCustom)
        return makeCell(mask & kNoCustom ? GridCell::kEmpty : in.id);
    return makeCell(isUnlocked(in.id) ? in.id : GridCell::kLocked);
}

// Fills one cell for each stored character and returns how many were found. The cells keep their
// slots, so with slot 0 unused and slot 1 used the result is 1, though the fighter is in cell 1.
i32 buildCustom(GridCell *out, i32 count, const GridCell *inCells, const GridCell *built)
{
    i32 found = 0;
    for (i32 i = 0; i < GridCell::kCustomCells; i++) {
        const i32 character = gSaveData->storedChars[i].character;
        // The search goes through the input, because a built cell may have got the id of another
        // form or the locked mark.
        const GridCell *in =
            std::find_if(inCells, inCells + count, [=](const GridCell &c) { return c.id == character; });
        out[i] = makeCell(GridCell::kLocked);
        if (character < 0 || in == inCells + count)
            continue;
        out[i] = built[in - inCells];
        // Overwrites the locked mark too, so a stored character can be chosen even where its
        // normal cell is locked.
        out[i].id = out[i].forms[0] = character;
        found++;
    }
    return found;
}

struct FighterGrid {
    static constexpr i32 kColumns = GridCell::kColumns;
    const GridCell *cells;

    bool canLand(i32 index) const
    {
        const i32 id = cells[index].id;
        return id < GridCell::kLocked || id == GridCell::kCustom || isFree(id);
    }
};

struct StageGrid {
    static constexpr i32 kColumns = kStageColumns;
    const i32 *ids;

    bool canLand(i32 index) const { return StgGrid_IsSelectable(ids, index); }
};

// Tries the other cells of the row in the direction of step and wraps at the ends. It returns 0
// and keeps the column when none can be landed on.
template <typename Grid>
i32 moveInRow(const Grid &grid, i32 *column, i32 row, i32 step)
{
    for (i32 i = 1; i < Grid::kColumns; i++) {
        // The added multiple of kColumns keeps the sum from going below zero. With 8 columns,
        // column 0 and step -1 the first try is (0 - 1 + 8) % 8 = 7.
        const i32 next = (*column + i * step + i * Grid::kColumns) % Grid::kColumns;
        if (grid.canLand(row * Grid::kColumns + next)) {
            *column = next;
            return 1;
        }
    }
    return 0;
}

// In each row the same column is tried first, then the next fitting one to its right.
template <typename Grid>
void moveToRow(const Grid &grid, i32 *column, i32 *row, i32 rows, i32 step)
{
    // Runs up to rows itself, so the last try is the row it started from. With no rows the loop is
    // skipped and nothing is divided by zero.
    for (i32 i = 1; i <= rows; i++) {
        const i32 next = (*row + i * step + i * rows) % rows;
        if (grid.canLand(next * Grid::kColumns + *column) || moveInRow(grid, column, next, 1)) {
            *row = next;
            return;
        }
    }
}

void stepForm(const i32 *forms, i32 *index, i32 step)
{
    for (i32 i = 1; i < GridCell::kMaxForms; i++) {
        const i32 next = (*index + i * step + i * GridCell::kMaxForms) % GridCell::kMaxForms;
        // A form counts when its id is outside the marks from kRandom to kEmpty. If no other form
        // does, the index stays.
        if (forms[next] < GridCell::kRandom || forms[next] > GridCell::kEmpty) {
            *index = next;
            return;
        }
    }
}

i32 applyStageUnlock(i32 id)
{
    // Random and the ids 39 to 98 are passed on without asking the save data.
    if (id == kRandomStage || (id >= 39 && id < 99))
        return id;
    const bool isForOne = id == 4 || id == 27; // too small for teams
    if (isForOne && gProgress->step == kStepDuelTeamSelect)
        return kNoStage;
    // Reached by stages 4 and 27 as well when the step is not the team select.
    return Save_HasStage(id) ? id : kLockedStage;
}

} // namespace

bool GridCell::offers(i32 character) const
{
    // A negative formCount is taken as no forms, so that the end does not lie before the start.
    const i32 *end = forms + std::max(formCount, 0);
    return id == character || std::find(forms, end, character) != end;
}

// The custom cells are made from the finished outCells, so they have to come second. Without
// customCells the custom count is not written.
void ChrGrid_Build(i32 *outCount, GridCell *outCells, std::span<const GridCell> in, i32 *customCount,
                   GridCell *customCells)
{
    // Only whole rows that fit into kRoom are used, and input beyond them is dropped. Rounding the
    // count up to a full row can therefore not pass kRoom. With 7 columns, 10 cells become (10 +
    // 6) / 7 * 7 = 14, the last four empty.
    constexpr u32 kFullRows = GridCell::kRoom / GridCell::kColumns * GridCell::kColumns;
    const u32 mask = getMask();
    const i32 count = static_cast<i32>(std::min<std::size_t>(in.size(), kFullRows));
    for (i32 i = 0; i < count; i++)
        outCells[i] = buildCell(in[i], mask);
    *outCount = (count + GridCell::kColumns - 1) / GridCell::kColumns * GridCell::kColumns;
    std::fill(outCells + count, outCells + *outCount, makeCell(GridCell::kEmpty));
    if (customCells)
        *customCount = mask & kNoCustom ? 0 : buildCustom(customCells, count, in.data(), outCells);
}

i32 ChrGrid_IsSelectable(const GridCell *cells, i32 index)
{
    return cells[index].id != GridCell::kLocked && cells[index].id != GridCell::kEmpty;
}

i32 ChrGrid_MoveRight(const GridCell *cells, i32 *column, i32 row)
{
    return moveInRow(FighterGrid{cells}, column, row, 1);
}

i32 ChrGrid_MoveLeft(const GridCell *cells, i32 *column, i32 row)
{
    return moveInRow(FighterGrid{cells}, column, row, -1);
}

void ChrGrid_MoveDown(const GridCell *cells, i32 *column, i32 *row, i32 rows)
{
    moveToRow(FighterGrid{cells}, column, row, rows, 1);
}

void ChrGrid_MoveUp(const GridCell *cells, i32 *column, i32 *row, i32 rows)
{
    moveToRow(FighterGrid{cells}, column, row, rows, -1);
}

// Moves a cursor that stands on one of the marks, first to the right within its row, then
// downwards. The range begins with kRandom, so the random cell is left as well.
void ChrGrid_FixCursor(const GridCell *cells, i32 *column, i32 *row, i32 rows)
{
    const i32 id = cells[*row * GridCell::kColumns + *column].id;
    if (id < GridCell::kRandom || id > GridCell::kEmpty)
        return;
    if (!ChrGrid_MoveRight(cells, column, *row))
        ChrGrid_MoveDown(cells, column, row, rows);
}

void ChrGrid_NextForm(const i32 *forms, i32 *index)
{
    stepForm(forms, index, 1);
}

void ChrGrid_PrevForm(const i32 *forms, i32 *index)
{
    stepForm(forms, index, -1);
}

// Below 99 the ids from 0 to kRandomStage and those from 39 up can be chosen. From 99 on an id has
// to be in the list of extra stages.
i32 StgGrid_IsSelectable(const i32 *ids, i32 index)
{
    const i32 id = ids[index];
    if (id < 99)
        return (id >= 0 && id <= kRandomStage) || id >= 39;
    const i32 *stages = gPortExtraStages;
    return std::find(stages, stages + gPortExtraStageCount, id) != stages + gPortExtraStageCount;
}

// Column kStageColumns is a place of its own behind the row. The cursor gets there when no further
// stage can be chosen, and the next step to the right starts again at column 0.
void StgGrid_MoveRight(const i32 *ids, i32 *column, i32 row)
{
    i32 next = *column == kStageColumns ? 0 : *column + 1;
    while (next < kStageColumns && !StgGrid_IsSelectable(ids, row * kStageColumns + next))
        next++;
    *column = next;
}

void StgGrid_MoveLeft(const i32 *ids, i32 *column, i32 row)
{
    i32 next = *column - 1;
    // Running below 0 leads to the same place behind the row, from which the next step to the left
    // starts at the last column.
    while (next >= 0 && !StgGrid_IsSelectable(ids, row * kStageColumns + next))
        next--;
    *column = next < 0 ? kStageColumns : next;
}

i32 StgGrid_MoveRightWrap(const i32 *ids, i32 *column, i32 row)
{
    return moveInRow(StageGrid{ids}, column, row, 1);
}

// The column has to be a real one here. With kStageColumns the index would be that of the first
// cell in the row after.
void StgGrid_MoveDown(const i32 *ids, i32 *column, i32 *row, i32 rows)
{
    moveToRow(StageGrid{ids}, column, row, rows, 1);
}

void StgGrid_MoveUp(const i32 *ids, i32 *column, i32 *row, i32 rows)
{
    moveToRow(StageGrid{ids}, column, row, rows, -1);
}

void StgGrid_ApplyUnlocks(i32 count, i32 *ids)
{
    std::transform(ids, ids + count, ids, applyStageUnlock);
}

void BgmList_ApplyUnlocks(i32 count, i32 *ids)
{
    if (gProgress->step == kStepOptions)
        std::replace(ids, ids + count, kRandomMusic, kOptionsMusic);
}

// Works in place: kept does not pass i, so no id is overwritten before it is read. It drops ids
// outside 0 to 226, both random marks and repeated ids, and keeps the order of the rest.
i32 Klx_BgmNormalize(i32 count, i32 *ids, i32 appendRandom)
{
    i32 kept = 0;
    for (i32 i = 0; i < count; i++) {
        const i32 id = ids[i];
        const bool isMusic = 0 <= id && id < kMusicEnd && id != kRandomMusic && id != kOptionsMusic;
        if (isMusic && std::find(ids, ids + kept, id) == ids + kept)
            ids[kept++] = id;
    }
    // If nothing was dropped this writes at place count, so the array needs room for one more.
    if (appendRandom)
        ids[kept++] = kRandomMusic;
    return kept;
}

// A random mark at the end does not take part in the draw, which is where Klx_BgmNormalize puts
// it. An empty list, or one with only the mark, gives 0.
i32 Klx_BgmRandom(i32 count, const i32 *ids)
{
    if (count > 0 && ids[count - 1] == kRandomMusic)
        count--;
    return count > 0 ? ids[Rand_Range(count)] : 0;
}
