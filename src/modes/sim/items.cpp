// The items that the Sim's fighter carries into his battle. Events give those that the player owns already.
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "sys/random.h"

#include <algorithm>

const i32 gSimEventItems[14][3] = {
    {34, 35, 38}, {40, 42, 45}, {46, 48, 50}, {51, 53, 55},   {58, 62, 63},    {68, 69, 73},    {75, 76, 77},
    {78, 80, 83}, {84, 87, 88}, {91, 93, 94}, {96, 100, 101}, {102, 104, 106}, {107, 108, 109}, {110, 111, 112},
};

namespace {

constexpr i32 kSlots = 3;

// simItemNext is the slot to be filled next, and so the one filled longest ago. Counting from it
// gives the oldest first: with 1, the order is 1, 2, 0.
i32 slotOf(i32 number)
{
    return (gProgress->sim.simItemNext + number) % kSlots;
}

} // namespace

i32 SimDay_IsEventItem(i32 item)
{
    return std::ranges::any_of(gSimEventItems, [=](const auto &row) { return std::ranges::count(row, item) > 0; });
}

void SimDay_ListItems()
{
    constexpr u8 kOwned = 1;
    constexpr i32 kAllPages = 20;
    SimDayWork *work = gSimDay;
    // The list is built anew, so calling this again doesn't add items twice.
    work->itemCount = 0;
    for (i32 item = 0; item < SaveData::kItems; item++) {
        if (gSaveData->itemFlags[item] & kOwned && SimDay_IsEventItem(item))
            work->items[work->itemCount++] = item;
    }
    // Gives 0 to 3: 1 for having items to give, 2 for all pages open, 3 for both.
    work->weightColumn = (work->itemCount > 0) + 2 * (gSaveData->missionOpen == kAllPages);
}

void SimDay_GiveItem()
{
    SimProgress &sim = gProgress->sim;
    // Needs SimDay_ListItems to have run before; with nothing listed, no item is given.
    if (gSimDay->itemCount == 0)
        return;
    // A fourth item takes the place of the oldest. The draw doesn't look at what is carried, so
    // the same item can come twice.
    sim.simItems[sim.simItemNext] = gSimDay->items[Rand_Range(static_cast<u32>(gSimDay->itemCount))];
    sim.simItemNext = (sim.simItemNext + 1) % kSlots;
    SimDay_Cmd(kSimShowItem);
}

void SimDay_TakeItem()
{
    // Takes one item, the oldest still there, and passes over empty slots. simItemNext stays, so
    // the order of the rest is kept.
    for (i32 i = 0; i < kSlots; i++) {
        i32 &item = gProgress->sim.simItems[slotOf(i)];
        if (item < 0)
            continue;
        item = SimDayWork::kNone;
        SimDay_Cmd(kSimHideItem);
        return;
    }
}

i32 SimDay_CountItems()
{
    return static_cast<i32>(std::ranges::count_if(gProgress->sim.simItems, [](i32 item) { return item >= 0; }));
}

// The result is negative for an empty slot, so the caller has to test it.
i32 SimDay_GetCarriedItem(i32 number)
{
    return gProgress->sim.simItems[slotOf(number)];
}
