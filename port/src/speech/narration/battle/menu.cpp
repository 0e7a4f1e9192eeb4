// The menus of a battle: the pause menu, and those at its end.
#include "battle/tag.h"
#include "battle/tag/result.h"
#include "hud/menu/battle_menu.h"
#include "hud/menu/pause_menu.h"
#include "hud/menu/text_list.h"
#include "hud/menu/texts.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <algorithm>
#include <span>
#include <string_view>
#include <utility>

// An item has two texts, and the second is for pad 1. A negative number means that it has none;
// the item is then called by its place, so index 2 becomes "Item 3".
static std::string readItem(const BtlMenuDef &level, i32 item)
{
    const i32 text = level.items[item].texts[gBtlMenu->pad == 1];
    const std::string label = text < 0 ? "" : spoken(BtlMenu_GetItemText(text));
    return label.empty() ? phraseOf("menu", "Item %d", item + 1) : label;
}

// The line of who has won alone holds a name, so the table can't have it.
static std::string readWinner(const BtlMenuDef &result)
{
    // In a free-for-all the first line is a name followed by " WINS". The ending is cut off, so
    // that phrase gets the fixed words and the name apart.
    constexpr std::string_view kWins = " WINS";
    std::string line = readItem(result, 0);
    if (!TagBattle_FreeForAll() || !line.ends_with(kWins))
        return line;
    line.resize(line.size() - kWins.size());
    return phrase("%s wins", line.c_str());
}

static std::string readHeading()
{
    if (const BtlMenuDef *result = TagBattle_ResultMenu())
        return readWinner(*result);
    return gPauseMenuWhich ? phrase("Fight over") : phrase("Pause");
}

// The result menu goes before the pause menu, and it counts even when the pause menu is hidden or
// inactive. The pointer is only borrowed.
static const BtlMenuDef *findTop()
{
    if (!gBtlMenu || !gBtlMenu->textures)
        return nullptr;
    if (const BtlMenuDef *result = TagBattle_ResultMenu())
        return result;
    return gBtlMenu->isActive && !PauseMenu_IsHidden() ? gBtlMenu->top.get() : nullptr;
}

// Goes down from the top menu through open submenus, four at most, and returns the lowest. Null
// means that no menu can be read, also when the level has no items or its count is outside 1 to
// 63. Other narrators use it to learn whether a menu is open.
const BtlMenuDef *btl_menu_shown()
{
    constexpr i32 kDeepest = 4, kMostItems = 63;
    const BtlMenuDef *level = findTop();
    if (!level)
        return nullptr;
    for (i32 depth = 0; depth < kDeepest && level->items; depth++) {
        const BtlMenuDef *below = BtlMenu_GetOpenSub(level);
        if (!below)
            break;
        level = below;
    }
    return level->items && 1 <= level->count && level->count <= kMostItems ? level : nullptr;
}

// What was read last. A change in any of the three makes the line be read again. level is compared
// but never followed, so it does no harm if that menu is gone by now.
struct MenuLine {
    const BtlMenuDef *level = nullptr;
    i32 cursor = -1;
    std::string text = {}; // tells the item's value, too, where it has one
    bool operator==(const MenuLine &) const = default;
};

// The rest of the list is read as drawn texts.
static std::string readSkill()
{
    const char16_t *name = BtlText_FindLitName();
    if (!name)
        return "";
    const std::u16string_view text = name;
    return spoken(std::u16string(text.substr(0, text.find_first_of(u"\n\r"))).c_str());
}

void narrateBattleMenu()
{
    static MenuLine said;
    static bool isNamed;
    const BtlMenuDef *level = btl_menu_shown();
    // Forgetting both here makes the next menu begin with its heading, even if it is the same one.
    if (!level) {
        said = {};
        isNamed = false;
        return;
    }
    // These two have no cursor to follow, so it is set to 0, and a skill list is read again when
    // the name changes.
    if (BtlMenu_IsSkillList(level) || BtlMenu_IsControls(level)) {
        const MenuLine now = {level, 0, BtlMenu_IsSkillList(level) ? readSkill() : ""};
        if (std::exchange(said, now) != now && !now.text.empty())
            Narration_SayHeading(now.text);
        return;
    }
    // said isn't touched while the menu is still moving, so the item is read as soon as it is
    // open.
    if (level->state != BtlMenuDef::kOpen || level->cursor < 0 || level->cursor >= level->count)
        return;
    if (!std::exchange(isNamed, true))
        Narration_SayHeading(readHeading());
    // The text is part of the comparison, so changing a value under a resting cursor reads the
    // item again.
    const MenuLine now = {level, level->cursor, readItem(*level, level->cursor)}, before = std::exchange(said, now);
    if (now == before)
        return;
    if (level != before.level && level == PauseMenu_PortConfirmBox())
        Narration_SayHeading(phrase("Are you sure?"));
    const std::span items(level->items.get(), static_cast<std::size_t>(level->count));
    // Disabled items are left out of both numbers. With five items, the second disabled and the
    // cursor on the fourth, there are 2 before it out of 4.
    const auto countListed = [](auto some) {
        return static_cast<i32>(std::ranges::count(some, 0, &BtlMenuItem::isDisabled));
    };
    say_item(now.text, countListed(items.first(static_cast<std::size_t>(now.cursor))), countListed(items));
}
