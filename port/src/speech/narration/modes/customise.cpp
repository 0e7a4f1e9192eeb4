// Where fighters are equipped: the mode's menu, and the equipment.
#include "menus/roster.h"
#include "modes/customise/equipment.h"
#include "modes/customise/experience.h"
#include "modes/customise/top.h"
#include "modes/data_center/password.h"
#include "modes/save/belongings.h"
#include "modes/save/save_data.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

namespace {

// The level of the character is also its budget of points, hence EvoZ_GetLevel after "of". Sets
// count from 0 and are spoken from 1.
std::string readPlate()
{
    constexpr const char *kPlates[] = {"Equip", "Password", "Buy experience"};
    return listed(kPlates, gEvoZ->plate) +
           phrase(". Item set %d, %d of %d points used", gEvoZ->set + 1, gEvoZ->used, EvoZ_GetLevel(gEvoZ));
}

// Up and down choose the slot, left and right what is to be done with it.
std::string readSlot()
{
    constexpr const char *kCommands[] = {"Choose an item", "Details", "Remove", "Remove all"};
    // Slots hold the item number plus 1, so 0 becomes -1, an empty slot, and 5 becomes item 4.
    const i32 item = EvoZ_GetSet(gEvoZ)->items[gEvoZ->slot] - 1;
    std::string text = item < 0 ? phrase("empty") : Narration_ItemName(gEvoZ->slotItem.table, item);
    if (gEvoZ->slot == EvoZWork::kAiSlot)
        text += phrase(", for the CPU");
    add_position(&text, gEvoZ->slot, EvoZWork::kSlots);
    return text + ". " + word(kCommands, gEvoZ->command);
}

// An empty tab is told without a position. An item that isn't owned keeps its position but hides
// name and cost. The tab's name comes last in both cases.
std::string readListed()
{
    const ItemList &list = gEvoZ->items;
    const i32 item = ItemList_GetItem(&list);
    if (item == ItemList::kNone)
        return phrase("Empty") + ". " + Narration_ItemTab(list);
    std::string text = phrase("Not owned");
    // Both formats must take the same name and cost, as they share the arguments.
    if (Save_HasItem(item))
        text = phrase(EvoZ_CanEquip(gEvoZ, item) ? "%s, cost %d" : "%s, cost %d, does not fit",
                      Narration_ItemName(gEvoZ->slotItem.table, item).c_str(), ItemTbl_Get()[item].cost);
    add_position(&text, list.cursors[list.tab], list.counts[list.tab]);
    return text + ". " + Narration_ItemTab(list);
}

// The digit under the cursor sets the step, with digit 0 being a step of 1. What the next level
// takes is the distance left: 500 needed with 320 gained is told as 180.
std::string readPurchase()
{
    return phrase("%d vusk, in steps of %d. You have %d, the next level takes %d", gEvoZ->amount,
                  gEvoZ->digit ? EvoZ_Pow(10, gEvoZ->digit) : 1, gSaveData->money,
                  EvoZ_GetNextLevelExp(gEvoZ) - EvoZ_GetRecord(gEvoZ)->experience);
}

// States without a text of their own give an empty string, which narrateEquipment hands on like
// the others.
std::string readEquipment()
{
    switch (gEvoZ->state) {
    case kEvoZGrid:
        return chara_name(gEvoZ->name.table, gEvoZ->form.table, gEvoZ->character) +
               phrase(". Level %d", EvoZ_GetLevel(gEvoZ));
    case kEvoZMenu:
        return readPlate();
    case kEvoZSet:
        return readSlot();
    case kEvoZPassword:
        return spell(ChrPass_GetText());
    case kEvoZPurchase:
        return readPurchase();
    case kEvoZLevelUp:
        return phrase("Level %d", EvoZ_GetLevel(gEvoZ));
    case kEvoZHelp:
        return item_help(gEvoZ->helpItem);
    case kEvoZItems:
        return readListed();
    default:
        return "";
    }
}

} // namespace

void narrateCustomise()
{
    constexpr const char *kPlates[] = {"Equipment", "Item shop", "Explanation"};
    static std::string said;
    // Forgetting the line here makes the first plate count as new when the menu opens again, even
    // if it is the same one.
    if (!gEvoTop)
        return said.clear();
    if (hasTurn(gEvoTop->player, gEvoTop->flags & EvoTopWork::kLeaving))
        Narration_SayChanged(&said, listed(kPlates, gEvoTop->plate));
}

void narrateEquipment()
{
    static bool isOpen;
    static std::string said;
    if (!gEvoZ) {
        isOpen = false;
        return;
    }
    // A dialog, a switch of fighters or a lost turn clears the line, so it is read again
    // afterwards. isOpen is left alone, so the heading isn't repeated with it.
    if (!hasTurn(gEvoZ->player) || gEvoZ->dialogState != kDialogNone || gEvoZ->flags & EvoZWork::kSwitching)
        return said.clear();
    // The exchange is true from the second call on, which limits the heading to one per opening.
    if (!std::exchange(isOpen, true))
        Narration_SayHeading(phrase("Equipment"));
    Narration_SayChanged(&said, readEquipment());
}
