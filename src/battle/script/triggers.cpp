// The story script waits for what happens in the battle: then somebody speaks, or an event begins.
#include "battle/control.h"
#include "battle/events.h"
#include "battle/fighter.h"
#include "battle/fighter/flags.h"
#include "battle/script/commands.h"
#include "battle/script/facade.h"
#include "battle/script/story.h"
#include "battle/script/story_work.h"
#include "battle/sequence.h"
#include "battle/work.h"
#include "hud/prompts.h"
#include "sound/stream.h"
#include "sys/screen/fade.h"
#include "sys/tasks/script.h"

#include <initializer_list>

// Compare this with the whole trigger word before decoding it: its bits would otherwise read as
// event 0xFFF of side 1.
constexpr u32 kWaitsForNothing = 0xFFFF;

static i32 eventOf(u32 trigger)
{
    // The low 12 bits hold the event and bit 15 the side, so 0x8016 means event 22 of side 1.
    return static_cast<i32>(trigger & 0xFFF);
}

static void add(const StoryTrigger &trigger)
{
    // A full table keeps what it has and drops the new trigger with a report. The order of adding
    // matters, since checkTriggers() goes through the table from the front.
    if (gBtlScript.triggerCount == StoryWork::kTriggers) {
        Story_Report("trigger", StoryWork::kTriggers);
        return;
    }
    gBtlScript.triggers[gBtlScript.triggerCount++] = trigger;
}

void Story_AddEvent(u32 trigger, i32 action)
{
    const i32 event = action - kStoryFirstEvent;
    // The trigger keeps a pointer into events, so flags that change there later still count, and
    // triggers with the same action share them.
    if (event < 0 || event >= kStoryEvents)
        Story_Report("event", action);
    else
        add({StoryTrigger::kEvent, trigger, action, &gBtlScript.events[event], {}});
}

void Story_AddLine(u32 trigger, i32 line, bool isOnce)
{
    // Line triggers carry a null state, so the kind has to be checked before state is read, as
    // checkTriggers() does.
    if (line < 0 || line >= StoryWork::kLines)
        Story_Report("line", line);
    else
        add({StoryTrigger::kLine, trigger, 0, nullptr, {1, isOnce, 0, line}});
}

void Story_SetSpeaker(i32 line, i32 word)
{
    const StorySpeaker speaker(word);
    // speak() and endLines() look this entry up anew, so it must be set before the line is
    // triggered and stay the same while the line plays.
    if (line < 0 || line >= StoryWork::kLines)
        Story_Report("line", line);
    else
        gBtlScript.speakers[line] = {static_cast<i16>(speaker.side), static_cast<i16>(speaker.member)};
}

static bool isNew(u32 trigger, i32 event)
{
    return BtlEvent_IsNew(trigger >> 15 & 1, event);
}

static bool isTriggered(u32 trigger)
{
    return trigger == kWaitsForNothing ? BtlEvent_IsWaitOff() != 0 : isNew(trigger, eventOf(trigger));
}

// Of times and hits that are counted, higher ones count, too.
static bool isReached(u32 trigger)
{
    constexpr i32 kFirst = 22, kLast = 28;

    const i32 event = eventOf(trigger);
    if (trigger == kWaitsForNothing || event < kFirst || event > kLast)
        return isTriggered(trigger);
    // A trigger for event 25 is also met by a new 26, 27 or 28 of the same side.
    for (i32 i = event; i <= kLast; i++)
        if (isNew(trigger, i))
            return true;
    return false;
}

// Who has been knocked out or has left the ring, by an event that tells of it; -1 for other events.
static i32 whoFell(u32 trigger)
{
    const i32 side = static_cast<i32>(trigger >> 15 & 1);
    switch (eventOf(trigger)) {
    case kEventKnockedOutOther:
        // The trigger's side is the one still standing here, so side 0 yields 1 if the active
        // fighter of side 1 is dead, else -1.
        return BtlCtrl_IsActiveDead(!side) ? !side : -1;
    case kEventKnockedOut:
        return BtlCtrl_IsActiveDead(side) ? side : -1;
    case kEventRingOut:
        return BtlCtrl_IsOutOfRing(side) ? side : -1;
    }
    return -1;
}

// An event that runs meanwhile may arm the triggers too late for a fall, and then the battle would never end.
static bool isOverdue(u32 trigger)
{
    const i32 fallen = whoFell(trigger);
    // This asks how the fighters are now, not what is new, so a missed fall still counts. The mark
    // that start() sets keeps it from being answered again.
    return fallen >= 0 && !gBtlScript.isFallAnswered[fallen] && !BtlScript_IsEventRunning();
}

// Who is to make way after he has left the ring may still be knocked out before he can.
static bool isSameFall(u32 trigger)
{
    const i32 fallen = whoFell(trigger);
    // checkTriggers() passes over such a trigger even when its event is new.
    return fallen >= 0 && BtlCtrl_IsOutOfRing(fallen) && BtlChar_TestFlag(BtlChar_Get(fallen), kFlagForcedSwitch);
}

static void forgetFalls()
{
    // The mark goes when the side's active fighter is alive and in the ring again, so that the
    // next fall can be overdue, too.
    for (i32 side = 0; side < 2; side++)
        if (!BtlCtrl_IsActiveDead(side) && !BtlCtrl_IsOutOfRing(side))
            gBtlScript.isFallAnswered[side] = 0;
}

static void endLines()
{
    constexpr i32 kStays = 600;

    for (auto &side : gBtlScript.playing)
        for (Ref<StoryLine> &line : side) {
            if (!line || !Voice_IsStopped(gBtlScript.speakers[line->line].side))
                continue;
            // Time counts up by 10 a call once the voice has stopped: 60 calls reach 600, which
            // still stays, and the 61st hides the text.
            line->linger += 10;
            if (line->linger <= kStays)
                continue;
            Story_HideText(line->line);
            line->linger = 0;
            if (line->isOnce)
                line->isArmed = 0;
            // The reference is to the slot itself, so this frees it for isSpeaking(). It comes
            // last because the steps above still read through it.
            line = nullptr;
        }
}

static bool isSpeaking()
{
    for (const auto &side : gBtlScript.playing)
        if (side[0] || side[1])
            return true;
    return false;
}

static void speak(StoryTrigger *trigger)
{
    StoryLine *line = &trigger->line;
    // One line is shown at a time: the first in the table that is triggered takes a slot, and
    // isSpeaking() then holds back the others until endLines() frees it.
    if (!line->isArmed || isSpeaking() || !isTriggered(trigger->trigger))
        return;
    const StoryWork::Speaker &speaker = gBtlScript.speakers[line->line];
    const i32 isAway = speaker.member != BtlCtrl_GetActiveMember(speaker.side);
    Voice_PlayDefault(speaker.side, Story_GetVoiceFile(line->line));
    gBtlScript.playing[speaker.side][isAway] = line;
    Story_ShowText(isAway, line->line);
}

static void checkTriggers()
{
    // Taken before the loop, so a trigger that becomes pending in this pass doesn't keep a later
    // overdue fall from counting.
    const bool isFree = !gBtlScript.pending;
    for (i32 i = 0; i < gBtlScript.triggerCount; i++) {
        StoryTrigger *trigger = &gBtlScript.triggers[i];
        if (trigger->kind == StoryTrigger::kLine) {
            speak(trigger);
            continue;
        }
        if (isSameFall(trigger->trigger) || (!isReached(trigger->trigger) && !(isFree && isOverdue(trigger->trigger))))
            continue;
        const i32 event = eventOf(trigger->trigger);
        // The first trigger found stays pending, but a fall replaces it, and so does an event with
        // kEventClass. Of several such in one pass, the last in the table wins.
        if (!gBtlScript.pending || *trigger->state & kEventClass || event == kEventKnockedOutOther ||
            event == kEventRingOut || event == kEventKnockedOut)
            gBtlScript.pending = trigger;
    }
}

// What a script that is replaced can't put back any more. A scene that follows sets the rest up anew.
static void putBack(bool isSceneNext)
{
    constexpr Real kSeconds = 0.5_r;

    for (const i32 slot : {kFadePicture, kFadeScene})
        Fade_GoOn(slot, kFadeToPicture, kSeconds);
    for (i32 side = 0; side < 2; side++) {
        BtlCtrl_ClearHidden(side);
        if (!isSceneNext)
            BtlCtrl_StopMotion(side);
    }
    if (isSceneNext)
        return;
    if (gBtlScript.isInScene)
        BtlScriptCmd_EndScene();
    BtlFacade_ClearFixedCamera();
}

// The actions that it waits for would live on and pose the fighters for good.
static void endEvent(u32 task)
{
    while (const GscTask *ended = Gsc_FindTask(task)) {
        // The awaited task is read before the kill, as the ended task's data can't be relied on
        // afterwards.
        const u32 awaited = ended->awaited;
        Gsc_KillTask(task);
        task = awaited;
    }
}

static void start(const StoryTrigger &trigger)
{
    const i32 action = trigger.action;
    BtlEventWork *events = Battle_GetEventWork();
    // This must be asked before endEvent() kills the old script, for putBack() is needed just when
    // one was cut off.
    if (Gsc_IsTaskAlive(events->scriptTask))
        putBack(*trigger.state & kEventScene);
    // Without the mark isOverdue() would start the event again while the fighter still lies there.
    if (const i32 fallen = whoFell(trigger.trigger); fallen >= 0)
        gBtlScript.isFallAnswered[fallen] = 1;
    gBtlScript.action = action;
    gBtlScript.state = trigger.state;
    // The old chain has to end before scriptTask takes the new handle, or nothing would lead to it
    // any more.
    endEvent(events->scriptTask);
    Story_ResetView();
    events->scriptTask = Gsc_StartAction(events->scriptFile, action);
}

static bool anyDead()
{
    return BtlCtrl_IsActiveDead(0) || BtlCtrl_IsActiveDead(1);
}

// Of his own accord a player lets his fighter change by the button.
static bool needsButton(const StoryTrigger &trigger)
{
    // The button belongs to side 0, so events marked with kEventSide go without it, as do those
    // after a death or a fall.
    return !anyDead() && whoFell(trigger.trigger) < 0 && !(*trigger.state & kEventSide);
}

static bool canStart(const StoryTrigger &trigger)
{
    const u8 state = *trigger.state;
    const i32 event = eventOf(trigger.trigger);
    if (state & kEventScene) {
        // These scenes begin at once. Others wait until both fighters can be interrupted, and then
        // perhaps for the button below.
        if (trigger.trigger == kWaitsForNothing || event == kEventLies || event == kEventRingOut)
            return true;
        if (!BtlFacade_AreBothInterruptible())
            return false;
    } else if (!(state & (kEventChangesMember | kEventChangesForm))) {
        // An event that is no scene and changes nobody starts at once while both active fighters
        // live.
        return !anyDead() || BtlFacade_AreBothInterruptible();
    } else if (!BtlCtrl_CanAct((state & kEventSide) != 0)) {
        // For a change, the fighter who is to make way must be able to act; kEventSide tells whose
        // he is.
        return false;
    }
    return !needsButton(trigger) || BtlEvent_IsNew(0, kEventChangePressed);
}

static void showCue()
{
    const StoryTrigger *pending = gBtlScript.pending;
    if (!pending || !needsButton(*pending)) {
        HudPrompt_HideCue();
        return;
    }
    HudPrompt_ShowCue();
    HudPrompt_SetCueDim(BtlCtrl_CanAct(0));
}

void BtlScript_Update()
{
    // Talks go on in states where no trigger is checked, so this comes before the return.
    Story_ContinueTalks();
    if (!BtlSeq_IsFighting() && BtlSeq_GetState() != BtlSeqWork::kWinTalk)
        return;
    // Ended lines and falls are cleared before the check, so a new line can begin in the same call
    // in which the old one ends.
    endLines();
    forgetFalls();
    checkTriggers();
    if (gBtlScript.pending && canStart(*gBtlScript.pending))
        start(*gBtlScript.pending);
    showCue();
}

void BtlScript_StartWaitEvents()
{
    for (i32 i = 0; i < gBtlScript.triggerCount; i++) {
        const StoryTrigger &trigger = gBtlScript.triggers[i];
        // These start without canStart() or a pending trigger. As start() ends the script before
        // it, the last one in the table is left running.
        if (trigger.kind == StoryTrigger::kEvent && trigger.trigger == kWaitsForNothing)
            start(trigger);
    }
}
