/*
 * Holds the pause and result menus and links them, by the place of each item, to the levels and
 * calls that they open. PauseLevels_Bind has to run before the menus are copied or tested, because
 * copies take over the links as they are. The two getters then choose a menu by the battle's mode
 * and, for free battles, by the state of the replay. They return the shared tables themselves, so
 * a change made through the pointer stays.
 */
#include "hud/menu/pause_levels.h"

#include "battle/replay.h"
#include "battle/setup.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "hud/menu/pause_menu.h"
#include "sys/disc_table.h"

#include <cstdio>
#include <initializer_list>

// The number is part of the layout: `level` lies right behind the items, so a wrong one would
// shift it.
DISC_TABLE PauseLevel<3> gPauseMenuConfirm;
DISC_TABLE PauseLevel<1> gPauseMenuSkillList;
DISC_TABLE PauseLevel<1> gPauseMenuControls;
DISC_TABLE PauseLevel<7> gPauseMenuCpuLevel;
DISC_TABLE PauseLevel<5> gPauseMenuVersus;
DISC_TABLE PauseLevel<7> gPauseMenuResultVersus;
DISC_TABLE PauseLevel<6> gPauseMenuReplayRec;
DISC_TABLE PauseLevel<7> gPauseMenuResultReplayRec;
DISC_TABLE PauseLevel<3> gPauseMenuReplayPlay;
DISC_TABLE PauseLevel<3> gPauseMenuResultReplayPlay;
DISC_TABLE PauseLevel<4> gPauseMenuMode1;
DISC_TABLE PauseLevel<2> gPauseMenuResultMode1;
DISC_TABLE PauseLevel<4> gPauseMenuMode2;
DISC_TABLE PauseLevel<4> gPauseMenuMode3;
DISC_TABLE PauseLevel<5> gPauseMenuMode4;
DISC_TABLE PauseLevel<5> gPauseMenuMode5;
DISC_TABLE PauseLevel<7> gPauseMenuMode6;
DISC_TABLE PauseLevel<1> gPauseMenuMode7;

namespace {

// What one item opens: a level, a call that is polled while it is open, or neither.
struct Opening {
    BtlMenuDef *level;
    BtlMenuCall *call;
};
const Opening kNothing = {nullptr, nullptr};
// Several menus point to these same levels, so cursor and state of the skill list or the box are
// shared between them.
const Opening kSkills = {&gPauseMenuSkillList.level, PauseMenu_SkillListFunc};
// No call goes with it: the level just opens and closes.
const Opening kControls = {&gPauseMenuControls.level, nullptr};
const Opening kCpuLevel = {&gPauseMenuCpuLevel.level, PauseMenu_CpuLevelFunc};
const Opening kAsks = {&gPauseMenuConfirm.level, PauseMenu_ConfirmFunc};

// Items that aren't named open nothing.
template <i32 kItems>
void bind(PauseLevel<kItems> *menu, std::initializer_list<Opening> openings)
{
    // The level finds its items through this pointer, so it has to be set before anything walks
    // the menu.
    menu->level.items = menu->items;
    // All links are cleared first, so items past the end of the list open nothing and binding
    // again leaves no old link behind.
    for (BtlMenuItem &item : menu->items) {
        item.subMenu = nullptr;
        item.call = nullptr;
    }
    BtlMenuItem *item = menu->items;
    // Openings go to the items by position and aren't checked against kItems; a list longer than
    // the menu would write behind its items.
    for (const Opening &opening : openings) {
        item->subMenu = opening.level;
        item->call = opening.call;
        item++;
    }
}

} // namespace

void PauseLevels_Bind()
{
    // The levels that others open come with empty lists: nothing opens below them.
    bind(&gPauseMenuConfirm, {});
    bind(&gPauseMenuSkillList, {});
    bind(&gPauseMenuControls, {});
    bind(&gPauseMenuCpuLevel, {});
    // The third item shows the skill list, the fourth and fifth ask first. Whoever reorders a
    // menu's items has to reorder its list here too.
    bind(&gPauseMenuVersus, {kNothing, kNothing, kSkills, kAsks, kAsks});
    bind(&gPauseMenuResultVersus, {kNothing, kNothing, kAsks, kAsks, kAsks, kAsks, kAsks});
    bind(&gPauseMenuReplayRec, {kNothing, kNothing, kNothing, kAsks, kAsks, kAsks});
    bind(&gPauseMenuResultReplayRec, {kNothing, kNothing, kNothing, kAsks, kAsks, kAsks, kAsks});
    bind(&gPauseMenuReplayPlay, {kNothing, kNothing, kAsks});
    bind(&gPauseMenuResultReplayPlay, {kNothing, kNothing, kAsks});
    bind(&gPauseMenuMode1, {kNothing, kNothing, kSkills, kAsks});
    bind(&gPauseMenuResultMode1, {kNothing, kAsks});
    bind(&gPauseMenuMode2, {kNothing, kNothing, kSkills, kAsks});
    bind(&gPauseMenuMode3, {kNothing, kNothing, kSkills, kAsks});
    bind(&gPauseMenuMode4, {kNothing, kNothing, kSkills, kAsks, kAsks});
    bind(&gPauseMenuMode5, {kNothing, kNothing, kSkills, kControls, kAsks});
    // The one menu with the controls, in fourth place.
    bind(&gPauseMenuMode6, {kNothing, kNothing, kSkills, kCpuLevel, kAsks, kAsks, kAsks});
    bind(&gPauseMenuMode7, {});
}

BtlMenuDef *PauseLevels_GetPause(i32 mode)
{
    switch (mode) {
    case kModeFree:
        // Free battles have three menus: one without a replay, one for a replay that was loaded,
        // and one for a replay that is active but not loaded.
        if (!BattleReplay_IsActive())
            return &gPauseMenuVersus.level;
        return BattleReplay_IsLoaded() ? &gPauseMenuReplayPlay.level : &gPauseMenuReplayRec.level;
    case kModeStory:
        return &gPauseMenuMode1.level;
    case kModeRanking:
        return &gPauseMenuMode2.level;
    case kModePool:
        return &gPauseMenuMode3.level;
    case kModeTournament:
        return &gPauseMenuMode4.level;
    case kModeLesson:
        return &gPauseMenuMode5.level;
    case kModeTraining:
        return &gPauseMenuMode6.level;
    case kModeDemo:
        return &gPauseMenuMode7.level;
    default:
        return nullptr;
    }
}

BtlMenuDef *PauseLevels_GetResult(i32 mode)
{
    // Just the story and free battles have a result menu; the other modes get null.
    if (mode == kModeStory)
        return &gPauseMenuResultMode1.level;
    if (mode != kModeFree)
        return nullptr;
    if (!BattleReplay_IsActive())
        return &gPauseMenuResultVersus.level;
    return BattleReplay_IsLoaded() ? &gPauseMenuResultReplayPlay.level : &gPauseMenuResultReplayRec.level;
}

void PauseLevels_Test()
{
    constexpr i32 kDamaged = 4, kMostItems = 30;

    // Does nothing unless the variable is set.
    if (!Port_GetTestEnv("KLX_HUD_MENU_MATRIX"))
        return;
    // Pause menus alone, numbered in this order from 0, so gPauseMenuMode6 is variant 8. Result
    // menus and the boxes aren't looked at.
    const BtlMenuDef *levels[] = {&gPauseMenuVersus.level, &gPauseMenuReplayRec.level, &gPauseMenuReplayPlay.level,
                                  &gPauseMenuMode1.level,  &gPauseMenuMode2.level,     &gPauseMenuMode3.level,
                                  &gPauseMenuMode4.level,  &gPauseMenuMode5.level,     &gPauseMenuMode6.level,
                                  &gPauseMenuMode7.level};
    for (i32 variant = 0; const BtlMenuDef *level : levels) {
        // The count comes from the table, so it is checked before the loop below uses it to index
        // the items.
        if (level->count < 1 || level->count > kMostItems)
            Port_Exit(kDamaged);
        i32 skills = -1;
        // Prints the place of the skill list counted from 0: 2 when it is the third item, -1 when
        // there is none. If there were two, the last would count.
        for (i32 i = 0; i < level->count; i++)
            if (level->items[i].subMenu && BtlMenu_IsSkillList(level->items[i].subMenu))
                skills = i;
        std::fprintf(stderr, "HUD menu descriptor: variant=%d count=%d skill=%d\n", variant++, level->count, skills);
    }
}
