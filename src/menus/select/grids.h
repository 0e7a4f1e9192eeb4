// The grids of fighters and stages that all select screens move over, and their lists of music.
#pragma once

#include "platform/types.h"

#include <span>

// A cell as the menu archives have it. A cell with forms offers them on the reel; its id is the first one.
struct GridCell {
    static constexpr i32 kColumns = 7;
    static constexpr i32 kRoom = 165; // cells in a built grid
    static constexpr i32 kMaxForms = 7;
    static constexpr i32 kCustomCells = 14;

    // Ids that are no fighters.
    static constexpr i32 kRandom = 161;
    static constexpr i32 kLocked = 162;
    static constexpr i32 kCustom = 163;
    static constexpr i32 kEmpty = 164;

    i32 id;
    i32 formCount;
    i32 forms[kMaxForms];

    bool offers(i32 character) const; // of a built grid
};
static_assert(sizeof(GridCell) == 36);

constexpr i32 kStageColumns = 6;
constexpr i32 kRandomStage = 35;
constexpr i32 kLockedStage = 36;
constexpr i32 kNoStage = 37;

constexpr i32 kRandomMusic = 24; // one of those before it

// Builds the grid of the current progress step from a screen's own: what the player hasn't unlocked is closed, and rows
// are filled up. The custom characters' list, of kCustomCells, is built only when there is room for it.
void ChrGrid_Build(i32 *outCount, GridCell *outCells, std::span<const GridCell> in, i32 *customCount,
                   GridCell *customCells);

// The moves skip cells that can't be chosen. They return 1 when the cursor has found another cell of the row.
i32 ChrGrid_IsSelectable(const GridCell *cells, i32 index);
i32 ChrGrid_MoveRight(const GridCell *cells, i32 *column, i32 row);
i32 ChrGrid_MoveLeft(const GridCell *cells, i32 *column, i32 row);
void ChrGrid_MoveDown(const GridCell *cells, i32 *column, i32 *row, i32 rows);
void ChrGrid_MoveUp(const GridCell *cells, i32 *column, i32 *row, i32 rows);
void ChrGrid_FixCursor(const GridCell *cells, i32 *column, i32 *row, i32 rows);
void ChrGrid_NextForm(const i32 *forms, i32 *index);
void ChrGrid_PrevForm(const i32 *forms, i32 *index);

// Right and left also reach column 6, beside the grid, where the screens have their music.
i32 StgGrid_IsSelectable(const i32 *ids, i32 index);
void StgGrid_MoveRight(const i32 *ids, i32 *column, i32 row);
void StgGrid_MoveLeft(const i32 *ids, i32 *column, i32 row);
i32 StgGrid_MoveRightWrap(const i32 *ids, i32 *column, i32 row); // within the grid
void StgGrid_MoveDown(const i32 *ids, i32 *column, i32 *row, i32 rows);
void StgGrid_MoveUp(const i32 *ids, i32 *column, i32 *row, i32 rows);

void StgGrid_ApplyUnlocks(i32 count, i32 *ids);
void BgmList_ApplyUnlocks(i32 count, i32 *ids);

// Drops what can't be played and repeats, and returns the new count.
i32 Klx_BgmNormalize(i32 count, i32 *ids, i32 appendRandom);
i32 Klx_BgmRandom(i32 count, const i32 *ids);
