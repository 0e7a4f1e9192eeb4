/*
 * Builds the pause and result menus that a battle shows, as copies of the disc's menus with items
 * left out, renamed or added. PauseLists_Build makes two lists for each menu, one for everybody
 * and one for a lobby's owner, and shows the first. PauseLists_SetPad later switches between them
 * without building again. The levels point into static lists here, so PauseLists_Get hands out
 * pointers that stay valid, but the next build changes what they show. PauseLevels_Bind must have
 * run before, since the items are copied with their links.
 */
#include "hud/menu/pause_lists.h"

#include "battle/setup.h"
#include "battle/tag.h"
#include "hud/menu/pause_levels.h"
#include "hud/menu/pause_menu.h"
#include "hud/menu/texts.h"
#include "hud/menu/training.h"
#include "net/session.h"

#include <algorithm>

namespace {

// Room for a disc menu and the port's items; what goes beyond 32 is dropped silently.
struct ItemList {
    static constexpr i32 kMost = 32;

    BtlMenuItem items[kMost];
    i32 count;

    void add(const BtlMenuItem &item)
    {
        if (count < kMost)
            items[count++] = item;
    }
};

// There is one level for both lists, so cursor and state are kept when the list is switched.
struct BattleMenu {
    BtlMenuDef level;
    ItemList lists[2]; // for everybody, and for a lobby's owner
};
BattleMenu sMenus[2]; // pause and result
ItemList sTournament;

BtlMenuItem withText(BtlMenuItem item, i32 text)
{
    // The item came by value, so the disc's own keeps its text. Both pads get the same one.
    item.texts[0] = item.texts[1] = static_cast<i16>(text);
    return item;
}

BtlMenuItem backToLobby(const BtlMenuItem &item)
{
    BtlMenuItem back = withText(item, kTextToLobby);
    back.result = kResultDuelMenu;
    return back;
}

bool isLobby()
{
    // A negative side means that the session has no lobby.
    return Port_NetActive() && Port_NetLobbyOwnerSide() >= 0;
}

void addToPause(ItemList *list, const BtlMenuItem &item, bool isOwner)
{
    // Tag battles come first and lose just the way back to the selection, online or not.
    if (TagBattle_Active()) {
        if (item.result != kResultSelection)
            list->add(item);
    } else if (!Port_NetActive() || Battle_GetMode() != kModeFree) {
        list->add(item);
    } else if (isLobby()) {
        // In a lobby the way to the main menu becomes the way back to the lobby, and the owner
        // alone gets it.
        if (item.result != kResultMainMenu)
            list->add(item);
        else if (isOwner)
            list->add(backToLobby(item));
    } else if (!Port_RankedActive() || (item.result != kResultSelection && item.result != kResultAgain)) {
        list->add(item);
    }
}

void addToLobbyResult(ItemList *list, const BtlMenuItem &item, bool isOwner)
{
    // Items with a negative text are pictures of lettering, such as a heading, and always stay.
    // Anything not named here is left out of a lobby's result.
    if (item.texts[0] < 0 || item.result == kResultSelection || item.result == kResultRematch)
        list->add(item);
    else if (isOwner && item.result == kResultDuelMenu)
        list->add(backToLobby(item));
}

void addToResult(ItemList *list, const BtlMenuItem &item, bool isOwner)
{
    if (!Port_NetActive() || Battle_GetMode() != kModeFree) {
        list->add(item);
        return;
    }
    if (isLobby()) {
        addToLobbyResult(list, item, isOwner);
        return;
    }
    // Online without a lobby: the duel menu and both replay items go. A ranked match also loses
    // the selection, and its rematch turns into a further search if the session supports that, or
    // else goes too.
    switch (item.result) {
    case kResultDuelMenu:
    case kResultSaveReplay:
    case kResultWatchReplay:
        break;
    case kResultSelection:
        if (!Port_RankedActive())
            list->add(item);
        break;
    case kResultRematch:
        if (!Port_RankedActive())
            list->add(item);
        else if (Port_NetRankedRequeueSupported())
            list->add(withText(item, kTextKeepSearching));
        break;
    default:
        list->add(item);
    }
}

// The story has no way to start a chapter again; training has.
void addStoryRestart(ItemList *list)
{
    constexpr i32 kItem = 4, kText = 3;

    const BtlMenuDef *training = PauseLevels_GetPause(kModeTraining);
    // The copy keeps its sub-menu and call, so a restart asks for confirmation as it does in
    // training. If the fifth item isn't the restart, nothing is added.
    if (training->count > kItem && training->items[kItem].result == kResultAgain)
        list->add(withText(training->items[kItem], kText));
}

void addPortItems(ItemList *list)
{
    BtlMenuItem hud{};
    // These items use their text's number as their result.
    hud.result = kTextHud;
    hud.call = PauseMenu_HudToggle;
    list->add(withText(hud, kTextHud));
    // The training page is added only while training is active.
    if (!Training_Active())
        return;
    BtlMenuItem training{};
    training.result = kTextTrainingPage;
    training.subMenu = Training_Menu();
    list->add(withText(training, kTextTrainingPage));
}

// The port's items follow the skill list.
i32 findAnchor(const BtlMenuDef *level)
{
    for (i32 i = 0; i < level->count; i++)
        if (level->items[i].subMenu && BtlMenu_IsSkillList(level->items[i].subMenu))
            return i;
    // Without a skill list they follow the third item, or the last of a shorter menu: a count of 2
    // gives 1. An empty menu gives -1, which no item matches.
    return std::min(level->count, 3) - 1;
}

void buildPause(ItemList *list, const BtlMenuDef *source, bool isOwner)
{
    constexpr i32 kStoryItems = 4;

    // The count guards against a second restart: a story menu with more than four items is left as
    // it is.
    const bool lacksRestart = Battle_GetMode() == kModeStory && source->count == kStoryItems;
    const i32 anchor = findAnchor(source);
    *list = {};
    for (i32 i = 0; i < source->count; i++) {
        // The restart goes before the last item, so items 0 to 3 become 0, 1, 2, the port's,
        // restart, 3.
        if (lacksRestart && i == source->count - 1)
            addStoryRestart(list);
        addToPause(list, source->items[i], isOwner);
        // This doesn't depend on whether addToPause() kept the anchor, so the port's items appear
        // even if it was left out.
        if (i == anchor)
            addPortItems(list);
    }
}

void buildResult(ItemList *list, const BtlMenuDef *source, bool isOwner)
{
    *list = {};
    for (i32 i = 0; i < source->count; i++)
        addToResult(list, source->items[i], isOwner);
}

void buildTournament()
{
    // The first two rows are for reading and are disabled; the last two can be chosen.
    constexpr struct {
        i32 text, result, isDisabled;
    } kItems[] = {
        {kTextCongratulations, kResultDuelMenu, 1},
        {kTextWinnerName, kResultDuelMenu, 1},
        {kTextToTournament, kResultDuelMenu, 0},
        {kTextExitOnline, kResultLeaveTournament, 0},
    };

    sTournament = {};
    for (const auto &[text, result, isDisabled] : kItems) {
        BtlMenuItem item{};
        item.result = result;
        item.kind = BtlMenuItem::kResult;
        item.isDisabled = isDisabled;
        sTournament.add(withText(item, text));
    }
}

void show(BattleMenu *menu, ItemList *list)
{
    // Pointer and count must change together, or the menu would read past a shorter list.
    menu->level.items = list->items;
    menu->level.count = list->count;
}

using Build = void(ItemList *list, const BtlMenuDef *source, bool isOwner);

void build(BattleMenu *menu, const BtlMenuDef *source, Build *buildList)
{
    // Without a source the level is emptied, and its null `items` tells PauseLists_Get that there
    // is no menu.
    menu->level = source ? *source : BtlMenuDef{};
    for (i32 isOwner = 0; source && isOwner < 2; isOwner++)
        buildList(&menu->lists[isOwner], source, isOwner);
    if (source)
        show(menu, &menu->lists[0]);
}

} // namespace

void PauseLists_Build()
{
    const i32 mode = Battle_GetMode();
    // Tag battles borrow the pause menu of free battles, while the result menu goes by the real
    // mode.
    build(&sMenus[0], PauseLevels_GetPause(TagBattle_Active() ? i32{kModeFree} : mode), buildPause);
    build(&sMenus[1], PauseLevels_GetResult(mode), buildResult);
    buildTournament();
}

void PauseLists_Clear()
{
    // Emptying the level is enough, as the old lists can't be reached without it.
    for (BattleMenu &menu : sMenus)
        menu.level = {};
}

BtlMenuDef *PauseLists_Get(i32 which)
{
    BtlMenuDef *level = which == 0 || which == 1 ? &sMenus[which].level : nullptr;
    return level && level->items ? level : nullptr;
}

void PauseLists_SetPad(i32 pad)
{
    if (!isLobby())
        return;
    // `pad` is compared with the owner's side, so the one who paused decides which list is shown.
    const bool isOwner = pad == Port_NetLobbyOwnerSide();
    for (BattleMenu &menu : sMenus)
        if (menu.level.items)
            show(&menu, &menu.lists[isOwner]);
    // Has to follow the loop, which would put the usual result back. Both the owner and the other
    // side get this list.
    if (PauseLists_Get(1) && Port_NetTournamentResult())
        show(&sMenus[1], &sTournament);
}
