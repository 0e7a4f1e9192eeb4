// Commands that set up a story battle and change its fighters.
#include "ai/manager.h"
#include "battle/control.h"
#include "battle/events.h"
#include "battle/fighter/record.h"
#include "battle/script/commands.h"
#include "battle/script/facade.h"
#include "battle/script/story_work.h"
#include "battle/sequence.h"
#include "battle/setup.h"
#include "battle/work.h"
#include "main/progress.h"
#include "stages/stage.h"
#include "sys/tasks/operands.h"

#include <algorithm>
#include <iterator>

// A harder story has stronger opponents.
static i32 addDifficulty(i32 level)
{
    // Indexed by difficulty: level 10 becomes 16 at difficulty 1 and 19 at 2.
    constexpr i32 kAdded[] = {0, 6, 9};

    // As unsigned, a negative difficulty is a huge number, so the one comparison below catches it
    // and the level stays unchanged.
    const u32 difficulty = static_cast<u32>(gProgress->story.difficulty);
    return difficulty < std::size(kAdded) ? level + kAdded[difficulty] : level;
}

void BtlScriptCmd_SetTriggers()
{
    // The view is reset before the script's options add new events and lines.
    Story_ResetView();
    const i32 count = Gsc_CountOptions();
    for (i32 i = 0; i < count; i++) {
        const i32 option = Gsc_SeekOption(i);
        // Other options are passed over without reading their numbers; the next one is found by
        // its index.
        if (option != 'a' && option != 'v')
            continue;
        // Both kinds of option hold the trigger first and then the number, so the two are read
        // before the kind is told apart.
        const u32 trigger = static_cast<u32>(Gsc_GetInt());
        const i32 number = Gsc_GetInt();
        if (option == 'a')
            Story_AddEvent(trigger, number);
        else
            Story_AddLine(trigger, number, true);
    }
}

void BtlScriptCmd_SetRule()
{
    // Operands are taken in the script's order, one declaration after another, while
    // BattleSetup_SetRule expects them in a different order. They are read even if the command
    // then does nothing.
    const i32 stage = Gsc_GetInt(), music = Gsc_GetInt(), timeLimit = Gsc_GetInt(), announcer = Gsc_GetInt();
    const i32 stageChange = Gsc_GetInt();
    if (gBtlChars) // who can't go on in an empty battle
        return;
    // The old battle's work is cleared first, so that the rule below is set into an empty one.
    Battle_ClearWork();
    BattleSetup_SetRule(0, kModeStory, music, timeLimit, announcer, stage, stageChange);
}

void BtlScriptCmd_SetSide()
{
    constexpr i32 kHuman = 0, kComputer = 2;

    const i32 side = Gsc_GetInt(), members = Gsc_GetInt();
    // Side 1 is played by the computer and the other side by a person.
    BattleSetup_SetSide(side, side == 1 ? kComputer : kHuman, 0, members, 0, 0, 0, nullptr);
}

void BtlScriptCmd_SetMember()
{
    constexpr i32 kItems = 8;

    // The first operand names side and member in one number, which StorySpeaker takes apart.
    const StorySpeaker member(Gsc_GetInt());
    const i32 character = Gsc_GetInt(), costume = Gsc_GetInt(), form = Gsc_GetInt();
    // The addition applies to members of both sides, unlike the level in setStatus, which is taken
    // for side 1 only.
    const i32 level = addDifficulty(Gsc_GetInt());
    i32 items[kItems];
    // In the script, the last item stands before the strength and the other seven after it, so the
    // order of these reads must stay.
    items[kItems - 1] = Gsc_GetInt();
    const Real strength = Real(Gsc_GetInt());
    for (i32 i = 0; i < kItems - 1; i++)
        items[i] = Gsc_GetInt();
    // A negative character leaves the member as it was. This is tested only after all operands
    // have been read.
    if (character < 0)
        return;
    // A member beyond the slots is reported and not passed on to the setup.
    if (member.member >= kStorySlots) {
        Story_Report("member", member.member);
        return;
    }
    BattleSetup_SetMemberByItemIds(member.side, member.member, character, costume, form, level, strength, items);
}

void BtlScriptCmd_SetSpeakers()
{
    const i32 count = Gsc_CountOption('v');
    for (i32 i = 0; i < count; i++) {
        Gsc_FindOptionN('v', i);
        // The line is read in a statement of its own because the order in which arguments are
        // evaluated is not fixed.
        const i32 line = Gsc_GetInt();
        Story_SetSpeaker(line, Gsc_GetInt());
    }
}

void BtlScriptCmd_SetRewards()
{
    StoryRewards *rewards = &gProgress->rewards;
    // Fifteen numbers in all, three for each kind of reward, in exactly this order.
    for (i32 *row : {rewards->points, rewards->items, rewards->stages, rewards->characters, rewards->chapters})
        for (i32 i = 0; i < 3; i++)
            row[i] = Gsc_GetInt();
}

using GaugeChange = void(i32 side, i32 member, Real amount);

// An amount above 0 raises the gauge to it, one below lowers it.
static void bound(char option, i32 side, i32 member, GaugeChange *raise, GaugeChange *lower)
{
    // Without the option the gauge is left alone, so a script names only what it changes.
    if (!Gsc_FindOption(option))
        return;
    const i32 amount = Gsc_GetInt();
    // 500 raises to 500 and -500 lowers to 500. 0 takes the second path and lowers to 0.
    if (amount > 0)
        raise(side, member, Real(amount));
    else
        lower(side, member, Real(-amount));
}

static void add(char option, i32 side, i32 member, GaugeChange *change)
{
    if (Gsc_FindOption(option))
        change(side, member, Real(Gsc_GetInt()));
}

static void changeGauges(i32 side, i32 member)
{
    // A small letter sets a bound and a capital one adds. Bounds come first: with h at 500 and H
    // at -100, health of 300 is raised to 500 and then drops to 400.
    bound('h', side, member, BtlCtrl_RaiseHp, BtlFacade_LowerHp);
    add('H', side, member, BtlCtrl_AddHp);
    bound('f', side, member, BtlCtrl_RaiseKi, BtlCtrl_LowerKi);
    add('F', side, member, BtlCtrl_AddKi);
    bound('b', side, member, BtlCtrl_RaiseBlast, BtlCtrl_LowerBlast);
    add('B', side, member, BtlCtrl_AddBlast);
}

static void setLevels(i32 level)
{
    // Both sides get the level, although only the command for side 1 can give it.
    BtlAiMgr_SetLevel(0, level);
    BtlAiMgr_SetLevel(1, level);
}

// Before there are fighters, only their items count.
static void setStatus(i32 side)
{
    constexpr i32 kItems = 7;

    const i32 active = BtlCtrl_GetActiveMember(side);
    // A missing option, an option without a number and an explicit -1 all mean the active member.
    i32 member = Gsc_FindOption('C') ? Gsc_GetIntOr(active) : active;
    if (member == -1)
        member = active;
    if (member < 0 || member >= kStorySlots) {
        Story_Report("member", member);
        return;
    }
    if (gBtlChars) {
        // The level is read and set only while fighters exist, and the story's difficulty is added
        // to it as for new members.
        if (side == 1 && Gsc_FindOption('l'))
            setLevels(addDifficulty(Gsc_GetInt()));
        changeGauges(side, member);
    }
    i32 items[kItems + 1];
    // Stored items are one higher than the ids used here: a stored 5 becomes 4, and 0, which is no
    // item, becomes -1. Starting from the present items keeps those that the script does not name.
    std::ranges::transform(BattleSide_GetMember(side, member)->items.items, items, [](u16 item) { return item - 1; });
    // Options 0 to 6 each replace the item at that index.
    for (i32 i = 0; i < kItems; i++)
        if (Gsc_FindOption('0' + i))
            items[i] = Gsc_GetInt();
    // The eighth item can be replaced only for side 1; for side 0 it goes back as it was.
    if (side == 1 && Gsc_FindOption('a'))
        items[kItems] = Gsc_GetInt();
    // All eight are written back together, changed or not.
    BtlFacade_SetMemberItems(side, member, items);
}

void BtlScriptCmd_SetStatus0()
{
    setStatus(0);
}

void BtlScriptCmd_SetStatus1()
{
    setStatus(1);
}

static void useTechniques(i32 first, i32 second)
{
    BtlCtrl_UseTechnique(0, first);
    BtlCtrl_UseTechnique(1, second);
}

static void forceBoth(i32 kind)
{
    BtlCtrl_ForceDash(0, kind);
    BtlCtrl_ForceDash(1, kind);
}

static void act(i32 side, i32 action, i32 argument)
{
    constexpr i32 kFirstPair = 8, kFirstMember = 16, kFirstTechnique = 25;
    // One row for each action from 8 on, with the technique of side 0 and then that of side 1:
    // action 9 gives 2 to side 0 and 3 to side 1.
    constexpr i32 kPairs[][2] = {{2, 2}, {2, 3}, {3, 2}, {3, 3}, {4, 4}};

    // Single actions are matched first and ranges after them, so 21 to 24 never reach the range of
    // members that starts at 16.
    switch (action) {
    case 1:
    case 2:
        BtlSeq_CallExtra();
        break;
    case 3:
        BtlStage_RequestChange();
        break;
    case 4:
        forceBoth(0);
        break;
    case 5:
    case 6:
    case 7:
        forceBoth(1);
        break;
    case 21:
    case 22:
        BtlFacade_Transform(side, argument);
        break;
    case 23:
        BtlFacade_Fuse(side, argument);
        break;
    case 24:
        BtlCtrl_SetMaxPower(side, 1);
        break;
    default:
        // Ranges turn the action into an index from 0: 27 forces technique 2. An action outside
        // all of them does nothing.
        if (action >= kFirstPair && action < kFirstPair + static_cast<i32>(std::size(kPairs)))
            useTechniques(kPairs[action - kFirstPair][0], kPairs[action - kFirstPair][1]);
        else if (action >= kFirstMember && action < kFirstMember + kStorySlots)
            BtlFacade_ChangeMember(side, action - kFirstMember);
        else if (action >= kFirstTechnique && action < kFirstTechnique + 5)
            BtlFacade_ForceTechnique(side, action - kFirstTechnique);
    }
}

void BtlScriptCmd_Battle()
{
    // Here the word's member part is not a member but the number of the action.
    const StorySpeaker word(Gsc_GetInt());
    const i32 argument = Gsc_GetInt();
    // Waiting is switched off before the action starts, and the sub clock is reset only after it.
    BtlEvent_SetWaitOff(1);
    act(word.side, word.member, argument);
    BtlSeq_ResetSubClock();
}

// Waits until the battle's end has been shown.
i32 BtlScriptCmd_SetResult(i32 mode, void *work)
{
    // The counter lives in memory that the caller keeps between the calls, since this function is
    // entered anew for each poll.
    i32 *polls = static_cast<i32 *>(work);
    // Only polls outside the finish are counted, and the second of them ends the wait. Polls
    // during the finish leave the counter as it is.
    if (mode == kGscUpdate)
        return !BtlSeq_IsFinish() && ++*polls == 2;
    if (mode == kGscEnd)
        return 0;
    *polls = 0;
    const i32 result = Gsc_GetInt();
    // With a negative result nothing is set and the command is over at once; otherwise the 0 below
    // makes it go on to the polls.
    if (result < 0)
        return 1;
    BtlFacade_SetResult(result);
    return 0;
}
