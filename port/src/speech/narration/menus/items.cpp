// What screens with items share.
#include "menus/select/item_help.h"
#include "modes/customise/item_list.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

std::string Narration_ItemName(const TextTable *names, i32 item)
{
    const std::string name = text_line(names, item);
    // Items count from 0, so a nameless item 4 is called "Item 5".
    return name.empty() ? phrase("Item %d", item + 1) : name;
}

std::string Narration_ItemTab(const ItemList &list)
{
    // Ends in a full stop and a space, so that more text can follow directly.
    return phrase("Tab %d of %d%s. ", list.tab + 1, kItemTabs, list.tab == kTabAll ? phrase(", all").c_str() : "");
}

std::string item_help(i32 item)
{
    // The range test guards both table lookups below. Without help loaded, the result is empty.
    if (!gItemHelp || item < 0 || item >= SaveData::kItems)
        return "";
    const std::string name = text_line(gItemHelp->name.table, item);
    return name + (name.empty() ? "" : ". ") + text_line(gItemHelp->description.table, item);
}
