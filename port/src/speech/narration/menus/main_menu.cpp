/*
 * Names the entries of the main menu and speaks the one under the cursor when it changes. The last
 * id said and the open state are forgotten once the menu is gone or another mode runs, so the next
 * visit starts with the heading again.
 */
#include "menus/main_menu/main_menu.h"

#include "main/progress.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"
#include "ui/accessibility.h"

#include <utility>

// By their ids. The port's own modes have the same name in every language.
std::string Narration_MainMenuItem(i32 id)
{
    constexpr const char *kMainMenuItems[] = {
        "Zephra History",    "Vedovaza Ridora", "Zephra World Tour",   "Duel",    "",        "Riruzuzav A",
        "Ultimate Training", "Data Center",     "Character Reference", "Options", "Qorinth",
    };
    if (id == kEntryTagTeam)
        return "Zuv Urav";
    if (id == kEntryOnline)
        return "Mirovane Talvesh Online";
    if (id == kEntryNetBattle)
        return "Zephra Net Battle";
    return word(kMainMenuItems, id);
}

void narrateMainMenu()
{
    constexpr i32 kNone = -1;
    static i32 said = kNone;
    static bool isOpen;
    const MainMenuWork *menu = gMainMenu;
    if (!menu || Port_GameMode() != kStepMainMenu) {
        said = kNone;
        isOpen = false;
        return;
    }
    // An empty menu must stop here, since the count divides below.
    if (menu->entryCount < 1 || menu->flags & (kScreenChosen | kScreenLeaving))
        return;
    if (!std::exchange(isOpen, true))
        Narration_SayHeading(phrase("Main Menu"));
    // The entries form a ring, and the chosen one is one past first plus cursor. With 7 entries,
    // first 5 and cursor 2, the position is 8 % 7 = 1.
    const i32 position = (menu->first + menu->cursor + 1) % menu->entryCount;
    const i32 item = menu->entries[position];
    if (std::exchange(said, item) != item)
        say_item(Narration_MainMenuItem(item), position, menu->entryCount);
}
