/*
 * Holds the shared state of the battle's story script and manages its life: set up, scan, restart,
 * abort and free. BtlScript_ScanEvents reads the event actions ahead of time and leaves a state
 * byte for each, so that others can tell what an event will do before it runs. The rest answers
 * what is running or shown, and is used by the script commands and the battle. BtlScript_Init must
 * come first, since an empty state isn't all zeros.
 */
#include "battle/script/story.h"

#include "battle/script/commands.h"
#include "battle/script/facade.h"
#include "battle/script/story_work.h"
#include "battle/work.h"
#include "modes/save/save_data.h"
#include "sound/stream.h"
#include "sys/heap.h"
#include "sys/memory.h"
#include "sys/tasks/operands.h"
#include "sys/tasks/script.h"

#include <cstdio>

StoryWork gBtlScript;

constexpr i32 kBattleCommand = 8, kSceneCommand = 1201;

static void initWork()
{
    // Story and line need -1, because 0 is a valid number for both. 0x7FFF can't match a speaker,
    // whose member has only 12 bits.
    gBtlScript = {};
    gBtlScript.story = gBtlScript.line = -1;
    for (StoryWork::Speaker &speaker : gBtlScript.speakers)
        speaker.member = 0x7FFF;
}

void BtlScript_Init()
{
    initWork();
    BtlScript_BindCommands();
}

void BtlScript_Free()
{
    // The files are freed before initWork clears the references to them.
    Heap_Free(gBtlScript.texts);
    Heap_Free(gBtlScript.lips);
    initWork();
}

static void stopVoices()
{
    for (auto &side : gBtlScript.playing)
        side[0] = side[1] = nullptr;
    for (i32 slot = 0; slot < 2; slot++) {
        Voice_Stop(slot);
        StreamSe_Stop(slot);
    }
    // A talk in progress may have left a mouth moving, so the mouth is released before the slot is
    // emptied.
    for (StoryTalk &talk : gBtlScript.talks) {
        if (talk.linger > 0)
            BtlFacade_EndTalk(talk.side);
        talk = {};
    }
}

void Story_StopCamera()
{
    // The keys stay as they are; with runs at 0 they have no effect.
    gBtlScript.move.runs = gBtlScript.move.timer = gBtlScript.move.key = 0;
}

void Story_ResetView()
{
    // The entries aren't cleared, only their count. The reference to a pending trigger has to go
    // with them.
    gBtlScript.triggerCount = 0;
    gBtlScript.pending = nullptr;
    gBtlScript.line = -1;
    gBtlScript.shake = 0.0_r;
    Story_StopCamera();
    stopVoices();
}

void BtlScript_Restart()
{
    // Tasks go first, so that none of them works on with the state cleared below. The story
    // number, its files, the scanned events, windows and speakers survive a restart.
    Gsc_KillTasksOf(Battle_GetEventWork()->scriptFile); // also the actions that its task has started
    gBtlScript.action = 0;
    gBtlScript.state = nullptr;
    gBtlScript.isInScene = 0;
    Story_ResetView();
}

void Story_Report(const char *what, i32 value)
{
    std::fprintf(stderr, "klw: story script: no room for %s %d\n", what, value);
}

static i32 readFirstOperand(const GscFile &file, const u32 *command)
{
    // A temporary task serves as a reader, so an operand can be decoded without running the
    // command. It needs the file's bounds and data area; a missing operand reads as 0.
    GscTask reader{};
    reader.end = file.end;
    reader.dataArea = file.dataArea;
    reader.operand = command + 1;
    const void *operand = GscTask_NextOperand(&reader);
    return operand ? Mem_ReadS32(operand) : 0;
}

// What the event's commands will do to the fighters.
static u8 scanCommands(const GscFile &file, const u32 *command, u8 state)
{
    for (; Gsc_GetKind(*command) != kGscEndOfAction; command = Gsc_NextCommand(command)) {
        // Words that start an action have its number in the same place.
        const i32 id = Gsc_GetKind(*command) == kGscCommand ? static_cast<i32>(*command >> 16) : 0;
        if (id == kSceneCommand)
            state |= kEventScene;
        if (id != kBattleCommand)
            continue;
        const i32 word = readFirstOperand(file, command);
        const i32 action = word & 0xFFF;
        // The low 12 bits are the action and bit 15 the side: 0x8012 is action 18 for side 1, a
        // change of member. Later commands override earlier ones: the last battle command sets the
        // side, and the last change decides between member and form.
        state = word >> 15 & 1 ? state | kEventSide : state & ~kEventSide;
        if (action >= 16 && action <= 20)
            state = (state & ~kEventChangesForm) | kEventChangesMember;
        else if (action >= 21 && action <= 23)
            state = (state & ~kEventChangesMember) | kEventChangesForm;
    }
    return state;
}

static u8 classOf(i32 event)
{
    constexpr i32 kFirsts[] = {30, 40, 50, 51};

    u8 result = 0;
    // Adds 2 for each threshold reached: event 45 gives 4 and event 51 gives 8. Even steps stay
    // within kEventClass and leave the lowest bit to kEventExists.
    for (const i32 first : kFirsts)
        result += event >= first ? 2 : 0;
    return result;
}

void BtlScript_ScanEvents(u32 handle)
{
    const GscFile *file = Gsc_FindFile(handle);
    if (!file)
        return;
    // An event that the file lacks isn't written, so its byte stays without kEventExists after a
    // fresh start.
    for (i32 event = 0; event < kStoryEvents; event++)
        if (const u32 *commands = Gsc_FindAction(file->actions, kStoryFirstEvent + event))
            gBtlScript.events[event] = scanCommands(*file, commands, classOf(event) | kEventExists);
}

static bool isEvent(const GscTask *task)
{
    return task->action >= kStoryFirstEvent && task->action < kStoryFirstEvent + kStoryEvents;
}

i32 BtlScript_HasEnded()
{
    // Counts all script tasks, not just events, and also waits for the last text and for both
    // fighters.
    return !Gsc_GetTaskCount() && !BtlScript_IsTextShown() && BtlFacade_AreBothInterruptible();
}

i32 BtlScript_IsEventRunning()
{
    for (ListNode *node = List_GetHead(&gGscTaskList); node; node = List_GetNext(node))
        if (isEvent(static_cast<GscTask *>(node)))
            return 1;
    return 0;
}

// Who skips an event doesn't listen to the rest of it.
void BtlScript_AbortEvents()
{
    // Voices and text are cleared first; then only tasks in the event range, 10000 to 10051, are
    // aborted, and other script tasks run on.
    stopVoices();
    gBtlScript.line = -1;
    for (ListNode *node = List_GetHead(&gGscTaskList); node; node = List_GetNext(node))
        if (isEvent(static_cast<GscTask *>(node)))
            Gsc_AbortTask(static_cast<GscTask *>(node)->id);
}

const u8 *BtlScript_GetCurrentEvent()
{
    return gBtlScript.state;
}

bool Story_IsSceneEvent()
{
    return gBtlScript.state && *gBtlScript.state & kEventScene;
}

i32 BtlScript_IsSlotBusy(i32 side, i32 slot)
{
    return gBtlScript.playing[side][slot] != nullptr;
}

i32 BtlScript_IsTextShown()
{
    return gBtlScript.line >= 0;
}

void Story_ShowText(i32 window, i32 line)
{
    gBtlScript.window = window;
    gBtlScript.line = line;
}

void Story_HideText(i32 line)
{
    // A newer line may have replaced this one, and it must not vanish when the older talk ends.
    if (gBtlScript.line == line)
        gBtlScript.line = -1;
}

i32 Story_GetVoiceFile(i32 line)
{
    constexpr i32 kFirst = 131072, kLinesOfStory = 200, kOtherLanguage = 15000;

    return kFirst + kLinesOfStory * gBtlScript.story + line +
           (gSaveData->optFlags & SaveData::kSecondVoices ? kOtherLanguage : 0);
}
